#pragma once

#include "formats/dxf/entity.h"
#include "formats/dxf/writing/group_writer.h"

namespace tsrn {
class TTsrnBase;
}

namespace tsrn::dxf {

/// Writes the groups that the chosen release has for a saved entity, leaving out those that hold a default. A viewport,
/// and a kind that is newer than release 12, write nothing.
void WriteEntityGroups(const TTsrnBase& state, GroupWriter& groups, const Entity& entity, std::string_view layer);

}  // namespace tsrn::dxf
