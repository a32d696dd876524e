/*
 * Turns a record's vertices about a point; a direction is brought onto +Z by a turn about Y that
 * clears x, then one about X that clears y.
 */
#include "processing/record_orientation.h"

#include <algorithm>
#include <cmath>

#include "core/angles.h"
#include "processing/face_normals.h"

namespace tsrn {
namespace {

double AsinDegrees(double sine) {
    // Rounding can push a sine just past 1, where `asin` would give NaN.
    return ToDegrees(std::asin(std::clamp(sine, -1.0, 1.0)));
}

/// `unit` has exact zeros for its negligible components.
Vec3 AnglesOntoZ(const Vec3& unit) {
    const bool pointsDown = unit.z < 0;
    if (unit.x != 0 && unit.y == 0) return {0, pointsDown ? kHalfTurn - AsinDegrees(unit.x) : AsinDegrees(unit.x), 0};

    // The sine alone cannot tell up from down: y 0.6 gives -36.87 degrees with z 0.8, but -143.13
    // with z -0.8.
    const double aboutX = pointsDown ? AsinDegrees(unit.y) - kHalfTurn : -AsinDegrees(unit.y);
    // With y at 1 the cosine is next to nothing, so an x of exactly 0 must skip the division.
    return {aboutX, unit.x == 0 ? 0 : AsinDegrees(unit.x / std::cos(ToRadians(aboutX))), 0};
}

void TurnAbout(Geometry& record, const Vec3& center, const Matrix4& rotation) {
    const Matrix4 matrix = Mat4Translate(center) * rotation * Mat4Translate(-center);
    for (tag_FVECTOR& vertex : record.vertices) vertex.position = matrix * vertex.position;
}

}  // namespace

Matrix4 RotationOntoZ(const Vec3& direction) {
    const Vec3 angles = AnglesOntoZ(NormalizeXYZ(direction));
    return Mat4RotateX(-angles.x) * Mat4RotateY(-angles.y);
}

Vec3 OrientRecordToDirection(Geometry& record, const Vec3& center, const Vec3& direction) {
    TurnAbout(record, center, RotationOntoZ(direction));
    return AnglesOntoZ(NormalizeXYZ(direction));
}

void RotateRecordAboutPoint(Geometry& record, const Vec3& center, const Vec3& degrees) {
    // Z turns first and Y last, the reverse of `RotationOntoZ`, so negated angles cancel its turns
    // one by one.
    TurnAbout(record, center, Mat4RotateY(-degrees.y) * Mat4RotateX(-degrees.x) * Mat4RotateZ(-degrees.z));
}

}  // namespace tsrn
