/*
 * Turns mouse events into drags, picks and view commands. A press is recorded in held_ and then
 * goes to the first use that applies: mesh locations, measure picks, or the handler for its
 * button, which may return a Drag. While drag_ is set it takes the moves, and further presses
 * start nothing; a release ends it once GoesOn refuses the buttons still held. Without a drag,
 * moves and left releases go to the mesh location. A double click that was dealt with sets
 * swallowed_, so that the button is ignored up to its next release.
 */
#include "view_input/view_mouse.h"

#include "core/hooks.h"
#include "core/state.h"
#include "platform/dialog.h"
#include "platform/host_notifier.h"
#include "view_gl/measuring/mesh_location.h"
#include "view_input/align_picks.h"
#include "view_input/camera_drags.h"
#include "view_input/edit_drags.h"

namespace tsrn {
namespace {

/// Selects the line or billboard under the pixel, and tells the host its index plus `firstEvent`.
template <class Items>
bool PickMeasureItem(TTsrnBase& state, Items& items, PickKind kind, PixelPoint pixel, int firstEvent) {
    const std::optional<int> index = state.PickOverlay(kind, pixel);
    // An index at or past the end counts as no hit.
    if (!index || std::cmp_greater_equal(*index, items.size())) return false;
    SelectOnly(items, &items[*index]);
    state.UpdateView();
    state.hostNotifier().PostViewEvent(firstEvent + *index);
    return true;
}

/// With `throughModel` a line is found even where the model hides it.
bool PickMeasureLine(TTsrnBase& state, PixelPoint pixel, bool throughModel) {
    constexpr int kFirstLineEvent = 1000;
    const PickKind kind = throughModel ? PickKind::MeasureLineEnd : PickKind::MeasureLine;
    return PickMeasureItem(state, state.model().measureLines, kind, pixel, kFirstLineEvent);
}

void PickMeasureBillboard(TTsrnBase& state, PixelPoint pixel) {
    constexpr int kFirstBillboardEvent = 2000;
    PickMeasureItem(state, state.model().billboards, PickKind::Billboard, pixel, kFirstBillboardEvent);
}

void PickMeasure(TTsrnBase& state, const MouseEvent& event) {
    if (event.button == MouseButton::Middle || state.model().hasLandscape) return;
    // A billboard is looked for only when no line was hit.
    if (!PickMeasureLine(state, event.position, event.button == MouseButton::Right)) {
        PickMeasureBillboard(state, event.position);
    }
}

/// The last visible layer is never hidden.
bool CanHideLayer(const tag_OBJECT_DATA& model) {
    // A layer that is on but has no records does not count: with two layers on, one of them empty,
    // the count is 1 and hiding is refused.
    const auto isShown = [](const tag_LAYER_DATA& layer) { return layer.output && !layer.records().empty(); };
    return model.openGlMode && !model.hasLandscape && model.tools.editTool != EditTool::Bevel &&
           std::ranges::count_if(model.layers, isShown) > 1;
}

void HideLayerUnderMouse(TTsrnBase& state, PixelPoint pixel) {
    const std::optional<LayerPick> pick = state.PickLayer(pixel);
    if (!pick) return;
    pick->layer->output = false;
    state.RefreshOpenGL();
}

bool IsPlain(Modifiers modifiers) {
    return !modifiers.shift && !modifiers.control;
}

}  // namespace

void ViewMouse::MouseDown(const MouseEvent& event) {
    const MouseOptions& options = state_.options.mouse;
    if (options.off || swallowed_ == event.button) return;
    if (state_.IsViewTimerRunning()) state_.StopViewTimer();
    // A second press of a button means that its release was lost, as to a window that opened meanwhile.
    if (held_[event.button]) {
        // The old drag is dropped without its Finish. Clearing held_ leaves state_.mouseButtonHeld
        // behind until SetHeld below brings it up to date.
        drag_.reset();
        held_ = {};
    }
    SetHeld(event.button, true);

    // A second button pressed during a drag starts nothing, but it is already in held_, which the
    // drag gets with its next Move.
    if (drag_ || !state_.IsViewUsable()) return;
    if (options.PicksMeshLocations()) {
        if (event.button == MouseButton::Left) PressForMeshLocation(event.position);
    } else if (options.pickMeasures) {
        PickMeasure(state_, event);
    } else if (state_.IsModelVisible()) {
        drag_ = event.button == MouseButton::Left    ? LeftButtonDown(event)
                : event.button == MouseButton::Right ? RightButtonDown(event)
                                                     : MiddleButtonDown(event);
    }
}

// The order of the tests decides which use wins. Ctrl comes before the edit tools and the lasso,
// so the view can still be rotated while one is active; leftButtonPans comes before Ctrl, so with
// that option Ctrl+left pans as well.
std::unique_ptr<Drag> ViewMouse::LeftButtonDown(const MouseEvent& event) {
    const MouseOptions& options = state_.options.mouse;
    const tag_OBJECT_DATA& model = state_.model();
    if (InHelpMode()) return nullptr;
    if (model.tools.pickAction == PickAction::PickVertex && IsPlain(event.modifiers)) {
        return EditMouseDown(state_, event.position);
    }
    if (options.leftButtonPans) return StartPanMouse(state_, event);
    if (event.modifiers.control) return StartRotateMouse(state_, event);
    if (options.fieldOfViewDrag && held_.right) return StartFieldOfViewMouse(state_, event);
    if (model.tools.editTool != EditTool::None) return EditMouseDown(state_, event.position);
    if (CanLasso(state_)) return StartLasso(state_, event.position);

    if (!model.tools.alignMode) return event.modifiers.shift ? nullptr : StartRotateMouse(state_, event);
    if (model.openGlMode) {
        PickAndAlignFace(state_, event.position);
    } else {
        state_.AlignOrHighlightFaceAt(event.position.x, event.position.y);
    }
    return nullptr;
}

std::unique_ptr<Drag> ViewMouse::RightButtonDown(const MouseEvent& event) {
    const MouseOptions& options = state_.options.mouse;
    // When hiding is not allowed, Ctrl+Shift+right goes on to the branch below and pans as Ctrl
    // alone does. When it is allowed but no layer lies under the mouse, nothing happens.
    if (event.modifiers.control && event.modifiers.shift && !held_.left && CanHideLayer(state_.model())) {
        HideLayerUnderMouse(state_, event.position);
    } else if (!options.leftButtonPans) {
        if (event.modifiers.control || options.rightButtonPans) return StartPanMouse(state_, event);
        if (options.fieldOfViewDrag && held_.left) return StartFieldOfViewMouse(state_, event);
    }
    return nullptr;
}

std::unique_ptr<Drag> ViewMouse::MiddleButtonDown(const MouseEvent& event) {
    const MouseOptions& options = state_.options.mouse;
    if (event.modifiers.control || options.middleButtonZooms) return StartZoomMouse(state_, event);
    if (IsPlain(event.modifiers) && !held_.left && !options.centerOnDoubleClick) {
        state_.CenterViewOnPoint(event.position);
    }
    return nullptr;
}

void ViewMouse::MouseUp(const MouseEvent& event) {
    if (swallowed_ == event.button) return swallowed_.reset();
    const bool wasHeld = held_[event.button];
    // The button is marked as up first, because GoesOn judges by the buttons that remain. This
    // runs even with the mouse switched off, so a drag begun earlier can still end.
    SetHeld(event.button, false);
    if (drag_) {
        // drag_ is emptied before Finish runs, so an event that arrives during Finish finds no
        // drag. The object itself lives until Finish returns.
        if (!drag_->GoesOn(held_)) std::exchange(drag_, nullptr)->Finish(event);
    } else if (wasHeld && event.button == MouseButton::Left && !state_.options.mouse.off) {
        ReleaseForMeshLocation(event.position);
    }
}

void ViewMouse::MouseMove(const MouseEvent& event) {
    if (state_.options.mouse.off) return;
    if (!state_.model().openGlMode) hooks::OnViewMouseMove(event.position.x, event.position.y);
    drag_ ? drag_->Move(event, held_) : MoveForMeshLocation(event.position);
}

void ViewMouse::MouseDoubleClick(const MouseEvent& event) {
    const MouseOptions& options = state_.options.mouse;
    if (options.off || drag_ || event.button != MouseButton::Left) return;
    if (options.centerOnDoubleClick) {
        state_.CenterViewOnPoint(event.position);
    } else if (CanLasso(state_)) {
        AlignFacesInView(state_);
        swallowed_ = event.button;
    }
}

void ViewMouse::MouseWheel(const MouseEvent& event, int delta) {
    const MouseOptions& options = state_.options.mouse;
    if (options.off || options.wheelOff || event.modifiers.control || IsModalWindowOpen()) return;
    if (state_.viewport().Contains(event.position.x, event.position.y)) WheelZoom(state_, -delta);
}

void ViewMouse::SetHeld(MouseButton button, bool held) {
    held_[button] = held;
    state_.mouseButtonHeld = held_.any();
}

// By dragging, the press sends Press and the release sends Release. With clickClickLocation a
// press only clears a finished location; in MeshLocation mode the release of the first click then
// sends Press, and a release once the start is set sends Release.
void ViewMouse::PressForMeshLocation(PixelPoint pixel) {
    const MouseOptions& options = state_.options.mouse;
    tag_MESH_LOCATION& location = state_.model().meshLocation;
    if (!options.clickClickLocation) {
        MeshLocationMouse(state_, LocationEvent::Press, pixel);
    } else if (options.mode == MouseOptions::Mode::MeshLocation &&
               location.progress == tag_MESH_LOCATION::Progress::Finished) {
        ClearMeshLocation(location);
    }
}

void ViewMouse::MoveForMeshLocation(PixelPoint pixel) {
    const bool dragging = state_.model().meshLocation.progress == tag_MESH_LOCATION::Progress::Dragging;
    // Between two clicks no button is held, so the location's own progress tells whether it
    // follows the mouse.
    if (state_.options.mouse.clickClickLocation ? dragging : held_.left) {
        MeshLocationMouse(state_, LocationEvent::Move, pixel);
    }
}

void ViewMouse::ReleaseForMeshLocation(PixelPoint pixel) {
    const MouseOptions& options = state_.options.mouse;
    const bool firstClick = options.clickClickLocation && options.mode == MouseOptions::Mode::MeshLocation &&
                            !state_.model().meshLocation.start.IsSet();
    if (!state_.IsViewUsable()) return;
    MeshLocationMouse(state_, firstClick ? LocationEvent::Press : LocationEvent::Release, pixel);
}

}  // namespace tsrn
