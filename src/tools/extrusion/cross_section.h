#pragma once

#include <array>
#include <vector>

#include "core/geometry.h"

namespace tsrn {

/// An outline as the extrusion sees it: the sides that get a wall, and the triangles of a cap.
struct CrossSection {
    using Triangles = std::vector<std::array<int, 3>>;

    /// Of a filled outline, the boundary is that of its faces: a bridge to a hole gets no wall, and a place where the
    /// boundary touches itself is two points. An outline without faces is an open line through its vertices.
    explicit CrossSection(const Geometry& outline);

    bool IsClosed() const { return !cap.empty(); }

    std::vector<Vec3> points;
    std::vector<std::vector<int>> loops;  ///< Closed ones have the inside on their left.
    Triangles cap;                        ///< Anticlockwise seen from above.
};

}  // namespace tsrn
