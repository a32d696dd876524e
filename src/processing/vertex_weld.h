#pragma once

#include "core/geometry.h"

namespace tsrn {

/// Replaces each vertex by a representative no further from it than `tolerance` on any axis. The representatives keep
/// their positions and their order. The edges and faces must name only vertices that are there, and may afterwards be
/// collapsed or repeated.
///
/// The vertices are sorted by x, y and z, coordinates within the tolerance counting as equal. Each then joins the
/// representative before it if that is near enough, and otherwise becomes the next. A vertex with a coordinate that is
/// not finite stays alone.
void WeldVertices(Geometry& mesh, const Vec3& tolerance);

}  // namespace tsrn
