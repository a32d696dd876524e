// Triangulating polygons that are too large for a search among all their diagonals.
#pragma once

#include <array>
#include <span>
#include <vector>

#include "core/vector.h"

namespace tsrn {

/// Up to this many corners, the `Triangulator` is fast enough.
inline constexpr std::size_t kMostCornersWithoutSweep = 250;

/// The triangles inside the loops by the even-odd rule, seen from above and anticlockwise; z is not looked at. Their
/// corners are positions in `points`, always the same one of those that share a place. Sides that cross are untangled.
std::vector<std::array<int, 3>> TriangulateBySweep(std::span<const Vec3> points, std::span<const int> loopEnds = {});

}  // namespace tsrn
