/*
 * Measures a row, judges it against its budget and prints it as one line of a Markdown table.
 * Measure repeats the work until the fastest runs keep the budget or the tries are used up, and a
 * single failed run ends the row at once. Report then adds the verdict to that of the whole table.
 */
#include "table.h"

#include <fmt/format.h>

#include <algorithm>
#include <cstdio>

namespace tsrn::bench {
namespace {

constexpr int kSizeStep = 4;
// Work in step with its size grows 4 times from a quarter to the whole, quadratic work 16 times.
constexpr double kMostGrowth = 5;
constexpr int kMostRuns = 5;

struct Outcome {
    Cost cost{kNoLimit, kNoLimit};
    Cost smaller{kNoLimit, kNoLimit};

    // For a row that does not scale, `smaller` stays infinite and the growth is 0, which passes.
    // Before the first run, infinity by infinity is NaN, which fails the comparison.
    double Growth() const { return cost.seconds / smaller.seconds; }

    bool Keeps(const Cost& budget) const {
        return cost.seconds <= budget.seconds && cost.peakMiB <= budget.peakMiB && Growth() <= kMostGrowth;
    }
};

bool KeepFaster(Cost& best, const std::optional<Cost>& run) {
    // Time alone decides, and the memory of that same run comes with it.
    if (run && run->seconds < best.seconds) best = *run;
    return run.has_value();
}

std::optional<Outcome> Measure(const Row& row) {
    Outcome best;
    for (int runs = 0; runs < row.fewestRuns || (runs < kMostRuns && !best.Keeps(row.budget)); ++runs) {
        if (!KeepFaster(best.cost, row.measure(row.size))) return std::nullopt;
        if (row.scales && !KeepFaster(best.smaller, row.measure(row.size / kSizeStep))) return std::nullopt;
    }
    return best;
}

std::string BudgetText(const Cost& budget) {
    if (budget.seconds == kNoLimit) return "";
    if (budget.peakMiB == kNoLimit) return fmt::format("{} s", budget.seconds);
    return fmt::format("{} s, {} MiB", budget.seconds, budget.peakMiB);
}

}  // namespace

Table::Table(std::span<const std::string> words) : words_(words) {
    fmt::print("| work | time | peak memory | growth | budget | |\n|---|---|---|---|---|---|\n");
}

bool Table::Picks(std::string_view title) const {
    return words_.empty() ||
           std::ranges::any_of(words_, [&](const std::string& word) { return title.find(word) != title.npos; });
}

bool Table::Report(const Row& row) {
    const std::optional<Outcome> outcome = Measure(row);
    const bool kept = outcome && outcome->Keeps(row.budget);
    if (outcome) {
        fmt::print("| {} | {:.3f} s | {:.0f} MiB | {} | {} | {} |\n", row.title, outcome->cost.seconds,
                   outcome->cost.peakMiB, row.scales ? fmt::format("{:.1f}", outcome->Growth()) : "",
                   BudgetText(row.budget), kept ? "ok" : "MISSED");
    } else {
        fmt::print("| {} | | | | | FAILED |\n", row.title);
    }
    std::fflush(stdout);
    allKept_ = allKept_ && kept;
    return outcome.has_value();
}

}  // namespace tsrn::bench
