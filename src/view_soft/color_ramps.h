#pragma once

#include <array>
#include <bitset>
#include <cstdint>

#include "core/color_maps.h"

namespace tsrn {

using ShadePalette = std::array<Rgb8, kPenCount>;

/// The palette of the solid paint: for each pen in use, up to twelve shades from dark to the pen's own colour.
class ColorRamps {
public:
    static constexpr int kFirstSlot = 3;  ///< The entries below it are left black, for the paint's own colours.

    /// Pens of one colour share a ramp. A pen that finds no room takes the ramp of the nearest colour that did.
    ColorRamps(const std::bitset<kPenCount>& usedPens, const PenColorMap& colorMap);

    const ShadePalette& shadeColors() const { return shadeColors_; }

    /// The palette index for a pen in use, under a `light` of 0 to 1.
    std::uint8_t Shade(std::uint8_t pen, double light) const;

private:
    struct Ramp {
        int firstSlot = 0;
        int length = 0;

        int lastSlot() const { return firstSlot + length - 1; }
    };

    std::array<Ramp, kPenCount> ramps_{};
    ShadePalette shadeColors_{};
};

}  // namespace tsrn
