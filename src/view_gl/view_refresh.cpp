/*
 * Redraws the active view after a change. UpdateView chooses one of the three redraw methods, and
 * each of these goes to RefreshOpenGL in OpenGL mode or to its own paint call of the software
 * view.
 */
#include "view_gl/view_refresh.h"

#include "core/hooks.h"
#include "core/state.h"
#include "view_soft/view_base.h"

namespace tsrn {

void ViewRefresh::UpdateView() {
    if (!model().viewReady) return;
    // A landscape is tested first, so it takes precedence over the align tool.
    if (model().hasLandscape) {
        RefreshDemView();
    } else if (model().tools.alignMode) {
        RepaintView();
    } else {
        RedrawView();
    }
    hooks::ViewChangedHook();
}

void ViewRefresh::RedrawView() {
    if (state().options.view.paintingSuspended || !model().viewReady) return;
    if (!model().HasEditableGeometry()) return;
    if (model().openGlMode) return state().RefreshOpenGL();
    state().engine<TViewBase>().PaintWireframe();
}

void ViewRefresh::RefreshDemView() {
    if (state().options.view.paintingSuspended || !model().viewReady || !model().hasLandscape) return;
    if (model().openGlMode) return state().RefreshOpenGL();
    state().engine<TViewBase>().PaintLandscape();
}

// Tests neither readiness nor suspended painting, unlike its two siblings; UpdateView has checked
// readiness before it calls.
void ViewRefresh::RepaintView() {
    if (model().openGlMode) return state().RefreshOpenGL();
    state().engine<TViewBase>().PaintCurrentMode();
}

void ViewRefresh::SetCameraView(const Vec3& angles) {
    if (state().options.mouse.PicksMeshLocations()) return;
    model().mainCamera.angles = angles;
    UpdateView();
}

}  // namespace tsrn
