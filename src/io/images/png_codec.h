#pragma once

#include <optional>
#include <string>

#include "io/bytes.h"
#include "platform/bitmap.h"

namespace tsrn {

/// Decodes any PNG into a 24-bit bitmap, or a 32-bit one when it has alpha or a tRNS chunk. Gamma is not applied.
std::optional<TMy_Bitmap> ReadPng(ByteSpan file);

/// Encodes a 32-bit bitmap as RGBA and any other as RGB, 8 bits a channel.
std::optional<std::string> WritePng(const TMy_Bitmap& bitmap);

}  // namespace tsrn
