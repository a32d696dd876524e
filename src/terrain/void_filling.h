#pragma once

#include <cmath>

#include "core/landscape.h"

namespace tsrn {

inline bool IsVoidHeight(float height, float noData) {
    constexpr double kTolerance = 0.000001;
    return std::abs(height - noData) < kTolerance;
}

/// Multiplies the cells that do not hold `noData`.
void ScaleValidHeights(tag_LANDSCAPE& landscape, float factor, float noData);

/// Replaces the cells that hold `noData`. Short gaps are interpolated along rows, then along columns; what is still
/// void after that takes the lowest valid elevation, or 0 when there is none.
void FillVoids(tag_LANDSCAPE& landscape, float noData);

}  // namespace tsrn
