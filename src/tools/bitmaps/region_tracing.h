// Following the borders between the colours of a picture.
#pragma once

#include <vector>

#include "core/expansion_budget.h"
#include "tools/bitmaps/color_raster.h"

namespace tsrn {

class TTsrnBase;

/// A corner of a pixel, counted from the bottom left corner of the picture.
struct tag_BMP_VERTEX {
    int x = 0;
    int y = 0;
    int referenceCount = 0;  ///< How often the outlines name it.
    bool merged = false;     ///< It has been dropped from all of them.
};

/// One border of a colour's region. It runs anticlockwise from its top left corner, and names that again at its end.
struct tag_BMP_OUTLINE {
    std::vector<int> corners;
    int color = 0;
    bool hole = false;
};

/// Neighbouring outlines share their vertices.
struct TracedRegions {
    std::vector<tag_BMP_VERTEX> vertices;
    std::vector<tag_BMP_OUTLINE> outlines;  ///< By colour, then from the top left.
};

/// Traces every colour along the edges of its pixels. An abort, or a picture whose borders would take more memory than
/// the budget allows, raises the error counter.
TracedRegions TraceColorOutlines(TTsrnBase& state, const ColorRaster& raster, ExpansionBudget budget);

}  // namespace tsrn
