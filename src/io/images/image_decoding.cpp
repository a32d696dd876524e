/*
 * Holds the steps that decoders share: a limit on the pixels a file can stand for, a bitmap made
 * only within that limit, and the removal of alpha that tells nothing. A decoder passes the result
 * of BelievablePixels to MakeImage before it decodes. The alpha functions judge the pixels
 * themselves, so they belong after decoding.
 */
#include "io/images/image_decoding.h"

namespace tsrn {
namespace {

constexpr std::uint64_t kAlwaysBelievedPixels = 2048 * 2048;
constexpr int kBytesPerPixel = 4;
constexpr int kAlphaOffset = 3;

// Steps four bytes to a pixel, so the bitmap must have 32 bits. The first differing value ends the
// scan.
bool EveryAlphaIs(const TMy_Bitmap& bitmap, std::uint8_t alpha) {
    for (int y = 0; y < bitmap.Height(); ++y) {
        const std::uint8_t* row = bitmap.ScanLine(y);
        for (int x = 0; x < bitmap.Width(); ++x) {
            if (row[x * kBytesPerPixel + kAlphaOffset] != alpha) return false;
        }
    }
    return true;
}

}  // namespace

std::uint64_t BelievablePixels(std::size_t fileSize, int pixelsPerByte) {
    // The size is widened before the product. 1000 bytes at 4096 pixels each give 4,194,304 +
    // 4,096,000 = 8,290,304.
    return kAlwaysBelievedPixels + std::uint64_t{fileSize} * pixelsPerByte;
}

std::optional<TMy_Bitmap> MakeImage(std::int64_t width, std::int64_t height, BitmapFormat format,
                                    std::uint64_t maxPixels) {
    // Testing the sides first keeps the product below positive and no larger than the square of
    // kMaxSide.
    if (width < 1 || height < 1 || width > TMy_Bitmap::kMaxSide || height > TMy_Bitmap::kMaxSide) return std::nullopt;
    if (static_cast<std::uint64_t>(width * height) > maxPixels) return std::nullopt;
    return TMy_Bitmap(static_cast<int>(width), static_cast<int>(height), format);
}

void DropUniformAlpha(TMy_Bitmap& bitmap) {
    if (EveryAlphaIs(bitmap, 0) || EveryAlphaIs(bitmap, UINT8_MAX)) bitmap.SetPixelFormat(BitmapFormat::pf24bit);
}

void DropUnusedAlpha(TMy_Bitmap& bitmap) {
    if (EveryAlphaIs(bitmap, 0)) bitmap.SetPixelFormat(BitmapFormat::pf24bit);
}

TMy_Bitmap ToTrueColor(TMy_Bitmap bitmap) {
    bitmap.SetPixelFormat(BitmapFormat::pf24bit);
    return bitmap;
}

TMy_Bitmap::ColorTable GreyRamp() {
    TMy_Bitmap::ColorTable ramp;
    std::uint8_t grey = 0;
    for (PixelColor& color : ramp) {
        color = {grey, grey, grey};
        ++grey;
    }
    return ramp;
}

}  // namespace tsrn
