#pragma once

#include "core/geometry.h"

namespace tsrn {

/// Appends a copy of `source`'s vertices, edges and faces, renumbered to follow those that `target` has. Where either
/// holds quads, the other's faces become single triangles. Point colours and colour bytes are left to the caller.
void AppendGeometry(Geometry& target, const Geometry& source);

}  // namespace tsrn
