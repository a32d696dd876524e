// The HEADER and TABLES sections. Each reader starts on the section's name and ends on its ENDSEC.
#pragma once

#include "core/dxf_tables.h"
#include "core/named_layers.h"
#include "formats/dxf/reading/group_reader.h"

namespace tsrn::dxf {

void ReadHeaderSection(GroupReader& groups, tag_DXF_HEADER& header);

/// Makes the layers, and for a drawing that is to be written as DXF again also the line types and text styles.
void ReadTablesSection(GroupReader& groups, TTsrnBase& state, NamedLayers& layers);

}  // namespace tsrn::dxf
