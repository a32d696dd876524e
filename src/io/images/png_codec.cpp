/*
 * Decodes PNG bytes into a bitmap and encodes a bitmap as PNG through libpng, with both ends in
 * memory. Reading takes three steps in a fixed order: the header settles the layout of a row, a
 * bitmap is made to match, and the rows are read straight into it. An error jumps back into the
 * step that was running, which returns false, and the destructors then free libpng's structs.
 */
#include <png.h>

#include <cstring>
#include <new>

#include "io/images/image_codecs.h"
#include "io/images/image_decoding.h"

// libpng reports an error by a long jump. Every function that sets the jump's target holds nothing that has a
// destructor; what must be freed belongs to its caller.

namespace tsrn {
namespace {

constexpr int kBitsPerChannel = 8;
constexpr int kMaxPngPixelsPerByte = 1032 * 8;  // Deflate's best ratio, on one-bit pixels.

[[noreturn]] void JumpOnError(png_structp png, png_const_charp) {
    png_longjmp(png, 1);
}
void IgnoreWarning(png_structp, png_const_charp) {}

class PngDecoder {
public:
    explicit PngDecoder(ByteSpan file) : unread_(file) {}
    PngDecoder(const PngDecoder&) = delete;
    PngDecoder& operator=(const PngDecoder&) = delete;
    ~PngDecoder() { png_destroy_read_struct(&png_, &info_, nullptr); }

    bool ReadHeader(PaletteUse palette) {
        // Null when either struct could not be made, since libpng makes no info struct without a
        // `png_`. It must be tested before png_jmpbuf, which uses `png_`.
        if (!info_) return false;
        if (setjmp(png_jmpbuf(png_))) return false;
        png_set_read_fn(png_, this, Supply);
        png_read_info(png_, info_);
        if (palette == PaletteUse::Indices && png_get_color_type(png_, info_) == PNG_COLOR_TYPE_PALETTE) {
            // Spreads indices of 1, 2 or 4 bits to a byte each. The pixels stay single-channel,
            // and a tRNS chunk adds no alpha here.
            png_set_packing(png_);
        } else {
            // Together these calls leave three or four bytes a pixel, blue first. A 16-bit grey
            // with alpha, for example, shrinks to two bytes and then becomes BGRA.
            png_set_expand(png_);
            png_set_strip_16(png_);
            png_set_gray_to_rgb(png_);
            png_set_bgr(png_);
        }
        // Seven passes for an interlaced file, otherwise one. It must be asked before
        // png_read_update_info.
        passes_ = png_set_interlace_handling(png_);
        png_read_update_info(png_, info_);
        return true;
    }

    std::optional<TMy_Bitmap> MakeBitmap(std::uint64_t maxPixels) const {
        // The cast relies on the formats having their bytes per pixel as values: 1, 3 or 4.
        const auto format = static_cast<BitmapFormat>(png_get_channels(png_, info_));
        auto bitmap = MakeImage(png_get_image_width(png_, info_), png_get_image_height(png_, info_), format, maxPixels);
        png_colorp colors = nullptr;
        int count = 0;
        if (bitmap && format == BitmapFormat::pf8bit) png_get_PLTE(png_, info_, &colors, &count);
        for (int i = 0; i < count; ++i) bitmap->colorTable()[i] = {colors[i].red, colors[i].green, colors[i].blue};
        return bitmap;
    }

    bool ReadPixels(TMy_Bitmap& bitmap) {
        if (setjmp(png_jmpbuf(png_))) return false;
        // Each pass of an interlaced file adds its pixels to the rows already there, so the bitmap
        // must keep its contents between passes.
        for (int pass = 0; pass < passes_; ++pass) {
            for (int y = 0; y < bitmap.Height(); ++y) png_read_row(png_, bitmap.ScanLine(y), nullptr);
        }
        return true;
    }

private:
    static void Supply(png_structp png, png_bytep target, std::size_t size) {
        ByteSpan& unread = static_cast<PngDecoder*>(png_get_io_ptr(png))->unread_;
        // libpng expects exactly `size` bytes. png_error does not return, so nothing is copied
        // from a short file.
        if (size > unread.size()) png_error(png, "The file ends early");
        std::memcpy(target, unread.data(), size);
        unread = unread.subspan(size);
    }

    ByteSpan unread_;
    png_structp png_ = png_create_read_struct(PNG_LIBPNG_VER_STRING, nullptr, JumpOnError, IgnoreWarning);
    png_infop info_ = png_create_info_struct(png_);
    int passes_ = 1;
};

class PngEncoder {
public:
    explicit PngEncoder(std::string& file) : file_(file) {}
    PngEncoder(const PngEncoder&) = delete;
    PngEncoder& operator=(const PngEncoder&) = delete;
    ~PngEncoder() { png_destroy_write_struct(&png_, &info_); }

    bool Encode(const TMy_Bitmap& bitmap) {
        if (!info_) return false;
        if (setjmp(png_jmpbuf(png_))) return false;
        // Without a flush function libpng would use its own, which takes the io pointer for a
        // FILE.
        png_set_write_fn(png_, this, Collect, [](png_structp) {});
        png_set_IHDR(png_, info_, bitmap.Width(), bitmap.Height(), kBitsPerChannel,
                     bitmap.PixelFormat() == BitmapFormat::pf32bit ? PNG_COLOR_TYPE_RGB_ALPHA : PNG_COLOR_TYPE_RGB,
                     PNG_INTERLACE_NONE, PNG_COMPRESSION_TYPE_DEFAULT, PNG_FILTER_TYPE_DEFAULT);
        png_write_info(png_, info_);
        png_set_bgr(png_);
        for (int y = 0; y < bitmap.Height(); ++y) png_write_row(png_, bitmap.ScanLine(y));
        png_write_end(png_, nullptr);
        return true;
    }

private:
    static void Collect(png_structp png, png_bytep data, std::size_t size) {
        if (!static_cast<PngEncoder*>(png_get_io_ptr(png))->Append({data, size})) {
            png_error(png, "Out of memory");
        }
    }

    // An exception must not pass through libpng's C code, so it becomes false here, and Collect
    // jumps only after this function has been left.
    bool Append(ByteSpan bytes) noexcept try {
        file_ += AsText(bytes);
        return true;
    } catch (const std::bad_alloc&) {
        return false;
    }

    std::string& file_;
    png_structp png_ = png_create_write_struct(PNG_LIBPNG_VER_STRING, nullptr, JumpOnError, IgnoreWarning);
    png_infop info_ = png_create_info_struct(png_);
};

}  // namespace

std::optional<TMy_Bitmap> TRwpng::ReadPng(ByteSpan file, PaletteUse palette) {
    PngDecoder decoder(file);
    if (!decoder.ReadHeader(palette)) return std::nullopt;
    auto bitmap = decoder.MakeBitmap(BelievablePixels(file.size(), kMaxPngPixelsPerByte));
    if (!bitmap || !decoder.ReadPixels(*bitmap)) return std::nullopt;
    return bitmap;
}

std::optional<std::string> TRwpng::WritePng(const TMy_Bitmap& bitmap) {
    if (bitmap.PixelFormat() == BitmapFormat::pf8bit) {
        return WritePng(ToTrueColor(bitmap));
    }
    std::string file;
    if (!PngEncoder(file).Encode(bitmap)) return std::nullopt;
    return file;
}

}  // namespace tsrn
