#pragma once

#include <vector>

#include "core/expansion_budget.h"
#include "formats/lightwave/modo/items.h"

namespace tsrn {
class TTsrnBase;
class tag_LAYER_DATA;
}  // namespace tsrn

namespace tsrn::lightwave {

/// A layer of the model and the item that it stands for.
struct ItemLayer {
    tag_LAYER_DATA* layer = nullptr;
    int reference = 0;
};

/// Places the layers of a MODO file, whose geometry is still as the file stores it, in the model. Instances become
/// further records of their meshes' layers, and a group of meshes becomes a layer without geometry that is their
/// `savedParent`. Other layers without geometry are deleted.
void BuildModoScene(TTsrnBase& state, const Items& items, const std::vector<ItemLayer>& layers, ExpansionBudget budget);

}  // namespace tsrn::lightwave
