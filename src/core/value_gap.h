// How far apart two values at the corners of faces lie: the largest difference of a component.
#pragma once

#include <algorithm>
#include <cmath>

#include "core/vector.h"

namespace tsrn {

inline float Gap(const Uv& a, const Uv& b) {
    return std::max(std::abs(a.u - b.u), std::abs(a.v - b.v));
}

inline float Gap(const Vec3f& a, const Vec3f& b) {
    return std::max({std::abs(a.x - b.x), std::abs(a.y - b.y), std::abs(a.z - b.z)});
}

inline float Gap(const Rgba& a, const Rgba& b) {
    return std::max({std::abs(a.r - b.r), std::abs(a.g - b.g), std::abs(a.b - b.b), std::abs(a.a - b.a)});
}

}  // namespace tsrn
