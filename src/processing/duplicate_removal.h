// Dropping what a mesh or an outline says twice. Of equal items the first stays, and all that stay keep their order.
#pragma once

#include "core/geometry.h"

namespace tsrn {

class LayerList;

/// Whether a quad goes that has the corners of an earlier one but is cut along the other diagonal.
enum class RepeatedQuads { Keep, Drop };

/// Drops the edges that repeat or have collapsed, the faces that repeat another's corners, in any order, or have
/// collapsed, and the vertices that no edge uses. But bodies that touch keep a wall each. Every index must be in range.
/// Geometry that has collapsed altogether leaves its first vertex.
void RemoveRepeats(Geometry& mesh, RepeatedQuads quads);

/// Makes those layers double-sided of which every face had a back that `RemoveRepeats` has dropped.
void ShowDroppedBacks(LayerList& layers);

}  // namespace tsrn
