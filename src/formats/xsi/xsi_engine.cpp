/*
 * Writes the model as dotXSI text; reading just reports a failure. TRwxsi::Write checks that there
 * are faces to write, opens the file and runs a SceneWriter, which writes the header, the material
 * library and then the models. A landscape becomes a single model. Other meshes follow the layer
 * tree where it can be used, with the model of a layer nested in that of its parent, and layers
 * outside the tree come after it as separate models.
 */
#include "formats/xsi/xsi_engine.h"

#include <algorithm>

#include "core/export_names.h"
#include "core/layer_names.h"
#include "core/path.h"
#include "core/scope_guard.h"
#include "core/state.h"
#include "formats/xsi/xsi_mesh.h"
#include "formats/xsi/xsi_templates.h"
#include "io/mesh/avatar_root.h"
#include "io/mesh/combined_records.h"
#include "io/mesh/nested_layers.h"
#include "io/mesh/whole_model_steps.h"

namespace tsrn {
namespace xsi {
namespace {

// Serves both the check in TRwxsi::Write and the lists of SceneWriter, so that the two agree on
// which records count as output.
bool HasNoFaces(const tag_DXF_DATA& record) {
    return record.faces.empty();
}

class SceneWriter {
public:
    SceneWriter(TTsrnBase& state, OutputFile& out, const std::string& path, RecordList& combined)
        : state_(state), out_(out), path_(path), combined_(combined) {}

    void Write() {
        // Comes first because the names written later are built from exportName.
        MakeUniqueExportNames(model_.layers);
        WriteHeader(state_, out_);
        model_.hasLandscape ? WriteLandscape() : WriteMeshes();
    }

private:
    void WriteLandscape() {
        const auto grid = state_.BeginLandscapeOutput();
        if (!grid) return;
        const tag_LAYER_DATA& layer = grid->layer();
        WriteMaterialLibrary(state_, out_, path_, std::array{&layer});
        OpenModel(layer.exportName, {});
        meshes_.WriteMesh(layer.exportName, *grid);
        CloseModel();
    }

    void WriteMeshes() {
        lists_.WeldVerticesUv();
        lists_.BuildVNormalLists();
        lists_.BuildVColorLists();
        const bool isCombined = !combined_.empty();
        std::vector<const tag_LAYER_DATA*> materials;
        // Goes through the model's own records even when they are combined, because the combined
        // mesh still names the material of each face's own layer.
        for (const OutputLayer& output : CollectOutputLayers(state_, model_.dxfDataList)) {
            if (isCombined || !output.meshes.empty()) materials.push_back(&output.layer);
        }
        WriteMaterialLibrary(state_, out_, path_, materials);
        WriteModels(isCombined);
    }

    void WriteModels(bool isCombined) {
        const bool canNest = !model_.layerTree.empty() && lists_.layers().size() > 1;
        const std::optional<Vec3> top = canNest ? HierarchyOrigin(state_) : std::nullopt;
        // Without a top the origin is replaced by its own value, which leaves it as it was.
        const ScopedValue origin(model_.outputOrigin, top.value_or(model_.outputOrigin));
        if (top) WriteModelTree(*top);
        lists_.ForEachLayer([&](const OutputLayer& layer) {
            // WriteModelTree has taken care of the layers in the tree; without this test they
            // would appear twice.
            if (top && model_.layerTree.FindLayerTreeNode(layer.layer)) return;
            const std::string name =
                isCombined ? MakeExportName(SanitizeName(PathBaseName(path_)), {}) : layer.layer.exportName;
            OpenModel(name, {});
            meshes_.WriteMesh(name, layer, isCombined);
            CloseModel();
        });
    }

    // A model opened by enter is closed by leave, so whatever is visited in between lies inside
    // it. A node that is not written opens nothing, and its children go straight into the nearest
    // written ancestor.
    void WriteModelTree(const Vec3& top) {
        const auto enter = [&](const NestedLayer& node) {
            if (!node.isWritten) return;
            const tag_LAYER_DATA& layer = *node.layer;
            OpenModel(layer.exportName, lists_.OutputOffset(node.offset));
            // A layer without output still gets its model and transform, and its children are
            // nested in them.
            if (const OutputLayer* output = lists_.Find(layer)) meshes_.WriteMesh(layer.exportName, *output, false);
            state_.CheckForUserAbort();
        };
        const auto leave = [&](const NestedLayer& node) {
            if (node.isWritten) CloseModel();
        };
        WalkNestedLayers(state_, top, enter, leave, {.treeOnly = true});
    }

    // The transform gets nine numbers: scale 1, 1, 1, rotation 0, 0, 0, then the translation,
    // which is zero for models outside the tree.
    void OpenModel(const std::string& name, const Vec3& translation) {
        constexpr Vec3 kNoScale{1, 1, 1};
        constexpr Vec3 kNoRotation{};
        out_.EndLine();
        out_.OpenBlock("SI_Model MDL-{} {{", name);
        WriteTemplate(out_, "SI_Transform SRT-" + name, [&] {
            for (const Vec3& triple : {kNoScale, kNoRotation, translation})
                WriteTriple(out_, state_.SetCoordFormat(), triple);
        });
        out_.EndLine();
    }

    void CloseModel() { out_.CloseBlock("}}"); }

    TTsrnBase& state_;
    OutputFile& out_;
    const std::string& path_;
    RecordList& combined_;
    tag_OBJECT_DATA& model_ = state_.model();
    // Is built from combined_ and model_ and is handed to meshes_, so the order of these members
    // matters.
    MeshLists lists_{state_,
                     combined_.empty() ? model_.dxfDataList : combined_,
                     {.axes = AxisOrder::XzMinusY,
                      .corners = CornerOrder::Reversed,
                      .quads = QuadMode::Quads,
                      .cornerValues = {.uvs = true, .normals = true, .colors = true},
                      .leaveOut = HasNoFaces}};
    MeshWriter meshes_{state_, out_, lists_};
};

}  // namespace
}  // namespace xsi

bool TRwxsi::Identify(const InputFile& file) const {
    return file.text().starts_with("xsi ");
}

void TRwxsi::Read(const InputFile&) {
    state().ReportFailure("Not currently supported.", "Read XSI File", MessageIcon::None);
}

void TRwxsi::Write(const std::string& path) {
    // Tested before the file is opened, so a model without faces does not create one. Whether that
    // is an error depends on the model.
    if (CollectOutputLayers(state(), model().dxfDataList, xsi::HasNoFaces).empty()) {
        if (IsEmptyOutputAFailure(model())) state().RaiseError();
        return;
    }
    const auto out = state().OpenFileForWrite(path);
    if (!out) return;
    out->layout.lineEnd = "\r\n";
    state().ShowStatusText("Writing Softimage XSI File");
    // Every mesh of the format has normals.
    const ScopedValue normals(state().options.writeVertexNormals, true);
    RecordList combined = CombineIfAsked(state());
    xsi::SceneWriter(state(), *out, path, combined).Write();
    out->Close();
    state().ClearStatusText();
}

}  // namespace tsrn
