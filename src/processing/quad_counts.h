// Keeping a mesh's `triangleCount` and `quadCount`.
#pragma once

#include "core/geometry.h"

namespace tsrn {

/// Whether a face is the half that stands for its quad.
inline bool LeadsQuad(const tag_CONNECT& face) {
    return face.quadHead == QuadHead::First && face.partner != 0;
}

/// Makes a face a single triangle. The other half of its quad goes on naming it.
inline void MakeSingle(tag_CONNECT& face) {
    face.quadHead = QuadHead::First;
    face.partner = 0;
}

/// Makes both halves of a face's quad single triangles.
void TakeQuadApart(Geometry& mesh, tag_CONNECT& face);

/// Appends the quad a, b, c, d as two faces that share the diagonal from c to a, with five edges of their own. With a
/// repeated corner it is a single triangle.
void AddQuad(Geometry& mesh, int a, int b, int c, int d);

/// Leaves every face unclassified, and both counts 0.
void TakeQuadsApart(Geometry& mesh);

/// Counts the faces that are classified. Quads that do not add up to the face count are all taken apart.
void CountTrianglesAndQuads(Geometry& mesh);

/// Counts the quads, and takes every other face for a triangle. Both counts are 0 when there is no quad.
void CountQuadPairs(Geometry& mesh);

/// Makes every unclassified face a single triangle, and counts. The writers' quad paths see only classified faces.
/// The counts must already hold for the faces before `firstFace`.
void ClassifyFaces(Geometry& mesh, int firstFace = 0);

}  // namespace tsrn
