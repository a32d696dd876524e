// Taking the sea, or all that lies below some height, out of a grid mesh.
#pragma once

#include "core/geometry.h"
#include "core/options.h"

namespace tsrn {

/// Drops the faces that lie wholly at sea level, or wholly at or below `threshold`, and the edges that only they
/// used. All vertices stay; in the second case those below the threshold are lifted up to it.
void DropLowGridFaces(Geometry& mesh, MeshToLandscapeOptions::DropMode mode, double threshold);

}  // namespace tsrn
