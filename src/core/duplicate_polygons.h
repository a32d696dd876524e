#pragma once

#include <span>
#include <vector>

namespace tsrn {

/// Says for each polygon of an index list whether to keep it. In the list -1 ends a polygon, and may be missing after
/// the last. Not kept are those of fewer than two corners, and those with the very corners of an earlier one in any
/// order; but a list of nothing larger than lines keeps its repeats.
std::vector<bool> MarkDuplicatePolygons(std::span<const int> indices);

}  // namespace tsrn
