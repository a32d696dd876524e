#include "processing/triangulation/outline_faces.h"

#include <algorithm>

#include "core/state.h"
#include "processing/layer_extraction.h"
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

/// `pool` holds the points; its edges and faces are used up.
void BuildLayerRecords(TTsrnBase& state, Geometry& pool, const std::vector<const Loop*>& loops, int entityCode) {
    pool.edges.Clear();
    pool.faces.Clear();
    PolygonIntake intake(state, pool);
    for (const Loop* loop : loops) intake.AddPolygonToWorkArrays({.corners = loop->corners, .faceLayer = loop->layer});
    state.CheckForUserAbort();
    if (state.Failed() || pool.faces.empty()) return;

    LayerExtractor extractor(pool);
    for (tag_LAYER_DATA* layer : state.BuildLayersList()) {
        Geometry mesh = extractor.ExtractLayerFaces(layer);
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
    Geometry pool;
    pool.vertices = std::move(points);
    BuildLayerRecords(state, pool, surfaces, 0);
    BuildLayerRecords(state, pool, details, kDetailEntityCode);
}

}  // namespace tsrn
