/*
 * Builds a palette in which each pen in use has a run of shades, and turns a pen and a light into
 * an index in it. The constructor first lays out the ramps one after another, then gives each used
 * pen the closest ramp, which Shade looks up.
 */
#include "view_soft/color_ramps.h"

#include <algorithm>
#include <vector>

namespace tsrn {
namespace {

constexpr int kLongestRamp = 12;
constexpr int kShadeStep = 16;

int RampLength(const Rgb8& color) {
    // A brightest channel of 100 gives 100 / 16 + 1 = 7 shades, the darkest with that channel at
    // 4.
    return std::min(std::max({color.r, color.g, color.b}) / kShadeStep + 1, kLongestRamp);
}

Rgb8 Darken(const Rgb8& color, int steps) {
    const auto darken = [steps](int channel) {
        return static_cast<std::uint8_t>(std::max(channel - steps * kShadeStep, 0));
    };
    return {darken(color.r), darken(color.g), darken(color.b)};
}

}  // namespace

ColorRamps::ColorRamps(const std::bitset<kPenCount>& usedPens, const PenColorMap& colorMap) {
    std::vector<Ramp> placed;
    int slot = kFirstSlot;
    for (int pen = 1; pen < kPenCount; ++pen) {
        const Rgb8& color = colorMap[pen];
        const Ramp ramp{slot, RampLength(color)};
        const auto hasColor = [&](const Ramp& other) { return shadeColors_[other.lastSlot()] == color; };
        // A ramp that does not fit is skipped without moving `slot`, so a shorter one may still be
        // placed later.
        if (!usedPens[pen] || ramp.lastSlot() >= kPenCount || std::ranges::any_of(placed, hasColor)) continue;
        for (; slot <= ramp.lastSlot(); ++slot) shadeColors_[slot] = Darken(color, ramp.lastSlot() - slot);
        placed.push_back(ramp);
    }
    for (int pen = 1; pen < kPenCount; ++pen) {
        if (!usedPens[pen]) continue;
        ramps_[pen] = std::ranges::min(placed, {}, [&](const Ramp& ramp) {
            return SquaredDistance(shadeColors_[ramp.lastSlot()], colorMap[pen]);
        });
    }
}

std::uint8_t ColorRamps::Shade(std::uint8_t pen, double light) const {
    const Ramp& ramp = ramps_[pen];
    // Light 1 gives 0 steps and light 0 gives 11. Light 0.5 gives 11 - 5 = 6, which already
    // reaches the darkest entry of a ramp of seven.
    const int stepsDarker = kLongestRamp - 1 - static_cast<int>((kLongestRamp - 1) * light);
    return static_cast<std::uint8_t>(std::max(ramp.lastSlot() - stepsDarker, ramp.firstSlot));
}

}  // namespace tsrn
