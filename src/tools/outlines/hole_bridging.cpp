#include "tools/outlines/hole_bridging.h"

#include <numeric>

#include "processing/triangulation/planar_outline.h"

namespace tsrn {
namespace {

/// The loops as linked rings, so that a join moves no corner. All have the inside on the same hand as the outer one.
class HoleBridger {
public:
    HoleBridger(const OutlineLoop& outer, std::span<OutlineLoop* const> holes) : turn_(SignedArea(outer) < 0 ? -1 : 1) {
        AddRing(outer, false);
        for (const OutlineLoop* hole : holes) holeStarts_.push_back(AddRing(*hole, SignedArea(*hole) * turn_ > 0));
        ShareCoincidentPoints();

        std::vector<CornerPair> sides;
        for (const Node& node : nodes_) {
            if (node.point != nodes_[node.next].point) sides.push_back({node.point, nodes_[node.next].point});
        }
        obstacles_.Reset(points_, sides);
    }

    bool MergeHoleIntoOutline(int hole) {
        int start = holeStarts_[hole];
        do {
            int end = head_;
            do {
                if (IsFree(start, end)) return Join(start, end), true;
                end = nodes_[end].next;
            } while (end != head_);
            start = nodes_[start].next;
        } while (start != holeStarts_[hole]);
        return false;
    }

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
        return CrossXy(ahead, behind) * turn_ > 0 ? afterAhead && beforeBehind : afterAhead || beforeBehind;
    }

    bool IsFree(int start, int end) {
        return LeavesInward(start, end) && LeavesInward(end, start) &&
               !obstacles_.SegmentCrossesPolygonEdges({nodes_[start].point, nodes_[end].point});
    }

    void Join(int start, int end) {
        obstacles_.SetupPolygonEdge({nodes_[start].point, nodes_[end].point});
        const int startAgain = DetachWayIn(start);
        const int endAgain = DetachWayIn(end);
        Link(startAgain, end);
        Link(endAgain, start);
        head_ = start;
    }

    /// Has the ring arrive at a new copy of `node` instead, which is returned.
    int DetachWayIn(int node) {
        const auto copy = static_cast<int>(nodes_.size());
        nodes_.push_back(nodes_[node]);
        Link(nodes_[node].previous, copy);
        return copy;
    }

    void Link(int from, int to) {
        nodes_[from].next = to;
        nodes_[to].previous = from;
    }

    double turn_;  ///< 1 when the outer loop runs anticlockwise, -1 otherwise.
    std::vector<Vec3> points_;
    std::vector<Node> nodes_;
    std::vector<int> holeStarts_;
    int head_ = 0;
    PlanarOutline obstacles_;
};

}  // namespace

void MergeHolesIntoOutline(OutlineLoop& outer, std::span<OutlineLoop* const> holes) {
    if (holes.empty()) return;
    HoleBridger bridger(outer, holes);
    // A hole that others hide from the outer loop may see one of those once it is joined.
    for (bool joinedAny = true; std::exchange(joinedAny, false);) {
        for (int hole = 0; hole < std::ssize(holes); ++hole) {
            if (holes[hole]->empty() || !bridger.MergeHoleIntoOutline(hole)) continue;
            holes[hole]->clear();
            joinedAny = true;
        }
    }
    outer = bridger.Merged();
}

}  // namespace tsrn
