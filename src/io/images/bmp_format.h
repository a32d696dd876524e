// What the BMP reader and writer both know of the file.
#pragma once

#include <cstdint>

namespace tsrn {

inline constexpr std::uint32_t kBmpFileHeaderSize = 14;
inline constexpr std::uint32_t kBmpInfoHeaderSize = 40;

}  // namespace tsrn
