#include "tools/extrusion/ring_offsets.h"

#include <optional>

#include "core/vector_maths.h"
#include "processing/triangulation/plane_sweep.h"
#include "processing/triangulation/triangulator.h"
#include "tools/outlines/outline_chain.h"

namespace tsrn {
namespace {

/// A fold of more points than this is taken for a part of the shape.
constexpr int kMostFoldedPoints = 9;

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

void CollapseFolds(std::span<Vec3> ring, std::span<const int> loop, bool closed) {
    const auto count = static_cast<int>(loop.size());
    const auto at = [&](int place) -> Vec3& { return ring[loop[place % count]]; };
    for (int side = 0; side < count; ++side) {
        // Two sides that cross cut a closed loop in two, and the fold is the lesser piece.
        const int reach = std::min(kMostFoldedPoints, closed ? count / 2 : count - 2 - side);
        for (int other = side + 2; other <= side + reach; ++other) {
            if (at(side + 1) == at(other)) continue;
            const auto crossing = SegmentsIntersect(at(side), at(side + 1), at(other), at(other + 1));
            for (int place = side + 1; crossing && place <= other; ++place) at(place) = *crossing;
        }
    }
}

CrossSection::Triangles CutLoops(std::span<const Vec3> corners, std::span<const int> loopEnds) {
    if (corners.size() > kMostCornersWithoutSweep) return TriangulateBySweep(corners, loopEnds);
    Triangulator triangulator;
    triangulator.TriangulatePolygon(corners, loopEnds);
    CrossSection::Triangles triangles;
    for (const CutTriangle& triangle : triangulator.triangles()) triangles.push_back(triangle.corners);
    return triangles;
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
    std::vector<Vec3> ring = section_.points;
    if (offset == 0 || section_.loops.empty()) return ring;
    for (std::size_t i = 0; i < ring.size(); ++i) ring[i] += miters_[i] * offset;
    if (!section_.IsClosed()) {
        StraightenEnd(section_.points, ring, 0, 1);
        StraightenEnd(section_.points, ring, ring.size() - 1, ring.size() - 2);
    }
    for (const std::vector<int>& loop : section_.loops) CollapseFolds(ring, loop, section_.IsClosed());
    return ring;
}

CrossSection::Triangles RingOffsets::CapOf(std::span<const Vec3> ring) const {
    std::vector<int> points;
    std::vector<Vec3> corners;
    std::vector<int> loopEnds;
    double area = 0;
    for (const std::vector<int>& loop : section_.loops) {
        points.insert(points.end(), loop.begin(), loop.end());
        for (const int point : loop) corners.push_back(ring[point]);
        loopEnds.push_back(static_cast<int>(corners.size()));
        area += SignedArea(std::span(corners).last(loop.size()));
    }

    CrossSection::Triangles cap;
    double covered = 0;
    for (const auto& [a, b, c] : CutLoops(corners, loopEnds)) {
        cap.push_back({points[a], points[b], points[c]});
        covered += SignedArea(std::array{corners[a], corners[b], corners[c]});
    }
    constexpr double kAreaTolerance = 1e-9;
    return std::abs(covered - area) < kAreaTolerance * area ? cap : section_.cap;
}

}  // namespace tsrn
