// How a value follows its "<|>" button: each function gives the value after a change.
#pragma once

#include <algorithm>
#include <cmath>

namespace tsrn {

/// A colour, shininess or fraction.
constexpr int StepByte(int value, int change) {
    constexpr int kLargest = 255;
    return std::clamp(value + change, 0, kLargest);
}

constexpr int StepLightPosition(int value, int change) {
    constexpr int kFarthest = 100;
    return std::clamp(value + change, -kFarthest, kFarthest);
}

/// Leaving 0..1 at one end, it comes back in at the other.
constexpr float StepUvCenter(float value, float change) {
    const float sum = value + change;
    return sum < 0 ? 1 + change : sum > 1 ? change : sum;
}

inline float StepUvRotation(float degrees, float change) {
    constexpr float kFullTurn = 360;
    const float sum = degrees + change;
    if (std::abs(sum) <= kFullTurn) return sum;
    const float rest = std::fmod(sum, kFullTurn);
    return rest == 0 ? std::copysign(kFullTurn, sum) : rest;
}

inline float StepUvScale(float value, float change) {
    constexpr float kSmallest = 0.0001f;
    constexpr float kLargest = 100;
    const float sum = value + change;
    return std::min(sum < kSmallest ? std::abs(change) : sum, kLargest);
}

}  // namespace tsrn
