/*
 * Moves, snaps and mirrors vertices of the edited record. EditMoveVertices adds a step along the
 * model's axes to each marked vertex, and ViewDeltaToModel turns a step meant along the view's
 * axes into such a one. CommitVertexMove ends the move by shifting the selection once more, so
 * that the picked vertex lands on the grid.
 */
#include "tools/editing/vertex_moves.h"

#include "core/hooks.h"
#include "core/state.h"
#include "tools/editing/bevel_editing.h"
#include "tools/position_backup.h"

namespace tsrn {
namespace {

void MoveSelectedVertices(const EditSelection& selection, Vec3 delta) {
    selection.ForEachMarked([&](Vec3& position, int) { position += delta; });
}

}  // namespace

bool UsesViewAxes(const Editor& editor) {
    return editor.state.options.editAlongViewAxes && !editor.tools.IsEditingInPlane();
}

Vec3 ViewDeltaToModel(const Editor& editor, const Vec3& delta) {
    if (!UsesViewAxes(editor)) return delta;
    return TransformPointCleanly(InverseViewRotation(editor.model.currentCamera().angles), delta);
}

void EditMoveVertices(Editor& editor, Vec3 delta) {
    // Dropped before the test for zero, so a step of (0, 0, 5) in a plane tool changes nothing and
    // calls no hooks.
    if (editor.tools.IsEditingInPlane()) delta.z = 0;
    if (!editor.pick() || delta == Vec3{}) return;
    MoveSelectedVertices(*editor.pick(), delta);
    editor.ShowChange();
    hooks::OnEditGeometryChanged();
    hooks::OnEditGeometryChangedOther();
}

void CommitVertexMove(Editor& editor) {
    EditSelection* pick = editor.pick();
    if (!pick) return;
    // The whole selection takes the picked vertex's correction and so keeps its shape: with a
    // spacing of 1, a picked x of 2.3 moves all marked vertices by -0.3.
    MoveSelectedVertices(*pick, SnapToGrid(editor, pick->pickedPosition()) - pick->pickedPosition());
    if (editor.IsEditingBevels()) AnchorProfile(pick->record);
    if (editor.tools.pickAction != PickAction::DragVertex) {
        if (pick->selectKind == EditSelection::Kind::Edge) editor.SelectRecordVertices(pick->record, pick->pickedIndex);
        editor.SetPickAction(PickAction::PickVertex, editor.tools.pickMode);
    }
    editor.ShowChange();
}

// Leaves z alone. With a spacing of 0.5, 1.3 gives ceil(2.6 - 0.5) = 3 and so 1.5.
Vec3 SnapToGrid(const Editor& editor, Vec3 point) {
    const PlaneView& view = editor.planeView();
    if (!editor.tools.IsEditingInPlane() || !view.snapToGrid) return point;
    // Half way between two lines goes to the lower.
    for (double* value : {&point.x, &point.y}) *value = std::ceil(*value / view.gridSpacing - 0.5) * view.gridSpacing;
    return point;
}

void MirrorRecord(Editor& editor, int axis) {
    if (editor.IsEditingBevels()) {
        editor.SetPickAction(PickAction::PickVertex, editor.tools.pickMode);
        editor.SelectRecordVertices(EditedProfile(editor), 0);
    }
    const EditSelection* pick = editor.pick(PickAction::PickVertex);
    if (!pick) return;
    // Read before the loop, which also writes the picked vertex. About 3, a coordinate of 5
    // becomes 1 and the picked one stays 3.
    const double mirror = pick->pickedPosition()[axis];
    for (tag_FVECTOR& vertex : pick->record.vertices) vertex.position[axis] = 2 * mirror - vertex.position[axis];
    editor.ShowChange();
}

}  // namespace tsrn
