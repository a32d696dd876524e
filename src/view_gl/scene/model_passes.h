// The three ways in which the model itself is drawn, when no edit tool draws it.
#pragma once

#include "view_gl/scene/gl_frame.h"

namespace tsrn {

/// The visible layers, as the render mode asks.
void DrawObjectRegular(GlFrame& frame);

/// Faces in the colour of the side that they turn to the viewer, with their edges.
void DrawAlignMode(GlFrame& frame);

void DrawDemLandscape(GlFrame& frame);

}  // namespace tsrn
