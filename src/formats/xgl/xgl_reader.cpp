// From an XGL document to the model: each placed MESH gives a record for each run, on a layer named after its OBJECT.
#include <algorithm>
#include <optional>
#include <tuple>

#include "core/layer_names.h"
#include "core/matrix.h"
#include "core/path.h"
#include "core/state.h"
#include "core/text.h"
#include "formats/xgl/xgl_engine.h"
#include "formats/xgl/xgl_runs.h"
#include "io/compression.h"
#include "processing/drawing/block_inserter.h"
#include "processing/material_setters.h"
#include "processing/primitives/record_placement.h"

namespace tsrn {
namespace {

void ApplyXglMaterial(const tag_XGL_MATERIAL& given, tag_MATERIAL& material) {
    const auto rgb = [](const tag_XGL_MATERIAL::Color& color) { return Rgb{color[0], color[1], color[2]}; };
    SetMaterialColor(material, rgb(given.diffuse));
    SetMaterialSecondColor(material, rgb(given.emissive));
    SetMaterialAmbientColor(material, rgb(given.ambient));
    SetMaterialSpecularColor(material, rgb(given.specular));
    // ALPHA is opacity: 0.75 becomes a transparency of 0.25.
    SetMaterialTransparency(material, 1 - given.alpha);
    // A SHINE of 64 becomes 0.5.
    material.shininess = given.shine / TRwxgl::kFullShine;
}

// Builds the model once from a document that it owns and uses up. Splits of meshes and the layers
// made so far are remembered, so repeated uses share them.
class XglModelBuilder {
public:
    XglModelBuilder(TTsrnBase& state, XglDocument document, ExpansionBudget& budget)
        : state_(state), document_(std::move(document)), budget_(budget) {}

    void Build() {
        // Must come first, since `BuildMesh` looks up the finished frames.
        ComposeFrames();
        const std::vector<XglMeshUse> placed = PlacedMeshes();
        // All uses are counted before any is built, so that `BuildMesh` can tell the last one.
        for (const XglMeshUse& use : placed) ++meshes_[use.mesh].usesLeft;
        for (const XglMeshUse& use : placed) {
            BuildMesh(use);
            // A failure ends the build at once, without the closing steps on layers and records.
            if (!state_.Failed()) continue;
            if (use.byReference) state_.ShowMessageBox("Failure during mesh creation.", "XGL File Read Aborted");
            return;
        }
        // Layers of one name are kept apart by material and texture, so names can repeat until
        // this point.
        MakeLayerNamesUnique(state_.model().layers);
        state_.AssignLayerDxfPens();
        state_.MergeLayerRecordsByKind(state_.model().dxfDataList);
    }

private:
    // `runs` is optional to tell a mesh not yet split from one that split into nothing.
    struct SplitMesh {
        int usesLeft = 0;
        std::optional<std::vector<XglRun>> runs;
    };

    // One forward pass is enough, because a parent always has a lower index and its frame is
    // ready.
    void ComposeFrames() {
        for (const tag_XGL_NODE& node : document_.nodes) {
            const auto& [matrix, scale] = node.transform;
            // Read from the right: scale, then the node's matrix, then all that encloses it. A
            // scale of 2 and a position of 10 take x = 1 to 12.
            frames_.push_back(FrameOf(node.parent) * matrix * Mat4Scale(scale));
        }
    }

    /// A node's transform together with those of all that enclose it.
    Matrix4 FrameOf(int node) const { return node == kXglNone ? Matrix4{} : frames_[node]; }

    /// With each reference resolved to a node. Once any OBJECT has a mesh, one outside them all is only a definition.
    std::vector<XglMeshUse> PlacedMeshes() const {
        const bool objectsHaveMeshes = std::ranges::any_of(document_.uses, &XglMeshUse::insideObject);
        std::vector<XglMeshUse> placed;
        for (XglMeshUse use : document_.uses) {
            if (use.byReference) {
                const auto found = document_.meshById.find(use.mesh);
                // A reference to an unknown id is dropped without a message.
                if (found == document_.meshById.end()) continue;
                use.mesh = found->second;
            }
            const bool isDefinition = !use.byReference && !use.insideObject && objectsHaveMeshes;
            // The name "*" hides only meshes placed directly in that node; its child nodes are not
            // affected. A definition can still be placed by a MESHREF.
            if (!isDefinition && NameOf(use.parent) != "*") placed.push_back(use);
        }
        return placed;
    }

    std::string_view NameOf(int node) const {
        return node == kXglNone ? std::string_view() : document_.nodes[node].name;
    }

    void BuildMesh(const XglMeshUse& use) {
        SplitMesh& mesh = meshes_[use.mesh];
        // The first use moves the geometry out of the document, so later uses depend on the runs
        // kept here.
        if (!mesh.runs) mesh.runs = SplitIntoRuns(std::move(document_.nodes[use.mesh].mesh));
        // Of three uses, the first two copy the runs and the third moves them.
        const bool isLastUse = --mesh.usesLeft == 0;
        for (XglRun& run : *mesh.runs) {
            // Paid before anything is copied, so that a short text with many MESHREFs cannot
            // multiply a large mesh without bound.
            if (!SpendOnCopies(state_, budget_, ExpansionBudget::kLayerCost + ExpansionCostOf(run.geometry))) return;
            tag_LAYER_DATA& layer = LayerFor(run, use);
            // The layer may be shared, so one such mesh makes all faces on it double-sided.
            if (document_.nodes[use.mesh].isSurface) layer.material.doubleSided = true;
            tag_DXF_DATA& record = state_.AddGeometryRecord(&layer, run.kind);
            record.geometry() = isLastUse ? std::move(run.geometry) : Geometry(run.geometry);
            record.normalsMode = run.hasNormals;
            // Frames are in the document's axes, so the turn to the model's axes has to come after
            // them.
            TransformRecord(record, FrameOf(use.parent));
            ToModelAxes(record, AxisOrder::XzMinusY);
        }
        state_.CheckForUserAbort();
    }

    /// Runs share a layer when they have one name and look alike. Lines and points show no texture, so any will do.
    tag_LAYER_DATA& LayerFor(const XglRun& run, const XglMeshUse& use) {
        constexpr int kNumberWidth = 4;
        std::string name(NameOf(use.parent));
        // Taken before a made-up name can replace an empty one.
        const NameOrigin origin = OriginOf(name);
        // The count goes up for each run, so unnamed runs do not share a layer.
        if (name.empty()) name = NumberedLayerName(state_.options.defaultLayerName, unnamedCount_++, kNumberWidth);
        // The search starts at the mesh's own node, not where it is used: a MESHREF shows the
        // definitions that hold around the MESH.
        const tag_XGL_MATERIAL* material = FindDefinition(use.mesh, &tag_XGL_NODE::materials, run.material).first;
        const std::string texture = FindImagePath(use.mesh, run.texture);

        // No material found is a key of its own, distinct from a material that has only default
        // values.
        auto& byTexture = layers_[{name, origin, material ? std::optional(*material) : std::nullopt}];
        if (run.kind != RecordKind::Mesh && !byTexture.empty()) return *byTexture.begin()->second;
        // A new entry is a null pointer, and the reference lets the new layer be stored in it
        // below.
        tag_LAYER_DATA*& layer = byTexture[texture];
        if (layer) return *layer;
        layer = &state_.AddLayer(name, origin);
        layer->hasData = layer->output = true;
        if (material) ApplyXglMaterial(*material, layer->material);
        SetMaterialTextureFile(layer->material, texture);
        return *layer;
    }

    /// The innermost definition that holds at a node, and the node that has it. Nodes nest to any depth, so the search
    /// is paid for.
    template <class Id, class Definition>
    std::pair<const Definition*, int> FindDefinition(int node, std::map<Id, Definition> tag_XGL_NODE::* table, Id id) {
        for (; node != kXglNone && budget_.Spend(1); node = document_.nodes[node].parent) {
            const auto& definitions = document_.nodes[node].*table;
            if (const auto found = definitions.find(id); found != definitions.end()) return {&found->second, node};
        }
        // A node left over means that the budget ran out, not that the definition is missing.
        if (node != kXglNone) state_.RaiseError();
        return {nullptr, kXglNone};
    }

    /// Of the images that a texture's reference may mean, the outermost counts.
    std::string FindImagePath(int meshNode, int textureId) {
        if (textureId == XglPrimitive::kNoTexture) return {};
        auto [texture, node] = FindDefinition(meshNode, &tag_XGL_NODE::textures, textureId);
        if (!texture) return {};
        const std::string* path = &texture->imagePath;
        // Each round goes on from above the node that had the last image, so the search moves
        // outward and ends at the root. If nothing is found, the texture's own path stays, which
        // is empty for a mere reference.
        while (texture->reference.id >= 0) {
            const auto [outerPath, owner] = FindDefinition(node, &tag_XGL_NODE::imagePaths, texture->reference);
            if (!outerPath) break;
            path = outerPath;
            node = document_.nodes[owner].parent;
        }
        return *path;
    }

    TTsrnBase& state_;
    XglDocument document_;
    ExpansionBudget& budget_;
    // One for each node, with the same index.
    std::vector<Matrix4> frames_;
    // By the node of the MESH, so direct uses and references meet in one entry.
    std::map<int, SplitMesh> meshes_;
    /// By lower-case name and material, then by texture.
    std::map<std::tuple<std::string, NameOrigin, std::optional<tag_XGL_MATERIAL>>,
             std::map<std::string, tag_LAYER_DATA*>>
        layers_;
    int unnamedCount_ = 0;
};

/// As much as is intact. A stream that swells far beyond what any document does fails the read.
Inflated InflateZgl(TTsrnBase& state, const InputFile& file) {
    const std::size_t limit = MostInflated(file.size());
    Inflated inflated = InflateFile(file.bytes(), limit);
    // Output that reaches the limit may have been cut off there, so it is refused whole.
    if (inflated.bytes.size() < limit) return inflated;
    state.ReportAllocationFailure("XGL File Buffer", limit);
    return {};
}

XglDocument ParseFile(TTsrnBase& state, const InputFile& file, ExpansionBudget& budget) {
    const bool compressed = EqualsNoCase(PathExtension(file.path()), ".zgl");
    state.ShowStatusText(compressed ? "Reading ZGL File" : "Reading XGL File");
    // The inflated bytes are a temporary that lives until `ParseXgl` returns. A view of them
    // stored beforehand would dangle.
    return ParseXgl(state, compressed ? InflateZgl(state, file).text() : file.text(), budget);
}

}  // namespace

void TRwxgl::Read(const InputFile& file) {
    // Grows with the file and is shared, so the builder has only what the parser left over.
    ExpansionBudget budget(file.size());
    XglModelBuilder builder(state(), ParseFile(state(), file, budget), budget);
    if (!state().Failed()) builder.Build();
}

}  // namespace tsrn
