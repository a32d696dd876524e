// The drags that move the camera.
#pragma once

#include <memory>

#include "view_input/drag.h"

namespace tsrn {

class TTsrnBase;

/// These put the pointer back where it was pressed when they end. A camera with a rotate step of 0 gives no drag.
std::unique_ptr<Drag> StartRotateMouse(TTsrnBase& state, const MouseEvent& press);
std::unique_ptr<Drag> StartPanMouse(TTsrnBase& state, const MouseEvent& press);
std::unique_ptr<Drag> StartZoomMouse(TTsrnBase& state, const MouseEvent& press);

/// Lasts while both main buttons are held.
std::unique_ptr<Drag> StartFieldOfViewMouse(TTsrnBase& state, const MouseEvent& press);

/// One step in for a negative `direction`, and out for a positive one, unless the option reverses them.
void WheelZoom(TTsrnBase& state, int direction);

}  // namespace tsrn
