// Turning what the view shows into flat outlines.
#pragma once

namespace tsrn {

class TTsrnBase;

/// Replaces the model by the outlines of its shown, opaque layers as the camera sees them, in the pixels of a picture
/// as large as the screen allows. Each keeps its name and colour. False, with the model as it was, when OpenGL cannot
/// draw it; and, with the model empty, when nothing of it is in view.
bool Convert3DTo2D(TTsrnBase& state);

}  // namespace tsrn
