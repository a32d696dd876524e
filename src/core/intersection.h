#pragma once

// Where lines meet planes, spheres and triangles. A line is endless and given by two of its points.

#include <array>
#include <optional>

#include "core/vector.h"

namespace tsrn {

struct PointOnLine {
    Vec3 point;
    double t = 0;  ///< 0 at the line's first point, 1 at its second
};

/// Empty when the line runs parallel to the plane.
std::optional<PointOnLine> IntersectLinePlane(const Vec3& p0, const Vec3& p1, const Vec3& onPlane, const Vec3& normal);

struct SphereHits {
    int count = 0;
    std::array<Vec3, 2> points{};  ///< the one furthest along the line comes first
};

SphereHits IntersectLineSphere(const Vec3& p1, const Vec3& p2, const Vec3& center, double radius);

/// Whether `p` lies in the triangle's plane, inside it or on its border.
bool IsPointInTriangle(const Vec3& p, const Vec3& a, const Vec3& b, const Vec3& c);

/// The foot of the perpendicular from `p`; empty when it falls beyond the ends, or they coincide.
std::optional<PointOnLine> ClosestPointOnSegment(const Vec3& p, const Vec3& a, const Vec3& b);

}  // namespace tsrn
