#pragma once

#include "formats/xyz/xyz_values.h"

namespace tsrn {

/// Reads the points of a grid of the options' size, or of its clip, into a mesh of quads on the default layer. It looks
/// up, in whichever order the points are listed.
void ReadXyzGrid(TTsrnBase& state, XyzValues& values, const XyzImportOptions& xyz);

}  // namespace tsrn
