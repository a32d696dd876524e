#include "api/layer_series.h"

#include <algorithm>
#include <utility>

#include "core/model_change.h"
#include "core/state.h"
#include "core/text.h"
#include "platform/desktop.h"

namespace tsrn::api {
namespace {

void TidyNow(TTsrnBase& state, Tidying tidying) {
    const ModelChange change(state.model());
    if (tidying == Tidying::OrderAndExtents) {
        state.RefreshLayers();
    } else if (tidying == Tidying::EmptyLayers && state.model().layers.size() > 1) {
        state.DeleteEmptyLayers();
        state.RefreshLayerList();
    } else {
        state.CountLayerData();  // The other ways count the layers too.
    }
    if (tidying != Tidying::Counts && !state.model().hasLandscape) {
        state.CalculateExtents();
        state.CalculateCenter();
    }
}

/// Has the next `TidyModel` do its work at once.
void BreakSeries(tag_OBJECT_DATA& model) {
    model.layerSeries = Tidying::None;
}

/// Does for the layer's node what tidying does for the group that it would leave behind.
void LiftChildren(tag_OBJECT_DATA& model, const tag_LAYER_DATA& layer) {
    if (LayerTree::HasSeveralNodes(layer)) return BreakSeries(model);
    const LayerTreeNode* node = model.layerTree.FindLayerTreeNode(layer);
    while (node && node->HasChildren()) model.layerTree.MoveTreeNode(*node->firstChild(), node->parent());
}

}  // namespace

void JoinLayerSeries(TTsrnBase& state, Tidying tidying) {
    if (state.model().layerSeries != tidying) EndLayerSeries(state);
}

void DeleteLayerInSeries(TTsrnBase& state, tag_LAYER_DATA& layer) {
    tag_OBJECT_DATA& model = state.model();
    // Namesakes are sorted by numbered names, which change when one of them goes.
    if (!EqualsNoCase(layer.exportName, layer.name())) BreakSeries(model);
    if (model.layerSeries != Tidying::None) LiftChildren(model, layer);
    state.DeleteLayer(layer);
}

void DeleteIfEmptied(TTsrnBase& state, tag_LAYER_DATA& layer) {
    tag_OBJECT_DATA& model = state.model();
    const auto hasVertices = [](const Geometry& record) { return !record.vertices.empty(); };
    if (model.layers.size() == 1 || std::ranges::any_of(layer.records(), hasVertices)) return;
    if (!layer.sideRecords().empty()) BreakSeries(model);
    if (model.layerSeries != Tidying::None) LiftChildren(model, layer);
    if (model.layerSeries != Tidying::None) state.DeleteLayer(layer);
}

void TidyModel(TTsrnBase& state, Tidying tidying) {
    tag_OBJECT_DATA& model = state.model();
    model.owesTidying = model.layerSeries == tidying;
    if (model.owesTidying) return;
    TidyNow(state, tidying);
    // Through a window, the user can see and change the model between two calls.
    model.layerSeries = HasOpenedWindows() ? Tidying::None : tidying;
}

void EndLayerSeries(TTsrnBase& state) {
    const Tidying tidying = std::exchange(state.model().layerSeries, Tidying::None);
    if (std::exchange(state.model().owesTidying, false)) TidyNow(state, tidying);
}

}  // namespace tsrn::api
