#pragma once

#include <cstdint>
#include <span>

namespace tsrn::fuzz {

/// Puts right what would have a changed file refused before its content is looked at: the size of an IFF file, and the
/// checksums of a PNG's chunks and of the stored members of a zip archive. Other files are left as they are.
void RepairChecks(std::span<std::uint8_t> file);

}  // namespace tsrn::fuzz
