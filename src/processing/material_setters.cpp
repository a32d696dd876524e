/*
 * A `Term` pairs the fraction and the colour of one lighting term, so one piece of code serves
 * ambient, diffuse, reflect and specular, and the public setters choose which. A fraction that is
 * set overwrites its colour, while a colour that is set stays as given and decides its fraction.
 * All four terms share the base colour, but the functions that change it refresh the diffuse term
 * alone, so set the base colour before the other terms.
 */
#include "processing/material_setters.h"

#include "core/layer.h"
#include "core/numbers.h"
#include "core/path.h"
#include "core/text.h"
#include "processing/image_identity.h"

namespace tsrn {
namespace {

// In radians. An angle of this size or less counts as no smoothing.
constexpr float kSmallestSmoothingAngle = 1e-6f;
constexpr float kFullSmoothingAngle = 1.5708f;

constexpr std::size_t kMaxImageExtensionLength = 255;

float LargestComponent(const Rgb& color) {
    return std::max({color.r, color.g, color.b});
}

// Compares the largest components and ignores hue: {0.2, 0.4, 0.1} on a base of {0.8, 0.5, 0.3}
// gives 0.4 / 0.8 = 0.5. A black base gives 0 instead of a division by zero, and a colour brighter
// than its base gives 1.
float DeriveMaterialFraction(const Rgb& color, const Rgb& baseColor) {
    const float base = LargestComponent(baseColor);
    return base == 0 ? 0 : std::min(LargestComponent(color) / base, 1.0f);
}

/// One lighting term of a material.
struct Term {
    float tag_MATERIAL::* fraction;
    Rgb tag_MATERIAL::* color;

    // Replaces the term's colour even if that was set directly with a hue of its own.
    void SetFraction(tag_MATERIAL& material, float value) const {
        material.*fraction = ClampUnit(value);
        material.*color = material.baseColor * material.*fraction;
    }

    void SetColor(tag_MATERIAL& material, const Rgb& value) const {
        material.*color = ClampColor(value);
        // Clamped before the division, so that the fraction is measured against the base colour
        // that stays in the material.
        material.baseColor = ClampColor(material.baseColor);
        material.*fraction = DeriveMaterialFraction(material.*color, material.baseColor);
    }
};

constexpr Term kAmbient{&tag_MATERIAL::ambientFraction, &tag_MATERIAL::ambientColor};
constexpr Term kDiffuse{&tag_MATERIAL::diffuseFraction, &tag_MATERIAL::diffuseColor};
constexpr Term kReflect{&tag_MATERIAL::reflectFraction, &tag_MATERIAL::reflectColor};
constexpr Term kSpecular{&tag_MATERIAL::specularFraction, &tag_MATERIAL::specularColor};

// Replaces folder, name and extension together, so nothing of an earlier file remains. They are
// copied, so the path need not outlive the call.
void SetImageFile(ImageFile& image, std::string_view path) {
    path = WithoutFileScheme(path);
    // Tested after the scheme is taken off, so a path that holds nothing else also leaves the
    // image alone.
    if (path.empty()) return;
    image = {.dir = std::string(PathFolder(path)),
             .name = std::string(PathBaseName(path).substr(0, kMaxImageNameLength)),
             .ext = std::string(PathExtension(path).substr(0, kMaxImageExtensionLength))};
}

}  // namespace

Rgb ClampColor(const Rgb& color) {
    return {ClampUnit(color.r), ClampUnit(color.g), ClampUnit(color.b)};
}

float ColorToGray(const Rgb& color) {
    constexpr Vec3 kGrayWeights{0.299, 0.587, 0.114};
    const auto [r, g, b] = ClampColor(color);
    // The weights add up to 1, and the upper limit catches a white that rounding lifts above it.
    // {1, 0.5, 0} gives 0.299 + 0.2935 = 0.5925.
    return std::min(DoubleToFloat(DotProduct(kGrayWeights, {r, g, b})), 1.0f);
}

void SetMaterialColor(tag_MATERIAL& material, const Rgb& color) {
    material.baseColor = ClampColor(color);
    // Has to follow the new base colour, because the diffuse colour is computed from it.
    kDiffuse.SetFraction(material, 1);
}

void SetMaterialDiffuseColor(tag_MATERIAL& material, const Rgb& color) {
    material.baseColor = ClampColor(color);
    material.diffuseColor = material.baseColor * material.diffuseFraction;
}

void SetMaterialDiffuseFraction(tag_MATERIAL& material, float fraction) {
    kDiffuse.SetFraction(material, fraction);
}

void SetMaterialAmbientColor(tag_MATERIAL& material, const Rgb& color) {
    kAmbient.SetColor(material, color);
}

void SetMaterialAmbientFraction(tag_MATERIAL& material, float fraction) {
    kAmbient.SetFraction(material, fraction);
}

void SetMaterialReflectColor(tag_MATERIAL& material, const Rgb& color) {
    kReflect.SetColor(material, color);
}

void SetMaterialReflectFraction(tag_MATERIAL& material, float fraction) {
    kReflect.SetFraction(material, fraction);
}

void SetMaterialSpecularColor(tag_MATERIAL& material, const Rgb& color) {
    kSpecular.SetColor(material, color);
}

void SetMaterialSpecularFraction(tag_MATERIAL& material, float fraction) {
    kSpecular.SetFraction(material, fraction);
}

void SetMaterialSecondColor(tag_MATERIAL& material, const Rgb& color) {
    material.secondColor = ClampColor(color);
}

void SetMaterialTransparency(tag_MATERIAL& material, float transparency) {
    SetMaterialTransparencyColor(material, {transparency, transparency, transparency});
}

void SetMaterialTransparencyColor(tag_MATERIAL& material, const Rgb& color) {
    material.transparencyColor = ClampColor(color);
    material.transparency = LargestComponent(material.transparencyColor);
}

void SetMaterialRefraction(tag_MATERIAL& material, float index) {
    constexpr float kDensest = 3.55f;
    // An index that is not a number fails the comparison and becomes 1, as does one of 1 or less.
    // 5 becomes 3.55.
    material.refraction = index > 1 ? std::min(index, kDensest) : 1;
}

void SetMaterialSmoothingAngle(tag_MATERIAL& material, float radians) {
    material.smoothingAngle = radians;
    // The size of the angle counts and not its sign, and a tiny remainder from rounding does not
    // switch smoothing on.
    material.smoothing = std::abs(radians) > kSmallestSmoothingAngle;
}

void SetMaterialSmoothing(tag_MATERIAL& material, bool on) {
    SetMaterialSmoothingAngle(material, on ? kFullSmoothingAngle : 0);
}

void SetMaterialTextureFile(tag_MATERIAL& material, std::string_view path) {
    SetImageFile(material.texture, path);
}

void SetMaterialMaskFile(tag_MATERIAL& material, std::string_view path) {
    SetImageFile(material.mask, path);
}

// Clamps each value by itself and derives none from another, so a fraction and a colour that were
// read separately both survive.
void ClampMaterialValues(tag_MATERIAL& material) {
    material.smoothingAngle =
        material.smoothingAngle > 0 ? std::min(material.smoothingAngle, std::numbers::pi_v<float>) : 0;
    for (const Term& term : {kAmbient, kDiffuse, kReflect, kSpecular}) {
        material.*term.fraction = ClampUnit(material.*term.fraction);
        material.*term.color = ClampColor(material.*term.color);
    }
    for (Rgb* color : {&material.baseColor, &material.secondColor, &material.transparencyColor}) {
        *color = ClampColor(*color);
    }
    for (float* value : {&material.diffuseAlpha, &material.shininess, &material.transparency}) {
        *value = ClampUnit(*value);
    }
}

void CopyMaterialToSameTextureLayers(const tag_LAYER_DATA& source, LayerList& layers) {
    const tag_MATERIAL& wanted = source.material;
    if (wanted.texture.empty() && wanted.mask.empty()) return;
    for (tag_LAYER_DATA& layer : layers) {
        tag_MATERIAL& own = layer.material;
        if (!IsSameImage(own.texture, wanted.texture) || !IsSameImage(own.mask, wanted.mask)) continue;
        // Starts from all of the source's settings and puts back what belongs to the layer. If the
        // source is itself in the list, it gets its own values again and so still serves the
        // layers after it.
        tag_MATERIAL copy = wanted;
        copy.pen = own.pen;
        copy.avatarTag = own.avatarTag;
        copy.texture = own.texture;
        copy.mask = own.mask;
        own = std::move(copy);
    }
}

}  // namespace tsrn
