/*
 * Reduces the loops of a polygon to sides that enclose an area. Each loop passes through a stack
 * of corners that drops repeats and hairpin turns, and is then trimmed where it closes. Once the
 * loops are in, corners that share a place are merged under one name, across loops too, and the
 * sides leaving each corner are counted to tell junctions.
 */
#include "processing/triangulation/polygon_loops.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "core/vector_maths.h"

namespace tsrn {
namespace {

constexpr double kCoincidentDistance = 1e-9;
/// The tangent of 0.001 degrees.
constexpr double kSpikeTangent = 1.745329e-5;
/// Corners are sorted along this direction, across which no outline of a real model runs. Its components add up to 1.
constexpr Vec3 kSweepDirection{0.2360679775, 0.3183098862, 0.4456221363};

bool Coincide(const Vec3& a, const Vec3& b) {
    return AreNear(a, b, kCoincidentDistance);
}

/// Whether the outline turns back on itself at `tip`.
bool IsSpike(const Vec3& before, const Vec3& tip, const Vec3& after) {
    // The tangent of the angle at the tip is |across| / along, compared in squares to avoid a root
    // and a division. An angle of 90 degrees or more is no spike.
    const double along = DotProduct(before - tip, after - tip);
    if (along <= 0) return false;
    const Vec3 across = CrossProduct(before - tip, after - tip);
    return DotProduct(across, across) < kSpikeTangent * kSpikeTangent * along * along;
}

}  // namespace

void PolygonLoops::Reset(std::span<const Vec3> points, std::span<const int> loopEnds) {
    sides_.clear();
    loopCount_ = 0;
    const auto count = static_cast<int>(points.size());
    int begin = 0;
    for (const int end : loopEnds) {
        // The last loop is added after this one, so an end equal to `count` is passed over: 7
        // points with ends {4, 7} give corners 0 to 3 and 4 to 6.
        if (end <= begin || end >= count) continue;
        AddLoop(points, std::exchange(begin, end), end);
    }
    AddLoop(points, begin, count);
    JoinCoincidentCorners(points);
}

void PolygonLoops::AddLoop(std::span<const Vec3> points, int begin, int end) {
    ring_.clear();
    const auto lastIsSpikeBefore = [&](int next) {
        return IsSpike(points[ring_[ring_.size() - 2]], points[ring_.back()], points[next]);
    };
    // Taking away one tip can bare another, hence the repeated popping. It comes before the test
    // for repeats, since a spike's two feet may coincide once its tip is gone.
    for (int corner = begin; corner < end; ++corner) {
        while (ring_.size() >= 2 && lastIsSpikeBefore(corner)) ring_.pop_back();
        if (ring_.empty() || !Coincide(points[ring_.back()], points[corner])) ring_.push_back(corner);
    }

    // Where the loop closes, either end may still have to go.
    std::size_t first = 0;
    // A loop that falls below three corners adds no sides and is not counted.
    while (ring_.size() - first >= 3) {
        if (Coincide(points[ring_.back()], points[ring_[first]]) || lastIsSpikeBefore(ring_[first])) {
            ring_.pop_back();
        } else if (IsSpike(points[ring_.back()], points[ring_[first]], points[ring_[first + 1]])) {
            ++first;
        } else {
            for (std::size_t k = first; k + 1 < ring_.size(); ++k) sides_.push_back({ring_[k], ring_[k + 1]});
            sides_.push_back({ring_.back(), ring_[first]});
            ++loopCount_;
            return;
        }
    }
}

void PolygonLoops::JoinCoincidentCorners(std::span<const Vec3> points) {
    sorted_.clear();
    for (const CornerPair side : sides_)
        sorted_.emplace_back(DotProduct(points[side.from], kSweepDirection), side.from);
    std::ranges::sort(sorted_);

    firstAtPlace_.resize(points.size());
    std::iota(firstAtPlace_.begin(), firstAtPlace_.end(), 0);
    touches_ = false;
    for (auto first = sorted_.begin(); first != sorted_.end(); ++first) {
        // A corner that was joined already is no name for others, so names do not form chains.
        if (firstAtPlace_[first->second] != first->second) continue;
        // The components of the sweep direction are positive and add up to 1, so coinciding
        // corners are as near along it as in their coordinates, and the scan can stop here.
        for (auto next = first + 1; next != sorted_.end() && next->first - first->first < kCoincidentDistance; ++next) {
            if (!Coincide(points[first->second], points[next->second])) continue;
            firstAtPlace_[next->second] = first->second;
            touches_ = true;
        }
    }

    for (CornerPair& side : sides_) side = {firstAtPlace_[side.from], firstAtPlace_[side.to]};
    // Must go before the count, or a side shrunk to a point would make its corner look like a
    // junction.
    std::erase_if(sides_, [](CornerPair side) { return side.from == side.to; });
    visits_.assign(points.size(), 0);
    for (const CornerPair side : sides_) ++visits_[side.from];
}

}  // namespace tsrn
