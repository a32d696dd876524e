/*
 * Shrinks a mesh with cleared faces in three steps, where the faces that remain decide which edges
 * and vertices stay.
 */
#include "processing/mesh_compaction.h"

#include <algorithm>

#include "processing/compaction.h"

namespace tsrn {
namespace {

/// The items, of `count`, that any face names in the given field.
IndexSubset NamedByFaces(const Geometry& mesh, std::array<int, 3> tag_CONNECT::*field, int count) {
    IndexSubset named(count);
    for (const tag_CONNECT& face : mesh.faces) {
        for (const int index : face.*field) named.Add(index);
    }
    named.Number();
    return named;
}

}  // namespace

void CompactMeshRecord(Geometry& mesh) {
    const auto isCleared = [](const tag_CONNECT& face) { return face.e == std::array{0, 0, 0}; };
    // A single face with edges {0, 0, 0} starts the whole pass, which then also drops faces that
    // repeat an edge or name a missing one.
    if (std::ranges::none_of(mesh.faces, isCleared)) return;

    const auto hasThreeEdges = [&](const tag_CONNECT& face) {
        const auto [a, b, c] = face.e;
        return a != b && b != c && a != c && mesh.edges.Contains(a) && mesh.edges.Contains(b) && mesh.edges.Contains(c);
    };
    CompactFaces(mesh, IndexSubset::Where(mesh.faces, hasThreeEdges));
    // Has to follow the removal of faces, or edges and vertices named by dropped faces would stay.
    CompactEdges(mesh, NamedByFaces(mesh, &tag_CONNECT::e, mesh.edgeCount()));
    CompactVertices(mesh, NamedByFaces(mesh, &tag_CONNECT::c, mesh.vertexCount()));
}

}  // namespace tsrn
