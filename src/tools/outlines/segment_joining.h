// Making chains of loose lines.
#pragma once

#include <span>

#include "core/geometry_record.h"

namespace tsrn {

/// Joins the two-point records of one layer, given in list order, end to end. Each in turn takes up those that meet an
/// end of it in one sweep down the list, and becomes a closed outline when one meets both. The records that were taken
/// up are left empty.
void JoinSegments(std::span<tag_DXF_DATA* const> segments);

}  // namespace tsrn
