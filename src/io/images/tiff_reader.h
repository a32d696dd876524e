#pragma once

#include <optional>

#include "io/bytes.h"
#include "platform/bitmap.h"

namespace tsrn {

/// Decodes the first image of a TIFF into a 24-bit bitmap, or a 32-bit one when its alpha varies.
std::optional<TMy_Bitmap> ReadTiff(ByteSpan file);

}  // namespace tsrn
