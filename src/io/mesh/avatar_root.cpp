#include "io/mesh/avatar_root.h"

#include "core/avatar_tags.h"
#include "core/state.h"

namespace tsrn {

const tag_LAYER_DATA* FindPelvis(const TTsrnBase& state) {
    if (!state.options.avatarOption || state.model().hasLandscape) return nullptr;
    for (const tag_LAYER_DATA& layer : state.model().layers) {
        if (layer.output && layer.material.avatarTag == kAvatarRootTag) return &layer;
    }
    return nullptr;
}

}  // namespace tsrn
