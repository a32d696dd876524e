#pragma once

#include <span>

#include "core/vector.h"
#include "io/number_format.h"

namespace tsrn {

class OutputFile;
class tag_LAYER_DATA;

// The flags of a polygon.
inline constexpr unsigned kLightscapeTextured = 0x810;  ///< Either says that its points have texture coordinates.
inline constexpr unsigned kLightscapeDoubleSided = 0x1000;

struct EntityCorner {
    Vec3 point;  ///< As it is written: from the output origin, and scaled.
    Uv uv;
};

struct EntityStyle {
    NumberFormat number;
    bool textured = false;
    bool indented = false;  ///< As inside a block.
};

/// Writes a triangle or quad, given clockwise, as one "Entity:" block.
void WriteLightscapeEntity(OutputFile& out, std::span<const EntityCorner> corners, const tag_LAYER_DATA& layer,
                           const EntityStyle& style);

}  // namespace tsrn
