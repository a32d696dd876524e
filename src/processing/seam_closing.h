// Making surfaces and outlines that nearly meet, meet.
#pragma once

#include <vector>

#include "core/geometry.h"

namespace tsrn {

/// Moves those of the chosen vertices that lie within `reach` of each other on every axis together. For each of them it
/// returns the number of the place where it is then.
std::vector<int> MoveTogether(Geometry& geometry, const std::vector<int>& chosen, const Vec3& reach);

/// Closes the gaps between the sides of faces, and between the ends of lines, that nearly meet: the narrowest first,
/// and with less reach where these are short. Ends of which only one is near join within `vertexReach` at most. Every
/// edge must be there only once. Returns whether there was any rim or line.
bool CloseSeams(Geometry& geometry, const Vec3& reach, double vertexReach = HUGE_VAL);

}  // namespace tsrn
