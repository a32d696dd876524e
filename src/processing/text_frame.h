#pragma once

#include "core/geometry_record.h"
#include "core/matrix.h"

namespace tsrn {

/// Gives a text the direction, plane and height that its letters have under the matrix; its insertion point stays.
/// After a mirror it is read from the other side. A text that the matrix flattens to a line is left as it is.
void TransformTextFrame(tag_DXF_TEXT& text, const Matrix4& matrix);

}  // namespace tsrn
