/*
 * Copies the colour bands into the bitmap's colour table, then writes each pixel as a band index
 * or as colour bytes, depending on the pixel size.
 */
#include "terrain/dem_clip.h"

#include <algorithm>

namespace tsrn {

void PaintDemClip(const tag_LANDSCAPE& landscape, const DemColorMap& colors, PixelPoint origin, TMy_Bitmap& bitmap) {
    std::ranges::transform(colors, bitmap.colorTable().begin(), [](Rgb8 c) { return PixelColor{c.r, c.g, c.b}; });
    const int pixelSize = bitmap.BytesPerPixel();
    for (int y = 0; y < bitmap.Height(); ++y) {
        const bool rowInGrid = y < landscape.rows - origin.y;
        for (int x = 0; x < bitmap.Width(); ++x) {
            // Landscape rows count from the south and bitmap rows from the north: with 100 rows
            // and origin.y 10, y 0 reads row 89.
            const std::uint8_t index = rowInGrid && x < landscape.columns - origin.x
                                           ? landscape.ColorIndex(origin.x + x, landscape.rows - 1 - origin.y - y)
                                           : kDemBackground;
            const std::uint8_t bgra[] = {colors[index].b, colors[index].g, colors[index].r, 0};
            std::copy_n(pixelSize == 1 ? &index : bgra, pixelSize, bitmap.ScanLine(y) + x * pixelSize);
        }
    }
}

}  // namespace tsrn
