// The normals of smooth shading.
#pragma once

#include "core/geometry_record.h"

namespace tsrn {

/// Gives each corner the average normal of the faces at its vertex that lean less than `smoothingAngle` degrees from
/// its own, weighted by their angles at that vertex, and marks the record as having normals.
void CalculateVertexNormals(tag_DXF_DATA& record, double smoothingAngle);

/// The same for every mesh of a layer, whose material then has smoothing on.
void CalculateLayerVertexNormals(tag_LAYER_DATA& layer, double smoothingAngle);

/// Puts a layer back to flat shading. True when any of its meshes had normals.
bool EraseLayerVertexNormals(tag_LAYER_DATA& layer);

/// Makes the normals that a reader delivered unit vectors, gives a corner that has none its face's, and unmarks a
/// record whose normals say nothing that flat shading would not.
void CleanUpVertexNormals(RecordList& records);

}  // namespace tsrn
