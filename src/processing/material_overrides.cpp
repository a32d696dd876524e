/*
 * Copies each flagged property of one material to all layers, and asks for a full refresh only if
 * there is a flagged one.
 */
#include "processing/material_overrides.h"

#include "core/model.h"

namespace tsrn {

void ApplyMaterialOverrides(const MaterialOverrides& overrides, tag_OBJECT_DATA& model) {
    for (const auto& copyProperty : overrides.flagged) {
        for (tag_LAYER_DATA& layer : model.layers) copyProperty(overrides.material, layer.material);
        model.refreshFlag = Refresh::Everything;
    }
}

}  // namespace tsrn
