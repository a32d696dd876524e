/*
 * Takes a model from loaded to viewable, and passes the host's paint and picture requests on to
 * TViewBase. SetUpSoftView settles the centre, camera, tilt and displayed list before it sets
 * `viewReady`, which the paint commands here and the painting in TViewBase both test. `viewSetUp`
 * says how much of the camera to reset, and falls back to KeepCamera once that has been done.
 */
#include "view_soft/soft_view.h"

#include <algorithm>

#include "core/angles.h"
#include "core/hooks.h"
#include "core/state.h"
#include "view_soft/view_base.h"

namespace tsrn {
namespace {

bool IsImageTo3d(InputFormat format) {
    return format == InputFormat::IffTo3d || format == InputFormat::BmpTo3d || format == InputFormat::BitmapTo3d;
}

/// The turn about x from which a model is first seen.
double InitialTilt(const tag_OBJECT_DATA& model, bool imageTo3d) {
    constexpr double kExtrusionTilt = 60;
    const bool flat = model.extentsMax.z == model.extentsMin.z;
    // Flatness is tested first, so a flat model with outlines still gets the quarter turn; without
    // it the model would be seen edge on. The test is exact: the least difference in z counts as
    // depth.
    if (!flat && !model.outlineDataList.empty()) return kExtrusionTilt;
    return flat || imageTo3d ? kQuarterTurn : 0;
}

}  // namespace

void SoftView::ResetSoftView() {
    if (model().tools.editTool == EditTool::None) model().displayDataList = &model().dxfDataList;
}

void SoftView::SetUpSoftView() {
    constexpr double kLandscapeTilt = 25;
    tag_OBJECT_DATA& object = model();
    if (!object.HasGeometry() || (object.viewReady && object.viewSetUp == ViewSetUp::Full)) return;
    // Painting is refused from here until the flag is set again below, so no half-prepared view is
    // drawn.
    object.viewReady = false;
    // What is left after a failure or an abort must be ready too: a model that is not cannot be written.
    const Task setUp;
    state().ShowStatusText("Setting up viewer.", StatusMode::OncePerSecond);

    const bool fully = object.viewSetUp == ViewSetUp::Full;
    // While an edit tool is active the centre and the camera's distance stay as they are.
    if (object.tools.editTool == EditTool::None) {
        if (fully) state().CopyCenterToView();
        state().UpdateViewCentre();
        if (object.viewSetUp != ViewSetUp::KeepCamera) FitCamera(fully);
    }
    Vec3& angles = object.mainCamera.angles;
    // Has to follow FitCamera, which clears all angles on a full set-up.
    if (fully) angles.x = InitialTilt(object, IsImageTo3d(state().inputFormat));
    if (object.hasLandscape) {
        // Replaces the tilt chosen just above, and applies to a partial refit as well.
        if (object.viewSetUp != ViewSetUp::KeepCamera) angles.x = kLandscapeTilt;
        object.landscape.colorScale = {object.landscape.range, state().options.view.demScaleToModel};
    }

    if (!object.displayDataList) object.displayDataList = &object.dxfDataList;
    // Must precede UpdateView, since TViewBase does not paint a model that is not ready.
    object.viewReady = true;
    object.viewSetUp = ViewSetUp::KeepCamera;
    state().UpdateView();
    hooks::ViewChangedHook();
    state().ShowStatusText("Viewer ready.");
}

// Sets the distance at which half the largest extent spans 12 degrees: an extent of 10 gives 5 /
// tan(12°), about 23.5. Unless `fully` is set, the field of view, zoom level and angles are kept.
void SoftView::FitCamera(bool fully) {
    constexpr double kHalfAngleFilled = 12;
    tag_VIEW_CAMERA& camera = model().mainCamera;
    const Vec3 size = model().extentsMax - model().extentsMin;
    const double largest = std::max({std::abs(size.x), std::abs(size.y), std::abs(size.z)});
    // A single point has no size, and would lie in the eye itself.
    camera.distance = camera.initialDistance = (largest > 0 ? largest : 1) / 2 / std::tan(ToRadians(kHalfAngleFilled));
    if (!fully) return;
    camera.fieldOfView = tag_VIEW_CAMERA::kMainFieldOfView;
    camera.rotateStep = 1;
    state().zoomLevel = CameraControl::kCoarsestZoomLevel;
    camera.angles = {};
}

void SoftView::ClearSoftViewState(bool repaint) {
    // Has to come before the flag is cleared, because Refresh does nothing for a model that is not
    // ready.
    if (repaint) RepaintSoftView();
    model().viewReady = false;
}

void SoftView::SoftViewResize() {
    // Only a solid picture can be repeated by the engine itself; for anything else the usual
    // update is asked for.
    if (!state().engine<TViewBase>().RepeatSolidPaint()) state().UpdateView();
}

void SoftView::RepaintSoftView() {
    state().engine<TViewBase>().Refresh();
    state().ClearOpenGLView();
}

const TMy_Bitmap& SoftView::GetSoftViewBitmap() {
    return state().engine<TViewBase>().Picture();
}

bool SoftView::SaveThumbnailImage(const std::string& path, int width, int height) {
    if (!model().HasGeometry() || path.empty() || width < 1 || height < 1) return false;
    TMy_Bitmap thumbnail(width, height);
    if (!model().openGlMode) {
        // Fetching the bitmap also draws a wireframe or landscape that is still waiting, so the
        // thumbnail does not depend on a window having shown it.
        thumbnail.StretchDraw(thumbnail.Bounds(), GetSoftViewBitmap(), TMy_Bitmap::Stretch::Smooth);
    } else if (!state().RenderOglThumbnail(thumbnail)) {
        return false;
    }
    return state().SaveImageByExtension(path, thumbnail);
}

void SoftView::DrawWireframe() {
    if (!AcceptsPaintCommands()) return;
    // In align mode the solid paint stands in for the wireframe, in the tool's pens.
    if (model().tools.alignMode) {
        state().engine<TViewBase>().PaintCurrentMode();
    } else {
        state().RedrawView();
    }
}

void SoftView::PaintSolid() {
    if (AcceptsPaintCommands()) state().engine<TViewBase>().PaintCurrentMode();
}

void SoftView::PaintShaded() {
    if (model().tools.alignMode || model().tools.layerCompareMode) {
        PaintSolid();
    } else if (AcceptsPaintCommands()) {
        state().engine<TViewBase>().PaintShadedView();
    }
}

bool SoftView::AcceptsPaintCommands() const {
    return model().viewReady && model().HasEditableGeometry() && model().tools.editTool == EditTool::None;
}

}  // namespace tsrn
