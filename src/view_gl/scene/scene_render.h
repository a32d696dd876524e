#pragma once

#include "view_gl/scene/gl_frame.h"

namespace tsrn {

/// Clears the surface and draws the background image. In a pick it is left black.
void RenderBackground(GlFrame& frame);

/// Sets the lights, the camera and the settings that every pass starts from, and drops display lists that are stale.
void BeginScene(GlFrame& frame);

/// A whole frame: background, stage, model and overlays.
void RenderScene(GlFrame& frame);

}  // namespace tsrn
