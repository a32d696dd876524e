#pragma once

#include "formats/rwx/read/rwx_scene.h"

namespace tsrn::rwx {

/// Moves the scene's geometry into the model: a record for each layer, in the model's frame. Prototypes stay behind.
void FinishScene(TTsrnBase& state, Scene& scene);

}  // namespace tsrn::rwx
