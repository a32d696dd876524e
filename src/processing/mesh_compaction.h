#pragma once

#include "core/geometry.h"

namespace tsrn {

/// When any face has been cleared, removes the faces that lack three edges, and then the edges and vertices that no
/// face uses. What stays keeps its order. A mesh without a cleared face is left as it is.
void CompactMeshRecord(Geometry& mesh);

}  // namespace tsrn
