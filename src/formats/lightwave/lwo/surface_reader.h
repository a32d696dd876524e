#pragma once

#include "formats/lightwave/surface.h"
#include "io/byte_reader.h"

namespace tsrn::lightwave {

/// The data of a "SURF" chunk of an LWO2 file. Envelopes are passed over.
tag_LW_SURFACE ReadSurface(ByteReader in);

}  // namespace tsrn::lightwave
