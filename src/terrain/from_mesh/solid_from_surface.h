// Closing an open surface into a solid: a second copy of it, and walls between the two rims.
#pragma once

#include <functional>
#include <vector>

#include "core/geometry.h"

namespace tsrn {

class TTsrnBase;
class tag_DXF_DATA;

/// An edge that only one face uses, with its ends in the order of that face's corners.
struct BoundaryEdge {
    int edge;
    int from;
    int to;
};

/// In the order of the edges.
std::vector<BoundaryEdge> FindBoundaryEdges(const Geometry& surface);

/// Where the second copy of a surface's vertex lies.
using BasePosition = std::function<Vec3(int vertex)>;

/// The surface's vertices, edges and faces, then those of its copy, then the walls. When the surface is wound
/// consistently, so is the solid, and its faces look outward on whichever side the copy lies.
Geometry BuildSolidFaces(const Geometry& surface, const BasePosition& basePosition);

/// Replaces the record's surface by its solid, cleans that and pairs the model's triangles into quads.
void BuildSolidFromGrid(TTsrnBase& state, tag_DXF_DATA& record, const BasePosition& basePosition);

}  // namespace tsrn
