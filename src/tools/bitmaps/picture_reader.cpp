/*
 * Decodes an image, converts it to palette indices and passes it on to become either terrain or
 * outlines.
 */
#include "tools/bitmaps/picture_reader.h"

#include "core/state.h"
#include "io/images/index_raster.h"
#include "io/input_file.h"
#include "tools/bitmaps/bitmap_to_3d.h"
#include "tools/bitmaps/contour_map_to_dem.h"

namespace tsrn {

void ReadImageFile(TTsrnBase& state, const InputFile& file) {
    std::optional<TMy_Bitmap> picture = DecodeModelPicture(state, file);
    if (!picture) return state.RaiseError();
    // The decoded picture is given up here, so the code below uses `raster` alone.
    const TMy_Bitmap raster = ToIndexRaster(std::move(*picture));
    if (state.imageAsTerrain) {
        ContourMapToDem(state, raster);
    } else {
        BitmapTo3d(state, raster, ExpansionBudget(file.size()));
    }
}

}  // namespace tsrn
