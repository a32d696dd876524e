/*
 * Derives the view's matrices and scale from the current camera on each call. In the view's frame
 * the eye is at the origin and y is the depth.
 */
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
    constexpr double kNearShare = 0.001;
    const tag_VIEW_CAMERA& camera = model().currentCamera();
    // Applied from right to left: the target moves to the origin, the model turns about it, then
    // moves `distance` away from the eye.
    Projection view{
        Mat4Translate({0, camera.distance, 0}) * ViewRotation(camera.angles) * Mat4Translate(-camera.target),
        viewport(), std::nullopt};
    if (model().viewType == 0) return view;
    // Nothing is cut off at the eye, which stands back from the model and what lies around that.
    const Box seen = TransformBox(view.matrix, {model().extentsMin, model().extentsMax});
    const double scale = std::abs(camera.distance);
    const double room = seen.Size().y / 2 + kNearShare * scale;
    // Only ever pushes away. With a distance of 100 and a box from y = -5 to 15, `room` is 10.1,
    // so the shift of 15.1 puts the nearest point at 10.1.
    view.matrix = Mat4Translate({0, std::max(room - seen.min.y, 0.0), 0}) * view.matrix;
    view.parallelDepth = scale;
    return view;
}

Matrix4 ViewMatrices::BuildOrbitViewMatrix() const {
    const tag_VIEW_CAMERA& camera = model().currentCamera();
    // Undoes the three factors of the view matrix in reverse order, without the extra shift of a
    // parallel view.
    return Mat4Translate(camera.target) * InverseViewRotation(camera.angles) * Mat4Translate({0, -camera.distance, 0});
}

double ViewMatrices::UnitsPerPixel() const {
    // A distance of 100 in a window 500 pixels wide gives 0.2.
    return std::abs(model().currentCamera().distance) / viewport().width;
}

void ViewMatrices::UpdateViewCentre() {
    // This sets the main camera even while a roaming one is current.
    tag_VIEW_CAMERA& camera = model().mainCamera;
    const ViewOptions& options = state().options.view;
    if (options.pinnedCenter) {
        camera.target = options.pinToFixedCenter ? fixedViewCentre : model().center;
    } else {
        camera.target = model().tools.editTool == EditTool::Bevel ? Vec3{} : camera.home;
    }
}

}  // namespace tsrn
