#pragma once

#include "core/state_facet.h"
#include "formats/3dmf/3dmf_output.h"

namespace tsrn::metafile {

// Declares the function that writes the state's model to an ObjectOutput.
void WriteModel(TTsrnBase& state, ObjectOutput& out);

}  // namespace tsrn::metafile
