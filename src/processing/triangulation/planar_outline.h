#pragma once

#include <array>
#include <optional>
#include <span>
#include <vector>

#include "core/vector.h"

namespace tsrn {

/// A point or direction in the plane of a polygon.
struct PlanePoint {
    double x = 0;
    double y = 0;

    friend PlanePoint operator-(PlanePoint a, PlanePoint b) { return {a.x - b.x, a.y - b.y}; }
    /// Positive when `b` points to the left of `a`.
    friend double CrossProduct(PlanePoint a, PlanePoint b) { return a.x * b.y - a.y * b.x; }
    friend double DotProduct(PlanePoint a, PlanePoint b) { return a.x * b.x + a.y * b.y; }
};

/// A side or diagonal, by the positions of its ends in the polygon's corner list.
struct CornerPair {
    int from = 0;
    int to = 0;
};

/// Lays `points` flat in their own plane, turned over where needed so that `sides` run anticlockwise.
void ProjectPolygonToPlane(std::span<const Vec3> points, std::span<const CornerPair> sides, std::span<PlanePoint> flat);

/// The corners of a quad, laid flat.
std::array<PlanePoint, 4> ProjectQuadToPlane(const std::array<Vec3, 4>& corners);

/// Two directions count as one when the sine of their angle is below this: files round their coordinates.
inline constexpr double kCollinearSine = 1e-5;

/// Whether `a` and `b` point the same way, the sine of their angle being at most `sine`.
bool SameDirection(PlanePoint a, PlanePoint b, double sine);

/// A corner lies exactly on a segment when it is closer to it than this share of the segment's length.
inline constexpr double kOnSegmentShare = 1e-11;

enum class QuadDiagonal { Corners02, Corners13 };

/// The diagonal that lies inside the quad, 0-2 where both do; nothing when both run along its sides.
std::optional<QuadDiagonal> ChooseQuadDiagonal(const std::array<Vec3, 4>& corners);

/// The loops of one polygon in its plane, with the tests that judge a segment between two of its corners.
class PlanarOutline {
public:
    /// Starts over with another polygon. Corners that share a place must have one position in `sides`.
    void Reset(std::span<const Vec3> points, std::span<const CornerPair> sides);

    PlanePoint point(int position) const { return points_[position]; }

    /// Makes `edge` an obstacle to later segments, as the sides are.
    void SetupPolygonEdge(CornerPair edge);

    /// Whether the segment crosses an edge, repeats one, or passes through another corner.
    bool SegmentCrossesPolygonEdges(CornerPair segment);

    /// Whether the segment's midpoint lies inside the sides, by the even-odd rule.
    bool SegmentMidpointInPolygon(CornerPair segment) const { return IsInsideLeftOf(segment, kNoSide); }

    /// Whether the polygon's inside lies to the left of side number `side`.
    bool SideHasInsideOnLeft(int side) const { return IsInsideLeftOf(edges_[side], side); }

    /// Whether an edge passes from one hand of a side to the other. One that ends within `share` of a length from the
    /// other only touches it.
    bool SideIsCrossed(int side, double share) const;

    /// How often the edges cross, or `most` when it is at least that often.
    int CountCrossings(int most) const;

    /// The corners between the ends of a side that are within `share` of its length from it, from its start on.
    std::vector<int> CornersOnSide(int side, double share) const;

private:
    static constexpr int kNoSide = -1;

    struct Box {
        PlanePoint low;
        PlanePoint high;
    };
    class Probe;

    bool IsInsideLeftOf(CornerPair segment, int ignoredSide) const;
    /// Whether `test` holds for the number of any edge near the probe, below a box of the tree.
    template <class Test>
    bool AnyEdgeNear(const Probe& probe, int level, int box, Test test) const;

    std::vector<PlanePoint> points_;
    std::vector<CornerPair> edges_;  ///< The sides come first.
    int sideCount_ = 0;
    /// A tree of boxes around runs of consecutive edges, which lie close together. Level 0 holds the leaves.
    std::vector<std::vector<Box>> levels_;
    int topLevel_ = 0;
    /// The edge that blocked the last segment, and most likely blocks the next.
    int lastObstacle_ = 0;
};

}  // namespace tsrn
