#include "core/view_matrices.h"

#include "core/matrix.h"
#include "core/state.h"
#include "platform/view_window.h"

namespace tsrn {

Viewport ViewMatrices::viewport() const {
    const PixelSize size = state().form().size();
    return {size.width, size.height};
}

Projection ViewMatrices::BuildViewMatrices() const {
    const tag_VIEW_CAMERA& camera = model().currentCamera();
    return {Mat4Translate({0, camera.distance, 0}) * ViewRotation(camera.angles) * Mat4Translate(-camera.target),
            viewport(), model().viewType != 0 ? std::optional(camera.distance) : std::nullopt};
}

Matrix4 ViewMatrices::BuildOrbitViewMatrix() const {
    const tag_VIEW_CAMERA& camera = model().currentCamera();
    return Mat4Translate(camera.target) * InverseViewRotation(camera.angles) * Mat4Translate({0, -camera.distance, 0});
}

double ViewMatrices::UnitsPerPixel() const {
    return model().currentCamera().distance / viewport().width;
}

void ViewMatrices::UpdateViewCentre() {
    tag_VIEW_CAMERA& camera = model().mainCamera;
    const ViewOptions& options = state().options.view;
    if (options.pinnedCenter) {
        camera.target = options.pinToFixedCenter ? fixedViewCentre : model().center;
    } else {
        camera.target = model().tools.editTool == EditTool::Bevel ? Vec3{} : camera.home;
    }
}

}  // namespace tsrn
