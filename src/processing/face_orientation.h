// Which way faces run: turning them over, and making a whole mesh agree.
#pragma once

#include "core/geometry.h"

namespace tsrn {

/// Whether turning a face also makes each of its edges run the way its corners do.
enum class EdgeDirections { Keep, FollowCorners };

/// Turns a face over, together with the other half of its quad. Its first and last corners change places with all that
/// they carry, its edges stay in corner order, and its normals are negated.
void FlipFace(Geometry& mesh, tag_CONNECT& face, EdgeDirections directions = EdgeDirections::Keep);

void FlipRecordFaces(Geometry& mesh);

enum class ClosedPatches { LikeOthers, Outward };

/// Makes the faces of each connected patch run the same way, that of the face with the largest mean y, which is made
/// to look towards -y. A closed patch therefore ends facing inward, unless `closed` says otherwise. An edge of three or
/// more faces connects nothing.
void AlignSurfaceNormals(Geometry& mesh, ClosedPatches closed = ClosedPatches::LikeOthers);

/// Turns one face over and makes its whole patch follow it.
void FlipPatch(Geometry& mesh, int faceIndex);

}  // namespace tsrn
