// The tool that edits the vertices of the model's own layers, and its undo.
#pragma once

#include "tools/editing/editor.h"

namespace tsrn {

/// Every record gets an undo copy of its vertices; without the memory for all of them there is no undo.
void BeginVertexEdit(Editor& editor);
/// Drops the copies and, unless the model keeps outlines to extrude, joins each layer's records.
void EndVertexEdit(Editor& editor);

/// The vertices of a record as they were when the tool began. Null when there is no copy, or the host has since
/// changed their number.
tag_FVECTORS* VertexBackup(tag_DXF_DATA& record);

/// Before a record's normals are changed: has the undo commands put them back along with the vertices.
void BackUpNormals(tag_DXF_DATA& record);

void UndoSelectedVertices(Editor& editor);
void UndoLayerVertices(Editor& editor);
void UndoAllLayerVertices(Editor& editor);

}  // namespace tsrn
