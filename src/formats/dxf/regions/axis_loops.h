// Loops seen from an axis that they lie around.
#pragma once

#include <bitset>

#include "formats/dxf/regions/loops.h"

namespace tsrn::dxf {

struct AxisPoint {
    Vec3 position;
    Vec3 local;    ///< With the axis as z.
    double angle;  ///< About the axis, in degrees from 0 to 360.
};

using AxisLoop = std::vector<AxisPoint>;
using AxisLoops = std::vector<AxisLoop>;

/// The loops about the axis that runs from `origin` through `towards`.
AxisLoops ComputeAxisFrame(const Loops& loops, const Vec3& origin, const Vec3& towards);

/// Makes a loop begin at its smallest angle and run towards larger ones.
void StartLoopAtSmallestAngle(AxisLoop& loop);

/// One bit for each whole degree from 0 to 360: whether an edge passes there.
class AngleCoverage {
public:
    void MarkCoveredAngles(const AxisLoop& loop);
    bool CoversSeam() const { return covered_[0] || covered_[kLastDegree]; }
    /// 0 when there is none.
    int FirstUncoveredDegree() const;

private:
    static constexpr int kLastDegree = 360;

    void Mark(int first, int last);

    std::bitset<kLastDegree + 1> covered_;
};

/// Makes the angles count from `degree`.
void MoveSeam(AxisLoops& loops, int degree);

/// The loops rolled out: x runs around the axis at the first point's distance from it, and y along it.
Loops UnrollAboutAxis(const AxisLoops& loops);

}  // namespace tsrn::dxf
