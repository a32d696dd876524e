// Moving the whole model, with everything that has a place in it: pivots, texts, and a scene's cameras and lights.
#pragma once

#include "core/vector.h"

namespace tsrn {

class TTsrnBase;
struct tag_OBJECT_DATA;

enum class Axis { X, Y, Z };

/// Mirrors about the centre of the extents. The faces are turned over, so that they still face outwards.
void MirrorObject(TTsrnBase& state, Axis axis);

/// Turns about Z, then X, then Y, around the centre of the extents or, with option 181, the origin.
void RotateObject(TTsrnBase& state, const Vec3& degrees);

/// Turns the model by the main camera's angles, which become 0.
void RotateObjectToView(TTsrnBase& state);

void PlaceObject(TTsrnBase& state, const Vec3& offset);

/// Scales about the origin. A factor of nearly 0 counts as 1.
void ScaleObject(TTsrnBase& state, Vec3 factors);

/// Scales what the model holds by the factors as they are, and neither measures it again nor tells the view.
void ScaleContents(tag_OBJECT_DATA& model, const Vec3& factors);

void ZeroAllZ(TTsrnBase& state);

}  // namespace tsrn
