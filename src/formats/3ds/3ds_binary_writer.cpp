/*
 * Writes the scene as nested binary chunks, where a ChunkScope opens a chunk and fills in its
 * length when it is destroyed, so C++ scopes mirror the file's tree. BinaryWriter has two layouts:
 * a plain one with just materials and meshes, and one that adds a mesh matrix per object and a
 * keyframer with the hierarchy. In the second, NodesInTreeOrder fixes the list of layers once, and
 * both the meshes and the keyframer nodes are written from it. Errors are raised on the state,
 * which is checked before each object.
 */
#include "core/avatar_tags.h"
#include "core/scope_guard.h"
#include "core/state.h"
#include "formats/3ds/3ds_chunks.h"
#include "formats/3ds/3ds_writer.h"
#include "io/mesh/avatar_root.h"
#include "io/mesh/nested_layers.h"

namespace tsrn::studio3d {
namespace {

constexpr int kFileVersion = 3;
// Counts and indices are stored in 16 bits, so 65535 is the most a list can state.
constexpr int kMaxCount = std::numeric_limits<std::uint16_t>::max();

/// An output layer and its place in the keyframer. Its id is its index among all of them.
struct OutputNode {
    const tag_LAYER_DATA* layer;
    // An index into the same list, or kNoParentNode at the top. A parent is entered before its
    // children, so its id is the smaller one.
    int parentId;
};

/// The output layers in tree order, each below its nearest ancestor that is written, then those that the tree lacks.
std::vector<OutputNode> NodesInTreeOrder(TTsrnBase& state) {
    std::vector<OutputNode> nodes;
    // The stack's top is the nearest written ancestor. If A holds B and C, all written, A gets id
    // 0 and no parent, B gets id 1 and parent 0, and after B is popped C gets id 2 and parent 0.
    std::vector<int> parents{kNoParentNode};
    const auto enter = [&](const NestedLayer& node) {
        if (!node.isWritten) return;
        nodes.push_back({node.layer, parents.back()});
        parents.push_back(static_cast<int>(nodes.size()) - 1);
    };
    const auto leave = [&](const NestedLayer& node) {
        // The condition must match the one in enter, or the stack would lose its balance.
        if (node.isWritten) parents.pop_back();
    };
    WalkNestedLayers(state, {}, enter, leave, {.skipsUnwrittenBranches = true});
    return nodes;
}

class BinaryWriter {
public:
    BinaryWriter(TTsrnBase& state, const OutputScene& scene, OutputFile& out)
        : state_(state), model_(state.model()), scene_(scene), out_(out), pelvis_(FindPelvis(state)) {}

    void Write() {
        const ChunkScope root(out_, Chunk::Main);
        // The condition is the whole "or": either a pelvis or the option selects the keyframer
        // layout.
        pelvis_ || state_.options.writeHierarchyGroups ? WriteWithKeyframer() : WritePlain();
    }

private:
    void WritePlain() {
        const ChunkScope editor(out_, Chunk::Editor);
        WriteMaterials();
        for (const tag_LAYER_DATA& layer : model_.layers.Outputs()) WriteObject(layer, std::nullopt);
    }

    void WriteWithKeyframer() {
        // Replaces the model's output origin until this method returns. It must be set before any
        // vertex or pivot is converted, and must last through WriteKeyframer, which subtracts it
        // from the top nodes' pivots.
        const ScopedValue origin(model_.outputOrigin,
                                 pelvis_ ? AvatarOrigin(state_, *pelvis_, {.atCenter = true}) : Vec3());
        const std::vector<OutputNode> nodes = NodesInTreeOrder(state_);
        // At most 65535 nodes give ids up to 65534, so no id can equal kNoParentNode, which is
        // 0xFFFF.
        if (std::ssize(nodes) > kMaxCount) return state_.RaiseError();

        WriteChunk<std::uint32_t>(out_, Chunk::Version, kFileVersion);
        {
            // The braces close the editor chunk before the keyframer starts, making the two
            // siblings under the root.
            const ChunkScope editor(out_, Chunk::Editor);
            WriteChunk<std::uint32_t>(out_, Chunk::MeshVersion, kFileVersion);
            WriteChunk<float>(out_, Chunk::MasterScale, 1);
            WriteMaterials();
            WriteObjectTree(nodes);
        }
        WriteKeyframer(nodes);
    }

    void WriteObjectTree(std::span<const OutputNode> nodes) {
        for (const OutputNode& node : nodes) WriteObject(*node.layer, state_.VertexToOutput(node.layer->pivot));
    }

    /// An avatar's body parts have fixed names.
    void WriteName(const tag_LAYER_DATA& layer, std::string_view name, std::size_t maxLength) {
        const int tag = pelvis_ ? layer.material.avatarTag : kNoAvatarTag;
        // An empty part, from a layer without a tag or a tag without a name, falls back to the
        // given name. The string needs a variable of its own because the view passed to Put points
        // into it.
        const std::string part = tag > kNoAvatarTag ? AvatarTagName(AvatarNames::Sequence, tag) : "";
        // The limit does not count the zero byte: an object name of 10 characters takes 11 bytes.
        out_.Put((part.empty() ? name : part).substr(0, maxLength), '\0');
    }
    void WriteObjectName(const tag_LAYER_DATA& layer) { WriteName(layer, layer.exportName, kMaxObjectNameLength); }
    // Used both for the material chunk and for the group of faces that refers to it. The two must
    // agree, since a reader joins them by name.
    void WriteMaterialName(const tag_LAYER_DATA& layer) {
        WriteName(layer, scene_.longExportName(layer), kMaxMaterialNameLength);
    }

    void WriteMaterials() {
        for (const tag_LAYER_DATA& layer : model_.layers.Outputs()) {
            if (const auto object = scene_.ObjectOf(layer)) WriteMaterial(*object);
        }
    }

    void WriteMaterial(const OutputObject& object) {
        const tag_MATERIAL& material = object.layer.material;
        const ChunkScope chunk(out_, Chunk::Material);
        {
            const ChunkScope name(out_, Chunk::MaterialName);
            WriteMaterialName(object.layer);
        }
        WriteColor(Chunk::Ambient, material.ambientColor);
        WriteColor(Chunk::Diffuse, material.diffuseColor);
        WriteColor(Chunk::Specular, material.specularColor);
        WritePercent(Chunk::Shininess, material.shininess);
        WritePercent(Chunk::ShininessStrength, 1);  // Other programs take its absence as 0, which is matte.
        WritePercent(Chunk::Transparency, material.transparency);
        WritePercent(Chunk::Falloff, material.studio.falloff);
        WritePercent(Chunk::ReflectBlur, material.studio.reflectBlur);
        // These chunks hold no data; being present is what turns the setting on.
        if (material.studio.falloffOn) WriteChunk(out_, Chunk::UseFalloff);
        if (material.studio.blurOn) WriteChunk(out_, Chunk::UseReflectBlur);
        if (material.doubleSided || state_.options.doubleSidedFaces) WriteChunk(out_, Chunk::TwoSided);
        if (object.textured && !material.texture.empty()) WriteMap(Chunk::TextureMap, material.texture);
        if (object.textured && !material.mask.empty()) WriteMap(Chunk::OpacityMap, material.mask);
    }

    // The color is a chunk inside a chunk: 6 bytes of outer header, 6 of inner header and 3 of
    // color make 15.
    void WriteColor(Chunk id, const Rgb& color) {
        const ChunkScope chunk(out_, id);
        const auto [r, g, b] = ToRgb8(color);
        WriteChunk<std::uint8_t>(out_, Chunk::ByteColor, r, g, b);
    }

    void WritePercent(Chunk id, float fraction) {
        constexpr float kLargest = std::numeric_limits<std::int16_t>::max();
        const ChunkScope chunk(out_, id);
        // A fraction of 0.25 is written as 25. The clamp keeps the number within 16 bits: 400
        // would give 40000 and is written as 32767, where an unclamped conversion would be
        // undefined.
        WriteChunk<std::int16_t>(out_, Chunk::IntPercent, std::clamp(fraction * kWholePercent, -kLargest, kLargest));
    }

    void WriteMap(Chunk id, const ImageFile& image) {
        const ChunkScope map(out_, id);
        WriteChunk<std::int16_t>(out_, Chunk::IntPercent, kWholePercent);
        // Declared after the map's scope, this one is destroyed first, so the name's length is
        // filled in before the length of the map around it.
        const ChunkScope name(out_, Chunk::MapName);
        out_.Put(image.FileName(), '\0');
    }

    void WriteObject(const tag_LAYER_DATA& layer, const std::optional<Vec3>& localOrigin) {
        const auto object = scene_.ObjectOf(layer);
        // A layer without an object gets no mesh. In the keyframer layout it still has its node,
        // so the ids of the others do not shift.
        if (!object || state_.Failed()) return;
        // The limit check saw single records; here they are joined, and welding has split vertices at the seams.
        if (object->vertexCount > kMaxCount || object->faceCount > kMaxCount) return state_.RaiseError();
        scene_.ShowProgress(*object);

        const ChunkScope named(out_, Chunk::NamedObject);
        WriteObjectName(layer);
        const ChunkScope mesh(out_, Chunk::TriangleMesh);
        WriteVertices(*object);
        if (object->textured) WriteTexCoords(*object);
        if (localOrigin) {
            const auto [x, y, z] = *localOrigin;
            // Three unit axes and then the origin, 12 floats in the order that ReadMeshMatrix
            // takes them.
            WriteChunk<float>(out_, Chunk::MeshMatrix, 1, 0, 0, 0, 1, 0, 0, 0, 1, x, y, z);
        }
        WriteFaces(*object);
    }

    void WriteVertices(const OutputObject& object) {
        const ChunkScope chunk(out_, Chunk::Vertices);
        // The count is written ahead of the list, so the scene must call back exactly that many
        // times.
        out_.Le<std::uint16_t>(object.vertexCount);
        scene_.WriteVertices(object, [&](const Vec3& p, const Uv*) { out_.Le<float>(p.x, p.y, p.z); });
    }

    // Walks the vertices through the same scene call as WriteVertices, so the pairs line up with
    // the positions. A vertex without coordinates still writes 0, 0 to hold its place.
    void WriteTexCoords(const OutputObject& object) {
        const ChunkScope chunk(out_, Chunk::TexCoords);
        out_.Le<std::uint16_t>(object.vertexCount);
        scene_.WriteVertices(object,
                             [&](const Vec3&, const Uv* uv) { out_.Le<float>(uv ? uv->u : 0, uv ? uv->v : 0); });
    }

    void WriteFaces(const OutputObject& object) {
        constexpr int kAllEdgesVisible = 7;
        const ChunkScope faces(out_, Chunk::Faces);
        out_.Le<std::uint16_t>(object.faceCount);
        scene_.WriteFaces(object, [&](int a, int b, int c) { out_.Le<std::uint16_t>(a, b, c, kAllEdgesVisible); });

        // The scope for the faces is still open, so the group is nested in that chunk, after the
        // last face. An object has one material, so the group lists all its faces: 0, 1 and 2 for
        // three.
        const ChunkScope group(out_, Chunk::MaterialGroup);
        WriteMaterialName(object.layer);
        out_.Le<std::uint16_t>(object.faceCount);
        for (int face = 0; face < object.faceCount; ++face) out_.Le<std::uint16_t>(face);
    }

    void WriteKeyframer(std::span<const OutputNode> nodes) {
        constexpr int kRevision = 5, kAnimationLength = 1, kFirstFrame = 0, kLastFrame = 2;
        const ChunkScope keyframer(out_, Chunk::Keyframer);
        {
            const ChunkScope header(out_, Chunk::KeyframerHeader);
            out_.Le<std::uint16_t>(kRevision);
            out_.Put("MAXSCENE", '\0');
            out_.Le<std::uint32_t>(kAnimationLength);
        }
        WriteChunk<std::uint32_t>(out_, Chunk::Segment, kFirstFrame, kLastFrame);
        WriteChunk<std::uint32_t>(out_, Chunk::CurrentFrame, kFirstFrame);
        for (int id = 0; id < std::ssize(nodes); ++id) {
            const OutputNode& node = nodes[id];
            const Vec3 origin =
                node.parentId == kNoParentNode ? model_.outputOrigin : nodes[node.parentId].layer->pivot;
            WriteNode(node, id, (node.layer->pivot - origin) * state_.outputScale);
        }
    }

    void WriteNode(const OutputNode& node, int id, Vec3 position) {
        constexpr int kNodeFlags = 0x4000;
        const ChunkScope chunk(out_, Chunk::ObjectNode);
        WriteChunk<std::uint16_t>(out_, Chunk::NodeId, id);
        {
            const ChunkScope header(out_, Chunk::NodeHeader);
            WriteObjectName(*node.layer);
            out_.Le<std::uint16_t>(kNodeFlags, 0, node.parentId);
        }
        WriteChunk<float>(out_, Chunk::Pivot, 0, 0, 0);
        // Affects this node's position track alone; the mesh matrix has been written already and
        // keeps its axes.
        if (state_.options.swapNodeYZ) std::swap(position.y, position.z);
        WriteTrack(Chunk::PositionTrack, {position.x, position.y, position.z});
        // An angle of 0 about the axis (1, 0, 0), which is no rotation.
        WriteTrack(Chunk::RotationTrack, {0, 1, 0, 0});
        WriteTrack(Chunk::ScaleTrack, {1, 1, 1});
    }

    /// A track of one key, at frame 0 and without spline values.
    void WriteTrack(Chunk id, std::initializer_list<double> key) {
        constexpr int kNoFlags = 0, kReserved = 0, kKeyCount = 1, kFrame = 0;
        const ChunkScope track(out_, id);
        // A position track takes 38 bytes: 6 of header, 2 of flags, 16 for the four 32-bit
        // numbers, 2 of key flags and 12 for three floats.
        out_.Le<std::uint16_t>(kNoFlags);
        out_.Le<std::uint32_t>(kReserved, kReserved, kKeyCount, kFrame);
        out_.Le<std::uint16_t>(kNoFlags);
        for (const double value : key) out_.Le<float>(value);
    }

    TTsrnBase& state_;
    tag_OBJECT_DATA& model_;
    const OutputScene& scene_;
    OutputFile& out_;
    // Null when FindPelvis finds none. Otherwise it selects the keyframer layout and the naming by
    // avatar tag.
    const tag_LAYER_DATA* pelvis_;
};

}  // namespace

void WriteBinary(TTsrnBase& state, const OutputScene& scene, OutputFile& out) {
    BinaryWriter(state, scene, out).Write();
}

}  // namespace tsrn::studio3d
