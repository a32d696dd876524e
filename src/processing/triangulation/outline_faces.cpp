/*
 * Turns a file's outline loops into mesh records, at most one per layer for the surfaces and one
 * for their details. A first pass follows the loops in their given order, since the fate of a
 * detail and the search for reversed surfaces depend on the loops before, and sorts what stays by
 * layer. A second pass builds one mesh from each layer's group. In between only views into the
 * loops' corner list are kept, so that list must not grow or go before the last record is built.
 */
#include "processing/triangulation/outline_faces.h"

#include <algorithm>
#include <optional>
#include <unordered_map>

#include "core/state.h"
#include "processing/compaction.h"
#include "processing/mesh_edges.h"
#include "processing/quad_counts.h"
#include "processing/triangulation/polygon_intake.h"

namespace tsrn {
namespace {

constexpr double kRepeatedPointDistance = 1e-12;

using Loop = tag_LW_FACE_PARENT;

struct WantedLoop {
    std::span<const int> corners;
    bool hadBack = false;
};
using LoopsByLayer = std::unordered_map<const tag_LAYER_DATA*, LargeVector<WantedLoop>>;

/// Of consecutive corners at one place, the last stays. Returns those that are left.
std::span<int> DropRepeatedPoints(const tag_FVECTORS& points, std::span<int> corners) {
    // Running std::unique backwards keeps the last corner of a run and gathers the survivors at
    // the end of the span, in place. If 5 and 6 share a place in 4, 5, 6, 7, then 4, 6, 7 fill the
    // last three slots. The loop's first and last corners are not compared with each other.
    const auto samePlace = [&](int a, int b) {
        const Vec3 gap = points[a].position - points[b].position;
        return std::max({std::abs(gap.x), std::abs(gap.y), std::abs(gap.z)}) < kRepeatedPointDistance;
    };
    return {std::unique(corners.rbegin(), corners.rend(), samePlace).base(), corners.end()};
}

struct SortedLoops {
    LoopsByLayer surfaces;
    LoopsByLayer details;
};

/// The loops that are to be built; a surface that goes takes its details along. Nothing when a corner names no point.
std::optional<SortedLoops> SortLoops(const tag_FVECTORS& points, OutlineLoops& loops, bool dropsTwins) {
    SortedLoops sorted;
    bool surfaceStays = false;
    int lastColorWord = 0;
    std::span<const int> lastCorners;
    for (const Loop& loop : loops.all()) {
        std::span<int> corners = loops.CornersOf(loop);
        if (loop.role == LoopRole::Detail) {
            if (surfaceStays) sorted.details[loop.layer].push_back({corners});
            continue;
        }
        if (corners.size() >= 3) {
            // Must come before DropRepeatedPoints, which reads the points by these indices.
            if (!std::ranges::all_of(corners, [&](int corner) { return points.Contains(corner); })) return std::nullopt;
            corners = DropRepeatedPoints(points, corners);
        }
        // A loop that shrinks to one place takes its details along but leaves `lastCorners` alone,
        // so the surfaces before and after it can still be twins.
        surfaceStays = corners.size() >= 2;
        if (!surfaceStays) continue;

        // The match is exact from the start: after 4, 7, 9 the loop 9, 7, 4 is a twin, but 7, 4, 9
        // is not.
        const bool isTwin = dropsTwins && loop.colorWord == lastColorWord &&
                            std::equal(corners.rbegin(), corners.rend(), lastCorners.begin(), lastCorners.end());
        surfaceStays = !isTwin;
        LargeVector<WantedLoop>& surfaces = sorted.surfaces[loop.layer];
        if (surfaceStays) surfaces.push_back({corners});
        surfaces.back().hadBack |= isTwin;
        lastColorWord = loop.colorWord;
        // Emptied after a twin, so that of 4 7 9, 9 7 4 and another 4 7 9 the third stays.
        lastCorners = isTwin ? std::span<int>() : corners;
    }
    return sorted;
}

/// The faces of some loops, with just the points that they use. `used` is scratch.
Geometry BuildMesh(TTsrnBase& state, const tag_FVECTORS& points, std::span<const WantedLoop> loops, IndexSubset& used) {
    used.Clear();
    for (const WantedLoop& loop : loops) {
        for (const int corner : loop.corners) used.Add(corner);
    }
    used.Number();

    Geometry mesh;
    for (const int point : used.members()) mesh.AddVertex(points[point].position);
    PolygonIntake intake(state, mesh);
    std::vector<int> corners;
    for (const WantedLoop& loop : loops) {
        if (state.Failed()) break;
        corners.clear();
        // Detail corners come unchecked; one that the subset does not hold is passed on as -1.
        for (const int corner : loop.corners) corners.push_back(used.Contains(corner) ? used[corner] : -1);
        intake.AddPolygonToWorkArrays({.corners = corners, .hadBack = loop.hadBack});
    }
    DiscardLineEdges(mesh);
    RemoveUnusedVertices(mesh);
    CountQuadPairs(mesh);
    return mesh;
}

void BuildLayerRecords(TTsrnBase& state, const tag_FVECTORS& points, const LoopsByLayer& loops, int entityCode) {
    IndexSubset used(points.size());
    // The layer list, not the unordered map, sets the order of the records. Loops on a layer
    // outside the list are not built.
    for (tag_LAYER_DATA* layer : state.BuildLayersList()) {
        const auto found = loops.find(layer);
        if (found == loops.end()) continue;
        Geometry mesh = BuildMesh(state, points, found->second, used);
        state.CheckForUserAbort();
        if (state.Failed()) return;
        if (mesh.faces.empty()) continue;
        tag_DXF_DATA& record = state.AddGeometryRecord(layer);
        record.entityCode = entityCode;
        record.geometry() = std::move(mesh);
    }
}

}  // namespace

void BuildFacesFromOutlines(TTsrnBase& state, const tag_FVECTORS& points, OutlineLoops loops) {
    const std::optional<SortedLoops> sorted = SortLoops(points, loops, state.options.cleanup.removeDuplicateFaces);
    if (!sorted) return state.RaiseError();
    BuildLayerRecords(state, points, sorted->surfaces, 0);
    BuildLayerRecords(state, points, sorted->details, kDetailEntityCode);
}

}  // namespace tsrn
