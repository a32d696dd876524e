// Which closed outline is a hole of which.
#pragma once

#include <vector>

#include "tools/outlines/outline_chain.h"

namespace tsrn {

struct NestedOutline {
    OutlineLoop corners;  ///< At least three.
    bool hole = false;
};

/// The corner of a hole from which a bridge is tried first.
enum class HoleStart { LowerLeft, Leftmost };

/// Joins every hole into the innermost outer outline that encloses it and whose box it does not touch, and drops it
/// from the list. A hole without one stays. The order of the list is kept.
void PairOutlinesAndHoles(std::vector<NestedOutline>& outlines, HoleStart start);

}  // namespace tsrn
