// The UV settings file (.tuv): each layer's UV transform, kind and planar flags, under the layer's name.
#pragma once

#include "core/layer.h"
#include "io/bytes.h"

namespace tsrn {

class OutputFile;

/// Gives the layers that the file names their settings, as far as it is intact. A file of another kind changes nothing.
void ReadUvSettings(ByteSpan file, LayerList& layers);

void WriteUvSettings(OutputFile& out, const LayerList& layers);

}  // namespace tsrn
