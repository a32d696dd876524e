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
    std::vector<std::array<int, 2>> rim;  ///< The vertices of each side that has no partner, in its face's order.
    double area = 0;
    double turnedArea = 0;  ///< Of the faces that had to be turned to agree with the rest.
};

/// How much of its area a level surface shows from above.
inline constexpr double kLevelShare = 0.75;

/// Which way a patch ends that encloses nothing.
enum class OpenPatches {
    BySeed,   ///< Its face with the largest mean y looks towards -y.
    Outward,  ///< Away from its own centre, as suits a tube.
    AsMost,   ///< As most of it did at first. A level one whose faces ran anyhow looks up.
    Upward,   ///< Level ones look up, as suits a terrain, and the others as most of them did.
};

/// A shell is a patch without a rim, or several whose rims lie on one another but for small gaps: the materials of a
/// body, or bodies that touch. It ends facing outward, unless it is a cavity: it lies in another shell, and did not
/// face the way that one did.
void TurnShellsOutward(std::span<const Patch> patches, OpenPatches open);

}  // namespace tsrn
