#pragma once

#include "formats/lightwave/write_plan.h"

namespace tsrn {
class TTsrnBase;
}

namespace tsrn::lightwave {

/// The end of an LWO2 file: a clip for each texture, and a surface for each layer under the name of its polygon tag.
void WriteClipsAndSurfaces(const TTsrnBase& state, OutputFile& out, const WritePlan& plan);

}  // namespace tsrn::lightwave
