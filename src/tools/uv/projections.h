// The projections that give a mesh's corners texture coordinates, each measured in the mesh's bounding box.
#pragma once

#include <cstdint>

#include "core/geometry_record.h"

namespace tsrn {

/// Each face is seen from the first of the `UvProjection` sides in `flags` that it roughly looks towards.
void CreatePlanarUV(Geometry& mesh, std::uint32_t flags);

// These follow each corner's normal, smoothed by the angle, outward to a cylinder about z or to a sphere. The seam lies
// towards +y. The cylinder's caps are planar.
void CreateCylindricalUV(tag_DXF_DATA& mesh, double smoothingAngle);
void CreateSphericalUV(tag_DXF_DATA& mesh, double smoothingAngle);

}  // namespace tsrn
