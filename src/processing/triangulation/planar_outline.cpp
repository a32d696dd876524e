/*
 * Lays a polygon flat in its own plane and judges there how segments between its corners meet its
 * edges and its inside. Reset has to come first: it projects the points and enters the sides one
 * by one, and later diagonals join the same edge list and the tree of boxes above it. The crossing
 * tests wrap their segment in a probe and walk down that tree, skipping boxes that the segment
 * does not reach, while the inside test counts over the sides alone. Tolerances are shares of a
 * segment's length, so they grow and shrink with the polygon.
 */
#include "processing/triangulation/planar_outline.h"

#include <algorithm>
#include <cmath>

namespace tsrn {
namespace {

/// A corner that turns by less than 0.1 degrees says nothing reliable about the plane.
constexpr double kStraightCornerSine = 0.00174533;
/// Unit corner normals add up to a whole number in a flat polygon; less than this means that they cancel.
constexpr double kCancelledNormalLength = 0.5;
/// The corner normals are trusted only within about 45 degrees of the area normal.
constexpr double kAgreeingNormalsCosine = 0.7;
// Edge n lies in leaf box n / 8, which lies in box n / 64 one level up, and so on.
constexpr int kBoxFanOut = 8;

/// Newell's normal: twice the area that the sides enclose, as a vector.
Vec3 AreaNormal(std::span<const Vec3> points, std::span<const CornerPair> sides) {
    // Measuring from a corner keeps the products small when the polygon lies far from the origin;
    // the sum over closed loops is the same from anywhere. A unit square gives 0 + 1 + 1 + 0 = 2.
    const Vec3 origin = points[sides.front().from];
    Vec3 sum;
    for (const CornerPair side : sides) sum += CrossProduct(points[side.from] - origin, points[side.to] - origin);
    return sum;
}

/// The normal of the plane to project on, of any length, on the side from which the polygon runs anticlockwise.
Vec3 PlaneNormal(std::span<const Vec3> points, std::span<const CornerPair> sides) {
    // Each real turn adds a normal of length 1, however short its sides. An L-shape has five left
    // turns and one right turn, so its sum has length 4.
    Vec3 cornerSum;
    Vec3 anyCorner{0, 0, 1};
    Vec3 incoming = points[sides.back().to] - points[sides.back().from];
    for (const CornerPair side : sides) {
        const Vec3 outgoing = points[side.to] - points[side.from];
        const Vec3 normal = CrossProduct(incoming, outgoing);
        const double squared = DotProduct(normal, normal);
        // Compares squares to save the roots. The strict test also skips a side of no length,
        // which would lead to a division by zero below.
        if (squared > kStraightCornerSine * kStraightCornerSine * DotProduct(incoming, incoming) *
                          DotProduct(outgoing, outgoing)) {
            anyCorner = normal * (1 / std::sqrt(squared));
            cornerSum += anyCorner;
        }
        incoming = outgoing;
    }

    const Vec3 area = AreaNormal(points, sides);
    const double areaLength = std::sqrt(DotProduct(area, area));
    // Loops whose parts cancel, such as an even figure of eight, enclose no net area. Any corner
    // normal then serves, or the Z axis when no corner turns, so the result has a length to divide
    // by.
    if (!(areaLength > 0)) return anyCorner;
    const double sumLength = std::sqrt(DotProduct(cornerSum, cornerSum));
    const bool agree = DotProduct(cornerSum, area) > kAgreeingNormalsCosine * sumLength * areaLength;
    return agree && sumLength > kCancelledNormalLength ? cornerSum : area;
}

bool HaveOppositeSigns(double a, double b, double slack = 0) {
    return (a < -slack && b > slack) || (a > slack && b < -slack);
}

/// Whether the diagonal that starts at corner `first` runs along a side, over one of the other two corners.
bool RunsAlongSide(const std::array<PlanePoint, 4>& quad, int first) {
    // `first` must be 0 or 1. In the quad (0,0), (1,0), (2,0), (1,1) the diagonal 0-2 runs over
    // corner 1, as the ways 0-1 and 1-2 have one direction.
    const PlanePoint start = quad[first];
    const PlanePoint end = quad[first + 2];
    return std::ranges::any_of(std::array{quad[first + 1], quad[(first + 3) % 4]}, [&](PlanePoint corner) {
        return SameDirection(corner - start, end - corner, kCollinearSine);
    });
}

}  // namespace

void ProjectPolygonToPlane(std::span<const Vec3> points, std::span<const CornerPair> sides,
                           std::span<PlanePoint> flat) {
    Vec3 normal = PlaneNormal(points, sides);
    normal = normal * (1 / std::sqrt(DotProduct(normal, normal)));

    // A turn about Y and then one about X, so that a polygon in the XY plane keeps its x and y axes.
    const double level = std::sqrt(normal.x * normal.x + normal.z * normal.z);
    // A normal along Y has no part in the XZ plane to divide by, so X is taken. For the normal
    // (0,0,-1) `right` becomes (-1,0,0) and `up` stays (0,1,0), which turns a clockwise loop over.
    const Vec3 right = level > kOnSegmentShare ? Vec3{normal.z / level, 0, -normal.x / level} : Vec3{1, 0, 0};
    const Vec3 up = CrossProduct(normal, right);
    for (std::size_t i = 0; i < points.size(); ++i) {
        const Vec3 offset = points[i] - points.front();
        flat[i] = {DotProduct(offset, right), DotProduct(offset, up)};
    }
}

std::array<PlanePoint, 4> ProjectQuadToPlane(const std::array<Vec3, 4>& corners) {
    static constexpr std::array<CornerPair, 4> kSides{{{0, 1}, {1, 2}, {2, 3}, {3, 0}}};
    std::array<PlanePoint, 4> flat;
    ProjectPolygonToPlane(corners, kSides, flat);
    return flat;
}

bool SameDirection(PlanePoint a, PlanePoint b, double sine) {
    // Dividing by `along` instead of the two lengths gives the tangent, which hardly differs from
    // the sine at such small angles. A direction of no length matches nothing.
    const double along = DotProduct(a, b);
    return along > 0 && std::abs(CrossProduct(a, b)) <= sine * along;
}

std::optional<QuadDiagonal> ChooseQuadDiagonal(const std::array<Vec3, 4>& corners) {
    const std::array<PlanePoint, 4> quad = ProjectQuadToPlane(corners);
    if (RunsAlongSide(quad, 0)) {
        if (RunsAlongSide(quad, 1)) return std::nullopt;
        return QuadDiagonal::Corners13;
    }
    const PlanePoint diagonal = quad[2] - quad[0];
    // In (3,0), (1,1), (0,3), (0,0) the corners 1 and 3 give 3 and 9, both to the left of 0-2.
    // That diagonal therefore runs outside, and 1-3 is taken.
    const bool bothOnOneSide =
        CrossProduct(diagonal, quad[1] - quad[0]) * CrossProduct(diagonal, quad[3] - quad[0]) > 0;
    return bothOnOneSide ? QuadDiagonal::Corners13 : QuadDiagonal::Corners02;
}

/// A segment under test, with what its comparisons with many edges and boxes share.
class PlanarOutline::Probe {
public:
    // Offsets are distances times the segment's length, hence the squared length in the slack.
    // With length 10 and share 1e-11, a distance of 1e-10 is allowed, which is an offset of 1e-9.
    Probe(std::span<const PlanePoint> points, CornerPair segment, double share = kOnSegmentShare)
        : points_(points),
          segment_(segment),
          start_(points[segment.from]),
          end_(points[segment.to]),
          direction_(end_ - start_),
          squaredLength_(DotProduct(direction_, direction_)),
          share_(share),
          slack_(share * squaredLength_) {}

    bool IsBlockedBy(CornerPair edge) const {
        const bool sharesFrom = HasEnd(edge.from);
        const bool sharesTo = HasEnd(edge.to);
        if (sharesFrom && sharesTo) return true;
        const PlanePoint a = points_[edge.from];
        const PlanePoint b = points_[edge.to];
        if ((!sharesFrom && Covers(a)) || (!sharesTo && Covers(b))) return true;
        // Lines that share an end meet again only if they overlap, and the edge's other end has
        // just been tested for that.
        if (sharesFrom || sharesTo) return false;
        return HaveOppositeSigns(Offset(a), Offset(b)) &&
               HaveOppositeSigns(CrossProduct(b - a, start_ - a), CrossProduct(b - a, end_ - a));
    }

    bool IsCrossedBy(CornerPair edge) const {
        const PlanePoint a = points_[edge.from];
        const PlanePoint along = points_[edge.to] - a;
        // Each comparison has a slack from its own line's length. An edge that shares a corner
        // with the segment has an offset of zero there, so neighbouring sides do not cross.
        return HaveOppositeSigns(Offset(a), Offset(points_[edge.to]), slack_) &&
               HaveOppositeSigns(CrossProduct(along, start_ - a), CrossProduct(along, end_ - a),
                                 share_ * DotProduct(along, along));
    }

    bool PassesThrough(int position) const { return !HasEnd(position) && Covers(points_[position]); }

    /// How far along the segment a corner lies, times the segment's length.
    double Progress(int position) const { return DotProduct(direction_, points_[position] - start_); }

    bool Touches(const Box& box) const {
        // At least `share_` times the length, so no box is skipped that holds a point which Covers
        // accepts.
        const double margin = share_ * (std::abs(direction_.x) + std::abs(direction_.y));
        if (std::max(start_.x, end_.x) + margin < box.low.x || std::min(start_.x, end_.x) - margin > box.high.x ||
            std::max(start_.y, end_.y) + margin < box.low.y || std::min(start_.y, end_.y) - margin > box.high.y) {
            return false;
        }
        // Only the box corners farthest to the left and right of the direction matter. If the
        // leftmost one lies to the right of the line, the whole box does.
        const bool rises = direction_.y > 0;
        const bool advances = direction_.x > 0;
        const PlanePoint leftmost{rises ? box.low.x : box.high.x, advances ? box.high.y : box.low.y};
        const PlanePoint rightmost{rises ? box.high.x : box.low.x, advances ? box.low.y : box.high.y};
        return Offset(leftmost) >= -slack_ && Offset(rightmost) <= slack_;
    }

private:
    bool HasEnd(int position) const { return position == segment_.from || position == segment_.to; }

    /// How far `point` lies to the left, times the segment's length.
    double Offset(PlanePoint point) const { return CrossProduct(direction_, point - start_); }

    bool Covers(PlanePoint point) const {
        if (std::abs(Offset(point)) > slack_) return false;
        const double along = DotProduct(direction_, point - start_);
        return along >= 0 && along <= squaredLength_;
    }

    // The constructor computes later fields from earlier ones, so this order must stay.
    std::span<const PlanePoint> points_;
    CornerPair segment_;
    PlanePoint start_;
    PlanePoint end_;
    PlanePoint direction_;
    double squaredLength_;
    double share_;
    double slack_;
};

void PlanarOutline::Reset(std::span<const Vec3> points, std::span<const CornerPair> sides) {
    points_.resize(points.size());
    ProjectPolygonToPlane(points, sides, points_);
    edges_.clear();
    if (levels_.empty()) levels_.emplace_back();
    for (auto& level : levels_) level.clear();
    topLevel_ = 0;
    // The old number may lie beyond the new polygon's edges.
    lastObstacle_ = 0;
    sideCount_ = static_cast<int>(sides.size());
    for (const CornerPair side : sides) SetupPolygonEdge(side);
}

void PlanarOutline::SetupPolygonEdge(CornerPair edge) {
    const PlanePoint a = points_[edge.from];
    const PlanePoint b = points_[edge.to];
    const Box edgeBox{{std::min(a.x, b.x), std::min(a.y, b.y)}, {std::max(a.x, b.x), std::max(a.y, b.y)}};
    std::size_t index = edges_.size();
    edges_.push_back(edge);

    // Widens one box on each level. Edge 8 opens the second leaf, so a new top level starts with a
    // copy of the first leaf's box; the loop then runs once more and widens that copy by the new
    // edge.
    for (int level = 0; level <= topLevel_; ++level) {
        index /= kBoxFanOut;
        if (index == levels_[level].size()) levels_[level].push_back(edgeBox);
        Box& box = levels_[level][index];
        box.low = {std::min(box.low.x, edgeBox.low.x), std::min(box.low.y, edgeBox.low.y)};
        box.high = {std::max(box.high.x, edgeBox.high.x), std::max(box.high.y, edgeBox.high.y)};
        if (level == topLevel_ && index > 0) {
            if (++topLevel_ == std::ssize(levels_)) levels_.emplace_back();
            levels_[topLevel_].push_back(levels_[level].front());
        }
    }
}

template <class Test>
bool PlanarOutline::AnyEdgeNear(const Probe& probe, int level, int box, Test test) const {
    const int first = box * kBoxFanOut;
    const auto available = static_cast<int>(level == 0 ? edges_.size() : levels_[level - 1].size());
    // The newest diagonals come first: they lie nearest to the corner being tried and hide the most from it.
    for (int child = std::min(first + kBoxFanOut, available) - 1; child >= first; --child) {
        if (level > 0) {
            if (probe.Touches(levels_[level - 1][child]) && AnyEdgeNear(probe, level - 1, child, test)) return true;
        } else if (test(child)) {
            return true;
        }
    }
    return false;
}

bool PlanarOutline::SegmentCrossesPolygonEdges(CornerPair segment) {
    const Probe probe(points_, segment);
    // Needs at least one edge, since the last obstacle is tried before the tree. A hit there saves
    // the walk.
    const auto blocks = [&](int edge) {
        if (!probe.IsBlockedBy(edges_[edge])) return false;
        lastObstacle_ = edge;
        return true;
    };
    return blocks(lastObstacle_) || AnyEdgeNear(probe, topLevel_, 0, blocks);
}

bool PlanarOutline::SideIsCrossed(int side, double share) const {
    const Probe probe(points_, edges_[side], share);
    return AnyEdgeNear(probe, topLevel_, 0, [&](int edge) { return probe.IsCrossedBy(edges_[edge]); });
}

int PlanarOutline::CountCrossings(int most) const {
    int count = 0;
    for (int number = 0; number < std::ssize(edges_) && count < most; ++number) {
        const Probe probe(points_, edges_[number]);
        AnyEdgeNear(probe, topLevel_, 0, [&](int other) {
            // Taking only lower numbers counts each pair once. Returning true merely ends the walk
            // when the limit is reached.
            count += other < number && probe.IsCrossedBy(edges_[other]);
            return count == most;
        });
    }
    return count;
}

std::vector<int> PlanarOutline::CornersOnSide(int side, double share) const {
    const Probe probe(points_, edges_[side], share);
    std::vector<int> corners;
    AnyEdgeNear(probe, topLevel_, 0, [&](int edge) {
        // In closed loops each corner starts a side, so the starts suffice. A corner where several
        // edges start is listed as often; the sort puts its copies side by side.
        if (probe.PassesThrough(edges_[edge].from)) corners.push_back(edges_[edge].from);
        return false;
    });
    std::ranges::sort(corners, {}, [&](int corner) { return std::pair(probe.Progress(corner), corner); });
    return corners;
}

bool PlanarOutline::IsInsideLeftOf(CornerPair segment, int ignoredSide) const {
    const PlanePoint start = points_[segment.from];
    const PlanePoint along = points_[segment.to] - start;
    const PlanePoint middle{start.x + along.x / 2, start.y + along.y / 2};

    // The ray leaves the midpoint at a right angle, to the left. A corner on its line counts as lying behind it.
    bool inside = false;
    for (int side = 0; side < sideCount_; ++side) {
        const PlanePoint a = points_[edges_[side].from] - middle;
        const PlanePoint b = points_[edges_[side].to] - middle;
        const bool startsAhead = DotProduct(a, along) > 0;
        // The segment's own side must be left out: its ends lie on either side of the midpoint and
        // their cross product is 0, which would count as a crossing. For the side (0,0)-(2,0) of a
        // square, only the opposite side (2,2)-(0,2) then flips the result, to inside.
        if (side == ignoredSide || startsAhead == (DotProduct(b, along) > 0)) continue;
        if ((CrossProduct(a, b) > 0) == startsAhead) inside = !inside;
    }
    return inside;
}

}  // namespace tsrn
