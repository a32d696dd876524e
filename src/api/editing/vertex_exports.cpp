// The vertex tool, and the picks and edits that all three tools share.
#include "api/editing/edit_call.h"
#include "api/host_values.h"
#include "api/lookup.h"
#include "tools/editing/group_edits.h"
#include "tools/editing/outline_edits.h"
#include "tools/editing/vertex_editing.h"
#include "tools/editing/vertex_moves.h"
#include "tools/editing/vertex_picking.h"
#include "tsrn/editing.h"

namespace tsrn::api {
namespace {

// The action is read back after the choice, so one that ChoosePickAction did not take up gives 0.
int SetAction(EditTools tools, PickAction action) {
    return CallEditor(tools, 0, [&](Editor& editor) {
        ChoosePickAction(editor, action);
        return editor.tools.pickAction == action;
    });
}

// `flag` says which setting of the session to change, so both solid or wire exports share this
// body. The bevel tool is left out, and under it the call changes nothing.
void ShowSolid(bool EditSession::* flag, int solid) {
    CallEditor({EditTool::Vertex, EditTool::Outline}, [&](Editor& editor) {
        editor.session.*flag = solid != 0;
        editor.state.RedrawView();
    });
}

/// Moves the selection by what `delta(editor)` gives.
template <class Delta>
int MoveSelection(Delta delta) {
    // The pick is tested before `delta` runs, so the callbacks may use editor.pick() without a
    // test of their own. Without a selection the answer is 0 and nothing moves.
    return CallEditor(kEveryTool, 0, [&](Editor& editor) {
        if (!editor.pick()) return false;
        EditMoveVertices(editor, delta(editor));
        // A move of bevels is committed at once; under the other tools this function leaves the
        // commit out.
        if (editor.IsEditingBevels()) CommitVertexMove(editor);
        return true;
    });
}

int OpenGroupEdit(GroupEdit edit) {
    return CallEditor(kEveryTool, 0, [&](Editor& editor) {
        // Snap may begin while something else is open, but rotate and scale may not.
        if (!editor.IsNothingOpen() && edit != GroupEdit::Snap) return false;
        BeginGroupEdit(editor, edit);
        return editor.tools.openGroupEdit == edit;
    });
}

/// Runs `body` if that edit is open, and says whether it is.
template <class Body>
int WhileOpen(GroupEdit edit, Body body) {
    // Shared by the steps that follow OpenGroupEdit. Asking for a different edit than the open one
    // gives 0 and leaves the open one alone, so a scale cancel cannot end a rotation.
    return CallEditor(kEveryTool, 0, [&](Editor& editor) {
        if (editor.tools.openGroupEdit != edit) return false;
        body(editor);
        return true;
    });
}

// A null pointer skips just its own component, so the getters can call this without checking
// first.
void StoreComponents(const Vec3& v, double* x, double* y, double* z) {
    if (x) *x = v.x;
    if (y) *y = v.y;
    if (z) *z = v.z;
}

void Mirror(EditTools tools, int axis) {
    CallEditor(tools, [&](Editor& editor) { MirrorRecord(editor, axis); });
}

}  // namespace
}  // namespace tsrn::api

using namespace tsrn;
using namespace tsrn::api;

// Works only from the state without a tool, so a second call while vertices are being edited gives
// 0.
int Tsrn_Start_Edit_Vertices() {
    return CallEditor(kNoTool, 0, [](Editor& editor) {
        if (editor.model.IsIdle()) BeginVertexEdit(editor);
        return editor.tools.editTool == EditTool::Vertex;
    });
}

int Tsrn_Stop_Edit_Vertices() {
    return CallEditor(kVertexTool, EndVertexEdit);
}

// Gives the id of the layer it found, or 0 for an unusable name, no match, or an edit that is
// still open.
TsrnLayer Tsrn_Edit_Select_Layer(const char* name) {
    return CallEditor({EditTool::Vertex, EditTool::Bevel}, 0, [&](Editor& editor) {
        if (!IsUsableName(name) || !editor.IsNothingOpen()) return 0;
        for (tag_LAYER_DATA& layer : editor.model.layers) {
            // The layer being edited is passed over, so a name that two layers share reaches the
            // other one, and a name that fits only the current layer gives 0. Case does not
            // matter.
            if (&layer == editor.tools.editLayer || !EqualsNoCase(layer.name(), name)) continue;
            // Under the bevel tool the layer is found and its id returned, but the edit layer
            // stays as it is.
            if (!editor.IsEditingBevels()) editor.SetEditLayer(&layer);
            editor.state.RedrawView();
            return layer.id();
        }
        return 0;
    });
}

void Tsrn_Edit_Pick_Solid_Wire(int solid) {
    ShowSolid(&EditSession::editLayerSolid, solid);
}

void Tsrn_Edit_Other_Solid_Wire(int solid) {
    ShowSolid(&EditSession::otherLayersSolid, solid);
}

int Tsrn_Edit_Pick_Vertex() {
    return SetAction(kEveryTool, PickAction::PickVertex);
}

int Tsrn_Edit_Pick_Edge() {
    return SetAction(kEveryTool, PickAction::PickEdge);
}

int Tsrn_Edit_Drag_Vertex() {
    return SetAction(kEveryTool, PickAction::DragVertex);
}

int Tsrn_Edit_New_Edge() {
    return SetAction(kPlaneTools, PickAction::NewEdge);
}

int Tsrn_Edit_Drag_Box() {
    // A toggle: the assignment yields the new value, so 1 means that box dragging has just been
    // turned on.
    return CallEditor(kEveryTool, 0, [](Editor& editor) { return editor.session.dragBox = !editor.session.dragBox; });
}

int Tsrn_Edit_Get_Pick_Mode() {
    return CallEditor(kEveryTool, -1, [](Editor& editor) { return static_cast<int>(editor.tools.pickMode); });
}

void Tsrn_Edit_Set_Pick_Mode(int mode) {
    // A mode out of range falls back to the first one instead of failing, which also keeps the
    // PickMode conversion below within its known values.
    if (mode < TSRN_PICK_FIRST || mode > TSRN_PICK_SWITCH_FIRST) mode = TSRN_PICK_FIRST;
    CallEditor(kEveryTool, [&](Editor& editor) { editor.SetPickAction(editor.tools.pickAction, PickMode{mode}); });
}

void Tsrn_Edit_Pick_All_Vertices() {
    CallEditor(kEveryTool, SelectAllVertices);
}

// The host's numbers stay untouched when nothing is picked or a pointer is null.
int Tsrn_Edit_Get_Vertex(double* x, double* y, double* z) {
    if (!AllGiven(x, y, z)) return 0;
    return CallEditor(kEveryTool, 0, [&](Editor& editor) {
        if (editor.pick()) StoreComponents(editor.pick()->pickedPosition(), x, y, z);
        return editor.pick() != nullptr;
    });
}

int Tsrn_Edit_Set_Vertex(double x, double y, double z) {
    // The target is turned into a distance from the picked vertex, and the whole selection moves
    // by it. With the pick at (1, 2, 3), a target of (4, 2, 0) moves the selection by (3, 0, -3).
    return MoveSelection([&](Editor& editor) { return SanitizeVector({x, y, z}) - editor.pick()->pickedPosition(); });
}

int Tsrn_Edit_Move_Vertex(double dx, double dy, double dz) {
    return MoveSelection([&](Editor& editor) { return ViewDeltaToModel(editor, SanitizeVector({dx, dy, dz})); });
}

// Goes through Call instead of CallEditor, so the option can be set before a tool is started.
void Tsrn_Edit_Local_World_Axis_Switch(int viewAxes) {
    Call([&](TTsrnBase& state) { state.options.editAlongViewAxes = viewAxes != 0; });
}

int Tsrn_Edit_Rotate_Group() {
    return OpenGroupEdit(GroupEdit::Rotate);
}

void Tsrn_Edit_GetRotateAngles(double* x, double* y, double* z) {
    Vec3 angles;
    // The session keeps the angles with the opposite sign of the host's, so subtracting turns them
    // back: a stored -30 is reported as 30. With no rotation open, the starting value is handed
    // out.
    if (AllGiven(x, y, z)) WhileOpen(GroupEdit::Rotate, [&](Editor& editor) { angles -= editor.session.rotateAngles; });
    StoreComponents(angles, x, y, z);
}

// The signs are turned here and turned back in Tsrn_Edit_GetRotateAngles, so both have to change
// together.
void Tsrn_Edit_SetRotateAngles(int relative, double x, double y, double z) {
    WhileOpen(GroupEdit::Rotate,
              [&](Editor& editor) { ApplyEditRotate(editor, -SanitizeVector({x, y, z}), relative != 0); });
}

int Tsrn_Edit_Rotate_Okay() {
    return WhileOpen(GroupEdit::Rotate, KeepGroupEdit);
}

int Tsrn_Edit_Rotate_Cancel() {
    return WhileOpen(GroupEdit::Rotate, CancelGroupEdit);
}

int Tsrn_Edit_Scale_Group() {
    return OpenGroupEdit(GroupEdit::Scale);
}

void Tsrn_Edit_GetScaleFactors(double* x, double* y, double* z) {
    // Factors of 1 are reported when no scaling is open, since they stand for no change.
    Vec3 factors{1, 1, 1};
    if (AllGiven(x, y, z)) WhileOpen(GroupEdit::Scale, [&](Editor& editor) { factors = editor.session.scaleFactors; });
    StoreComponents(factors, x, y, z);
}

void Tsrn_Edit_SetScaleFactors(int relative, double x, double y, double z) {
    WhileOpen(GroupEdit::Scale,
              [&](Editor& editor) { ApplyEditScale(editor, SanitizeVector({x, y, z}), relative != 0); });
}

int Tsrn_Edit_Scale_Okay() {
    return WhileOpen(GroupEdit::Scale, KeepGroupEdit);
}

int Tsrn_Edit_Scale_Cancel() {
    return WhileOpen(GroupEdit::Scale, CancelGroupEdit);
}

// Unlike the rotate and scale exports, this one can succeed while another edit is open;
// OpenGroupEdit makes that exception.
int Tsrn_Edit_Vertex_Snap() {
    return OpenGroupEdit(GroupEdit::Snap);
}

void Tsrn_Edit_Snap_Show_Other() {
    WhileOpen(GroupEdit::Snap, [](Editor& editor) {
        editor.session.snapShowOther = true;
        editor.state.RedrawView();
    });
}

int Tsrn_Edit_Snap_Okay() {
    return WhileOpen(GroupEdit::Snap, KeepGroupEdit);
}

int Tsrn_Edit_Snap_Cancel() {
    return WhileOpen(GroupEdit::Snap, CancelGroupEdit);
}

void Tsrn_Edit_Mirror_Image_Flip_X() {
    Mirror(kEveryTool, 0);
}

void Tsrn_Edit_Mirror_Image_Flip_Y() {
    Mirror(kEveryTool, 1);
}

// Mirroring along z is for the vertex tool alone, while x and y are open to the bevel and outline
// tools as well.
void Tsrn_Edit_Mirror_Image_Flip_Z() {
    Mirror(kVertexTool, 2);
}

void Tsrn_Edit_Divide_Edge() {
    CallEditor(kEveryTool, EditDivideEdge);
}

void Tsrn_Edit_Delete_Vertex() {
    CallEditor(kPlaneTools, EditDeleteVertex);
}

void Tsrn_Edit_Reduce_Vertices() {
    CallEditor(kEveryTool, ReduceOutlineVertices);
}

void Tsrn_Edit_Undo_Vertices_Selected() {
    CallEditor(kVertexTool, UndoSelectedVertices);
}

void Tsrn_Edit_Undo_Vertices_Layer() {
    CallEditor(kVertexTool, UndoLayerVertices);
}

void Tsrn_Edit_Undo_Vertices_All_Layers() {
    CallEditor(kVertexTool, UndoAllLayerVertices);
}
