// Files mapped into memory, made safe against another program shortening them.
//
// Touching a page that its file no longer has raises SIGBUS. While a file is mapped, a handler puts zeros in the place
// of such pages and counts the loss; every other SIGBUS goes where the host had sent it.
#pragma once

#include <cstddef>

namespace tsrn::platform {

/// Maps the first `size` bytes for reading; null when that cannot be done safely.
std::byte* MapFile(int descriptor, std::size_t size);
void UnmapFile(std::byte* data, std::size_t size);

/// How often zeros were read in place of a file's bytes. What was read while this number rose is worthless.
unsigned MappedFileLosses();

}  // namespace tsrn::platform
