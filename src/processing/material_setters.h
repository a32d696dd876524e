// Changing a material so that its values stay in step: the colour of a lighting term is the base colour times the
// term's fraction, or the fraction is derived from a colour that is set directly. Colours and fractions are clamped
// to 0..1. The pen is set through `Pens::SetMaterialPen`, which knows the palette.
#pragma once

#include <string_view>

#include "core/material.h"

namespace tsrn {

class LayerList;
class tag_LAYER_DATA;

[[nodiscard]] Rgb ClampColor(const Rgb& color);

/// The colour's brightness, 0..1.
float ColorToGray(const Rgb& color);

/// Sets the base colour, with all of it diffuse.
void SetMaterialColor(tag_MATERIAL& material, const Rgb& color);
/// Sets the base colour and keeps the diffuse fraction.
void SetMaterialDiffuseColor(tag_MATERIAL& material, const Rgb& color);
void SetMaterialDiffuseFraction(tag_MATERIAL& material, float fraction);

void SetMaterialAmbientColor(tag_MATERIAL& material, const Rgb& color);
void SetMaterialAmbientFraction(tag_MATERIAL& material, float fraction);
void SetMaterialReflectColor(tag_MATERIAL& material, const Rgb& color);
void SetMaterialReflectFraction(tag_MATERIAL& material, float fraction);
void SetMaterialSpecularColor(tag_MATERIAL& material, const Rgb& color);
void SetMaterialSpecularFraction(tag_MATERIAL& material, float fraction);

/// Sets the emissive colour.
void SetMaterialSecondColor(tag_MATERIAL& material, const Rgb& color);

/// Also makes the transparency colour that grey.
void SetMaterialTransparency(tag_MATERIAL& material, float transparency);
/// Also makes the transparency the colour's largest component.
void SetMaterialTransparencyColor(tag_MATERIAL& material, const Rgb& color);

/// Holds the index within 1 to 3.55, the range that Imagine can store.
void SetMaterialRefraction(tag_MATERIAL& material, float index);

/// Smoothing is on unless the angle is 0.
void SetMaterialSmoothingAngle(tag_MATERIAL& material, float radians);
/// The angle becomes a right angle, or 0.
void SetMaterialSmoothing(tag_MATERIAL& material, bool on);

/// What a material keeps of an image's name without its extension: all that a file can have.
inline constexpr std::size_t kMaxImageNameLength = 255;

/// An empty path changes nothing.
void SetMaterialTextureFile(tag_MATERIAL& material, std::string_view path);
void SetMaterialMaskFile(tag_MATERIAL& material, std::string_view path);

/// Brings every value into its range, for a material that a reader has filled directly.
void ClampMaterialValues(tag_MATERIAL& material);

/// Gives the source's settings, but not its pen or image files, to every layer whose texture and mask have the same
/// names. A source with neither changes nothing.
void CopyMaterialToSameTextureLayers(const tag_LAYER_DATA& source, LayerList& layers);

}  // namespace tsrn
