/*
 * Describes loops by their angle about an axis and their height along it, so that a curved wall
 * can be laid flat. ComputeAxisFrame comes first and supplies the angles that the other functions
 * read or change. For unrolling, AngleCoverage finds a degree that no marked edge passes, and
 * MoveSeam makes the angles start there. The order of loops and points survives these steps;
 * StartLoopAtSmallestAngle alone reorders a loop.
 */
#include "formats/dxf/regions/axis_loops.h"

#include "core/angles.h"
#include "core/numbers.h"
#include "processing/record_orientation.h"

namespace tsrn::dxf {
namespace {

/// A point that rounding has put just below the seam counts as lying on it.
double AngleAboutZ(const Vec3& local) {
    constexpr double kOnSeam = 0.05;
    const double angle = SanitizeDouble(ToDegrees(std::atan2(local.y, local.x)));
    // An angle of -90 becomes 270, but -0.03 becomes 0.03 and not 359.97.
    return angle < -kOnSeam ? angle + kFullTurn : std::abs(angle);
}

// A quadrant includes its upper limit: 90 is in quadrant 0, 90.5 in 1 and 360 in 3. The lower
// bound of 0 is for the angle 0 itself.
int QuadrantOf(double angle) {
    return std::max(static_cast<int>(std::ceil(angle / kQuarterTurn)) - 1, 0);
}

}  // namespace

AxisLoops ComputeAxisFrame(const Loops& loops, const Vec3& origin, const Vec3& towards) {
    const Matrix4 rotation = RotationOntoZ(towards - origin);
    AxisLoops framed;
    for (const Loop& loop : loops) {
        framed.emplace_back();
        for (const Vec3& point : loop) {
            const Vec3 local = rotation * (point - origin);
            framed.back().push_back({point, local, AngleAboutZ(local)});
        }
    }
    return framed;
}

// Needs two points or more. Angles 90, 0, 270, 180 are first rotated to 0, 270, 180, 90, and as
// 270 exceeds 90 the tail is reversed to give 0, 90, 180, 270.
void StartLoopAtSmallestAngle(AxisLoop& loop) {
    std::ranges::rotate(loop, std::ranges::min_element(loop, {}, &AxisPoint::angle));
    if (loop[1].angle > loop.back().angle) std::reverse(loop.begin() + 1, loop.end());
}

void AngleCoverage::MarkCoveredAngles(const AxisLoop& loop) {
    constexpr int kFirstToFourth = 3;
    for (std::size_t index = 0; index < loop.size(); ++index) {
        const auto [low, high] = std::minmax(loop[index].angle, loop[(index + 1) % loop.size()].angle);
        const int quadrants = QuadrantOf(high) - QuadrantOf(low);
        // Ends in the same or neighbouring quadrants are joined directly. Ends at 10 and 350 lie
        // three quadrants apart, so that edge crosses the seam and marks 0 to 10 and 350 to 360.
        // Two quadrants apart, either way round is possible and nothing is marked.
        if (quadrants <= 1) {
            Mark(static_cast<int>(low), static_cast<int>(high));
        } else if (quadrants == kFirstToFourth) {
            Mark(0, static_cast<int>(low));
            Mark(static_cast<int>(high), kLastDegree);
        }
    }
}

int AngleCoverage::FirstUncoveredDegree() const {
    for (int degree = 0; degree <= kLastDegree; ++degree) {
        if (!covered_[degree]) return degree;
    }
    return 0;
}

void AngleCoverage::Mark(int first, int last) {
    for (int degree = first; degree <= last; ++degree) covered_.set(degree);
}

void MoveSeam(AxisLoops& loops, int degree) {
    for (AxisLoop& loop : loops) {
        // With degree 90, an angle of 100 becomes 10 and one of 80 becomes 350. The local position
        // does not turn along.
        for (AxisPoint& point : loop) point.angle += point.angle < degree ? kFullTurn - degree : -degree;
    }
}

Loops UnrollAboutAxis(const AxisLoops& loops) {
    const Vec3& first = loops.front().front().local;
    const double radius = std::hypot(first.x, first.y);
    Loops flat;
    for (const AxisLoop& loop : loops) {
        flat.emplace_back();
        for (const AxisPoint& point : loop) flat.back().push_back({ToRadians(point.angle) * radius, point.local.z, 0});
    }
    return flat;
}

}  // namespace tsrn::dxf
