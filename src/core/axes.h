// Between the model's axes and those of a file or the host. An order without a name counts as (x, z, -y).
#pragma once

#include "core/options.h"
#include "core/vector.h"

namespace tsrn {

template <class T>
constexpr Vector3<T> FromModelAxes(const Vector3<T>& v, AxisOrder order) {
    if (order == AxisOrder::Xyz) return v;
    return {v.x, v.z, order == AxisOrder::Xzy ? v.y : -v.y};
}

template <class T>
constexpr Vector3<T> ToModelAxes(const Vector3<T>& v, AxisOrder order) {
    if (order == AxisOrder::Xyz) return v;
    return {v.x, order == AxisOrder::Xzy ? v.z : -v.z, v.y};
}

}  // namespace tsrn
