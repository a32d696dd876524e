#include "processing/triangulation/outline_faces.h"

#include <algorithm>
#include <unordered_map>

#include "core/state.h"
#include "processing/compaction.h"
#include "processing/mesh_edges.h"
#include "processing/quad_counts.h"
#include "processing/triangulation/polygon_intake.h"

namespace tsrn {
namespace {

constexpr double kRepeatedPointDistance = 1e-12;

using Loop = tag_LW_PARENT_DETAIL;

/// Of consecutive corners at one place, the last stays.
void DropRepeatedPoints(const tag_FVECTORS& points, std::vector<int>& corners) {
    const auto samePlace = [&](int a, int b) {
        const Vec3 gap = points[a].position - points[b].position;
        return std::max({std::abs(gap.x), std::abs(gap.y), std::abs(gap.z)}) < kRepeatedPointDistance;
    };
    corners.erase(corners.begin(), std::unique(corners.rbegin(), corners.rend(), samePlace).base());
}

bool IsReversedTwin(const Loop& first, const Loop& second) {
    return first.colorWord == second.colorWord &&
           std::equal(first.corners.begin(), first.corners.end(), second.corners.rbegin(), second.corners.rend());
}

/// The faces of some loops, with just the points that they use. `used` is scratch.
Geometry BuildMesh(TTsrnBase& state, const tag_FVECTORS& points, const std::vector<const Loop*>& loops,
                   IndexSubset& used) {
    used.Clear();
    for (const Loop* loop : loops) {
        for (const int corner : loop->corners) used.Add(corner);
    }
    used.Number();

    Geometry mesh;
    for (const int point : used.members()) mesh.AddVertex(points[point].position);
    PolygonIntake intake(state, mesh);
    std::vector<int> corners;
    for (const Loop* loop : loops) {
        corners.clear();
        for (const int corner : loop->corners) corners.push_back(used.Contains(corner) ? used[corner] : -1);
        intake.AddPolygonToWorkArrays({.corners = corners});
    }
    DiscardLineEdges(mesh);
    RemoveUnusedVertices(mesh);
    CountQuadPairs(mesh);
    return mesh;
}

void BuildLayerRecords(TTsrnBase& state, const tag_FVECTORS& points, const std::vector<const Loop*>& loops,
                       int entityCode) {
    std::unordered_map<const tag_LAYER_DATA*, std::vector<const Loop*>> byLayer;
    for (const Loop* loop : loops) byLayer[loop->layer].push_back(loop);

    IndexSubset used(points.size());
    for (tag_LAYER_DATA* layer : state.BuildLayersList()) {
        Geometry mesh = BuildMesh(state, points, byLayer[layer], used);
        state.CheckForUserAbort();
        if (state.Failed()) return;
        if (mesh.faces.empty()) continue;
        tag_DXF_DATA& record = state.AddGeometryRecord(layer);
        record.entityCode = entityCode;
        record.geometry() = std::move(mesh);
    }
}

}  // namespace

void BuildFacesFromOutlines(TTsrnBase& state, tag_FVECTORS points, std::vector<tag_LW_FACE_PARENT> loops) {
    for (tag_LW_FACE_PARENT& loop : loops) {
        if (loop.corners.size() < 3) continue;
        if (!std::ranges::all_of(loop.corners, [&](int corner) { return points.Contains(corner); })) {
            state.RaiseError();
            return;
        }
        DropRepeatedPoints(points, loop.corners);
    }
    std::erase_if(loops, [](const Loop& loop) { return loop.corners.size() < 2; });

    std::vector<const Loop*> surfaces;
    std::vector<const Loop*> details;
    for (std::size_t index = 0; index < loops.size(); ++index) {
        const tag_LW_FACE_PARENT& loop = loops[index];
        surfaces.push_back(&loop);
        for (const Loop& detail : loop.details) details.push_back(&detail);
        const bool hasNext = index + 1 < loops.size();
        if (state.options.cleanup.removeDuplicateFaces && hasNext && IsReversedTwin(loop, loops[index + 1])) ++index;
    }
    BuildLayerRecords(state, points, surfaces, 0);
    BuildLayerRecords(state, points, details, kDetailEntityCode);
}

}  // namespace tsrn
