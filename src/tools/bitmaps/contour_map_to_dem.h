// Turning a picture of contour bands into a landscape.
#pragma once

namespace tsrn {

class TMy_Bitmap;
class TTsrnBase;

/// Makes the model's landscape from a `pf8bit` picture that is being read, after the dialog unless the options avoid
/// it. Each pixel is a cell, whose height follows from its palette index. A bad heights file is reported whether or not
/// `quiet` is set, and raises the error counter.
void ContourMapToDem(TTsrnBase& state, const TMy_Bitmap& picture);

/// True when it was left through OK.
bool RunDemMultDialog(TTsrnBase& state, const TMy_Bitmap& picture);

}  // namespace tsrn
