/*
 * Matches pairs of layer and attribute to layers of the model. Attributes are known by their
 * index, and `carried_` holds the one each layer has, so WithAttribute can tell whether the layer
 * itself will do or a variant has to be found or made. Attributes must be added before the layers
 * that use them.
 */
#include "formats/lightscape/lightscape_layers.h"

#include "core/layer_names.h"
#include "core/state.h"
#include "core/text.h"
#include "processing/material_setters.h"

namespace tsrn {

LightscapeLayers::LightscapeLayers(TTsrnBase& state) : state_(state), otherLayers_(state) {}

void LightscapeLayers::AddAttribute(const std::string& name, tag_LP_ATTRIBUTE attribute) {
    attributeByName_.Add(name, static_cast<int>(attributes_.size()));
    attributes_.push_back(std::move(attribute));
}

std::optional<int> LightscapeLayers::FindAttribute(std::string_view name) const {
    const int* found = attributeByName_.Find(name);
    return found ? std::optional(*found) : std::nullopt;
}

void LightscapeLayers::AddTableLayer(std::string_view name, std::optional<int> attribute) {
    tag_LAYER_DATA& layer = state_.AddLayer(name, LayerReuse::AlwaysNew);
    carried_[&layer] = {attribute.value_or(0)};
    // For a name listed twice with different attributes, the later layer is filed as a variant of
    // the first, so WithAttribute finds it and makes up no new one.
    variants_.try_emplace({tableLayers_.Add(name, &layer), attribute.value_or(0)}, &layer);
    if (!attribute) return;
    const tag_LP_ATTRIBUTE& given = attributes_[*attribute];
    GiveColor(layer);
    layer.material.lightscape = given.settings;
    SetMaterialTransparency(layer.material, given.transparency);
    SetMaterialTextureFile(layer.material, given.texture);
}

tag_LAYER_DATA& LightscapeLayers::EntityLayer(std::string_view name) {
    tag_LAYER_DATA* listed = tableLayers_.FindOrNull(name);
    return listed ? *listed : otherLayers_.FindOrAdd(name);
}

tag_LAYER_DATA& LightscapeLayers::WithAttribute(tag_LAYER_DATA& layer, int attribute) {
    if (carried_[&layer].attribute == attribute) return layer;
    tag_LAYER_DATA*& variant = variants_[{&layer, attribute}];
    // The entry is a reference into the map, so filling it here also files the new variant for the
    // next polygon.
    if (!variant) variant = &AddVariant(layer, attribute);
    GiveColor(*variant);
    return *variant;
}

void LightscapeLayers::GiveColor(tag_LAYER_DATA& layer) {
    Carried& carried = carried_[&layer];
    // Colours a layer once, however many entities come by.
    if (std::exchange(carried.colored, true)) return;
    SetMaterialColor(layer.material, attributes_[carried.attribute].diffuse);
    state_.SetMaterialPenFromColor(layer);
}

tag_LAYER_DATA& LightscapeLayers::AddVariant(const tag_LAYER_DATA& layer, int attribute) {
    constexpr int kNumberWidth = 3;
    int& number = lastNumber_[ToLower(NumberedLayerName(layer.name(), 0, kNumberWidth))];
    const std::string name = FreeLayerName(state_.model().layers, layer.name(), number, kNumberWidth);
    tag_LAYER_DATA& variant = state_.AddLayer(name, NameOrigin::MadeUp);
    // Must be noted before GiveColor looks it up, or the variant would get the colour of attribute
    // 0.
    carried_[&variant] = {attribute};
    return variant;
}

}  // namespace tsrn
