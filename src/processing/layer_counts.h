#pragma once

#include "core/geometry_record.h"
#include "core/state_facet.h"

namespace tsrn {

/// Keeps the totals of the layers and of the model.
class LayerCounts : public StateFacet<LayerCounts> {
public:
    /// Sets each layer's `counts` from its records in the main list, and the model's totals.
    void CountLayerData();

    /// Sets one layer's `counts` and `bounds` from the main list.
    static void CountOneLayerData(tag_LAYER_DATA& layer);

    /// Counts triangles and quads anew. If the model has any quad, all of its faces are classified and the view shows
    /// quads.
    void RecountQuads();

    void UpdateHasQuadsFlag();

    /// `CountLayerData`. Then deletes the layers that nothing has vertices on, and the group nodes of the layer tree.
    void DeleteEmptyLayers(bool deleteTreeNodes = true);
};

}  // namespace tsrn
