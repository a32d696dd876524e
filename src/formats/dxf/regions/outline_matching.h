// Making outlines that nearly meet, meet.
#pragma once

#include <span>

#include "formats/dxf/regions/regions.h"

namespace tsrn::dxf {

/// Where a polyline bounds several regions, in either direction, the later ones take the vertices of the first.
void MatchSharedOutlines(std::span<RegionBlock> regions);

/// Joins the ends that are left over, where an odd number of edges meets: the nearest first, and none that are farther
/// apart than `farthest`.
void SnapLooseEnds(Geometry& outline, double farthest);

}  // namespace tsrn::dxf
