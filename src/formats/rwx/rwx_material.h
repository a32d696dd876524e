// The material state of a script.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "core/material.h"

namespace tsrn::rwx {

/// The values of `tag_MATERIAL::geometrySampling`.
enum GeometrySampling : std::int16_t { kPointCloud = 0, kWireframe = 1, kSolid = 2 };

struct TextureModeWord {
    std::string_view word;
    TextureMode bit;
};

/// In the order in which they are written.
inline constexpr TextureModeWord kTextureModeWords[] = {
    {"Foreshorten", kTextureForeshorten}, {"Lit", kTextureLit}, {"Filter", kTextureFilter}};

/// That of a texture which is named without one.
inline constexpr std::string_view kAssumedExtension = ".jpg";

/// A new one is what a script starts with.
struct tag_RWX_MATERIAL {
    Rgb color;
    bool colorGiven = false;
    float ambient = 0;
    float diffuse = 0;
    bool diffuseGiven = false;
    float specular = 0;
    float opacity = 1;
    bool smooth = false;
    std::int16_t geometrySampling = kSolid;
    std::int16_t textureModes = kTextureLit;
    bool doubleSided = false;
    std::string texture;  ///< As the script names it, with or without an extension.
    std::string mask;
};

}  // namespace tsrn::rwx
