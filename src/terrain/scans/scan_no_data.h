#pragma once

#include <optional>

#include "terrain/scans/scan_samples.h"

namespace tsrn {

bool IsNoDataSample(const ScanSample& sample, double noData);

/// Gives the samples at the height `noData` one from their neighbours in the scan's order. Those without any near
/// enough take `fallback`, or else the lowest valid height.
void FillNoDataSamples(ScanSamples& samples, double noData, std::optional<double> fallback);

}  // namespace tsrn
