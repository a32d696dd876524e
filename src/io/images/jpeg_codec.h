#pragma once

#include <optional>
#include <string>

#include "io/bytes.h"
#include "platform/bitmap.h"

namespace tsrn {

/// Decodes a grey or colour JPEG into a 24-bit bitmap; CMYK is refused. `libraryError` receives libjpeg's text when
/// it is libjpeg that gave up.
std::optional<TMy_Bitmap> ReadJpeg(ByteSpan file, std::string& libraryError);

/// Encodes the bitmap's colours as a baseline JPEG of quality 90.
std::optional<std::string> WriteJpeg(const TMy_Bitmap& bitmap, std::string& libraryError);

}  // namespace tsrn
