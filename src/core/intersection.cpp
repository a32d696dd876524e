/*
 * Intersects lines with planes and spheres, and tests points against triangles and segments.
 * Results on a line carry a parameter t, 0 at its first point and 1 at its second; misses and
 * degenerate input come back as an empty result or false.
 */
#include "core/intersection.h"

#include <algorithm>

#include "core/numbers.h"

namespace tsrn {

std::optional<PointOnLine> IntersectLinePlane(const Vec3& p0, const Vec3& p1, const Vec3& onPlane, const Vec3& normal) {
    constexpr double kParallel = 1e-14;
    const Vec3 direction = p1 - p0;
    const double approach = DotProduct(normal, direction);
    if (std::abs(approach) < kParallel) return std::nullopt;
    // The line is unbounded, so t may lie outside 0 to 1. From z = 0 to z = 4, the plane z = 1
    // gives t = 0.25.
    const double t = DotProduct(normal, onPlane - p0) / approach;
    return PointOnLine{p0 + direction * t, t};
}

SphereHits IntersectLineSphere(const Vec3& p1, const Vec3& p2, const Vec3& center, double radius) {
    constexpr double kTangent = 1e-9;
    constexpr double kShortestSquaredLine = 1e-6;
    const Vec3 direction = p2 - p1;
    const Vec3 start = p1 - center;
    const double a = DotProduct(direction, direction);
    const double b = 2 * DotProduct(direction, start);
    const double c = DotProduct(start, start) - radius * radius;
    const double discriminant = ZeroIfBelow(b * b - 4 * a * c, kTangent);
    // The negated comparison also turns away NaN.
    if (a < kShortestSquaredLine || !(discriminant >= 0)) return {};

    const auto pointAt = [&](double root) { return p1 + direction * ((-b + root) / (2 * a)); };
    if (discriminant == 0) return {1, {pointAt(0)}};
    const double root = std::sqrt(discriminant);
    // The hit farther along the direction comes first. From x = -2 to 2 through a unit sphere at
    // the origin, a = 16, b = -16 and c = 3 give a root of 8, hence x = 1, then x = -1.
    return {2, {pointAt(root), pointAt(-root)}};
}

bool IsPointInTriangle(const Vec3& p, const Vec3& a, const Vec3& b, const Vec3& c) {
    constexpr double kTolerance = 1e-6;
    const Vec3 u = b - a, v = c - a, w = p - a;
    const Vec3 normal = CrossProduct(u, v);
    const double area = VectorLength(normal);
    if (!(area > 0)) return false;
    // In shares of the triangle, or rounding would miss large ones. The slack leaves no gap between neighbours.
    const double height = DotProduct(w, normal) / area / std::max({1.0, VectorLength(u), VectorLength(v)});
    // The weights of b and c when p is written as a + r * u + s * v. Halfway between b and c both
    // are 0.5, and their sum of 1 still counts as inside.
    const double r = DotProduct(CrossProduct(w, v), normal) / area / area,
                 s = DotProduct(CrossProduct(u, w), normal) / area / area;
    return std::abs(height) <= kTolerance && r >= -kTolerance && s >= -kTolerance && r + s <= 1 + kTolerance;
}

std::optional<PointOnLine> ClosestPointOnSegment(const Vec3& p, const Vec3& a, const Vec3& b) {
    const Vec3 direction = b - a;
    const double squaredLength = DotProduct(direction, direction);
    if (squaredLength == 0) return std::nullopt;
    const double t = DotProduct(p - a, direction) / squaredLength;
    // A foot beyond either end yields nothing rather than the nearer end. On a segment from x = 0
    // to 4, a point at x = 5 has t = 1.25 and is rejected.
    if (!(t >= 0 && t <= 1)) return std::nullopt;
    return PointOnLine{a + direction * t, t};
}

}  // namespace tsrn
