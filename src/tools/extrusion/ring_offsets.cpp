#include "tools/extrusion/ring_offsets.h"

#include <optional>

#include "core/vector_maths.h"
#include "processing/triangulation/planar_outline.h"
#include "tools/outlines/outline_chain.h"

namespace tsrn {
namespace {

/// A fold of more points than this is taken for a part of the shape.
constexpr int kMostFoldedPoints = 9;
/// So is one of a filled outline that is longer than this many offsets: walls drawn to its crossing would overhang.
constexpr double kLongestFold = 6;

Vec3 DirectionXy(const Vec3& from, const Vec3& to) {
    return NormalizeVector({to.x - from.x, to.y - from.y, 0});
}

Vec3 LeftNormal(const Vec3& from, const Vec3& to) {
    const Vec3 direction = DirectionXy(from, to);
    return {-direction.y, direction.x, 0};
}

/// Where two sides meet once each has moved by its normal. At the end of a line one normal is zero.
Vec3 Miter(const Vec3& before, const Vec3& after) {
    // The sides of a hairpin would meet almost infinitely far away.
    constexpr double kHairpin = 1e-6;
    const double agreement = 1 + DotProduct(before, after);
    return agreement < kHairpin ? before : (before + after) / agreement;
}

/// 1 when the offsets of an open line go to its left, -1 when to its right.
double OffsetSide(std::span<const Vec3> line) {
    for (std::size_t i = 2; i < line.size(); ++i) {
        const Vec3 back = DirectionXy(line[i - 1], line[i - 2]);
        const Vec3 ahead = DirectionXy(line[i - 1], line[i]);
        if (back != ahead) return CrossXy(back, ahead) >= 0 ? -1 : 1;
    }
    return 1;
}

/// Slides an end of the ring across the line until its side is parallel to the line's.
void StraightenEnd(std::span<const Vec3> line, std::span<Vec3> ring, std::size_t end, std::size_t neighbour) {
    const Vec3 normal = LeftNormal(line[end], line[neighbour]);
    ring[end] += normal * DotProduct(ring[neighbour] - ring[end], normal);
}

/// Where side a-b meets side c-d. Sides too short to have a direction meet nothing.
std::optional<Vec3> SegmentsIntersect(const Vec3& a, const Vec3& b, const Vec3& c, const Vec3& d) {
    constexpr double kParallelSine = 1e-12;
    const double cross = CrossXy(b - a, d - c);
    if (!(std::abs(cross) > kParallelSine * VectorLength(b - a) * VectorLength(d - c))) return std::nullopt;
    const double alongFirst = CrossXy(c - a, d - c) / cross;
    const double alongSecond = CrossXy(c - a, b - a) / cross;
    if (alongFirst < 0 || alongFirst > 1 || alongSecond < 0 || alongSecond > 1) return std::nullopt;
    return a + (b - a) * alongFirst;
}

/// A fold that reaches further than `longestFold` from its crossing stays.
void CollapseFolds(std::span<Vec3> ring, std::span<const int> loop, bool closed, double longestFold) {
    const auto count = static_cast<int>(loop.size());
    const auto at = [&](int place) -> Vec3& { return ring[loop[place % count]]; };
    for (int side = 0; side < count; ++side) {
        // Two sides that cross cut a closed loop in two, and the fold is the lesser piece.
        const int reach = std::min(kMostFoldedPoints, closed ? count / 2 : count - 2 - side);
        for (int other = side + 2; other <= side + reach; ++other) {
            if (at(side + 1) == at(other)) continue;
            const auto crossing = SegmentsIntersect(at(side), at(side + 1), at(other), at(other + 1));
            bool collapses = crossing.has_value();
            for (int place = side + 1; collapses && place <= other; ++place) {
                collapses = VectorLength(at(place) - *crossing) <= longestFold;
            }
            for (int place = side + 1; collapses && place <= other; ++place) at(place) = *crossing;
        }
    }
}

/// The ends of the sides that cross another.
std::vector<bool> FindCrossings(const CrossSection& section, std::span<const Vec3> ring) {
    std::vector<CornerPair> sides;
    for (const std::vector<int>& loop : section.loops) {
        for (std::size_t i = 0; i < loop.size(); ++i) sides.push_back({loop[i], loop[(i + 1) % loop.size()]});
    }
    PlanarOutline outline;
    outline.Reset(ring, sides);
    std::vector<bool> ends(ring.size());
    for (int side = 0; side < std::ssize(sides); ++side) {
        if (outline.SideIsCrossed(side, kOnSegmentShare)) ends[sides[side].from] = ends[sides[side].to] = true;
    }
    return ends;
}

/// Positive when the sides of a loop on the whole run as they did before the move, and 1 when they have not changed.
double Likeness(std::span<const int> loop, std::span<const Vec3> before, std::span<const Vec3> after) {
    double along = 0;
    double whole = 0;
    for (int from = loop.back(); const int to : loop) {
        const Vec3 side = before[to] - before[from];
        along += DotProduct(side, after[to] - after[from]);
        whole += DotProduct(side, side);
        from = to;
    }
    return along / whole;
}

/// The points that have moved too far: their sides cross others, a loop has passed through its own middle, or a part of
/// the ring is inside out so that no cap covers it. A loop may shrink to a ridge or a tip.
std::vector<bool> FindOvershoots(const CrossSection& section, std::span<const Vec3> ring) {
    constexpr double kNoise = 1e-9;
    std::vector<bool> tooFar = FindCrossings(section, ring);
    for (const std::vector<int>& loop : section.loops) {
        if (Likeness(loop, section.points, ring) >= -kNoise) continue;
        for (const int point : loop) tooFar[point] = true;
    }
    if (std::ranges::count(tooFar, true) > 0 || section.CapFits(ring) || section.CutCap(ring)) return tooFar;
    for (const std::array<int, 3>& triangle : section.cap) {
        if (AreaOfTriangle(ring, triangle) >= -kNoise * AreaOfTriangle(section.points, triangle)) continue;
        for (const int point : triangle) tooFar[point] = true;
    }
    return tooFar;
}

/// Shortens the offsets of the marked points. False when there is none to shorten.
bool HoldBack(std::span<double> offsets, const std::vector<bool>& marked, double fullOffset) {
    constexpr double kShareKept = 0.85;
    constexpr double kLeastShare = 0.01;
    bool changed = false;
    for (std::size_t point = 0; point < offsets.size(); ++point) {
        if (!marked[point] || offsets[point] == 0) continue;
        offsets[point] = offsets[point] / fullOffset < kLeastShare ? 0 : offsets[point] * kShareKept;
        changed = true;
    }
    return changed;
}

}  // namespace

RingOffsets::RingOffsets(const CrossSection& section) : section_(section), miters_(section.points.size()) {
    const bool closed = section.IsClosed();
    const double hand = closed ? 1 : OffsetSide(section.points);
    for (const std::vector<int>& loop : section.loops) {
        const std::size_t count = loop.size();
        const auto normalOf = [&](std::size_t side) {
            if (!closed && side == count - 1) return Vec3{};
            return LeftNormal(section.points[loop[side]], section.points[loop[(side + 1) % count]]) * hand;
        };
        for (std::size_t i = 0; i < count; ++i)
            miters_[loop[i]] = Miter(normalOf((i + count - 1) % count), normalOf(i));
    }
}

std::vector<Vec3> RingOffsets::Ring(double offset) const {
    constexpr int kMostHalvings = 4;
    if (offset == 0 || section_.loops.empty()) return section_.points;
    // An outline that crosses itself has no sound ring to fall back towards.
    if (section_.IsClosed() && std::ranges::count(FindCrossings(section_, section_.points), true) == 0) {
        for (int halvings = 0; halvings <= kMostHalvings; ++halvings) {
            if (auto ring = SoundRing(std::ldexp(offset, -halvings))) return std::move(*ring);
        }
    }
    return MovedBy(std::vector(miters_.size(), offset), offset);
}

/// Nothing when holding single points back does not untangle the ring.
std::optional<std::vector<Vec3>> RingOffsets::SoundRing(double offset) const {
    constexpr int kMostRepairs = 64;
    std::vector<double> offsets(miters_.size(), offset);
    for (int repair = 0; repair < kMostRepairs; ++repair) {
        std::vector<Vec3> ring = MovedBy(offsets, offset);
        const std::vector<bool> tooFar = FindOvershoots(section_, ring);
        if (std::ranges::count(tooFar, true) == 0) return ring;
        if (!HoldBack(offsets, tooFar, offset)) break;
    }
    return std::nullopt;
}

std::vector<Vec3> RingOffsets::MovedBy(std::span<const double> offsets, double fullOffset) const {
    std::vector<Vec3> ring = section_.points;
    for (std::size_t i = 0; i < ring.size(); ++i) ring[i] += miters_[i] * offsets[i];
    if (!section_.IsClosed()) {
        StraightenEnd(section_.points, ring, 0, 1);
        StraightenEnd(section_.points, ring, ring.size() - 1, ring.size() - 2);
    }
    const double longestFold = section_.IsClosed() ? kLongestFold * std::abs(fullOffset) : HUGE_VAL;
    for (const std::vector<int>& loop : section_.loops) CollapseFolds(ring, loop, section_.IsClosed(), longestFold);
    return ring;
}

}  // namespace tsrn
