/*
 * Passes host calls on to the software view, each inside api::Call. Three of them draw, while the
 * two flag calls just store an option and start no redraw themselves.
 */
#include "tsrn/software_view.h"

#include "api/call.h"

using namespace tsrn;

void Tsrn_DrawWireframe() {
    api::Call([](TTsrnBase& state) { state.DrawWireframe(); });
}

void Tsrn_PaintSolid() {
    api::Call([](TTsrnBase& state) { state.PaintSolid(); });
}

void Tsrn_PaintShaded() {
    api::Call([](TTsrnBase& state) { state.PaintShaded(); });
}

void Tsrn_UseWireframe(int flag) {
    api::Call([&](TTsrnBase& state) {
        state.options.softView.dragPreview = flag ? SoftViewOptions::kPreviewEdges : SoftViewOptions::kPreviewBoxes;
    });
}

void Tsrn_PlaneIndicator(int flag) {
    api::Call([&](TTsrnBase& state) { state.options.softView.planeIndicator = flag != 0; });
}
