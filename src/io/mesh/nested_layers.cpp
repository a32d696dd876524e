/*
 * Walks the layer tree while moving the model's output origin to each placed layer's pivot, so
 * that a writer can state children relative to their parents. `open` and `close` keep the path of
 * nested layers and must pair up; output layers not written in the tree may follow at the top
 * level.
 */
#include "io/mesh/nested_layers.h"

#include <unordered_set>

#include "core/scope_guard.h"
#include "core/state.h"

namespace tsrn {

void WalkNestedLayers(TTsrnBase& state, const Vec3& top, const NestedLayerVisit& enter, const NestedLayerVisit& leave,
                      NestingRules rules) {
    tag_OBJECT_DATA& model = state.model();
    Vec3& origin = model.outputOrigin;
    const ScopedValue savedOrigin(origin, top);
    std::vector<std::pair<NestedLayer, Vec3>> path;  // Each with the origin outside it.
    std::unordered_set<const tag_LAYER_DATA*> written;

    const auto open = [&](const tag_LAYER_DATA* layer, bool hasChildren) {
        const bool isWritten = layer && layer->output && written.insert(layer).second;
        // With the top at 0, a parent's pivot at 10 and a child's at 13, the offsets are 10 and 3.
        // A node that is not placed keeps the outer origin, so its offset is zero.
        const Vec3 pivot = isWritten || (layer && rules.placesUnwritten) ? layer->pivot : origin;
        path.emplace_back(NestedLayer{layer, isWritten, hasChildren, pivot - origin}, origin);
        origin = pivot;
        enter(path.back().first);
    };
    const auto close = [&] {
        // `leave` still sees the layer's own origin; the outer one returns after it.
        leave(path.back().first);
        origin = path.back().second;
        path.pop_back();
    };
    const auto openNode = [&](const LayerTreeNode& node, int) { open(node.layer(), node.HasChildren()); };
    const auto closeNode = [&](const LayerTreeNode&, int) { close(); };
    rules.skipsUnwrittenBranches ? model.layerTree.WalkOutputs(model.layers, openNode, closeNode)
                                 : model.layerTree.Walk(openNode, closeNode);
    if (rules.treeOnly) return;
    for (const tag_LAYER_DATA& layer : model.layers.Outputs()) {
        if (written.contains(&layer)) continue;
        open(&layer, false);
        close();
    }
}

}  // namespace tsrn
