#pragma once

#include <span>
#include <utility>
#include <vector>

#include "processing/triangulation/planar_outline.h"

namespace tsrn {

/// The sides of a polygon without what encloses no area: repeated corners, spikes and collapsed loops.
class PolygonLoops {
public:
    /// Starts over with another polygon. `loopEnds` is empty for a single loop.
    void Reset(std::span<const Vec3> points, std::span<const int> loopEnds);

    /// Loop after loop, in corner order. Corners that share a place are all named by the first of them.
    std::span<const CornerPair> sides() const { return sides_; }

    /// Whether the outline passes through this corner more than once.
    bool IsJunction(int position) const { return visits_[position] > 1; }

    /// Whether there is one loop, and it never touches itself.
    bool IsSimple() const { return loopCount_ == 1 && !touches_; }

private:
    void AddLoop(std::span<const Vec3> points, int begin, int end);
    void JoinCoincidentCorners(std::span<const Vec3> points);

    std::vector<CornerPair> sides_;
    std::vector<int> visits_;
    int loopCount_ = 0;
    bool touches_ = false;

    // Kept only for their memory.
    std::vector<int> ring_;
    std::vector<std::pair<double, int>> sorted_;
    std::vector<int> firstAtPlace_;
};

}  // namespace tsrn
