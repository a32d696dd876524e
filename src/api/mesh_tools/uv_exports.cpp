/*
 * Creates and removes the texture coordinates of a named layer, and opens the dialog for the same
 * job. Both changes run through one helper, which checks the geometry and redraws after a success.
 */
#include "api/lookup.h"
#include "api/model_refresh.h"
#include "tools/uv/CreateUVDlg.h"
#include "tools/uv/uv_mapping.h"
#include "tsrn/uv_mapping.h"

using namespace tsrn;

namespace {

template <class Change>
int ChangeUvs(const char* layerName, Change change) {
    return api::CallOnLayer(layerName, [&](TTsrnBase& state, tag_LAYER_DATA& layer) {
        if (!state.model().HasEditableGeometry()) return 0;
        const int result = change(state, layer);
        // A result of 0 means that nothing changed, so the cost of rebuilding the view is spared.
        if (result != 0) api::RebuildView(state);
        return result;
    });
}

}  // namespace

int Tsrn_Create_UV_Coordinates(const char* layerName, int kind) {
    constexpr std::array kKinds{UvKind::Planar, UvKind::Cylindrical, UvKind::Spherical};
    // This test must come before the lookup, since the kind is used directly as an index. The
    // public constants have to keep the order of the array and start at 0.
    if (kind < TSRN_UV_PLANAR || kind > TSRN_UV_SPHERICAL) return 0;
    return ChangeUvs(layerName, [&](TTsrnBase& state, tag_LAYER_DATA& layer) {
        return CreateUV(layer, kKinds[kind], state.options);
    });
}

int Tsrn_Remove_UV_Coordinates(const char* layerName) {
    return ChangeUvs(layerName, [](TTsrnBase&, tag_LAYER_DATA& layer) { return EraseUV(layer); });
}

void Tsrn_Create_UV_Dialog() {
    api::Call([](TTsrnBase& state) { state.ShowToolWindow<TCreateUVDialog>(); });
}
