#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "core/material.h"
#include "formats/collada/dae_engine.h"

namespace tsrn {

class OutputFile;

struct DaeTarget {
    /// A document for an archive has Z up, and the shading that globe viewers understand.
    DaeContainer container = DaeContainer::File;
    /// Names the geometry when all layers are written as one.
    std::string_view modelName;
    /// How the document refers to a texture. It is called for each layer that is written with one.
    std::function<std::string(const ImageFile&)> textureReference;
};

/// Whether the model has anything that a document can hold.
bool HasDaeContent(TTsrnBase& state);

/// Writes the model, or its landscape, as COLLADA 1.4.1.
void WriteDaeDocument(TTsrnBase& state, OutputFile& out, const DaeTarget& target);

}  // namespace tsrn
