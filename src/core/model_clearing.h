#pragma once

#include "core/state_facet.h"

namespace tsrn {

class ModelClearing : public StateFacet<ModelClearing> {
public:
    /// Empties the model, all but its `LastingModelData`, and resets the view options that belong to one model.
    void ClearObject();

    /// Blanks the view and clears the model, if that holds any geometry.
    void ClearWork();
};

}  // namespace tsrn
