// What is drawn around the model.
#pragma once

#include "view_gl/scene/gl_frame.h"

namespace tsrn {

/// The background image, cut so that it fills the view undistorted.
void DrawBackground(const GlFrame& frame);

/// The ground at height 0: a grid, a checkerboard or an image.
void DrawStage(const GlFrame& frame);

/// The edges of the box around the model, when its flag is set.
void DrawBoundingBox(const GlFrame& frame);

/// The three arrows at the point that the camera is pinned to.
void DrawModelAxes(const GlFrame& frame);

/// The three arrows in the bottom left corner.
void DrawViewAxes(const GlFrame& frame);

}  // namespace tsrn
