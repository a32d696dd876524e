/*
 * Reduces a picture to 8-bit indices by grey level, and puts a known palette back when the greys
 * stood for indices.
 */
#include "io/images/index_raster.h"

#include "core/numbers.h"
#include "io/images/image_decoding.h"
#include "processing/material_setters.h"

namespace tsrn {

TMy_Bitmap ToIndexRaster(TMy_Bitmap picture) {
    if (picture.PixelFormat() == BitmapFormat::pf8bit) return picture;
    TMy_Bitmap raster(picture.Width(), picture.Height(), BitmapFormat::pf8bit);
    // Levels that no pixel has keep their grey from this ramp.
    raster.colorTable() = GreyRamp();
    for (int y = picture.Height() - 1; y >= 0; --y) {
        std::uint8_t* indices = raster.ScanLine(y);
        for (int x = 0; x < picture.Width(); ++x) {
            const PixelColor color = picture.GetPixel(x, y);
            indices[x] =
                UnitToByte(ColorToGray({ByteToUnit(color.red), ByteToUnit(color.green), ByteToUnit(color.blue)}));
            raster.colorTable()[indices[x]] = color;
        }
    }
    return raster;
}

TMy_Bitmap ToIndexRaster(TMy_Bitmap greys, const TMy_Bitmap::ColorTable& palette) {
    TMy_Bitmap raster = ToIndexRaster(std::move(greys));
    // These entries fit only while a grey of level 7 comes out as index 7.
    raster.colorTable() = palette;
    return raster;
}

}  // namespace tsrn
