/*
 * Builds a whole uncompressed BMP in one string: the headers, the optional palette, then rows
 * padded to four bytes. The general encoder works out the sizes first, appends the header fields
 * in file order and then lets a callback write each row straight into the grown string. The bitmap
 * overload supplies that callback and turns the picture over, since rows are asked for from the
 * bottom up.
 */
#include "io/images/bmp_writer.h"

#include <climits>

#include "io/bytes.h"
#include "io/images/bmp_format.h"

namespace tsrn {
namespace {

constexpr std::size_t kPaletteEntrySize = 4;
constexpr std::size_t kRowAlignment = 4;
constexpr int kReserved = 0;
constexpr int kPlanes = 1;
constexpr int kBmpUncompressed = 0;
constexpr int kNoResolution = 0;

template <class T, class... Values>
void Append(std::string& file, Values... values) {
    (file.append(AsText(EncodeNumber(static_cast<T>(values), ByteOrder::little))), ...);
}

}  // namespace

std::string EncodeBmp(PixelSize size, BitmapFormat format, const TMy_Bitmap::ColorTable& palette,
                      const BmpRowSource& fillRow) {
    const auto pixelSize = static_cast<std::size_t>(format);
    // Rounds a row up to a multiple of four: 5 pixels of 3 bytes make 15 bytes and take 16.
    const std::size_t rowSize = (size.width * pixelSize + kRowAlignment - 1) / kRowAlignment * kRowAlignment;
    const std::size_t imageSize = rowSize * size.height;
    const std::size_t colorCount = format == BitmapFormat::pf8bit ? palette.size() : 0;
    const std::size_t pixelOffset = kBmpFileHeaderSize + kBmpInfoHeaderSize + colorCount * kPaletteEntrySize;

    std::string file = "BM";
    // Each value is cast to the given type and stored low byte first, so the order of the
    // arguments is the order of the fields in the file.
    Append<std::uint32_t>(file, pixelOffset + imageSize, kReserved, pixelOffset);
    Append<std::uint32_t>(file, kBmpInfoHeaderSize, size.width, size.height);
    Append<std::uint16_t>(file, kPlanes, pixelSize * CHAR_BIT);
    Append<std::uint32_t>(file, kBmpUncompressed, imageSize, kNoResolution, kNoResolution, colorCount, colorCount);
    for (const PixelColor color : std::span(palette).first(colorCount)) {
        Append<std::uint8_t>(file, color.blue, color.green, color.red, kReserved);
    }

    // Growing the string fills it with zeros, and the callback gets only the pixel bytes of a row,
    // so the padding stays 0. The pointer is taken afterwards because resizing can move the text.
    file.resize(pixelOffset + imageSize);
    auto* pixels = reinterpret_cast<std::uint8_t*>(file.data()) + pixelOffset;
    for (int row = 0; row < size.height; ++row) fillRow(row, {pixels + row * rowSize, size.width * pixelSize});
    return file;
}

std::string EncodeBmp(const TMy_Bitmap& bitmap) {
    return EncodeBmp({bitmap.Width(), bitmap.Height()}, bitmap.PixelFormat(), bitmap.colorTable(),
                     [&](int row, std::span<std::uint8_t> pixels) {
                         std::copy_n(bitmap.ScanLine(bitmap.Height() - 1 - row), pixels.size(), pixels.begin());
                     });
}

}  // namespace tsrn
