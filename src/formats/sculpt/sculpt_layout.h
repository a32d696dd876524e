// What the reader and the writer of Sculpt scenes agree on.
#pragma once

#include <cstdint>
#include <string_view>

namespace tsrn::sculpt {

inline constexpr std::string_view kFormType = "SC3D";

/// A face ends with a byte that holds a flag and a code.
inline constexpr std::uint8_t kFaceFlag = 0x80;
inline constexpr std::uint8_t kFaceCodeMask = 0x7F;

}  // namespace tsrn::sculpt
