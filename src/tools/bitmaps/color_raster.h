#pragma once

#include <string>
#include <vector>

#include "core/numbers.h"
#include "core/vector.h"
#include "platform/bitmap.h"

namespace tsrn {

/// A picture whose pixels are colour codes.
struct ColorRaster {
    /// A pixel of `pf8bit` is its code. In `pf24bit` red, green and blue spell it, the highest byte first.
    const TMy_Bitmap& pixels;
    std::vector<PixelColor> palette;  ///< One entry for each code.
    std::vector<std::string> names;   ///< The layer of each code; empty for numbered layers.

    static Rgb ColorOfCode(int code) {
        const auto byte = [code](int shift) { return ByteToUnit(static_cast<std::uint8_t>(code >> shift)); };
        return {byte(16), byte(8), byte(0)};
    }

    /// Rows count from the top. A code beyond the palette reads as 0.
    int GetPixelColor(int x, int y) const {
        const std::uint8_t* pixel = pixels.ScanLine(y) + x * pixels.BytesPerPixel();
        if (pixels.PixelFormat() == BitmapFormat::pf8bit) return *pixel;
        const int code = pixel[2] << 16 | pixel[1] << 8 | pixel[0];
        return code < std::ssize(palette) ? code : 0;
    }
};

}  // namespace tsrn
