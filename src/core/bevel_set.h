// The profile along which outlines are extruded.
#pragma once

#include <span>
#include <vector>

#include "core/geometry.h"

namespace tsrn {

/// From one ring of a solid to the next.
struct BevelStep {
    double offset = 0;  ///< Towards the inside of a filled outline.
    double height = 0;  ///< Upwards.
};

/// A solid is a stack of rings: the outline itself, one more for each upper step and one for each lower step. Both
/// halves start at the outline, so the lower heights are normally negative. Neither is ever empty.
struct tag_BEVEL_SET {
    std::vector<BevelStep> upper{BevelStep{}};
    std::vector<BevelStep> lower{BevelStep{}};
    bool upperOn = false;
    bool lowerOn = false;
    bool topCap = true;
    bool bottomCap = true;
    bool divide = false;    ///< Caps and walls go on layers of their own.
    Geometry ghostOutline;  ///< What the bevel editor shows beside the profile; empty for nothing.

    std::span<const BevelStep> usedUpper() const { return upperOn ? std::span(upper) : std::span<const BevelStep>(); }
    std::span<const BevelStep> usedLower() const { return lowerOn ? std::span(lower) : std::span<const BevelStep>(); }
};

}  // namespace tsrn
