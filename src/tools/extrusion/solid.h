// The solid of one outline.
#pragma once

#include "core/bevel_set.h"

namespace tsrn {

/// The `part` of a solid's faces.
enum class SolidPart {
    TopCap = 0,  ///< Also the one cap of a solid without height.
    FirstUpperWall = 1,
    UpperWall = 2,
    FirstLowerWall = 3,
    LowerWall = 4,
    BottomCap = 5,
};

/// Stacks the rings of `set` on an outline, bottom to top, and joins them by walls. A filled outline gets the set's
/// caps and faces outward. One without faces counts as an open line. Where rings or their points coincide, the
/// result still needs welding.
Geometry BuildSolid(const Geometry& outline, const tag_BEVEL_SET& set);

}  // namespace tsrn
