// Making surfaces and outlines that nearly meet, meet.
#pragma once

#include <vector>

#include "core/geometry.h"

namespace tsrn {

/// Moves those of the chosen vertices that lie within `reach` of each other on every axis together. For each of them it
/// returns the number of the place where it is then.
std::vector<int> MoveTogether(Geometry& geometry, const std::vector<int>& chosen, const Vec3& reach);

/// The same for the vertices on the rims of a mesh, or all of an outline, the narrowest gaps first, and with less reach
/// where the edges are short. Every edge must be there only once. Returns whether there were any such vertices.
bool CloseSeams(Geometry& geometry, const Vec3& reach);

}  // namespace tsrn
