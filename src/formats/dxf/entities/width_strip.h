#pragma once

#include <span>

#include "formats/dxf/entities/polyline_segment.h"
#include "processing/drawing/mesh_grid.h"

namespace tsrn::dxf {

/// Appends the two borders of a wide polyline as rows of vertices: the right one, then the left. Every segment has
/// ends of its own, which coincide with its neighbours' where the joint is mitred.
void AddWidthStrip(std::span<const PolylineSegment> segments, ChainEnds ends, Geometry& geometry);

}  // namespace tsrn::dxf
