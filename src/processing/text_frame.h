#pragma once

#include <optional>

#include "core/geometry_record.h"
#include "core/matrix.h"

namespace tsrn {

/// Gives a text the direction, plane and height that its letters have under the matrix; its insertion point stays.
/// After a mirror it is read from the other side. A text that the matrix flattens to a line is left as it is.
void TransformTextFrame(tag_DXF_TEXT& text, const Matrix4& matrix);

/// Notes where the letters of a record's text are, for `TextAsItStands`.
void NoteLetters(tag_DXF_DATA& record);

/// The text at the place, in the direction and of the size that its letters have by now. None for a record that is no
/// text, or whose letters have been bent, stretched, moved apart or taken away.
std::optional<tag_DXF_TEXT> TextAsItStands(const tag_DXF_DATA& record);

}  // namespace tsrn
