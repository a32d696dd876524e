/*
 * Writes either the landscape or the mesh layers as a tree of DirectX frames, while reading just
 * reports that it is not supported. Write chooses the content, opens the output and settles the
 * export names before FrameWriter runs, because frames, meshes and materials are all named from
 * them. FrameWriter handles nesting and translations and leaves the inside of a mesh to
 * MeshWriter. Both write to one shared encoding, so each template opened must be closed before its
 * parent goes on.
 */
#include "formats/directx/directx_engine.h"

#include <algorithm>

#include "core/axes.h"
#include "core/export_names.h"
#include "core/layer_names.h"
#include "core/path.h"
#include "core/scope_guard.h"
#include "core/state.h"
#include "formats/directx/x_mesh.h"
#include "io/mesh/avatar_root.h"
#include "io/mesh/combined_records.h"
#include "io/mesh/nested_layers.h"

namespace tsrn::directx {
namespace {

using LayerPointers = std::vector<const tag_LAYER_DATA*>;

/// Arranges the meshes in frames.
class FrameWriter {
public:
    FrameWriter(TTsrnBase& state, OutputFile& file, const std::string& path)
        : state_(state),
          file_(file),
          out_(state.outputFormat == OutputFormat::DirectXAscii ? MakeTextEncoding(file) : MakeBinaryEncoding(file)),
          meshes_(state, *out_, path),
          baseName_(SanitizeName(PathBaseName(path))) {}

    void WriteHeader() {
        out_->WriteFileHeader();
        out_->WriteBlankLine();
        WriteHeaderTemplate();
    }

    // A grid without cells still gets its frame, but no mesh.
    void WriteLandscape(const LandscapeOutput& grid) {
        OpenFrame(grid.layer().exportName);
        if (grid.cellCount() > 0) meshes_.WriteLandscapeMesh(grid);
        CloseFlatFrame();
    }

    // An empty combined list means that the layers stay separate and the model's own records are
    // used. In a combined mesh one textured layer is enough to give UVs to all records, since they
    // share one vertex list.
    void WriteMeshes(const LayerPointers& layers) {
        const auto isTextured = [&](const tag_LAYER_DATA* layer) { return IsTextured(state_.options, *layer); };
        RecordList combined = CombineIfAsked(state_, NumberByPlace(layers));
        const auto hasUvs = [&](const tag_DXF_DATA& record) {
            return combined.empty() ? isTextured(record.layer()) : std::ranges::any_of(layers, isTextured);
        };
        // A mesh in a .x file has one UV for each vertex and no separate UV index. Points are
        // therefore welded only where position and UV both agree, and a seam keeps two vertices.
        MeshLists lists(state_, combined.empty() ? state_.model().dxfDataList : combined,
                        {.axes = kAxes,
                         .quads = QuadMode::Quads,
                         .cornerValues = {.uvs = true, .normals = true},
                         .textured = hasUvs,
                         .uvKey = UvKey::PositionAndUv,
                         .uvOrigin = UvOrigin::Top});
        lists.WeldVerticesUv();
        lists.BuildVNormalLists();
        combined.empty() ? WriteFrames(lists) : WriteCombinedFrame(lists, layers);
    }

private:
    void WriteHeaderTemplate() {
        constexpr std::array kVersionAndFlags{1, 0, 1};
        out_->Open("Header");
        out_->WriteIntegerList(kVersionAndFlags);
        out_->Close();
    }

    // Leaves the frame open for the caller to close. The translation comes in model units and
    // axes, and is scaled and turned to the file's axes here.
    void OpenFrame(std::string_view name, const Vec3& translation = {}) {
        out_->WriteBlankLine();
        out_->Open("Frame", PrefixedName(name, state_.options.dxUseFramePrefix, state_.options.dxFramePrefix));
        out_->Open("FrameTransformMatrix");
        out_->WriteTranslation(FromModelAxes(translation * state_.outputScale, kAxes), state_.SetCoordFormat());
        out_->Close();
        out_->WriteBlankLine();
    }

    void CloseFlatFrame() {
        out_->Close();
        out_->WriteBlankLine();
    }

    // The materials must keep the order of the layers that were combined, because a face's part
    // number serves as its index in this list.
    void WriteCombinedFrame(const MeshLists& lists, const LayerPointers& materials) {
        const std::string name = MakeExportName(baseName_, {});
        OpenFrame(name);
        lists.ForEachLayer([&](const OutputLayer& layer) {
            if (!layer.meshes.empty()) meshes_.WriteCombinedMesh(name, lists, layer, materials);
        });
        CloseFlatFrame();
    }

    // One root frame named after the file encloses everything. The tree is used if there is a
    // pelvis or the option asks for it, provided the model has a layer tree. Otherwise the layers
    // become sibling frames without translation.
    void WriteFrames(const MeshLists& lists) {
        const tag_LAYER_DATA* pelvis = FindPelvis(state_);
        OpenFrame(baseName_);
        if ((pelvis || state_.options.writeHierarchyGroups) && !state_.model().layerTree.empty()) {
            WriteFrameTree(lists, pelvis);
        } else {
            lists.ForEachLayer([&](const OutputLayer& layer) {
                if (layer.meshes.empty()) return;
                OpenFrame(layer.layer.exportName);
                meshes_.WriteLayerMesh(lists, layer);
                CloseFlatFrame();
            });
        }
        out_->Close();
    }

    /// Each frame lies at the centre of its layer. Groups and layers that are not written get none.
    void WriteFrameTree(const MeshLists& lists, const tag_LAYER_DATA* pelvis) {
        tag_OBJECT_DATA& model = state_.model();
        state_.CalculateLayerCenters();
        // A stack whose last entry is the origin of the enclosing written frame. A child centred
        // at x = 14 under a parent at x = 10 gets a translation of 4, since frame matrices add up
        // down the tree.
        std::vector<Vec3> origins{pelvis ? AvatarOrigin(state_, *pelvis, {.atCenter = true}) : Vec3{}};

        const auto enter = [&](const NestedLayer& node) {
            // No frame is opened and no origin pushed, so anything below is measured from the
            // nearest written ancestor. The level raised here is lowered again in leave.
            if (!node.isWritten) return void(++file_.level);
            const tag_LAYER_DATA& layer = *node.layer;
            OpenFrame(layer.exportName, layer.center - origins.back());
            origins.push_back(layer.center);

            // Holds just while this layer's mesh is written and is restored before the walk
            // reaches the children. The vertices must be relative to the frame's centre, or its
            // translation would count twice.
            const ScopedValue origin(model.outputOrigin, layer.center);
            const OutputLayer* output = lists.Find(layer);
            if (output && !output->meshes.empty()) meshes_.WriteLayerMesh(lists, *output);
            state_.CheckForUserAbort();
        };
        const auto leave = [&](const NestedLayer& node) {
            if (!node.isWritten) return void(--file_.level);
            origins.pop_back();
            out_->Close();
        };
        WalkNestedLayers(state_, origins.front(), enter, leave, {.skipsUnwrittenBranches = true});
    }

    TTsrnBase& state_;
    OutputFile& file_;
    // Must stay declared before meshes_, which is constructed with a reference to this encoding.
    const std::unique_ptr<XEncoding> out_;
    MeshWriter meshes_;
    const std::string baseName_;
};

}  // namespace
}  // namespace tsrn::directx

namespace tsrn {

// Text and binary files share these first four characters, so both are recognised.
bool TRwdirectx::Identify(const InputFile& file) const {
    return file.text().starts_with("xof ");
}

void TRwdirectx::Read(const InputFile&) {
    state().ReportFailure("Not currently supported.", "Read DirectX File", MessageIcon::None);
}

void TRwdirectx::Write(const std::string& path) {
    const directx::LayerPointers layers = FindMeshLayers(state());
    const auto grid = model().hasLandscape ? state().BeginLandscapeOutput() : std::nullopt;
    // Leaves before the output is opened when there is nothing to write. A landscape takes
    // precedence over layers, which are then not written.
    if (state().Failed() || (!grid && layers.empty())) return;

    const auto out = state().OpenFileForWrite(path);
    if (!out) return;
    state().ShowStatusText("Writing DirectX File");
    MakeUniqueExportNames(model().layers, {.noDollars = state().outputFormat == OutputFormat::DirectXAscii});

    directx::FrameWriter writer(state(), *out, path);
    writer.WriteHeader();
    grid ? writer.WriteLandscape(*grid) : writer.WriteMeshes(layers);
    out->Close();
    state().ClearStatusText();
}

}  // namespace tsrn
