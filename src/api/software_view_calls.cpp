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
