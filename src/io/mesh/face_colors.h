// Imagine, Sculpt and 3D Studio colour each face, where the model colours each layer.
#pragma once

#include <map>
#include <vector>

#include "core/layer_names.h"
#include "core/numbers.h"
#include "core/state.h"

namespace tsrn {

/// The colour that is written for a face: its own, that of its record's pen, or that of its layer.
inline Rgb8 WrittenFaceColor(const TTsrnBase& state, const tag_DXF_DATA& record, int face) {
    if (face < std::ssize(record.faceRGB)) return record.faceRGB[face];
    if (record.pen != 0) return state.colorMap[ValidatePen(record.pen)];
    return ToRgb8(record.layer()->material.diffuseColor);
}

/// Gives the faces of each key a layer, which `dress(material, key)` colours. The record's own layer takes the smallest
/// key; the others start with its material and are numbered after it in the order of their keys. Returns those.
template <class Key, class Dress>
std::vector<tag_LAYER_DATA*> SplitFaceColorLayers(TTsrnBase& state, tag_DXF_DATA& record,
                                                  const std::vector<Key>& faceKeys, Dress dress) {
    std::map<Key, tag_LAYER_DATA*> layers;
    for (const Key& key : faceKeys) layers.try_emplace(key);

    tag_LAYER_DATA& own = *record.layer();
    std::vector<tag_LAYER_DATA*> added;
    int number = 0;
    for (auto& [key, layer] : layers) {
        layer = &own;
        if (number > 0) {
            layer = &state.AddLayer(NumberedLayerName(own.name(), number, DecimalDigits(layers.size() - 1)),
                                    NameOrigin::MadeUp);
            layer->material = own.material;
            layer->hasData = layer->output = true;
            added.push_back(layer);
        }
        dress(layer->material, key);
        ++number;
    }
    if (added.empty()) return added;

    for (int face = 0; face < record.faceCount(); ++face) record.faces[face].faceLayer = layers[faceKeys[face]];
    state.SplitRecordByFaceLayer(record);
    return added;
}

}  // namespace tsrn
