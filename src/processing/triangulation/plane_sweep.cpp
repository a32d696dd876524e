#include "processing/triangulation/plane_sweep.h"

#include <list>

#include "core/merge_sort.h"
#include "core/vector_maths.h"
#include "processing/triangulation/polygon_loops.h"

namespace tsrn {
namespace {

/// A line moves over the corners from left to right. The sides that it meets, bottom to top, bound the inside in pairs,
/// and behind it everything is cut that can be.
class PlaneSweep {
public:
    PlaneSweep(std::span<const Vec3> points, std::span<const CornerPair> sides)
        : points_(points), arrivals_(points.size()) {
        for (CornerPair side : sides) {
            if (PlaceOf(side.to) < PlaceOf(side.from)) std::swap(side.from, side.to);
            ahead_.push_back(side);
            ++arrivals_[side.to];
            corners_.insert(corners_.end(), {side.from, side.to});
        }
        std::ranges::sort(corners_, {}, [&](int corner) { return PlaceOf(corner); });
        corners_.erase(std::unique(corners_.begin(), corners_.end()), corners_.end());
        std::ranges::sort(ahead_, std::greater(), [&](CornerPair side) { return PlaceOf(side.from); });
    }

    std::vector<std::array<int, 3>> Run() && {
        for (const int corner : corners_) {
            const auto [low, high] = SidesThrough(corner);
            const std::vector<CornerPair> leaving = SidesLeaving(corner, low, high);
            MoveFronts(corner, low, high, static_cast<int>(leaving.size()));
            met_.insert(met_.erase(met_.begin() + low, met_.begin() + high), leaving.begin(), leaving.end());
        }
        return std::move(triangles_);
    }

private:
    /// The border of what is cut between a pair of sides, from the start of the lower to the start of the upper one.
    struct Front {
        explicit Front(int corner) : corners{corner}, newest(corners.begin()) {}

        std::list<int> corners;
        std::list<int>::iterator newest;
    };

    std::tuple<double, double, int> PlaceOf(int corner) const { return {points_[corner].x, points_[corner].y, corner}; }

    /// Positive when `corner` lies to the left of the way from `from` to `to`.
    double Turn(int from, int to, int corner) const {
        return corner == to ? 0 : CrossProduct(points_[to] - points_[from], points_[corner] - points_[from]).z;
    }

    int SidesBelow(int corner) const {
        int low = 0;
        for (auto high = static_cast<int>(met_.size()); low < high;) {
            const int middle = (low + high) / 2;
            if (Turn(met_[middle].from, met_[middle].to, corner) > 0) {
                low = middle + 1;
            } else {
                high = middle;
            }
        }
        return low;
    }

    /// The range of the sides that end at the corner or pass through it.
    std::pair<int, int> SidesThrough(int corner) {
        const auto endsHere = [&](CornerPair side) { return side.to == corner; };
        int low = SidesBelow(corner);
        int high = low;
        while (high < std::ssize(met_) && Turn(met_[high].from, met_[high].to, corner) == 0) ++high;
        if (std::count_if(met_.begin() + low, met_.begin() + high, endsHere) == arrivals_[corner]) return {low, high};

        // They have crossed other sides on their way, and change places with those.
        std::erase_if(met_, endsHere);
        low = SidesBelow(corner);
        met_.insert(met_.begin() + low, arrivals_[corner], {corner, corner});
        return {low, low + arrivals_[corner]};
    }

    /// Bottom to top.
    std::vector<CornerPair> SidesLeaving(int corner, int low, int high) {
        std::vector<CornerPair> leaving;
        for (int i = low; i < high; ++i) {
            if (met_[i].to != corner) leaving.push_back({corner, met_[i].to});
        }
        for (; !ahead_.empty() && ahead_.back().from == corner; ahead_.pop_back()) leaving.push_back(ahead_.back());
        MergeSort(leaving, [&](CornerPair a, CornerPair b) { return Turn(corner, a.to, b.to) > 0; });
        return leaving;
    }

    /// Front k lies between sides 2k and 2k + 1, so the inside is just below side `low` when that number is odd.
    void MoveFronts(int corner, int low, int high, int leavingCount) {
        const bool insideBelow = low % 2 != 0;
        const bool insideAbove = high % 2 != 0;
        std::unique_ptr<Front> lower = insideBelow ? std::move(fronts_[low / 2]) : nullptr;
        std::unique_ptr<Front> upper;
        if (insideAbove) upper = low == high ? SplitOffUpperPart(*lower) : std::move(fronts_[high / 2]);
        if (lower) ExtendAtTop(*lower, corner);
        if (upper) ExtendAtBottom(*upper, corner);
        for (int ending = (low + 1) / 2; ending < high / 2; ++ending) ExtendAtBottom(*fronts_[ending], corner);

        if (lower && leavingCount == 0) {
            upper->corners.pop_front();
            lower->corners.splice(lower->corners.end(), std::exchange(upper, nullptr)->corners);
        }
        auto place = fronts_.erase(fronts_.begin() + low / 2, fronts_.begin() + (high + 1) / 2);
        if (upper) place = fronts_.insert(place, std::move(upper));
        for (int starting = (low + 1) / 2; starting < (low + leavingCount) / 2; ++starting) {
            place = fronts_.insert(place, std::make_unique<Front>(corner));
        }
        if (lower) fronts_.insert(place, std::move(lower));
    }

    /// Both parts keep the newest corner, which any later corner between the two sides can see.
    static std::unique_ptr<Front> SplitOffUpperPart(Front& front) {
        auto upper = std::make_unique<Front>(*front.newest);
        upper->corners.splice(upper->corners.end(), front.corners, std::next(front.newest), front.corners.end());
        return upper;
    }

    bool TryTriangle(int a, int b, int c) {
        if (!(Turn(a, b, c) > 0)) return false;
        triangles_.push_back({a, b, c});
        return true;
    }

    void ExtendAtBottom(Front& front, int corner) {
        std::list<int>& chain = front.corners;
        while (chain.size() > 1 && TryTriangle(*std::next(chain.begin()), chain.front(), corner)) chain.pop_front();
        front.newest = chain.insert(chain.begin(), corner);
    }

    void ExtendAtTop(Front& front, int corner) {
        std::list<int>& chain = front.corners;
        while (chain.size() > 1 && TryTriangle(chain.back(), *std::next(chain.rbegin()), corner)) chain.pop_back();
        front.newest = chain.insert(chain.end(), corner);
    }

    std::span<const Vec3> points_;
    std::vector<int> arrivals_;  ///< For each corner, how many sides end there.
    std::vector<int> corners_;
    std::vector<CornerPair> ahead_;  ///< From right to left.
    std::vector<CornerPair> met_;
    std::vector<std::unique_ptr<Front>> fronts_;
    std::vector<std::array<int, 3>> triangles_;
};

}  // namespace

std::vector<std::array<int, 3>> TriangulateBySweep(std::span<const Vec3> points, std::span<const int> loopEnds) {
    if (!std::ranges::all_of(points, IsFinite)) return {};
    PolygonLoops loops;
    loops.Reset(points, loopEnds);
    return PlaneSweep(points, loops.sides()).Run();
}

}  // namespace tsrn
