/*
 * Finds the vertices under a click or in a dragged rectangle and changes the selection
 * accordingly. PixelsOf turns the mouse input into a rectangle of pixels, and HitTest projects
 * points into the active view and returns a depth for those that fall inside. PickAtMouse then
 * either selects the nearest hit afresh or changes the marks of the present selection, depending
 * on the pick mode. Picking the second end of an edge and snapping use the same test with a
 * narrower reach.
 */
#include "tools/editing/vertex_picking.h"

#include "core/hooks.h"
#include "core/state.h"
#include "tools/editing/vertex_moves.h"
#include "view_gl/gl_projection.h"

namespace tsrn {
namespace {

constexpr int kWideReach = 4;
constexpr int kNarrowReach = 2;

/// The pixels that lie less than `reach` from a click, or less than the narrow reach from a dragged rectangle.
PixelRect PixelsOf(const PickArea& area, int reach) {
    const PixelPoint start = area.dragStart.value_or(area.pixel);
    const auto span = [&](int a, int b) {
        // The right and bottom bounds are exclusive: a click at 100 with a reach of 4 gives 97 to
        // 104, so pixels 97 to 103. A rectangle without extent in one direction gets the double
        // margin there, or it would be hard to hit anything with it.
        const int margin = !area.dragStart ? reach : a == b ? 2 * kNarrowReach : kNarrowReach;
        return std::pair(std::min(a, b) - margin + 1, std::max(a, b) + margin);
    };
    const auto [left, right] = span(start.x, area.pixel.x);
    const auto [top, bottom] = span(start.y, area.pixel.y);
    return {left, top, right, bottom};
}

/// Says which points the active view shows within some pixels.
class HitTest {
public:
    // Whether `glView_` is set decides which projection Depth uses, so depths from one HitTest can
    // be compared with each other.
    HitTest(const TTsrnBase& state, PixelRect pixels) : pixels_(pixels), softView_(state.BuildViewMatrices()) {
        if (state.model().openGlMode) glView_ = state.OpenGlProjection();
    }

    /// Passes over what does not lie about as far away as this point of the OpenGL view.
    void KeepToSurface(const Vec3& point) {
        // Needs the OpenGL view, since `glView_` is used unchecked.
        constexpr double kShare = 0.1;
        const Frustum& frustum = glView_->frustum;
        surfaceDistance_ = glView_->GetEyeCoordinates(point).y;
        // The slack is a tenth of the view's width in a parallel view, or of the distance in
        // perspective: for a surface at 50, points from 45 to 55 count.
        slack_ = kShare * (frustum.parallel ? 2 * frustum.halfWidth : surfaceDistance_);
    }

    /// Empty for a miss.
    std::optional<double> Depth(const Vec3& position) const {
        if (!glView_) {
            const tag_PROJECTED_POINT point = softView_.ProjectVertex(position);
            return point.depth() > 0 && pixels_.Contains({point.sx, point.sy}) ? std::optional(point.depth())
                                                                               : std::nullopt;
        }
        const std::optional<WindowPoint> point = glView_->Project(position);
        // Written as a negated range so that a depth that is not a number is a miss too.
        if (!point || !(point->depth > 0 && point->depth <= 1) || !pixels_.Contains(glView_->PixelAt(*point)))
            return {};
        if (std::abs(glView_->GetEyeCoordinates(position).y - surfaceDistance_) > slack_) return {};
        return point->depth;
    }

    /// The first vertex that is hit, other than `skipped`.
    std::optional<int> FirstIn(const Geometry& geometry, int skipped = -1) const {
        for (int i = 0; i < geometry.vertexCount(); ++i) {
            if (i != skipped && Depth(geometry.vertices[i].position)) return i;
        }
        return std::nullopt;
    }

private:
    PixelRect pixels_;
    Projection softView_;
    std::optional<GlProjection> glView_;
    double surfaceDistance_ = 0;
    // Infinite until KeepToSurface is called, so that without it no point is rejected for its
    // distance.
    double slack_ = HUGE_VAL;
};

bool PickNearest(Editor& editor, const HitTest& test) {
    tag_DXF_DATA* nearestRecord = nullptr;
    int nearestVertex = 0;
    double nearestDepth = HUGE_VAL;
    for (tag_DXF_DATA& record : *editor.model.displayDataList) {
        if (record.layer() != editor.tools.editLayer) continue;
        for (int i = 0; i < record.vertexCount(); ++i) {
            // A miss counts as infinitely far and can never be less than the nearest depth. Of
            // equal depths the first found stays.
            const double depth = test.Depth(record.vertices[i].position).value_or(HUGE_VAL);
            if (depth < nearestDepth)
                std::tie(nearestRecord, nearestVertex, nearestDepth) = std::tuple(&record, i, depth);
        }
    }
    if (nearestRecord) editor.SelectRecordVertices(*nearestRecord, nearestVertex);
    return nearestRecord != nullptr;
}

/// For each vertex, whether an edge joins it to a selected one. All points of a cloud count as joined.
std::vector<bool> NeighboursOfSelection(const EditSelection& selection) {
    const Geometry& record = selection.record;
    std::vector<bool> joined(record.vertexCount(), record.edges.empty());
    for (const tag_EDGE& edge : record.edges) {
        // Edges that name a vertex outside the record are skipped, because both lists are indexed
        // by vertex number.
        if (!record.vertices.Contains(edge.vertex0) || !record.vertices.Contains(edge.vertex1)) continue;
        if (selection.marked[edge.vertex0]) joined[edge.vertex1] = true;
        if (selection.marked[edge.vertex1]) joined[edge.vertex0] = true;
    }
    return joined;
}

bool PickMore(EditSelection& selection, PickMode mode, const HitTest& test, bool onlyFirst) {
    // Worked out once, before any mark changes. In a chain 0-1-2-3 with 0 selected, a rectangle
    // over all of it adds vertex 1 but not 2, unless the mode is Anywhere.
    const std::vector<bool> joined = NeighboursOfSelection(selection);
    bool anyHit = false;
    for (int i = 0; i < selection.record.vertexCount() && !(anyHit && onlyFirst); ++i) {
        // The picked vertex is passed over, so Erase cannot unmark it.
        if (i == selection.pickedIndex || !test.Depth(selection.record.vertices[i].position)) continue;
        // A hit counts even if its mark stays as it was, so a click stops at the first vertex hit.
        anyHit = true;
        selection.marked[i] =
            mode != PickMode::Erase && (selection.marked[i] || mode == PickMode::Anywhere || joined[i]);
        if (mode == PickMode::SwitchFirst && selection.marked[i]) selection.pickedIndex = i;
    }
    return anyHit;
}

bool PicksVertices(PickAction action) {
    return action == PickAction::PickVertex || action == PickAction::DragVertex;
}

}  // namespace

void PickAtMouse(Editor& editor, const PickArea& area) {
    ToolState& tools = editor.tools;
    if (!editor.IsNothingOpen() || !tools.editLayer || !tools.editLayer->output) return;
    if (tools.pickMode == PickMode::ClearAll && editor.pick()) {
        ClearVertexSelection(editor);
        editor.SetPickAction(tools.pickAction);
        hooks::OnSelectModeChanged();
    }

    HitTest test(editor.state, PixelsOf(area, kWideReach));
    // A click in the OpenGL view must meet a surface. If that belongs to the edited layer,
    // vertices well in front of it or behind it are left out. A rectangle has no single surface to
    // compare with and takes vertices at any distance.
    if (editor.model.openGlMode && !area.dragStart) {
        const std::optional<LayerPick> surface = editor.state.PickLayer(area.pixel);
        if (!surface) return;
        if (surface->layer == tools.editLayer) test.KeepToSurface(surface->point);
    }

    if (!editor.model.openGlMode) hooks::OnViewHitTest();
    const ScopedHourglass hourglass(editor.state);
    // Mode First needs no earlier selection. The other modes change an existing one, and do
    // nothing while edges are being picked.
    const bool changed = tools.pickMode == PickMode::First
                             ? PickNearest(editor, test)
                             : PicksVertices(tools.pickAction) && editor.pick() &&
                                   PickMore(*editor.pick(), tools.pickMode, test, !area.dragStart);
    if (changed) editor.ShowChange();
    hooks::OnSelectionChanged();
}

void PickEdgeSecondVertex(Editor& editor, const PickArea& area) {
    EditSelection* pick = editor.pick(PickAction::PickEdge);
    if (!pick) return;
    // The first vertex is skipped, as it may lie within reach of the second click and would be
    // found again.
    const std::optional<int> second =
        HitTest(editor.state, PixelsOf(area, kNarrowReach)).FirstIn(pick->record, pick->pickedIndex);
    if (!second) return;
    for (int i = 0; i < pick->record.edgeCount(); ++i) {
        const tag_EDGE& edge = pick->record.edges[i];
        // Compares the ends in either order: an edge from 7 to 3 matches a pick of 3 and then 7.
        if (std::minmax(edge.vertex0, edge.vertex1) != std::minmax(pick->pickedIndex, *second)) continue;
        pick->selectKind = EditSelection::Kind::Edge;
        pick->secondIndex = *second;
        pick->selectedEdge = i;
        hooks::OnSelectionChanged();
        return editor.ShowChange();
    }
    ClearVertexSelection(editor);
}

std::optional<Vec3> PickSnapTarget(Editor& editor, PixelPoint pixel) {
    const std::optional<LayerPick> surface = editor.state.PickLayer(pixel);
    if (editor.model.openGlMode && !surface) return std::nullopt;
    const HitTest test(editor.state, PixelsOf({pixel}, kNarrowReach));
    for (const tag_DXF_DATA& record : *editor.model.displayDataList) {
        // With a surface under the pixel, vertices of other layers are no targets. The software
        // view goes on without a surface and then tries the records of all layers.
        if (surface && record.layer() != surface->layer) continue;
        if (const std::optional<int> vertex = test.FirstIn(record)) return record.vertices[*vertex].position;
    }
    if (!surface || !editor.state.options.snapToSurface) return std::nullopt;
    // The depth buffer is too coarse to keep an outline flat.
    const EditSelection* pick = editor.tools.IsEditingInPlane() ? editor.pick() : nullptr;
    return Vec3{surface->point.x, surface->point.y, pick ? pick->pickedPosition().z : surface->point.z};
}

void SelectAllVertices(Editor& editor) {
    EditSelection* pick = editor.pick(PickAction::PickVertex);
    if (!pick || !editor.IsNothingOpen()) return;
    pick->marked.assign(pick->marked.size(), true);
    hooks::OnSelectionChanged();
    editor.ShowChange();
}

void ClearVertexSelection(Editor& editor) {
    if (!editor.pick()) return;
    // A drag is finished first, so that the vertices reach the grid before the selection is
    // dropped.
    if (editor.tools.pickAction == PickAction::DragVertex) CommitVertexMove(editor);
    editor.SetEditedRecord(&editor.pick()->record);
    hooks::OnEditNothingChanged();
    hooks::OnEditReset();
    editor.ShowChange();
}

void ChoosePickAction(Editor& editor, PickAction action) {
    // A new edge may be chosen while something is open; any other action is refused then.
    if (action == PickAction::NewEdge) {
        editor.session.dragBox = false;
    } else if (!editor.IsNothingOpen()) {
        return;
    }
    // Must be worked out before SetPickAction replaces the old action.
    const bool keeps = PicksVertices(action) && PicksVertices(editor.tools.pickAction);
    if (!keeps) ClearVertexSelection(editor);
    const PickMode mode = editor.tools.pickMode;
    // Relies on the order of the PickMode values: those after Anywhere are not carried over and
    // fall back to First.
    editor.SetPickAction(action, keeps && mode <= PickMode::Anywhere ? mode : PickMode::First);
}

}  // namespace tsrn
