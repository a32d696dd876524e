/*
 * Turns hexadecimal text into a bitmap and back. Both directions walk the pixels through one
 * template, so they cannot differ in the order of rows, columns or channels. Decoding compares the
 * digit count with the size first, and the digit reader relies on that.
 */
#include "formats/xgl/xgl_pixels.h"

#include <algorithm>
#include <functional>

#include "core/embedded_image.h"
#include "core/text.h"
#include "io/output_file.h"

namespace tsrn {
namespace {

// A digit's place is its value, for reading and writing alike.
constexpr std::string_view kHexDigits = "0123456789abcdef";
constexpr int kHexRadix = 16;

/// Where red, green, blue and alpha lie in a bitmap's pixel.
constexpr int kChannelOffsets[] = {2, 1, 0, 3};

/// The text holds more than white space.
int TakeHexDigit(std::string_view& text) {
    text = TrimLeft(text);
    const std::size_t value = kHexDigits.find(ToLower(text.front()));
    text.remove_prefix(1);
    // A foreign character counts as 0 but is still used up, so later digits keep their places.
    return value == std::string_view::npos ? 0 : static_cast<int>(value);
}

/// Visits the bytes in the order of the text.
template <class Bitmap, class Visit>
void ForEachChannel(Bitmap& bitmap, Visit visit) {
    const int channels = bitmap.BytesPerPixel();
    for (int row = 0; row < bitmap.Height(); ++row) {
        auto* pixel = bitmap.ScanLine(row);
        for (int column = 0; column < bitmap.Width(); ++column, pixel += channels) {
            for (int channel = 0; channel < channels; ++channel) visit(pixel[kChannelOffsets[channel]]);
        }
    }
}

}  // namespace

TMy_Bitmap DecodeXglPixels(std::string_view text, int width, int height, bool hasAlpha) {
    const std::int64_t digitCount = std::ranges::count_if(text, std::not_fn(IsSpace));
    const std::int64_t digitsPerPixel = hasAlpha ? 8 : 6;
    // The product is taken in 64 bits, as two large sizes would overflow an int. A 2 by 2 RGB
    // image needs 24 digits.
    if (digitCount % digitsPerPixel != 0 || digitCount / digitsPerPixel != std::int64_t{width} * height) {
        return {};
    }
    TMy_Bitmap bitmap = NewEmbeddedImageBitmap(width, height, hasAlpha);
    ForEachChannel(bitmap, [&](std::uint8_t& byte) {
        // Kept in a statement of its own: within one expression the two calls could run in either
        // order. "1F" gives 1 * 16 + 15 = 31.
        const int high = TakeHexDigit(text);
        byte = static_cast<std::uint8_t>(high * kHexRadix + TakeHexDigit(text));
    });
    return bitmap;
}

void WriteXglPixels(OutputFile& out, const TMy_Bitmap& bitmap) {
    ForEachChannel(bitmap,
                   [&](std::uint8_t byte) { out.Put(kHexDigits[byte / kHexRadix], kHexDigits[byte % kHexRadix]); });
}

}  // namespace tsrn
