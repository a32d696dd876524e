/*
 * Changes the structure of outlines and bevel profiles: adding, deleting, dividing and thinning
 * vertices, and opening or closing the chain. The commands check the pick and the chain, change
 * the vertices, and have BuildChain or FillOutline make the edges to suit. Most then end in
 * ShowNewStructure, which starts an empty selection because the old indices no longer hold;
 * AddOutlineVertex selects its new vertex instead. In the bevel tool, adding and deleting also
 * move the profile back to the origin.
 */
#include "tools/editing/outline_edits.h"

#include "core/hooks.h"
#include "core/state.h"
#include "processing/drawing/outline_thinning.h"
#include "tools/editing/edge_division.h"
#include "tools/editing/vertex_moves.h"
#include "tools/outlines/outline_chain.h"
#include "tools/outlines/outline_fill.h"
#include "tools/position_backup.h"

namespace tsrn {
namespace {

constexpr int kFewestOutlineVertices = 3;
constexpr int kFewestProfileVertices = 2;

bool IsUnfilledChain(const Geometry& outline) {
    return outline.faces.empty() && IsChain(outline);
}

bool IsOpenChain(const Geometry& outline) {
    return IsUnfilledChain(outline) && !IsClosedChain(outline);
}

/// Whether the first edges are the closed chain through all vertices, as filling leaves them.
bool HasRing(const Geometry& filled) {
    // With 4 vertices the first edges must be 0-1, 1-2, 2-3 and 3-0, each in either direction.
    // Edges after those, inside the fill, are not looked at.
    const int count = filled.vertexCount();
    if (filled.faces.empty() || filled.edgeCount() < count) return false;
    for (int i = 0; i < count; ++i) {
        const tag_EDGE& edge = filled.edges[i];
        const int next = (i + 1) % count;
        if (std::minmax(edge.vertex0, edge.vertex1) != std::minmax(i, next)) return false;
    }
    return true;
}

// Holds under any pick action, as long as an edge is what is picked.
const EditSelection* PickedEdge(const Editor& editor) {
    const EditSelection* pick = editor.pick();
    return pick && pick->selectKind == EditSelection::Kind::Edge ? pick : nullptr;
}

/// The point under a pixel, level with `reference`.
Vec3 PointInPlane(const Editor& editor, const Vec3& reference, PixelPoint pixel) {
    const tag_PROJECTED_POINT from = editor.state.BuildViewMatrices().ProjectVertex(reference);
    // Screen y runs downwards, so it is subtracted the other way round: from (100, 80) to pixel
    // (130, 60) is 30 to the right and 20 up. The depth is 0.
    const Vec3 onScreen{static_cast<double>(pixel.x) - from.sx, 0, static_cast<double>(from.sy) - pixel.y};
    const Vec3 way = TransformPointCleanly(InverseViewRotation(editor.model.currentCamera().angles), onScreen);
    // The z of the way is dropped, so that the point stays level, and pixels become model units.
    return SnapToGrid(editor, reference + Vec3{way.x, way.y, 0} * editor.state.UnitsPerPixel());
}

/// Deletes the marked vertices from the last one back, until only `fewest` vertices are left.
void DeleteOutlineVertex(Geometry& outline, std::vector<bool> marked, int fewest) {
    const ChainEnds ends = IsClosedChain(outline) ? ChainEnds::Closed : ChainEnds::Open;
    int spare = outline.vertexCount() - fewest;
    // Only a marked vertex uses up `spare`. With 5 vertices, 3 to be left and 1, 2 and 4 marked,
    // vertices 4 and 2 go and 1 stays.
    for (int i = outline.vertexCount() - 1; i >= 0; --i) marked[i] = marked[i] && spare-- > 0;
    outline.vertices.EraseIf([&, i = 0](const tag_FVECTOR&) mutable -> bool { return marked[i++]; });
    BuildChain(outline, ends);
}

/// Divides an edge on the ring of a filled outline, and fills that anew. False for any other edge.
bool DivideRing(TTsrnBase& state, Geometry& outline, int edge) {
    const int count = outline.vertexCount();
    // The ring guarantees that edge i runs between vertices i and i + 1, which the middle and its
    // place rely on. Inner edges come after the ring and are left to DivideEdge.
    if (!HasRing(outline) || edge >= count) return false;
    // Work goes on in a copy with vertices only, so a failed fill leaves the outline whole for the
    // caller's other way of dividing.
    Geometry divided{.vertices = outline.vertices};
    const Vec3 middle = (outline.vertices[edge].position + outline.vertices[(edge + 1) % count].position) / 2;
    divided.vertices.Insert(edge + 1, {.position = middle});
    if (!FillOutline(state, divided)) return false;
    outline = std::move(divided);
    return true;
}

/// Ends the selection, whose indices no longer hold.
void ShowNewStructure(Editor& editor, tag_DXF_DATA& record) {
    // Destroys the selection that the callers got from pick(), so they must not use that pointer
    // afterwards.
    editor.SetEditedRecord(&record);
    if (editor.tools.editTool == EditTool::Vertex) editor.state.CountLayerData();
    hooks::OnEditToolRefresh();
    editor.ShowChange();
}

}  // namespace

void AddOutlineVertex(Editor& editor, PixelPoint pixel) {
    const EditSelection* pick = editor.pick(PickAction::NewEdge);
    if (!pick || !IsOpenChain(pick->record)) return;
    tag_DXF_DATA& outline = pick->record;
    // A copy, because the insertion below may move the vertices in memory.
    const Vec3 from = pick->pickedPosition();
    const Vec3 added = PointInPlane(editor, from, pixel);
    // Picking the first of several vertices extends the chain at its front, and the others stay.
    // Any other pick inserts behind it: for x of 0, 10 and 20 with the second picked and a new one
    // at 14, the result is 0, 10, 14, 24.
    const int place = pick->pickedIndex == 0 && outline.vertexCount() > 1 ? 0 : pick->pickedIndex + 1;

    outline.vertices.Insert(place, {.position = added});
    // The rest of the outline keeps its shape, and goes on from the new vertex.
    for (int i = place + 1; place > 0 && i < outline.vertexCount(); ++i) outline.vertices[i].position += added - from;
    BuildChain(outline, ChainEnds::Open);
    if (editor.IsEditingBevels()) AnchorProfile(outline);
    // Comes after the insertion, so that the marks cover the new vertex. With that one picked, the
    // next click goes on from it.
    editor.SelectRecordVertices(outline, place);
    hooks::OnEditGeometryChanged();
    editor.ShowChange();
}

void EditDeleteVertex(Editor& editor) {
    const EditSelection* pick = PickedEdge(editor) ? editor.pick() : editor.pick(PickAction::PickVertex);
    if (!pick || !IsUnfilledChain(pick->record)) return;
    tag_DXF_DATA& outline = pick->record;
    const int fewest = editor.IsEditingBevels() ? kFewestProfileVertices : kFewestOutlineVertices;
    if (outline.vertexCount() <= fewest) return;

    // The marks are passed by value, since the function clears those of the vertices it has to
    // spare.
    DeleteOutlineVertex(outline, pick->marked, fewest);
    if (editor.IsEditingBevels()) AnchorProfile(outline);
    ShowNewStructure(editor, outline);
}

void EditDivideEdge(Editor& editor) {
    const EditSelection* pick = PickedEdge(editor);
    if (!pick) return;
    // In the outline tool a ring edge is divided by filling the outline anew. If that is refused
    // or fails, DivideEdge cuts the edge and its faces directly.
    const bool divided = editor.tools.editTool == EditTool::Outline &&
                         DivideRing(editor.state, pick->record.geometry(), pick->selectedEdge);
    if (!divided) DivideEdge(pick->record, pick->selectedEdge);
    editor.SetPickAction(PickAction::PickEdge);
    ShowNewStructure(editor, pick->record);
}

void ReduceOutlineVertices(Editor& editor) {
    // A selection with nothing picked is enough here, as the whole outline is thinned.
    const EditSelection* selection = editor.selection();
    const bool holdsDrawing = editor.model.extrusionMode || !editor.model.outlineDataList.empty();
    if (!selection || !selection->record.IsOutline() || !holdsDrawing) return;
    tag_DXF_DATA& outline = selection->record;
    CleanAndSimplifyOutline(editor.state, outline);
    if (editor.IsEditingBevels()) {
        // The clean-up leaves nothing of steps without length, and joins those that come back to one point.
        if (outline.vertices.empty()) outline.AddVertex({});
        BuildChain(outline, ChainEnds::Open);
    }
    ShowNewStructure(editor, outline);
    // Unlike after the other commands, no record stays the edited one.
    editor.SetEditedRecord(nullptr);
}

void OpenOutline(Editor& editor) {
    const EditSelection* pick = PickedEdge(editor);
    if (!pick || !HasRing(pick->record) || pick->selectedEdge >= pick->record.vertexCount()) return;
    tag_DXF_DATA& outline = pick->record;
    Geometry opened;
    // The picked edge becomes the gap: with 4 vertices and edge 1 picked, the order is 2, 3, 0, 1,
    // so the chain ends where that edge began.
    for (int i = 1; i <= outline.vertexCount(); ++i) {
        opened.vertices.Append(outline.vertices[(pick->selectedEdge + i) % outline.vertexCount()]);
    }
    BuildChain(opened, ChainEnds::Open);
    // Only the geometry is replaced, which drops the faces; the record itself stays in place, so
    // references to it hold.
    outline.geometry() = std::move(opened);
    outline.kind = RecordKind::Outline;
    ShowNewStructure(editor, outline);
}

void CloseOutline(Editor& editor) {
    const EditSelection* pick = editor.pick(PickAction::PickVertex);
    // Needs an unfilled open chain, and at least three vertices to enclose an area.
    if (!pick || !IsOpenChain(pick->record) || pick->record.vertexCount() < kFewestOutlineVertices) return;
    BuildChain(pick->record, ChainEnds::Closed);
    FillOutline(editor.state, pick->record);
    ShowNewStructure(editor, pick->record);
}

}  // namespace tsrn
