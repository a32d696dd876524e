#pragma once

#include "formats/lightwave/chunk_fields.h"

namespace tsrn {
class TTsrnBase;
}

namespace tsrn::lightwave {

/// Reads an LWO2 or LXO file. Each of its layers becomes one layer of the model for every surface that it uses.
void ParseChunks(TTsrnBase& state, const InputFile& file, FileKind kind);

}  // namespace tsrn::lightwave
