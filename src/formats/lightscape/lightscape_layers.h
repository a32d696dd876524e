// A Lightscape polygon names a layer and an attribute (a material), while a layer of the model has one material. Each
// further attribute on a layer WALL therefore makes a variant: WALL_001, WALL_002.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "core/layer.h"
#include "core/name_index.h"
#include "core/named_layers.h"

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
    explicit LightscapeLayers(TTsrnBase& state);

    void AddAttribute(const std::string& name, tag_LP_ATTRIBUTE attribute);
    /// The index of the first attribute of that name.
    std::optional<int> FindAttribute(std::string_view name) const;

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

    void GiveColor(tag_LAYER_DATA& layer);
    tag_LAYER_DATA& AddVariant(const tag_LAYER_DATA& layer, int attribute);

    TTsrnBase& state_;
    std::vector<tag_LP_ATTRIBUTE> attributes_;
    NameIndex<int> attributeByName_{CutAndCleanName};
    NameIndex<tag_LAYER_DATA*> tableLayers_{CutAndCleanName};
    NamedLayers otherLayers_;
    std::unordered_map<const tag_LAYER_DATA*, Carried> carried_;
    /// By a layer and an attribute that is not its own. A further entry of its name in the table is one too.
    std::map<std::pair<const tag_LAYER_DATA*, int>, tag_LAYER_DATA*> variants_;
    /// By the lower-case name of variant 0, since long names are cut to make room and may then share their numbers.
    std::unordered_map<std::string, int> lastNumber_;
};

}  // namespace tsrn
