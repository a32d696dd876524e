#pragma once

#include "core/model.h"

namespace tsrn {

/// Has the views rebuild a layer before they next draw, along with whatever they were to rebuild already.
inline void MarkLayerChanged(tag_OBJECT_DATA& model, tag_LAYER_DATA& layer) {
    layer.changed = true;
    if (model.refreshFlag == Refresh::Nothing) model.refreshFlag = Refresh::ChangedLayers;
}

}  // namespace tsrn
