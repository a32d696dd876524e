/*
 * Collects the surfaces of a MODO scene from its flat list of linked items. The constructor of the
 * tree indexes children by type and parent; `Surfaces` then goes from each material up to the mask
 * that names its tag, and fills one surface per mask from the children of that mask. The index
 * must be complete before masks are examined, since nested materials are found through it. It
 * holds addresses of the items, so these must stay in place while the tree is used.
 */
#include "formats/lightwave/modo/shader_tree.h"

#include <map>
#include <unordered_set>

#include "processing/material_setters.h"

namespace tsrn::lightwave {
namespace {

Rgb ColorChannel(const tag_LW_ITEM& item, std::string_view channel, float missing = 0) {
    const Vec3f color = item.Vector(channel, missing);
    return {color.x, color.y, color.z};
}

// Each tint is its colour scaled by its amount: a `specCol` of 0.5 with a `specAmt` of 0.4 gives
// 0.2.
tag_MATERIAL MaterialOfItem(const tag_LW_ITEM& item) {
    tag_MATERIAL material{.baseColor = ColorChannel(item, "diffCol", 1), .shininess = kDefaultGlossiness};
    SetMaterialDiffuseFraction(material, item.Number("diffAmt", 1));
    SetMaterialSpecularColor(material, ColorChannel(item, "specCol") * item.Number("specAmt"));
    SetMaterialTransparencyColor(material, ColorChannel(item, "tranCol") * item.Number("tranAmt"));
    // Colour and radiance are limited separately before they are multiplied, so a radiance of 5
    // acts like 1 and leaves the hue as it is.
    SetMaterialSecondColor(material,
                           ClampColor(ColorChannel(item, "lumiCol")) * std::min(item.Number("radiance"), 1.0f));
    material.doubleSided = item.Integer("dblSided") != 0;
    return material;
}

/// Other masks select by part, selection set and the like.
bool SelectsByMaterial(const tag_LW_ITEM& mask) {
    // An empty type counts as a material mask, but an absent one does not, because an optional
    // without a value equals no string.
    const auto type = mask.Text("ptyp");
    return type == "Material" || type == "";
}

class ShaderTree {
public:
    ShaderTree(const Items& items, const ImagePaths& paths) : items_(items), paths_(paths) {
        for (const ItemType type : {ItemType::AdvancedMaterial, ItemType::ImageMap, ItemType::VmapTexture}) {
            for (const tag_LW_ITEM& item : items.OfType(type)) {
                // Items without a parent stay out of the index, and siblings keep the order of the
                // item list.
                if (const auto parent = item.Parent()) children_[{type, *parent}].push_back(&item);
            }
        }
        for (const tag_LW_ITEM& mask : items.OfType(ItemType::Mask)) {
            const tag_LW_ITEM* outer = ParentMask(mask);
            const auto materials = Children(mask, ItemType::AdvancedMaterial);
            // `emplace` keeps the first entry, so a later nested mask does not replace the
            // material found for the same outer one.
            if (outer && SelectsByMaterial(mask) && !materials.empty())
                nestedMaterials_.emplace(outer, materials.front());
        }
    }

    std::vector<tag_LW_SURFACE> Surfaces() const {
        std::vector<tag_LW_SURFACE> surfaces;
        std::unordered_set<const tag_LW_ITEM*> done;
        for (const tag_LW_ITEM& material : items_.OfType(ItemType::AdvancedMaterial)) {
            const tag_LW_ITEM* mask = TaggedMaskOf(material);
            // Several materials can lead to one mask. The first makes the surface and the others
            // are passed over.
            if (!mask || !done.insert(mask).second) continue;
            const auto nested = nestedMaterials_.find(mask);
            tag_LW_SURFACE& surface = surfaces.emplace_back();
            surface.name = mask->Text("ptag").value_or("");
            // Only the material comes from the nested mask; the name, images and vertex colours
            // are still those of `mask`.
            surface.material = MaterialOfItem(nested == nestedMaterials_.end() ? material : *nested->second);
            for (const tag_LW_ITEM* image : Children(*mask, ItemType::ImageMap)) ApplyModoImageMap(surface, *image);
            ApplyModoVertexColorMap(surface, *mask);
        }
        return surfaces;
    }

private:
    // The span views a vector in `children_`, and is empty if the mask has no child of that type.
    std::span<const tag_LW_ITEM* const> Children(const tag_LW_ITEM& mask, ItemType type) const {
        const auto found = children_.find({type, mask.reference});
        if (found == children_.end()) return {};
        return found->second;
    }

    // An item that is its own parent counts as having none, so that it cannot be climbed for ever.
    const tag_LW_ITEM* ParentMask(const tag_LW_ITEM& item) const {
        const tag_LW_ITEM* mask = items_.Find(ItemType::Mask, item.Parent());
        return mask == &item ? nullptr : mask;
    }

    /// A material's own mask, or when that is a mere group, the one around it that names a tag.
    const tag_LW_ITEM* TaggedMaskOf(const tag_LW_ITEM& material) const {
        const tag_LW_ITEM* mask = ParentMask(material);
        if (!mask || !SelectsByMaterial(*mask)) return nullptr;
        if (!mask->Text("ptag").value_or("").empty()) return mask;
        // The step limit ends longer cycles of parents. The test inside is stricter than
        // `SelectsByMaterial`: an untagged group inside a tagged mask of empty type, itself inside
        // a tagged "Material" mask, yields the outermost. If none fits, the last mask reached is
        // returned, and the surface name may be empty.
        for (int step = 0; step < kLongestItemChain && ParentMask(*mask); ++step) {
            mask = ParentMask(*mask);
            if (mask->Text("ptag") && mask->Text("ptyp") == "Material") break;
        }
        return mask;
    }

    /// A channel of the locator or the still that an image map is linked with.
    std::optional<std::string_view> LinkedText(const tag_LW_ITEM& imageMap, ItemType type,
                                               std::string_view channel) const {
        for (const tag_LW_ITEM_LINK& link : imageMap.links) {
            // Looking up by type tells the locator from the still, as both are linked through the
            // same graph.
            const tag_LW_ITEM* item = link.graph == "shadeLoc" ? items_.Find(type, link.item) : nullptr;
            if (item && item->Text(channel)) return item->Text(channel);
        }
        return std::nullopt;
    }

    void ApplyModoImageMap(tag_LW_SURFACE& surface, const tag_LW_ITEM& imageMap) const {
        const auto effect = imageMap.Text("effect");
        const bool isMask = effect == "stencil";
        if (!isMask && effect != "diffColor" && effect != "RGBA") return;
        // The first UV map found serves the whole surface, including later images whose own
        // locator names none.
        if (!surface.uvMap) surface.uvMap = LinkedText(imageMap, ItemType::TxtrLocator, "uvMap");
        const auto path = LinkedText(imageMap, ItemType::VideoStill, "filename");
        // An image is dropped while the surface has no UV map, even if its path is known.
        if (surface.uvMap && path) {
            paths_.SetSurfaceImageFromPath(isMask ? surface.material.mask : surface.material.texture, *path);
        }
    }

    void ApplyModoVertexColorMap(tag_LW_SURFACE& surface, const tag_LW_ITEM& mask) const {
        for (const tag_LW_ITEM* texture : Children(mask, ItemType::VmapTexture)) {
            const auto effect = texture->Text("effect");
            // Both maps get the same name. A texture without a `vmap` leaves them unset, and the
            // search goes on to the next.
            if (effect == "color" || effect == "diffColor") surface.rgbMap = surface.rgbaMap = texture->Text("vmap");
            if (surface.rgbMap) return;
        }
    }

    const Items& items_;
    const ImagePaths& paths_;
    // Keyed by the type of the child and the reference of its parent.
    std::map<std::pair<ItemType, int>, std::vector<const tag_LW_ITEM*>> children_;
    /// For a mask with masks inside it: the first material among those, which covers its own.
    std::unordered_map<const tag_LW_ITEM*, const tag_LW_ITEM*> nestedMaterials_;
};

}  // namespace

std::vector<tag_LW_SURFACE> BuildModoMaterials(const Items& items, const ImagePaths& paths) {
    return ShaderTree(items, paths).Surfaces();
}

}  // namespace tsrn::lightwave
