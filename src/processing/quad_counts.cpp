/*
 * Counts quads and triangles by the faces that lead them, and sets or clears the links between the
 * halves of a quad. A face's partner is the other half's index plus 1, or 0 for none. Second
 * halves and unclassified faces add to neither count, which is how incomplete classification shows
 * up.
 */
#include "processing/quad_counts.h"

#include "processing/mesh_edges.h"

namespace tsrn {
namespace {

void Count(Geometry& mesh, const tag_CONNECT& face) {
    if (face.quadHead == QuadHead::First) ++(face.partner == 0 ? mesh.triangleCount : mesh.quadCount);
}

void CountClassified(Geometry& mesh) {
    mesh.triangleCount = mesh.quadCount = 0;
    for (const tag_CONNECT& face : mesh.faces) Count(mesh, face);
}

}  // namespace

void AddQuad(Geometry& mesh, int a, int b, int c, int d) {
    const bool hasFirstHalf = AreDistinct({a, b, c});
    // When just one half has three distinct corners it stands alone: a == b alone leaves c, d, a,
    // and c == d alone leaves a, b, c.
    if (hasFirstHalf != AreDistinct({c, d, a})) {
        (hasFirstHalf ? mesh.AddTriangle(a, b, c) : mesh.AddTriangle(c, d, a)).quadHead = QuadHead::First;
        return;
    }
    tag_CONNECT& first = mesh.AddTriangle(a, b, c);
    first.quadHead = QuadHead::First;
    first.partner = mesh.faceCount() + 1;
    // Read before the append below, which may move the faces and leave the reference invalid.
    const int diagonal = first.e[2];
    mesh.faces.Append({.e = {mesh.AddEdge(c, d), mesh.AddEdge(d, a), diagonal},
                       .c = {c, d, a},
                       .partner = mesh.faceCount(),
                       .quadHead = QuadHead::Second});
}

void TakeQuadApart(Geometry& mesh, tag_CONNECT& face) {
    // The other half goes first, because MakeSingle clears the partner number that leads to it.
    if (tag_CONNECT* other = mesh.faces.Get(face.partner - 1)) MakeSingle(*other);
    if (face.partner != 0) MakeSingle(face);
}

void TakeQuadsApart(Geometry& mesh) {
    mesh.triangleCount = mesh.quadCount = 0;
    for (tag_CONNECT& face : mesh.faces) {
        face.quadHead = QuadHead::Unclassified;
        face.partner = 0;
    }
}

void CountTrianglesAndQuads(Geometry& mesh) {
    CountClassified(mesh);
    // Two quads and no triangle among 5 faces account for only 4, so every link is dropped.
    if (mesh.quadCount > 0 && 2 * mesh.quadCount + mesh.triangleCount != mesh.faceCount()) TakeQuadsApart(mesh);
}

void CountQuadPairs(Geometry& mesh) {
    CountClassified(mesh);
    mesh.triangleCount = mesh.quadCount == 0 ? 0 : mesh.faceCount() - 2 * mesh.quadCount;
}

void ClassifyFaces(Geometry& mesh, int firstFace) {
    if (firstFace == 0) mesh.triangleCount = mesh.quadCount = 0;
    for (int index = firstFace; index < mesh.faceCount(); ++index) {
        tag_CONNECT& face = mesh.faces[index];
        if (face.quadHead == QuadHead::Unclassified) MakeSingle(face);
        Count(mesh, face);
    }
}

}  // namespace tsrn
