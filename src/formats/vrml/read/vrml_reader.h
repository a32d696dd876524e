#pragma once

#include "io/input_file.h"

namespace tsrn {

class TTsrnBase;

/// Reads a VRML 1.0 or 2.0 world, with the files that it inlines, into the model.
void ReadVrmlFile(TTsrnBase& state, const InputFile& file);

}  // namespace tsrn
