// A Lightscape polygon names a layer and an attribute (a material), while a layer of the model has one material. Each
// further attribute on a layer WALL therefore makes a variant: WALL_001, WALL_002.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "core/layer.h"

namespace tsrn {

class TTsrnBase;

struct tag_LP_ATTRIBUTE {
    Rgb diffuse{1, 1, 1};
    LightscapeSettings settings;
    float transparency = 0;
    std::string texture;
};

class LightscapeLayers {
public:
    explicit LightscapeLayers(TTsrnBase& state) : state_(state) {}

    void AddAttribute(const std::string& name, tag_LP_ATTRIBUTE attribute);
    /// The index of the first attribute of that name.
    std::optional<int> FindAttribute(const std::string& name) const;

    /// An entry of the layer table: always a new layer, with all of the attribute.
    void AddTableLayer(std::string_view name, std::optional<int> attribute);

    /// The layer that an entity names. One that is not in the table counts as having the first attribute.
    tag_LAYER_DATA& EntityLayer(std::string_view name);

    /// The layer itself, or its variant for that attribute. A variant takes only the attribute's colour.
    tag_LAYER_DATA& WithAttribute(tag_LAYER_DATA& layer, int attribute);

private:
    struct Carried {
        int attribute = 0;
        bool colored = false;
    };

    void File(tag_LAYER_DATA& layer, int attribute);
    void GiveColor(tag_LAYER_DATA& layer);
    tag_LAYER_DATA& AddVariant(const tag_LAYER_DATA& layer, int attribute);

    TTsrnBase& state_;
    std::vector<tag_LP_ATTRIBUTE> attributes_;
    std::unordered_map<std::string, int> attributeByName_;
    std::unordered_map<const tag_LAYER_DATA*, Carried> carried_;
    /// By lower-case name and attribute, the first layer that is called so with or without a number.
    std::map<std::pair<std::string, int>, tag_LAYER_DATA*> variants_;
    /// By the lower-case name of variant 0, since long names are cut to make room and may then share their numbers.
    std::unordered_map<std::string, int> lastNumber_;
};

}  // namespace tsrn
