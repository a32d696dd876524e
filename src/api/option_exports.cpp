// The numbered options, and what writing one does to the view.
#include "api/call.h"
#include "api/model_refresh.h"
#include "api/option_table.h"
#include "core/hooks.h"
#include "tsrn/options.h"
#include "view_gl/measuring/mesh_location.h"

namespace tsrn::api {
namespace {

// Writing these two does nothing but call extension points.
constexpr int kPlainHookOption = 136;
constexpr int kTextureHookOption = 137;

// Differs from RebuildView in the case without geometry, where the empty view is repainted instead
// of nothing being done. An option such as the background can change that view too.
void RebuildOrClearView(TTsrnBase& state) {
    if (state.model().HasGeometry()) state.model().refreshFlag = Refresh::Everything;
    UpdateOrClearView(state);
}

void RescaleTerrainColors(TTsrnBase& state) {
    tag_LANDSCAPE& landscape = state.model().landscape;
    // The color scale holds a copy of the option, so it has to be built again when the option
    // changes. Without a landscape only the redraw remains.
    if (state.model().hasLandscape) landscape.colorScale = {landscape.range, state.options.view.demScaleToModel};
    RebuildOrClearView(state);
}

void Recenter(TTsrnBase& state) {
    if (!state.model().HasGeometry()) return;
    // The center is computed first and then copied, as the view would otherwise take over the old
    // one. The view is set up again only if it was ready before.
    state.CalculateCenter();
    state.CopyCenterToView();
    if (state.model().viewReady) state.SetUpSoftView();
}

// Expects a canonical number and an option that is already stored, as several cases read the new
// value back. It doesn't compare old and new, so writing the same value again repeats the work.
// Options without a case have no immediate effect on the view.
void ShowOption(TTsrnBase& state, int option) {
    switch (option) {
        // Only marks the model for a full refresh and asks for no drawing here, unlike the cases
        // below.
        case TSRN_OPTION_VIEW_SHOW_QUADS: state.model().refreshFlag = Refresh::Everything; break;
        case TSRN_OPTION_VIEW_OPENGL:
            // Called for a written 0 as well as for a 1, and before the redraw so that this meets
            // the new setting.
            state.StartOpenGL();
            RebuildOrClearView(state);
            break;
        case TSRN_OPTION_VIEW_RENDER_MODE:
            state.model().refreshFlag = Refresh::Everything;
            state.RefreshOpenGL();
            break;
        case TSRN_OPTION_VIEW_ANIMATE_TEXTURES:
            state.ReloadFilmstripTextures();
            RebuildOrClearView(state);
            break;
        case TSRN_OPTION_MOUSE_MODE:
            // Only the return to normal mode discards the location on the mesh. A switch to
            // another mode leaves it and the view as they are.
            if (state.options.mouse.mode != MouseOptions::Mode::Normal) break;
            ClearMeshLocation(state.model().meshLocation);
            RebuildOrClearView(state);
            break;
        case TSRN_OPTION_VIEW_CULL_BACK_FACES:
        case TSRN_OPTION_VIEW_SHOW_TEXTURES:
        case TSRN_OPTION_VIEW_TEXTURE_REPLACE:
        case TSRN_OPTION_VIEW_WHITE_BASE:
        case TSRN_OPTION_VIEW_TWO_SIDED_LIGHTING: RebuildOrClearView(state); break;
        case TSRN_OPTION_VIEW_DEM_SCALE_TO_MODEL: RescaleTerrainColors(state); break;
        case kPlainHookOption: hooks::WriteFlagHook(); break;
        case kTextureHookOption:
            // The inert table keeps the written number as 0 or 1, so a written 5 reads as 1 and
            // calls the load hook, while 0 calls the release hook. The closing hook follows in
            // both cases.
            ReadOption(state.options, option) != 0 ? hooks::TextureLoadHook() : hooks::ReleaseTexturesHook();
            hooks::CommandDoneHook();
            break;
        case TSRN_OPTION_VIEW_SHOW_BACKGROUND: UpdateOrClearView(state); break;
        case TSRN_OPTION_STAGE_ORIGIN_AT_OFFSET:
        case TSRN_OPTION_STAGE_SHOW:
        case TSRN_OPTION_STAGE_CHECKERED:
        case TSRN_OPTION_STAGE_TEXTURED:
        case TSRN_OPTION_VIEW_SHOW_MEASURE_LINES:
        case TSRN_OPTION_VIEW_SHOW_BILLBOARDS: state.UpdateView(); break;
        case TSRN_OPTION_VIEW_PINNED_CENTER:
        case TSRN_OPTION_VIEW_PIN_TO_FIXED_CENTER: Recenter(state); break;
        default: break;
    }
}

}  // namespace
}  // namespace tsrn::api

using namespace tsrn;
using namespace tsrn::api;

int Tsrn_ReadFlag(int option) {
    return CallAtAnyTime(0, [&](TTsrnBase& state) { return ReadOption(state.options, option); });
}

void Tsrn_WriteFlag(int option, int value) {
    Call([&](TTsrnBase& state) {
        WriteOption(state.options, option, value);
        // The alias is resolved for the view as well. With the plain number, a write to 89 would
        // change back-face culling but miss its case, and the view would stay as it was. The
        // option is stored first because ShowOption reads it.
        ShowOption(state, CanonicalOption(option));
    });
}
