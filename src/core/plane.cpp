/*
 * Fits planes to points and polygons. GetPolygonPlane boxes the corners, has SpanningPoints pick
 * three points, passes them to PlaneFromPoints and accepts the plane only if every corner lies
 * near it. Its exact comparisons with 0 rely on PlaneFromPoints having cleared tiny coefficients.
 */
#include "core/plane.h"

#include <array>

#include "core/geometry_measures.h"
#include "core/numbers.h"

namespace tsrn {
namespace {

constexpr double kNegligibleCoefficient = 1e-6;

using Triple = std::array<Vec3, 3>;

// A box thinner than 0.01 along an axis gives three points on its low face, hence a plane square
// to that axis with its normal along +x, -y or +z. Other polygons supply three of their own
// corners.
Triple SpanningPoints(std::span<const Vec3> corners, const Vec3& low, const Vec3& high) {
    constexpr double kFlatExtent = 0.01;
    const Vec3 center = (low + high) * 0.5;
    if (high.x - low.x < kFlatExtent) return {Vec3{low.x, center.y, high.z}, low, Vec3{low.x, high.y, low.z}};
    if (high.y - low.y < kFlatExtent) return {Vec3{center.x, low.y, high.z}, low, Vec3{high.x, low.y, low.z}};
    if (high.z - low.z < kFlatExtent) return {Vec3{center.x, high.y, low.z}, low, Vec3{high.x, low.y, low.z}};
    const auto [a, b, c] = ChooseAnchors(corners);
    return {corners[a], corners[b], corners[c]};
}

bool IsSpeck(const Vec3& low, const Vec3& high) {
    constexpr double kSpeckExtent = 0.001;
    return std::max({high.x - low.x, high.y - low.y, high.z - low.z, std::abs(high.x - high.y),
                     std::abs(high.x - high.z)}) < kSpeckExtent;
}

}  // namespace

Plane PlaneFromPoints(const Vec3& p1, const Vec3& p2, const Vec3& p3) {
    const Vec3 normal = CrossProduct(p2 - p1, p3 - p1);
    const double length = VectorLength(normal);
    // Points almost on a line keep their tiny normal instead of being divided by nearly 0. For
    // (0,0,2), (2,0,2) and (0,3,2) the normal is (0,0,6), the divisor 6 and d = -12 / 6 = -2.
    const double divisor = length > kNegligibleCoefficient ? length : 1.0;
    const auto coefficient = [divisor](double value) { return ZeroIfBelow(value / divisor, kNegligibleCoefficient); };
    return {coefficient(normal.x), coefficient(normal.y), coefficient(normal.z), coefficient(-DotProduct(p1, normal))};
}

double PlaneHeightAt(double x, double y, const Plane& plane) {
    if (std::abs(plane.c) < kNegligibleCoefficient) return 0;
    return -(plane.a * x + plane.b * y + plane.d) / plane.c;
}

std::optional<Plane> GetPolygonPlane(std::span<const Vec3> corners, double tolerance) {
    if (corners.size() < 3) return std::nullopt;
    Vec3 low = corners.front();
    Vec3 high = low;
    for (const Vec3& p : corners) {
        low = {std::min(low.x, p.x), std::min(low.y, p.y), std::min(low.z, p.z)};
        high = {std::max(high.x, p.x), std::max(high.y, p.y), std::max(high.z, p.z)};
    }
    if (IsSpeck(low, high)) return std::nullopt;

    const auto [p1, p2, p3] = SpanningPoints(corners, low, high);
    const Plane plane = PlaneFromPoints(p1, p2, p3);
    // Points on a line define no plane, and with a zero normal the test below would compare
    // nothing but d.
    if (plane.a == 0 && plane.b == 0 && plane.c == 0) return std::nullopt;
    // The comparison is strict, so a tolerance of 0 rejects even a perfectly flat polygon.
    const auto isNear = [&](const Vec3& corner) { return std::abs(plane.SignedDistance(corner)) < tolerance; };
    return std::ranges::all_of(corners, isNear) ? std::optional(plane) : std::nullopt;
}

}  // namespace tsrn
