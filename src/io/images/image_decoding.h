#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>

#include "platform/bitmap.h"

namespace tsrn {

/// What a decoder makes of a picture with a palette.
enum class PaletteUse {
    Colors,   ///< Each pixel gets the colour of its entry.
    Indices,  ///< A `pf8bit` bitmap with the indices and the palette of the file.
};

/// How many pixels a file of `fileSize` bytes can be believed to hold, when its format packs at most `pixelsPerByte`
/// into a byte. Small pictures are always believed, so that a cut file still gives its intact part.
std::uint64_t BelievablePixels(std::size_t fileSize, int pixelsPerByte);

/// The zeroed bitmap for a header's size; nothing when a side is empty or over the bitmap's limit, or when the
/// picture has more than `maxPixels`.
std::optional<TMy_Bitmap> MakeImage(std::int64_t width, std::int64_t height, BitmapFormat format,
                                    std::uint64_t maxPixels);

/// Turns a 32-bit bitmap into a 24-bit one when every alpha is 0 or every alpha is 255.
void DropUniformAlpha(TMy_Bitmap& bitmap);

/// The same, only when every alpha is 0: the fourth bytes are then mere padding.
void DropUnusedAlpha(TMy_Bitmap& bitmap);

/// The picture with 24 bits to a pixel.
TMy_Bitmap ToTrueColor(TMy_Bitmap bitmap);

/// The colour table whose entry i is the grey i.
TMy_Bitmap::ColorTable GreyRamp();

}  // namespace tsrn
