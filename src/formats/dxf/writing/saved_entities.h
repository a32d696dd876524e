// Writing a drawing's entities as they were read, as far as the chosen release and the chosen kinds allow.
#pragma once

#include "formats/dxf/writing/group_writer.h"

namespace tsrn {
class TTsrnBase;
}

namespace tsrn::dxf {

/// The contents of the BLOCKS section, and of the ENTITIES section.
void WriteSavedBlocks(TTsrnBase& state, GroupWriter& groups);
void WriteSavedEntities(TTsrnBase& state, GroupWriter& groups);

}  // namespace tsrn::dxf
