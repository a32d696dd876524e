// Dropping the vertices at which an outline hardly turns.
#pragma once

#include "core/geometry_record.h"

namespace tsrn {

class TTsrnBase;

/// Thins an outline whose edges join its vertices in order; anything else stays as it is. The shorter a stretch is
/// against the whole, the more it may turn and still go. The first vertex stays, and the last of an open outline.
/// `twin`, when it has as many vertices, loses the same ones.
void SimplifyOutline(Geometry& outline, Geometry* twin = nullptr);

/// Cleans a record, then thins it. Its undo copy follows.
void CleanAndSimplifyOutline(TTsrnBase& state, tag_DXF_DATA& record);

}  // namespace tsrn
