/*
 * Derives from an outline the loops that get walls and the triangles of its cap. For a filled
 * outline, the triangles are wound anticlockwise, sides that two of them share are paired, and a
 * walk along the unpaired sides gives the loops. The walk may add points and renumber corners of
 * the cap. CutCap triangulates the same loops again for moved points, and accepts the result if
 * its area agrees with theirs.
 */
#include "tools/extrusion/cross_section.h"

#include <numeric>

#include "core/geometry_measures.h"
#include "processing/triangulation/plane_sweep.h"
#include "processing/triangulation/triangulator.h"
#include "processing/vertex_set_index.h"
#include "tools/outlines/outline_chain.h"

namespace tsrn {
namespace {

// Side 3t + k of a cap leads from corner k of triangle t to the next corner.
constexpr int kNoTwin = -1;

// Stays within the triangle: side 5 is the last of triangle 1 and leads to 5 - 2 + 0 = 3.
int NextSide(int side) {
    return side - side % 3 + (side + 1) % 3;
}

int& StartOfSide(CrossSection::Triangles& cap, int side) {
    return cap[side / 3][side % 3];
}

CrossSection::Triangles AnticlockwiseTriangles(const Geometry& filled) {
    CrossSection::Triangles cap;
    double area = 0;
    for (const tag_CONNECT& face : filled.faces) {
        if (!filled.HasCorners(face)) continue;
        cap.push_back(face.c);
        area += SignedArea(CornerPositions(filled, face));
    }
    // The sum decides for all triangles together. Turning them one by one could make neighbours
    // run the same way along a shared side.
    if (area < 0) std::ranges::for_each(cap, std::ranges::reverse);
    return cap;
}

/// For each side, the one of a neighbouring triangle that runs against it.
std::vector<int> FindTwinSides(CrossSection::Triangles& cap, int pointCount) {
    const auto sideCount = static_cast<int>(3 * cap.size());
    std::vector<int> twins(sideCount, kNoTwin);
    std::vector<int> firstSides;
    VertexSetIndex<2> edges(pointCount, sideCount);
    for (int side = 0; side < sideCount; ++side) {
        const int from = StartOfSide(cap, side);
        const int to = StartOfSide(cap, NextSide(side));
        const auto [edge, isNew] = edges.Insert({std::min(from, to), std::max(from, to)});
        if (isNew) {
            // Indexed by edge number, so Insert must number new edges from 0 without gaps.
            firstSides.push_back(side);
        } else if (const int other = firstSides[edge]; twins[other] == kNoTwin && StartOfSide(cap, other) == to) {
            // A third side on the same edge, or one that runs the same way as the first, gets no
            // twin and so counts as boundary.
            twins[other] = side;
            twins[side] = other;
        }
    }
    return twins;
}

void TraceBoundary(CrossSection& section) {
    // Paired before any point is split, because the pairing compares point numbers.
    const std::vector<int> twins = FindTwinSides(section.cap, static_cast<int>(section.points.size()));
    std::vector<bool> walked(twins.size());
    std::vector<bool> onLoop(section.points.size());

    // Turns about the end of a boundary side to the next one, giving the triangles between them a point of their own.
    const auto advance = [&](int& side) {
        side = NextSide(side);
        int point = StartOfSide(section.cap, side);
        if (onLoop[point]) {
            // With 9 points, a second visit to point 4 adds point 9 at the same place, and the
            // triangles of this visit use 9 from then on.
            section.points.push_back(Vec3(section.points[point]));
            point = static_cast<int>(section.points.size()) - 1;
        } else {
            onLoop[point] = true;
        }
        // Crosses from triangle to triangle around the point until a side has no twin; that is the
        // next boundary side.
        for (; twins[side] != kNoTwin; side = NextSide(twins[side])) StartOfSide(section.cap, side) = point;
        StartOfSide(section.cap, side) = point;
        return point;
    };
    for (int first = 0; first < std::ssize(twins); ++first) {
        if (twins[first] != kNoTwin || walked[first]) continue;
        std::vector<int>& loop = section.loops.emplace_back();
        for (int side = first; !walked[side];) {
            walked[side] = true;
            loop.push_back(advance(side));
        }
        // The loop starts at its lowest point number, whichever side was found first: 5, 2, 7
        // becomes 2, 7, 5.
        std::ranges::rotate(loop, std::ranges::min_element(loop));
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

CrossSection::CrossSection(const Geometry& outline)
    : points(PositionsOf(outline)), cap(AnticlockwiseTriangles(outline)) {
    // Closed means that the cap has triangles, so an outline whose faces all lack valid corners is
    // treated as an open line.
    if (IsClosed()) {
        TraceBoundary(*this);
        // If no new cap can be cut, the old one is kept.
        if (!CapFits(points)) cap = CutCap(points).value_or(cap);
    } else if (points.size() > 1) {
        std::vector<int>& line = loops.emplace_back(points.size());
        std::iota(line.begin(), line.end(), 0);
    }
}

bool CrossSection::CapFits(std::span<const Vec3> ring) const {
    return std::ranges::all_of(cap, [&](const auto& triangle) { return AreaOfTriangle(ring, triangle) > 0; });
}

std::optional<CrossSection::Triangles> CrossSection::CutCap(std::span<const Vec3> ring) const {
    std::vector<int> pointAt;
    std::vector<Vec3> corners;
    std::vector<int> loopEnds;
    double area = 0;
    for (const std::vector<int>& loop : loops) {
        // Maps corners of the joined list back to points. Loops of 4 and 3 points give ends 4 and
        // 7, and corner 5 is the second point of the second loop.
        pointAt.insert(pointAt.end(), loop.begin(), loop.end());
        for (const int point : loop) corners.push_back(ring[point]);
        loopEnds.push_back(static_cast<int>(corners.size()));
        // Holes run clockwise and count as negative: a 10 by 10 square with a 2 by 2 hole gives
        // 96.
        area += SignedArea(std::span(corners).last(loop.size()));
    }

    Triangles cut;
    double covered = 0;
    for (const auto& [a, b, c] : CutLoops(corners, loopEnds)) {
        cut.push_back({pointAt[a], pointAt[b], pointAt[c]});
        covered += AreaOfTriangle(ring, cut.back());
    }
    constexpr double kAreaTolerance = 1e-9;
    // With an area of zero or less the comparison cannot hold, which rejects loops that are inside
    // out.
    return std::abs(covered - area) < kAreaTolerance * area ? std::optional(std::move(cut)) : std::nullopt;
}

double AreaOfTriangle(std::span<const Vec3> points, const std::array<int, 3>& corners) {
    return CrossXy(points[corners[1]] - points[corners[0]], points[corners[2]] - points[corners[0]]) / 2;
}

}  // namespace tsrn
