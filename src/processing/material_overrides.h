// Giving every layer that is read the same value for some properties of its material.
#pragma once

#include <vector>

#include "core/material.h"

namespace tsrn {

struct tag_OBJECT_DATA;

enum class MaterialProperty {
    Pen,
    Color,
    Ambient,
    Diffuse,
    Specular,
    Reflection,
    Emission,
    Shininess,
    Transparency,
    Refraction,
    DoubleSided,
    Smoothing,
    Texture,
    Mask,
    Studio,
    Lightscape,
    LightWave,
    Imagine,
    TrueSpace,
    RenderWare,
};

struct MaterialOverrides {
    std::vector<MaterialProperty> properties;
    tag_MATERIAL material;  ///< Holds their values.
};

void ApplyMaterialOverrides(const MaterialOverrides& overrides, tag_OBJECT_DATA& model);

}  // namespace tsrn
