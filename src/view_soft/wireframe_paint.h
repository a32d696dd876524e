#pragma once

#include "view_soft/edit_display.h"
#include "view_soft/frame.h"

namespace tsrn {

/// Draws the displayed records as lines and points in their pens, and the overlays that are switched on.
void DrawWireframe(const Frame& frame, const EditDisplay& edit);

/// Draws as little as the drag preview option asks for: the layers' boxes, their edges or their vertices.
void DrawDragPreview(const Frame& frame);

}  // namespace tsrn
