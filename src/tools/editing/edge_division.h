#pragma once

#include "core/geometry_record.h"

namespace tsrn {

/// Puts a new vertex in the middle of an edge, also in the record's undo copy. Each face on the edge becomes two, and
/// stops being half of a quad; an outline in chain order stays so.
void DivideEdge(tag_DXF_DATA& record, int edge);

}  // namespace tsrn
