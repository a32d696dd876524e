/*
 * Looks up an avatar's pelvis by its layer's tag, for writers that nest the other layers under it.
 */
#include "io/mesh/avatar_origin.h"

#include <algorithm>

#include "core/avatar_tags.h"
#include "core/model.h"

namespace tsrn {

bool HasAvatarRoot(const tag_OBJECT_DATA& model) {
    return std::ranges::any_of(model.layers, [](const tag_LAYER_DATA& layer) {
        return layer.output && layer.material.avatarTag == kAvatarRootTag;
    });
}

Vec3 AvatarOrigin(const tag_OBJECT_DATA& model, bool atModelBase) {
    for (const tag_LAYER_DATA& layer : model.layers) {
        // A layer that is not output counts here too, unlike in HasAvatarRoot.
        if (layer.material.avatarTag != kAvatarRootTag) continue;
        return {layer.pivot.x, layer.pivot.y, atModelBase ? model.extentsMin.z : layer.pivot.z};
    }
    // Without a pelvis the origin is zero.
    return {};
}

}  // namespace tsrn
