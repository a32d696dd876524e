#pragma once

#include <span>

#include "core/layer.h"
#include "formats/collada/dae_writer.h"

namespace tsrn {

/// A layer as a document shows it: a material with its effect, and perhaps an image, all named after it.
struct DaeSurface {
    const tag_LAYER_DATA& layer;
    bool hasUvs = false;  ///< Its faces are written with texture coordinates.

    const std::string& name() const { return layer.exportName; }
    bool HasImage() const { return hasUvs && !layer.material.texture.empty(); }
};

/// Writes the libraries of images, materials and effects.
void WriteDaeAppearance(TTsrnBase& state, OutputFile& out, const DaeTarget& target,
                        std::span<const DaeSurface> surfaces);

}  // namespace tsrn
