/*
 * Works out an item's matrix from separate scale, rotation and translation items that are linked
 * to it. The constructor files these components under the item they belong to, keeping pointers,
 * so the items must outlive this object. `BuildItemMatrix` then combines what it finds for an item
 * and fills in neutral values for missing parts. A component may borrow its values from another
 * through "source" links. Positions and turns are converted to a reversed z axis on the way.
 */
#include "formats/lightwave/modo/item_transforms.h"

#include <algorithm>

#include "core/angles.h"
#include "core/matrix.h"

namespace tsrn::lightwave {
namespace {

/// The item that a component is the main scale, rotation or position of. One that shares another's values has no type.
std::optional<int> CoreOwner(const tag_LW_ITEM& component) {
    const auto type = component.Text("type");
    if (type == "core") return component.Link(0, "xfrmCore");
    // The "source" link takes slot 0 here, which moves the owner to slot 1.
    return !type && component.Link(0, "source") ? component.Link(1, "xfrmCore") : std::nullopt;
}

}  // namespace

ItemTransforms::ItemTransforms(const Items& items) : items_(items) {
    for (const tag_LW_ITEM& scale : items.OfType(ItemType::Scale)) Attach(scale, CoreOwner(scale), &Components::scale);
    for (const tag_LW_ITEM& rotation : items.OfType(ItemType::Rotation)) {
        Attach(rotation, CoreOwner(rotation), &Components::rotation);
    }
    for (const tag_LW_ITEM& translation : items.OfType(ItemType::Translation)) {
        Attach(translation, CoreOwner(translation), &Components::position);
        const auto type = translation.Text("type");
        // One pivot may be linked to several items, so each slot is tried, not just the first.
        for (std::size_t slot = 0; slot < translation.links.size(); ++slot) {
            const auto owner = translation.Link(slot, "xfrmCore");
            if (type == "piv") Attach(translation, owner, &Components::pivot);
            if (type == "pivc") Attach(translation, owner, &Components::pivotCompensation);
        }
    }
}

void ItemTransforms::Attach(const tag_LW_ITEM& component, std::optional<int> owner,
                            const tag_LW_ITEM* Components::* place) {
    // The first component found for a place keeps it; later ones are ignored.
    if (owner && !(byItem_[*owner].*place)) byItem_[*owner].*place = &component;
}

/// The end of a component's "source" links; the component itself when they lead nowhere.
const tag_LW_ITEM& ItemTransforms::SourceOf(const tag_LW_ITEM& component, ItemType type,
                                            std::string_view channel) const {
    const tag_LW_ITEM* source = &component;
    // The limit ends chains that run in a circle.
    for (int step = 0; step < kLongestItemChain; ++step) {
        source = items_.Find(type, source->Link(0, "source"));
        if (!source) break;
        if (!source->Link(0, "source") || source->HasVector(channel)) return *source;
    }
    return component;
}

Vec3 ItemTransforms::ValueOf(const tag_LW_ITEM* component, ItemType type, std::string_view channel,
                             float missing) const {
    if (!component) return {missing, missing, missing};
    const tag_LW_ITEM& holder = component->HasVector(channel) ? *component : SourceOf(*component, type, channel);
    return ToVec3(holder.Vector(channel, missing));
}

/// Without an order of the three axes nothing turns.
Matrix4 ItemTransforms::RotationOf(const tag_LW_ITEM* component) const {
    if (!component) return {};
    const std::string order = ToUpper(SourceOf(*component, ItemType::Rotation, "rot").Text("order").value_or(""));
    // This check also keeps `axis - 'X'` between 0 and 2 below.
    if (!std::ranges::is_permutation(order, std::string_view("XYZ"))) return {};

    // Seen with z reversed, the turns about x and y run the other way.
    const Vec3 radians = ValueOf(component, ItemType::Rotation, "rot", 0);
    const Matrix4 turns[] = {Mat4RotateX(-ToDegrees(radians.x)), Mat4RotateY(-ToDegrees(radians.y)),
                             Mat4RotateZ(ToDegrees(radians.z))};
    Matrix4 rotation;
    // Each turn is multiplied on the left, so the first letter acts first: "ZXY" gives Y * X * Z.
    for (const char axis : order) rotation = turns[axis - 'X'] * rotation;
    return rotation;
}

Matrix4 ItemTransforms::BuildItemMatrix(int reference) const {
    const auto found = byItem_.find(reference);
    if (found == byItem_.end()) return {};
    const Components& parts = found->second;
    const auto offset = [&](const tag_LW_ITEM* translation) {
        const Vec3 value = ValueOf(translation, ItemType::Translation, "pos", 0);
        return Vec3{value.x, value.y, -value.z};
    };
    const Vec3 pivot = offset(parts.pivot);
    // Read from the right: the pivot moves to the origin, the item is scaled and turned, then
    // moved back and into place. With pivot x 2 and scale 3, a point at 2 stays there and one at 3
    // goes to 5.
    return Mat4Translate(offset(parts.position) + offset(parts.pivotCompensation) + pivot) *
           RotationOf(parts.rotation) * Mat4Scale(ValueOf(parts.scale, ItemType::Scale, "scl", 1)) *
           Mat4Translate(-pivot);
}

}  // namespace tsrn::lightwave
