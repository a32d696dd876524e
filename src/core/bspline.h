#pragma once

// Open uniform B-splines. The order is the degree plus one.

#include <span>
#include <vector>

#include "core/vector.h"

namespace tsrn {

/// The `controlCount + order` knots: `order` zeros, whole steps, and the last value `order` times.
std::vector<double> BSplineKnots(int controlCount, int order);

/// The curve at `u`. Knot spans are half open, so from the last knot on the result is the origin.
/// Costs the square of the order.
Vec3 BSplinePoint(std::span<const Vec3> controlPoints, std::span<const double> knots, int order, double u);

/// `count` points at equal steps of the parameter, the last of them exactly the last control point.
/// An order above the number of control points is lowered to it. Empty without control points or below 2 points.
std::vector<Vec3> BSplineCurve(std::span<const Vec3> controlPoints, int order, int count);

}  // namespace tsrn
