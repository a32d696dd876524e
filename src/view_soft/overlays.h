// The aids that the software view draws beside the model, none of them hidden by depth.
#pragma once

#include "view_soft/edit_display.h"
#include "view_soft/frame.h"

namespace tsrn {

/// The ground's grid, the axes at the pinned centre and the axes in the lower left corner: each when its option is on.
void DrawStageGrid(const Frame& frame);
void DrawModelAxes(const Frame& frame);
void DrawViewAxes(const Frame& frame);

/// Whether the box around the model is to be drawn, which it is not while a tool is at work.
bool ShowsBoundingBox(const TTsrnBase& state);

/// The axes at a point of the model, in proportion to its size.
void DrawAxisTripod(const Frame& frame, const Vec3& origin);

/// Nothing when the marks would stand less than ten pixels apart.
void DrawEditGrid(const Frame& frame, const EditGrid& grid);
void DrawEditVertexMarkers(const Frame& frame, const EditDisplay& edit);

}  // namespace tsrn
