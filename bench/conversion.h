// One conversion as a host makes it, and the line that it gets in a table of measurements.
#pragma once

#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "measured_process.h"
#include "tsrn/formats.h"

namespace tsrn::bench {

constexpr int kNone = -1;
constexpr int kMillion = 1'000'000;

/// Growth is measured from a size that is this many times smaller.
constexpr int kSizeStep = 4;

struct Format {
    std::string_view extension;
    int read = kNone;
    int write = kNone;
};

constexpr Format kObj{".obj", TSRN_READ_WAVEFRONT, TSRN_WRITE_WAVEFRONT};
constexpr Format kSrtm{".hgt", TSRN_READ_SRTM};
constexpr Format kNothing{};

/// What a process takes to start the library, read, write unless `to` is `kNothing`, and stop. Nothing when it fails.
std::optional<Cost> RunConversion(const Format& from, const std::string& input, const Format& to,
                                  const std::string& output);

/// In the process that `RunConversion` starts, converts and tells whether that went well; nothing in any other.
std::optional<bool> ConvertIfAsked(std::span<const std::string> arguments);

/// Whether the title holds one of the words. With no words, every title is picked.
bool IsPicked(std::string_view title, std::span<const std::string> words);

void PrintTableHead();

/// False when the work failed, missed its budget, or grew too fast from what it took at the smaller size.
bool PrintRow(std::string_view title, std::optional<Cost> cost, std::optional<Cost> smaller,
              std::optional<Cost> budget);

}  // namespace tsrn::bench
