#pragma once

#include "core/geometry.h"

namespace tsrn {

/// Vertices that are no farther apart on any axis become one, unless a host says otherwise.
inline constexpr double kCoincidentWithin = 1e-8;

/// Replaces each vertex by a representative no further from it than `tolerance` on any axis. The representatives keep
/// their positions and their order. The edges and faces must name only vertices that are there, and may afterwards be
/// collapsed or repeated.
///
/// Each vertex in turn joins the first representative that is near enough, or else becomes one, so no two that are left
/// lie within the tolerance, which must be positive. A vertex with a coordinate that is not finite stays alone.
void WeldVertices(Geometry& mesh, const Vec3& tolerance);

}  // namespace tsrn
