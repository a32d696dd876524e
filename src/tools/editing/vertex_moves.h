// Moving and mirroring the vertices of the edited record.
#pragma once

#include "tools/editing/editor.h"

namespace tsrn {

/// Whether moves, turns and factors are meant along the view's axes.
bool UsesViewAxes(const Editor& editor);
/// The same amounts along the model's axes.
Vec3 ViewDeltaToModel(const Editor& editor, const Vec3& delta);

/// Moves the selection, along the model's axes; in the tools that work in a plane, not out of it.
void EditMoveVertices(Editor& editor, Vec3 delta);
/// Ends a move: the picked vertex goes to the grid, if that is asked for, and a bevel profile back to the origin.
void CommitVertexMove(Editor& editor);

/// The nearest point of the grid, if the active tool snaps to one.
Vec3 SnapToGrid(const Editor& editor, Vec3 point);

/// Mirrors all of the edited record along an axis, about the picked vertex.
void MirrorRecord(Editor& editor, int axis);

}  // namespace tsrn
