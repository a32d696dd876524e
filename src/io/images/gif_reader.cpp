/*
 * Decodes the first image of a GIF with giflib, which reads from memory through a callback. The
 * steps follow the order of the file: open it, skip extensions up to the first image descriptor,
 * make a bitmap of the screen's size, fill it with the background and paint the image's rows over
 * that. The same row painter writes either bare indices or blue, green and red bytes, depending on
 * the bitmap's format.
 */
#include <gif_lib.h>

#include <algorithm>
#include <array>
#include <memory>
#include <vector>

#include "io/images/image_codecs.h"
#include "io/images/image_decoding.h"

namespace tsrn {
namespace {

constexpr int kMaxGifPixelsPerByte = 4096;
constexpr int kColorCount = 256;

using ColorTable = std::array<GifColorType, kColorCount>;

struct RowPass {
    int first;
    int step;
};
constexpr RowPass kSequentialRows[] = {{0, 1}};
// The four passes of an interlaced image. With 10 rows they give 0 and 8, then 4, then 2 and 6,
// then 1, 3, 5, 7 and 9, so each row comes once.
constexpr RowPass kInterlacedRows[] = {{0, 8}, {4, 8}, {2, 4}, {1, 2}};

struct GifCloser {
    void operator()(GifFileType* gif) const { DGifCloseFile(gif, nullptr); }
};

// The read callback of giflib. UserData points to the caller's span, which loses from its front
// what is handed out. At the end of the file the count falls short, which giflib takes as a failed
// read.
int Supply(GifFileType* gif, GifByteType* target, int size) {
    auto& unread = *static_cast<ByteSpan*>(gif->UserData);
    const std::size_t count = std::min<std::size_t>(size, unread.size());
    std::copy_n(unread.begin(), count, target);
    unread = unread.subspan(count);
    return static_cast<int>(count);
}

/// Entries that the file does not give are white, but for a black entry 0.
ColorTable MakeColorTable(const ColorMapObject* map) {
    ColorTable colors;
    colors.fill({UINT8_MAX, UINT8_MAX, UINT8_MAX});
    colors[0] = {0, 0, 0};
    // The count is tested so that the copy stays within the table. Without a map the default
    // colours remain.
    if (map && map->ColorCount <= kColorCount) std::copy_n(map->Colors, map->ColorCount, colors.begin());
    return colors;
}

void PaintRow(TMy_Bitmap& bitmap, int left, int y, std::span<const GifPixelType> indices, const ColorTable& colors) {
    std::uint8_t* target = bitmap.ScanLine(y) + left * bitmap.BytesPerPixel();
    if (bitmap.PixelFormat() == BitmapFormat::pf8bit) {
        // Indices are stored as they are; PaintImage sets the palette that gives them colour.
        std::ranges::copy(indices, target);
        return;
    }
    for (const GifPixelType index : indices) {
        *target++ = colors[index].Blue;
        *target++ = colors[index].Green;
        *target++ = colors[index].Red;
    }
}

void PaintBackground(const GifFileType& gif, TMy_Bitmap& bitmap) {
    const ColorTable colors = MakeColorTable(gif.SColorMap);
    const std::vector<GifPixelType> row(bitmap.Width(), static_cast<GifPixelType>(gif.SBackGroundColor));
    for (int y = 0; y < bitmap.Height(); ++y) PaintRow(bitmap, 0, y, row, colors);
}

bool SkipExtension(GifFileType& gif) {
    int code = 0;
    GifByteType* block = nullptr;
    if (DGifGetExtension(&gif, &code, &block) != GIF_OK) return false;
    // The library hands out one block at a time and a null pointer after the last. All of them
    // must be read before the next record can be.
    while (block) {
        if (DGifGetExtensionNext(&gif, &block) != GIF_OK) return false;
    }
    return true;
}

bool SeekFirstImage(GifFileType& gif) {
    GifRecordType record = UNDEFINED_RECORD_TYPE;
    // The record that ends the file, like a failed read, ends the search without an image.
    while (DGifGetRecordType(&gif, &record) == GIF_OK) {
        if (record == IMAGE_DESC_RECORD_TYPE) return DGifGetImageDesc(&gif) == GIF_OK;
        if (record != EXTENSION_RECORD_TYPE || !SkipExtension(gif)) return false;
    }
    return false;
}

bool PaintImage(GifFileType& gif, TMy_Bitmap& bitmap) {
    const GifImageDesc& image = gif.Image;
    // The image must lie within the screen, because PaintRow does not clip. A height of 0 passes
    // and leaves just the background.
    if (image.Width < 1 || image.Left + image.Width > bitmap.Width() || image.Top + image.Height > bitmap.Height()) {
        return false;
    }
    // The image's own colour map goes before that of the screen.
    const ColorTable colors = MakeColorTable(image.ColorMap ? image.ColorMap : gif.SColorMap);
    std::ranges::transform(colors, bitmap.colorTable().begin(),
                           [](const GifColorType& color) { return PixelColor{color.Red, color.Green, color.Blue}; });
    std::vector<GifPixelType> row(image.Width);
    using Passes = std::span<const RowPass>;
    for (const RowPass pass : image.Interlace ? Passes(kInterlacedRows) : Passes(kSequentialRows)) {
        for (int y = pass.first; y < image.Height; y += pass.step) {
            // Rows are read in the order they are stored, and the passes only decide where each
            // one goes. One failed row discards the whole picture.
            if (DGifGetLine(&gif, row.data(), image.Width) != GIF_OK) return false;
            PaintRow(bitmap, image.Left, image.Top + y, row, colors);
        }
    }
    return true;
}

}  // namespace

std::optional<TMy_Bitmap> TRwpng::ReadGif(ByteSpan file, PaletteUse palette) {
    // The library keeps a pointer to this span, so the span is declared before the handle and
    // outlives it.
    ByteSpan unread = file;
    const std::unique_ptr<GifFileType, GifCloser> gif(DGifOpen(&unread, Supply, nullptr));
    if (!gif || !SeekFirstImage(*gif)) return std::nullopt;
    auto bitmap = MakeImage(gif->SWidth, gif->SHeight,
                            palette == PaletteUse::Indices ? BitmapFormat::pf8bit : BitmapFormat::pf24bit,
                            BelievablePixels(file.size(), kMaxGifPixelsPerByte));
    if (!bitmap) return std::nullopt;
    PaintBackground(*gif, *bitmap);
    if (!PaintImage(*gif, *bitmap)) return std::nullopt;
    return bitmap;
}

}  // namespace tsrn
