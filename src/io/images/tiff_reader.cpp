#include <tiffio.h>

#include <algorithm>
#include <array>
#include <climits>
#include <cstring>
#include <memory>
#include <utility>

#include "io/images/image_codecs.h"
#include "io/images/image_decoding.h"
#include "io/images/index_raster.h"

namespace tsrn {
namespace {

constexpr int kMaxTiffPixelsPerByte = 1032 * 8;  // Deflate's best ratio, on one-bit pixels.
constexpr int kTiffBytesPerPixel = 4;
constexpr int kMaxFileBytesPerPixel = 8;  // Four 16-bit samples.

/// The file as libtiff sees it.
struct MemoryFile {
    ByteSpan bytes;
    toff_t position = 0;

    static MemoryFile& Of(thandle_t handle) { return *static_cast<MemoryFile*>(handle); }

    static tmsize_t Read(thandle_t handle, void* target, tmsize_t size) {
        MemoryFile& file = Of(handle);
        if (file.position >= file.bytes.size()) return 0;
        const std::size_t count = std::min<std::size_t>(size, file.bytes.size() - file.position);
        std::memcpy(target, file.bytes.data() + file.position, count);
        file.position += count;
        return static_cast<tmsize_t>(count);
    }

    static toff_t Seek(thandle_t handle, toff_t offset, int origin) {
        MemoryFile& file = Of(handle);
        if (origin == SEEK_CUR) offset += file.position;
        if (origin == SEEK_END) offset += file.bytes.size();
        return file.position = offset;
    }

    static toff_t Size(thandle_t handle) { return Of(handle).bytes.size(); }

    /// Unless it sees the whole file at once, libtiff refuses plain tiles of many sizes. It writes nothing there.
    static int Map(thandle_t handle, void** base, toff_t* size) {
        *base = const_cast<std::uint8_t*>(Of(handle).bytes.data());
        *size = Size(handle);
        return 1;
    }

    static void Unmap(thandle_t, void*, toff_t) {}
    static tmsize_t Write(thandle_t, void*, tmsize_t) { return 0; }
    static int Close(thandle_t) { return 0; }
};

using TiffHandle = std::unique_ptr<TIFF, decltype(&TIFFClose)>;

/// The handlers are set for this file alone: the host may use libtiff too.
TiffHandle OpenQuietly(MemoryFile& file, std::uint64_t maxPixels, const char* mode) {
    const std::unique_ptr<TIFFOpenOptions, decltype(&TIFFOpenOptionsFree)> options(TIFFOpenOptionsAlloc(),
                                                                                   TIFFOpenOptionsFree);
    if (!options) return {nullptr, TIFFClose};
    const TIFFErrorHandlerExtR swallow = [](TIFF*, void*, const char*, const char*, va_list) { return 1; };
    TIFFOpenOptionsSetErrorHandlerExtR(options.get(), swallow, nullptr);
    TIFFOpenOptionsSetWarningHandlerExtR(options.get(), swallow, nullptr);
    TIFFOpenOptionsSetMaxSingleMemAlloc(options.get(), static_cast<tmsize_t>(maxPixels * kMaxFileBytesPerPixel));
    return {TIFFClientOpenExt("image", mode, &file, MemoryFile::Read, MemoryFile::Write, MemoryFile::Seek,
                              MemoryFile::Close, MemoryFile::Size, MemoryFile::Map, MemoryFile::Unmap, options.get()),
            TIFFClose};
}

/// libtiff multiplies the colours by a straight alpha, unless it takes them for already multiplied. Returns whether
/// they are.
bool KeepColorsAsStored(TIFF* tiff) {
    std::uint16_t count = 0;
    const std::uint16_t* kinds = nullptr;
    if (!TIFFGetField(tiff, TIFFTAG_EXTRASAMPLES, &count, &kinds) || count == 0) return false;
    if (kinds[0] != EXTRASAMPLE_UNASSALPHA) return kinds[0] == EXTRASAMPLE_ASSOCALPHA;
    std::vector<std::uint16_t> claimed(kinds, kinds + count);
    claimed[0] = EXTRASAMPLE_ASSOCALPHA;
    TIFFSetField(tiff, TIFFTAG_EXTRASAMPLES, count, claimed.data());
    return false;
}

/// Has a picture with a palette read as the greys of its indices, and returns its colours.
std::optional<TMy_Bitmap::ColorTable> TakePalette(TIFF* tiff) {
    std::uint16_t interpretation = 0;
    std::uint16_t bits = 0;
    std::array<std::uint16_t*, 3> channels{};
    TIFFGetField(tiff, TIFFTAG_PHOTOMETRIC, &interpretation);
    TIFFGetFieldDefaulted(tiff, TIFFTAG_BITSPERSAMPLE, &bits);
    if (interpretation != PHOTOMETRIC_PALETTE || bits > CHAR_BIT ||
        !TIFFGetField(tiff, TIFFTAG_COLORMAP, &channels[0], &channels[1], &channels[2])) {
        return std::nullopt;
    }
    // Entries have 16 bits, but some writers give them only 8.
    const std::size_t count = std::size_t{1} << bits;
    const bool wide = std::ranges::any_of(channels, [&](const std::uint16_t* channel) {
        return std::any_of(channel, channel + count, [](int value) { return value > UINT8_MAX; });
    });
    const int shift = wide ? CHAR_BIT : 0;
    TMy_Bitmap::ColorTable palette{};
    std::vector<std::uint16_t> greys(count);
    for (std::size_t i = 0; i < count; ++i) {
        const auto level = [&](int channel) { return static_cast<std::uint8_t>(channels[channel][i] >> shift); };
        palette[i] = {level(0), level(1), level(2)};
        greys[i] = static_cast<std::uint16_t>(i << CHAR_BIT | i);
    }
    TIFFSetField(tiff, TIFFTAG_COLORMAP, greys.data(), greys.data(), greys.data());
    return palette;
}

/// libtiff mixes up the rows of 16-bit greys in tiles that reach beyond the picture, so it gets to see no such tile.
/// Returns the length of the rows that it then gives; nothing when that is beyond `longest`.
std::optional<std::uint32_t> WidenToWholeTiles(TIFF* tiff, std::uint32_t width, std::uint64_t longest) {
    std::uint32_t tileWidth = 0;
    if (!TIFFGetField(tiff, TIFFTAG_TILEWIDTH, &tileWidth) || tileWidth == 0) return width;
    const std::uint64_t rowLength = (std::uint64_t{width} + tileWidth - 1) / tileWidth * tileWidth;
    if (rowLength > longest) return std::nullopt;
    TIFFSetField(tiff, TIFFTAG_IMAGEWIDTH, static_cast<std::uint32_t>(rowLength));
    return static_cast<std::uint32_t>(rowLength);
}

/// Whether each row of the file is a column of the picture.
bool IsTurned(int orientation) {
    return orientation >= ORIENTATION_LEFTTOP;
}

/// `raster` holds the pixels in the order of the file, in rows of `rowLength`.
void StorePixels(const std::vector<std::uint32_t>& raster, std::size_t rowLength, int orientation, TMy_Bitmap& bitmap) {
    const auto isAnyOf = [&](auto... others) { return ((orientation == others) || ...); };
    const bool fromRight =
        isAnyOf(ORIENTATION_TOPRIGHT, ORIENTATION_BOTRIGHT, ORIENTATION_RIGHTTOP, ORIENTATION_RIGHTBOT);
    const bool fromBottom =
        isAnyOf(ORIENTATION_BOTRIGHT, ORIENTATION_BOTLEFT, ORIENTATION_RIGHTBOT, ORIENTATION_LEFTBOT);
    const std::size_t width = bitmap.Width();
    const std::size_t height = bitmap.Height();
    for (std::size_t y = 0; y < height; ++y) {
        std::uint8_t* target = bitmap.ScanLine(static_cast<int>(y));
        for (std::size_t x = 0; x < width; ++x, target += kTiffBytesPerPixel) {
            const std::size_t across = fromRight ? width - 1 - x : x;
            const std::size_t down = fromBottom ? height - 1 - y : y;
            const std::uint32_t pixel =
                raster[IsTurned(orientation) ? across * rowLength + down : down * rowLength + across];
            target[0] = TIFFGetB(pixel);
            target[1] = TIFFGetG(pixel);
            target[2] = TIFFGetR(pixel);
            target[3] = TIFFGetA(pixel);
        }
    }
}

/// Takes the alpha out of colours that were multiplied by it.
void DivideByAlpha(TMy_Bitmap& bitmap) {
    for (int y = 0; y < bitmap.Height(); ++y) {
        std::uint8_t* pixel = bitmap.ScanLine(y);
        for (int x = 0; x < bitmap.Width(); ++x, pixel += kTiffBytesPerPixel) {
            const int alpha = pixel[3];
            for (int channel = 0; alpha > 0 && channel < 3; ++channel)
                pixel[channel] =
                    static_cast<std::uint8_t>(std::min((pixel[channel] * UINT8_MAX + alpha / 2) / alpha, UINT8_MAX));
        }
    }
}

}  // namespace

std::optional<TMy_Bitmap> TRwpng::ReadTiff(ByteSpan file, PaletteUse use) {
    const std::uint64_t maxPixels = BelievablePixels(file.size(), kMaxTiffPixelsPerByte);
    MemoryFile memory{file};
    // Seeing the whole file, libtiff drops the last strip when that claims to be as long as the others.
    TiffHandle tiff = OpenQuietly(memory, maxPixels, "rm");
    if (tiff && TIFFIsTiled(tiff.get())) {
        memory.position = 0;
        tiff = OpenQuietly(memory, maxPixels, "r");
    }
    if (!tiff) return std::nullopt;

    std::uint32_t width = 0;
    std::uint32_t height = 0;
    TIFFGetField(tiff.get(), TIFFTAG_IMAGEWIDTH, &width);
    TIFFGetField(tiff.get(), TIFFTAG_IMAGELENGTH, &height);
    std::uint16_t orientation = ORIENTATION_TOPLEFT;
    TIFFGetField(tiff.get(), TIFFTAG_ORIENTATION, &orientation);
    auto bitmap = IsTurned(orientation) ? MakeImage(height, width, BitmapFormat::pf32bit, maxPixels)
                                        : MakeImage(width, height, BitmapFormat::pf32bit, maxPixels);
    if (!bitmap) return std::nullopt;

    const bool multiplied = KeepColorsAsStored(tiff.get());
    const auto palette = use == PaletteUse::Indices ? TakePalette(tiff.get()) : std::nullopt;
    const std::optional<std::uint32_t> rowLength = WidenToWholeTiles(tiff.get(), width, maxPixels / height);
    if (!rowLength) return std::nullopt;
    std::vector<std::uint32_t> raster(std::size_t{*rowLength} * height);
    if (!TIFFReadRGBAImageOriented(tiff.get(), *rowLength, height, raster.data(), orientation, /*stop=*/0)) {
        return std::nullopt;
    }
    StorePixels(std::exchange(raster, {}), *rowLength, orientation, *bitmap);
    if (multiplied) DivideByAlpha(*bitmap);
    DropUniformAlpha(*bitmap);
    if (palette) return ToIndexRaster(std::move(*bitmap), *palette);
    return bitmap;
}

}  // namespace tsrn
