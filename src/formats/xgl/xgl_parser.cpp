/*
 * Reads the text in a single pass into nodes, mesh uses and an index of mesh ids, and leaves
 * references between them as plain ids. The main loop opens a node for each WORLD or OBJECT and
 * remembers the innermost one, which becomes the parent of what follows. A MESH, a definition or a
 * transform is consumed whole by its own method, so its children do not come back to the main
 * loop. Shared texture coordinates are the exception to late resolving: they are looked up while
 * the primitive is read.
 */
#include "core/layer_names.h"
#include "core/scope_guard.h"
#include "core/state.h"
#include "formats/xgl/xgl_document.h"
#include "formats/xgl/xgl_pixels.h"
#include "io/xml/xml_scanner.h"
#include "processing/drawing/block_inserter.h"

namespace tsrn {
namespace {

using CornerTags = std::span<const std::string_view>;

// The place of a tag in its array is the index of the corner: FV2 fills corner 1.
constexpr std::string_view kFaceCorners[] = {"FV1", "FV2", "FV3"};
constexpr std::string_view kLineCorners[] = {"LV1", "LV2"};
constexpr std::string_view kPointCorners[] = {"PV1"};

// The overloads let `ReadNumbers` choose the conversion by the type of the field.
void TakeNumber(std::string_view word, int& field) {
    field = TextToInt(word);
}
void TakeNumber(std::string_view word, float& field) {
    field = TextToFloat(word);
}
void TakeNumber(std::string_view word, double& field) {
    field = TextToDouble(word);
}

// Elements without an ID share one value, so in the tables of a node they count as having the same
// id.
int IdOf(const XmlTag& tag) {
    return tag.IntAttribute("ID", kXglNone);
}

// Good for one document: `Parse` moves the result out, and so can be called only on a temporary.
class XglParser {
public:
    XglParser(TTsrnBase& state, std::string_view text, ExpansionBudget& budget)
        : state_(state), xml_(text, state), budget_(budget) {}

    /// A document without a WORLD reads as if it had one.
    XglDocument Parse() && {
        // Node 0 is the root. Its parent is `kXglNone`, because `current_` still has that value
        // when the node is made.
        current_ = NewNode();
        while (const std::optional<XmlTag> tag = xml_.ReadXmlTag()) {
            // Only the end of an OBJECT matters here; a WORLD stays current after its end tag.
            if (tag->isEnd && tag->Is("OBJECT")) CloseObject();
            // An empty OBJECT must not open a node, as no end tag would follow to close it.
            if (!tag->isEnd && !tag->isEmpty) ParseElement(*tag);
        }
        return std::move(document_);
    }

private:
    void ParseElement(const XmlTag& tag) {
        if (tag.Is("WORLD") || tag.Is("OBJECT")) {
            objectDepth_ += tag.Is("OBJECT");
            current_ = NewNode();
        } else if (tag.Is("MESH")) {
            ParseMesh(tag);
        } else if (tag.Is("MESHREF")) {
            ParseMeshRef(tag);
        } else if (tag.Is("LIGHTING") || tag.Is("BACKGROUND")) {
            // The empty visitor consumes the children, so that none of them is taken for a
            // definition of the current node.
            xml_.ForEachInOrReturn(tag, [](const XmlTag&) {});
        } else if (tag.Is("DATA")) {
            SkipData(tag);
        } else if (current_ != kXglNone) {
            // This reference holds only as long as nothing below adds a node, since that may move
            // the vector.
            tag_XGL_NODE& node = document_.nodes[current_];
            if (tag.Is("NAME")) ParseName(tag, node);
            if (tag.Is("TRANSFORM")) node.transform = ParseTransform(tag);
            ParseDefinition(tag, node);
        }
    }

    // Gives the new node the current one as its parent, which therefore has a lower index. It does
    // not make the new node current; that is left to the caller, and `ParseMesh` does not do it.
    // Each node is paid for from the budget.
    int NewNode() {
        constexpr std::uint64_t kNodeCost = 4;
        SpendOnCopies(state_, budget_, kNodeCost);
        document_.nodes.emplace_back().parent = current_;
        return static_cast<int>(document_.nodes.size()) - 1;
    }

    void CloseObject() {
        --objectDepth_;
        // Closing the root leaves no current node, and names, transforms and definitions are then
        // passed over. One more end tag leads back to node 0.
        current_ = current_ == kXglNone ? 0 : document_.nodes[current_].parent;
    }

    /// DATA elements nest.
    void SkipData(const XmlTag& data) {
        for (int open = 1; open > 0; --open) {
            // A scan stops at the first end tag of a DATA, which may be an inner one. Each inner
            // start therefore asks for one more scan: with one DATA inside another, `open` goes to
            // 2 and two scans are made.
            const auto countInner = [&](const XmlTag& tag) { open += tag.Is("DATA") && !tag.isEmpty; };
            if (!xml_.ForEachInOrReturn(data, countInner)) return;
        }
    }

    /// Fills as many of the fields as the element's text has numbers between commas.
    template <class... Fields>
    void ReadNumbers(const XmlTag& tag, Fields&... fields) {
        std::string_view rest = xml_.ReadRawText(tag);
        const auto take = [&](auto& field) {
            // A missing number leaves its field as it was, so callers set the default beforehand.
            // Each call takes its word off the front of `rest`, which ties the order of the fields
            // to that of the text.
            if (const std::string_view word = NextToken(rest, ","); !word.empty()) TakeNumber(word, field);
        };
        (take(fields), ...);
    }

    void ReadVector(const XmlTag& tag, Vec3& v) { ReadNumbers(tag, v.x, v.y, v.z); }
    void ReadUv(const XmlTag& tag, Uv& uv) { ReadNumbers(tag, uv.u, uv.v); }
    void ReadColor(const XmlTag& tag, tag_XGL_MATERIAL::Color& c) { ReadNumbers(tag, c[0], c[1], c[2]); }

    void ParseName(const XmlTag& tag, tag_XGL_NODE& node) {
        const std::string text = xml_.ReadText(tag);
        std::string_view rest = text;
        const std::string_view name = Trim(NextToken(rest, ","));
        // Only the text before the first comma counts, and an empty one keeps the name that the
        // node has.
        if (!name.empty()) node.name = name.substr(0, kMaxComparedNameLength);
    }

    tag_XGL_TRANSFORM ParseTransform(const XmlTag& element) {
        tag_XGL_TRANSFORM transform;
        Vec3 forward{0, 0, 1};
        Vec3 up{0, 1, 0};
        Vec3f position;
        const bool closed = xml_.ForEachInOrReturn(element, [&](const XmlTag& tag) {
            if (tag.Is("FORWARD")) ReadVector(tag, forward);
            if (tag.Is("UP")) ReadVector(tag, up);
            if (tag.Is("POSITION")) ReadNumbers(tag, position.x, position.y, position.z);
            if (tag.Is("SCALE")) ParseScale(tag, transform.scale);
        });
        // With the default axes, (0,1,0) x (0,0,1) gives (1,0,0), and the matrix is the identity.
        // The vectors are used at the length given, so longer ones also scale.
        const Vec3 right = CrossProduct(up, forward);
        // The axes and the position become the columns. If the element is not closed the matrix
        // keeps its default, while a scale already read stays.
        for (int row = 0; closed && row < 3; ++row) {
            transform.matrix[row] = {right[row], up[row], forward[row], position[row]};
        }
        return transform;
    }

    /// The first factor also stands for those that are missing.
    void ParseScale(const XmlTag& tag, Vec3& scale) {
        // NaN marks a factor that was not given. "2" gives 2, 2, 2 and "2,3" gives 2, 3, 2;
        // without any number the scale is left alone.
        Vec3f given{NAN, NAN, NAN};
        ReadNumbers(tag, given.x, given.y, given.z);
        if (std::isnan(given.x)) return;
        for (int axis = 0; axis < 3; ++axis) scale[axis] = std::isnan(given[axis]) ? given.x : given[axis];
    }

    /// Of two materials or textures with one id the last counts, of two images the first.
    void ParseDefinition(const XmlTag& tag, tag_XGL_NODE& node) {
        if (tag.Is("MAT")) node.materials[IdOf(tag)] = ParseMaterial(tag);
        if (tag.Is("TEXTURE")) node.textures[IdOf(tag)] = ParseTexture(tag);
        if (!IsImage(tag)) return;
        // Unreadable pixels leave no entry, so a later image with the same id, or one further out,
        // can still be found.
        const std::string path = DecodeTextureImage(tag);
        if (!path.empty()) node.imagePaths.emplace(XglImageId{tag.Is("TEXTURERGBA"), IdOf(tag)}, path);
    }

    tag_XGL_MATERIAL ParseMaterial(const XmlTag& element) {
        tag_XGL_MATERIAL material;
        // What the element does not mention keeps the defaults of the struct, such as white
        // diffuse and an alpha of 1.
        xml_.ForEachInOrReturn(element, [&](const XmlTag& tag) {
            if (tag.Is("AMB")) ReadColor(tag, material.ambient);
            if (tag.Is("DIFF")) ReadColor(tag, material.diffuse);
            if (tag.Is("SPEC")) ReadColor(tag, material.specular);
            if (tag.Is("EMISS")) ReadColor(tag, material.emissive);
            if (tag.Is("ALPHA")) ReadNumbers(tag, material.alpha);
            if (tag.Is("SHINE")) ReadNumbers(tag, material.shine);
        });
        return material;
    }

    static bool IsImage(const XmlTag& tag) { return tag.Is("TEXTURERGB") || tag.Is("TEXTURERGBA"); }

    /// Only the first source of an image counts, even when it is one that is not read.
    tag_XGL_TEXTURE ParseTexture(const XmlTag& element) {
        tag_XGL_TEXTURE texture;
        bool hasSource = false;
        xml_.ForEachInOrReturn(element, [&](const XmlTag& tag) {
            if (hasSource || tag.isEmpty) return;
            const bool isReference = tag.Is("TEXTURERGBREF") || tag.Is("TEXTURERGBAREF");
            // INCLUDETEXTUREBUFFER is counted but not read: the texture ends up with no path and
            // no reference, and later sources are passed over.
            hasSource = IsImage(tag) || isReference || tag.Is("INCLUDETEXTUREBUFFER");
            if (IsImage(tag)) texture.imagePath = DecodeTextureImage(tag);
            if (!isReference) return;
            texture.reference.hasAlpha = tag.Is("TEXTURERGBAREF");
            // Without a number the id stays negative, which means that there is no reference to
            // follow.
            ReadNumbers(tag, texture.reference.id);
        });
        return texture;
    }

    /// The path of a new embedded image; empty when the pixels cannot be read.
    std::string DecodeTextureImage(const XmlTag& tag) {
        TMy_Bitmap bitmap = DecodeXglPixels(xml_.ReadRawText(tag), tag.IntAttribute("WIDTH", 0),
                                            tag.IntAttribute("HEIGHT", 0), tag.Is("TEXTURERGBA"));
        // Leaving before the list is touched keeps images without pixels out of the model.
        if (bitmap.IsEmpty()) return {};
        EmbeddedImageList& images = state_.model().embeddedImages;
        // The number is one more than the images already held: after two comes uv_image_3.png.
        std::string path = fmt::format("{}uv_image_{}.png", kEmbeddedImageFolder, images.size() + 1);
        images.NewEmbeddedImage(path).bitmap = std::move(bitmap);
        return path;
    }

    void ParseMesh(const XmlTag& element) {
        const int index = NewNode();
        // `emplace` keeps the first node for an id; a later MESH with that id still has its own
        // node and use.
        document_.meshById.emplace(IdOf(element), index);
        document_.uses.push_back({current_, index, false, objectDepth_ > 0});
        // Nothing in the visitor below adds a node, so the reference stays good throughout.
        tag_XGL_NODE& node = document_.nodes[index];
        const ScopedValue ownUvs(sharedUvs_, {});
        xml_.ForEachInOrReturn(element, [&](const XmlTag& tag) {
            // Tested before empty tags are dropped, because the mark means the same with or
            // without content.
            if (tag.Is("SURFACE")) node.isSurface = true;
            if (tag.isEmpty) return;
            if (tag.Is("F")) return node.mesh.faces.push_back(ParsePrimitive(tag, kFaceCorners));
            if (tag.Is("P")) return node.mesh.positions.push_back(ParseVector(tag));
            if (tag.Is("N")) return node.mesh.normals.push_back(ParseVector(tag));
            // A TC directly in the MESH is shared by its id; one inside a corner is consumed by
            // `ParsePrimitive` and never gets here.
            if (tag.Is("TC")) return ReadUv(tag, sharedUvs_[IdOf(tag)]);
            if (tag.Is("L")) return node.mesh.lines.push_back(ParsePrimitive(tag, kLineCorners));
            if (tag.Is("PT")) return node.mesh.points.push_back(ParsePrimitive(tag, kPointCorners));
            // Definitions inside a MESH go to its own node, not to the OBJECT around it.
            ParseDefinition(tag, node);
        });
    }

    // The id is kept unresolved, as the MESH that it names may come later in the text.
    void ParseMeshRef(const XmlTag& tag) {
        int id = kXglNone;
        ReadNumbers(tag, id);
        document_.uses.push_back({current_, id, true, objectDepth_ > 0});
    }

    XglVector ParseVector(const XmlTag& tag) {
        XglVector vector{IdOf(tag), {}};
        ReadVector(tag, vector.value);
        return vector;
    }

    XglPrimitive ParsePrimitive(const XmlTag& element, CornerTags corners) {
        XglPrimitive primitive;
        // The corner whose element is open; empty between corners, where a PREF or TC is passed
        // over.
        std::optional<std::size_t> openCorner;
        const auto visit = [&](const XmlTag& tag) {
            for (std::size_t corner = 0; corner < corners.size(); ++corner) {
                if (tag.Is(corners[corner])) openCorner = tag.isEnd ? std::nullopt : std::optional(corner);
            }
            if (tag.isEnd || tag.isEmpty) return;
            if (tag.Is("MATREF")) ReadNumbers(tag, primitive.material);
            if (tag.Is("TEXTUREREF")) ReadNumbers(tag, primitive.texture);
            if (openCorner) ParseCornerValue(tag, primitive, *openCorner);
        };
        // End tags have to be visited, or a corner would stay open after its element.
        xml_.ForEachInOrReturn(element, visit, XmlScanner::EndTags::Visited);
        return primitive;
    }

    void ParseCornerValue(const XmlTag& tag, XglPrimitive& primitive, std::size_t corner) {
        if (tag.Is("PREF")) {
            ReadNumbers(tag, primitive.positions[corner]);
        } else if (tag.Is("NREF")) {
            ReadNumbers(tag, primitive.normals[corner]);
            // One corner with a normal marks the whole primitive; a corner without one keeps id 0.
            primitive.hasNormals = true;
        } else if (tag.Is("TC")) {
            ReadUv(tag, primitive.uvs[corner]);
            primitive.hasUvs = true;
        } else if (tag.Is("TCREF")) {
            int id = kXglNone;
            ReadNumbers(tag, id);
            const auto shared = sharedUvs_.find(id);
            // The lookup is made at once, so a shared TC must stand before the primitives that use
            // it. An unknown id changes nothing.
            if (shared == sharedUvs_.end()) return;
            primitive.uvs[corner] = shared->second;
            primitive.hasUvs = true;
        }
    }

    TTsrnBase& state_;
    XmlScanner xml_;
    ExpansionBudget& budget_;
    XglDocument document_;
    std::unordered_map<int, Uv> sharedUvs_;  ///< Those of the mesh being read, by id.
    int current_ = kXglNone;                 ///< The innermost WORLD or OBJECT that is open.
    // Counts OBJECTs but not WORLDs; above 0, a mesh use is recorded as inside an OBJECT.
    int objectDepth_ = 0;
};

}  // namespace

XglDocument ParseXgl(TTsrnBase& state, std::string_view text, ExpansionBudget& budget) {
    return XglParser(state, text, budget).Parse();
}

}  // namespace tsrn
