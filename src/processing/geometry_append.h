#pragma once

#include "core/geometry.h"

namespace tsrn {

/// Appends all of `piece`, another geometry, to `target`; indices and quad partners follow their items. Point colours
/// are kept only while every vertex has one. Once there are quads, unclassified faces become single triangles.
void AppendGeometry(Geometry& target, const Geometry& piece);

}  // namespace tsrn
