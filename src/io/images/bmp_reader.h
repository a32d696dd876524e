#pragma once

#include <optional>

#include "io/bytes.h"
#include "platform/bitmap.h"

namespace tsrn {

/// Decodes a BMP with a 40-byte or an OS/2 header. 1, 4 and 8 bits give an 8-bit bitmap with the indices and palette of
/// the file, 24 and 32 bits a bitmap of that depth. A cut file gives the pixels it has.
std::optional<TMy_Bitmap> ReadBmpRaster(ByteSpan file);

/// As ReadBmpRaster, with palette pictures turned into 24 bits.
std::optional<TMy_Bitmap> ReadBmpBitmap(ByteSpan file);

}  // namespace tsrn
