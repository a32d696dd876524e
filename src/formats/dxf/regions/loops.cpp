/*
 * Turns the edges of an outline into ordered loops and fills loops with faces. OrderOutlineLoops
 * supplies the point order on which the filling relies, and the box functions derive tolerances
 * from an outline's size.
 */
#include "formats/dxf/regions/loops.h"

#include <numeric>

#include "processing/triangulation/polygon_intake.h"

namespace tsrn::dxf {

Loop AllPointsOf(const Loops& loops) {
    Loop points;
    for (const Loop& loop : loops) points.insert(points.end(), loop.begin(), loop.end());
    return points;
}

double SizeOf(const Box& box) {
    const Vec3 size = box.Size();
    return std::max({size.x, size.y, size.z});
}

// A size of 0.5 gives 0.0005, and a size of 0 gives 0, so a caller that needs a positive tolerance
// must set its own floor.
double RegionToleranceOf(const Box& outline) {
    return kRegionTolerance * std::min(SizeOf(outline), 1.0);
}

bool NearlyContains(const Box& outer, const Box& inner) {
    constexpr double kMostMargin = 1;
    constexpr double kMarginShare = 0.05;
    // The margin comes from the largest side, so a box that is flat along one axis has room there
    // too. Size 10 allows 0.5, and size 20 or more allows 1.
    const double margin = std::min(kMostMargin, kMarginShare * SizeOf(outer));
    for (int axis = 0; axis < 3; ++axis) {
        if (outer.min[axis] - margin >= inner.min[axis] || outer.max[axis] + margin <= inner.max[axis]) return false;
    }
    return true;
}

Loops OrderOutlineLoops(const Geometry& outline) {
    // Each vertex's edges with the lowest last, where they are taken from.
    std::vector<std::vector<int>> edgesAt(outline.vertexCount());
    for (int edge = outline.edgeCount() - 1; edge >= 0; --edge) {
        edgesAt[outline.edges[edge].vertex0].push_back(edge);
        edgesAt[outline.edges[edge].vertex1].push_back(edge);
    }
    std::vector<bool> used(outline.edgeCount());
    Loops loops;
    // The lowest unused edge starts each loop, and since lists give out their lowest edge first,
    // the walk takes that very edge from its vertex0. Every edge is used once, and the start point
    // is not repeated at the end.
    for (int first = 0; first < outline.edgeCount(); ++first) {
        if (used[first]) continue;
        Loop& loop = loops.emplace_back();
        const int start = outline.edges[first].vertex0;
        int vertex = start;
        do {
            std::vector<int>& open = edgesAt[vertex];
            while (!open.empty() && used[open.back()]) open.pop_back();
            // A dead end rejects the whole outline, including loops already found.
            if (open.empty()) return {};
            used[open.back()] = true;
            loop.push_back(outline.vertices[vertex].position);
            const tag_EDGE& edge = outline.edges[open.back()];
            vertex = edge.vertex0 == vertex ? edge.vertex1 : edge.vertex0;
        } while (vertex != start);
        if (loop.size() < 3) return {};
    }
    return loops;
}

Geometry FillPlanarRegion(TTsrnBase& state, const Loops& loops, const Loops& flat) {
    Geometry mesh;
    std::vector<int> loopEnds;
    for (const Loop& loop : flat) {
        for (const Vec3& point : loop) mesh.AddVertex(point);
        // Ends are running totals: loops of 4 and 3 points give 4 and 7.
        loopEnds.push_back(mesh.vertexCount());
    }
    std::vector<int> corners(mesh.vertexCount());
    if (corners.size() > kMostFilledVertices) return {};
    std::iota(corners.begin(), corners.end(), 0);
    PolygonIntake(state, mesh)
        .AddPolygonToWorkArrays({.corners = corners, .loopEnds = loopEnds, .diagonalOrder = DiagonalOrder::SteepFirst});

    int vertex = 0;
    // The faces were cut on the flat points, and now the vertices get their real positions by
    // index. Both sets of loops must therefore match in number and order of points, and the
    // filling must keep the vertices in order.
    for (const Vec3& point : AllPointsOf(loops)) mesh.vertices[vertex++].position = point;
    return mesh;
}

}  // namespace tsrn::dxf
