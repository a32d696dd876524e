// The layer tree as the writers see it that place each layer about its pivot.
#pragma once

#include <functional>

#include "core/vector.h"

namespace tsrn {

class TTsrnBase;
class tag_LAYER_DATA;

struct NestedLayer {
    const tag_LAYER_DATA* layer = nullptr;  ///< Null for a group.
    bool isWritten = false;
    bool hasChildren = false;
    Vec3 offset = {};  ///< Of a written layer's pivot from that of the nearest written layer above it, unscaled.
};

/// With `Written`, a branch of the tree in which nothing is written may be left out.
enum class NestedBranches { All, Written };

using NestedLayerVisit = std::function<void(const NestedLayer&)>;

/// Calls `enter` before and `leave` after the children of each node. Output layers that the tree lacks follow at the
/// top level, which is placed from `top`. Meanwhile the output origin is the pivot of the innermost written layer.
void WalkNestedLayers(TTsrnBase& state, const Vec3& top, const NestedLayerVisit& enter, const NestedLayerVisit& leave,
                      NestedBranches branches = NestedBranches::All);

}  // namespace tsrn
