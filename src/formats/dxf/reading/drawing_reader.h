#pragma once

#include "io/input_file.h"

namespace tsrn {
class TTsrnBase;
}

namespace tsrn::dxf {

/// Reads the sections in the file's order, then finishes the model. A drawing without ENTITIES fails.
void ReadDrawing(TTsrnBase& state, const InputFile& file);

}  // namespace tsrn::dxf
