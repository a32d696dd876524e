/*
 * Builds surfaces around an axis from loops described by angle and height. A cylinder patch is
 * triangulated on its unrolled loops and keeps the original points, while a loft pairs the
 * vertices of two rims by angle.
 */
#include "formats/dxf/regions/curved_surfaces.h"

#include "core/geometry_measures.h"
#include "formats/dxf/entities/curves.h"
#include "formats/dxf/regions/axis_loops.h"

namespace tsrn::dxf {

Geometry FillCylindricalRegion(TTsrnBase& state, const Loops& loops, const CircleAxis& axis) {
    const bool rises = axis.center.z < axis.above.z;
    AxisLoops framed = ComputeAxisFrame(loops, rises ? axis.center : axis.above, rises ? axis.above : axis.center);
    AngleCoverage coverage;
    for (const AxisLoop& loop : framed) coverage.MarkCoveredAngles(loop);
    // An edge across the seam would stretch over the whole unrolled sheet, so the seam moves to a
    // degree without edges. If all are covered the degree is 0 and the angles stay.
    if (coverage.CoversSeam()) MoveSeam(framed, coverage.FirstUncoveredDegree());
    return FillPlanarRegion(state, loops, UnrollAboutAxis(framed));
}

Geometry LoftTwoLoops(const Loop& first, const Loop& second) {
    constexpr std::size_t kFewestColumns = 4;
    const Loops rims = first.size() > second.size() ? Loops{first, second} : Loops{second, first};
    if (rims[0].size() < kFewestColumns) return {};
    AxisLoops framed = ComputeAxisFrame(rims, LoopBoxCentre(rims[0]), LoopBoxCentre(rims[1]));
    for (AxisLoop& rim : framed) StartLoopAtSmallestAngle(rim);
    const AxisLoop& larger = framed[0];
    const AxisLoop& smaller = framed[1];

    Geometry band;
    for (const AxisPoint& point : larger) band.AddVertex(point.position);
    std::size_t column = 0;
    for (std::size_t index = 0; index < smaller.size(); ++index) {
        const std::size_t stillToCome = smaller.size() - 1 - index;
        do {
            band.AddVertex(smaller[index].position);
            // Both rows need equal length. A vertex repeats while the larger rim's next angle is
            // not beyond its own, but leaves a column for each one to come; the last fills the
            // rest. Rims at 0, 90, 180, 270 and 0, 120, 240 give a second row of 0, 120, 240, 240.
            ++column;
        } while (column + stillToCome < larger.size() &&
                 (stillToCome == 0 || larger[column].angle <= smaller[index].angle));
    }
    BuildCountedGrid(band, 2, GridClosure::Columns);
    return band;
}

}  // namespace tsrn::dxf
