#pragma once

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

}  // namespace tsrn::bench
