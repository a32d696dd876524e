/*
 * Supports frames with traces and with the colours that carry pick numbers. A layer pick turns a
 * layer's place in `pickLayers` into a colour, and `PickIndexOf` turns the pixel read back into
 * that place.
 */
#include "view_gl/scene/gl_frame.h"

#include <fmt/format.h>

#include "platform/host_gl_context.h"

namespace tsrn {

void GlFrame::CallFaceLists(const tag_LAYER_DATA& layer) const {
    const LayerLists& lists = ListsOf(layer);
    lists.faces.Call();
    if (lists.details.empty()) return;
    RankInDepth(DepthRank::Details);
    lists.details.Call();
    // Rank `Faces` has no shift, so what follows is drawn at its plain depth again.
    RankInDepth(DepthRank::Faces);
}

void GlFrame::AddLayerPickName(tag_LAYER_DATA& layer) {
    if (pick != PickKind::Layer) return SetUniformColor({});
    // Takes the number before the layer is added, so that it equals the layer's index.
    SetPickColor(static_cast<int>(pickLayers.size()));
    pickLayers.push_back(&layer);
}

void DebugTrace(TTsrnBase& state, std::string_view text) {
    if (!state.options.view.traceOpenGl) return;
    const int pass = state.viewTimerPass();
    state.ShowStatusText(pass != 0 ? fmt::format("OpenGL Debug: Pass: {} -- {}", pass, text)
                                   : fmt::format("OpenGL Debug: {}", text));
    if (state.options.view.traceOpenGlPasses && !text.starts_with("PBuffer")) {
        const HostGlContextScope aside;
        state.ShowMessageBox(text, "Debug OpenGL Snapshot", MessageIcon::Information);
    }
}

Rgb PickColor(int index) {
    // Index 0 becomes 1, which leaves black free to mean nothing.
    const PixelColor bytes = PixelColor::FromPacked(index + 1);
    return ToRgb({bytes.red, bytes.green, bytes.blue});
}

int PickIndexOf(const std::uint8_t* rgb) {
    return static_cast<int>(PixelColor{rgb[0], rgb[1], rgb[2]}.Packed()) - 1;
}

}  // namespace tsrn
