// Turning the colours of a picture into outlines and solids.
#pragma once

#include "core/options.h"
#include "tools/bitmaps/region_tracing.h"

namespace tsrn {

/// Builds the empty model from a `pf8bit` picture that is being read, after the dialog unless the options avoid it. One
/// pixel is `readScale` wide, and the bottom left corner lies at the origin.
void BitmapTo3d(TTsrnBase& state, const TMy_Bitmap& picture, ExpansionBudget budget);

/// Adds a layer for each colour, with the closed outlines of its regions in pixel units.
void BuildOutlineRecords(TTsrnBase& state, const ColorRaster& raster, const BitmapTo3dOptions& options,
                         ExpansionBudget budget);

/// True when it was left through OK.
bool RunBitmapTo3dDialog(TTsrnBase& state, const TMy_Bitmap& picture);

}  // namespace tsrn
