#pragma once

#include "core/state_facet.h"
#include "processing/material_overrides.h"

namespace tsrn {

/// Makes the model that the views, tools and writers expect out of whatever a reader has left.
class PostRead : public StateFacet<PostRead> {
public:
    /// Set by a reader that has cleaned its records itself; it holds for that read only.
    bool skipCleanup = false;
    MaterialOverrides materialOverrides;  ///< No call sets any.

    /// Checks, cleans, names, measures and counts the model. Which steps run depends on the reader that has just run.
    void PostReadProcess();
};

}  // namespace tsrn
