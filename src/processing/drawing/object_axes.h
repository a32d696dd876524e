// The object coordinate system in which a drawing gives its flat entities.
#pragma once

#include "core/geometry_record.h"

namespace tsrn {

/// The turn from object to world coordinates for an extrusion direction, by DXF's arbitrary-axis rule: its columns are
/// the object's x, y and z axes. A direction without length counts as (0, 0, 1).
Matrix4 ArbitraryAxes(const Vec3& extrusion);

/// Takes the vertices, and a record's text with them, from object to world coordinates.
void ApplyExtrusion(Geometry& geometry, const Vec3& extrusion);
void ApplyExtrusion(tag_DXF_DATA& record, const Vec3& extrusion);

/// Each component smaller than 1e-6 made exactly 0, so that a text turned by right angles keeps a clean frame.
[[nodiscard]] Vec3 WithoutRoundingNoise(const Vec3& v);

}  // namespace tsrn
