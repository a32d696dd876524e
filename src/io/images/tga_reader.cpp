/*
 * Decodes a TGA into 32-bit pixels and then reduces them to what their alpha or palette calls for.
 * One reader moves through header, identification, colour map and pixels, so these must be
 * consumed in that order. PixelStream turns plain and run-length data alike into a sequence of
 * colours, which StorePixels places by the descriptor's flags. When indices are wanted, the map is
 * swapped for greys first, so the same path delivers each pixel's index, and the palette is
 * restored at the end.
 */
#include "io/images/tga_reader.h"

#include <climits>

#include "core/state.h"
#include "io/byte_reader.h"
#include "io/images/index_raster.h"

namespace tsrn {
namespace {

enum ImageType { kColorMapped = 1, kTrueColor = 2, kGrey = 3 };
// Added to a base type: 10 is run-length true colour, 8 + 2.
constexpr int kRunLengthFlag = 8;

constexpr int kRightToLeftFlag = 0x10;
constexpr int kTopDownFlag = 0x20;

constexpr int kRunPacketFlag = 0x80;
constexpr int kMaxTgaPixelsPerByte = 64;  // A packet of two bytes holds 128.

using Bgra = std::array<std::uint8_t, 4>;
using ColorMap = std::array<Bgra, 256>;

struct TgaHeader {
    int idLength;
    bool hasColorMap;
    int type;
    int firstEntry;
    int entryCount;
    int entryBits;
    std::array<std::uint16_t, 2> origin;
    int width;
    int height;
    int pixelBits;
    int descriptor;

    int BaseType() const { return type & ~kRunLengthFlag; }
};

TgaHeader ReadTgaHeader(ByteReader& in) {
    // Braced initialisers run from left to right, so their order must remain that of the 18 bytes
    // in the file.
    return {.idLength = in.U8(),
            .hasColorMap = in.U8() != 0,
            .type = in.U8(),
            .firstEntry = in.U16(),
            .entryCount = in.U16(),
            .entryBits = in.U8(),
            .origin = in.Read<std::uint16_t, 2>(),
            .width = in.U16(),
            .height = in.U16(),
            .pixelBits = in.U8(),
            .descriptor = in.U8()};
}

bool IsColorDepth(int bits) {
    return bits == 16 || bits == 24 || bits == 32;
}

bool IsSupported(const TgaHeader& header) {
    // One-byte pixels pass for every base type; outside colour-mapped pictures they are read as
    // greys.
    if (header.pixelBits != CHAR_BIT && !IsColorDepth(header.pixelBits)) return false;
    if (header.BaseType() == kColorMapped) {
        return header.hasColorMap && header.entryCount > 0 && IsColorDepth(header.entryBits);
    }
    return header.BaseType() == kTrueColor || header.BaseType() == kGrey;
}

/// Two bytes hold five bits each of blue, green and red; three and four hold a byte of each, and alpha.
Bgra DecodeColor(ByteSpan value) {
    if (value.size() == sizeof(Bgra)) return {value[0], value[1], value[2], value[3]};
    if (value.size() > sizeof(std::uint16_t)) return {value[0], value[1], value[2], 0};
    constexpr int kChannelBits = 5;
    constexpr int kFullChannel = (1 << kChannelBits) - 1;
    const int packed = DecodeNumber<std::uint16_t>(value.data(), ByteOrder::little);
    const auto channel = [&](int place) {
        const int value = packed >> (place * kChannelBits) & kFullChannel;
        // Scales 0..31 to 0..255, rounding down: 31 gives 255 and 16 gives 131. The value's top
        // bit is not used.
        return static_cast<std::uint8_t>(value * UINT8_MAX / kFullChannel);
    };
    return {channel(0), channel(1), channel(2), 0};
}

/// What each one-byte pixel stands for: its entry in the colour map, or a grey. Leaves `in` at the pixels.
ColorMap ReadColorMap(ByteReader& in, const TgaHeader& header) {
    // Rounded up to whole bytes, so 15 bits take 2. True-colour and grey pictures may carry a map
    // too, which must be passed over at its exact length.
    const int entrySize = (header.entryBits + CHAR_BIT - 1) / CHAR_BIT;
    const ByteSpan entries = in.Bytes(header.hasColorMap ? entrySize * header.entryCount : 0);
    ColorMap map{};
    for (int index = 0; index < std::ssize(map); ++index) {
        // The file's first entry belongs to index `firstEntry`: when that is 16, index 20 takes
        // entry 4. Indices that the map does not cover stay black.
        const int entry = index - header.firstEntry;
        if (header.BaseType() != kColorMapped) {
            const auto grey = static_cast<std::uint8_t>(index);
            map[index] = {grey, grey, grey, 0};
        } else if (entry >= 0 && entry * entrySize < std::ssize(entries)) {
            map[index] = DecodeColor(entries.subspan(entry * entrySize, entrySize));
        }
    }
    return map;
}

/// Has every index stand for its own grey, and returns the colours.
TMy_Bitmap::ColorTable TakePalette(ColorMap& map) {
    TMy_Bitmap::ColorTable palette;
    std::ranges::transform(map, palette.begin(),
                           [](const Bgra& color) { return PixelColor{color[2], color[1], color[0]}; });
    // The byte counter wraps to 0 only after the last of the 256 entries, when the loop is over.
    for (std::uint8_t index = 0; Bgra & color : map) {
        color = {index, index, index, 0};
        ++index;
    }
    return palette;
}

/// Gives the pixels in the order of the file, until it ends. Packets may run on from one row into the next.
class PixelStream {
public:
    PixelStream(ByteReader& in, const TgaHeader& header, const ColorMap& map)
        : in_(in),
          map_(map),
          valueSize_(header.pixelBits / CHAR_BIT),
          grey_(header.BaseType() == kGrey),
          packed_(header.type & kRunLengthFlag) {}

    const Bgra* Next() {
        // A control byte's low seven bits hold the packet's length less one, and the call that
        // reads it also gives the first pixel. After 0x82, `leftInPacket_` is 2: two more calls
        // repeat the colour and bring it to 0, and the next reads a new control byte.
        if (packed_ && leftInPacket_-- == 0) {
            const int control = in_.U8();
            leftInPacket_ = control & ~kRunPacketFlag;
            repeating_ = control & kRunPacketFlag;
        } else if (repeating_) {
            return &color_;
        }
        const ByteSpan value = in_.Bytes(valueSize_);
        // Ends the picture early; StorePixels then leaves the remaining pixels as MakeImage made
        // them.
        if (value.empty()) return nullptr;
        color_ = valueSize_ == 1 ? map_[value[0]] : DecodePixel(value);
        return &color_;
    }

private:
    /// Two bytes of a grey picture are the grey and its alpha.
    Bgra DecodePixel(ByteSpan value) const {
        const bool isGreyAlpha = grey_ && value.size() == 2;
        return isGreyAlpha ? Bgra{value[0], value[0], value[0], value[1]} : DecodeColor(value);
    }

    // Reader and map are borrowed: both must outlive the stream, and each read advances the
    // caller's reader.
    ByteReader& in_;
    const ColorMap& map_;
    int valueSize_;
    bool grey_;
    bool packed_;
    int leftInPacket_ = 0;
    bool repeating_ = false;
    Bgra color_{};
};

void StorePixels(PixelStream pixels, const TgaHeader& header, TMy_Bitmap& bitmap) {
    for (int fileRow = 0; fileRow < header.height; ++fileRow) {
        std::uint8_t* row = bitmap.ScanLine(header.descriptor & kTopDownFlag ? fileRow : header.height - 1 - fileRow);
        for (int fileColumn = 0; fileColumn < header.width; ++fileColumn) {
            const Bgra* color = pixels.Next();
            if (!color) return;
            const int x = header.descriptor & kRightToLeftFlag ? header.width - 1 - fileColumn : fileColumn;
            std::memcpy(row + x * sizeof(Bgra), color->data(), sizeof(Bgra));
        }
    }
}

}  // namespace

std::optional<TMy_Bitmap> ReadTga(ByteSpan file, PaletteUse use) {
    ByteReader in(file, ByteOrder::little);
    const TgaHeader header = ReadTgaHeader(in);
    if (!IsSupported(header)) return std::nullopt;
    in.Skip(header.idLength);
    ColorMap map = ReadColorMap(in, header);
    // Header, identification and map must be whole. The test stands before the pixels because
    // those may be cut short.
    if (in.overran()) return std::nullopt;
    const bool hasIndices = header.BaseType() == kColorMapped && header.pixelBits == CHAR_BIT;
    // Has to precede the reading of pixels, which look up their colours in the changed map.
    const auto palette = hasIndices && use == PaletteUse::Indices ? std::optional(TakePalette(map)) : std::nullopt;

    auto bitmap = MakeImage(header.width, header.height, BitmapFormat::pf32bit,
                            BelievablePixels(file.size(), kMaxTgaPixelsPerByte));
    if (!bitmap) return std::nullopt;
    StorePixels({in, header, map}, header, *bitmap);
    // Colours stored without alpha were given 0, so such a picture is uniform here.
    DropUniformAlpha(*bitmap);
    if (palette) return ToIndexRaster(std::move(*bitmap), *palette);
    return bitmap;
}

std::optional<TMy_Bitmap> TRwtga::Read(ByteSpan file, PaletteUse palette) const {
    state().ShowStatusText("Reading TGA File", StatusMode::OncePerSecond);
    return ReadTga(file, palette);
}

}  // namespace tsrn
