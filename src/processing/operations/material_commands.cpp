/*
 * Runs one small edit over the material of every layer, and refreshes the view and the lights
 * dialog once at the end if any edit reported a change.
 */
#include "processing/operations/material_commands.h"

#include "core/state.h"
#include "processing/material_setters.h"

namespace tsrn {
namespace {

/// `edit` returns whether it changed the layer.
void EditMaterials(TTsrnBase& state, bool (*edit)(tag_LAYER_DATA&)) {
    if (!state.model().HasEditableGeometry()) return;
    bool changed = false;
    // `|=` does not short-circuit, so the edit still runs on the layers after the first change.
    for (tag_LAYER_DATA& layer : state.model().layers) changed |= edit(layer);
    if (!changed) return;
    state.RedrawView();
    state.RefreshLightsDialogLayerPage();
}

}  // namespace

void InvertLayerTransparencies(TTsrnBase& state) {
    EditMaterials(state, [](tag_LAYER_DATA& layer) {
        // A transparency of 0.25 becomes 0.75, and a second call restores it.
        SetMaterialTransparency(layer.material, 1 - layer.material.transparency);
        return true;
    });
}

void MakeAllLayersOpaque(TTsrnBase& state) {
    EditMaterials(state, [](tag_LAYER_DATA& layer) {
        if (layer.material.transparency == 0) return false;
        SetMaterialTransparency(layer.material, 0);
        return true;
    });
}

void SetWhiteForUvLayers(TTsrnBase& state) {
    EditMaterials(state, [](tag_LAYER_DATA& layer) {
        if (layer.hasUV) SetMaterialColor(layer.material, {1, 1, 1});
        return layer.hasUV;
    });
}

}  // namespace tsrn
