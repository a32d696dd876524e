/*
 * Describes one piece of a polyline, straight or bent by a bulge, and gives points along it at a
 * sideways offset; the constructor works out the circle once so that PointAt needs only a step.
 */
#include "formats/dxf/entities/polyline_segment.h"

#include "core/angles.h"
#include "core/numbers.h"
#include "formats/dxf/entities/curves.h"

namespace tsrn::dxf {

PolylineSegment::PolylineSegment(const tag_VERTEX_NODE& start, const Vec3& end, int arcSegments)
    : start_(start),
      end_(end),
      chord_{ZeroIfBelow(end.x - start.position.x, kAxisParallel), ZeroIfBelow(end.y - start.position.y, kAxisParallel),
             0} {
    if (!IsArc()) return;
    // The bulge is the tangent of a quarter of the sweep.
    sweep_ = 4 * std::atan(start.bulge);
    steps_ = arcSegments != 0 ? arcSegments : ArcSegments(ToDegrees(std::abs(sweep_)));
    // From the start to the centre: half the chord plus a part square to it. A bulge of 1 sweeps
    // half a turn, which puts the centre mid-chord.
    const Vec3 toCenter = (chord_ + Vec3{-chord_.y, chord_.x, 0} / std::tan(sweep_ / 2)) / 2;
    center_ = start.position + toCenter;
    radius_ = VectorLength(toCenter);
    startAngle_ = std::atan2(-toCenter.y, -toCenter.x);
}

double PolylineSegment::Direction() const {
    // Avoids dividing by zero; a chord of no length counts as pointing down, which matches `right`
    // in PointAt.
    if (chord_.x == 0) return chord_.y > 0 ? kQuarterTurn : -kQuarterTurn;
    return ToDegrees(std::atan(chord_.y / chord_.x)) + (chord_.x < 0 ? kHalfTurn : 0);
}

Vec3 PolylineSegment::PointAt(int step, double offset) const {
    if (IsArc())
        return PointOnCircle(center_, radius_ + (sweep_ > 0 ? offset : -offset), startAngle_ + step * sweep_ / steps_);
    const Vec3& point = step == 0 ? start_.position : end_;
    if (offset == 0) return point;
    const Vec3 right = chord_ == Vec3{} ? Vec3{-1, 0, 0} : Vec3{chord_.y, -chord_.x, 0} / VectorLength(chord_);
    return point + right * offset;
}

}  // namespace tsrn::dxf
