/*
 * Writes a texture as a Container with a TextureShader and a PixmapTexture that carries the
 * pixels. The picture is loaded, or replaced by a small drawn one, and paired with a pixel type
 * that fixes how each pixel is packed. The packed pixels then pass through a buffer that writes
 * bytes at once in the binary form and gathers digits into lines in the text form, so the buffer
 * must be flushed after the last pixel.
 */
#include "formats/3dmf/3dmf_texture.h"

#include "core/state.h"

namespace tsrn::metafile {
namespace {

struct PixelType {
    Keyword keyword;
    int bytes;
    int itemsPerLine;  ///< In the text form.
};

constexpr PixelType kRgb16{{"RGB16", 2}, 2, 8};
constexpr PixelType kRgb24{{"RGB24", 5}, 3, 4};
constexpr PixelType kRgb32{{"RGB32", 0}, 4, 4};
constexpr Keyword kBigEndian{"BigEndian", 0};

struct Pixmap {
    TMy_Bitmap bitmap;
    PixelType type;
};

/// Green, with a diagonal that is red above and blue below.
Pixmap Placeholder() {
    constexpr int kSide = 8;
    enum Channel { kBlue, kGreen, kRed };
    TMy_Bitmap bitmap(kSide, kSide, BitmapFormat::pf32bit);
    for (int y = 0; y < kSide; ++y) {
        for (int x = 0; x < kSide; ++x) {
            // The channel is the byte offset within the pixel. At x = y = 2 this sets byte 2 * 4 +
            // 2 = 10, the red of the third pixel.
            bitmap.ScanLine(y)[x * kRgb32.bytes + (x != y ? kGreen : y < kSide / 2 ? kRed : kBlue)] = 0xFF;
        }
    }
    return {std::move(bitmap), kRgb32};
}

Pixmap LoadLayerTexture(TTsrnBase& state, const ImageFile& texture) {
    using Depth = MetafileOptions::PixmapDepth;
    TMy_Bitmap bitmap;
    if (!state.LoadTextureImage(texture.Path(), bitmap) || bitmap.Width() == 0 || bitmap.Height() == 0)
        return Placeholder();

    // Noted before the conversion. Without alpha the picture becomes 24-bit, and RGB32 is not
    // chosen for it, so `EncodePixel` never reads a fourth byte that is not there.
    const bool hasAlpha = bitmap.PixelFormat() == BitmapFormat::pf32bit;
    if (!hasAlpha) bitmap.SetPixelFormat(BitmapFormat::pf24bit);
    Depth& depth = state.options.metafile.pixmapDepth;
    // The reference writes the clamped depth back to the options.
    depth = std::clamp(depth, Depth::Rgb16, Depth::Rgb32WithAlpha);
    return {std::move(bitmap), depth == Depth::Rgb16                        ? kRgb16
                               : depth == Depth::Rgb32WithAlpha && hasAlpha ? kRgb32
                                                                            : kRgb24};
}

std::uint32_t EncodePixel(const std::uint8_t* bgra, const PixelType& type) {
    const std::uint32_t blue = bgra[0], green = bgra[1], red = bgra[2];
    // Five bits per channel: red 255, green 128 and blue 8 become 31, 16 and 1, packed as 0x7e01.
    if (type.bytes == kRgb16.bytes) return (red >> 3) << 10 | (green >> 3) << 5 | blue >> 3;
    const std::uint32_t alpha = type.bytes == kRgb32.bytes ? bgra[3] : 0;
    return alpha << 24 | red << 16 | green << 8 | blue;
}

/// Pixels and fill bytes: big-endian bytes, or lines of hexadecimal digits that run on across the rows.
class RawData {
public:
    RawData(ObjectOutput& out, int itemsPerLine) : out_(out), itemsPerLine_(itemsPerLine) {}

    void Add(std::uint32_t value, int bytes) {
        if (!out_.isText()) {
            const auto encoded = EncodeNumber(value, ByteOrder::big);
            // The low bytes come last in big-endian order, so a 24-bit value drops its empty first
            // byte.
            return out_.file().WriteBytes(ByteSpan(encoded).last(bytes));
        }
        // Highest digit first: two bytes start at digit 3, so 0x7e01 gives "7e01".
        for (int digit = 2 * bytes - 1; digit >= 0; --digit) line_ += "0123456789abcdef"[value >> 4 * digit & 0xF];
        if (++items_ == itemsPerLine_) EndLine();
    }

    void EndLine() {
        if (items_ > 0) out_.Remark("0x", line_);
        line_.clear();
        items_ = 0;
    }

private:
    ObjectOutput& out_;
    int itemsPerLine_;
    int items_ = 0;
    std::string line_;
};

void WritePixmap(ObjectOutput& out, const Pixmap& pixmap) {
    constexpr int kRowAlignment = 4;
    const auto& [bitmap, type] = pixmap;
    const int usedBytes = bitmap.Width() * type.bytes;
    // Rounds up to a multiple of four: five RGB24 pixels use 15 bytes, so the row takes 16 and
    // gets one fill byte.
    const int rowBytes = (usedBytes + kRowAlignment - 1) / kRowAlignment * kRowAlignment;

    const auto object = out.Open(Object::PixmapTexture);
    out.Row(bitmap.Width(), bitmap.Height(), rowBytes, 8 * type.bytes, type.keyword, kBigEndian, kBigEndian);
    RawData data(out, type.itemsPerLine);
    for (int y = 0; y < bitmap.Height(); ++y) {
        for (int x = 0; x < bitmap.Width(); ++x) {
            // Steps by the picture's own pixel size, which may be larger than the written one, as
            // for a 32-bit picture saved as RGB24.
            data.Add(EncodePixel(bitmap.ScanLine(y) + x * bitmap.BytesPerPixel(), type), type.bytes);
        }
        for (int filled = usedBytes; filled < rowBytes; ++filled) data.Add(0, 1);
    }
    // Writes the last line if it is short; its digits would be lost otherwise.
    data.EndLine();
}

}  // namespace

void WriteTextureShader(TTsrnBase& state, ObjectOutput& out, const ImageFile& texture, int number) {
    out.Remark("textureshader", number, ':');
    const auto container = out.Open(Object::Container);
    out.Leaf(Object::TextureShader);
    out.Remark("#pixmaptexture", number, ':');
    WritePixmap(out, LoadLayerTexture(state, texture));
}

}  // namespace tsrn::metafile
