#pragma once

#include <array>
#include <optional>
#include <span>
#include <vector>

#include "core/geometry.h"

namespace tsrn {

/// An outline as the extrusion sees it: the sides that get a wall, and the triangles of a cap.
struct CrossSection {
    using Triangles = std::vector<std::array<int, 3>>;

    /// Of a filled outline, the boundary is that of its faces: a bridge to a hole gets no wall, and a place where the
    /// boundary touches itself is two points. An outline without faces is an open line through its vertices.
    /// The cap is cut anew if vertices have been moved so far that the faces no longer fit.
    explicit CrossSection(const Geometry& outline);

    bool IsClosed() const { return !cap.empty(); }

    /// Whether `cap` has no triangle turned over or flat when the points are moved to `ring`.
    bool CapFits(std::span<const Vec3> ring) const;

    /// New triangles for the points at `ring`; nothing where that crosses itself or is inside out.
    std::optional<Triangles> CutCap(std::span<const Vec3> ring) const;

    std::vector<Vec3> points;
    std::vector<std::vector<int>> loops;  ///< Closed ones have the inside on their left.
    Triangles cap;                        ///< Anticlockwise seen from above.
};

/// Positive when the corners run anticlockwise seen from above.
double AreaOfTriangle(std::span<const Vec3> points, const std::array<int, 3>& corners);

}  // namespace tsrn
