// Dropping what a mesh or an outline says twice. Of equal items the first stays, and all that stay keep their order.
#pragma once

#include "core/geometry.h"

namespace tsrn {

/// Drops the edges that repeat or have collapsed, the faces that repeat another's corners, in any order, or have
/// collapsed, and the vertices that no edge uses. Every index must be in range. Geometry that has collapsed altogether
/// leaves its first vertex.
void RemoveRepeats(Geometry& mesh);

/// Drops both halves of a quad that has the four corners of an earlier one, whichever diagonals they are cut along.
void RemoveDuplicateQuads(Geometry& mesh);

}  // namespace tsrn
