/*
 * Cuts a dialog's size to the room available and moves its position into an area.
 */
#include "platform/placement.h"

#include <algorithm>

namespace tsrn {

PixelSize FitFormSizeToScreen(PixelSize wanted, PixelSize room) {
    constexpr int kScrollBarWidth = 16;
    const int width = wanted.width + (wanted.height > room.height ? kScrollBarWidth : 0);
    return {std::min(width, room.width), std::min(wanted.height, room.height)};
}

PixelPoint FitFormPositionToMonitor(PixelPoint position, PixelSize size, PixelRect area) {
    // The left and top limits are applied last, so they win when the window is larger than the
    // area.
    return {std::max(std::min(position.x, area.right - size.width), area.left),
            std::max(std::min(position.y, area.bottom - size.height), area.top)};
}

}  // namespace tsrn
