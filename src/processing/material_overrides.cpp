#include "processing/material_overrides.h"

#include "core/model.h"
#include "processing/material_setters.h"

namespace tsrn {
namespace {

void Override(MaterialProperty property, const tag_MATERIAL& from, tag_MATERIAL& to) {
    using enum MaterialProperty;
    using M = tag_MATERIAL;
    const auto take = [&](auto... members) { ((to.*members = from.*members), ...); };
    switch (property) {
        case Pen: return take(&M::pen);
        case Color: return SetMaterialDiffuseColor(to, from.baseColor);
        case Ambient: return take(&M::ambientFraction, &M::ambientColor);
        case Diffuse: return take(&M::diffuseFraction, &M::diffuseColor, &M::diffuseAlpha);
        case Specular: return take(&M::specularFraction, &M::specularColor);
        case Reflection: return take(&M::reflectFraction, &M::reflectColor);
        case Emission: return take(&M::secondColor);
        case Shininess: return take(&M::shininess);
        case Transparency: return take(&M::transparency, &M::transparencyColor);
        case Refraction: return take(&M::refraction);
        case DoubleSided: return take(&M::doubleSided);
        case Smoothing: return take(&M::smoothing, &M::smoothingAngle);
        case Texture: return take(&M::texture);
        case Mask: return take(&M::mask);
        case Studio: return take(&M::studio);
        case Lightscape: return take(&M::lightscape);
        case LightWave: return take(&M::lightWave);
        case Imagine: return take(&M::imagine);
        case TrueSpace: return take(&M::trueSpaceTextureFlags);
        case RenderWare: return take(&M::geometrySampling, &M::textureModes, &M::collision);
    }
}

}  // namespace

void ApplyMaterialOverrides(const MaterialOverrides& overrides, tag_OBJECT_DATA& model) {
    for (const MaterialProperty property : overrides.properties) {
        for (tag_LAYER_DATA& layer : model.layers) Override(property, overrides.material, layer.material);
        model.refreshFlag = Refresh::Everything;
    }
}

}  // namespace tsrn
