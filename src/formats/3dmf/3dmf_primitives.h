#pragma once

#include "core/geometry.h"
#include "formats/3dmf/3dmf_scene.h"

namespace tsrn::metafile {

/// The unit shape of a Box, Cone, Cylinder, Disk, Ellipse or Ellipsoid, with faces that run clockwise seen from
/// outside; empty for any other shape. A cone or cylinder stands along x; a disk or ellipse lies in x and y.
Geometry BuildUnitPrimitive(const tag_3DMF_OBJECT& shape);

}  // namespace tsrn::metafile
