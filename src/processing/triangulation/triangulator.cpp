/*
 * Cuts a polygon by joining pairs of corners with diagonals and reading the triangles off the
 * finished net of edges. TriangulatePolygon cleans the loops, sets up sides and wedges, searches
 * and assembles. If a gap remains it repeats this with a finer tolerance, and then divides sides
 * that other corners lie on. Polygons with too many pairs to try go to the plane sweep instead. An
 * edge counts as two directed halves, and `openHalves_` marks those that still lack a triangle on
 * their left, which both steers the assembly and tells whether it succeeded.
 */
#include "processing/triangulation/triangulator.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <numeric>
#include <tuple>

#include "processing/triangulation/plane_sweep.h"
#include "processing/vertex_set_index.h"

namespace tsrn {
namespace {

/// For a second try at a polygon so thin that its diagonals nearly run along its sides.
constexpr double kExactCollinearSine = 1e-13;
/// Products of four coordinates must stay finite.
constexpr double kLargestCoordinate = 1e70;
constexpr int kPercent = 100;
/// The search for diagonals can be quadratic. A polygon that needs more tries than this is cut by a plane sweep.
constexpr std::int64_t kMostTriedPairs = 20'000'000;
/// Only an outline that runs over itself again and again has its sides divided into more, on average.
constexpr std::size_t kMostPiecesPerSide = 8;

// Steep diagonals.
constexpr double kSmallestStep = 0.001;
// A flatter outline does not count as narrow, whatever its width.
constexpr double kSmallestHeight = 0.0001;
constexpr double kNarrowAspect = 0.15;
constexpr double kTangentOf75Degrees = 3.7320508075688776;

// The comparison is false for NaN and infinity too, so these are refused along with huge values.
bool IsUsable(const Vec3& point) {
    return std::abs(point.x) + std::abs(point.y) + std::abs(point.z) < kLargestCoordinate;
}

// Edge e has half 2e from `from` to `to` and half 2e + 1 back again. Edge 3 thus owns halves 6 and
// 7, and flipping the lowest bit changes one into the other.
int ForwardHalf(int edge) {
    return 2 * edge;
}
int OtherHalf(int half) {
    return half ^ 1;
}
int EdgeOf(int half) {
    return half / 2;
}

int StartOf(std::span<const CornerPair> edges, int half) {
    return half == ForwardHalf(EdgeOf(half)) ? edges[EdgeOf(half)].from : edges[EdgeOf(half)].to;
}

/// The mean distance in x between consecutive corners, leaving out the smallest and the largest.
double MeanStep(const PlanarOutline& outline, std::span<const int> corners) {
    std::vector<double> steps;
    for (std::size_t k = 1; k < corners.size(); ++k) {
        const double step = std::abs(outline.point(corners[k]).x - outline.point(corners[k - 1]).x);
        if (step > kSmallestStep) steps.push_back(step);
    }
    if (steps.empty()) return 0;
    const auto extremes = std::ranges::minmax(steps);
    // Steps equal to an extreme all go, not just one of them: {1, 2, 3, 6} has a mean of 2.5,
    // while evenly spaced corners give 0. With 0, no slanted steep diagonal is accepted.
    std::erase_if(steps, [&](double step) { return step == extremes.min || step == extremes.max; });
    return steps.empty() ? 0 : std::accumulate(steps.begin(), steps.end(), 0.0) / static_cast<double>(steps.size());
}

bool IsNarrow(const PlanarOutline& outline, std::span<const int> corners) {
    const auto extent = [&](double PlanePoint::* axis) {
        const auto coordinate = [&](int corner) { return outline.point(corner).*axis; };
        const auto extremes = std::ranges::minmax(corners, {}, coordinate);
        return coordinate(extremes.max) - coordinate(extremes.min);
    };
    const double height = extent(&PlanePoint::y);
    // An outline 10 high is narrow if it is less than 1.5 wide.
    return height >= kSmallestHeight && extent(&PlanePoint::x) < kNarrowAspect * height;
}

}  // namespace

void Triangulator::TriangulatePolygon(std::span<const Vec3> points, std::span<const int> loopEnds, DiagonalOrder order,
                                      const Progress& progress) {
    edges_.clear();
    triangles_.clear();
    // Returning here or below leaves both results empty, which the caller takes as a polygon
    // without triangles.
    if (!std::ranges::all_of(points, IsUsable)) return;
    loops_.Reset(points, loopEnds);
    if (loops_.sides().size() < 3) return;
    // The simple search relies on finding its diagonals corner by corner. Steep ones made
    // beforehand would break that, so they call for the general way.
    simple_ = loops_.IsSimple() && order == DiagonalOrder::ByCorner;
    // Its size also serves as the number of positions in the sweep and in SortSpokes.
    wedges_.resize(points.size());

    for (const double sine : {kCollinearSine, kExactCollinearSine}) {
        collinearSine_ = sine;
        triangles_.clear();
        // Starts from the bare sides again, since the general search adds its diagonals to the
        // outline.
        outline_.Reset(points, loops_.sides());
        const std::int64_t sideCount = std::ssize(loops_.sides());
        // The general search tries each pair of corners, so its cost is known beforehand: from
        // 6325 sides on, half the square exceeds 20 million. A simple polygon may need far fewer
        // tries and is counted as it goes.
        if (!simple_ && sideCount * sideCount / 2 > kMostTriedPairs) return CutBySweep(loopEnds);
        SetUpSides();
        if (order == DiagonalOrder::SteepFirst) FindSteepDiagonals();
        const Search search = FindDiagonals(progress);
        if (search == Search::TooLong) return CutBySweep(loopEnds);
        // An aborted search leaves no triangles, as they were cleared for this try and nothing was
        // assembled yet.
        if (search == Search::Aborted || AssembleTriangles()) return;
    }
    CutTouchingOutline(points);
}

/// The search for diagonals fails where a corner lies on another side. That side is divided there, so that it does not
/// matter to which hand of it the corner was rounded. An outline that crosses itself keeps the triangles that it has.
void Triangulator::CutTouchingOutline(std::span<const Vec3> points) {
    const std::span<const CornerPair> sides = loops_.sides();
    outline_.Reset(points, sides);
    std::vector<int> corners;
    std::vector<int> loopEnds;
    for (int side = 0; side < std::ssize(sides); ++side) {
        // Returning here keeps the edges and triangles of the second try.
        if (outline_.SideIsCrossed(side, kCollinearSine) || corners.size() > kMostPiecesPerSide * sides.size()) return;
        // A side that does not start where the last one ended opens a new loop. The end is noted
        // before its first corner is added.
        if (side > 0 && sides[side].from != sides[side - 1].to) loopEnds.push_back(static_cast<int>(corners.size()));
        corners.push_back(sides[side].from);
        // Corners on the side follow its start: with corner 5 on the side from 0 to 1, the list
        // reads 0, 5, 1.
        std::ranges::copy(outline_.CornersOnSide(side, kCollinearSine), std::back_inserter(corners));
    }
    CutBySweep(corners, loopEnds);
}

void Triangulator::CutBySweep(std::span<const int> loopEnds) {
    // The caller's loop ends count the original points, so the list must hold them all, including
    // corners that the cleaning dropped.
    std::vector<int> corners(wedges_.size());
    std::iota(corners.begin(), corners.end(), 0);
    CutBySweep(corners, loopEnds);
}

void Triangulator::CutBySweep(std::span<const int> corners, std::span<const int> loopEnds) {
    const auto count = static_cast<int>(wedges_.size());
    VertexSetIndex<2> known(count, 2 * count);
    // Both directions of a pair find the same edge. An edge is appended just when its pair is new,
    // so that the index's numbers stay in step with `edges_`.
    const auto edgeBetween = [&](int from, int to) {
        const auto [number, isNew] = known.Insert({std::min(from, to), std::max(from, to)});
        if (isNew) edges_.push_back({from, to});
        return number;
    };
    edges_.clear();
    triangles_.clear();
    // Sides go in first, ahead of the diagonals that the triangles bring.
    for (const CornerPair side : loops_.sides()) edgeBetween(side.from, side.to);

    std::vector<Vec3> flat;
    flat.reserve(corners.size());
    // The sweep looks from above, so it is given the outline's own plane coordinates with z at 0.
    for (const int corner : corners) flat.push_back({outline_.point(corner).x, outline_.point(corner).y, 0});
    for (const std::array<int, 3>& cut : TriangulateBySweep(flat, loopEnds)) {
        // The sweep answers with places in `corners`, which may name a position more than once.
        // They are turned back into positions here.
        const auto [a, b, c] = std::array{corners[cut[0]], corners[cut[1]], corners[cut[2]]};
        triangles_.push_back({{a, b, c}, {edgeBetween(a, b), edgeBetween(b, c), edgeBetween(c, a)}});
    }
}

void Triangulator::SetUpSides() {
    edges_.assign(loops_.sides().begin(), loops_.sides().end());
    MarkInsideOfSides();
    corners_.clear();
    for (int half = 0; half < std::ssize(openHalves_); ++half) {
        if (!openHalves_[half]) continue;
        const int from = StartOf(edges_, half);
        const int to = StartOf(edges_, OtherHalf(half));
        // An open half has the inside on its left, so the inside at a corner reaches anticlockwise
        // from `first` to `last`. In the square (0,0), (1,0), (1,1), (0,1), corner 0 gets (1,0)
        // and (0,1).
        wedges_[from].first = outline_.point(to) - outline_.point(from);
        wedges_[to].last = outline_.point(from) - outline_.point(to);
        corners_.push_back(from);
    }
    // The corners of a simple polygon are already ascending and without repeats. Otherwise a
    // junction was added once per side leaving it.
    if (simple_) return;
    std::ranges::sort(corners_);
    corners_.erase(std::unique(corners_.begin(), corners_.end()), corners_.end());
    DropTwinSides();
}

void Triangulator::MarkInsideOfSides() {
    const auto count = static_cast<int>(edges_.size());
    const auto squaredLength = [&](int side) {
        const PlanePoint along = outline_.point(edges_[side].to) - outline_.point(edges_[side].from);
        return DotProduct(along, along);
    };

    // A hole may run either way round. The inside keeps to one hand of a loop until that meets a junction.
    openHalves_.assign(2 * edges_.size(), false);
    // Handles one stretch of connected sides at a time, up to the next junction or the end of the
    // loop. Its longest side is tested and answers for the rest.
    for (int begin = 0, end = 0; begin < count; begin = end) {
        int longest = begin;
        for (end = begin + 1; end < count; ++end) {
            if (edges_[end].from != edges_[end - 1].to || loops_.IsJunction(edges_[end].from)) break;
            if (squaredLength(end) > squaredLength(longest)) longest = end;
        }
        const bool onLeft = loops_.IsSimple() || outline_.SideHasInsideOnLeft(longest);
        for (int side = begin; side < end; ++side) {
            openHalves_[onLeft ? ForwardHalf(side) : OtherHalf(ForwardHalf(side))] = true;
        }
    }
}

/// The bridge to a hole is walked twice. It becomes one edge with the inside on both hands, as a diagonal has.
void Triangulator::DropTwinSides() {
    std::map<std::pair<int, int>, int> firstBetweenJunctions;
    int kept = 0;
    for (int side = 0; side < std::ssize(edges_); ++side) {
        const CornerPair ends = edges_[side];
        if (loops_.IsJunction(ends.from) && loops_.IsJunction(ends.to)) {
            // Both ends of a repeated side are passed more than once, so other sides need no
            // lookup. The map holds the number that the side has after closing the gaps.
            const auto [twin, isFirst] = firstBetweenJunctions.emplace(std::minmax(ends.from, ends.to), kept);
            if (!isFirst) {
                openHalves_[ForwardHalf(twin->second)] = true;
                openHalves_[OtherHalf(ForwardHalf(twin->second))] = true;
                continue;
            }
        }
        // Read before writing. `kept` is never ahead of `side`, so moving entries down does not
        // overwrite a side still to come.
        const bool onLeft = openHalves_[ForwardHalf(side)];
        openHalves_[ForwardHalf(kept)] = onLeft;
        openHalves_[OtherHalf(ForwardHalf(kept))] = !onLeft;
        edges_[kept++] = ends;
    }
    edges_.resize(kept);
    openHalves_.resize(2 * edges_.size());
}

Triangulator::Search Triangulator::FindDiagonals(const Progress& progress) {
    const auto count = static_cast<int>(corners_.size());
    const auto sideCount = std::ssize(edges_);

    // In a simple polygon a corner sees no further than the far end of the innermost diagonal around it.
    limits_.assign(1, count - 1);
    std::int64_t triedPairs = 0;
    for (int i = 0; i + 1 < count; ++i) {
        while (limits_.back() <= i) limits_.pop_back();
        // The last corner is joined to corner 0 by a side already, as corner i + 1 is to corner i.
        // In the general case neighbours in number need not share a side and are tried as well.
        const int last = simple_ && i == 0 ? count - 2 : limits_.back();
        triedPairs += last - i;
        if (triedPairs > kMostTriedPairs) return Search::TooLong;
        const auto outerLimits = std::ssize(limits_);
        for (int j = simple_ ? i + 2 : i + 1; j <= last; ++j) {
            if (TryDiagonal(corners_[i], corners_[j]) && simple_) limits_.push_back(j);
        }
        // Found in ascending order, but the nearest has to be on top. Diagonals from corner 0 to 3
        // and 6 of 8 corners leave 7, 6, 3: corners 1 and 2 see as far as 3, and corner 3 as far
        // as 6.
        std::reverse(limits_.begin() + outerLimits, limits_.end());

        // Outlines with holes can have more diagonals than corners, so the number is capped to
        // keep the percentage within 100.
        const auto found = std::min<std::ptrdiff_t>(std::ssize(edges_) - sideCount, count);
        if (progress && !progress(static_cast<int>(found * kPercent / count))) return Search::Aborted;
    }
    return Search::Done;
}

void Triangulator::FindSteepDiagonals() {
    // A corner starts at most one diagonal per pass, though others may end at it. TryDiagonal has
    // to be the last condition because it adds the edge when it succeeds.
    const auto joinEachCornerOnce = [&](auto isSteep) {
        for (auto from = corners_.begin(); from != corners_.end(); ++from) {
            for (auto to = from + 1; to != corners_.end(); ++to) {
                const PlanePoint along = outline_.point(*to) - outline_.point(*from);
                const double rise = std::abs(along.y);
                if (rise > kSmallestStep && isSteep(std::abs(along.x), rise) && TryDiagonal(*from, *to)) break;
            }
        }
    };
    // Upright diagonals come first, and a narrow outline gets no others here. The second pass
    // takes slanted ones no wider than the mean step: a run of 1 needs a rise above 3.73.
    // FindDiagonals then fills in the rest.
    joinEachCornerOnce([](double run, double) { return run < kSmallestStep; });
    if (IsNarrow(outline_, corners_)) return;
    joinEachCornerOnce([meanStep = MeanStep(outline_, corners_)](double run, double rise) {
        return run > kSmallestStep && run <= meanStep && rise > kTangentOf75Degrees * run;
    });
}

/// Whether the segment leaves `from` between its two sides. A junction has more than two and cannot tell.
bool Triangulator::EntersInside(int from, int to) const {
    if (loops_.IsJunction(from)) return true;
    const Wedge& wedge = wedges_[from];
    const PlanePoint direction = outline_.point(to) - outline_.point(from);
    const bool afterFirst = CrossProduct(wedge.first, direction) > 0;
    const bool beforeLast = CrossProduct(direction, wedge.last) > 0;
    // In a convex corner the direction must pass both tests, in a reflex one either is enough.
    // With `first` (0,1) and `last` (1,0), the inside spans 270 degrees: (-1,-1) passes, while
    // (1,1) fails both.
    const bool convex = CrossProduct(wedge.first, wedge.last) >= 0;
    return (convex ? afterFirst && beforeLast : afterFirst || beforeLast) &&
           !SameDirection(direction, wedge.first, collinearSine_) &&
           !SameDirection(direction, wedge.last, collinearSine_);
}

bool Triangulator::TryDiagonal(int from, int to) {
    if (!EntersInside(from, to) || !EntersInside(to, from)) return false;
    const CornerPair diagonal{from, to};
    if (outline_.SegmentCrossesPolygonEdges(diagonal)) return false;
    // At a junction the wedge test lets everything through. If both ends are junctions, nothing
    // has yet shown that the segment runs inside, so its midpoint decides.
    if (loops_.IsJunction(from) && loops_.IsJunction(to) && !outline_.SegmentMidpointInPolygon(diagonal)) return false;
    edges_.push_back(diagonal);
    // Later diagonals must not cross this one. In a simple polygon `limits_` sees to that,
    // otherwise the outline has to know of it.
    if (!simple_) outline_.SetupPolygonEdge(diagonal);
    return true;
}

void Triangulator::SortSpokes() {
    const auto halfCount = static_cast<int>(2 * edges_.size());
    const auto positionCount = static_cast<int>(wedges_.size());
    spokes_.clear();
    for (int half = 0; half < halfCount; ++half) {
        const int from = StartOf(edges_, half);
        const int to = StartOf(edges_, OtherHalf(half));
        const PlanePoint along = outline_.point(to) - outline_.point(from);
        // The corners of a simple polygon follow each other anticlockwise as seen from any one of them.
        const double angle = simple_ ? (to > from ? to : to + positionCount) : std::atan2(along.y, along.x);
        // With 8 positions, corner 5 of a simple polygon ranks its neighbours 6, 2 and 4 as 6, 10
        // and 12.
        spokes_.push_back({from, angle, half});
    }
    std::ranges::sort(spokes_, {},
                      [](const Spoke& spoke) { return std::tuple(spoke.corner, spoke.angle, spoke.half); });

    clockwiseNeighbour_.resize(halfCount);
    // Goes through the spokes of one corner at a time. They are sorted anticlockwise, so the
    // clockwise neighbour is the one before, and for the first spoke it is the last.
    for (int begin = 0, end = 0; begin < halfCount; begin = end) {
        for (end = begin + 1; end < halfCount && spokes_[end].corner == spokes_[begin].corner; ++end) {
            clockwiseNeighbour_[spokes_[end].half] = spokes_[end - 1].half;
        }
        clockwiseNeighbour_[spokes_[begin].half] = spokes_[end - 1].half;
    }
}

// The other half leaves from where this one ends. Its clockwise neighbour therefore carries on
// around the same face, keeping it on the left.
int Triangulator::NextAroundFace(int half) const {
    return clockwiseNeighbour_[OtherHalf(half)];
}

/// Returns whether the triangles cover the polygon.
bool Triangulator::AssembleTriangles() {
    SortSpokes();
    // Diagonals added since the sides were set up get both halves open, as they need a triangle on
    // either hand. The sides keep their marks.
    openHalves_.resize(2 * edges_.size(), true);
    for (int half = 0; half < std::ssize(openHalves_); ++half) {
        std::array halves{half, NextAroundFace(half), NextAroundFace(NextAroundFace(half))};
        // A face is a triangle if three steps lead back to the start.
        if (NextAroundFace(halves[2]) != half) continue;
        // Leaves out the far side of the outline, a three-cornered hole, and triangles already
        // made from one of their other halves.
        if (!std::ranges::all_of(halves, [&](int side) -> bool { return openHalves_[side]; })) continue;

        // Corner 0 is the end of this edge that the earlier of the other two edges does not touch.
        if (halves[2] < halves[1]) std::rotate(halves.begin(), halves.begin() + 1, halves.end());
        CutTriangle& triangle = triangles_.emplace_back();
        // The halves follow each other around the face, so edge k joins corners k and k + 1.
        for (int k = 0; k < 3; ++k) {
            triangle.corners[k] = StartOf(edges_, halves[k]);
            triangle.edges[k] = EdgeOf(halves[k]);
            openHalves_[halves[k]] = false;
        }
    }
    // A half still open borders a part without a triangle. The triangles made so far stay in place
    // for the caller to keep or clear.
    return std::ranges::find(openHalves_, true) == openHalves_.end();
}

}  // namespace tsrn
