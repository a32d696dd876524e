// Which closed surfaces lie inside which.
#pragma once

#include <span>
#include <vector>

#include "core/geometry.h"
#include "core/large_vector.h"

namespace tsrn {

struct MeshFace {
    const Geometry* mesh = nullptr;
    tag_CONNECT* face = nullptr;
};

/// A closed surface, whichever way it faces.
struct Shell {
    LargeVector<MeshFace> faces;
    double volume = 0;  ///< Above 0.
};

inline constexpr int kNoShell = -1;

/// For each shell, the index of the smallest one that it lies in, or `kNoShell`.
std::vector<int> FindEnclosingShells(std::span<const Shell> shells);

}  // namespace tsrn
