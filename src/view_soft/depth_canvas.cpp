/*
 * Paints triangles, lines and points into a wire canvas with a depth kept for each pixel. A face's
 * corners are sorted by CornerOrder, which gives the left and right Side of each row, while
 * DepthPlane gives the depth along the row. PutRun clips the columns and passes each pixel to Put,
 * which alone compares and stores depths. Rows are clipped by the callers, as Put checks no
 * bounds. The canvas passed in must outlive this object, which keeps a reference to it.
 */
#include "view_soft/depth_canvas.h"

#include <algorithm>
#include <limits>

#include "view_soft/line_pixels.h"

namespace tsrn {
namespace {

PixelPoint PixelOf(const tag_PROJECTED_POINT& point) {
    return {point.sx, point.sy};
}

/// What changes evenly across the screen: in a perspective it is the inverse of the depth. Its own inverse.
double Linearize(double depth, const Projection& projection) {
    return projection.parallelDepth ? depth : 1 / depth;
}

/// An edge from its upper end to its lower one, on different rows.
struct Side {
    PixelPoint upper;
    PixelPoint lower;

    int ColumnAt(int y) const { return AlongLine(upper.y, upper.x, lower.y, lower.x, y); }

    /// The leftmost of the pixels that the edge, drawn as a line, has on the row.
    int FirstColumnAt(int y) const {
        // A steep edge has one pixel on a row, a flat one several. Going right, the leftmost is
        // the first to reach the row: from (0,0) to (10,4), row 1 starts after ceil(10 / 4) = 3
        // steps, at column 3. Going left it is the last before the next row: from (10,0) to (0,4),
        // row 2 starts after 5 steps, so row 1 ends after 4, at column 6.
        if (IsSteep(upper, lower)) return ColumnAt(y);
        const std::uint64_t across = PixelsApart(upper.x, lower.x), down = PixelsApart(upper.y, lower.y);
        const auto stepsToRow = [&](int row) { return (PixelsApart(upper.y, row) * across + down - 1) / down; };
        return StepTowards(upper.x, lower.x, lower.x > upper.x ? stepsToRow(y) : stepsToRow(y + 1) - 1);
    }

    /// The columns that the edge crosses between this row and the next, first and last.
    std::pair<int, int> RunAt(int y) const {
        const int here = ColumnAt(y);
        const int next = y < lower.y ? ColumnAt(y + 1) : here;
        // The larger column is left out: 3 here and 6 on the next row give 3 to 5, and so do 6 and
        // then 3.
        return here == next ? std::pair(here, here) : std::pair(std::min(here, next), std::max(here, next) - 1);
    }
};

/// A face's corners in the order in which its rows are filled.
class CornerOrder {
public:
    explicit CornerOrder(const ProjectedFace& face) {
        std::array corners{PixelOf(face[0]), PixelOf(face[1]), PixelOf(face[2])};
        std::ranges::sort(corners, {}, [](PixelPoint p) { return std::pair(p.y, p.x); });
        top = corners[0];
        middle = corners[1];
        bottom = corners[2];
        // With a flat top the sort by x has already put the middle corner on the right. Testing
        // that first also keeps a face of a single row from making a Side whose ends share a row.
        middleIsLeft_ = top.y != middle.y && middle.x < Side{top, bottom}.ColumnAt(middle.y);
    }

    /// The left and the right edge of a row, for a face of more than one row.
    std::pair<Side, Side> SidesAt(int y) const {
        const Side whole{top, bottom};
        // A flat bottom has no lower half, so its last row still belongs to the edge from top to
        // middle.
        const bool upperHalf = y < middle.y || middle.y == bottom.y;
        const Side part = upperHalf ? Side{top, middle} : Side{middle, bottom};
        return middleIsLeft_ ? std::pair(part, whole) : std::pair(whole, part);
    }

    /// Whether one of the face's edges lies along the row.
    bool IsOutlineRow(int y) const { return y == middle.y && (y == top.y || y == bottom.y); }

    PixelPoint top, middle, bottom;

private:
    bool middleIsLeft_;
};

}  // namespace

/// A face's depth at any pixel. Pixels on its border lie partly beside it, so the depth is held within its own range.
class DepthCanvas::DepthPlane {
public:
    DepthPlane(const ProjectedFace& face, const Projection& projection) : projection_(projection) {
        std::array<Vec3, 3> corners;
        std::ranges::transform(face, corners.begin(), [&](const tag_PROJECTED_POINT& corner) {
            const Vec3 offset = projection.PixelOffset(corner.view);
            return Vec3{projection.viewport.centreX() + offset.x, projection.viewport.centreY() - offset.z,
                        Linearize(corner.depth(), projection)};
        });
        origin_ = corners[0];
        std::tie(low_, high_) = std::minmax({corners[0].z, corners[1].z, corners[2].z});
        const Vec3 normal = CrossProduct(corners[1] - origin_, corners[2] - origin_);
        // A face seen edge-on has no slope on the screen. Its slopes stay 0, and At gives the
        // first corner's depth everywhere.
        if (normal.z == 0) return;
        perColumn_ = -normal.x / normal.z;
        perRow_ = -normal.y / normal.z;
    }

    double At(int x, int y) const {
        constexpr double kPixelCentre = 0.5;
        const double value =
            origin_.z + perColumn_ * (x + kPixelCentre - origin_.x) + perRow_ * (y + kPixelCentre - origin_.y);
        // The limits are linearized values too, so the clamp must come before the conversion back
        // to a depth.
        return Linearize(std::clamp(value, low_, high_), projection_);
    }

private:
    const Projection& projection_;
    Vec3 origin_;
    double perColumn_ = 0;
    double perRow_ = 0;
    double low_ = 0;
    double high_ = 0;
};

DepthCanvas::DepthCanvas(const WireCanvas& canvas)
    : canvas_(canvas),
      depths_(static_cast<std::size_t>(canvas.viewport().width) * canvas.viewport().height,
              std::numeric_limits<double>::max()) {}

void DepthCanvas::ScanFace(const ProjectedFace& face, FaceColors colors) {
    const CornerOrder order(face);
    const DepthPlane plane(face, canvas_.projection());
    for (int y = std::max(order.top.y, Viewport::kInnerTop); y <= std::min(order.bottom.y, LastRow()); ++y) {
        if (order.IsOutlineRow(y)) {
            PutRun(y == order.top.y ? order.top.x : order.middle.x,
                   y == order.bottom.y ? order.bottom.x : order.middle.x, y, plane, colors.outline);
            // A flat bottom is complete with this run. For a face of one row the break is also
            // needed because SidesAt has no valid sides to give.
            if (y == order.bottom.y) break;
        }
        const auto [left, right] = order.SidesAt(y);
        const auto [leftFirst, leftLast] = left.RunAt(y);
        const auto [rightFirst, rightLast] = right.RunAt(y);
        // On a flat top the outline run above has already covered the row, and a fill of equal
        // depth would replace it.
        if (!order.IsOutlineRow(y)) PutRun(leftLast + 1, rightFirst - 1, y, plane, colors.fill);
        PutRun(leftFirst, leftLast, y, plane, colors.outline);
        PutRun(rightFirst, rightLast, y, plane, colors.outline);
    }
}

void DepthCanvas::FillFace(const ProjectedFace& face, FaceColors colors, std::uint8_t linePen) {
    const CornerOrder order(face);
    // A face within one row has no sides for SidesAt, so it must not reach the loop.
    if (order.top.y == order.bottom.y || (order.top.x == order.middle.x && order.top.x == order.bottom.x)) {
        for (std::size_t i = 0; i < face.size(); ++i) DrawEdge(face[i], face[(i + 1) % face.size()], linePen);
        return;
    }
    const DepthPlane plane(face, canvas_.projection());
    for (int y = std::max(order.top.y, Viewport::kInnerTop); y <= std::min(order.bottom.y, LastRow()); ++y) {
        const auto [left, right] = order.SidesAt(y);
        const auto [first, last] = std::minmax({left.FirstColumnAt(y), right.FirstColumnAt(y)});
        const std::uint8_t fill = order.IsOutlineRow(y) ? colors.outline : colors.fill;
        // Faces drawn in front get no outline at the ends of their rows.
        const std::uint8_t ends = drawInFront ? fill : colors.outline;
        PutRun(first + 1, last - 1, y, plane, fill);
        PutRun(first, first, y, plane, ends);
        PutRun(last, last, y, plane, ends);
    }
}

void DepthCanvas::DrawEdge(const tag_PROJECTED_POINT& a, const tag_PROJECTED_POINT& b, std::uint8_t pen) {
    if (!(a.depth() > 0 && b.depth() > 0)) return;
    // The strict comparison leaves ends on one row as they are, so the call repeats at most once.
    if (b.sy < a.sy) return DrawEdge(b, a, pen);
    const Projection& projection = canvas_.projection();
    const double start = Linearize(a.depth(), projection), end = Linearize(b.depth(), projection);
    const std::uint64_t length = std::max(PixelsApart(a.sx, b.sx), PixelsApart(a.sy, b.sy));
    ForEachLinePixel(canvas_.viewport(), PixelOf(a), PixelOf(b), [&](int x, int y) {
        if (y > LastRow()) return;
        // Both ends share a pixel, so there is no length to divide by, and the nearer depth
        // counts.
        if (length == 0) return Put(x, y, std::min(a.depth(), b.depth()), pen);
        const double share = static_cast<double>(std::max(PixelsApart(a.sx, x), PixelsApart(a.sy, y))) / length;
        // In a perspective, halfway between depths 2 and 4 the inverse is 0.375, which gives a
        // depth of about 2.67 and not 3.
        Put(x, y, Linearize(start + (end - start) * share, projection), pen);
    });
}

void DepthCanvas::PlotPoint(const tag_PROJECTED_POINT& point, std::uint8_t pen) {
    // Points are kept off the first inner row, which faces may use.
    const bool inside =
        canvas_.viewport().InnerContains(point.sx, point.sy) && point.sy > Viewport::kInnerTop && point.sy <= LastRow();
    if (inside && point.depth() > 0) Put(point.sx, point.sy, point.depth(), pen);
}

void DepthCanvas::Put(int x, int y, double depth, std::uint8_t pen) {
    constexpr double kInFront = 0.01;
    double& nearest = depths_[static_cast<std::size_t>(y) * canvas_.viewport().width + x];
    if (!(depth <= nearest)) return;
    // In a perspective a depth of 50 is stored as 49.5, so whatever comes later at 50 loses, even
    // if it is drawn in front as well. A parallel view has one fixed margin, a hundredth of
    // parallelDepth.
    nearest = drawInFront ? depth - kInFront * canvas_.projection().parallelDepth.value_or(depth) : depth;
    canvas_.Pixel(x, y) = pen;
}

void DepthCanvas::PutRun(int first, int last, int y, const DepthPlane& plane, std::uint8_t pen) {
    last = std::min(last, canvas_.viewport().innerRight());
    for (int x = std::max(first, Viewport::kInnerLeft); x <= last; ++x) Put(x, y, plane.At(x, y), pen);
}

}  // namespace tsrn
