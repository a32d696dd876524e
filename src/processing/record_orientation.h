// Turning one record, as the builder of regions does to lay an outline flat and to put it back.
#pragma once

#include "core/geometry.h"
#include "core/matrix.h"

namespace tsrn {

/// The turn about the origin after which `direction` points along +Z.
Matrix4 RotationOntoZ(const Vec3& direction);

/// Turns the record about `center` until `direction` points along +Z, and returns the X and Y angles used, in degrees.
Vec3 OrientRecordToDirection(Geometry& record, const Vec3& center, const Vec3& direction);

/// Turns the record clockwise about `center`: about Z, then X, then Y. The negated angles of `OrientRecordToDirection`
/// undo its turn.
void RotateRecordAboutPoint(Geometry& record, const Vec3& center, const Vec3& degrees);

}  // namespace tsrn
