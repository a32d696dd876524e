// Making outlines that nearly meet, meet.
#pragma once

#include <span>

#include "formats/dxf/regions/regions.h"

namespace tsrn::dxf {

/// Where a polyline bounds several regions, in either direction, the later ones take the vertices of the first.
void MatchSharedOutlines(std::span<RegionBlock> regions);

/// Moves the ends of each open piece onto those of an earlier one that lie within 0.1.
void SnapOutlineEnds(std::span<RegionPiece> pieces);

}  // namespace tsrn::dxf
