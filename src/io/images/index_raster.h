#pragma once

#include "platform/bitmap.h"

namespace tsrn {

/// The picture as the 8-bit raster that outlines and heights are taken from. A picture with a palette keeps its
/// indices. In any other a pixel's index is its brightness, and an entry of the palette is the colour of the last
/// pixel with that index, counting from the bottom left.
TMy_Bitmap ToIndexRaster(TMy_Bitmap picture);

/// The same for a picture whose pixels were read as the greys of their indices, with the palette that they belong to.
TMy_Bitmap ToIndexRaster(TMy_Bitmap greys, const TMy_Bitmap::ColorTable& palette);

}  // namespace tsrn
