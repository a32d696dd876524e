// Dropping what a mesh or an outline says twice. Of equal items the first stays, and all that stay keep their order.
#pragma once

#include <span>

#include "core/geometry.h"

namespace tsrn {

/// Replaces every vertex by its representative. Edges that then repeat or have collapsed go, as do the vertices that no
/// edge uses and the faces that repeat another's corners, in any order, or have collapsed. The edges and faces must be
/// sound beforehand (`RemoveBadEdgesAndFaces`). Geometry that collapses altogether leaves its first vertex.
void MergeVerticesAndRepeats(Geometry& mesh, std::span<const int> representatives);

/// Drops both halves of a quad that has the four corners of an earlier one, whichever diagonals they are cut along.
void RemoveDuplicateQuads(Geometry& mesh);

}  // namespace tsrn
