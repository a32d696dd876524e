/*
 * Brings derived data and the view back in line with a changed model. Two small helpers redraw,
 * differing in what they do without geometry, while the transfer routine cleans the records,
 * measures what is left and then sets up a first view.
 */
#include "api/model_refresh.h"

#include "core/model_change.h"
#include "core/scope_guard.h"
#include "core/state.h"
#include "processing/duplicate_removal.h"

namespace tsrn::api {

void RebuildView(TTsrnBase& state) {
    if (!state.model().HasGeometry()) return;
    state.model().refreshFlag = Refresh::Everything;
    state.UpdateView();
}

void UpdateOrClearView(TTsrnBase& state) {
    // Unlike RebuildView, this leaves the refresh flag alone, so a caller that needs a full
    // rebuild has to set it first.
    if (state.model().HasGeometry()) {
        state.UpdateView();
    } else {
        state.RepaintSoftView();
    }
}

void FinishTransfer(TTsrnBase& state) {
    tag_OBJECT_DATA& model = state.model();
    if (model.dxfDataList.empty()) return;
    const ModelChange change(model);
    state.ClearSoftViewState(true);

    for (tag_DXF_DATA& record : model.dxfDataList) {
        // Closed outlines skip the cleaning but not the test for emptiness below. Other records
        // are tested after cleaning, so one that loses its last vertex there is dropped too.
        if (record.entityCode != kClosedOutlineCode) state.CleanGeometryRecord(record);
        if (record.vertices.empty()) model.dxfDataList.Erase(record);
    }
    ShowDroppedBacks(model.layers);
    state.RefreshLayers();
    // The measures come after the loop so that they describe only the cleaned records that remain.
    state.CalculateExtents();
    state.CalculateCenter();
    state.CountLayerData();
    state.UpdateLayerBounds(model.dxfDataList);

    model.viewSetUp = ViewSetUp::Full;
    model.refreshFlag = Refresh::Everything;
    state.RebuildTextureList();
    state.ResetSoftView();
    // The first view goes by the input format, which is still that of the last file.
    const ScopedValue builtByHost(state.inputFormat, InputFormat::Dxf);
    // Has to run while builtByHost is still in scope, since that is what makes the input format
    // read as DXF here.
    state.SetUpSoftView();
}

}  // namespace tsrn::api
