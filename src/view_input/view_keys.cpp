/*
 * Carries out the keyboard commands of the view. KeyDown sends keypad keys straight to preset
 * views, centring and zooming, and turns arrow keys into an Arrow for MoveByArrow. That either
 * passes it on to WalkByArrow for a roaming camera or pans, turns or advances the camera itself.
 */
#include "view_input/view_keys.h"

#include "core/hooks.h"
#include "core/matrix.h"
#include "core/state.h"
#include "tools/editing/vertex_picking.h"

namespace tsrn {
namespace {

/// Which way an arrow key points: -1, 0 or 1 each.
struct Arrow {
    // An arrow key sets just one of the two fields, so the functions below test this one and take
    // the other as given if it is 0.
    int right = 0;
    int up = 0;
};

void WalkByArrow(TTsrnBase& state, Arrow arrow, bool sideways) {
    constexpr double kTurnStep = 5;
    constexpr double kShareOfModel = 0.01;
    // Steps scale with the model: a largest side of 200 gives a stride of 2.
    const double stride = state.model().largestSide * kShareOfModel;
    if (arrow.right != 0) {
        sideways ? state.MoveRoamingRightLeft(arrow.right * stride) : state.MoveRoamingTurn(arrow.right * kTurnStep);
    } else {
        sideways ? state.MoveRoamingUpDown(arrow.up * stride) : state.MoveRoamingAheadBack(arrow.up * stride);
    }
}

void MoveByArrow(TTsrnBase& state, Arrow arrow, Modifiers modifiers) {
    constexpr int kPanPixels = 10;
    constexpr int kShiftFactor = 10;
    tag_VIEW_CAMERA& camera = state.model().currentCamera();
    // Over a landscape a roaming camera does not walk; it pans and turns like an ordinary one.
    if (camera.IsRoaming() && !state.model().hasLandscape) return WalkByArrow(state, arrow, modifiers.alt);

    const int factor = modifiers.shift ? kShiftFactor : 1;
    if (!modifiers.alt) {
        // PanCamera counts downwards as positive, hence the minus. Up with Shift gives (0, -100).
        state.PanCamera(arrow.right * factor * kPanPixels, -arrow.up * factor * kPanPixels);
    } else if (arrow.right != 0) {
        state.RotateCamera(camera.angles + Vec3{0, 0, arrow.right * factor * camera.rotateStep});
    } else if (!camera.IsRoaming()) {
        const Vec3 ahead{0, arrow.up * state.ZoomStep() * camera.initialDistance, 0};
        // The step is straight ahead as the camera sees it, so it is rotated back into model space
        // before it is added. Shift has no effect on it.
        state.SetCameraViewPoint(camera.home + InverseViewRotation(camera.angles) * ahead);
    }
}

void ReturnToModelCenter(TTsrnBase& state) {
    tag_VIEW_CAMERA& camera = state.model().currentCamera();
    if (camera.IsRoaming()) {
        // A roaming camera has its frame computed anew; an ordinary one takes over the model's
        // centre, and the view centre is updated after that copy.
        state.ComputeCameraFrame(camera);
    } else {
        state.CopyCenterToView();
        state.UpdateViewCentre();
    }
    state.UpdateView();
}

void EndNewEdges(TTsrnBase& state) {
    // Space leaves the selection alone unless new edges are being drawn.
    if (state.model().tools.pickAction != PickAction::NewEdge) return;
    Editor editor(state);
    ClearVertexSelection(editor);
}

}  // namespace

void KeyDown(TTsrnBase& state, Key key, Modifiers modifiers) {
    // Comes before the checks, so in the software view the hook runs for every key, with or
    // without Control.
    if (!state.model().openGlMode) hooks::OnViewKeyDown();
    if (!modifiers.control || !state.IsModelVisible()) return;
    switch (key) {
        case Key::Keypad1: return state.CenterView(ScreenAxis::Horizontal);
        case Key::Keypad2: return state.ViewFrom(ViewPreset::Bottom);
        case Key::Keypad3: return state.CenterView(ScreenAxis::Vertical);
        case Key::Keypad4: return state.ViewFrom(ViewPreset::Left);
        case Key::Keypad5: return state.ViewFrom(ViewPreset::Front);
        case Key::Keypad6: return state.ViewFrom(ViewPreset::Right);
        case Key::Keypad7: return state.ToggleViewType();
        case Key::Keypad8: return state.ViewFrom(ViewPreset::Top);
        case Key::Keypad9: return state.ViewFrom(ViewPreset::Back);
        case Key::KeypadMultiply: return state.ZoomCamera(Zoom::ResetDistance);
        case Key::KeypadAdd: return state.ZoomCamera(Zoom::In);
        case Key::KeypadSubtract: return state.ZoomCamera(Zoom::Out);
        case Key::KeypadDecimal: return ReturnToModelCenter(state);
        case Key::Left: return MoveByArrow(state, {.right = -1}, modifiers);
        case Key::Right: return MoveByArrow(state, {.right = 1}, modifiers);
        case Key::Up: return MoveByArrow(state, {.up = 1}, modifiers);
        case Key::Down: return MoveByArrow(state, {.up = -1}, modifiers);
        case Key::Space: return EndNewEdges(state);
        default: return;
    }
}

}  // namespace tsrn
