/*
 * Gives a host control over polygon reduction: start it, read and set the level of single layers,
 * then stop it with or without applying the result. The level calls work only while the model's
 * tools say that a reduction is running, and do nothing otherwise.
 */
#include "api/lookup.h"
#include "core/scope_guard.h"
#include "platform/view_window.h"
#include "tools/reduction/polygon_reduction.h"
#include "tsrn/reduction.h"
#include "tsrn/window.h"

using namespace tsrn;

void Tsrn_StartReducePolygons(int showStatusBar) {
    api::Call([&](TTsrnBase& state) {
        if (!state.model().IsIdle()) return;
        // True only if this call is the one that shows the bar. A bar that was visible before is
        // therefore left visible at the end.
        const bool borrowsStatusBar = showStatusBar && !state.form().IsStatusBarVisible();
        if (borrowsStatusBar) Tsrn_Show_Statusbar();
        // Tied to the scope so that a borrowed bar is hidden again even if the start below throws.
        const ScopeExit hide([&] {
            if (borrowsStatusBar) Tsrn_Hide_Statusbar();
        });
        state.engine<TPolygonReduction>().StartReducePolygons();
    });
}

void Tsrn_GetReducePolygonsData(const char* layerName, unsigned* vertices, unsigned* faces, unsigned* keptVertices,
                                unsigned* keptFaces) {
    api::CallOnLayer(layerName, [&](TTsrnBase& state, const tag_LAYER_DATA& layer) {
        // All four pointers are tested before the first write, so the host gets either the full
        // set or no change at all.
        if (!state.model().tools.reducing || !vertices || !faces || !keptVertices || !keptFaces) return;
        const TPolygonReduction::Level level = state.engine<TPolygonReduction>().LevelOf(layer);
        *vertices = layer.counts.meshVertices;
        *faces = layer.counts.faces;
        *keptVertices = level.vertices;
        *keptFaces = level.faces;
    });
}

void Tsrn_SetReducePolygonsNumber(const char* layerName, int vertices) {
    api::CallOnLayer(layerName, [&](TTsrnBase& state, tag_LAYER_DATA& layer) {
        if (state.model().tools.reducing) state.engine<TPolygonReduction>().SetLevel(layer, vertices);
    });
}

void Tsrn_StopReducePolygons(int apply) {
    api::Call([&](TTsrnBase& state) { state.engine<TPolygonReduction>().StopReducePolygons(apply != 0); });
}
