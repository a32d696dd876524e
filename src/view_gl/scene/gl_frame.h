#pragma once

#include <string_view>
#include <vector>

#include "core/state.h"
#include "view_gl/picks.h"
#include "view_gl/scene/gl_drawing.h"
#include "view_gl/scene/gl_textures.h"
#include "view_gl/scene/layer_lists.h"

namespace tsrn {

/// What the view keeps in its context from frame to frame. It is destroyed while that context is current.
struct GlResources {
    LayerListCache lists;
    TextureCache textures;
    bool errorReported = false;  ///< The user hears of one OpenGL error for each model.
};

/// Says in the status bar how far drawing has come, when the option asks for that.
void DebugTrace(TTsrnBase& state, std::string_view text);

/// One frame in the making. Each pass finds the camera's matrices loaded, the depth test on, faces filled, and
/// blending and texturing off; it leaves them so, most easily through a `GlStateScope`.
///
/// A pick is a frame of which one pixel is read, and whose colours are numbers. Black is "nothing".
struct GlFrame {
    TTsrnBase& state;
    GlResources& resources;
    GlProjection projection;
    PickKind pick = PickKind::None;
    std::vector<tag_LAYER_DATA*> pickLayers;  ///< What the numbers of a layer pick stand for.

    tag_OBJECT_DATA& model() const { return state.model(); }
    const ViewOptions& options() const { return state.options.view; }
    bool picking() const { return pick != PickKind::None; }
    /// An entry of the colour map.
    Rgb Color(int entry) const { return ToRgb(state.colorMap[entry]); }
    const LayerLists& ListsOf(const tag_LAYER_DATA& layer) const { return resources.lists.ListsOf(state, layer); }

    /// In a pick, colours what follows so that it is found as this layer, or else only hides what lies behind it.
    void AddLayerPickName(tag_LAYER_DATA& layer);
    void RankInDepth(DepthRank rank) const { tsrn::RankInDepth(projection, rank); }
    /// Draws a layer's faces and, ranked above them, its details.
    void CallFaceLists(const tag_LAYER_DATA& layer) const;
    void DebugTrace(std::string_view text) const { tsrn::DebugTrace(state, text); }
};

/// The colour that a pick finds as `index`, which counts from 0.
Rgb PickColor(int index);

inline void SetPickColor(int index) {
    SetUniformColor(PickColor(index));
}

/// The index that a pixel's red, green and blue stand for; -1 for black.
int PickIndexOf(const std::uint8_t* rgb);

}  // namespace tsrn
