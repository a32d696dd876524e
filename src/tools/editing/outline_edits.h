// The commands that change the structure of the edited record. Each does nothing unless the pick and the record suit
// it.
#pragma once

#include "platform/screen_types.h"
#include "tools/editing/editor.h"

namespace tsrn {

/// Continues an open outline from the picked vertex to a pixel, and picks the new vertex.
void AddOutlineVertex(Editor& editor, PixelPoint pixel);
/// Deletes the selected vertices of an outline, or the first vertex of the picked edge, as long as enough are left.
void EditDeleteVertex(Editor& editor);
void EditDivideEdge(Editor& editor);
void ReduceOutlineVertices(Editor& editor);

/// Takes the fill and the picked edge off a filled outline.
void OpenOutline(Editor& editor);
/// Joins the ends of an open outline, and fills it.
void CloseOutline(Editor& editor);

}  // namespace tsrn
