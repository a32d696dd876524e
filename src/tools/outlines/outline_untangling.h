// Outlines that cross.
#pragma once

#include <vector>

#include "tools/outlines/outline_chain.h"

namespace tsrn {

/// Replaces outlines that cross, overlap or enclose nothing by those around all that a font fills: the places that they
/// wind around on balance, in either direction. The outer ones then run as most of the area did, or clockwise, and the
/// holes the other way. Outlines that need none of this are left as they are.
void UntangleOutlines(std::vector<OutlineLoop>& outlines);

}  // namespace tsrn
