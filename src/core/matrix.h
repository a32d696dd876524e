#pragma once

// Making and applying 4 x 4 matrices. They act on column vectors: `a * b` applies b first.

#include <optional>

#include "core/vector.h"

namespace tsrn {

Matrix4 Mat4Multiply(const Matrix4& a, const Matrix4& b);
inline Matrix4 operator*(const Matrix4& a, const Matrix4& b) {
    return Mat4Multiply(a, b);
}

/// A direction under the matrix: the translation does not move it.
constexpr Vec3 TransformDirection(const Matrix4& m, const Vec3& v) {
    return {m[0][0] * v.x + m[0][1] * v.y + m[0][2] * v.z, m[1][0] * v.x + m[1][1] * v.y + m[1][2] * v.z,
            m[2][0] * v.x + m[2][1] * v.y + m[2][2] * v.z};
}

constexpr Vec3 TranslationOf(const Matrix4& m) {
    return {m[0][3], m[1][3], m[2][3]};
}

/// A point under the matrix, whose bottom row is not read.
constexpr Vec3 operator*(const Matrix4& m, const Vec3& point) {
    return TransformDirection(m, point) + TranslationOf(m);
}

Matrix4 Mat4Translate(const Vec3& offset);
Matrix4 Mat4Scale(const Vec3& factors);

/// Right-handed turns: anticlockwise seen from the positive end of the axis. For the transpose, negate the angle.
Matrix4 Mat4RotateX(double degrees);
Matrix4 Mat4RotateY(double degrees);
Matrix4 Mat4RotateZ(double degrees);

/// The determinant of the upper-left 3 x 3 block; negative for a matrix that mirrors.
double Mat4Determinant(const Matrix4& matrix);

/// The inverse of a matrix whose bottom row is 0 0 0 1; empty when it is singular.
std::optional<Matrix4> Mat4InvertAffine(const Matrix4& matrix);

}  // namespace tsrn
