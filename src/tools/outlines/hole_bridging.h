// Joining holes to the outline around them, so that one loop describes both.
#pragma once

#include <span>

#include "tools/outlines/outline_chain.h"

namespace tsrn {

/// Cuts a bridge to each of `holes` in turn, from its earliest corner that sees one of `outer` to the earliest corner
/// that it sees; among thousands of corners, to a near one. No bridge crosses any of the loops. `outer` then runs
/// around the hole, over the bridge, around itself and back, which adds two corners to those of both.
///
/// A hole may run either way round. Those that were joined are left empty.
void MergeHolesIntoOutline(OutlineLoop& outer, std::span<OutlineLoop* const> holes);

}  // namespace tsrn
