/*
 * Samples B-spline curves. BSplineCurve lays out the knots and steps the parameter, and
 * BSplinePoint finds the knot span and blends `order` control points by the weights from
 * BSplineBasis.
 */
#include "core/bspline.h"

#include <algorithm>

namespace tsrn {
namespace {

/// The values at `u` of the `order` basis functions that are not zero on knot span `span`, by the Cox-de Boor rule.
/// Entry j belongs to control point `span - order + 1 + j`.
std::vector<double> BSplineBasis(std::span<const double> knots, int span, int order, double u) {
    constexpr double kEmptySpan = 1e-12;
    const auto share = [](double basis, double part, double whole) {
        // Repeated knots make spans of no width, whose share counts as 0 instead of dividing by
        // zero.
        return whole < kEmptySpan ? 0 : basis * part / whole;
    };
    const int first = span - order + 1;
    // The extra entry stays 0, as the last step of each round reads one past its own. Ascending
    // order lets the rounds work in place.
    std::vector<double> basis(order + 1, 0.0);
    basis[order - 1] = 1;
    for (int t = 2; t <= order; ++t) {
        for (int i = span - t + 1; i <= span; ++i) {
            basis[i - first] = share(basis[i - first], u - knots[i], knots[i + t - 1] - knots[i]) +
                               share(basis[i - first + 1], knots[i + t] - u, knots[i + t] - knots[i + 1]);
        }
    }
    basis.pop_back();
    return basis;
}

}  // namespace

std::vector<double> BSplineKnots(int controlCount, int order) {
    std::vector<double> knots;
    knots.reserve(controlCount + order);
    // For 4 control points and order 3 this gives 0, 0, 0, 1, 2, 2, 2.
    for (int j = 0; j < controlCount + order; ++j) knots.push_back(std::max(std::min(j, controlCount) - order + 1, 0));
    return knots;
}

Vec3 BSplinePoint(std::span<const Vec3> controlPoints, std::span<const double> knots, int order, double u) {
    // Takes the last knot not above `u`. With those knots, u = 1 gives span 3 and control points 1
    // to 3.
    const int span = static_cast<int>(std::ranges::upper_bound(knots, u) - knots.begin()) - 1;
    if (span < order - 1 || span >= std::ssize(controlPoints)) return {};
    Vec3 point;
    int control = span - order + 1;
    for (const double weight : BSplineBasis(knots, span, order, u)) point += controlPoints[control++] * weight;
    return point;
}

std::vector<Vec3> BSplineCurve(std::span<const Vec3> controlPoints, int order, int count) {
    if (controlPoints.empty() || count < 2) return {};
    const int controlCount = static_cast<int>(controlPoints.size());
    order = std::clamp(order, 1, controlCount);
    const std::vector<double> knots = BSplineKnots(controlCount, order);
    const double step = knots.back() / (count - 1);

    std::vector<Vec3> points;
    points.reserve(count);
    for (double u = 0; std::ssize(points) < count - 1; u += step) {
        points.push_back(BSplinePoint(controlPoints, knots, order, u));
    }
    // The end parameter lies outside the last half-open span and would give the origin.
    points.push_back(controlPoints.back());
    return points;
}

}  // namespace tsrn
