/*
 * Joins holes to their outer loop by bridges, so that one loop describes the whole shape.
 * `HoleBridger` copies all loops into linked rings of nodes, finds for a hole corner an outer
 * corner it can reach without crossing a side, and relinks the two rings there. A bridge is walked
 * once in each direction, so both its ends appear twice in the result. Each bridge becomes an
 * obstacle to later ones, and the passes over the holes go on until one joins nothing.
 */
#include "tools/outlines/hole_bridging.h"

#include <numeric>
#include <optional>

#include "core/geometry_measures.h"
#include "core/numbers.h"
#include "processing/triangulation/planar_outline.h"

namespace tsrn {
namespace {

/// With more corners than this in all, trying those of the outer loop in their order would take too long.
constexpr std::size_t kMostCornersTriedInOrder = 4000;

/// Numbered points in square cells, to be visited from a place outward.
class CornerGrid {
public:
    /// For about that many points within `box`.
    CornerGrid(const Box& box, std::size_t count)
        : origin_(box.min),
          side_(static_cast<int>(std::sqrt(count)) + 1),
          cellSize_(std::max(box.Size().x, box.Size().y) / side_),
          cells_(static_cast<std::size_t>(side_) * side_) {}

    // Points outside the box land in the nearest border cell, so they can still be found.
    void Add(const Vec3& point, int number) {
        cells_[CellAlong(point, 1) * side_ + CellAlong(point, 0)].push_back(number);
    }

    // Visits the cells in growing squares around the point and returns the first number accepted,
    // which is near but not necessarily the nearest. Radii below `side_` reach the whole grid from
    // any cell.
    template <class Test>
    std::optional<int> FindNear(const Vec3& point, Test accepts) const {
        const int column = CellAlong(point, 0);
        const int row = CellAlong(point, 1);
        for (int radius = 0; radius < side_; ++radius) {
            for (int y = std::max(row - radius, 0); y <= std::min(row + radius, side_ - 1); ++y) {
                // Only the rim of the square is new at each radius. At radius 2 its top and bottom
                // rows visit five cells, the rows between just the two outer ones. Radius 0 takes
                // the first case, so the step is not 0.
                const int step = std::abs(y - row) == radius ? 1 : 2 * radius;
                for (int x = column - radius; x <= column + radius; x += step) {
                    if (x < 0 || x >= side_) continue;
                    const std::vector<int>& cell = cells_[y * side_ + x];
                    if (const auto found = std::ranges::find_if(cell, accepts); found != cell.end()) return *found;
                }
            }
        }
        return std::nullopt;
    }

private:
    int CellAlong(const Vec3& point, int axis) const {
        return std::clamp(FloorToInt((point[axis] - origin_[axis]) / cellSize_), 0, side_ - 1);
    }

    Vec3 origin_;
    int side_;
    double cellSize_;
    std::vector<std::vector<int>> cells_;
};

/// The loops as linked rings, so that a join moves no corner. All have the inside on the same hand as the outer one.
class HoleBridger {
public:
    // A hole that turns the same way as the outer loop is linked in reverse. Coincident points
    // have to be shared before the sides are collected, as a side whose ends became one point is
    // left out.
    HoleBridger(const OutlineLoop& outer, std::span<OutlineLoop* const> holes) : turn_(SignedArea(outer) < 0 ? -1 : 1) {
        AddRing(outer, false);
        for (const OutlineLoop* hole : holes) holeStarts_.push_back(AddRing(*hole, SignedArea(*hole) * turn_ > 0));
        ShareCoincidentPoints();

        std::vector<CornerPair> sides;
        for (const Node& node : nodes_) {
            if (node.point != nodes_[node.next].point) sides.push_back({node.point, nodes_[node.next].point});
        }
        obstacles_.Reset(points_, sides);

        if (points_.size() <= kMostCornersTriedInOrder) return;
        grid_.emplace(BoxAround(outer), points_.size());
        AddToGrid(head_);
    }

    // Tries each corner of the hole in turn. The hole must not have been joined yet, or the walk
    // would run round the whole merged ring.
    bool MergeHoleIntoOutline(int hole) {
        int start = holeStarts_[hole];
        do {
            if (const std::optional<int> end = FindBridgeEnd(start)) {
                Join(start, *end);
                return true;
            }
            start = nodes_[start].next;
        } while (start != holeStarts_[hole]);
        return false;
    }

    // Two loops of 4 corners joined by one bridge give 10 points, because the bridge adds a second
    // node at each end.
    OutlineLoop Merged() const {
        OutlineLoop loop;
        int node = head_;
        do {
            loop.push_back(PositionOf(node));
            node = nodes_[node].next;
        } while (node != head_);
        return loop;
    }

private:
    struct Node {
        int point;
        int previous;
        int next;
    };

    const Vec3& PositionOf(int node) const { return points_[nodes_[node].point]; }

    int AddRing(const OutlineLoop& loop, bool reversed) {
        const auto first = static_cast<int>(nodes_.size());
        const auto count = static_cast<int>(loop.size());
        points_.insert(points_.end(), loop.begin(), loop.end());
        for (int i = 0; i < count; ++i) {
            // Nodes and points are numbered alike here, which holds only because all rings are
            // added before a join adds nodes. With 4 corners from number 8 on, node 8 gets 11 as
            // its previous and 9 as its next.
            Node& node = nodes_.emplace_back(Node{first + i, first + (i + count - 1) % count, first + (i + 1) % count});
            if (reversed) std::swap(node.previous, node.next);
        }
        return first;
    }

    void ShareCoincidentPoints() {
        std::vector<int> order(points_.size());
        std::iota(order.begin(), order.end(), 0);
        const auto place = [&](int point) { return std::pair(points_[point].x, points_[point].y); };
        std::ranges::sort(order, {}, place);
        for (std::size_t k = 1; k < order.size(); ++k) {
            // Sorting puts equal places side by side, and each takes the number its forerunner
            // already has, so a whole run ends up with one. Only x and y count, and they must
            // match exactly.
            if (place(order[k]) == place(order[k - 1])) nodes_[order[k]].point = nodes_[order[k - 1]].point;
        }
    }

    /// Whether the way from `node` to `target` starts between the node's two sides.
    bool LeavesInward(int node, int target) const {
        const Vec3& here = PositionOf(node);
        const Vec3 ahead = PositionOf(nodes_[node].next) - here;
        const Vec3 behind = PositionOf(nodes_[node].previous) - here;
        const Vec3 way = PositionOf(target) - here;
        const bool afterAhead = CrossXy(ahead, way) * turn_ > 0;
        const bool beforeBehind = CrossXy(way, behind) * turn_ > 0;
        // At a convex corner the way must pass both tests, at a reflex or straight one either will
        // do. With `turn_` 1, `ahead` (1, 0) and `behind` (0, 1), the way (1, 1) gives two
        // positive products and leaves inward. A target at the same place gives zeros and is
        // refused.
        return CrossXy(ahead, behind) * turn_ > 0 ? afterAhead && beforeBehind : afterAhead || beforeBehind;
    }

    bool IsFree(int start, int end) {
        // After a join several nodes can share one place, and the angle test picks the one whose
        // corner really opens towards the other end.
        return LeavesInward(start, end) && LeavesInward(end, start) &&
               !obstacles_.SegmentCrossesPolygonEdges({nodes_[start].point, nodes_[end].point});
    }

    std::optional<int> FindBridgeEnd(int start) {
        if (grid_) return grid_->FindNear(PositionOf(start), [&](int end) { return IsFree(start, end); });
        int end = head_;
        do {
            if (IsFree(start, end)) return end;
            end = nodes_[end].next;
        } while (end != head_);
        return std::nullopt;
    }

    void AddToGrid(int ring) {
        int node = ring;
        do {
            grid_->Add(PositionOf(node), node);
            node = nodes_[node].next;
        } while (node != ring);
    }

    void Join(int start, int end) {
        // Has to happen while the hole is still a ring of its own. Once linked, the walk would add
        // the outer nodes a second time.
        if (grid_) AddToGrid(start);
        obstacles_.SetupPolygonEdge({nodes_[start].point, nodes_[end].point});
        const int startAgain = DetachWayIn(start);
        const int endAgain = DetachWayIn(end);
        // With P before `end` and Q before `start`, the ring now runs P, `endAgain`, `start`,
        // round the hole to Q, `startAgain`, `end` and on. This holds for a hole of one point too.
        Link(startAgain, end);
        Link(endAgain, start);
        head_ = start;
    }

    /// Has the ring arrive at a new copy of `node` instead, which is returned.
    int DetachWayIn(int node) {
        const auto copy = static_cast<int>(nodes_.size());
        nodes_.push_back(nodes_[node]);
        Link(nodes_[node].previous, copy);
        if (grid_) grid_->Add(PositionOf(copy), copy);
        return copy;
    }

    void Link(int from, int to) {
        nodes_[from].next = to;
        nodes_[to].previous = from;
    }

    double turn_;  ///< 1 when the outer loop runs anticlockwise, -1 otherwise.
    // Fixed once the constructor is done, since joins add nodes but no points.
    std::vector<Vec3> points_;
    std::vector<Node> nodes_;
    std::vector<int> holeStarts_;
    int head_ = 0;
    PlanarOutline obstacles_;
    std::optional<CornerGrid> grid_;  ///< The nodes of the outer ring, when there are many.
};

}  // namespace

void MergeHolesIntoOutline(OutlineLoop& outer, std::span<OutlineLoop* const> holes) {
    if (holes.empty()) return;
    HoleBridger bridger(outer, holes);
    // A hole that others hide from the outer loop may see one of those once it is joined.
    for (bool joinedAny = true; std::exchange(joinedAny, false);) {
        for (int hole = 0; hole < std::ssize(holes); ++hole) {
            // An empty hole has no nodes, so its start number must not be followed. Clearing a
            // hole once it is joined also keeps later passes from joining it again.
            if (holes[hole]->empty() || !bridger.MergeHoleIntoOutline(hole)) continue;
            holes[hole]->clear();
            joinedAny = true;
        }
    }
    // Holes that found no bridge are not part of the result and keep their corners, which tells
    // the caller about them.
    outer = bridger.Merged();
}

}  // namespace tsrn
