/*
 * Decodes a BMP file into a bitmap. ReadBmpRaster parses the header, chooses a pixel format by bit
 * count, has the image made, reads a palette for indexed pixels, and then decodes the rows as
 * run-length data or as plain ones. One ByteReader passes through these steps, so their order
 * matters: the header step leaves it where the palette starts. Rows that a cut file lacks stay as
 * MakeImage left them. ReadBmpBitmap adds the conversion from indices to colours and the handling
 * of alpha.
 */
#include "io/images/bmp_reader.h"

#include <climits>

#include "core/hooks.h"
#include "io/byte_reader.h"
#include "io/images/bmp_format.h"
#include "io/images/image_decoding.h"

namespace tsrn {
namespace {

constexpr std::uint32_t kCoreHeaderSize = 12;
constexpr int kRowAlignmentBits = 32;
constexpr int kMaxBmpPixelsPerByte = 1024;  // Runs give 128; line ends and deltas skip more.

/// The compression of pixels whose channels lie where the header says.
constexpr std::uint32_t kBitFields = 3;

/// What follows a count of 0 in run-length data. A higher value is the length of a literal run.
enum Escape { kEndOfLine = 0, kEndOfBitmap = 1, kDelta = 2 };

/// Where the blue, green, red and alpha of a pixel of 16 or 32 bits lie. A mask of 0 stands for no alpha.
using ChannelMasks = std::array<std::uint32_t, 4>;
constexpr ChannelMasks kUsualMasks16{0x1F, 0x3E0, 0x7C00, 0};
constexpr ChannelMasks kUsualMasks32{0xFF, 0xFF00, 0xFF0000, 0xFF000000};

struct BmpHeader {
    std::size_t pixelOffset = 0;
    bool isCore = false;
    std::int64_t width = 0;
    std::int64_t height = 0;
    bool topDown = false;
    int bitCount = 0;
    bool compressed = false;
    // Bytes of run-length data; 0 means that they run to the end of the file.
    std::uint32_t imageSize = 0;
    ChannelMasks masks{};

    /// The bitmap's row for a row of the file.
    int RowOf(int fileRow) const { return topDown ? fileRow : static_cast<int>(height) - 1 - fileRow; }
};

/// They follow the plain info header, and are a part of the longer ones.
ChannelMasks ReadMasks(ByteReader in, std::uint32_t headerSize) {
    constexpr std::uint32_t kSmallestHeaderWithAlpha = 56;
    in.Seek(kBmpFileHeaderSize + kBmpInfoHeaderSize);
    const auto [red, green, blue] = in.Read<std::uint32_t, 3>();
    // The file has red first, while ChannelMasks starts with blue, the order of bytes in a bitmap
    // row. A header too short for an alpha mask gives alpha the bits that no colour claims: masks
    // of FF0000, FF00 and FF leave FF000000, which equals kUsualMasks32.
    return {blue, green, red, headerSize < kSmallestHeaderWithAlpha ? ~(red | green | blue) : in.U32()};
}

/// Leaves `in` at the palette.
std::optional<BmpHeader> ReadBmpHeader(ByteReader& in) {
    constexpr std::size_t kSizeAndReservedBytes = 8;
    if (in.Text(2) != "BM") return std::nullopt;
    BmpHeader header;
    in.Skip(kSizeAndReservedBytes);
    header.pixelOffset = in.U32();
    const std::uint32_t headerSize = in.U32();
    if (headerSize != kCoreHeaderSize && headerSize < kBmpInfoHeaderSize) return std::nullopt;

    header.isCore = headerSize == kCoreHeaderSize;
    header.width = header.isCore ? in.U16() : in.I32();
    header.height = header.isCore ? in.U16() : in.I32();
    header.topDown = header.height < 0;
    // The height is held in 64 bits because the absolute value of -2147483648 does not fit in 32.
    header.height = std::abs(header.height);
    in.Skip(sizeof(std::uint16_t));  // The plane count, always 1.
    header.bitCount = in.U16();
    header.masks = header.bitCount == 16 ? kUsualMasks16 : kUsualMasks32;
    if (!header.isCore) {
        const std::uint32_t compression = in.U32();
        header.compressed = compression != 0;
        header.imageSize = in.U32();
        // ReadMasks takes its reader by value, so its seek does not move this one.
        if (compression == kBitFields) header.masks = ReadMasks(in, headerSize);
    }
    if (!in.overran()) in.Seek(std::size_t{kBmpFileHeaderSize} + headerSize);
    return in.overran() ? std::nullopt : std::optional(header);
}

std::optional<BitmapFormat> FormatOf(int bitCount) {
    switch (bitCount) {
        case 1:
        case 4:
        case 8: return BitmapFormat::pf8bit;
        case 16:
        case 24: return BitmapFormat::pf24bit;
        case 32: return BitmapFormat::pf32bit;
        default: return std::nullopt;
    }
}

void ReadPalette(ByteReader& in, const BmpHeader& header, TMy_Bitmap::ColorTable& palette) {
    // Entries beyond the file's palette stay grey: 4 bits read 16 colours and leave 240 of the
    // ramp.
    palette = GreyRamp();
    for (PixelColor& color : std::span(palette).first(1u << header.bitCount)) {
        const auto [blue, green, red] = in.Read<std::uint8_t, 3>();
        color = {red, green, blue};
        if (!header.isCore) in.Skip(1);
    }
}

/// Indices are packed from the most significant bit down.
std::uint8_t UnpackIndex(ByteSpan packed, std::size_t pixel, int bitCount) {
    // With 4 bits, pixel 3 starts at bit 12: byte 1, shifted by 8 - 4 - 4 = 0, so the low half.
    // Pixel 2 is shifted by 4 and gives the high half.
    const std::size_t bit = pixel * bitCount;
    return packed[bit / CHAR_BIT] >> (CHAR_BIT - bitCount - bit % CHAR_BIT) & ((1 << bitCount) - 1);
}

/// `Pixel` is a word of 16 bits, which gives three bytes, or of 32, which gives four.
template <class Pixel>
void StoreMaskedPixels(ByteSpan packed, const ChannelMasks& masks, std::uint8_t* target) {
    constexpr std::size_t kChannels = sizeof(Pixel) == sizeof(std::uint32_t) ? 4 : 3;
    for (; packed.size() >= sizeof(Pixel); packed = packed.subspan(sizeof(Pixel))) {
        const std::uint64_t pixel = DecodeNumber<Pixel>(packed.data(), ByteOrder::little);
        // Dividing by the mask scales a channel to 0..255 without shifting it down first: under
        // mask 3E0 (992), a masked value of 512 gives 512 * 255 / 992 = 131. The product needs the
        // 64 bits of `pixel`, since a mask of FF000000 times 255 overflows 32.
        for (const std::uint32_t mask : std::span(masks).first(kChannels)) {
            *target++ = mask == 0 ? 0 : static_cast<std::uint8_t>((pixel & mask) * UINT8_MAX / mask);
        }
    }
}

void ReadPlainRows(ByteReader& in, const BmpHeader& header, TMy_Bitmap& bitmap) {
    const std::size_t rowBits = header.width * header.bitCount;
    // Rows are padded to whole groups of 32 bits: 5 pixels of 4 bits are 20 bits and take 4 bytes.
    const std::size_t rowBytes = (rowBits + kRowAlignmentBits - 1) / kRowAlignmentBits * kRowAlignmentBits / CHAR_BIT;
    for (int fileRow = 0; fileRow < bitmap.Height() && !in.atEnd(); ++fileRow) {
        const ByteSpan packed = in.Sub(rowBytes).bytes();
        // Leaves out the padding, and in a cut last row also the pixels that are missing.
        const std::size_t bitsPresent = std::min(rowBits, packed.size() * CHAR_BIT);
        std::uint8_t* row = bitmap.ScanLine(header.RowOf(fileRow));
        const ByteSpan pixels = packed.first(bitsPresent / CHAR_BIT);
        if (header.bitCount == 16) {
            StoreMaskedPixels<std::uint16_t>(pixels, header.masks, row);
        } else if (header.bitCount == 32 && header.masks != kUsualMasks32) {
            StoreMaskedPixels<std::uint32_t>(pixels, header.masks, row);
        } else if (header.bitCount >= CHAR_BIT) {
            std::ranges::copy(pixels, row);
        }
        if (header.bitCount >= CHAR_BIT) continue;
        // Works on `packed`, because `pixels` holds whole bytes only: a row of 5 one-bit pixels
        // would have none.
        for (std::size_t x = 0; x < bitsPresent / header.bitCount; ++x)
            row[x] = UnpackIndex(packed, x, header.bitCount);
    }
}

/// Pixels beyond the right edge are dropped until the next end of line.
void ReadRunLengthRows(ByteReader in, const BmpHeader& header, TMy_Bitmap& bitmap) {
    const int pixelsPerByte = CHAR_BIT / header.bitCount;
    int x = 0;
    int fileRow = 0;
    const auto emit = [&](ByteSpan packed, int count) {
        std::uint8_t* row = bitmap.ScanLine(header.RowOf(fileRow));
        // A run repeats its single byte: with 4 bits, a count of 5 and the value 12 hex give 1, 2,
        // 1, 2, 1.
        const std::size_t period = packed.size() * pixelsPerByte;
        for (int i = 0; i < count && x < bitmap.Width(); ++i)
            row[x++] = UnpackIndex(packed, i % period, header.bitCount);
    };

    // The row is checked before each code, since a delta or an end of line can move it past the
    // last one, where `emit` must not ask for a scan line.
    while (fileRow < bitmap.Height() && in.Holds(2)) {
        const int count = in.U8();
        const std::uint8_t value = in.U8();
        if (count > 0) {
            emit({&value, 1}, count);
        } else if (value == kEndOfLine) {
            x = 0;
            ++fileRow;
        } else if (value == kEndOfBitmap) {
            return;
        } else if (value == kDelta) {
            // A delta moves right and up or down the file's rows without writing; the pixels it
            // passes keep their values.
            x = std::min(x + in.U8(), bitmap.Width());
            fileRow += in.U8();
        } else {
            // Literal runs fill whole 16-bit words: 5 pixels of 4 bits need 3 bytes and take 4.
            const int size = (value + pixelsPerByte - 1) / pixelsPerByte;
            const ByteSpan literal = in.Bytes(size + size % 2);
            if (!literal.empty()) emit(literal, value);
        }
    }
}

}  // namespace

std::optional<TMy_Bitmap> ReadBmpRaster(ByteSpan file) {
    ByteReader in(file, ByteOrder::little);
    const std::optional<BmpHeader> header = ReadBmpHeader(in);
    const std::optional<BitmapFormat> format = header ? FormatOf(header->bitCount) : std::nullopt;
    if (!format) return std::nullopt;
    auto bitmap =
        MakeImage(header->width, header->height, *format, BelievablePixels(file.size(), kMaxBmpPixelsPerByte));
    if (!bitmap) return std::nullopt;

    // Some writers leave the offset 0; the pixels then follow directly.
    const bool hasOffset = header->pixelOffset >= in.position();
    // Reading the palette moves `in`, so `hasOffset` has to be settled before it.
    if (format == BitmapFormat::pf8bit) ReadPalette(in, *header, bitmap->colorTable());
    if (hasOffset) in.Seek(header->pixelOffset);

    // `compressed` is also set for bit fields, whose pixels are plain rows, so the bit count has
    // to agree.
    if (header->compressed && (header->bitCount == 4 || header->bitCount == 8)) {
        ReadRunLengthRows(in.Sub(header->imageSize ? header->imageSize : in.remaining()), *header, *bitmap);
    } else {
        ReadPlainRows(in, *header, *bitmap);
    }
    return bitmap;
}

std::optional<TMy_Bitmap> ReadBmpBitmap(ByteSpan file) {
    std::optional<TMy_Bitmap> bitmap = ReadBmpRaster(file);
    if (bitmap && bitmap->PixelFormat() == BitmapFormat::pf8bit) bitmap->SetPixelFormat(BitmapFormat::pf24bit);
    if (bitmap && bitmap->PixelFormat() == BitmapFormat::pf32bit) DropUnusedAlpha(*bitmap);
    // Runs only for a bitmap that was decoded, and after its conversion; ReadBmpRaster alone does
    // not call it.
    if (bitmap) hooks::OnBitmapLoaded();
    return bitmap;
}

}  // namespace tsrn
