// Taking the sea, or all that lies below some height, out of a grid mesh.
#pragma once

#include "core/geometry.h"
#include "core/options.h"

namespace tsrn {

/// Drops the faces that lie wholly at sea level, or wholly at or below `threshold`, and the edges and vertices that
/// only they used. In the second case what is left below the threshold is lifted up to it.
void DropLowGridFaces(Geometry& mesh, MeshToLandscapeOptions::DropMode mode, double threshold);

}  // namespace tsrn
