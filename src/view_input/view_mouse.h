#pragma once

#include <memory>
#include <optional>

#include "view_input/drag.h"

namespace tsrn {

class TTsrnBase;

/// Decides what the mouse does in either view, by the button, the keys held, the mouse options and the active tool.
class ViewMouse {
public:
    explicit ViewMouse(TTsrnBase& state) : state_(state) {}

    void MouseDown(const MouseEvent& event);
    void MouseUp(const MouseEvent& event);
    void MouseMove(const MouseEvent& event);
    void MouseDoubleClick(const MouseEvent& event);
    void MouseWheel(const MouseEvent& event, int delta);

private:
    void SetHeld(MouseButton button, bool held);

    /// Each gives the drag that the press starts, if any.
    std::unique_ptr<Drag> LeftButtonDown(const MouseEvent& event);
    std::unique_ptr<Drag> RightButtonDown(const MouseEvent& event);
    std::unique_ptr<Drag> MiddleButtonDown(const MouseEvent& event);

    void PressForMeshLocation(PixelPoint pixel);
    void MoveForMeshLocation(PixelPoint pixel);
    void ReleaseForMeshLocation(PixelPoint pixel);

    TTsrnBase& state_;
    HeldButtons held_;
    std::unique_ptr<Drag> drag_;
    std::optional<MouseButton> swallowed_;  ///< Its press and release belong to a double click that is dealt with.
};

}  // namespace tsrn
