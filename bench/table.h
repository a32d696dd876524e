// A table of measurements, and the verdict on each row.
#pragma once

#include <functional>
#include <limits>
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "measured_process.h"

namespace tsrn::bench {

constexpr int kMillion = 1'000'000;
constexpr double kNoLimit = std::numeric_limits<double>::infinity();

struct Row {
    std::string title;
    std::function<std::optional<Cost>(int size)> measure;  ///< Nothing when the work fails.
    int size = 0;
    Cost budget{kNoLimit, kNoLimit};
    bool scales = true;  ///< It is measured at a quarter of the size too, and must not grow too fast.
    int fewestRuns = 1;
};

class Table {
public:
    /// Prints the head. With no words, every row is picked.
    explicit Table(std::span<const std::string> words);

    /// Whether the title holds one of the words.
    bool Picks(std::string_view title) const;

    /// Measures and prints the row. What else runs on the machine only ever adds time, so a row that misses is
    /// repeated a few times, and the fastest run at each size counts. False when the work fails.
    bool Report(const Row& row);

    /// Whether no row has failed or missed.
    bool allKept() const { return allKept_; }

private:
    std::span<const std::string> words_;
    bool allKept_ = true;
};

}  // namespace tsrn::bench
