// MTL files: the materials that an OBJ file names.
#pragma once

#include <deque>
#include <optional>
#include <string>
#include <string_view>

#include "core/material.h"

namespace tsrn {

class OutputFile;
struct NumberFormat;

struct tag_WFT_MTL_MATERIAL {
    std::string name;
    std::optional<Rgb> diffuse;  ///< Kd
    Rgb ambient;                 ///< Ka
    Rgb specular;                ///< Ks
    float exponent = 0;          ///< Ns
    float opacity = 1;           ///< d
    std::string texturePath;     ///< map_Kd
};

/// What a layer is called after the name of a "newmtl" or "usemtl" statement. It loses the '_' that the writer puts
/// before a digit.
std::string MaterialName(std::string_view text);

/// What the two statements must at least share: the same, without leading blanks.
std::string LooseMaterialName(std::string_view text);

/// The text before a '#' that stands as a word of its own. Names such as "Material #25" are common, and stay whole.
std::string_view WithoutRemark(std::string_view text);

/// Appends the materials of one file.
void ParseMtl(std::string_view text, std::deque<tag_WFT_MTL_MATERIAL>& materials);

/// Sets everything but the pen.
void ApplyMtlMaterial(const tag_WFT_MTL_MATERIAL& source, tag_MATERIAL& material);

/// One "newmtl" block. An empty `texturePath` gives no map.
void WriteMtlMaterial(OutputFile& out, const NumberFormat& number, std::string_view name, const tag_MATERIAL& material,
                      std::string_view texturePath);

}  // namespace tsrn
