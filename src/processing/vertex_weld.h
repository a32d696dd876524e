#pragma once

#include <vector>

#include "core/geometry.h"

namespace tsrn {

/// Finds, for each vertex, the index of the one that is to stand for it: its own, or that of a vertex no further from
/// it than `tolerance` on any axis.
///
/// The vertices are sorted by x, y and z, coordinates within the tolerance counting as equal. Each then joins the
/// representative before it if that is near enough, and otherwise becomes the next. A vertex with a coordinate that is
/// not finite stays alone.
std::vector<int> FindRepresentatives(const tag_FVECTORS& vertices, const Vec3& tolerance);

}  // namespace tsrn
