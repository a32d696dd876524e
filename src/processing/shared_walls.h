// Telling the walls between bodies that touch from faces that are simply repeated.
#pragma once

#include <array>
#include <span>
#include <vector>

#include "core/large_vector.h"

namespace tsrn {

inline constexpr int kNoSide = -1;

/// The edges around a triangle or a quad, rising. That of a triangle begins with `kNoSide`.
using PolygonSides = std::array<int, 4>;
inline constexpr PolygonSides kNoSides{kNoSide, kNoSide, kNoSide, kNoSide};

/// Says of each polygon that is there twice whether it is a wall between two bodies: wherever the panel of such pairs
/// ends, other faces go on in twos, so that one side alone would leave both bodies open. `otherFaces` counts these
/// faces at each edge. An entry without sides is no wall.
std::vector<bool> FindSharedWalls(std::span<const PolygonSides> pairs, LargeVector<int> otherFaces);

}  // namespace tsrn
