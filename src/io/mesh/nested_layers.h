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
    Vec3 offset = {};  ///< Of a placed layer's pivot from that of the nearest placed layer above it, unscaled.
};

using NestedLayerVisit = std::function<void(const NestedLayer&)>;

struct NestingRules {
    bool placesUnwritten = false;         ///< Layers that are not written are placed at their pivots too.
    bool skipsUnwrittenBranches = false;  ///< A branch in which nothing is written may be left out.
    bool treeOnly = false;                ///< The writer itself sees to the layers that the tree lacks.
};

/// Calls `enter` before and `leave` after the children of each node. Output layers that the tree lacks follow at the
/// top level, which is placed from `top`. Meanwhile the output origin is the pivot of the innermost placed layer.
void WalkNestedLayers(TTsrnBase& state, const Vec3& top, const NestedLayerVisit& enter, const NestedLayerVisit& leave,
                      NestingRules rules = {});

}  // namespace tsrn
