#pragma once

#include <functional>

#include "core/geometry.h"
#include "core/writer_limits.h"

namespace tsrn {

class TTsrnBase;

/// What a writer asks of the meshes that it is about to write.
struct MeshLimitCheck {
    WriterLimit limit;
    /// Asks the user in the words of the DXF polyface writer.
    bool dxfPolyface = false;
    /// For a format whose vertices are not the mesh's own but those of a weld: how many the mesh would get.
    std::function<int(const Geometry&)> writtenVertexCount{};
};

/// Halves each mesh of the output layers until it is within the limit, the user or option 115 consenting. The new
/// halves stay in the model, on layers of their own. False, with the error counter raised, when a mesh is still too
/// large.
bool CheckWriterLimits(TTsrnBase& state, const MeshLimitCheck& check);

}  // namespace tsrn
