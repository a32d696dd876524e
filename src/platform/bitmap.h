#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "platform/screen_types.h"

namespace tsrn {

/// The value is the number of bytes in a pixel.
enum class BitmapFormat {
    pf8bit = 1,   ///< an index into the colour table
    pf24bit = 3,  ///< blue, green, red
    pf32bit = 4,  ///< blue, green, red, alpha
};

/// A picture as plain bytes, row 0 at the top, each row padded to a multiple of four bytes. Needs no display.
/// Drawing is clipped to the bitmap; on a `pf8bit` bitmap a colour stands for the nearest entry of the colour table.
class TMy_Bitmap {
public:
    static constexpr int kMaxSide = 23170;
    static constexpr std::uint8_t kOpaque = 255;
    using ColorTable = std::array<PixelColor, 256>;

    enum class Stretch { Nearest, Smooth };
    enum class Flood { Surface, Border };

    TMy_Bitmap() = default;
    TMy_Bitmap(int width, int height, BitmapFormat format = BitmapFormat::pf24bit) { SetSize(width, height, format); }

    /// Makes the bitmap this size, each side held to 0..kMaxSide, with every byte 0. The colour table stays.
    void SetSize(int width, int height, BitmapFormat format);
    /// Converts the pixels. New alpha bytes are opaque; `pf8bit` gets the picture's own colours when there are at most
    /// 256, otherwise an even spread of colours.
    void SetPixelFormat(BitmapFormat format);

    int Width() const { return width_; }
    int Height() const { return height_; }
    PixelRect Bounds() const { return {0, 0, width_, height_}; }
    BitmapFormat PixelFormat() const { return format_; }
    int BytesPerPixel() const { return static_cast<int>(format_); }
    /// Bytes from one row to the next.
    std::size_t Stride() const { return (static_cast<std::size_t>(width_) * BytesPerPixel() + 3) / 4 * 4; }
    bool IsEmpty() const { return pixels_.empty(); }

    /// The first byte of a row in 0..Height() - 1.
    std::uint8_t* ScanLine(int row) { return pixels_.data() + row * Stride(); }
    const std::uint8_t* ScanLine(int row) const { return pixels_.data() + row * Stride(); }
    /// Every row, padding included.
    std::span<std::uint8_t> pixels() { return pixels_; }
    std::span<const std::uint8_t> pixels() const { return pixels_; }
    ColorTable& colorTable() { return colorTable_; }
    const ColorTable& colorTable() const { return colorTable_; }

    /// Black outside the bitmap.
    PixelColor GetPixel(int x, int y) const;
    void SetPixel(int x, int y, PixelColor color);
    /// Sets the alpha of every pixel of a `pf32bit` bitmap; leaves other formats alone.
    void SetBitmapAlpha(std::uint8_t alpha);

    /// Copies part of another bitmap, converting its format and stretching it when the sizes differ.
    void CopyRect(PixelRect target, const TMy_Bitmap& source, PixelRect from, Stretch stretch = Stretch::Nearest);
    void Draw(int x, int y, const TMy_Bitmap& source);
    void StretchDraw(PixelRect target, const TMy_Bitmap& source, Stretch stretch = Stretch::Nearest);

    void SetPenColor(PixelColor color) { pen_ = color; }
    void SetBrushColor(PixelColor color) { brush_ = color; }
    void MoveTo(int x, int y) { penPosition_ = {x, y}; }
    /// Draws with the pen up to, but not on, the point, and moves there.
    void LineTo(int x, int y);
    void Polyline(std::span<const PixelPoint> points);
    /// Fills with the brush.
    void FillRect(PixelRect area);
    /// Outlined with the pen, filled with the brush.
    void Rectangle(PixelRect area);
    void Ellipse(PixelRect area);
    /// Fills with the brush from a point: the area that has `color`, or the area that `color` encloses.
    void FloodFill(int x, int y, PixelColor color, Flood style);

private:
    /// Blue, green, red, alpha; or an index in the first byte.
    using RawPixel = std::array<std::uint8_t, 4>;

    RawPixel ReadBgra(int x, int y) const;
    RawPixel AverageBgra(PixelRect area) const;
    RawPixel Encode(RawPixel bgra) const;
    RawPixel Encode(PixelColor color) const { return Encode(RawPixel{color.blue, color.green, color.red, kOpaque}); }
    void Store(int x, int y, RawPixel pixel);
    void FillRow(int y, int left, int right, RawPixel pixel);
    TMy_Bitmap ToIndexed() const;

    int width_ = 0;
    int height_ = 0;
    BitmapFormat format_ = BitmapFormat::pf24bit;
    std::vector<std::uint8_t> pixels_;
    ColorTable colorTable_{};
    PixelColor pen_;
    PixelColor brush_{255, 255, 255};
    PixelPoint penPosition_;
};

}  // namespace tsrn
