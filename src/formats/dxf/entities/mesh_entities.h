// The polylines that carry a surface. Both kinds are given in world coordinates.
#pragma once

#include "core/expansion_budget.h"
#include "formats/dxf/entity.h"

namespace tsrn {
class TTsrnBase;
}

namespace tsrn::dxf {

/// Vertices that the file announces but does not list lie at the origin.
void ConvertPolygonMesh(TTsrnBase& state, ExpansionBudget& budget, const Entity& polyline, Geometry& mesh);

/// A face that names no vertex is left out. Where triangles and quads are mixed, the quads become triangles too.
void ConvertPolyfaceMesh(TTsrnBase& state, const Entity& polyline, tag_DXF_DATA& mesh);

}  // namespace tsrn::dxf
