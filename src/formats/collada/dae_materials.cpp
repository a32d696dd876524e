/*
 * Follows a material symbol to an effect and carries that effect over to a layer.
 * `FindBoundEffect` goes from symbol to material to effect, and the effect it finds is what the
 * other two functions work on. `ApplyEffectToLayer` sets colours, transparency, sidedness and
 * texture in turn. A missing link gives null or an empty optional, so callers must check before
 * they go on.
 */
#include "formats/collada/dae_materials.h"

#include "core/embedded_image.h"
#include "core/path.h"
#include "processing/material_setters.h"

namespace tsrn {
namespace {

Rgb WithoutAlpha(const Rgba& color) {
    return {color.r, color.g, color.b};
}

/// It is a specular exponent, but some programs write a fraction.
float ShininessOf(float given) {
    // An exponent of 64 becomes 0.5, and 500 is held at 1. Values up to 1 count as fractions and
    // pass unchanged, so an exponent of exactly 1 means full shininess.
    return given > 1 ? std::min(given / TRwdae::kFullShininess, 1.0f) : given;
}

// Alpha is dropped from all these colours; only that of `transparent` has a say, in
// `ApplyTransparency`.
void ApplyShading(const tag_DAE_SHADER_ELEMENT& shader, tag_MATERIAL& material) {
    if (shader.ambient) SetMaterialAmbientColor(material, WithoutAlpha(*shader.ambient));
    if (shader.diffuse) SetMaterialColor(material, WithoutAlpha(*shader.diffuse));
    if (shader.emission) SetMaterialSecondColor(material, WithoutAlpha(*shader.emission));
    if (shader.reflective) SetMaterialReflectColor(material, WithoutAlpha(*shader.reflective));
    if (shader.specular) SetMaterialSpecularColor(material, WithoutAlpha(*shader.specular));
    if (shader.indexOfRefraction) SetMaterialRefraction(material, *shader.indexOfRefraction);
    if (shader.reflectivity) SetMaterialReflectFraction(material, *shader.reflectivity);
    if (shader.shininess) material.shininess = ShininessOf(*shader.shininess);
}

void ApplyTransparency(const tag_DAE_SHADER_ELEMENT& shader, tag_MATERIAL& material) {
    const float factor = shader.transparency.value_or(1);
    if (shader.transparent && shader.rgbZero) {
        SetMaterialTransparencyColor(material, WithoutAlpha(*shader.transparent) * factor);
    } else {
        // Alpha and factor multiply to an opacity: 0.5 and 0.5 give 0.25, so a transparency of
        // 0.75. With neither given the result is 0, fully opaque, and `rgbZero` without a colour
        // ends up here as well.
        SetMaterialTransparency(material, 1 - (shader.transparent ? shader.transparent->a : 1) * factor);
    }
}

/// A texture names a sampler, that a surface, and that an image. Some programs leave out steps.
const std::string* FindTexturePath(const DaeDocument& document, const tag_DAE_EFFECT& effect) {
    const std::string* name = &effect.profile->shader->diffuseTexture;
    // Each step looks in the profile's parameters before the effect's own. If neither knows the
    // name, it is carried on as it is, so a texture that names an image directly still reaches the
    // last lookup. The caller has made sure that profile and shader exist.
    for (const auto library : {&DaeTextureParams::samplerSurfaces, &DaeTextureParams::surfaceImages}) {
        const std::string* next = (effect.profile->params.*library).Find(*name);
        if (!next) next = (effect.params.*library).Find(*name);
        if (next) name = next;
    }
    return document.imagePaths.Find(*name);
}

}  // namespace

const tag_DAE_EFFECT* FindBoundEffect(const DaeDocument& document, std::string_view symbol,
                                      const tag_DAE_BIND_MATERIAL& bindMaterial) {
    const tag_DAE_INSTANCE_MATERIAL* bound = bindMaterial.Find(symbol);
    // When the instance binds other symbols but not this one, the symbol is not tried as a
    // material id.
    if (!bound && !bindMaterial.empty()) return nullptr;
    const std::string* effect = document.materialEffects.Find(bound ? bound->target : symbol);
    return effect ? document.effects.Find(*effect) : nullptr;
}

std::optional<int> FindTexcoordSet(const tag_DAE_EFFECT& effect, std::string_view symbol,
                                   const tag_DAE_BIND_MATERIAL& bindMaterial) {
    const tag_DAE_INSTANCE_MATERIAL* bound = bindMaterial.Find(symbol);
    if (!bound || !effect.profile || !effect.profile->shader) return std::nullopt;
    // The shader gives a name for its coordinates and the binding maps that name to a set: with
    // "UV0" bound to set 1, the result is 1.
    const int* set = bound->texcoordSets.Find(effect.profile->shader->diffuseTexcoord);
    return set ? std::optional(*set) : std::nullopt;
}

void ApplyEffectToLayer(const DaeDocument& document, const tag_DAE_EFFECT& effect, DaeContainer container,
                        tag_LAYER_DATA& layer) {
    // Without a shader the layer is left wholly untouched, its transparency and sidedness
    // included.
    if (!effect.profile || !effect.profile->shader) return;
    tag_MATERIAL& material = layer.material;
    ApplyShading(*effect.profile->shader, material);
    ApplyTransparency(*effect.profile->shader, material);
    material.doubleSided = effect.profile->doubleSided;

    if (const std::string* path = FindTexturePath(document, effect)) SetMaterialTextureFile(material, *path);
    if (material.texture.dir.size() > kMaxPathLength) material.texture.dir = std::string();
    // Comes last because `SetMaterialTextureFile` takes the path from the document, whose folder
    // means nothing for an embedded file.
    if (container == DaeContainer::Kmz && !material.texture.empty()) material.texture.dir = kEmbeddedFileFolder;
}

}  // namespace tsrn
