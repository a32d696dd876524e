/*
 * Writes the model as an RWX script in one of several structures: a single clump, a clump for each
 * layer, prototypes with instances, or a tree of transforms. ScriptWriter chooses the structure
 * and opens and closes the blocks, MeshLists supplies the vertices and faces, and Statements
 * spells them. Materials and vertex numbers start again with each clump or prototype that has
 * geometry, so BeginScope must be called before any of it is written. `model_.outputOrigin` is
 * changed for a while where a part is written about its own place.
 */
#include "formats/rwx/write/rwx_writer.h"

#include <algorithm>

#include "core/avatar_tags.h"
#include "core/axes.h"
#include "core/export_names.h"
#include "core/path.h"
#include "core/scope_guard.h"
#include "core/state.h"
#include "formats/rwx/write/rwx_statements.h"
#include "io/escape.h"
#include "io/mesh/avatar_root.h"
#include "io/mesh/combined_records.h"
#include "io/mesh/landscape_output.h"

namespace tsrn::rwx {
namespace {

using Structure = RenderWareOptions::Structure;

// The mesh lists apply the corner order and the texture origin from here on their own. The
// landscape's faces and coordinates do not come from the lists, so WriteLandscape does both by
// hand.
MeshStyle ScriptStyle() {
    return {.axes = AxisOrder::XzMinusY,
            .corners = CornerOrder::Reversed,
            .quads = QuadMode::Quads,
            .cornerValues = {.uvs = true},
            .uvKey = UvKey::PositionAndUv,
            .uvOrigin = UvOrigin::Top,
            .keepsHardEdges = true,
            .leaveOut = [](const tag_DXF_DATA& record) { return record.faces.empty(); }};
}

/// The middle of the written grid, at its lowest point.
Vec3 BaseOfLandscape(const LandscapeOutput& grid) {
    // With 5 columns, a step of 2 and a spacing of 10 the middle lies 4 * 2 * 10 / 2 = 40 from the
    // first vertex. The lowest point is sought among the written vertices alone.
    Vec3 base = grid.VertexAt(0, 0).point;
    base.x += (grid.columns - 1.0) * grid.step() * grid.landscape().spacingX / 2;
    base.y += (grid.rows - 1.0) * grid.step() * grid.landscape().spacingY / 2;
    grid.WriteLandscapeVertices([&](const GridVertex& vertex) { base.z = std::min(base.z, vertex.point.z); });
    return base;
}

/// The vertices of a combined mesh that a face of a layer with texture coordinates uses.
std::vector<bool> FindTexturedVertices(const Geometry& mesh) {
    // A vertex shared by textured and plain faces counts as textured. The indices are those of the
    // combined record.
    std::vector<bool> textured(mesh.vertexCount());
    for (const tag_CONNECT& face : mesh.faces) {
        if (!face.faceLayer->hasUV) continue;
        for (const int corner : face.c) textured[corner] = true;
    }
    return textured;
}

class ScriptWriter {
public:
    ScriptWriter(TTsrnBase& state, OutputFile& out, const std::string& path, RecordList& combined)
        : state_(state), out_(out), path_(path), combined_(combined) {}

    void Write() {
        // Both steps come first: PlaceOf reads the centres, and instances find their prototypes by
        // the export names, which two layers must not share.
        state_.CalculateLayerCenters();
        MakeUniqueExportNames(model_.layers);
        if (options_.scriptHeader) {
            out_.Line("# RenderWare(TM) Script File");
            out_.EndLine();
        }
        if (!options_.omitModelBegin) out_.OpenBlock("ModelBegin");
        if (options_.modelMaterial) statements_.WriteDefaultMaterial(model_.layers);
        model_.hasLandscape ? WriteLandscape() : WriteMeshes();
        if (!options_.omitModelBegin) out_.CloseBlock("ModelEnd");
    }

private:
    /// What a node of the hierarchy hands down.
    struct Frame {
        // The absolute place in the model; a child's translation is the difference from it.
        Vec3 position;
        bool collision = true;
    };

    void WriteMeshes() {
        lists_.WeldVerticesUv();
        // Tested in order of precedence: a combined mesh rules out the other structures, and an
        // avatar is written as a hierarchy whatever the option says. A hierarchy without a tree
        // falls back to a clump per layer.
        if (!combined_.empty())
            return lists_.ForEachLayer([&](const OutputLayer& layer) { WriteCombinedClump(layer); });
        const bool followsTree = options_.structure == Structure::Hierarchy && !model_.layerTree.empty();
        if (isAvatar_ || followsTree) return WriteHierarchy();
        if (options_.structure == Structure::Prototypes) return WriteInstances();
        if (options_.structure == Structure::ClumpPerLayer || options_.structure == Structure::Hierarchy) {
            // A single layer has a clump of its own and needs none around it.
            return InClumpIf(options_.outerClump && outputLayerCount_ != 1,
                             [&] { lists_.ForEachLayer([&](const OutputLayer& layer) { WriteClump(layer); }); });
        }
        WriteSingleClump();
    }

    void WriteLandscape() {
        const auto grid = state_.BeginLandscapeOutput();
        if (!grid) return;
        const ScopedValue origin(model_.outputOrigin,
                                 options_.centerLandscape ? BaseOfLandscape(*grid) : model_.outputOrigin);
        const tag_LAYER_DATA& layer = grid->layer();
        out_.OpenBlock("ClumpBegin");
        if (!layer.material.collision) statements_.WriteCollision(false);
        BeginScope();
        statements_.WriteMaterial(layer.material);
        WriteTextureBegin(layer);
        statements_.SetPrelight(layer.material);
        grid->WriteLandscapeVertices([&](const GridVertex& vertex) {
            const Uv uv{vertex.uv.u, 1 - vertex.uv.v};
            statements_.WriteVertex(lists_.OutputPoint(vertex.point), grid->textured() ? &uv : nullptr);
        });
        WriteTextureEnd(layer);
        out_.EndLine();
        grid->WriteLandscapeFaces([&](const GridCell& cell) {
            const ListIndices corners[] = {{cell.se.number}, {cell.ne.number}, {cell.nw.number}, {cell.sw.number}};
            statements_.WriteFace(corners, 0);
        });
        out_.CloseBlock("ClumpEnd");
    }

    void WriteCombinedClump(const OutputLayer& all) {
        const bool isPlain = options_.structure == Structure::ClumpPerLayer ||
                             (options_.structure == Structure::Hierarchy && !options_.hierarchyPrototypes);
        isPlain ? OpenClump(all.layer.name(), all.layer.material.collision) : out_.OpenBlock("ClumpBegin");
        BeginScope();
        for (const OutputRecord& mesh : all.meshes) {
            const std::vector<bool> textured = FindTexturedVertices(mesh.record);
            lists_.WriteVertexList(mesh, [&](const ListedVertex& vertex) {
                statements_.WriteVertex(vertex.point, textured[vertex.sourceIndex] ? vertex.uv : nullptr);
            });
        }
        const tag_LAYER_DATA* current = nullptr;
        lists_.WriteFaceList(all, {}, [&](const ListedFace& face) {
            const tag_LAYER_DATA* source = face.polygon.face().faceLayer;
            // The exchange returns the layer of the face before, so comment and material are
            // written where the layer changes, starting with the first face.
            if (source != std::exchange(current, source)) {
                if (options_.structure == Structure::SingleClump) WriteLayerComment(*source);
                statements_.WriteMaterial(source->material);
            }
            statements_.WriteFace(face.corners, source->material.polygonTag);
        });
        out_.CloseBlock("ClumpEnd");
    }

    void WriteSingleClump() {
        const auto outputs = model_.layers.Outputs();
        // One clump has one collision flag: that of the first layer, or on if there is none.
        OpenClump(PathBaseName(path_).substr(0, kMaxLayerNameLength),
                  outputs.empty() || outputs.front().get().material.collision);
        BeginScope();
        // Vertices of all layers come first and faces after, so both passes must go through the
        // layers in the same order.
        lists_.ForEachLayer([&](const OutputLayer& layer) {
            // The bracket lines already name a textured layer.
            if (layer.layer.material.texture.empty() || !writesBrackets_) WriteLayerComment(layer.layer);
            WriteVertices(layer);
        });
        ListIndices base;
        lists_.ForEachLayer([&](const OutputLayer& layer) {
            WriteLayerComment(layer.layer);
            statements_.WriteMaterial(layer.layer.material);
            // Moves the numbering on: after a first layer of 8 vertices the second one's faces
            // start from vertex 9.
            base = WriteFaces(layer, base);
        });
        out_.CloseBlock("ClumpEnd");
    }

    /// Collision is set for a whole clump, so the layers with and without it get one each.
    void WriteInstances() {
        // An instance can refer only to a prototype that stands before it.
        WritePrototypes(options_.centerLayers);
        const auto anyWith = [&](bool collision) {
            return std::ranges::any_of(model_.layers.Outputs(), [&](const tag_LAYER_DATA& layer) {
                return layer.material.collision == collision;
            });
        };
        InClumpIf(anyWith(true) && anyWith(false), [&] {
            for (const bool collision : {true, false}) {
                if (anyWith(collision)) out_.Enclose("ClumpBegin", "ClumpEnd", [&] { WriteInstancesWith(collision); });
            }
        });
    }

    void WriteInstancesWith(bool collision) {
        if (!collision) statements_.WriteCollision(false);
        lists_.ForEachLayer([&](const OutputLayer& output) {
            const tag_LAYER_DATA& layer = output.layer;
            if (layer.material.collision != collision) return;
            if (options_.centerLayers) OpenTransform(layer, model_.outputOrigin);
            out_.Line("ProtoInstance {}", layer.exportName);
            if (options_.centerLayers) out_.CloseBlock("TransformEnd");
        });
    }

    void WritePrototypes(bool centered) {
        lists_.ForEachLayer([&](const OutputLayer& layer) {
            // The origin changes for each layer in turn, so a centred prototype's vertices are
            // relative to its own place.
            const ScopedValue origin(model_.outputOrigin, centered ? PlaceOf(layer.layer) : model_.outputOrigin);
            out_.OpenBlock("ProtoBegin {}", layer.layer.exportName);
            // Avatar tags go to the clumps of the nodes instead, in OpenNode.
            if (!isAvatar_) WriteTag(layer.layer);
            WriteGeometry(layer);
            out_.CloseBlock("ProtoEnd");
        });
    }

    void WriteHierarchy() {
        const LayerTree& tree = model_.layerTree;
        if (hierarchyHasPrototypes_) WritePrototypes(true);
        // The last entry belongs to the nearest written ancestor; the first is the origin of the
        // whole model.
        std::vector<Frame> frames{
            {isAvatar_ ? AvatarOrigin(state_, *pelvis_, {.alwaysAtBase = true}) : model_.outputOrigin}};
        // Null for a node without a layer or with one that is not written. Enter and leave both
        // ask it, so pushes and pops stay matched, and children of such a node hang on the next
        // written ancestor.
        const auto layerOf = [&](const LayerTreeNode& node) {
            return node.layer() ? lists_.Find(*node.layer()) : nullptr;
        };
        const auto enter = [&](const LayerTreeNode& node, int) {
            if (const OutputLayer* layer = layerOf(node)) frames.push_back(OpenNode(*layer, frames.back()));
        };
        const auto leave = [&](const LayerTreeNode& node, int) {
            if (!layerOf(node)) return;
            frames.pop_back();
            CloseNode();
        };
        InClumpIf(tree.first()->layer() || tree.first()->nextSibling(), [&] {
            tree.WalkOutputs(model_.layers, enter, leave);
            // Layers that the tree does not hold are written after it, relative to the base.
            lists_.ForEachLayer([&](const OutputLayer& layer) {
                if (tree.FindLayerTreeNode(layer.layer)) return;
                OpenNode(layer, frames.front());
                CloseNode();
            });
        });
    }

    // Leaves the transform open, and for an avatar a clump too, so that children nest inside;
    // CloseNode ends them in reverse. The frame returned is what those children compare their
    // place and collision with.
    Frame OpenNode(const OutputLayer& output, const Frame& parent) {
        const tag_LAYER_DATA& layer = output.layer;
        OpenTransform(layer, parent.position);
        if (isAvatar_) {
            out_.OpenBlock("ClumpBegin");
            WriteTag(layer);
        }
        if (hierarchyHasPrototypes_) {
            // Blocks inherit the flag, so it is stated where it changes. In the other branch the
            // node's clump is closed before its children come, and OpenClump states the flag anew.
            if (layer.material.collision != parent.collision) statements_.WriteCollision(layer.material.collision);
            out_.Line("ProtoInstance {}", layer.exportName);
        } else {
            const ScopedValue origin(model_.outputOrigin, PlaceOf(layer));
            WriteClump(output);
        }
        return {PlaceOf(layer), layer.material.collision};
    }

    void CloseNode() {
        if (isAvatar_) out_.CloseBlock("ClumpEnd");
        out_.CloseBlock("TransformEnd");
    }

    void OpenTransform(const tag_LAYER_DATA& layer, const Vec3& from) {
        out_.OpenBlock("TransformBegin");
        // Along one axis, a place at 30 in a parent at 10 gives 20, or 2 at a scale of 0.1.
        statements_.WriteTranslate(FromModelAxes((PlaceOf(layer) - from) * state_.outputScale, AxisOrder::XzMinusY));
    }

    // Serves both the translation and the origin of the geometry; if the two differed, layers
    // would be shifted.
    const Vec3& PlaceOf(const tag_LAYER_DATA& layer) const { return isAvatar_ ? layer.pivot : layer.center; }

    void WriteClump(const OutputLayer& layer) {
        OpenClump(layer.layer.name(), layer.layer.material.collision);
        WriteTag(layer.layer);
        WriteGeometry(layer);
        out_.CloseBlock("ClumpEnd");
    }

    void OpenClump(std::string_view name, bool collision) {
        // This is the form that NameInComment in the script reader takes a name from. A line break
        // in the name would end the comment, hence OnOneLine.
        writesComments_ ? out_.OpenBlock("ClumpBegin #Layer: {}", OnOneLine(name)) : out_.OpenBlock("ClumpBegin");
        if (!collision) statements_.WriteCollision(false);
    }

    template <class Content>
    void InClumpIf(bool wanted, Content content) {
        wanted ? out_.Enclose("ClumpBegin", "ClumpEnd", content) : content();
    }

    void WriteTag(const tag_LAYER_DATA& layer) {
        if (layer.material.avatarTag != kNoAvatarTag) out_.Line("Tag {}", layer.material.avatarTag);
    }

    void WriteLayerComment(const tag_LAYER_DATA& layer) {
        if (writesComments_) out_.Line("#Layer: {}", layer.exportName);
    }

    void BeginScope() {
        statements_.ResetWrittenMaterial();
        statements_.RestartVertices();
    }

    void WriteGeometry(const OutputLayer& layer) {
        BeginScope();
        statements_.WriteMaterial(layer.layer.material);
        WriteVertices(layer);
        // An empty base fits the numbering that BeginScope has just restarted.
        WriteFaces(layer, {});
    }

    void WriteVertices(const OutputLayer& layer) {
        WriteTextureBegin(layer.layer);
        statements_.SetPrelight(layer.layer.material);
        lists_.WriteVertexList(layer.meshes,
                               [&](const ListedVertex& vertex) { statements_.WriteVertex(vertex.point, vertex.uv); });
        WriteTextureEnd(layer.layer);
    }

    void WriteTextureBegin(const tag_LAYER_DATA& layer) {
        if (writesBrackets_) out_.LineAt(0, "#texbegin {}", layer.exportName);
    }

    void WriteTextureEnd(const tag_LAYER_DATA& layer) {
        if (writesBrackets_) out_.LineAt(0, "#texend {}", layer.exportName);
    }

    ListIndices WriteFaces(const OutputLayer& layer, ListIndices base) {
        return lists_.WriteFaceList(layer, base, [&](const ListedFace& face) {
            statements_.WriteFace(face.corners, layer.layer.material.polygonTag);
        });
    }

    TTsrnBase& state_;
    OutputFile& out_;
    const std::string& path_;
    RecordList& combined_;
    tag_OBJECT_DATA& model_ = state_.model();
    const RenderWareOptions& options_ = state_.options.renderWare;
    const bool writesComments_ = !(options_.omissions & RenderWareOptions::kOmitLayerComments);
    const bool writesBrackets_ = !(options_.omissions & RenderWareOptions::kOmitTextureBrackets);
    const std::ptrdiff_t outputLayerCount_ = std::ssize(model_.layers.Outputs());
    const tag_LAYER_DATA* pelvis_ = FindPelvis(state_);
    // An avatar needs a pelvis, a tree and more than one layer to write. This field and the next
    // are computed from those above them, so the order of declaration matters.
    const bool isAvatar_ = pelvis_ && !model_.layerTree.empty() && outputLayerCount_ > 1;
    const bool hierarchyHasPrototypes_ = isAvatar_ || options_.hierarchyPrototypes;
    MeshLists lists_{state_, combined_.empty() ? model_.dxfDataList : combined_, ScriptStyle()};
    Statements statements_{state_, out_};
};

}  // namespace

void WriteScript(TTsrnBase& state, OutputFile& out, const std::string& path) {
    // Must outlive the writer, which keeps a reference to it. If it is empty, the model's own
    // records are written.
    RecordList combined = CombineIfAsked(state);
    ScriptWriter(state, out, path, combined).Write();
}

}  // namespace tsrn::rwx
