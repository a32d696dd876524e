/*
 * Runs one rotation, scaling or snap of the selected vertices from opening to end. BeginGroupEdit
 * notes all positions; each rotation or scaling then works out the total so far and applies it to
 * those noted positions, whereas a snap moves the vertices from where they are now. KeepGroupEdit
 * finishes the result and CancelGroupEdit puts the noted positions back. Apart from BeginGroupEdit
 * and SnapPick, the commands use the pick without testing it, so they need an open edit with its
 * selection.
 */
#include "tools/editing/group_edits.h"

#include "core/angles.h"
#include "core/geometry_measures.h"
#include "core/hooks.h"
#include "core/matrix.h"
#include "core/state.h"
#include "processing/face_normals.h"
#include "tools/editing/vertex_editing.h"
#include "tools/editing/vertex_moves.h"
#include "tools/editing/vertex_picking.h"
#include "tools/outlines/outline_chain.h"
#include "tools/position_backup.h"

namespace tsrn {
namespace {

// Unselected vertices are saved as well, so that `saved` can be indexed by vertex number.
void BackupEditVertices(EditSelection& selection) {
    selection.saved = PositionsOf(selection.record);
}

void RestoreEditVertices(const EditSelection& selection) {
    for (int i = 0; i < std::ssize(selection.saved); ++i) selection.record.vertices[i].position = selection.saved[i];
}

void ApplySnap(const EditSelection& selection, const Vec3& target, bool rigidly) {
    // Worked out before the loop, which moves the picked vertex itself. That one gets the target
    // directly, and the others shift by the same way or land on the same point.
    const Vec3 way = target - selection.pickedPosition();
    selection.ForEachMarked([&](Vec3& position, int vertex) {
        position = rigidly && vertex != selection.pickedIndex ? position + way : target;
    });
}

/// Sets each selected vertex to what `transform` makes of its noted position.
template <class Transform>
void TransformFromSaved(Editor& editor, Transform transform) {
    const EditSelection& selection = *editor.pick();
    selection.ForEachMarked([&](Vec3& position, int vertex) { position = transform(selection.saved[vertex]); });
    editor.ShowChange();
}

/// The angles after a further turn about the view's axes: x first, then y, then z.
Vec3 TurnAnglesInView(const Vec3& angles, const Vec3& step, const Vec3& cameraAngles) {
    const Matrix4 turn = Mat4RotateZ(step.z) * Mat4RotateY(step.y) * Mat4RotateX(step.x);
    // The rightmost factor acts first: the turn so far, then into the view's axes, the new step
    // there, and back to the model's axes.
    return AnglesFromAxes(InverseViewRotation(cameraAngles) * turn * ViewRotation(cameraAngles) * ViewRotation(angles),
                          angles, step);
}

/// Has the normals at the selected vertices follow the turn or the scaling that is being kept.
void CarryNormals(const Editor& editor, const EditSelection& selection) {
    // Each face holds its own normal per corner, so a face that is only partly selected has just
    // those corners changed.
    tag_DXF_DATA& mesh = selection.record;
    if (mesh.normalsMode == 0 || editor.tools.openGroupEdit == GroupEdit::Snap) return;
    BackUpNormals(mesh);
    // One path serves both edits: BeginGroupEdit resets both values, so a scaling has zero angles
    // here and a rotation has factors of 1. The turn is about the origin because normals are
    // directions.
    const Matrix4 turn = RotationAbout({}, editor.session.rotateAngles);
    for (tag_CONNECT& face : mesh.faces) {
        for (int k = 0; k < 3; ++k) {
            if (!selection.IsMarked(face.c[k])) continue;
            const Vec3f turned = ToVec3f(TransformDirection(turn, ToVec3(face.normal[k])));
            face.normal[k] = StretchedNormal(turned, editor.session.scaleFactors);
        }
    }
}

}  // namespace

void BeginGroupEdit(Editor& editor, GroupEdit edit) {
    const int fewestVertices = edit == GroupEdit::Scale ? 3 : 2;
    EditSelection* pick = editor.pick(PickAction::PickVertex);
    // A second edit must not open over the first, or the noted positions would be replaced by
    // half-edited ones and cancelling could not restore them.
    if (!pick || !editor.IsNothingOpen() || pick->record.vertexCount() < fewestVertices) return;
    BackupEditVertices(*pick);
    editor.session.rotateAngles = {};
    editor.session.scaleFactors = {1, 1, 1};
    if (edit == GroupEdit::Snap) editor.session.dragBox = false;
    editor.tools.openGroupEdit = edit;
    editor.state.UpdateEditModeCursor();
}

void ApplyEditRotate(Editor& editor, const Vec3& angles, bool relative) {
    Vec3& total = editor.session.rotateAngles;
    if (relative && UsesViewAxes(editor)) {
        total = TurnAnglesInView(total, angles, editor.model.currentCamera().angles);
    } else {
        // A relative 20 after 30 makes 50, applied to the noted positions, so rounding does not
        // build up over many small steps.
        total = relative ? total + angles : angles;
    }
    for (int axis = 0; axis < 3; ++axis) total[axis] = NormalizeAngle180(total[axis]);
    // Within a plane only the turn about z remains, which keeps the vertices at their height.
    if (editor.tools.IsEditingInPlane()) total.x = total.y = 0;

    const Matrix4 turn = RotationAbout(editor.pick()->saved[editor.pick()->pickedIndex], total);
    TransformFromSaved(editor, [&](const Vec3& position) { return TransformPointCleanly(turn, position); });
}

void ApplyEditScale(Editor& editor, const Vec3& factors, bool relative) {
    constexpr double kInPlaceOfNegative = 0.001;
    Vec3& total = editor.session.scaleFactors;
    total = relative ? total + ViewDeltaToModel(editor, factors) : factors;
    for (int axis = 0; axis < 3; ++axis) {
        // A negative factor would mirror the shape. From 1, a relative change of -1.5 gives -0.5,
        // which is kept as 0.001; the next change adds to that. Zero is let through and flattens
        // the selection.
        if (total[axis] < 0) total[axis] = kInPlaceOfNegative;
    }
    if (editor.tools.IsEditingInPlane()) total.z = 1;

    const Vec3 centre = editor.pick()->saved[editor.pick()->pickedIndex];
    const Matrix4 scale = Mat4Scale(total);
    // The picked vertex is the centre and stays put: with the centre at 10 and a factor of 2, a
    // vertex noted at 14 goes to 18.
    TransformFromSaved(editor, [&](const Vec3& position) { return scale * (position - centre) + centre; });
}

void SnapPick(Editor& editor, PixelPoint pixel) {
    const std::optional<Vec3> target = PickSnapTarget(editor, pixel);
    const EditSelection* pick = editor.pick();
    // With nothing to snap to under the pixel, the edit stays open and unchanged.
    if (!target || !pick) return;
    editor.session.snapTarget = target;
    ApplySnap(*pick, *target, editor.state.options.snapRigidly);
    editor.ShowChange();
}

void KeepGroupEdit(Editor& editor) {
    if (editor.IsEditingBevels()) {
        // The edit may have moved the first vertex, and a profile has to start at the origin.
        AnchorProfile(editor.pick()->record);
    } else {
        // Has to run before CloseGroupEdit, because it looks at which edit is open.
        CarryNormals(editor, *editor.pick());
        editor.state.CalculateExtents();
        editor.state.UpdateLayerBounds(*editor.model.displayDataList);
    }
    hooks::OnEditGeometryChanged();
    editor.CloseGroupEdit();
    editor.ShowChange();
}

void CancelGroupEdit(Editor& editor) {
    RestoreEditVertices(*editor.pick());
    editor.CloseGroupEdit();
    editor.ShowChange();
}

}  // namespace tsrn
