#include "conversion.h"

#include <fmt/format.h>

#include <algorithm>
#include <cstdio>
#include <filesystem>

#include "tsrn/tsrn.h"

namespace tsrn::bench {
namespace {

constexpr std::string_view kConvertFlag = "--convert";
constexpr double kMostGrowth = 5;

enum Argument { kFlag, kReadFormat, kInput, kWriteFormat, kOutput, kArgumentCount };

bool Convert(int readFormat, const char* input, int writeFormat, const char* output) {
    if (!Tsrn_Start()) return false;
    Tsrn_WriteFlag(TSRN_OPTION_DIVIDE_WITHOUT_ASKING, 1);
    const bool read = Tsrn_Read(readFormat, input, 1);
    if (read && writeFormat != kNone) Tsrn_Write(writeFormat, output, 1);
    Tsrn_Stop();
    return read && (writeFormat == kNone || std::filesystem::exists(output));
}

}  // namespace

std::optional<Cost> RunConversion(const Format& from, const std::string& input, const Format& to,
                                  const std::string& output) {
    return RunSelf({std::string(kConvertFlag), std::to_string(from.read), input, std::to_string(to.write), output});
}

std::optional<bool> ConvertIfAsked(std::span<const std::string> arguments) {
    if (arguments.size() != kArgumentCount || arguments[kFlag] != kConvertFlag) return std::nullopt;
    return Convert(std::stoi(arguments[kReadFormat]), arguments[kInput].c_str(), std::stoi(arguments[kWriteFormat]),
                   arguments[kOutput].c_str());
}

bool IsPicked(std::string_view title, std::span<const std::string> words) {
    return words.empty() ||
           std::ranges::any_of(words, [&](const std::string& word) { return title.find(word) != title.npos; });
}

void PrintTableHead() {
    fmt::print("| work | time | peak memory | growth | budget | |\n|---|---|---|---|---|---|\n");
}

bool PrintRow(std::string_view title, std::optional<Cost> cost, std::optional<Cost> smaller,
              std::optional<Cost> budget) {
    bool kept = false;
    if (cost) {
        const double growth = smaller ? cost->seconds / smaller->seconds : 0;
        const Cost most = budget.value_or(*cost);
        kept = cost->seconds <= most.seconds && cost->peakMiB <= most.peakMiB && growth <= kMostGrowth;
        fmt::print("| {} | {:.3f} s | {:.0f} MiB | {} | {} | {} |\n", title, cost->seconds, cost->peakMiB,
                   smaller ? fmt::format("{:.1f}", growth) : "",
                   budget ? fmt::format("{} s, {} MiB", most.seconds, most.peakMiB) : "", kept ? "ok" : "MISSED");
    } else {
        fmt::print("| {} | | | | | FAILED |\n", title);
    }
    std::fflush(stdout);
    return kept;
}

}  // namespace tsrn::bench
