// A picture as XGL spells it: six or eight hexadecimal digits for each pixel, the top row first.
#pragma once

#include <string_view>

#include "platform/bitmap.h"

namespace tsrn {

class OutputFile;

/// Empty unless the text has just the length that the size asks for.
TMy_Bitmap DecodeXglPixels(std::string_view text, int width, int height, bool hasAlpha);

/// The bitmap has 24 or 32 bits.
void WriteXglPixels(OutputFile& out, const TMy_Bitmap& bitmap);

}  // namespace tsrn
