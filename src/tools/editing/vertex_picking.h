// Picking and selecting vertices and edges, in either view.
#pragma once

#include "platform/screen_types.h"
#include "tools/editing/editor.h"

namespace tsrn {

/// A click, or a rectangle dragged from `dragStart`.
struct PickArea {
    PixelPoint pixel;
    std::optional<PixelPoint> dragStart;
};

/// Changes the selection as the pick mode says.
void PickAtMouse(Editor& editor, const PickArea& area);
/// Completes the pick of an edge. A vertex that no edge joins to the first ends the selection.
void PickEdgeSecondVertex(Editor& editor, const PickArea& area);
/// The vertex under a pixel or, as an option allows, the surface there.
std::optional<Vec3> PickSnapTarget(Editor& editor, PixelPoint pixel);

void SelectAllVertices(Editor& editor);
void ClearVertexSelection(Editor& editor);

/// Chooses what a click does. Only between picking and dragging vertices does the selection stay.
void ChoosePickAction(Editor& editor, PickAction action);

}  // namespace tsrn
