#pragma once

#include "formats/dxf/regions/loops.h"

namespace tsrn::dxf {

/// The wall of a pipe: two rims, and holes between them. It is cut open along its length, where possible beside the
/// holes, and filled as if flat. Empty when it is not clear which loops are the rims.
Geometry FillSeamedSurface(TTsrnBase& state, const Loops& loops);

}  // namespace tsrn::dxf
