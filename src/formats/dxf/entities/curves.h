// Circles, arcs and ellipses as polygons.
#pragma once

#include "formats/dxf/entity.h"
#include "processing/drawing/mesh_grid.h"

namespace tsrn::dxf {

inline constexpr int kCircleSegments = 32;

/// Four for each eighth of a turn that the arc begins, counted in whole degrees.
int ArcSegments(double degrees);

/// The point at an angle in radians on a level circle.
inline Vec3 PointOnCircle(const Vec3& center, double radius, double angle) {
    return center + Vec3{std::cos(angle), std::sin(angle), 0} * radius;
}

/// Gives the quads of a grid to a record that has its vertices, and counts them.
void BuildCountedGrid(Geometry& mesh, int rows, GridClosure closure);

/// With a thickness the curve becomes a wall.
void ConvertCircleArc(const Entity& arc, Geometry& geometry);
void ConvertEllipse(const Entity& ellipse, Geometry& geometry);

}  // namespace tsrn::dxf
