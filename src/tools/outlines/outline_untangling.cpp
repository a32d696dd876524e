#include "tools/outlines/outline_untangling.h"

#include <polyclipping/clipper.hpp>

#include "processing/triangulation/planar_outline.h"

namespace tsrn {
namespace {

using ClipperLib::IntPoint;
using ClipperLib::Path;
using ClipperLib::Paths;
using GridPoint = std::pair<ClipperLib::cInt, ClipperLib::cInt>;

/// From coordinates to those of a fine grid. It is a power of two, so that whole font units lie on the grid.
double GridScale(const std::vector<OutlineLoop>& outlines) {
    constexpr int kGridBits = 29;                      // The clipper is slow with more than 30.
    double reach = std::numeric_limits<float>::min();  // A glyph may be scaled to nothing.
    for (const OutlineLoop& outline : outlines) {
        for (const Vec3& corner : outline) reach = std::max({reach, std::abs(corner.x), std::abs(corner.y)});
    }
    return std::ldexp(1, kGridBits - 1 - std::ilogb(reach));
}

double TotalArea(const Paths& paths) {
    return std::transform_reduce(paths.begin(), paths.end(), 0.0, std::plus(), ClipperLib::Area);
}

/// Each from its lower end, whichever way it runs.
std::vector<std::pair<GridPoint, GridPoint>> SortedSides(const Paths& paths) {
    std::vector<std::pair<GridPoint, GridPoint>> sides;
    for (const Path& path : paths) {
        for (std::size_t i = 0; i < path.size(); ++i) {
            const IntPoint &from = path[i], &to = path[(i + 1) % path.size()];
            sides.push_back(std::minmax(GridPoint(from.X, from.Y), GridPoint(to.X, to.Y)));
        }
    }
    std::ranges::sort(sides);
    return sides;
}

/// Whether there are more crossings than in any real text: they could become millions of corners.
bool AreScribbles(const std::vector<OutlineLoop>& outlines) {
    constexpr std::size_t kAlwaysUntangled = 5000;
    OutlineLoop corners;
    std::vector<CornerPair> sides;
    for (const OutlineLoop& outline : outlines) {
        const auto first = static_cast<int>(corners.size());
        corners.insert(corners.end(), outline.begin(), outline.end());
        const auto last = static_cast<int>(corners.size()) - 1;
        for (int corner = first; corner < last; ++corner) sides.push_back({corner, corner + 1});
        sides.push_back({last, first});
    }
    const auto limit = static_cast<int>(std::max(kAlwaysUntangled, corners.size()));
    PlanarOutline plane;
    plane.Reset(corners, sides);
    return plane.CountCrossings(limit) == limit;
}

}  // namespace

void UntangleOutlines(std::vector<OutlineLoop>& outlines) {
    if (outlines.empty() || AreScribbles(outlines)) return;
    const double scale = GridScale(outlines);
    Paths paths;
    for (const OutlineLoop& outline : outlines) {
        Path& path = paths.emplace_back();
        for (const Vec3& corner : outline)
            path.emplace_back(std::llround(corner.x * scale), std::llround(corner.y * scale));
    }

    const double area = TotalArea(paths);
    ClipperLib::Clipper clipper(ClipperLib::ioPreserveCollinear | ClipperLib::ioStrictlySimple);
    clipper.ReverseSolution(area <= 0);
    clipper.AddPaths(paths, ClipperLib::ptSubject, true);
    Paths filled;
    if (!clipper.Execute(ClipperLib::ctUnion, filled, ClipperLib::pftNonZero)) return;

    constexpr double kRounding = 1e-9;
    const bool sameArea = std::abs(area - TotalArea(filled)) <= kRounding * std::abs(area);
    if (sameArea && SortedSides(paths) == SortedSides(filled)) return;

    // The first run can leave a hole that has part of a side in common with its outline, or runs the same way.
    clipper.Clear();
    clipper.AddPaths(filled, ClipperLib::ptSubject, true);
    clipper.Execute(ClipperLib::ctUnion, filled, ClipperLib::pftEvenOdd);

    outlines.clear();
    for (const Path& path : filled) {
        OutlineLoop& outline = outlines.emplace_back();
        for (const IntPoint& corner : path) outline.push_back(Vec3(corner.X / scale, corner.Y / scale, 0));
    }
}

}  // namespace tsrn
