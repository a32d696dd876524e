// The "geometry" element. The counts that a document gives size nothing here.
#include <algorithm>

#include "core/layer.h"
#include "core/numbers.h"
#include "formats/collada/dae_parser.h"

namespace tsrn {
namespace {

using GroupKind = DaePrimitiveGroup::Kind;

// Elements with other names, such as "tristrips" or "polygons", match nothing here and their faces
// are not read.
constexpr std::pair<std::string_view, GroupKind> kGroupNames[] = {
    {"triangles", GroupKind::Triangles}, {"polylist", GroupKind::Polylist}, {"lines", GroupKind::Lines}};

/// The places of x, y and z, of s, t and p, or of u, v and w, among parameters with names of one letter; -1 for none.
std::array<int, 3> FindComponents(std::string_view parameters) {
    // Each string holds the letters that can stand for one place, in order of preference. "XZY"
    // gives {0, 2, 1}, and "ST" gives {0, 1, -1}.
    constexpr std::array<std::string_view, 3> kNames{"XSU", "YTV", "ZPW"};
    std::array places{-1, -1, -1};
    for (std::size_t i = 0; i < places.size(); ++i) {
        // In "X Y Z W" the W is no third component.
        for (const char name : kNames[i]) {
            // A failed `find` returns `npos`, which the cast turns into -1, so the next letter is
            // tried.
            if (places[i] < 0) places[i] = static_cast<int>(parameters.find(name));
        }
    }
    return places;
}

void ReadAccessor(XmlScanner& xml, const XmlTag& technique, tag_DAE_SOURCE& source) {
    std::string parameters;
    xml.ForEachIn(technique, [&](const XmlTag& tag) {
        if (tag.Is("param")) {
            const std::string name = tag.Attribute("name");
            // A parameter without a one-letter name still adds a blank, so that a letter's
            // position in the string equals its offset within an entry. A nameless one followed by
            // X and Y gives " XY" and the places 1 and 2.
            parameters += name.size() == 1 ? ToUpper(name.front()) : ' ';
        }
        if (!tag.Is("accessor")) return;
        source.first = std::max(tag.IntAttribute("offset", 0), 0);
        source.count = tag.IntAttribute("count", 0);
        source.stride = tag.IntAttribute("stride", 0);
    });
    // Without such names the values count in their order.
    const std::array places = FindComponents(parameters);
    if (std::ranges::max(places) >= 0) source.places = places;
    // A place beyond the stride would read into the next entry. With a stride of 2, the places 0,
    // 1 and 2 become 0, 1 and -1.
    for (int& place : source.places) {
        if (place >= source.stride) place = -1;
    }
}

void ReadSource(XmlScanner& xml, const XmlTag& element, tag_DAE_MESH& mesh) {
    tag_DAE_SOURCE source;
    xml.ForEachIn(element, [&](const XmlTag& tag) {
        if (tag.Is("technique_common")) ReadAccessor(xml, tag, source);
        // The first array that holds numbers wins; later ones are passed over.
        if (tag.Is("float_array") && source.values.empty()) {
            xml.ForEachWord(tag, [&](std::string_view word) { source.values.push_back(TextToFloat(word)); });
        }
    });
    // A source without values is not stored, so looking up its id finds nothing.
    if (!source.values.empty()) mesh.sources.Add(DaeId(element), std::move(source));
}

void ReadVertices(XmlScanner& xml, const XmlTag& element, tag_DAE_MESH& mesh) {
    tag_DAE_VERTICES& vertices = mesh.vertices;
    // The first element that gave an id or a position source is kept, and later ones do not mix
    // with it.
    if (element.isEmpty || !vertices.id.empty() || !vertices.position.empty()) return;
    vertices.id = DaeId(element);
    xml.ForEachIn(element, [&](const XmlTag& tag) {
        if (!tag.Is("input")) return;
        const std::string semantic = tag.Attribute("semantic");
        // Keeps the first source given for a semantic; a repeated input changes nothing.
        const auto take = [&](std::string_view wanted, std::string& source) {
            if (source.empty() && EqualsNoCase(semantic, wanted)) source = DaeId(tag, "source");
        };
        take("POSITION", vertices.position);
        take("NORMAL", vertices.normal);
        take("TEXCOORD", vertices.texcoord);
    });
}

void ReadIntegers(XmlScanner& xml, const XmlTag& element, LargeVector<int>& list) {
    xml.ForEachWord(element, [&](std::string_view word) { list.push_back(TextToInt(word)); });
}

void ReadPrimitiveGroup(XmlScanner& xml, const XmlTag& element, GroupKind kind, tag_DAE_MESH& mesh) {
    DaePrimitiveGroup group{
        .kind = kind, .count = element.IntAttribute("count", 0), .material = DaeId(element, "material")};
    // Three triangles have nine corners, so 27 indices mean three for each corner. If reading
    // broke off after 18, they would pass for two each and every corner would be wrong, which is
    // why `whole` has to hold. Several "p" elements are joined into one list.
    const bool whole = xml.ForEachIn(element, [&](const XmlTag& tag) {
        if (tag.Is("input")) {
            group.inputs.push_back({tag.Attribute("semantic"), DaeId(tag, "source"), tag.IntAttribute("offset", 0),
                                    tag.IntAttribute("set", 0)});
        }
        if (tag.Is("vcount")) ReadIntegers(xml, tag, group.vcount);
        if (tag.Is("p")) ReadIntegers(xml, tag, group.indices);
    });
    // How many indices a corner has follows from how many there are, so a part of them means nothing.
    if (!whole || group.indices.empty() || (kind == GroupKind::Polylist && group.vcount.empty())) return;
    mesh.groups.push_back(std::move(group));
}

tag_DAE_MESH ReadMesh(XmlScanner& xml, const XmlTag& element) {
    tag_DAE_MESH mesh;
    // Groups and vertices keep only the ids of their sources. Nothing is resolved here, so the
    // order of the elements in the mesh does not matter.
    xml.ForEachIn(element, [&](const XmlTag& tag) {
        if (tag.Is("source")) ReadSource(xml, tag, mesh);
        if (tag.Is("vertices")) ReadVertices(xml, tag, mesh);
        for (const auto& [name, kind] : kGroupNames) {
            if (tag.Is(name)) ReadPrimitiveGroup(xml, tag, kind, mesh);
        }
    });
    return mesh;
}

}  // namespace

void ReadGeometry(XmlScanner& xml, const XmlTag& element, DaeDocument& document) {
    const std::string id = DaeId(element);
    const std::string name = element.Attribute("name");
    // The written name is used only together with an id; without an id the geometry's name is
    // empty. With an id but no name, the id serves as the name.
    tag_DAE_GEOMETRY geometry{.name = (id.empty() || name.empty() ? id : name).substr(0, kMaxLayerNameLength)};
    bool hasMesh = false;
    xml.ForEachIn(element, [&](const XmlTag& tag) {
        // Only the first "mesh" is read, even if it turns out to hold nothing.
        if (tag.Is("mesh") && !std::exchange(hasMesh, true)) geometry.mesh = ReadMesh(xml, tag);
    });
    // The size before `push_back` is the index that this geometry is about to get, so the two
    // lines must keep their order. A geometry without a mesh is added too.
    document.geometryNumbers.Add(id, document.geometries.size());
    document.geometries.push_back(std::move(geometry));
}

}  // namespace tsrn
