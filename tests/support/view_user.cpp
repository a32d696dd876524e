/*
 * Feeds mouse and key events straight to the handlers of the global state's form, so no window has
 * to exist. Clicks and drags are put together from press, move and release. `PixelOf` gives the
 * pixel to aim at for a point of the model.
 */
#include "support/view_user.h"

#include "core/state.h"
#include "platform/view_window.h"
#include "view_gl/gl_projection.h"

namespace tsrn::test {
namespace {

ViewEvents& FormEvents() {
    return *g_TsrnBase->form().events;
}

}  // namespace

void Press(PixelPoint pixel, MouseButton button, Modifiers modifiers) {
    FormEvents().FormMouseDown({button, pixel, pixel, modifiers});
}

void MoveTo(PixelPoint pixel) {
    FormEvents().FormMouseMove({MouseButton::Left, pixel, pixel, {}});
}

void Release(PixelPoint pixel, MouseButton button) {
    FormEvents().FormMouseUp({button, pixel, pixel, {}});
}

void Click(PixelPoint pixel, MouseButton button, Modifiers modifiers) {
    // A path of one pixel makes a press and a release without a move between them.
    DragThrough({pixel}, button, modifiers);
}

void DoubleClick(PixelPoint pixel) {
    FormEvents().FormMouseDoubleClick({MouseButton::Left, pixel, pixel, {}});
    Click(pixel);
}

void DragThrough(const std::vector<PixelPoint>& path, MouseButton button, Modifiers modifiers) {
    // The path must not be empty: its first and last pixels are read unchecked.
    Press(path.front(), button, modifiers);
    for (const PixelPoint pixel : std::span(path).subspan(1)) MoveTo(pixel);
    Release(path.back(), button);
}

void TurnWheel(int notches, Modifiers modifiers) {
    // A notch counts 120, so -2 notches send -240.
    FormEvents().HandleMouseWheel({MouseButton::Left, {1, 1}, {1, 1}, modifiers}, notches * 120);
}

void Type(Key key, Modifiers modifiers) {
    FormEvents().FormKeyDown(key, modifiers);
    FormEvents().FormKeyUp(key, modifiers);
}

PixelPoint PixelOf(const Point& point) {
    const Vec3 position{point[0], point[1], point[2]};
    // The two drawing modes project differently, so the pixel must come from the active one. In
    // OpenGL mode a point without a projection throws at value().
    if (g_TsrnBase->model().openGlMode) {
        const GlProjection view = g_TsrnBase->OpenGlProjection();
        return view.PixelAt(view.Project(position).value());
    }
    const tag_PROJECTED_POINT projected = g_TsrnBase->BuildViewMatrices().ProjectVertex(position);
    return {projected.sx, projected.sy};
}

Point CameraAngles() {
    const Vec3& angles = g_TsrnBase->model().currentCamera().angles;
    return {angles.x, angles.y, angles.z};
}

}  // namespace tsrn::test
