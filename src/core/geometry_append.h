#pragma once

#include "core/geometry.h"
#include "core/geometry_record.h"

namespace tsrn {

/// Appends all of `piece`, another geometry, to `target`; indices and quad partners follow their items. Point colours
/// are kept only while every vertex has one. Once there are quads, unclassified faces become single triangles.
void AppendGeometry(Geometry& target, const Geometry& piece);

/// Writes each vertex's, edge's and face's own index into its `work` word.
void RenumberGeometry(Geometry& geometry);
void RenumberGeometry(const RecordList& records);

}  // namespace tsrn
