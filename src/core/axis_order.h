#pragma once

#include "core/options.h"
#include "core/vector.h"

namespace tsrn {

/// A triple of the model with its axes exchanged as the host has asked.
inline Vec3 InAxisOrder(const Vec3& v, AxisOrder order) {
    if (order == AxisOrder::Xyz) return v;
    return {v.x, v.z, order == AxisOrder::Xzy ? v.y : -v.y};
}

}  // namespace tsrn
