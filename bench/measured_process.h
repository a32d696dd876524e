#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

namespace tsrn::bench {

struct Cost {
    double seconds = 0;  ///< Of the processor, user and system together, so that a busy machine matters less.
    double peakMiB = 0;
};

/// Runs this program anew, without a display, and tells what the whole process took; nothing when it fails.
std::optional<Cost> RunSelf(std::vector<std::string> arguments);

/// Runs `prepare` and then `work` in a copy of this process, without a display. The time is that of `work` alone, and
/// the memory that of both. Nothing when `prepare` returns false, or on a crash.
std::optional<Cost> RunForked(const std::function<bool()>& prepare, const std::function<void()>& work);

}  // namespace tsrn::bench
