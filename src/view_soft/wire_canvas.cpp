/*
 * Writes lines and marks into an 8-bit bitmap as palette indices. Segments in space are projected,
 * cut where they pass behind the eye, and then walked pixel by pixel within the viewport. Nothing
 * compares depths, so whatever is drawn later covers what was there.
 */
#include "view_soft/wire_canvas.h"

#include <algorithm>

#include "core/numbers.h"
#include "view_soft/line_pixels.h"

namespace tsrn {

void WireCanvas::PutPixel(int x, int y, std::uint8_t pen) const {
    if (viewport().Contains(x, y)) Pixel(x, y) = pen;
}

void WireCanvas::DrawLine(PixelPoint from, PixelPoint to, std::uint8_t pen) const {
    ForEachLinePixel(viewport(), from, to, [&](int x, int y) { Pixel(x, y) = pen; });
}

void WireCanvas::DrawProjectedSegment(const tag_PROJECTED_POINT& a, const tag_PROJECTED_POINT& b,
                                      std::uint8_t pen) const {
    const bool aSeen = a.depth() > 0, bSeen = b.depth() > 0;
    if (!aSeen && !bSeen) return;
    PixelPoint from = aSeen ? PixelPoint{a.sx, a.sy} : CutAtEye(b, a);
    PixelPoint to = bSeen ? PixelPoint{b.sx, b.sy} : CutAtEye(a, b);
    // Starting at the end with the smaller y makes a slanting segment cover the same pixels
    // whichever end is given first.
    if (to.y < from.y) std::swap(from, to);
    DrawLine(from, to, pen);
}

void WireCanvas::DrawSegment(const Vec3& a, const Vec3& b, std::uint8_t pen) const {
    DrawProjectedSegment(projection_.ProjectVertex(a), projection_.ProjectVertex(b), pen);
}

void WireCanvas::PlotPoint(const tag_PROJECTED_POINT& point, std::uint8_t pen) const {
    if (point.depth() > 0 && viewport().InnerContains(point.sx, point.sy)) Pixel(point.sx, point.sy) = pen;
}

void WireCanvas::PutMarker(const Vec3& position, std::uint8_t pen) const {
    const tag_PROJECTED_POINT point = projection_.ProjectVertex(position);
    // A centre on the viewport's border still gets a marker, of which PutPixel keeps the part
    // inside.
    if (!(point.depth() > 0) || !viewport().Contains(point.sx, point.sy)) return;
    for (int y = point.sy - 1; y <= point.sy + 1; ++y) {
        for (int x = point.sx - 1; x <= point.sx + 1; ++x) PutPixel(x, y, pen);
    }
}

PixelPoint WireCanvas::CutAtEye(const tag_PROJECTED_POINT& seen, const tag_PROJECTED_POINT& behind) const {
    constexpr double kNearDepth = 0.001;
    constexpr double kFarthestPixel = 1e9;
    const double depth = std::min(kNearDepth, seen.depth());
    // The divisor is positive, because one end lies before the eye and the other does not. If the
    // seen end is nearer than 0.001, the factor is 0 and the cut is that end itself.
    Vec3 cut = seen.view + (behind.view - seen.view) * ((seen.depth() - depth) / (seen.depth() - behind.depth()));
    cut.y = depth;
    // Shortening both coordinates alike keeps the line's direction, which clamping each would not.
    Vec3 offset = projection_.PixelOffset(cut);
    // An offset 4e9 long is divided by 4, so that the coordinates still fit an int; one below 1e9
    // is divided by 1.
    offset /= std::max(1.0, VectorLength(offset) / kFarthestPixel);
    return {viewport().centreX() + FloorToInt(offset.x), viewport().centreY() - FloorToInt(offset.z)};
}

}  // namespace tsrn
