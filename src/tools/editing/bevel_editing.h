// The two tools of the extrusion: one edits the profiles of a bevel set, the other the outlines that are extruded.
#pragma once

#include "tools/editing/editor.h"

namespace tsrn {

enum class BevelHalf { Upper = 0, Lower = 1 };

/// Opens the bevel tool.
void StartExtrudeEdit(Editor& editor);
/// From either tool to the other. It ends a ghost pick.
void SwitchBevelsOutlines(Editor& editor);
/// Ends either tool, and extrudes the outlines again.
void ExtrudeNow(Editor& editor);

/// Goes to the outline tool, for a vertex to be picked.
void PickGhostOutline(Editor& editor);
/// Makes the picked outline the bevel set's ghost, with that vertex at the origin, and returns to the bevel tool.
void PickGhostOkay(Editor& editor);

// These need the bevel tool.

/// Gives each layer that has none a copy of the default set.
void MakeBevelSets(Editor& editor);
/// Goes on with the set of a layer that has one.
void SelectBevelSet(Editor& editor, const tag_LAYER_DATA& layer);

/// An open chain from the origin: x is the offset and y the height.
tag_DXF_DATA& BevelProfile(const Editor& editor, BevelHalf half);
tag_DXF_DATA& EditedProfile(const Editor& editor);
void EditProfile(Editor& editor, BevelHalf half);
void ClearProfile(Editor& editor, BevelHalf half);
/// Sets a step, or adds one after the last. The vertices after it stay where they are. False for any other index.
bool SetProfileStep(Editor& editor, BevelHalf half, int index, const BevelStep& step);
/// Makes the edited profile start from its other end.
void MoveBevelZero(Editor& editor);

}  // namespace tsrn
