#pragma once

#include "core/state_facet.h"

namespace tsrn {

/// Orients the model's faces, all at once or under the mouse.
class ModelNormals : public StateFacet<ModelNormals> {
public:
    /// `AlignSurfaceNormals` for every mesh of every output layer.
    void AlignAllSurfaceNormals();

    /// A click in the software view. The align tool turns the face there over, alone or with its patch.
    void AlignOrHighlightFaceAt(int x, int y);
};

}  // namespace tsrn
