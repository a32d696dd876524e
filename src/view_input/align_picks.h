// Turning faces over with the mouse, in the OpenGL view of the align tool.
#pragma once

#include <memory>

#include "view_input/drag.h"

namespace tsrn {

class TTsrnBase;

/// Whether the tool is on, with a layer to draw a lasso round.
bool CanLasso(const TTsrnBase& state);

/// The faces of the tool's layer that are seen wholly within the lasso are turned to the viewer. A lasso of fewer than
/// four points is a click.
std::unique_ptr<Drag> StartLasso(TTsrnBase& state, PixelPoint start);
/// As a lasso round the whole view would.
void AlignFacesInView(TTsrnBase& state);

/// Turns over the face under a pixel, or its whole surface.
void PickAndAlignFace(TTsrnBase& state, PixelPoint pixel);

}  // namespace tsrn
