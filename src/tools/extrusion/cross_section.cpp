#include "tools/extrusion/cross_section.h"

#include <numeric>

#include "core/geometry_measures.h"
#include "processing/vertex_set_index.h"
#include "tools/outlines/outline_chain.h"

namespace tsrn {
namespace {

// Side 3t + k of a cap leads from corner k of triangle t to the next corner.
constexpr int kNoTwin = -1;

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
            firstSides.push_back(side);
        } else if (const int other = firstSides[edge]; twins[other] == kNoTwin && StartOfSide(cap, other) == to) {
            twins[other] = side;
            twins[side] = other;
        }
    }
    return twins;
}

void TraceBoundary(CrossSection& section) {
    const std::vector<int> twins = FindTwinSides(section.cap, static_cast<int>(section.points.size()));
    std::vector<bool> walked(twins.size());
    std::vector<bool> onLoop(section.points.size());

    // Turns about the end of a boundary side to the next one, giving the triangles between them a point of their own.
    const auto advance = [&](int& side) {
        side = NextSide(side);
        int point = StartOfSide(section.cap, side);
        if (onLoop[point]) {
            section.points.push_back(Vec3(section.points[point]));
            point = static_cast<int>(section.points.size()) - 1;
        } else {
            onLoop[point] = true;
        }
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
        std::ranges::rotate(loop, std::ranges::min_element(loop));
    }
}

}  // namespace

CrossSection::CrossSection(const Geometry& outline)
    : points(PositionsOf(outline)), cap(AnticlockwiseTriangles(outline)) {
    if (IsClosed()) {
        TraceBoundary(*this);
    } else if (points.size() > 1) {
        std::vector<int>& line = loops.emplace_back(points.size());
        std::iota(line.begin(), line.end(), 0);
    }
}

}  // namespace tsrn
