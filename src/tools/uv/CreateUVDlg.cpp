/*
 * Builds the window that edits one layer's texture setup at a time and runs the projections on it.
 * The image, normals and transform groups share `choice_`, so they follow the layer picked in the
 * combo. A changed transform value or planar flag leads to `ReapplyProjection`, which repeats the
 * projection remembered in the layer. Adjust and Restore work on the whole model instead: the
 * positions are turned for projecting, with a backup held in each record until Restore or `Accept`
 * puts them back.
 */
#include "tools/uv/CreateUVDlg.h"

#include "core/changed_layers.h"
#include "core/path.h"
#include "core/projection.h"
#include "core/state.h"
#include "io/input_file.h"
#include "io/output_file.h"
#include "platform/desktop.h"
#include "tools/position_backup.h"
#include "tools/uv/uv_mapping.h"
#include "tools/uv/uv_settings_file.h"
#include "view_gl/layer_controls/normals_group.h"

namespace tsrn {

// `images_` and `transform_` are given `choice_` by reference, so it has to stay declared before
// them in the class.
TCreateUVDialog::TCreateUVDialog(TTsrnBase& state)
    : Dialog("Create UV Coordinates"),
      state_(state),
      choice_(state, LayerChoice::Editing::ShownLayers),
      images_(state, choice_, {.changed = [&state] { state.RefreshOpenGL(); }, .titlesFileDialog = true}),
      transform_(state, choice_, [this] { ReapplyProjection(); }) {
    // In the top right corner, out of the view's way; it is then moved to fit the screen.
    constexpr int kUsualWidth = 400;
    position = PixelPoint{ScreenSize().width - kUsualWidth, 0};
    // What an earlier window left adjusted is now the model.
    for (tag_DXF_DATA& record : state.model().dxfDataList) record.unadjusted.reset();
}

ui::Control TCreateUVDialog::Layout() {
    using namespace ui;
    // The combo does not write the index itself, because `ChooseLayer` can refuse the change. The
    // getter then still gives the old layer.
    const Value chosen{[this] { return choice_.index; }, [this](int index) { ChooseLayer(index); }};
    const Control normals =
        NormalsGroup(state_, choice_, "Smooth Shading", "Flat Shading", [this] { state_.RefreshOpenGL(); });
    return Column(
        {Combo(chosen, [this] { return choice_.names(); }).Name("Layer"), TextureGroup(),
         Row({normals, SettingsFileButtons()}), transform_.Layout(), ProjectionGroup(), PlanarFlagsGroup(),
         Row({CoordinatesGroup(), Stretch(), OkButton().Hint("Accept all changes and close this dialog box")})});
}

ui::Control TCreateUVDialog::TextureGroup() {
    using namespace ui;
    return Group("Texture / Mask", {Row(images_.KindCells()), images_.FileRow(), images_.FileButtons()});
}

ui::Control TCreateUVDialog::SettingsFileButtons() {
    using namespace ui;
    return Column({Button("Read TUV...", [this] { ReadTuv(); }).Hint("Read texture parameters from a TUV file"),
                   Button("Save TUV...", [this] { SaveTuv(); }).Hint("Save texture parameters to a TUV file")});
}

ui::Control TCreateUVDialog::ProjectionGroup() {
    using namespace ui;
    const auto button = [this](const char* caption, UvKind kind, const char* hint) {
        return Button(caption, [this, kind] { Project(kind); }).Bold().Hint(hint);
    };
    return Group("Create UV",
                 {Row({button("Planar", UvKind::Planar, "Use planar mapping to create UV coordinates"),
                       button("Cylindrical", UvKind::Cylindrical, "Use cylindrical mapping to create UV coordinates"),
                       button("Spherical", UvKind::Spherical, "Use spherical mapping to create UV coordinates"),
                       Button("Erase UV", [this] { Erase(); }).Bold().Hint("Erase UV coordinates")})});
}

ui::Control TCreateUVDialog::PlanarFlagsGroup() {
    using namespace ui;
    const auto check = [this](const char* caption, std::uint32_t flag) {
        const auto set = [this, flag](int on) {
            if (!choice_.CanEdit()) return;
            // Switching off the last direction does not last in a layer with a planar projection:
            // `CreateUV` turns the front on again before it projects.
            layer().uvProjections = on ? layer().uvProjections | flag : layer().uvProjections & ~flag;
            ReapplyProjection();
        };
        return Check(caption, {[this, flag] { return (layer().uvProjections & flag) != 0; }, set});
    };
    return Group(
        "Planar Flags",
        {Grid({Row({check("Front", kPlanarFront), check("Right", kPlanarRight), check("Top", kPlanarTop),
                    check("0, 0", kPlanarZero)}),
               Row({check("Back", kPlanarBack), check("Left", kPlanarLeft), check("Bottom", kPlanarBottom)})})});
}

ui::Control TCreateUVDialog::CoordinatesGroup() {
    using namespace ui;
    return Group("Vertex Coordinates", {Row({Button("Adjust", [this] { AdjustCoordinates(); })
                                                 .Bold()
                                                 .Hint("Use current rotation to adjust vertex coordinates"),
                                             Button("Restore", [this] { RestoreVertexCoordinates(); })
                                                 .Bold()
                                                 .Hint("Restore to original vertex coordinates")})});
}

bool TCreateUVDialog::Accept() {
    // The edits are stored while a layer is still chosen, since without one there is nothing to
    // store them in. A text that is no number ends the closing here, before any position is
    // restored. Coordinates made from turned positions are kept when the positions go back.
    if (!transform_.ApplyTransformEdits()) return false;
    RestoreVertexCoordinates();
    choice_.index = LayerChoice::kNone;
    return true;
}

void TCreateUVDialog::ChooseLayer(int index) {
    // This still concerns the layer being left, which keeps a usable planar direction even if the
    // switch is then refused.
    EnsurePlanarDirection(layer());
    // The texts belong to the old layer until the index changes. They are stored before it and
    // read anew after it; in another order the old layer's numbers would end up in the new one.
    if (!transform_.ApplyTransformEdits()) return;
    choice_.index = index;
    transform_.RefreshTransformEdits();
}

void TCreateUVDialog::Project(UvKind kind) {
    // Typed values are stored first, so that the projection uses what the edits show. One that is
    // no number stops it.
    if (!choice_.CanEdit() || !transform_.ApplyTransformEdits()) return;
    const ScopedHourglass hourglass(state_);
    const bool projected = CreateUV(layer(), kind, state_.options) != 0;
    // The kind is remembered only when a mesh was projected, as `ReapplyProjection` relies on it.
    // A layer without meshes goes back to None.
    layer().uvKind = projected ? kind : UvKind::None;
    if (projected) RedrawLayer();
}

void TCreateUVDialog::ReapplyProjection() {
    // In a layer with no remembered projection, a changed setting is just stored and waits for the
    // next projection button.
    if (layer().uvKind != UvKind::None) Project(layer().uvKind);
}

void TCreateUVDialog::Erase() {
    if (!choice_.CanEdit()) return;
    const ScopedHourglass hourglass(state_);
    // Forgetting the kind keeps a later edit of the transform from bringing the erased coordinates
    // back.
    layer().uvKind = UvKind::None;
    if (EraseUV(layer()) != 0) RedrawLayer();
}

void TCreateUVDialog::RedrawLayer() {
    MarkLayerChanged(state_.model(), layer());
    state_.RedrawView();
}

std::optional<std::string> TCreateUVDialog::ChooseSettingsFile(FileUse use) {
    constexpr std::string_view kExtension = ".tuv";
    // Without layers there are no settings to read or write, so no file dialog is shown.
    if (state_.model().layers.empty()) return std::nullopt;
    const std::string& modelPath = state_.model().readFileName;
    const FileRequest request{.filter = "TUV File (*.tuv)|*.tuv|All Files (*.*)|*.*",
                              .folder = std::string(PathFolder(modelPath)),
                              .fileName = std::string(PathBaseName(modelPath)).append(kExtension)};
    const auto chosen = use == FileUse::Open ? state_.OpenFileDialog(request) : state_.SaveFileDialog(request);
    if (!chosen) return std::nullopt;
    // An extension of at most one character counts as none: "rocks" becomes "rocks.tuv", while
    // "rocks.txt" stays as it was chosen.
    return PathExtension(chosen->path()).size() > 1 ? chosen->path() : ReplaceExtension(chosen->path(), kExtension);
}

void TCreateUVDialog::ReadTuv() {
    const auto path = ChooseSettingsFile(FileUse::Open);
    if (!path) return;
    // Reading changes the layers' settings and projects nothing. The kind that comes from the file
    // is used by the next change of a transform value or flag.
    if (const auto file = state_.OpenFile(*path)) ReadUvSettings(file->bytes(), state_.model().layers);
    // Without this the edits would still show the old numbers, and the next `ApplyTransformEdits`
    // would write them over those just read.
    transform_.RefreshTransformEdits();
}

void TCreateUVDialog::SaveTuv() {
    const auto path = ChooseSettingsFile(FileUse::Save);
    // A cancelled dialog and a file that cannot be opened both end as a null `out`.
    const auto out = path ? state_.OpenFileForWrite(*path) : nullptr;
    if (!out) return;
    WriteUvSettings(*out, state_.model().layers);
    out->Close();
}

void TCreateUVDialog::AdjustCoordinates() {
    const ScopedHourglass hourglass(state_);
    tag_VIEW_CAMERA& camera = state_.model().currentCamera();
    // The rotation moves from the camera into the coordinates: the angles are taken and set to
    // zero in one step. If they stayed, the turned model would be shown turned once more.
    const Matrix4 turn = RotationAbout(camera.target, std::exchange(camera.angles, {}));
    for (tag_DXF_DATA& record : state_.model().dxfDataList) {
        // Only the first Adjust makes a backup. A second one finds it in place, so it keeps the
        // positions from before the first.
        if (!record.unadjusted) record.unadjusted = std::make_shared<PositionBackup>(record);
        record.unadjusted->Transform(record, turn);
    }
    ShowMovedModel();
}

void TCreateUVDialog::RestoreVertexCoordinates() {
    const ScopedHourglass hourglass(state_);
    RestoreUnadjusted(state_.model());
    ShowMovedModel();
}

void TCreateUVDialog::ShowMovedModel() {
    // Extents, centre and layer bounds come from the positions, so they are worked out again
    // before the redraw. Adjust and Restore both end here.
    state_.CalculateExtents();
    state_.CalculateCenter();
    state_.UpdateLayerBounds(state_.model().dxfDataList);
    state_.model().refreshFlag = Refresh::Everything;
    state_.RedrawView();
}

}  // namespace tsrn
