/*
 * Runs a mode in which meshes are previewed at fewer vertices while the records keep their full
 * geometry. Entering it cleans the meshes, gives each reducible record a collapse order, and gives
 * its layer a vertex level in `levels_`. Drawing then asks for a reduced mesh, built on demand
 * from the record, its order and the level. Leaving it can write those reduced meshes into the
 * records; either way the orders and levels are dropped afterwards.
 */
#include "tools/reduction/polygon_reduction.h"

#include "core/changed_layers.h"
#include "core/model_change.h"
#include "core/state.h"
#include "processing/mesh_edges.h"
#include "processing/quad_counts.h"
#include "processing/vertex_normals.h"
#include "tools/reduction/edge_collapse.h"
#include "tools/reduction/reduced_mesh.h"

namespace tsrn {
namespace {

// The layer test comes first because callers go on to use the id of the layer without a check of
// their own.
bool IsReducible(const tag_DXF_DATA& record) {
    return record.layer() && record.layer()->output && record.IsMesh();
}

// Hidden layers are passed over, so quads may remain in the model; the view option therefore
// follows the recomputed flag instead of being switched off.
void DropQuadsAndNormalsOfShownLayers(TTsrnBase& state) {
    for (tag_LAYER_DATA& layer : state.model().layers) {
        if (!layer.output || layer.records().empty()) continue;
        for (tag_DXF_DATA& record : layer.records()) TakeQuadsApart(record);
        EraseLayerVertexNormals(layer);
    }
    state.UpdateHasQuadsFlag();
    state.CountLayerData();
    state.options.view.showQuads = state.model().hasQuads;
}

/// Shows how far the collapses of all meshes together have come.
class CollapseProgress {
public:
    // The total must not be zero, as it is a divisor. A total of 5000 gives a step of 500. A total
    // of 900 would give 90, which is below the smallest step, so the step becomes 900 and the
    // count is shown just once, at the end.
    CollapseProgress(TTsrnBase& state, std::int64_t total)
        : state_(state), total_(total), step_(total / kSteps < kSmallestStep ? total : total / kSteps) {
        Show(0, StatusMode::OncePerSecond);
    }

    void Advance() {
        // With a total of 5000, the 500th collapse shows 500 * 100 / 5000 + 1 = 11, and the last
        // would show 101 without the cap.
        if (++done_ % step_ == 0) Show(std::min(done_ * kWhole / total_ + 1, kWhole), StatusMode::OncePerSecond);
    }
    void Finish() { Show(kWhole, StatusMode::AtOnce); }

private:
    static constexpr std::int64_t kWhole = 100;
    static constexpr int kSteps = 10;
    static constexpr int kSmallestStep = 100;

    void Show(std::int64_t percent, StatusMode mode) {
        state_.ShowStatusText(fmt::format("Reducing Polygons: {:3} % complete", percent), mode);
    }

    TTsrnBase& state_;
    std::int64_t total_;
    std::int64_t step_;
    std::int64_t done_ = 0;
};

}  // namespace

void TPolygonReduction::StartReducePolygons() {
    if (!model().IsIdle() || !model().outlineDataList.empty()) return;
    const ScopedHourglass hourglass(state());
    BuildReducePolygons();
    state().RedrawView();
}

void TPolygonReduction::BuildReducePolygons() {
    std::int64_t vertexTotal = 0;
    for (tag_DXF_DATA& record : model().dxfDataList) {
        // The collapse order needs sound edges and faces. The test is repeated below because a
        // record may stop being a mesh once its bad faces are gone, and the total must count just
        // the vertices that will be collapsed.
        if (IsReducible(record)) RemoveBadEdgesAndFaces(record);
        if (IsReducible(record)) vertexTotal += record.vertexCount();
    }
    if (vertexTotal == 0) return;

    DropQuadsAndNormalsOfShownLayers(state());

    CollapseProgress progress(state(), vertexTotal);
    levels_.clear();
    for (tag_DXF_DATA& record : model().dxfDataList) {
        // This is done for hidden records too, so that an order from an earlier run cannot make
        // them look reduced.
        record.linked.reset();
        record.reduction.reset();
        if (!IsReducible(record)) continue;
        record.reduction =
            std::make_shared<tag_POLY_REDUCE>(EC_BuildCollapseOrder(record, [&] { progress.Advance(); }));
        Level& level = levels_[record.layer()->id()];
        // The sum is a start value at or above the size of each mesh. Meshes of 100 and 50
        // vertices give a level of 150, and as neither has more than that, both are drawn whole.
        level.vertices += record.vertexCount();
        level.faces += record.faceCount();
    }
    progress.Finish();
    model().tools.reducing = true;
    model().refreshFlag = Refresh::Everything;
    state().ClearStatusText();
}

/// A record whose vertices the host has added to or merged since the start no longer fits its order.
bool TPolygonReduction::IsReduced(const tag_DXF_DATA& record) const {
    if (!record.reduction || !record.layer()) return false;
    const auto level = levels_.find(record.layer()->id());
    // The comparison is strict: a mesh with exactly as many vertices as the level has nothing to
    // lose and is drawn as it is.
    return level != levels_.end() && level->second.vertices < record.vertexCount() &&
           std::ssize(record.reduction->permutation) == record.vertexCount();
}

std::optional<Geometry> TPolygonReduction::ReducedMesh(const tag_DXF_DATA& record) const {
    if (!model().tools.reducing || !IsReduced(record)) return std::nullopt;
    return BuildReducedMesh(record, *record.reduction, levels_.at(record.layer()->id()).vertices);
}

// The face count is refreshed just in OpenGL mode; otherwise the stored one is returned. At a
// level of 40, a mesh of 100 vertices adds its reduced faces and one of 30 adds them all.
TPolygonReduction::Level TPolygonReduction::LevelOf(const tag_LAYER_DATA& layer) {
    Level& level = levels_[layer.id()];
    if (!model().openGlMode) return level;
    level.faces = 0;
    for (const tag_DXF_DATA& record : layer.records()) {
        if (!record.reduction) continue;
        level.faces +=
            IsReduced(record) ? CountReducedFaces(record, *record.reduction, level.vertices) : record.faceCount();
    }
    return level;
}

void TPolygonReduction::SetLevel(tag_LAYER_DATA& layer, int vertices) {
    constexpr int kOneTriangle = 3;
    // A negative request means three vertices, while 0 is kept as 0. The layer's own vertex count
    // is the upper limit, so 500 becomes 300 on a layer of 300.
    levels_[layer.id()].vertices = std::min(vertices < 0 ? kOneTriangle : vertices, layer.counts.meshVertices);
    MarkLayerChanged(model(), layer);
    state().RedrawView();
}

void TPolygonReduction::ApplyReducePolygons() {
    const Task applying(Task::Escape::Ignored);
    const ModelChange change(model());
    for (tag_DXF_DATA& record : model().dxfDataList) {
        std::optional<Geometry> reduced = ReducedMesh(record);
        // A mesh that would lose its last face keeps its full geometry instead of becoming empty.
        if (!reduced || reduced->faces.empty()) continue;
        // A reduced mesh comes without edges, so they have to be built before it replaces the
        // record's geometry.
        BuildEdgesFromFaces(*reduced);
        record.geometry() = std::move(*reduced);
        state().CleanGeometryRecord(record);
    }
    state().CalculateExtents();
    state().CalculateCenter();
    state().CountLayerData();
    state().UpdateLayerBounds(model().dxfDataList);
}

void TPolygonReduction::StopReducePolygons(bool apply) {
    if (!model().tools.reducing) return;
    // Applying has to come first: it needs the orders, the levels and the `reducing` flag, all of
    // which are cleared below.
    if (apply) ApplyReducePolygons();
    for (tag_DXF_DATA& record : model().dxfDataList) record.reduction.reset();
    levels_.clear();
    model().tools.reducing = false;
    model().refreshFlag = Refresh::Everything;
    state().RedrawView();
}

}  // namespace tsrn
