// Lines, points, faces and solids.
#pragma once

#include "formats/dxf/entity.h"

namespace tsrn::dxf {

/// With a thickness a line becomes a quad, and a point a line.
void ConvertLine(const Entity& line, Geometry& geometry);
void ConvertPoint(const Entity& point, Geometry& geometry);

/// Whether the fourth corner of a 3DFACE, SOLID or TRACE repeats the third.
inline bool IsTriangle(const Entity& entity) {
    return AreNear(entity.points[2], entity.points[3], kSameValue);
}

/// Appends to whatever `geometry` holds.
void Convert3dFace(const Entity& face, Geometry& geometry);

/// A SOLID or a TRACE: flat it faces the way it is extruded, and with a thickness it is a closed body.
void ConvertSolid(const Entity& solid, Geometry& geometry);

/// Doubles the vertices into a lower and an upper ring, a thickness apart.
void AddUpperRing(Geometry& geometry, double thickness);

}  // namespace tsrn::dxf
