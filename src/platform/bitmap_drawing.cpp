/*
 * Draws lines, filled shapes and flood fills into the bitmap's pixels. Pen and brush are encoded
 * once for a shape, which spares a table search for each pixel on a `pf8bit` bitmap, and the
 * results go through `Store`. Loops are cut to the bitmap beforehand, so shapes that lie far
 * outside cost little. Lines share the pen position, which each one leaves at its end point for
 * the next.
 */
#include <algorithm>
#include <cmath>
#include <utility>

#include "platform/bitmap.h"

namespace tsrn {

void TMy_Bitmap::FillRow(int y, int left, int right, RawPixel pixel) {
    for (int x = std::max(left, 0); x < std::min(right, width_); ++x) Store(x, y, pixel);
}

void TMy_Bitmap::LineTo(int x, int y) {
    const PixelPoint from = std::exchange(penPosition_, {x, y});
    const RawPixel pixel = Encode(pen_);
    // Walking the longer axis leaves no gaps in the line. The differences are taken as doubles
    // because far-off ends could overflow an int.
    const bool steep = std::abs(double(y) - from.y) > std::abs(double(x) - from.x);
    // Swaps x and y for steep lines; applied a second time it swaps them back, as is done for the
    // point to store.
    const auto alongMajor = [steep](PixelPoint point) { return steep ? PixelPoint{point.y, point.x} : point; };
    const PixelPoint start = alongMajor(from);
    const PixelPoint end = alongMajor(penPosition_);

    // Only the part of the long axis that crosses the bitmap is walked, however far away the ends lie.
    const int first = std::max(std::min(start.x, end.x), 0);
    const int last = std::min(std::max(start.x, end.x), (steep ? height_ : width_) - 1);
    for (int major = first; major <= last; ++major) {
        // Leaves out the end point, and also keeps a line of no length from dividing by zero
        // below. From (0,0) to (4,2) the pixels are (0,0), (1,1), (2,1) and (3,2).
        if (major == end.x) continue;
        const double share = (double(major) - start.x) / (double(end.x) - start.x);
        const auto minor = static_cast<int>(std::lround(start.y + share * (double(end.y) - start.y)));
        const PixelPoint point = alongMajor({major, minor});
        Store(point.x, point.y, pixel);
    }
}

void TMy_Bitmap::Polyline(std::span<const PixelPoint> points) {
    if (points.empty()) return;
    MoveTo(points.front().x, points.front().y);
    for (const PixelPoint point : points.subspan(1)) LineTo(point.x, point.y);
}

void TMy_Bitmap::FillRect(PixelRect area) {
    const RawPixel pixel = Encode(brush_);
    for (int y = std::max(area.top, 0); y < std::min(area.bottom, height_); ++y) {
        FillRow(y, area.left, area.right, pixel);
    }
}

void TMy_Bitmap::Rectangle(PixelRect area) {
    // The whole area is filled in the pen's colour and then all but a one-pixel edge in the
    // brush's. An area two pixels wide has no inside and stays pen-coloured.
    const PixelColor brush = std::exchange(brush_, pen_);
    FillRect(area);
    brush_ = brush;
    FillRect({area.left + 1, area.top + 1, area.right - 1, area.bottom - 1});
}

void TMy_Bitmap::Ellipse(PixelRect area) {
    const double radiusX = area.width() / 2.0;
    const double radiusY = area.height() / 2.0;
    const auto inside = [&](int x, int y) {
        // Tests the pixel's centre, scaled so that the ellipse becomes a circle of radius 1.
        return std::hypot((x + 0.5 - area.left) / radiusX - 1, (y + 0.5 - area.top) / radiusY - 1) <= 1;
    };
    const RawPixel pen = Encode(pen_);
    const RawPixel brush = Encode(brush_);
    for (int y = std::max(area.top, 0); y < std::min(area.bottom, height_); ++y) {
        for (int x = std::max(area.left, 0); x < std::min(area.right, width_); ++x) {
            if (!inside(x, y)) continue;
            // A pixel with one of its four neighbours outside the ellipse belongs to the outline.
            const bool interior = inside(x - 1, y) && inside(x + 1, y) && inside(x, y - 1) && inside(x, y + 1);
            Store(x, y, interior ? brush : pen);
        }
    }
}

void TMy_Bitmap::FloodFill(int x, int y, PixelColor color, Flood style) {
    const RawPixel pixel = Encode(brush_);
    std::vector<bool> seen(static_cast<std::size_t>(width_) * height_);
    std::vector<PixelPoint> open;
    const auto visit = [&](PixelPoint point) {
        if (!Bounds().Contains(point)) return;
        // `auto` gives a proxy into the vector here, not a copy, so setting `isSeen` marks the
        // point in `seen`.
        auto isSeen = seen[static_cast<std::size_t>(point.y) * width_ + point.x];
        // `Surface` turns away pixels that differ from `color`, `Border` those that equal it.
        // `seen` is needed as well, since a filled pixel may still pass this test, for instance
        // when brush and `color` are the same.
        if (isSeen || (GetPixel(point.x, point.y) == color) != (style == Flood::Surface)) return;
        isSeen = true;
        Store(point.x, point.y, pixel);
        open.push_back(point);
    };
    // The points wait in a vector instead of on the call stack, so a large area cannot exhaust the
    // stack. Each point is marked before it is added and so enters once at most.
    for (visit({x, y}); !open.empty();) {
        const PixelPoint point = open.back();
        open.pop_back();
        visit({point.x - 1, point.y});
        visit({point.x + 1, point.y});
        visit({point.x, point.y - 1});
        visit({point.x, point.y + 1});
    }
}

}  // namespace tsrn
