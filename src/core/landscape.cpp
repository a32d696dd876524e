/*
 * Picks a height's entry in the DEM colour map and a cell's place in the terrain's texture. The
 * scale's constructor fixes the step sizes from the height range, and each lookup divides by them.
 */
#include "core/landscape.h"

#include <cmath>

#include "core/numbers.h"

namespace tsrn {
namespace {

constexpr int kWaterBands = 4;
constexpr int kFirstLandIndex = 5;
constexpr int kLandSteps = 238;
constexpr double kSeaLevelTolerance = 0.001;
constexpr double kHighestPeak = 8900;
constexpr double kFlatLandSpan = 10;

/// A span of one cell has no width to divide by.
float FractionOfSpan(int cell, int cells) {
    return cells > 1 ? DoubleToFloat(cell / (cells - 1.0)) : 0;
}

}  // namespace

double HeightRange::SpanAbove(double base) const {
    return max > base ? max - base : kFlatLandSpan;
}

DemColorScale::DemColorScale(HeightRange range, bool scaleToModel) {
    if (range.min < 0) belowStep_ = -range.min / kWaterBands;
    if (scaleToModel) base_ = std::max(range.min, 0.0);
    step_ = (scaleToModel ? range.SpanAbove(base_) : kHighestPeak) / kLandSteps;
}

std::uint8_t DemColorScale::HeightToIndex(double height) const {
    // Tested first, since this height is negative and would otherwise count as a depth.
    if (height == kNoDataHeight) return kDemBackground;
    // Cut toward zero: with a minimum of -100 the step is 25, so -60 gives -2 and index 2.
    if (height < 0) return kSeaLevelIndex + TruncateWithin(height / belowStep_, -kWaterBands, 0);
    if (height < kSeaLevelTolerance) return kSeaLevelIndex;
    // With a base of 0 and a span of 476 the step is 2, so 100 gives index 55.
    return kFirstLandIndex + TruncateWithin((height - base_) / step_, 0, kLandSteps);
}

Uv tag_LANDSCAPE::TexCoord(int column, int row) const {
    return {FractionOfSpan(column + textureSpan.columnOffset, textureSpan.columns),
            FractionOfSpan(row + textureSpan.rowOffset, textureSpan.rows)};
}

}  // namespace tsrn
