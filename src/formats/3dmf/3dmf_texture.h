#pragma once

#include "core/material.h"
#include "core/state_facet.h"
#include "formats/3dmf/3dmf_output.h"

namespace tsrn::metafile {

/// Writes a texture with its pixels, or with a placeholder when the picture cannot be loaded. `number` makes its label.
void WriteTextureShader(TTsrnBase& state, ObjectOutput& out, const ImageFile& texture, int number);

}  // namespace tsrn::metafile
