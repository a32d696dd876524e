#pragma once

#include <optional>

#include "io/bytes.h"
#include "platform/bitmap.h"

namespace tsrn {

/// Decodes the first image of a GIF, on its background, into a 24-bit bitmap. Transparency is not used.
std::optional<TMy_Bitmap> ReadGif(ByteSpan file);

}  // namespace tsrn
