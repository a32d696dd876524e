// Materials and textures.
#pragma once

#include <string>

#include "core/geometry.h"
#include "core/layer.h"
#include "formats/vrml/read/vrml_reading.h"
#include "formats/vrml/read/vrml_values.h"

namespace tsrn::vrml {

/// What a Material node says.
struct Surface {
    float ambientIntensity = 0.2f;
    Rgb diffuseColor{0.8f, 0.8f, 0.8f};
    Rgb emissiveColor;
    Rgb specularColor;
    float shininess = 0.2f;
    float transparency = 0;
};

struct tag_VRML_APPEARANCE {
    Surface surface;
    std::string textureName{};
    UvTransform textureTransform{};
};

Surface SurfaceOf(const NodeFields& material);
tag_MATERIAL MaterialOf(const tag_VRML_APPEARANCE& appearance);

/// Changes those values that the node gives.
void ReadTextureTransform(const NodeFields& fields, UvTransform& transform);
void ApplyTextureTransform(const UvTransform& transform, Geometry& mesh);

/// Stores an SFImage among the model's embedded images and returns its texture name; empty for an image without pixels
/// or too large for a bitmap. `count` numbers the images of one read.
std::string ReadInlineImage(Reading& reading, std::span<const int> image, int& count);

}  // namespace tsrn::vrml
