/*
 * Keeps track of which record and layer are being edited and what is picked there. The session
 * lives in the tool state and outlasts each Editor, while the record owns its selection and the
 * session only watches it, so a deleted record takes its selection along. SetEditedRecord is the
 * one place here that starts or ends a selection, and the constructor uses it to drop one that no
 * longer fits.
 */
#include "tools/editing/editor.h"

#include "core/changed_layers.h"
#include "core/hooks.h"
#include "core/state.h"

namespace tsrn {
namespace {

EditSession& SessionOf(ToolState& tools) {
    if (!tools.editSession) tools.editSession = std::make_shared<EditSession>();
    return *tools.editSession;
}

// The record may have gained vertices, but not lost any. A selectedEdge of -1 passes even for a
// record without edges.
bool StillFits(const EditSelection& selection, const ToolState& tools) {
    const tag_DXF_DATA& record = selection.record;
    return record.layer() && record.layer() == tools.editLayer &&
           record.vertexCount() >= std::ssize(selection.marked) && record.edgeCount() > selection.selectedEdge;
}

}  // namespace

bool EditSelection::IsHighlighted(int edgeIndex) const {
    const tag_EDGE& candidate = record.edges[edgeIndex];
    if (selectKind != Kind::Vertex) return edgeIndex == selectedEdge;
    return IsMarked(candidate.vertex0) || IsMarked(candidate.vertex1);
}

Editor::Editor(TTsrnBase& owner) : state(owner), model(owner.model()), tools(model.tools), session(SessionOf(tools)) {
    if (EditSelection* current = selection(); current && StillFits(*current, tools)) {
        // Vertices added since the last command start out unselected.
        current->marked.resize(current->record.vertexCount());
    } else {
        SetEditedRecord(nullptr);
    }
}

EditSelection* Editor::pick() const {
    EditSelection* current = selection();
    return current && current->selectKind != EditSelection::Kind::None ? current : nullptr;
}

tag_BEVEL_SET& Editor::bevelSet() const {
    // When the layer is gone or has no set, the default set is edited instead.
    const tag_LAYER_DATA* layer = model.layers.FindById(session.bevelSetLayerId);
    return layer && layer->bevelSet ? *layer->bevelSet : model.defaultBevelSet;
}

const Geometry* Editor::ghostOutline() const {
    return IsEditingBevels() && session.useGhostOutline ? &bevelSet().ghostOutline : nullptr;
}

void Editor::SetEditedRecord(tag_DXF_DATA* record) {
    if (EditSelection* old = selection()) {
        // This comes before the reset, which destroys the selection that `old` points to. Callers'
        // pointers from pick() end here too, even if the same record is opened again.
        MarkChanged(old->record.layer());
        old->record.selection.reset();
    }
    if (!IsNothingOpen()) CloseGroupEdit();
    if (!record) return;
    record->selection = std::make_shared<EditSelection>(
        EditSelection{.record = *record, .marked = std::vector<bool>(record->vertexCount())});
    session.selection = record->selection;
}

void Editor::SelectRecordVertices(tag_DXF_DATA& record, int vertex) {
    // The marks are sized here from the present vertex count, so a new vertex must be inserted
    // before it is selected.
    SetEditedRecord(&record);
    record.selection->selectKind = EditSelection::Kind::Vertex;
    record.selection->pickedIndex = vertex;
    record.selection->marked[vertex] = true;
    hooks::OnVertexPicked();
}

void Editor::SetEditLayer(tag_LAYER_DATA* layer) {
    SetEditedRecord(nullptr);
    MarkChanged(std::exchange(tools.editLayer, layer));
    MarkChanged(layer);
    SetPickAction(PickAction::PickVertex);
    hooks::OnEditLayerChanged();
}

void Editor::SetPickAction(PickAction action, PickMode mode) {
    tools.pickAction = action;
    tools.pickMode = mode;
    state.UpdateEditModeCursor();
    hooks::UpdateWindowsHook();
}

// Positions stay as they are; putting them back is left to CancelGroupEdit.
void Editor::CloseGroupEdit() {
    tools.openGroupEdit = GroupEdit::None;
    session.snapTarget.reset();
    session.snapShowOther = false;
    state.UpdateEditModeCursor();
}

void Editor::MarkChanged(tag_LAYER_DATA* layer) const {
    if (layer) MarkLayerChanged(model, *layer);
    // The bevel layers are not among the model's, whose flags the views look at.
    if (IsEditingBevels()) model.refreshFlag = Refresh::Everything;
}

void Editor::ShowChange() const {
    MarkChanged(tools.editLayer);
    state.RedrawView();
}

void AnchorProfile(Geometry& profile) {
    if (profile.vertices.empty()) return;
    // A copy, since the loop moves the first vertex too. Starting at (3, 4), the vertices (3, 4)
    // and (5, 9) become (0, 0) and (2, 5); z is left alone.
    const Vec3 start{profile.vertices[0].position.x, profile.vertices[0].position.y, 0};
    for (tag_FVECTOR& vertex : profile.vertices) vertex.position -= start;
}

}  // namespace tsrn
