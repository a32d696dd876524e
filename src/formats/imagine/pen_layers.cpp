/*
 * Regroups the model's records into one layer for each pen for the length of a write. The
 * constructor takes the layers out of the model and notes each record's own, MakePenLayers adds
 * the pen layers in their place, and the destructor restores the first state. The object therefore
 * has to outlive the write.
 */
#include "formats/imagine/pen_layers.h"

#include <map>

#include "core/layer_names.h"
#include "core/model_change.h"
#include "core/scope_guard.h"
#include "core/state.h"

namespace tsrn::imagine {

PenLayers::PenLayers(TTsrnBase& state)
    : state_(state),
      ownLayers_(std::exchange(state.model().layers, {})),
      recordCount_(state.model().dxfDataList.size()) {
    // The records still point to the layers that were moved out, and MakePenLayers reads them
    // there.
    for (tag_DXF_DATA& record : state.model().dxfDataList) record.savedLayer = record.layer();
}

PenLayers::~PenLayers() {
    // An exception that left a destructor would end the program.
    RunWithoutThrowing([&] { RestorePenLayers(); });
}

void PenLayers::MakePenLayers() {
    constexpr int kPenDigits = 3;
    std::map<int, std::vector<tag_DXF_DATA*>> byPen;
    for (tag_DXF_DATA& record : state_.model().dxfDataList) {
        if (!record.layer() || !record.layer()->output) continue;
        // A record's own pen wins, and 0 stands for the pen of its layer.
        byPen[ValidatePen(record.pen != 0 ? record.pen : record.layer()->material.pen)].push_back(&record);
    }
    // The map is sorted, so the layers come in ascending order of pens.
    for (const auto& [pen, records] : byPen) {
        tag_LAYER_DATA& layer =
            state_.AddLayer(NumberedLayerName(state_.options.defaultLayerName, pen, kPenDigits), NameOrigin::MadeUp);
        state_.SetMaterialPen(layer.material, pen);
        layer.hasData = layer.output = true;
        for (tag_DXF_DATA* record : records) record->SetLayer(&layer);
    }
}

void PenLayers::RestorePenLayers() {
    tag_OBJECT_DATA& model = state_.model();
    const ModelChange change(model);
    // Records leave the pen layers before these are deleted.
    for (tag_DXF_DATA& record : model.dxfDataList) record.SetLayer(std::exchange(record.savedLayer, nullptr));
    for (tag_LAYER_DATA& layer : model.layers) state_.DeleteLayer(layer);
    model.layers = std::move(ownLayers_);

    // A mesh that was divided for the write has come back in pieces.
    if (model.dxfDataList.size() != recordCount_) {
        state_.MergeLayerRecordsByKind(model.dxfDataList);
        state_.RebuildTextureList();
    }
    state_.CountLayerData();
}

}  // namespace tsrn::imagine
