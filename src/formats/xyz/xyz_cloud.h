#pragma once

#include "formats/xyz/xyz_values.h"

namespace tsrn {

/// Reads points, with the extra values that the options name, into a cloud on the default layer or one for each ID.
void ReadXyzNoMesh(TTsrnBase& state, XyzValues& values, const XyzImportOptions& xyz);

}  // namespace tsrn
