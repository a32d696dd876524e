// A landscape seen as a map, one pixel to a grid point.
#pragma once

#include "core/landscape.h"
#include "platform/screen_types.h"

namespace tsrn {

/// Where the map lies in the window, and how far it is shifted against its frame.
struct DemView {
    PixelPoint frameTopLeft;  ///< The frame is one pixel wide, and the map begins inside it.
    PixelPoint frameBottomRight;
    int columnOffset = 0;
    int rowOffset = 0;
    int secondRowOffset = 0;
};

/// Neither result is held within the grid.
constexpr int DemViewXToColumn(const DemView& view, const GridWindow& clip, int x) {
    const int innerLeft = view.frameTopLeft.x + 1;
    return x - innerLeft + clip.firstColumn + view.columnOffset;
}

/// Rows are counted from the bottom.
constexpr int DemViewYToRow(const DemView& view, const GridWindow& clip, int y) {
    const int innerBottom = view.frameBottomRight.y - 1;
    return innerBottom - y + clip.lastRow + 1 - view.rowOffset - view.secondRowOffset;
}

}  // namespace tsrn
