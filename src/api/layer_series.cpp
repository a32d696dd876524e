#include "api/layer_series.h"

#include <algorithm>
#include <utility>

#include "core/state.h"
#include "platform/desktop.h"

namespace tsrn::api {
namespace {

void TidyNow(TTsrnBase& state, Tidying tidying) {
    if (tidying == Tidying::OrderAndExtents) {
        state.RefreshLayers();
        state.CalculateExtents();
    } else if (tidying == Tidying::EmptyLayers && state.model().layers.size() > 1) {
        state.DeleteEmptyLayers();
        state.RefreshLayerList();
    }
    if (tidying != Tidying::None) state.CountLayerData();
}

}  // namespace

bool CanPutOffTidying(const TTsrnBase& state, Tidying tidying) {
    return tidying <= state.model().tidied && !HasOpenedWindows();
}

void TidyModel(TTsrnBase& state, Tidying tidying) {
    tag_OBJECT_DATA& model = state.model();
    if (CanPutOffTidying(state, tidying)) {
        model.owedTidying = std::max(model.owedTidying, tidying);
        return;
    }
    TidyNow(state, tidying);
    if (!HasOpenedWindows()) model.tidied = tidying;
}

void EndLayerSeries(TTsrnBase& state) {
    state.model().tidied = Tidying::None;
    TidyNow(state, std::exchange(state.model().owedTidying, Tidying::None));
}

}  // namespace tsrn::api
