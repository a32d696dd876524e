// Which way faces run: turning them over, and making a whole mesh agree.
#pragma once

#include <span>

#include "core/geometry.h"
#include "processing/outward_shells.h"

namespace tsrn {

/// Whether turning a face also makes each of its edges run the way its corners do.
enum class EdgeDirections { Keep, FollowCorners };

/// Turns a face over. Its first and last corners change places with all that they carry, its edges stay in corner
/// order, and its normals are negated.
void FlipTriangle(tag_CONNECT& face);

/// The same together with the other half of its quad.
void FlipFace(Geometry& mesh, tag_CONNECT& face, EdgeDirections directions = EdgeDirections::Keep);

void FlipRecordFaces(Geometry& mesh);

/// Makes the faces of each connected patch run the same way; an edge of three or more faces connects nothing. What is
/// closed ends as `TurnShellsOutward` leaves it.
void AlignSurfaceNormals(Geometry& mesh, OpenPatches open = OpenPatches::BySeed);

/// The same for the meshes of one scene, of which several may make one solid.
void AlignSurfaceNormals(std::span<Geometry* const> meshes, OpenPatches open = OpenPatches::BySeed);

/// Turns one face over and makes its whole patch follow it.
void FlipPatch(Geometry& mesh, int faceIndex);

}  // namespace tsrn
