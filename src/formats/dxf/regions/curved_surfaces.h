// Regions that lie around an axis. Each builder returns an empty mesh when it cannot go on.
#pragma once

#include "formats/dxf/regions/loops.h"
#include "formats/dxf/regions/regions.h"

namespace tsrn::dxf {

/// A patch of a cylinder's wall, with any holes in it.
Geometry FillCylindricalRegion(TTsrnBase& state, const Loops& loops, const CircleAxis& axis);

/// A band of quads between two rims. The rim with fewer vertices repeats some.
Geometry LoftTwoLoops(const Loop& first, const Loop& second);

}  // namespace tsrn::dxf
