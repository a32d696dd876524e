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

std::optional<Vec3> HierarchyOrigin(const TTsrnBase& state) {
    const tag_OBJECT_DATA& model = state.model();
    if (const tag_LAYER_DATA* pelvis = FindPelvis(state)) {
        const Vec3& pivot = pelvis->pivot;
        return Vec3{pivot.x, pivot.y, state.options.originAtModelBase ? model.extentsMin.z : pivot.z};
    }
    const bool nests = state.options.writeHierarchyGroups && !model.layerTree.empty() && !model.hasLandscape;
    return nests ? std::optional(Vec3{}) : std::nullopt;
}

}  // namespace tsrn
