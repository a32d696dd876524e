/*
 * Brings raw samples into rows along x that advance in y, then works on those rows as spans.
 * `ArrangeScanSamples` has to succeed before the rows are searched for, and the spans hold only
 * while the container is not resized or replaced. `MakeSerpentine` reorders the samples themselves
 * through the spans. The tolerances are in the units of the coordinates, so degrees have to be
 * converted before arranging.
 */
#include "terrain/scans/scan_samples.h"

#include <algorithm>
#include <cmath>

#include "core/angles.h"

namespace tsrn {
namespace {

constexpr double kScanRowTolerance = 0.0005;
constexpr double kSamePlaceTolerance = 1e-12;
constexpr double kLeastScanStep = 1e-9;

bool OnOneRow(const ScanSample& a, const ScanSample& b) {
    return std::abs(a.position.y - b.position.y) <= kScanRowTolerance;
}

bool OnOneColumn(const ScanSample& a, const ScanSample& b) {
    return std::abs(a.position.x - b.position.x) < kSamePlaceTolerance;
}

bool StepsAlongRow(const ScanSample& from, const ScanSample& to) {
    return OnOneRow(from, to) && !OnOneColumn(from, to);
}

/// False, with nothing changed, unless the samples are columns of equal length whose starts make a row.
bool TurnColumnsIntoRows(ScanSamples& samples) {
    std::size_t length = 1;
    while (length < samples.size() && OnOneColumn(samples[length - 1], samples[length])) ++length;
    // A single column has no neighbour to form rows with, and a remainder means that the columns
    // differ in length.
    if (length == samples.size() || samples.size() % length != 0) return false;
    for (std::size_t i = length; i < samples.size(); ++i) {
        // The x must change exactly at multiples of `length`: with a length of 3, at samples 3, 6
        // and so on, and nowhere between.
        if (OnOneColumn(samples[i - 1], samples[i]) == (i % length == 0)) return false;
    }
    // The first two columns must start at the same y, so columns scanned alternately up and down
    // are refused.
    if (!StepsAlongRow(samples[0], samples[length])) return false;

    const std::size_t columns = samples.size() / length;
    ScanSamples rows(samples.size());
    // This transposes the grid. With 2 columns of length 3, sample 4 is the second of column 1 and
    // goes to 1 * 2 + 1 = 3.
    for (std::size_t i = 0; i < samples.size(); ++i) rows[i % length * columns + i / length] = samples[i];
    samples = std::move(rows);
    return true;
}

std::optional<std::string_view> CheckScanSamples(ScanSamples& samples) {
    // This check also guards the direct use of the first three samples below.
    if (samples.size() < kFewestScanSamples) return "Too few sample points";
    // A first sample is stray when the second and third step along a row but the first and second
    // do not. At least four samples remain after the erasure.
    if (samples.size() > kFewestScanSamples && StepsAlongRow(samples[1], samples[2]) &&
        !StepsAlongRow(samples[0], samples[1])) {
        samples.erase(samples.begin());
    }
    if (OnOneColumn(samples[0], samples[1])) {
        // Two samples at the same place do not make a column.
        const bool alongY = std::abs(samples[0].position.y - samples[1].position.y) > kSamePlaceTolerance;
        if (alongY && TurnColumnsIntoRows(samples)) return std::nullopt;
        return "X coordinate the same for the first two points";
    }
    if (!OnOneRow(samples[0], samples[1])) return "Sample scan pass is NOT at a constant Y position";
    return std::nullopt;
}

bool RisesAndFalls(ScanRow row) {
    bool rises = false;
    bool falls = false;
    // Steps smaller than `kLeastScanStep` count as neither rising nor falling.
    for (std::size_t i = 1; i < row.size(); ++i) {
        const double step = row[i].position.x - row[i - 1].position.x;
        rises |= step >= kLeastScanStep;
        falls |= step <= -kLeastScanStep;
    }
    return rises && falls;
}

}  // namespace

void DegreesToMetres(ScanSamples& samples) {
    constexpr double kLargestLongitude = 180;
    constexpr double kLargestLatitude = 90;
    double west = kLargestLongitude;
    double south = kLargestLatitude;
    for (const auto& [position, secondZ] : samples) {
        // A single value out of range shows that the coordinates are not degrees, and nothing has
        // been changed yet.
        if (std::abs(position.x) > kLargestLongitude || std::abs(position.y) > kLargestLatitude) return;
        west = std::min(west, position.x);
        south = std::min(south, position.y);
    }
    for (auto& [position, secondZ] : samples) {
        // The x is converted first because it needs the latitude still in degrees. It is measured
        // along the sample's own latitude, so the same difference in longitude gives fewer metres
        // nearer the poles.
        position.x = HaversineDistance(position.y, west, position.y, position.x);
        position.y = HaversineDistance(south, west, position.y, west);
    }
}

std::optional<std::string_view> ArrangeScanSamples(ScanSamples& samples) {
    if (const auto fault = CheckScanSamples(samples)) return fault;
    const auto secondRow =
        std::ranges::find_if(samples, [&](const ScanSample& sample) { return !OnOneRow(samples.front(), sample); });
    // A single row, or a second row at a larger y, already has the wanted order.
    if (secondRow == samples.end() || secondRow->position.y > samples.front().position.y) return std::nullopt;
    std::ranges::reverse(samples);
    // Reversing puts another sample in front, so a stray one at that end is dropped only now, and
    // the start of the scan has to be checked again.
    return CheckScanSamples(samples);
}

std::vector<ScanRow> FindScanRows(ScanSamples& samples) {
    std::vector<ScanRow> rows;
    for (auto start = samples.begin(); start != samples.end(); start += std::ssize(rows.back())) {
        const auto leavesRow = [&](const ScanSample& sample) { return !OnOneRow(*start, sample); };
        // Samples are compared with the row's first one, not with their neighbour, so a slow drift
        // in y cannot stretch a row past the tolerance. Each row holds at least its start, so the
        // loop advances.
        rows.emplace_back(start, std::find_if(start + 1, samples.end(), leavesRow));
    }
    return rows;
}

std::optional<double> EstimateScanSpacing(std::span<const ScanRow> rows) {
    // Two samples would give only half of their step.
    constexpr std::size_t kTooFew = 2;
    std::optional<double> spacing;
    std::size_t mostCounted = kTooFew;
    for (std::size_t row = 0; row + 1 < rows.size(); ++row) {
        // The last row is not counted, nor is the first sample of any row but the first.
        const ScanRow counted = rows[row].subspan(row == 0 ? 0 : 1);
        if (counted.size() <= mostCounted) continue;
        // Dividing by the samples rather than the steps gives the low estimate: five samples 10
        // apart span 40, and 40 / 5 = 8.
        const double estimate = std::abs(counted.back().position.x - counted.front().position.x) / counted.size();
        if (estimate <= 0) continue;
        spacing = estimate;
        mostCounted = counted.size();
    }
    return spacing;
}

void MakeSerpentine(std::span<const ScanRow> rows) {
    const auto x = [](const ScanSample& sample) { return sample.position.x; };
    bool shouldRise = true;
    for (const ScanRow row : rows) {
        // Sorting leaves the row rising, so it must come before the test of direction. Being
        // stable, it keeps samples of equal x in scan order.
        if (RisesAndFalls(row)) std::ranges::stable_sort(row, {}, x);
        if ((x(row.front()) < x(row.back())) != shouldRise) std::ranges::reverse(row);
        shouldRise = !shouldRise;
    }
}

}  // namespace tsrn
