#pragma once

#include "formats/dxf/entity.h"

namespace tsrn::dxf {

/// The stretch of a polyline from one vertex to the next: straight, or an arc that its bulge describes.
class PolylineSegment {
public:
    /// `arcSegments` is 0 for as many as an arc of its span usually gets.
    PolylineSegment(const tag_VERTEX_NODE& start, const Vec3& end, int arcSegments);

    const tag_VERTEX_NODE& start() const { return start_; }
    bool IsArc() const { return std::abs(start_.bulge) > kNegligible; }
    /// The straight pieces that it is drawn with.
    int steps() const { return steps_; }
    /// Of the chord, in degrees from -90 to 270.
    double Direction() const;

    /// The point after `step` pieces, moved sideways by `offset` to the right of the way.
    Vec3 PointAt(int step, double offset = 0) const;
    double WidthAt(int step) const { return std::lerp(start_.startWidth, start_.endWidth, 1.0 * step / steps_); }

private:
    tag_VERTEX_NODE start_;
    Vec3 end_;
    Vec3 chord_;  ///< Level, and exactly along an axis where it nearly is.
    int steps_ = 1;

    Vec3 center_;
    double radius_ = 0;
    double startAngle_ = 0;
    double sweep_ = 0;  ///< In radians; anticlockwise when positive.
};

/// A difference in x or y below this counts as none.
inline constexpr double kAxisParallel = 1e-5;

}  // namespace tsrn::dxf
