/*
 * Each step over the whole model leaves its result or a done mark in the preparation object of the
 * model's layers, so a later call that gets the same object skips the work.
 */
#include "io/mesh/whole_model_steps.h"

#include <algorithm>
#include <utility>

#include "core/state.h"
#include "core/write_preparation.h"

namespace tsrn {

bool ModelHasQuads(const tag_OBJECT_DATA& model) {
    const auto prepared = model.layers.Preparation();
    // A stored false counts as an answer too, so a model without quads is not scanned again.
    if (!prepared->hasQuads) prepared->hasQuads = std::ranges::any_of(model.dxfDataList, &tag_DXF_DATA::quadCount);
    return *prepared->hasQuads;
}

void CountLayersForWrite(TTsrnBase& state) {
    if (!std::exchange(state.model().layers.Preparation()->layersCounted, true)) state.CountLayerData();
}

void SaveParentsForWrite(const tag_OBJECT_DATA& model) {
    if (!std::exchange(model.layers.Preparation()->parentsSaved, true)) model.layerTree.SaveLayerParents(model.layers);
}

bool IsEmptyOutputAFailure(const tag_OBJECT_DATA& model) {
    return model.layers.soleOutput() == nullptr;
}

}  // namespace tsrn
