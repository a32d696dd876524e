#pragma once

#include "formats/dxf/writing/group_writer.h"

namespace tsrn {
class TTsrnBase;
}

namespace tsrn::dxf {

/// The landscape's contour lines as polylines, from its lowest height upwards at the state's `contourInterval`. An
/// abort by the user ends them early and is no failure.
void WriteContourLines(TTsrnBase& state, GroupWriter& groups);

}  // namespace tsrn::dxf
