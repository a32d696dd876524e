#pragma once

#include "core/state_facet.h"

namespace tsrn {

/// Emptying the model.
class ModelReset : public StateFacet<ModelReset> {
public:
    /// Clears a model that holds geometry, after asking if the host wants that.
    void ClearWork();
};

}  // namespace tsrn
