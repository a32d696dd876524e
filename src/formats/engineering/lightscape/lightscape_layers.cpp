/*
 * Maps Lightscape's pairs of layer and attribute to layers of the model. Attributes have to be
 * added first, since layers refer to them by index and GiveColor reads them from the list. File
 * then records the attribute of each layer, and WithAttribute uses these records to find a fitting
 * layer or to add a variant.
 */
#include "formats/engineering/lightscape/lightscape_layers.h"

#include "core/layer_names.h"
#include "core/state.h"
#include "core/text.h"
#include "processing/material_setters.h"

namespace tsrn {

void LightscapeLayers::AddAttribute(const std::string& name, tag_LP_ATTRIBUTE attribute) {
    // The index is taken before the attribute is appended. A repeated name keeps its first index,
    // though the attribute still gets a place in the list.
    attributeByName_.emplace(name, static_cast<int>(attributes_.size()));
    attributes_.push_back(std::move(attribute));
}

std::optional<int> LightscapeLayers::FindAttribute(const std::string& name) const {
    const auto found = attributeByName_.find(name);
    return found == attributeByName_.end() ? std::nullopt : std::optional(found->second);
}

void LightscapeLayers::AddTableLayer(std::string_view name, std::optional<int> attribute) {
    tag_LAYER_DATA& layer = state_.AddLayer(name, LayerReuse::AlwaysNew);
    File(layer, attribute.value_or(0));
    // Without an attribute the layer is filed under index 0, but its material stays untouched.
    if (!attribute) return;
    const tag_LP_ATTRIBUTE& given = attributes_[*attribute];
    GiveColor(layer);
    layer.material.lightscape = given.settings;
    SetMaterialTransparency(layer.material, given.transparency);
    SetMaterialTextureFile(layer.material, given.texture);
}

tag_LAYER_DATA& LightscapeLayers::EntityLayer(std::string_view name) {
    tag_LAYER_DATA& layer = state_.AddLayer(name, LayerReuse::ReuseExisting);
    // Filing a known layer again would reset its attribute to 0 and forget that it has its colour.
    if (!carried_.contains(&layer)) File(layer, 0);
    return layer;
}

tag_LAYER_DATA& LightscapeLayers::WithAttribute(tag_LAYER_DATA& layer, int attribute) {
    if (carried_[&layer].attribute == attribute) return layer;
    // A reference into the map, which stays valid while AddVariant files more entries.
    tag_LAYER_DATA*& variant = variants_[{ToLower(layer.name()), attribute}];
    if (!variant) variant = &AddVariant(layer, attribute);
    GiveColor(*variant);
    return *variant;
}

void LightscapeLayers::File(tag_LAYER_DATA& layer, int attribute) {
    carried_[&layer] = {attribute};
    const std::string name = ToLower(layer.name());
    variants_.try_emplace({name, attribute}, &layer);
    const std::size_t beforeDigits = name.find_last_not_of("0123456789");
    // WALL_002 is also filed as wall, so a polygon on WALL with that attribute can use it. A name
    // of digits only, or an empty one, fails the first test, as find_last_not_of then returns the
    // largest value.
    if (beforeDigits < name.size() - 1 && name[beforeDigits] == '_') {
        variants_.try_emplace({name.substr(0, beforeDigits), attribute}, &layer);
    }
}

void LightscapeLayers::GiveColor(tag_LAYER_DATA& layer) {
    Carried& carried = carried_[&layer];
    // The colour is set once, so later changes to the material are kept.
    if (std::exchange(carried.colored, true)) return;
    SetMaterialColor(layer.material, attributes_[carried.attribute].diffuse);
    state_.SetMaterialPenFromColor(layer);
}

tag_LAYER_DATA& LightscapeLayers::AddVariant(const tag_LAYER_DATA& layer, int attribute) {
    constexpr int kNumberWidth = 3;
    int& number = lastNumber_[ToLower(NumberedLayerName(layer.name(), 0, kNumberWidth))];
    const std::string name = FreeLayerName(state_.model().layers, layer.name(), number, kNumberWidth);
    tag_LAYER_DATA& variant = state_.AddLayer(name, LayerReuse::AlwaysNew);
    // Records the attribute, so that EntityLayer doesn't file the variant under 0 when an entity
    // names it.
    File(variant, attribute);
    return variant;
}

}  // namespace tsrn
