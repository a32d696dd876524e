// A mesh at one of the levels that its collapse order offers.
#pragma once

#include "core/geometry.h"
#include "tools/reduction/edge_collapse.h"

namespace tsrn {

/// How many faces are left at a level.
int CountReducedFaces(const Geometry& mesh, const tag_POLY_REDUCE& order, int level);

/// The vertices and faces at a level, without edges. Each face keeps all that it carries, but texture coordinates and
/// corner colours follow the corners to their new vertices, on their own side of a seam.
Geometry BuildReducedMesh(const Geometry& mesh, const tag_POLY_REDUCE& order, int level);

}  // namespace tsrn
