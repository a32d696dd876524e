#pragma once

#include <cstdint>

#include "core/projection.h"
#include "platform/bitmap.h"

namespace tsrn {

/// Draws lines and marks in palette indices, without regard to depth. Lines never touch the outermost pixels.
class WireCanvas {
public:
    /// The bitmap is 8 bits deep and of the viewport's size.
    WireCanvas(TMy_Bitmap& bitmap, const Projection& projection)
        : pixels_(bitmap.pixels().data()), stride_(bitmap.Stride()), projection_(projection) {}

    const Projection& projection() const { return projection_; }
    const Viewport& viewport() const { return projection_.viewport; }

    /// A pixel known to lie in the viewport.
    std::uint8_t& Pixel(int x, int y) const { return pixels_[y * stride_ + x]; }
    /// Any pixel; one outside the viewport is passed over.
    void PutPixel(int x, int y, std::uint8_t pen) const;

    /// Both ends included.
    void DrawLine(PixelPoint from, PixelPoint to, std::uint8_t pen) const;
    /// The part of a segment that lies before the eye.
    void DrawProjectedSegment(const tag_PROJECTED_POINT& a, const tag_PROJECTED_POINT& b, std::uint8_t pen) const;
    void DrawSegment(const Vec3& a, const Vec3& b, std::uint8_t pen) const;

    /// One pixel, for a point before the eye.
    void PlotPoint(const tag_PROJECTED_POINT& point, std::uint8_t pen) const;
    /// Three by three pixels, for a point before the eye and in the viewport.
    void PutMarker(const Vec3& position, std::uint8_t pen) const;

private:
    PixelPoint CutAtEye(const tag_PROJECTED_POINT& seen, const tag_PROJECTED_POINT& behind) const;

    std::uint8_t* pixels_;
    std::size_t stride_;
    Projection projection_;
};

}  // namespace tsrn
