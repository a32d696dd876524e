// A tool window's controls for the chosen layer's vertex normals.
#pragma once

#include <functional>
#include <optional>
#include <string>

#include "platform/controls.h"
#include "view_gl/layer_controls/layer_choice.h"

namespace tsrn {

/// Its label reads `smooth` while the layer has vertex normals, and otherwise `flat`.
ui::Control NormalsGroup(TTsrnBase& state, LayerChoice& choice, const std::string& smooth, const std::string& flat,
                         const std::function<void()>& changed);

/// Without an angle they are erased. False when there were none to erase.
bool SetLayerNormals(tag_OBJECT_DATA& model, tag_LAYER_DATA& layer, std::optional<double> smoothingAngle);

}  // namespace tsrn
