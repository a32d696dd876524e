#pragma once

#include <optional>
#include <string_view>

#include "processing/material_setters.h"

namespace tsrn::lightwave {

/// A surface of an LWO2 file, or a material of a MODO file. Its texts are views of the file.
struct tag_LW_SURFACE {
    std::string_view name;
    tag_MATERIAL material;                   ///< What the layers of its polygons get.
    std::optional<std::uint32_t> clipIndex;  ///< The clip that is its texture, if the file has it.

    // The names of the vertex maps that it uses.
    std::optional<std::string_view> uvMap;
    std::optional<std::string_view> rgbMap;
    std::optional<std::string_view> rgbaMap;
};

/// The glossiness of a surface that does not state one.
inline constexpr float kDefaultGlossiness = 0.4f;

/// 89.5 degrees, in radians: what LightWave proposes for a smooth surface.
inline constexpr float kUsualSmoothingAngle = 1.5620697f;

/// Applies the fractions to the base colour, once a surface has given them in whatever order.
inline void MultiplyBaseColor(tag_MATERIAL& material) {
    SetMaterialDiffuseFraction(material, material.diffuseFraction);
    SetMaterialSpecularFraction(material, material.specularFraction);
    SetMaterialReflectFraction(material, material.reflectFraction);
}

}  // namespace tsrn::lightwave
