/*
 * Decodes bit-plane pictures from an IFF file into palette indices or 24-bit colour. ReadIff walks
 * the chunks and keeps the header and the colour map as they come; the first pixel chunk makes the
 * bitmap, fills it and ends the walk, so only what precedes it counts. ReadPixels brings each
 * layout down to one description, a run of bytes with a row step and a plane step, and MergePlanes
 * decodes from that.
 */
#include "io/images/iff_reader.h"

#include <climits>
#include <vector>

#include "core/hooks.h"
#include "io/iff_chunk.h"
#include "io/images/image_decoding.h"

namespace tsrn {
namespace {

constexpr std::uint32_t kBitmapHeaderSize = 20;
constexpr int kTrueColorPlanes = 24;
constexpr int kPixelsPerWord = 16;
constexpr int kMaxIffPixelsPerByte = 512;  // Two bytes of ByteRun1 hold 128 bytes of a single plane.

enum Masking { kNoMask = 0, kMaskPlane = 1 };
enum Compression { kUncompressed = 0, kByteRun1 = 1 };

/// The BMHD chunk.
struct BitmapHeader {
    int width = 0;
    int height = 0;
    int planes = 0;
    int masking = kNoMask;
    int compression = kUncompressed;
    int pageWidth = 0;
    int pageHeight = 0;
};

/// The part of the picture that is decoded.
struct Extent {
    int width;
    int height;
    int planes;
};

/// Where the rows of the bit planes lie in a run of bytes, which a cut file leaves short.
struct Planes {
    ByteSpan bytes;
    // Bytes from one row to the next within a plane.
    std::size_t rowStep;
    // Bytes from one plane to the next within a row.
    std::size_t planeStep;

    /// Everything from the start of that row on.
    ByteSpan From(int row, int plane) const {
        // A start beyond the data is pulled back to its end and gives an empty span, so missing
        // rows are left at 0 instead of being read.
        return bytes.subspan(std::min(row * rowStep + plane * planeStep, bytes.size()));
    }
};

/// Rows are filled up to whole 16-bit words.
int RowBytes(int width) {
    // 17 pixels need two words, which is 4 bytes.
    return (width + kPixelsPerWord - 1) / kPixelsPerWord * kPixelsPerWord / CHAR_BIT;
}

BitmapHeader ReadBitmapHeader(ByteReader in) {
    constexpr std::size_t kPositionBytes = 4;
    constexpr std::size_t kPadTransparencyAndAspectBytes = 5;
    // A braced list is evaluated from left to right, so the width is read before the height. The
    // colours in ReadColorMap rely on the same rule.
    BitmapHeader header{.width = in.U16(), .height = in.U16()};
    in.Skip(kPositionBytes);
    header.planes = in.U8();
    header.masking = in.U8();
    header.compression = in.U8();
    in.Skip(kPadTransparencyAndAspectBytes);
    header.pageWidth = in.I16();
    header.pageHeight = in.I16();
    return header;
}

void ReadColorMap(ByteReader in, TMy_Bitmap::ColorTable& colors) {
    for (PixelColor& color : colors) color = {in.U8(), in.U8(), in.U8()};
}

Extent ExtentOf(const BitmapHeader& header, IffExtent wanted) {
    // A page of this width could show no more than four planes.
    constexpr int kHighResolutionWidth = 640;
    constexpr int kHighResolutionPlanes = 4;
    Extent extent{header.width, header.height, header.planes};
    if (wanted == IffExtent::Image || header.pageWidth < 1 || header.pageHeight < 1) return extent;
    // The page width is rounded up to whole words: a page of 330 pixels keeps up to 336.
    extent.width = std::min(extent.width, RowBytes(header.pageWidth) * CHAR_BIT);
    extent.height = std::min(extent.height, header.pageHeight);
    // Of five planes the last is left out, so bit 4 of each index stays 0. Only the extent
    // changes; the steps between rows and planes come from the header and still count it.
    if (header.pageWidth == kHighResolutionWidth && header.planes == kHighResolutionPlanes + 1) --extent.planes;
    return extent;
}

// A control of 0 or more copies the next control + 1 bytes, a negative one repeats the next byte 1
// - control times: 2 copies 3 bytes, -3 gives 4 equal ones. Row ends are not looked at, so a run
// may cross them. The result can be longer than `size` by part of the last run, or shorter when
// the input ends early.
std::vector<std::uint8_t> UnpackByteRun1(ByteReader in, std::size_t size) {
    constexpr int kNoOperation = -128;
    std::vector<std::uint8_t> bytes;
    while (bytes.size() < size && in.Holds(2)) {
        const int control = in.I8();
        if (control >= 0) {
            const ByteSpan literal = in.Sub(control + 1).bytes();
            bytes.insert(bytes.end(), literal.begin(), literal.end());
        } else if (control != kNoOperation) {
            bytes.insert(bytes.end(), 1 - control, in.U8());
        }
    }
    return bytes;
}

/// Plane p gives bit p of an index; of 24 planes, eight each give red, green and blue.
void MergePlanes(const Planes& planes, Extent extent, TMy_Bitmap& bitmap) {
    const int pixelSize = bitmap.BytesPerPixel();
    for (int y = 0; y < extent.height; ++y) {
        for (int plane = 0; plane < extent.planes; ++plane) {
            const ByteSpan bits = planes.From(y, plane);
            // Cut data limits the pixels of a row: 3 bytes left give at most 24.
            const std::size_t width = std::min<std::size_t>(extent.width, bits.size() * CHAR_BIT);
            // Pixels are stored as blue, green, red, so planes 0 to 7 go to byte 2, 8 to 15 to
            // byte 1 and 16 to 23 to byte 0. With one byte to a pixel the offset is 0.
            std::uint8_t* channel = bitmap.ScanLine(y) + (pixelSize - 1 - plane / CHAR_BIT);
            for (std::size_t x = 0; x < width; ++x) {
                // The leftmost pixel is the highest bit: pixel 10 is bit 5 of byte 1.
                const int bit = bits[x / CHAR_BIT] >> (CHAR_BIT - 1 - x % CHAR_BIT) & 1;
                // Bits are only ever added, which relies on the zeroed bitmap from MakeImage.
                channel[x * pixelSize] |= bit << plane % CHAR_BIT;
            }
        }
    }
}

/// A BODY chunk has the planes of each row together.
std::size_t InterleavedRowBytes(const BitmapHeader& header) {
    // A mask plane takes up room in each row though it is not decoded. 320 pixels with 5 planes
    // and a mask make 40 * 6 = 240 bytes.
    return static_cast<std::size_t>(RowBytes(header.width)) * (header.planes + (header.masking == kMaskPlane));
}

void ReadIffBodyRaw(ByteSpan body, const BitmapHeader& header, Extent extent, TMy_Bitmap& bitmap) {
    MergePlanes({body, InterleavedRowBytes(header), static_cast<std::size_t>(RowBytes(header.width))}, extent, bitmap);
}

void ReadIffBodyByteRun1(ByteReader body, const BitmapHeader& header, Extent extent, TMy_Bitmap& bitmap) {
    // Unpacks no more than the wanted rows need. The unpacked bytes are a temporary that lives
    // until the call returns, long enough for the spans into it.
    ReadIffBodyRaw(UnpackByteRun1(body, InterleavedRowBytes(header) * extent.height), header, extent, bitmap);
}

/// An ABIT chunk has the rows of each plane together.
void ReadIffAbit(ByteSpan planes, const BitmapHeader& header, Extent extent, TMy_Bitmap& bitmap) {
    const std::size_t rowBytes = RowBytes(header.width);
    // The plane step uses the full height of the header, even when the extent takes fewer rows.
    MergePlanes({planes, rowBytes, rowBytes * header.height}, extent, bitmap);
}

bool ReadPixels(const IffChunk& chunk, const BitmapHeader& header, Extent extent, TMy_Bitmap& bitmap) {
    const bool isBody = chunk.id == FourCc("BODY");
    if (isBody && header.compression == kByteRun1) {
        ReadIffBodyByteRun1(chunk.data, header, extent, bitmap);
    } else if (isBody && header.compression == kUncompressed) {
        ReadIffBodyRaw(chunk.data.bytes(), header, extent, bitmap);
    } else if (header.compression == kUncompressed && header.masking == kNoMask) {
        // Only an ABIT chunk gets here, since a BODY without compression is taken above. With
        // compression or a mask plane it is refused.
        ReadIffAbit(chunk.data.bytes(), header, extent, bitmap);
    } else {
        return false;
    }
    return true;
}

std::optional<TMy_Bitmap> MakeBitmap(const BitmapHeader& header, std::size_t fileSize) {
    const bool trueColor = header.planes == kTrueColorPlanes;
    // A header that was never read has 0 planes and is refused here, so pixels that come before
    // the BMHD chunk give nothing.
    if (!trueColor && (header.planes < 1 || header.planes > CHAR_BIT)) return std::nullopt;
    return MakeImage(header.width, header.height, trueColor ? BitmapFormat::pf24bit : BitmapFormat::pf8bit,
                     BelievablePixels(fileSize, kMaxIffPixelsPerByte));
}

bool IdentifyIff(ByteReader& in) {
    if (in.Id() != kIffForm) return false;
    // The length of the form is passed over and not compared with the file.
    in.Skip(sizeof(std::uint32_t));
    const std::uint32_t type = in.Id();
    return type == FourCc("ILBM") || type == FourCc("ACBM");
}

}  // namespace

std::optional<TMy_Bitmap> ReadIff(ByteSpan file, IffExtent extent) {
    ByteReader in(file, ByteOrder::big);
    if (!IdentifyIff(in)) return std::nullopt;
    BitmapHeader header;
    TMy_Bitmap::ColorTable colors{};
    while (const std::optional<IffChunk> chunk = ReadIffChunk(in)) {
        switch (chunk->id) {
            case FourCc("BMHD"):
                // A BMHD chunk of another size is ignored and leaves the header as it was.
                if (chunk->size == kBitmapHeaderSize) header = ReadBitmapHeader(chunk->data);
                break;
            case FourCc("CMAP"): ReadColorMap(chunk->data, colors); break;
            case FourCc("BODY"):
            case FourCc("ABIT"): {
                std::optional<TMy_Bitmap> bitmap = MakeBitmap(header, file.size());
                if (!bitmap || !ReadPixels(*chunk, header, ExtentOf(header, extent), *bitmap)) return std::nullopt;
                bitmap->colorTable() = colors;
                return bitmap;
            }
            case FourCc("DLTA"): hooks::OnIffDelta(); return std::nullopt;
            case FourCc("IMRT"): return std::nullopt;
        }
    }
    return std::nullopt;
}

}  // namespace tsrn
