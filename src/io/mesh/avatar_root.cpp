/*
 * Decides whether a model is written as an avatar or as a hierarchy, and from which point.
 * HierarchyOrigin asks FindPelvis first; only without a pelvis does the option for hierarchy
 * groups count, and a landscape rules out both.
 */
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

Vec3 AvatarOrigin(TTsrnBase& state, const tag_LAYER_DATA& pelvis, const AvatarOriginRules& rules) {
    // Brings the centers up to date before `pelvis.center` is read, so `pelvis` must be a layer of
    // this state's model.
    if (rules.atCenter) state.CalculateLayerCenters();
    Vec3 origin = rules.atCenter ? pelvis.center : pelvis.pivot;
    if (rules.alwaysAtBase || state.options.originAtModelBase) origin.z = state.model().extentsMin.z;
    return origin;
}

std::optional<Vec3> HierarchyOrigin(TTsrnBase& state) {
    const tag_OBJECT_DATA& model = state.model();
    if (const tag_LAYER_DATA* pelvis = FindPelvis(state)) return AvatarOrigin(state, *pelvis);
    const bool nests = state.options.writeHierarchyGroups && !model.layerTree.empty() && !model.hasLandscape;
    return nests ? std::optional(Vec3{}) : std::nullopt;
}

}  // namespace tsrn
