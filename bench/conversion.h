// One conversion as a host makes it, and the generated files that it begins with.
#pragma once

#include <filesystem>
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "inputs/generated_file.h"
#include "measured_process.h"
#include "tsrn/formats.h"

namespace tsrn::bench {

constexpr int kNone = -1;

struct Format {
    std::string_view extension;
    int read = kNone;
    int write = kNone;
};

constexpr Format kObj{".obj", TSRN_READ_WAVEFRONT, TSRN_WRITE_WAVEFRONT};
constexpr Format kSrtm{".hgt", TSRN_READ_SRTM};
constexpr Format kNothing{};

/// What a process takes to start the library, read and write `times` times, and stop. Nothing is written when `to` is
/// `kNothing`. Nothing when it fails.
std::optional<Cost> RunConversion(const Format& from, const std::string& input, const Format& to = kNothing,
                                  const std::string& output = "", int times = 1);

/// In the process that `RunConversion` starts, converts and tells whether that went well; nothing in any other.
std::optional<bool> ConvertIfAsked(std::span<const std::string> arguments);

/// The file of that format and size in a subfolder of its own, which is made when it is not there yet.
std::filesystem::path ModelPath(const std::filesystem::path& folder, const Format& format, int size);

/// The same, generated unless it is there already.
std::filesystem::path GeneratedModel(const std::filesystem::path& folder, const Format& format, int size,
                                     Generator generate);

}  // namespace tsrn::bench
