// The "node" and "visual_scene" elements.
#include "core/angles.h"
#include "core/matrix.h"
#include "core/numbers.h"
#include "formats/collada/dae_parser.h"
#include "processing/primitives/record_placement.h"

namespace tsrn {
namespace {

constexpr int kMatrixSize = 4;

/// The numbers of a transformation; those that are missing are 0.
struct tag_DAE_TRANSFORMATION {
    std::array<float, kMatrixSize * kMatrixSize> values{};

    tag_DAE_TRANSFORMATION(XmlScanner& xml, const XmlTag& element) {
        // `rest` is a view into this string, so the string needs a name to outlive the loop.
        const std::string text = xml.ReadText(element);
        std::string_view rest = text;
        // Takes 16 numbers at most and ignores the rest. A shorter element, such as "translate"
        // with three, leaves the others at 0.
        for (float& value : values) value = TextToFloat(NextToken(rest, " ,\t\r\n"));
    }

    Vec3 Vector() const { return {values[0], values[1], values[2]}; }

    Matrix4 Matrix() const {
        Matrix4 matrix;
        // The values come row by row: number 3 lands in [0][3] and number 7 in [1][3], where the x
        // and y of a translation belong.
        for (int i = 0; i < std::ssize(values); ++i) matrix[i / kMatrixSize][i % kMatrixSize] = values[i];
        return matrix;
    }

    // Three numbers for the axis and one for the angle in degrees: "0 0 1 90" is a quarter turn
    // about z.
    Matrix4 Rotation() const { return AxisAngleMatrix(Vector(), ToRadians(values[3])); }
};

/// Nothing for any other element, "lookat" and "skew" among them.
std::optional<Matrix4> ReadTransformation(XmlScanner& xml, const XmlTag& tag) {
    if (tag.Is("matrix")) return tag_DAE_TRANSFORMATION(xml, tag).Matrix();
    if (tag.Is("rotate")) return tag_DAE_TRANSFORMATION(xml, tag).Rotation();
    if (tag.Is("scale")) return Mat4Scale(tag_DAE_TRANSFORMATION(xml, tag).Vector());
    if (tag.Is("translate")) return Mat4Translate(tag_DAE_TRANSFORMATION(xml, tag).Vector());
    return std::nullopt;
}

tag_DAE_INSTANCE_MATERIAL ReadInstanceMaterial(XmlScanner& xml, const XmlTag& element) {
    tag_DAE_INSTANCE_MATERIAL material{.target = DaeId(element, "target")};
    xml.ForEachIn(element, [&](const XmlTag& tag) {
        if (!tag.Is("bind_vertex_input") || !EqualsNoCase(tag.Attribute("input_semantic"), "TEXCOORD")) return;
        // The key is the name by which the effect's shader refers to its coordinates;
        // `FindTexcoordSet` looks it up. A missing "input_set" counts as set 0.
        material.texcoordSets.Add(DaeId(tag, "semantic"), tag.IntAttribute("input_set", 0));
    });
    return material;
}

tag_DAE_INSTANCE_GEOMETRY ReadInstanceGeometry(XmlScanner& xml, const XmlTag& element) {
    tag_DAE_INSTANCE_GEOMETRY instance{.url = DaeId(element, "url")};
    xml.ForEachIn(element, [&](const XmlTag& tag) {
        if (tag.Is("instance_material")) {
            // `FindBoundEffect` compares this symbol with that of a primitive group, so both are
            // read through `DaeId`.
            const std::string symbol = DaeId(tag, "symbol");
            instance.bindMaterial.Add(symbol, ReadInstanceMaterial(xml, tag));
        }
    });
    return instance;
}

/// Reads what belongs to a node itself. It stays out of the frames of `ReadNode`, which pile up with the nesting of a
/// file, and may do so on a small stack.
[[gnu::noinline]] void ReadNodeContent(XmlScanner& xml, const XmlTag& tag, tag_DAE_NODE& node) {
    if (tag.Is("instance_geometry")) node.instanceGeometries.push_back(ReadInstanceGeometry(xml, tag));
    if (tag.Is("instance_node")) {
        // Only the id is kept, as the node it names may come later in the document.
        node.instanceNodes.push_back(DaeId(tag, "url"));
        xml.Skip(tag);
    }
    // An empty "matrix" or "scale" would be read as all zeros and collapse everything below the
    // node.
    if (tag.isEmpty) return;
    // Each transformation is multiplied on the right, in the order of the file. "translate",
    // "rotate", "scale" gives T * R * S, so points are scaled first and moved last.
    if (const std::optional<Matrix4> matrix = ReadTransformation(xml, tag)) node.matrix = node.matrix * *matrix;
}

std::shared_ptr<const tag_DAE_NODE> ReadNode(XmlScanner& xml, const XmlTag& element, DaeDocument& document) {
    const auto shared = std::make_shared<tag_DAE_NODE>();
    // Added before its content is read, so an outer node is entered ahead of those inside it. The
    // document and the parent share ownership, and the later changes through `node` show in both.
    document.nodes.Add(DaeId(element), shared);
    tag_DAE_NODE& node = *shared;
    xml.ForEachIn(element, [&](const XmlTag& tag) {
        // Skipped whole, so that elements of a program's own data are not taken for content of the
        // node.
        if (tag.Is("extra")) return xml.Skip(tag);
        if (tag.Is("node") && !tag.isEmpty) return node.children.push_back(ReadNode(xml, tag, document));
        ReadNodeContent(xml, tag, node);
    });
    return shared;
}

}  // namespace

void ReadLibraryNode(XmlScanner& xml, const XmlTag& element, DaeDocument& document) {
    // `ReadNode` also enters the node in `document.nodes`, so a library node can be found in both
    // places.
    if (!element.isEmpty) document.libraryNodes.Add(DaeId(element), ReadNode(xml, element, document));
}

void ReadVisualScene(XmlScanner& xml, const XmlTag& element, DaeDocument& document) {
    // The scene is itself a node without content of its own; it only holds the top nodes as
    // children. Deeper ones are consumed by `ReadNode` and do not turn up in this loop.
    tag_DAE_NODE scene;
    xml.ForEachIn(element, [&](const XmlTag& tag) {
        if (tag.Is("node") && !tag.isEmpty) scene.children.push_back(ReadNode(xml, tag, document));
    });
    // A scene without nodes is not stored, so looking up its id finds nothing.
    if (!scene.children.empty()) document.visualScenes.Add(DaeId(element), std::move(scene));
}

}  // namespace tsrn
