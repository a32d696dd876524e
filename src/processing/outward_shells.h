// Turning the closed surfaces of a scene so that they look out of its solids.
#pragma once

#include <span>
#include <vector>

#include "core/geometry.h"
#include "core/large_vector.h"

namespace tsrn {

/// Connected faces of one mesh that all run the same way.
struct Patch {
    Geometry* mesh = nullptr;
    LargeVector<tag_CONNECT*> faces;
    /// The corners of a face for each side that has no partner: the two that it joins, in the face's order, and the
    /// other.
    std::vector<std::array<int, 3>> rim;
    double area = 0;
    double turnedArea = 0;  ///< Of the faces that had to be turned to agree with the rest.
};

/// How much of its area a level surface shows from above.
inline constexpr double kLevelShare = 0.75;

/// Which way patches end that together are an open surface.
enum class OpenPatches {
    BySeed,   ///< The face with the largest mean y, in the first of its meshes, looks towards -y.
    Outward,  ///< Away from their own centre, as suits a tube.
    AsMost,   ///< As most of them did at first. Level ones look up if their faces ran anyhow.
    Upward,   ///< Level ones look up, as suits a terrain, and the others end as most of them did.
    AsSolid,  ///< The same, but a house without a floor does not look down into itself.
};

/// A shell is a patch without a rim, or several whose rims lie on one another but for small gaps: the materials of a
/// body, or bodies that touch. It ends facing outward, unless it is a cavity: it lies in another shell, and did not
/// face the way that one did.
void TurnShellsOutward(std::span<const Patch> patches, OpenPatches open);

}  // namespace tsrn
