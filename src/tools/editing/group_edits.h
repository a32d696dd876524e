// Rotating, scaling and snapping the selection. One such edit is open at a time, until it is kept or cancelled.
#pragma once

#include "platform/screen_types.h"
#include "tools/editing/editor.h"

namespace tsrn {

/// Notes the positions and opens the edit, if vertices are picked and no other is open.
void BeginGroupEdit(Editor& editor, GroupEdit edit);

/// These work from the noted positions, about the picked vertex. With `relative` the values add to those last given.
void ApplyEditRotate(Editor& editor, const Vec3& angles, bool relative);
void ApplyEditScale(Editor& editor, const Vec3& factors, bool relative);

/// Puts the picked vertex on what is under a pixel. The rest of the selection follows or joins it, as the option says.
void SnapPick(Editor& editor, PixelPoint pixel);

void KeepGroupEdit(Editor& editor);
void CancelGroupEdit(Editor& editor);

}  // namespace tsrn
