#pragma once

#include <string>
#include <string_view>
#include <unordered_map>

#include "core/layers.h"
#include "core/text.h"

namespace tsrn {

/// A layer for each name that a file uses, for the length of one read. Names that differ in any way give different
/// layers, which are numbered after the read where their own names have become alike.
class NamedLayers {
public:
    enum class Case { Matters, Ignored };

    explicit NamedLayers(Layers& layers, Case letterCase = Case::Matters) : layers_(layers), case_(letterCase) {}

    tag_LAYER_DATA& FindOrAdd(std::string_view name) {
        tag_LAYER_DATA*& layer = byName_[case_ == Case::Ignored ? ToLower(name) : std::string(name)];
        if (!layer) layer = &layers_.AddLayer(name, LayerReuse::AlwaysNew);
        return *layer;
    }

private:
    Layers& layers_;
    Case case_;
    std::unordered_map<std::string, tag_LAYER_DATA*> byName_;
};

}  // namespace tsrn
