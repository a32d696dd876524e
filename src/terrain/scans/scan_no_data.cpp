/*
 * Replaces NoData heights in place, in a single pass from the first sample to the last. A gap is
 * bridged in a straight line from the height before it to the next valid one within reach; without
 * a next one the previous height is repeated, and without either the fallback is used. Since
 * earlier samples are already filled, each gap can lean on the one before it.
 */
#include "terrain/scans/scan_no_data.h"

#include <cmath>

namespace tsrn {
namespace {

constexpr double kNoDataTolerance = 1e-6;
constexpr double kScanLineTolerance = 1e-6;
/// How many samples ahead a valid height is looked for.
constexpr std::size_t kNoDataReach = 8;

class NoDataFiller {
public:
    // The lowest height is found before anything is filled, and is 0 when no sample is valid.
    NoDataFiller(ScanSamples& samples, double noData, std::optional<double> fallback)
        : samples_(samples), noData_(noData), fallback_(fallback ? *fallback : LowestValidZ()) {}

    void Run() {
        for (std::size_t i = 0; i < samples_.size(); ++i) {
            if (!IsValid(i)) FillFrom(i);
        }
    }

private:
    void FillFrom(std::size_t gap) {
        const bool continuesLine = gap > 0 && OnOneLine(gap, gap - 1);
        // The sample before has had its turn, so it can still count as NoData only if the height
        // it was given matches `noData`, as a replacement of the same value would.
        if (continuesLine && !IsValid(gap - 1)) {
            Z(gap) = fallback_;
            return;
        }
        const std::optional<std::size_t> next = NextValid(gap);
        if (!next) {
            Z(gap) = continuesLine ? Z(gap - 1) : fallback_;
            return;
        }
        // A gap at the start of a line takes the next valid height throughout, as the step is then
        // 0. Otherwise, with 10 before two gaps and 16 after them, the step is 6 / 3 = 2 and the
        // gaps become 12 and 14.
        const double start = continuesLine ? Z(gap - 1) : Z(*next);
        const double step = (Z(*next) - start) / static_cast<double>(*next - gap + 1);
        for (std::size_t i = gap; i < *next; ++i) Z(i) = start + step * static_cast<double>(i - gap + 1);
    }

    /// On the same line, except for the very first sample.
    std::optional<std::size_t> NextValid(std::size_t gap) const {
        for (std::size_t i = gap + 1; i <= gap + kNoDataReach && i < samples_.size(); ++i) {
            const bool inReach = gap == 0 || OnOneLine(gap, i);
            if (inReach && IsValid(i)) return i;
            // When the very next sample is on another line, the gap ends its own line and the
            // search stops.
            if (!inReach && i == gap + 1) break;
        }
        return std::nullopt;
    }

    double LowestValidZ() const {
        std::optional<double> lowest;
        for (std::size_t i = 0; i < samples_.size(); ++i) {
            if (IsValid(i) && (!lowest || Z(i) < *lowest)) lowest = Z(i);
        }
        return lowest.value_or(0);
    }

    double& Z(std::size_t i) const { return samples_[i].position.z; }
    bool IsValid(std::size_t i) const { return !IsNoDataSample(samples_[i], noData_); }
    bool OnOneLine(std::size_t a, std::size_t b) const {
        return std::abs(samples_[a].position.y - samples_[b].position.y) < kScanLineTolerance;
    }

    ScanSamples& samples_;
    double noData_;
    double fallback_;
};

}  // namespace

bool IsNoDataSample(const ScanSample& sample, double noData) {
    return std::abs(sample.position.z - noData) < kNoDataTolerance;
}

void FillNoDataSamples(ScanSamples& samples, double noData, std::optional<double> fallback) {
    NoDataFiller(samples, noData, fallback).Run();
}

}  // namespace tsrn
