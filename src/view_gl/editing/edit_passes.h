// The model as the edit tools show it: grey faces, every edge and vertex, and the selection.
#pragma once

#include "view_gl/scene/gl_frame.h"

namespace tsrn {

void BuildEditLayerLists(const TTsrnBase& state, const tag_LAYER_DATA& layer, LayerLists& lists);

void DrawEditLayers(GlFrame& frame);

}  // namespace tsrn
