/*
 * Writes a landscape's contours level by level. NextLevel moves the tracer on, and Trace then
 * hands each line to WriteContourLine, which turns it into a polyline with vertices and an end
 * mark. Without a landscape layer nothing is written.
 */
#include "formats/dxf/writing/contour_lines.h"

#include "core/state.h"
#include "formats/dxf/writing/contour_tracer.h"

namespace tsrn::dxf {
namespace {

/// One wild height would otherwise make a file without end.
constexpr int kMaxContourLevels = 100'000;

void WriteContourLine(const TTsrnBase& state, GroupWriter& groups, std::string_view layer, std::span<const Vec3> line) {
    const auto writePoint = [&](const Vec3& point) {
        for (int axis = 0; axis < 3; ++axis)
            groups.WriteGroupRealCompact(group::kX + axis * group::kAxisStep, point[axis]);
    };
    groups.Start("POLYLINE", layer);
    groups.WriteGroupInt(group::kEntitiesFollow, 1);
    // A flat polyline lies at the height of its own point; that of its vertices does not count.
    writePoint({0, 0, state.VertexToOutput(line.front()).z});
    for (const Vec3& point : line) {
        groups.Start("VERTEX", layer);
        writePoint(state.VertexToOutput(point));
    }
    groups.Start("SEQEND", layer);
}

}  // namespace

void WriteContourLines(TTsrnBase& state, GroupWriter& groups) {
    const tag_LAYER_DATA* layer = state.LandscapeLayer();
    if (!layer) return;
    // The negated test also catches a NaN. The tracer divides by the interval, so this must come
    // before it is built, and the new value stays in the state.
    if (!(state.contourInterval > 0)) state.contourInterval = 1;

    ContourTracer tracer(state.model().landscape, state.contourInterval);
    if (tracer.levelCount() > kMaxContourLevels) return state.RaiseError();
    while (const std::optional<int> level = tracer.NextLevel()) {
        state.ShowStatusText(fmt::format("Writing contour {} of {}", *level + 1, tracer.levelCount()),
                             StatusMode::OncePerSecond);
        state.CheckForUserAbort();
        // Leaves between two levels, so the lines of a level already begun are all written.
        if (state.Failed()) break;
        tracer.Trace([&](std::span<const Vec3> line) { WriteContourLine(state, groups, layer->exportName, line); });
    }
    state.TakeAbortAsEnd();
}

}  // namespace tsrn::dxf
