#pragma once

#include <cstdint>

namespace tsrn {

/// A pixel position, x to the right and y down.
struct PixelPoint {
    int x = 0;
    int y = 0;
    bool operator==(const PixelPoint&) const = default;
};

struct PixelSize {
    int width = 0;
    int height = 0;
    bool operator==(const PixelSize&) const = default;
};

/// The right and bottom edges lie outside the rectangle.
struct PixelRect {
    int left = 0;
    int top = 0;
    int right = 0;
    int bottom = 0;

    int width() const { return right - left; }
    int height() const { return bottom - top; }
    bool Contains(PixelPoint point) const {
        return point.x >= left && point.x < right && point.y >= top && point.y < bottom;
    }
    bool operator==(const PixelRect&) const = default;
};

struct PixelColor {
    std::uint8_t red = 0;
    std::uint8_t green = 0;
    std::uint8_t blue = 0;

    /// From and to 0x00BBGGRR, the form in which the interface passes a colour as one number.
    static constexpr PixelColor FromPacked(std::uint32_t packed) {
        return {static_cast<std::uint8_t>(packed), static_cast<std::uint8_t>(packed >> 8),
                static_cast<std::uint8_t>(packed >> 16)};
    }
    constexpr std::uint32_t Packed() const { return static_cast<std::uint32_t>(red | green << 8 | blue << 16); }
    bool operator==(const PixelColor&) const = default;
};

}  // namespace tsrn
