#pragma once

#include "core/color_maps.h"
#include "core/landscape.h"
#include "platform/bitmap.h"

namespace tsrn {

/// Paints a map of the colour bands, one pixel to a cell and north up, from `origin` cells east and south of the
/// landscape's north-west corner. What lies beyond the grid gets the background colour.
void PaintDemClip(const tag_LANDSCAPE& landscape, const DemColorMap& colors, PixelPoint origin, TMy_Bitmap& bitmap);

}  // namespace tsrn
