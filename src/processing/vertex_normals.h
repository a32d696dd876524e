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

/// Gives a mesh without normals those that it is to be written with: smooth ones up to its material's smoothing angle,
/// or else flat ones. It still counts as having none.
void SetWrittenNormals(Geometry& mesh, const tag_MATERIAL& material);

/// Makes the normals that a reader delivered unit vectors, gives a corner that has none its face's, and unmarks a
/// record whose normals say nothing that flat shading would not. Any other switches its material's smoothing on.
void CleanUpVertexNormals(RecordList& records);

/// Whether a file or the host gave a mesh normals that say more than flat shading.
bool HasOwnNormals(const tag_DXF_DATA& mesh);

/// On both sides of a smooth edge, normals differ by less: some three degrees, which nobody sees.
inline constexpr float kSmoothEdgeGap = 0.05F;

/// The angle in radians below which a file without normals should smooth a layer's edges, so that most look as its own
/// normals have them: `widest`, or less where there are hard edges.
float CreaseAngle(const tag_LAYER_DATA& layer, float widest);

}  // namespace tsrn
