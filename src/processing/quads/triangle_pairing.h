#pragma once

#include "core/geometry.h"

namespace tsrn {

/// How far a quad may be from a flat rectangle, in degrees.
struct QuadAngles {
    double fold = 0;    ///< Between the normals of its two triangles.
    double corner = 0;  ///< At the two ends of its diagonal.
};

/// Links neighbouring triangles into flat convex quads, the most rectangular first and from the mesh's border inwards.
/// Existing quads stay, every other face ends as a single triangle, and the mesh's two counts are set.
void PairRecordTriangles(Geometry& mesh, QuadAngles limits);

}  // namespace tsrn
