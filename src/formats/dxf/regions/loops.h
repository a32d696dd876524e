// The closed loops that bound a region.
#pragma once

#include <span>
#include <vector>

#include "core/box.h"
#include "core/geometry.h"
#include "core/geometry_measures.h"

namespace tsrn {
class TTsrnBase;
}

namespace tsrn::dxf {

using Loop = std::vector<Vec3>;
using Loops = std::vector<Loop>;

inline constexpr std::size_t kMostFilledVertices = 1000;
/// How far apart the same vertex may lie in two outlines, unless they are smaller than 1.
inline constexpr double kRegionTolerance = 0.001;
/// How far the points of a flat loop may lie from its plane.
inline constexpr double kPlanarWithin = 0.01;

Loop AllPointsOf(const Loops& loops);

inline Vec3 LoopBoxCentre(const Loop& loop) {
    return BoxAround(loop).Center();
}
/// The largest of its sides.
double SizeOf(const Box& box);
/// `kRegionTolerance`, or less for a small outline.
double RegionToleranceOf(const Box& outline);
/// Whether `inner` sticks out of `outer` by less than 1, and by less than a twentieth of its size.
bool NearlyContains(const Box& outer, const Box& inner);

/// The loops that the edges form; none unless every edge lies on a loop of three or more.
Loops OrderOutlineLoops(const Geometry& outline);

/// A mesh over the points of `loops`, cut as the same loops are when they lie `flat`. Empty for too many points.
Geometry FillPlanarRegion(TTsrnBase& state, const Loops& loops, const Loops& flat);

}  // namespace tsrn::dxf
