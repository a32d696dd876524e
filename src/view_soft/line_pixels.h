// Which pixels a straight line passes through. Its ends may lie anywhere in the range of an int.
#pragma once

#include <algorithm>
#include <cstdint>
#include <cstdlib>

#include "core/projection.h"
#include "platform/screen_types.h"

namespace tsrn {

/// The product of two of these still fits.
inline std::uint64_t PixelsApart(int a, int b) {
    return static_cast<std::uint64_t>(std::abs(std::int64_t{b} - a));
}

/// `distance` pixels from `from` in the direction of `to`, and not beyond it.
inline int StepTowards(int from, int to, std::uint64_t distance) {
    const auto step = static_cast<std::int64_t>(std::min(distance, PixelsApart(from, to)));
    return static_cast<int>(to < from ? from - step : from + step);
}

/// The b of the line from (a0, b0) to (a1, b1) at an `a` between them, rounded towards b0.
inline int AlongLine(int a0, int b0, int a1, int b1, int a) {
    return a0 == a1 ? b0 : StepTowards(b0, b1, PixelsApart(b0, b1) * PixelsApart(a0, a) / PixelsApart(a0, a1));
}

inline bool IsSteep(PixelPoint from, PixelPoint to) {
    return PixelsApart(from.x, to.x) < PixelsApart(from.y, to.y);
}

/// Calls `visit(x, y)` for the line's pixels, both ends included, that lie inside the viewport's outermost ring.
template <class Visit>
void ForEachLinePixel(const Viewport& viewport, PixelPoint from, PixelPoint to, Visit visit) {
    const int left = std::max(std::min(from.x, to.x), Viewport::kInnerLeft);
    const int right = std::min(std::max(from.x, to.x), viewport.innerRight());
    const int top = std::max(std::min(from.y, to.y), Viewport::kInnerTop);
    const int bottom = std::min(std::max(from.y, to.y), viewport.innerBottom());
    if (left > right || top > bottom) return;
    if (IsSteep(from, to)) {
        for (int y = top; y <= bottom; ++y) {
            if (const int x = AlongLine(from.y, from.x, to.y, to.x, y); x >= left && x <= right) visit(x, y);
        }
    } else {
        for (int x = left; x <= right; ++x) {
            if (const int y = AlongLine(from.x, from.y, to.x, to.y, x); y >= top && y <= bottom) visit(x, y);
        }
    }
}

}  // namespace tsrn
