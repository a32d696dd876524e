// Entities made from geometry.
#pragma once

#include "core/dxf_tables.h"
#include "formats/dxf/writing/group_writer.h"

namespace tsrn {
class TTsrnBase;
}

namespace tsrn::dxf {

/// The model's landscape, or else its faces, texts, lines and points. With `withPens` each entity names its
/// layer's pen.
void WriteModelEntities(TTsrnBase& state, GroupWriter& groups, bool withPens);

/// On the layer "XYZ", and unscaled.
void WriteXyzPolylineMesh(GroupWriter& groups, const XyzGridView& grid);

/// Each outline as a closed polyline through its vertices in their order.
void WriteOutlinesAsDxf(GroupWriter& groups, const RecordList& records);

}  // namespace tsrn::dxf
