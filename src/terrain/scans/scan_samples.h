// The samples of a probe that steps along x at a constant y, row after row.
#pragma once

#include <optional>
#include <span>
#include <string_view>
#include <vector>

#include "core/large_vector.h"
#include "core/vector.h"

namespace tsrn {

struct ScanSample {
    Vec3 position;
    double secondZ = 0;  ///< The underside, in a double Z scan.
};

using ScanSamples = LargeVector<ScanSample>;
using ScanRow = std::span<ScanSample>;

inline constexpr std::size_t kFewestScanSamples = 4;

/// Longitudes and latitudes become metres east and north of their minima. Other coordinates stay.
void DegreesToMetres(ScanSamples& samples);

/// Makes the samples rows along x that advance in y: drops a stray first sample, turns columns into rows, reverses a
/// scan that runs backwards. Returns why, when they cannot be.
std::optional<std::string_view> ArrangeScanSamples(ScanSamples& samples);

std::vector<ScanRow> FindScanRows(ScanSamples& samples);

/// A little less than the step along the longest row; nothing when the rows are too short to tell.
std::optional<double> EstimateScanSpacing(std::span<const ScanRow> rows);

/// Afterwards x rises in the first row, falls in the second, and so on.
void MakeSerpentine(std::span<const ScanRow> rows);

}  // namespace tsrn
