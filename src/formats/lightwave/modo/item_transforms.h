#pragma once

#include <unordered_map>

#include "formats/lightwave/modo/items.h"

namespace tsrn::lightwave {

/// Where items lie within their parents. Position, rotation and scale are items of their own that link to the item
/// they move.
class ItemTransforms {
public:
    explicit ItemTransforms(const Items& items);

    /// The matrix acts on points as the file stores them, whose z runs against that of the items.
    Matrix4 BuildItemMatrix(int reference) const;

private:
    /// The first component of each kind that names an item.
    struct Components {
        const tag_LW_ITEM* scale = nullptr;
        const tag_LW_ITEM* rotation = nullptr;
        const tag_LW_ITEM* position = nullptr;
        const tag_LW_ITEM* pivot = nullptr;
        const tag_LW_ITEM* pivotCompensation = nullptr;
    };

    void Attach(const tag_LW_ITEM& component, std::optional<int> owner, const tag_LW_ITEM* Components::* place);
    const tag_LW_ITEM& SourceOf(const tag_LW_ITEM& component, ItemType type, std::string_view channel) const;
    Vec3 ValueOf(const tag_LW_ITEM* component, ItemType type, std::string_view channel, float missing) const;
    Matrix4 RotationOf(const tag_LW_ITEM* component) const;

    const Items& items_;
    std::unordered_map<int, Components> byItem_;
};

}  // namespace tsrn::lightwave
