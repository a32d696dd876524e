// The header of our own XYZ files: "TSRN_XYZ V01.00", a type and an encoding, then lines or chunks of settings.
#pragma once

#include <optional>
#include <string_view>

#include "core/options.h"
#include "io/bytes.h"

namespace tsrn {

inline constexpr std::size_t kMaxXyzDelimiters = 39;

bool HasXyzHeader(std::string_view file);

/// Makes the options describe the file, and returns its point data; nothing when the header does not end.
std::optional<ByteSpan> ReadXyzHeader(std::string_view file, XyzImportOptions& xyz);

}  // namespace tsrn
