#pragma once

// Euler angles and quaternions. Euler angles are a Vec3 of the turns about x, y and z in degrees, whatever the order
// in which they are applied.

#include "core/vector.h"

namespace tsrn {

enum class EulerOrder { Xyz, Xzy, Yxz, Yzx, Zxy, Zyx };

/// Replaces angles whose first or last turn is a half turn by the other triple that gives the same rotation.
[[nodiscard]] Vec3 CanonicalizeEulerAngles(EulerOrder order, const Vec3& angles);

/// The angles for which the rotation in `matrix` is Ry * Rx * Rz.
Vec3 EulerAnglesFromMatrix(const Matrix4& matrix);

struct Quaternion {
    double x = 0, y = 0, z = 0, w = 1;
};

/// Of unit length, with components below 1e-6 made exactly 0. A zero quaternion gives no rotation.
[[nodiscard]] Quaternion NormalizeQuaternion(const Quaternion& q);

/// `axis` is expected to be of unit length.
Quaternion AxisAngleToQuaternion(const Vec3& axis, double degrees);

Matrix4 QuaternionToMatrix(const Quaternion& q);

}  // namespace tsrn
