#pragma once

#include "core/state_facet.h"

namespace tsrn {

class ModelClearing : public StateFacet<ModelClearing> {
public:
    /// Empties the model, all but its `LastingModelData`, and resets the view options that belong to one model.
    void ClearObject();

    /// Blanks the view and empties the model.
    void ResetCurrentObject();

    /// The same, if anything has been in the model. What a host has set for one to come stays otherwise.
    void ClearWork();

    /// Ends the active edit tool and then clears the work, unless another tool is still at it or the user says no.
    void ClearModelUnlessEditing();
    bool askBeforeClearing = false;  ///< No call sets it.
};

}  // namespace tsrn
