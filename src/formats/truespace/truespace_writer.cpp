/*
 * Writes the model as a trueSpace file: a landscape as one mesh, the layers combined into one
 * mesh, or a mesh for each layer with groups that follow the layer tree. Each way fills a
 * MeshItems with counts and functions, and WriteMesh passes it on and adds the materials under the
 * mesh's id. The id in parentId_ links the objects, being set by groups or the first mesh and read
 * by each new head. Binary files with a pelvis among several layers are written as avatars, with
 * turned axes and hidden cubes at the ends of limbs.
 */
#include "core/avatar_tags.h"
#include "core/axes.h"
#include "core/export_names.h"
#include "core/hooks.h"
#include "core/layer_names.h"
#include "core/path.h"
#include "core/state.h"
#include "formats/truespace/truespace_engine.h"
#include "formats/truespace/truespace_output.h"
#include "io/mesh/avatar_root.h"
#include "io/mesh/combined_records.h"
#include "io/mesh/landscape_output.h"
#include "io/mesh/mesh_lists.h"

namespace tsrn::truespace {
namespace {

using LayerRefs = std::vector<const tag_LAYER_DATA*>;

/// The hidden cube that marks the joint of an avatar's limb.
constexpr double kPivotCubeRadius = 0.001;
// The bits of a corner's number choose its signs: 1 for x, 2 for z, 4 for y. Corner 5 is 4 + 1,
// hence (1, 1, -1). The faces below rely on this order.
constexpr std::array<Vec3, 8> kPivotCubeVertices{
    {{-1, -1, -1}, {1, -1, -1}, {-1, -1, 1}, {1, -1, 1}, {-1, 1, -1}, {1, 1, -1}, {-1, 1, 1}, {1, 1, 1}}};
constexpr int kPivotCubeFaces[][3] = {{2, 0, 1}, {1, 3, 2}, {0, 4, 5}, {5, 1, 0}, {6, 4, 0}, {0, 2, 6},
                                      {1, 5, 7}, {7, 3, 1}, {7, 6, 2}, {2, 3, 7}, {5, 4, 6}, {6, 7, 5}};

/// A face whose texture coordinates are numbered like its vertices.
std::array<Corner, 3> PlainCorners(int a, int b, int c) {
    // Fits a landscape, whose texture coordinates are written vertex by vertex, and the pivot
    // cube, which has none, so that their numbers do not count.
    return {{{a, a}, {b, b}, {c, c}}};
}

class SceneWriter {
public:
    SceneWriter(TTsrnBase& state, const std::string& path, OutputFile& out)
        : state_(state), model_(state.model()), path_(path), chunks_(out, binary_) {}

    void Write(const LayerRefs& meshLayers) {
        chunks_.WriteFileHeader();
        if (model_.hasLandscape) {
            WriteLandscape();
        } else if (!WriteCombined(meshLayers)) {
            WriteLayers(meshLayers);
        }
        chunks_.WriteEnd();
    }

private:
    void WriteLandscape() {
        // Without a grid no mesh is written, but Write still closes the file with its end chunk.
        const std::optional<LandscapeOutput> grid = state_.BeginLandscapeOutput();
        if (!grid) return;
        // The functions below hold references to `grid`, so `items` must not outlive this method.
        MeshItems items{grid->vertexCount(), grid->textured() ? grid->vertexCount() : 0, grid->triangleCount()};
        items.vertices = [&] {
            grid->WriteLandscapeVertices([&](const GridVertex& v) { chunks_.WriteVertex(v.position); });
        };
        items.uvs = [&] { grid->WriteLandscapeVertices([&](const GridVertex& v) { chunks_.WriteUv(v.uv); }); };
        items.faces = [&] {
            grid->WriteLandscapeFaces([&](const GridCell& cell) {
                // The two triangles share the diagonal between nw and se and pass it in opposite
                // directions, which makes both face the same way.
                chunks_.WriteFace(PlainCorners(cell.nw.number, cell.se.number, cell.sw.number));
                chunks_.WriteFace(PlainCorners(cell.nw.number, cell.ne.number, cell.se.number));
            });
        };
        const tag_LAYER_DATA& layer = grid->layer();
        WriteMesh(HeadAt(layer.pivot, layer.exportName), items, {&layer});
    }

    /// One mesh with a material for each layer, if the host asks for it. False when nothing was combined.
    bool WriteCombined(const LayerRefs& layers) {
        // A face's part number must be its layer's place in `layers`, because WriteMesh numbers
        // the materials in that order.
        RecordList combined = CombineIfAsked(state_, NumberByPlace(layers));
        if (combined.empty()) return false;
        // The scene's material numbers have 16 bits.
        if (layers.size() > std::numeric_limits<std::uint16_t>::max()) state_.RaiseError();

        OpenLists(combined);
        const OutputLayer& all = lists_->layers().front();
        WriteMesh(HeadAt(all.layer.pivot, MakeExportName(SanitizeName(PathBaseName(path_)), {})), ItemsOf(all, true),
                  layers);
        // The lists were opened on `combined`, which ends with this method, so they must not stay
        // behind.
        lists_.reset();
        return true;
    }

    void WriteLayers(const LayerRefs& layers) {
        const bool several = layers.size() > 1;
        // Must be settled before OpenLists, which takes the axes from it, and before the first
        // head is made.
        avatar_ = binary_ && several && FindPelvis(state_);
        OpenLists(model_.dxfDataList);
        if (several && !model_.layerTree.empty()) WriteTree();
        // Picks up the layers that the tree did not reach. After the walk parentId_ is the top
        // group again, so they hang directly under it.
        for (const tag_LAYER_DATA* layer : layers) {
            if (written_.insert(layer).second) WriteLayer(*layer);
        }
    }

    void OpenLists(RecordList& records) {
        lists_.emplace(state_, records, MeshStyle{.axes = Axes()});
        lists_->WeldVerticesUv();
    }

    void WriteTree() {
        const tag_LAYER_DATA* first = model_.layerTree.first()->layer();
        WriteGroup(first ? first->pivot : model_.center, avatar_ ? "aw_avatar" : "NoName");
        std::vector<int> parentIds;
        // The parent is stored on the way down and restored on the way up, so a group opened for
        // one node holds that node's children but not its siblings.
        model_.layerTree.Walk(
            [&](const LayerTreeNode& node, int) {
                parentIds.push_back(parentId_);
                const tag_LAYER_DATA* layer = node.layer();
                // A node whose layer is missing, not for output or already written adds nothing,
                // and its children go under the parent in force.
                if (layer && layer->output && written_.insert(layer).second) WriteNode(*layer, node.HasChildren());
            },
            [&](const LayerTreeNode&, int) {
                parentId_ = parentIds.back();
                parentIds.pop_back();
            });
    }

    /// A layer shares a group with its children.
    void WriteNode(const tag_LAYER_DATA& layer, bool hasChildren) {
        const bool endsLimb = avatar_ && !hasChildren && layer.material.avatarTag != kNoAvatarTag;
        // A parent node reuses a group that has no mesh yet, so the first one goes straight into
        // the top group. The end of a limb gets a group of its own in any case, to be shared by
        // its mesh and its cube.
        if (endsLimb || (hasChildren && !groupIsNew_)) WriteGroup(layer.pivot, "NoName");
        WriteLayer(layer);
        if (endsLimb) WritePivotCube(layer);
    }

    void WriteGroup(const Vec3& center, std::string name) {
        // HeadAt reads parentId_ before the new id replaces it, so the group itself hangs under
        // the former parent. The running count tells groups of the same name apart: 0 for the top
        // one, then 1, 2 and so on.
        parentId_ = chunks_.WriteGrou(HeadAt(center, std::move(name), groupCount_++));
        groupIsNew_ = true;
    }

    // A layer without meshes is passed over without an error. In an avatar a tagged layer goes by
    // the name of its body part instead of its export name.
    void WriteLayer(const tag_LAYER_DATA& layer) {
        const OutputLayer* output = lists_->Find(layer);
        if (!output || output->meshes.empty() || state_.Failed()) return;
        const int tag = avatar_ ? layer.material.avatarTag : kNoAvatarTag;
        const std::string part = tag > kNoAvatarTag ? AvatarTagName(AvatarNames::Prefixed, tag) : "";
        WriteMesh(HeadAt(layer.pivot, part.empty() ? layer.exportName : part), ItemsOf(*output, false), {&layer});
    }

    void WritePivotCube(const tag_LAYER_DATA& layer) {
        hooks::OnTsWriteHiddenStart();
        MeshItems items{.vertexCount = std::ssize(kPivotCubeVertices), .faceCount = std::ssize(kPivotCubeFaces)};
        items.vertices = [&] {
            for (const Vec3& corner : kPivotCubeVertices) {
                // The corner is still in the model's axes here and is converted together with the
                // pivot, while HeadAt converts the pivot for the head by itself.
                chunks_.WriteVertex(lists_->OutputPoint(layer.pivot + corner * kPivotCubeRadius));
            }
        };
        items.faces = [&] {
            for (const auto& [a, b, c] : kPivotCubeFaces) chunks_.WriteFace(PlainCorners(a, b, c));
        };
        hooks::OnTsWriteHiddenObject();
        // WriteMesh runs first, being the argument, so the "Hidn" chunk follows the cube and its
        // material and can name the cube's id.
        chunks_.WriteHidn(WriteMesh(HeadAt(layer.pivot, "hidden", cubeCount_++), items, {&layer}));
        hooks::OnTsWriteHiddenEnd();
    }

    /// With `byPart` a face's material number is its part number, otherwise 0.
    MeshItems ItemsOf(const OutputLayer& layer, bool byPart) {
        const int uvCount = layer.PaddedSize(&OutputRecord::uvs);
        MeshItems items{lists_->VertexCount(layer.meshes), uvCount, lists_->PolygonCount(layer)};
        items.vertices = [this, &layer] {
            lists_->WriteVertexList(layer.meshes,
                                    [&](const ListedVertex& vertex) { chunks_.WriteVertex(vertex.point); });
        };
        items.uvs = [this, &layer] {
            layer.ForEachPadded(&OutputRecord::uvs, {}, [&](const tag_WELD_UV& entry) { chunks_.WriteUv(entry.uv); });
        };
        items.faces = [this, &layer, uvCount, byPart] {
            lists_->WriteFaceList(layer, {}, [&](const ListedFace& face) {
                const auto corner = [&](int k) {
                    const ListIndices& at = face.corners[k];
                    // Corners of a record without texture coordinates share the last entry of the
                    // list: number 4 if there are 5. With no entries at all this gives -1, which
                    // does not count in such a mesh.
                    return Corner{at.vertex, face.mesh.uvs.empty() ? uvCount - 1 : at.uv};
                };
                chunks_.WriteFace({corner(0), corner(1), corner(2)}, byPart ? face.polygon.face().part : 0);
            });
        };
        return items;
    }

    /// Writes the mesh and the materials of `layers`, numbered from 0, and returns its id. Without a group, the first
    /// mesh is the parent of the others.
    int WriteMesh(const ObjectHead& head, const MeshItems& items, const LayerRefs& layers) {
        const int id = chunks_.WritePolH(head, items);
        // Chunk ids start at 1, so 0 means that there is neither a group nor an earlier mesh. If
        // the first mesh gets id 1, the later ones name 1 as their parent.
        if (parentId_ == 0) parentId_ = id;
        groupIsNew_ = false;
        for (int number = 0; number < std::ssize(layers); ++number) {
            const tag_MATERIAL& material = layers[number]->material;
            // A texture is of no use without coordinates, so its path is left empty then.
            chunks_.WriteMat1(id, number, material,
                              items.uvCount > 0 ? state_.MakeTextureOutputPath(path_, material.texture) : "");
        }
        state_.CheckForUserAbort();
        return id;
    }

    AxisOrder Axes() const { return avatar_ ? kAvatarAxes : AxisOrder::Xyz; }

    // The centre goes through the same change of axes as the vertices. The avatar's axes are those
    // that the reader's HasYUp recognises, so that it can turn the model back.
    ObjectHead HeadAt(const Vec3& center, std::string name, int duplicateCount = 0) const {
        LocalAxes local{FromModelAxes(state_.VertexToOutput(center), Axes()), {{{1, 0, 0}, {0, 1, 0}, {0, 0, 1}}}};
        if (avatar_) local.axes = {{{1, 0, 0}, {0, 0, -1}, {0, 1, 0}}};
        return {parentId_, std::move(name), duplicateCount, local};
    }

    TTsrnBase& state_;
    tag_OBJECT_DATA& model_;
    const std::string& path_;
    // Has to stay above chunks_, which is constructed with its value.
    const bool binary_ = state_.outputFormat == OutputFormat::TrueSpaceBinary;
    ChunkOutput chunks_;
    std::optional<MeshLists> lists_;
    std::unordered_set<const tag_LAYER_DATA*> written_;
    bool avatar_ = false;
    int parentId_ = 0;
    bool groupIsNew_ = false;  ///< No mesh has followed the last group yet.
    int groupCount_ = 0;
    int cubeCount_ = 0;
};

}  // namespace
}  // namespace tsrn::truespace

namespace tsrn {

void TRwts::Write(const std::string& path) {
    tag_OBJECT_DATA& model = state().model();
    const truespace::LayerRefs meshLayers = FindMeshLayers(state());
    // Returning before the file is opened means that a model with nothing to write leaves no empty
    // file.
    if (meshLayers.empty() && !model.hasLandscape) return;
    const auto out = state().OpenFileForWrite(path);
    if (!out) return;
    state().ShowStatusText("Writing trueSpace File");
    // SceneWriter takes the names of its meshes from exportName, so these must be set first.
    MakeUniqueExportNames(model.layers, {.letterCase = NameCase::Lower});
    truespace::SceneWriter(state(), path, *out).Write(meshLayers);
    out->Close();
    state().ClearStatusText();
}

}  // namespace tsrn
