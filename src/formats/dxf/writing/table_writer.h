// The contents of the HEADER and TABLES sections.
#pragma once

#include "core/dxf_tables.h"
#include "core/options.h"
#include "formats/dxf/writing/group_writer.h"

namespace tsrn {
class TTsrnBase;
}

namespace tsrn::dxf {

inline constexpr std::string_view kContinuousLine = "CONTINUOUS";

/// Those of the variables that were read which the release knows.
void WriteHeaderVariables(GroupWriter& groups, const tag_DXF_HEADER& header, DxfOptions::Release release);

/// The line types, layers and text styles in use; a table without entries is left out. The model gains the continuous
/// line type if it lacks it.
void WriteTables(TTsrnBase& state, GroupWriter& groups, bool oneLayer);

}  // namespace tsrn::dxf
