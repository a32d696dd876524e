#pragma once

#include <memory>

#include "view_input/drag.h"

namespace tsrn {

class TTsrnBase;

/// What a left press does while an edit tool is active. Gives the drag of a rectangle or of vertices that it starts.
std::unique_ptr<Drag> EditMouseDown(TTsrnBase& state, PixelPoint pixel);

}  // namespace tsrn
