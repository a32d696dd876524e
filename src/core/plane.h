#pragma once

#include <optional>
#include <span>

#include "core/vector.h"

namespace tsrn {

/// The points with a x + b y + c z + d = 0.
struct Plane {
    double a = 0, b = 0, c = 0, d = 0;

    Vec3 Normal() const { return {a, b, c}; }
    double SignedDistance(const Vec3& point) const { return DotProduct(Normal(), point) + d; }
};

/// The plane whose normal is (p2 - p1) x (p3 - p1), of unit length unless the points all but lie on a line.
/// Coefficients below 1e-6 are exactly 0.
Plane PlaneFromPoints(const Vec3& p1, const Vec3& p2, const Vec3& p3);

/// The plane's z above (x, y); 0 for an upright plane.
double PlaneHeightAt(double x, double y, const Plane& plane);

/// A plane from which no corner lies as far as `tolerance`; empty for a polygon that is bent or too small.
/// The normal's side says nothing about the polygon's winding.
std::optional<Plane> GetPolygonPlane(std::span<const Vec3> corners, double tolerance);

}  // namespace tsrn
