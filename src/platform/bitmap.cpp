/*
 * Stores a picture in one of three pixel formats and converts between them while copying. Reading
 * turns a pixel into blue, green, red and alpha, `Encode` turns that into what the bitmap's own
 * format holds, and `Store` writes it with clipping. Copying, drawing and format changes all run
 * through `CopyRect`, except that a change to `pf8bit` must first build a colour table. The table
 * belongs to the bitmap, so an index has a meaning only together with it.
 */
#include "platform/bitmap.h"

#include <algorithm>
#include <climits>
#include <cstring>
#include <unordered_map>

namespace tsrn {
namespace {

/// The even spread of colours has 8 reds, 8 greens and 4 blues: an index is the bits RRRGGGBB.
PixelColor SpreadColor(int index) {
    // Multiplying before dividing stretches the levels over the full range: red level 7 gives 255
    // and level 3 gives 109.
    return {static_cast<std::uint8_t>((index >> 5) * 255 / 7), static_cast<std::uint8_t>((index >> 2 & 7) * 255 / 7),
            static_cast<std::uint8_t>((index & 3) * 255 / 3)};
}

std::uint8_t SpreadIndex(PixelColor color) {
    // Adding 127 rounds to the nearest level, so the spread's own colours find their way back: 109
    // gives (763 + 127) / 255 = 3.
    const auto level = [](int value, int top) { return (value * top + 127) / 255; };
    return static_cast<std::uint8_t>(level(color.red, 7) << 5 | level(color.green, 7) << 2 | level(color.blue, 3));
}

/// Where `position` of a run of `length` pixels falls in a run of `otherLength`.
int Rescale(std::int64_t position, std::int64_t length, std::int64_t otherLength) {
    // The 64-bit parameters keep the product from overflowing. Going from 4 pixels to 2, positions
    // 0 to 3 fall on 0, 0, 1, 1. `length` must not be 0; the loops in `CopyRect` do not run for an
    // empty target.
    return static_cast<int>(position * otherLength / length);
}

}  // namespace

void TMy_Bitmap::SetSize(int width, int height, BitmapFormat format) {
    // `sized` holds no pixels; it only lets `Stride` work out the row length for the new width and
    // format.
    TMy_Bitmap sized;
    sized.width_ = std::clamp(width, 0, kMaxSide);
    sized.format_ = format;
    const int rows = std::clamp(height, 0, kMaxSide);
    // Allocating first leaves the bitmap whole when memory runs out.
    pixels_ = std::vector<std::uint8_t>(sized.Stride() * rows);
    width_ = sized.width_;
    height_ = rows;
    format_ = format;
}

void TMy_Bitmap::SetPixelFormat(BitmapFormat format) {
    if (format == format_) return;
    // For `pf8bit`, drawing into a new bitmap would match against a table that has not been filled
    // yet, so `ToIndexed` makes table and indices together.
    TMy_Bitmap converted = format == BitmapFormat::pf8bit ? ToIndexed() : TMy_Bitmap(width_, height_, format);
    if (format != BitmapFormat::pf8bit) converted.Draw(0, 0, *this);
    format_ = format;
    pixels_ = std::move(converted.pixels_);
    colorTable_ = converted.colorTable_;
}

// Numbers colours in the order they first appear, and starts over with the even spread when there
// are more than 256. The first pass checks the count once a row, so a row may run past the limit;
// its 257th colour is cut to index 0, but the second pass then rewrites all the pixels.
TMy_Bitmap TMy_Bitmap::ToIndexed() const {
    TMy_Bitmap indexed(width_, height_, BitmapFormat::pf8bit);
    ColorTable& table = indexed.colorTable_;
    std::unordered_map<std::uint32_t, std::size_t> indexOf;
    for (int y = 0; y < height_ && indexOf.size() <= table.size(); ++y) {
        for (int x = 0; x < width_; ++x) {
            // `try_emplace` keeps the number of a known colour and gives a new one the next free
            // number.
            const auto entry = indexOf.try_emplace(GetPixel(x, y).Packed(), indexOf.size()).first;
            indexed.ScanLine(y)[x] = static_cast<std::uint8_t>(entry->second);
        }
    }
    if (indexOf.size() <= table.size()) {
        for (const auto& [packed, index] : indexOf) table[index] = PixelColor::FromPacked(packed);
        return indexed;
    }
    for (std::size_t index = 0; index < table.size(); ++index) table[index] = SpreadColor(static_cast<int>(index));
    for (int y = 0; y < height_; ++y) {
        for (int x = 0; x < width_; ++x) indexed.ScanLine(y)[x] = SpreadIndex(GetPixel(x, y));
    }
    return indexed;
}

TMy_Bitmap::RawPixel TMy_Bitmap::ReadBgra(int x, int y) const {
    // Source areas may reach outside the bitmap, so reading there must give a value rather than
    // touch memory.
    if (!Bounds().Contains({x, y})) return {0, 0, 0, kOpaque};
    const std::uint8_t* pixel = ScanLine(y) + x * BytesPerPixel();
    if (format_ == BitmapFormat::pf8bit) {
        const PixelColor color = colorTable_[*pixel];
        return {color.blue, color.green, color.red, kOpaque};
    }
    return {pixel[0], pixel[1], pixel[2], format_ == BitmapFormat::pf32bit ? pixel[3] : kOpaque};
}

TMy_Bitmap::RawPixel TMy_Bitmap::AverageBgra(PixelRect area) const {
    // When a picture is enlarged, neighbouring target pixels can start at the same source pixel,
    // which makes the area empty. Widening it to one pixel also keeps `count` above 0.
    area.right = std::max(area.right, area.left + 1);
    area.bottom = std::max(area.bottom, area.top + 1);
    std::array<std::uint64_t, 4> sum{};
    for (int y = area.top; y < area.bottom; ++y) {
        for (int x = area.left; x < area.right; ++x)
            std::ranges::transform(sum, ReadBgra(x, y), sum.begin(), std::plus());
    }
    const std::uint64_t count = std::uint64_t{1} * area.width() * area.height();
    RawPixel average;
    // Half the count is added to round to nearest: a sum of 3 over 2 pixels gives 2, not 1.
    std::ranges::transform(sum, average.begin(), [&](auto total) { return std::uint8_t((total + count / 2) / count); });
    return average;
}

TMy_Bitmap::RawPixel TMy_Bitmap::Encode(RawPixel bgra) const {
    if (format_ != BitmapFormat::pf8bit) return bgra;
    // Compares squared distances over the whole table; of equally near entries the first is taken.
    // Alpha plays no part, and the index goes into the first byte, where `Store` looks for it.
    const auto nearest = std::ranges::min_element(colorTable_, {}, [&](PixelColor entry) {
        const int blue = entry.blue - bgra[0], green = entry.green - bgra[1], red = entry.red - bgra[2];
        return blue * blue + green * green + red * red;
    });
    return {static_cast<std::uint8_t>(nearest - colorTable_.begin())};
}

void TMy_Bitmap::Store(int x, int y, RawPixel pixel) {
    if (!Bounds().Contains({x, y})) return;
    std::uint8_t* target = ScanLine(y) + x * BytesPerPixel();
    switch (format_) {
        case BitmapFormat::pf8bit: *target = pixel[0]; break;
        case BitmapFormat::pf24bit: std::memcpy(target, pixel.data(), 3); break;
        case BitmapFormat::pf32bit: std::memcpy(target, pixel.data(), 4); break;
    }
}

PixelColor TMy_Bitmap::GetPixel(int x, int y) const {
    const RawPixel bgra = ReadBgra(x, y);
    return {bgra[2], bgra[1], bgra[0]};
}

void TMy_Bitmap::SetPixel(int x, int y, PixelColor color) {
    Store(x, y, Encode(color));
}

void TMy_Bitmap::SetBitmapAlpha(std::uint8_t alpha) {
    if (format_ != BitmapFormat::pf32bit) return;
    // Rows of four-byte pixels need no padding, so steps of 4 stay on the alpha bytes from one row
    // to the next.
    for (std::size_t i = 3; i < pixels_.size(); i += 4) pixels_[i] = alpha;
}

void TMy_Bitmap::CopyRect(PixelRect target, const TMy_Bitmap& source, PixelRect from, Stretch stretch) {
    if (source.IsEmpty() || from.width() <= 0 || from.height() <= 0) return;
    // Copying within one bitmap could read pixels that were already overwritten, so the source is
    // duplicated first.
    if (&source == this) return CopyRect(target, TMy_Bitmap(source), from, stretch);
    // With equal tables the index itself is copied. Going through the colour would be slower and
    // could land on another entry of the same colour.
    const bool keepIndices = format_ == BitmapFormat::pf8bit && source.format_ == format_ &&
                             source.colorTable_ == colorTable_ && stretch == Stretch::Nearest;
    const auto sourceX = [&](int x) { return from.left + Rescale(x - target.left, target.width(), from.width()); };
    const auto sourceY = [&](int y) { return from.top + Rescale(y - target.top, target.height(), from.height()); };
    // Only the loop is clipped; the mapping still uses the whole target. An unscaled copy whose
    // target starts at -2 thus begins with the third source column.
    for (int y = std::max(target.top, 0); y < std::min(target.bottom, height_); ++y) {
        const int top = sourceY(y);
        for (int x = std::max(target.left, 0); x < std::min(target.right, width_); ++x) {
            const int left = sourceX(x);
            if (stretch == Stretch::Smooth) {
                // The start of the next target pixel serves as the end of this area, so the areas
                // join without gaps: from 4 to 2 pixels they are 0 to 2 and 2 to 4.
                Store(x, y, Encode(source.AverageBgra({left, top, sourceX(x + 1), sourceY(y + 1)})));
            } else if (keepIndices && source.Bounds().Contains({left, top})) {
                ScanLine(y)[x] = source.ScanLine(top)[left];
            } else {
                Store(x, y, Encode(source.ReadBgra(left, top)));
            }
        }
    }
}

void TMy_Bitmap::Draw(int x, int y, const TMy_Bitmap& source) {
    CopyRect({x, y, x + source.width_, y + source.height_}, source, source.Bounds());
}

void TMy_Bitmap::StretchDraw(PixelRect target, const TMy_Bitmap& source, Stretch stretch) {
    CopyRect(target, source, source.Bounds(), stretch);
}

}  // namespace tsrn
