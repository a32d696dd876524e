// Measures every writer, and every reader that a writer or a generator can feed.
#pragma once

#include <filesystem>
#include <span>
#include <string>

namespace tsrn::bench {

/// Prints the rows of the formats that the words pick, working in the empty `folder`. False when one fails or misses.
bool ReportEveryFormat(std::span<const std::string> words, const std::filesystem::path& folder);

}  // namespace tsrn::bench
