/*
 * Brings contour map numbers into range without rejecting any: a multiplier of 500 becomes 127,
 * one of -2 becomes 1, a minimum of -5 becomes 5.
 */
#include "core/options.h"

#include "core/numbers.h"

namespace tsrn {

void ContourMapOptions::SetValues(double below, double above, double minimum, double gridSpacing) {
    constexpr double kLargestMultiplier = 127;
    multiplierBelow = std::min(PositiveOr(below, 1), kLargestMultiplier);
    multiplierAbove = std::min(PositiveOr(above, 1), kLargestMultiplier);
    minimumHeight = std::abs(SanitizeDouble(minimum));
    spacing = PositiveOr(gridSpacing, ContourMapOptions{}.spacing);
}

}  // namespace tsrn
