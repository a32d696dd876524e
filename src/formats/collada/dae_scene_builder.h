#pragma once

#include <vector>

#include "core/geometry_record.h"
#include "formats/collada/dae_document.h"
#include "formats/collada/dae_engine.h"

namespace tsrn {

/// For each instance of a geometry, its records.
using RecordsByInstance = std::vector<std::vector<tag_DXF_DATA*>>;

/// Adds every instance of the document's scene to the model, at its place and with Z up, but in the document's unit.
/// When the scene gives nothing, each geometry is added once. A scene that expands beyond what a document of its size
/// can be believed to hold fails the read before anything is built.
RecordsByInstance BuildDaeScene(TTsrnBase& state, const DaeDocument& document, DaeContainer container);

}  // namespace tsrn
