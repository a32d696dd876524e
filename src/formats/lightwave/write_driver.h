#pragma once

#include <string>

#include "formats/lightwave/chunk_fields.h"

namespace tsrn {
class TTsrnBase;
}

namespace tsrn::lightwave {

/// Prepares the model for a LightWave or MODO file, writes that, and leaves the model as it was.
void WriteLightWaveFile(TTsrnBase& state, const std::string& path, FileKind kind);

}  // namespace tsrn::lightwave
