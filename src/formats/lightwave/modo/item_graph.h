#pragma once

#include <unordered_map>

#include "formats/lightwave/modo/item_writer.h"

namespace tsrn::lightwave {

/// Such as "mask002".
std::string UniqueItemName(const ItemTemplate& type, int number);

/// Gathers the items of a scene in any order and numbers them in the one that a file lists them in, type by type.
/// Until then an item is known by the handle that `Add` returns, which is also what links take as their target.
class ItemGraph {
public:
    int Add(SceneItem item);

    /// Adds an item with the unique name of the next of its type.
    int AddNumbered(SceneItem item);

    /// A link that makes an item the last child of `parent`.
    SceneItem::Link NextChildOf(int parent) { return {"parent", parent, childCounts_[parent]++}; }

    int CountOf(const ItemTemplate& type) { return counts_[&type]; }
    SceneItem& operator[](int handle) { return items_[handle]; }

    /// The items in file order, with links that name references. Negative targets stay.
    std::vector<SceneItem> TakeInFileOrder();

private:
    std::vector<SceneItem> items_;
    std::unordered_map<int, int> childCounts_;
    std::unordered_map<const ItemTemplate*, int> counts_;
};

}  // namespace tsrn::lightwave
