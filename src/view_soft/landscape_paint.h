#pragma once

#include "view_soft/frame.h"

namespace tsrn {

/// Draws the landscape's cells, the farthest first, in the indices of the DEM colour map.
void DrawLandscape(const Frame& frame);

}  // namespace tsrn
