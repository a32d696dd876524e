/*
 * Turns mouse drags and wheel steps into camera movement. CameraDrag is the frame for rotating,
 * panning and zooming: its constructor starts the capture and may take the focus, Move passes the
 * distance since the last event to Step, and Finish puts back the pointer and focus and redraws.
 * What the constructor begins is ended in Finish, not in a destructor. FieldOfViewDrag stands
 * apart, works in view coordinates and leaves pointer and focus alone.
 */
#include "view_input/camera_drags.h"

#include "core/angles.h"
#include "core/hooks.h"
#include "core/state.h"
#include "platform/view_window.h"
#include "view_soft/view_base.h"

namespace tsrn {
namespace {

class CameraDrag : public Drag {
public:
    CameraDrag(TTsrnBase& state, const MouseEvent& press)
        : state_(state), button_(press.button), anchor_(press.screenPosition), last_(anchor_) {
        hooks::DragCaptureStartHook();
        if (state_.options.mouse.focusDuringDrags) state_.form().TakeFocus();
    }

    void Move(const MouseEvent& event, HeldButtons held) final {
        // The position is updated even while the camera may not move, so there is no jump once it
        // may again.
        const PixelPoint from = std::exchange(last_, event.screenPosition);
        if (state_.CameraMayMove() && state_.IsModelVisible()) Step(last_.x - from.x, last_.y - from.y, held);
    }

    bool GoesOn(HeldButtons held) const override { return held[button_]; }

    void Finish(const MouseEvent& release) final {
        // The last position is compared with the press, so a drag that ends where it began leaves
        // the pointer alone.
        if (last_ != anchor_) SetPointerPosition(anchor_);
        if (state_.options.mouse.focusDuringDrags) {
            state_.form().RestoreFocus();
            state_.pointerReturns = !state_.viewport().Contains(release.position.x, release.position.y);
        }
        hooks::DragCaptureEndHook();
        hooks::OnRoamMouseUp();
        // What was drawn during the drag may have been coarse.
        state_.UpdateView();
    }

protected:
    TTsrnBase& state_;

private:
    virtual void Step(int right, int down, HeldButtons held) = 0;

    MouseButton button_;
    // Must stay declared before last_, which is initialised from it.
    PixelPoint anchor_;
    PixelPoint last_;
};

class RotateDrag final : public CameraDrag {
public:
    RotateDrag(TTsrnBase& state, const MouseEvent& press) : CameraDrag(state, press) { hooks::OnRoamMouseDown(); }

    // Either button keeps the drag alive, so the user can change between the two ways of turning
    // in Step without a new press.
    bool GoesOn(HeldButtons held) const override { return held.left || held.right; }

private:
    void Step(int right, int down, HeldButtons held) override {
        const double step = state_.model().currentCamera().rotateStep;
        if (held.right) {
            // With the right button, sideways movement changes the second angle alone and vertical
            // movement is ignored.
            state_.TurnCamera({0, step * right, 0});
        } else if (!state_.model().tools.IsEditingInPlane()) {
            state_.TurnCamera({step * down, 0, step * right});
        }
        // Runs even if in-plane editing has blocked the turn.
        state_.model().openGlMode ? state_.RefreshOpenGL() : state_.engine<TViewBase>().PaintDragPreview();
    }
};

class PanDrag final : public CameraDrag {
public:
    using CameraDrag::CameraDrag;

private:
    /// The camera goes the other way, so that the model follows the mouse.
    void Step(int right, int down, HeldButtons) override { state_.PanCamera(-right, -down); }
};

class ZoomDrag final : public CameraDrag {
public:
    using CameraDrag::CameraDrag;

private:
    // Only the sign of the movement counts, so each event zooms by one step at most; a purely
    // sideways one gives 0 and does nothing.
    void Step(int, int down, HeldButtons) override { WheelZoom(state_, down); }
};

class FieldOfViewDrag final : public Drag {
public:
    FieldOfViewDrag(TTsrnBase& state, int y) : state_(state), lastY_(y) {}

    void Move(const MouseEvent& event, HeldButtons) override {
        const bool down = event.position.y > std::exchange(lastY_, event.position.y);
        double& angle = state_.model().currentCamera().fieldOfView;
        // Each event changes the angle by one fixed step, however far the mouse went. From 1 with
        // a step of 2, moving up stops at 0 rather than -1.
        angle = std::clamp(angle + (down ? 1.0 : -1.0) * state_.fieldOfViewStep, 0.0, kHalfTurn);
        state_.UpdateView();
    }
    bool GoesOn(HeldButtons held) const override { return held.left && held.right; }
    void Finish(const MouseEvent&) override { state_.UpdateView(); }

private:
    TTsrnBase& state_;
    int lastY_;
};

}  // namespace

std::unique_ptr<Drag> StartRotateMouse(TTsrnBase& state, const MouseEvent& press) {
    // Gives null for a step that is not positive, so the caller has to expect no drag.
    return state.model().currentCamera().rotateStep > 0 ? std::make_unique<RotateDrag>(state, press) : nullptr;
}

std::unique_ptr<Drag> StartPanMouse(TTsrnBase& state, const MouseEvent& press) {
    return std::make_unique<PanDrag>(state, press);
}

std::unique_ptr<Drag> StartZoomMouse(TTsrnBase& state, const MouseEvent& press) {
    return std::make_unique<ZoomDrag>(state, press);
}

std::unique_ptr<Drag> StartFieldOfViewMouse(TTsrnBase& state, const MouseEvent& press) {
    return std::make_unique<FieldOfViewDrag>(state, press.position.y);
}

void WheelZoom(TTsrnBase& state, int direction) {
    // The inequality acts as an exclusive or: -1 zooms in, and zooms out when invertWheel is set.
    if (direction != 0) state.ZoomCamera((direction < 0) != state.options.mouse.invertWheel ? Zoom::In : Zoom::Out);
}

}  // namespace tsrn
