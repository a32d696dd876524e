#pragma once

#include "core/geometry_record.h"

namespace tsrn {

/// Moves a record's vertices by the matrix, and turns its corner normals so that they stay upright on the surface, also
/// under an unequal scale. The order of a face's corners stays. A coordinate that overflows becomes 0.
void TransformGeometry(tag_DXF_DATA& record, const Matrix4& matrix);

}  // namespace tsrn
