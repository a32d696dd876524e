#pragma once

#include "core/vector.h"

namespace tsrn {

inline double PointDistance(const Vec3& a, const Vec3& b) {
    return VectorLength(b - a);
}

/// Whether two points differ by less than `tolerance` on every axis.
inline bool AreNear(const Vec3& a, const Vec3& b, double tolerance) {
    return std::abs(a.x - b.x) < tolerance && std::abs(a.y - b.y) < tolerance && std::abs(a.z - b.z) < tolerance;
}

inline bool IsFinite(const Vec3& v) {
    return std::isfinite(v.x) && std::isfinite(v.y) && std::isfinite(v.z);
}

/// Each coordinate that is NaN or infinite becomes 0.
[[nodiscard]] Vec3 SanitizeVector(const Vec3& v);

/// The unit vector, with components below 1e-14 made exactly 0. Zero for a vector too short or too long to measure.
[[nodiscard]] Vec3 NormalizeVector(const Vec3& v);

/// The unit normal on the side from which the corners appear to run clockwise: the outside of a stored face.
inline Vec3 FaceNormal(const Vec3& p1, const Vec3& p2, const Vec3& p3) {
    return NormalizeVector(CrossProduct(p3 - p1, p2 - p1));
}

/// In degrees, 0 to 180; 0 when either vector is zero, or they are too long to measure.
double AngleBetweenVectors(const Vec3& a, const Vec3& b);

/// Whether the corner angles add up to 360 degrees within one. A bent, concave or crossed quad has less.
bool IsFlatConvexQuad(const Vec3& p1, const Vec3& p2, const Vec3& p3, const Vec3& p4);

}  // namespace tsrn
