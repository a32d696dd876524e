/*
 * Converts between the two ways in which a face describes its outline, by corners and by edges,
 * and removes what does not fit together. Building edges looks each pair of vertices up in an
 * index, so that neighbouring faces share one edge. Removal first decides what stays and then
 * compacts the faces before the edges. `TakeLineEdges` and `CountEdgesAtVertices` use stored
 * numbers as indices without a check, so run `RemoveBadEdgesAndFaces` first on a mesh that may be
 * unsound.
 */
#include "processing/mesh_edges.h"

#include "core/large_vector.h"
#include "processing/compaction.h"
#include "processing/layer_extraction.h"
#include "processing/vertex_set_index.h"

namespace tsrn {
namespace {

bool Joins(const tag_EDGE& edge, int a, int b) {
    return (edge.vertex0 == a && edge.vertex1 == b) || (edge.vertex0 == b && edge.vertex1 == a);
}

}  // namespace

void BuildEdgesFromFaces(Geometry& mesh) {
    if (mesh.vertices.empty() || mesh.faces.empty()) return;
    mesh.edges.Clear();
    VertexSetIndex<2> known(mesh.vertexCount(), mesh.faceCount());
    for (tag_CONNECT& face : mesh.faces) {
        face.e = {};
        for (int side = 0; side < 3; ++side) {
            // With the lower vertex first, both directions find the same entry: sides 7-3 and 3-7
            // both look up {3, 7}.
            const auto [low, high] = std::minmax(face.c[side], face.c[(side + 1) % 3]);
            const tag_EDGE edge{.vertex0 = low, .vertex1 = high};
            if (!IsSoundEdge(mesh, edge)) continue;
            const auto [number, isNew] = known.Insert({low, high});
            // Appending exactly when the pair is new keeps the index's numbers equal to the
            // positions in `edges`.
            if (isNew) mesh.edges.Append(edge);
            face.e[side] = number;
        }
    }
}

std::vector<int> CountFacesAtEdges(const Geometry& mesh) {
    std::vector<int> counts(mesh.edgeCount());
    for (const tag_CONNECT& face : mesh.faces) {
        for (const int edge : face.e) {
            if (mesh.edges.Contains(edge)) ++counts[edge];
        }
    }
    return counts;
}

std::vector<int> CountEdgesAtVertices(const Geometry& mesh) {
    std::vector<int> counts(mesh.vertexCount());
    for (const tag_EDGE& edge : mesh.edges) {
        ++counts[edge.vertex0];
        ++counts[edge.vertex1];
    }
    return counts;
}

void OrderFaceEdges(const Geometry& mesh, tag_CONNECT& face) {
    // Goes through a copy, because the loop writes to `face.e`. An edge that is missing or fits no
    // side is passed over.
    for (const int index : std::array(face.e)) {
        const tag_EDGE* edge = mesh.edges.Get(index);
        for (int side = 0; edge && side < 3; ++side) {
            if (!Joins(*edge, face.c[side], face.c[(side + 1) % 3])) continue;
            face.e[side] = index;
            break;
        }
    }
}

void OrderFaceEdges(Geometry& mesh) {
    for (tag_CONNECT& face : mesh.faces) OrderFaceEdges(mesh, face);
}

void SetFaceCornersFromEdges(const Geometry& mesh, tag_CONNECT& face) {
    const tag_EDGE* first = mesh.edges.Get(face.e[0]);
    const tag_EDGE* second = mesh.edges.Get(face.e[1]);
    face.c = {};
    if (!first || !second) return;

    std::array<int, 3> corners{first->vertex0, first->vertex1, second->vertex0};
    // Turns the first edge round when it starts at the shared vertex, which belongs in the middle.
    // Edges 5-2 and 5-9 begin as {5, 2, 5}, become {2, 5, 5} here and end as {2, 5, 9}.
    if (corners[0] == second->vertex0 || corners[0] == second->vertex1) std::swap(corners[0], corners[1]);
    if (corners[1] == second->vertex0) corners[2] = second->vertex1;
    // Two edges over the same pair of vertices fail here: 5-2 twice ends as {2, 5, 2}, and the
    // corners stay 0.
    if (AreDistinct(corners)) face.c = corners;
}

void RemoveBadEdgesAndFaces(Geometry& mesh) {
    // Nearly every mesh has nothing to drop, which a look without any allocation can tell.
    const auto isSoundEdge = [&](const tag_EDGE& edge) { return IsSoundEdge(mesh, edge); };
    const auto isSoundFace = [&](const tag_CONNECT& face) {
        return AreDistinct(face.e) && mesh.HasEdges(face) && mesh.HasCorners(face);
    };
    if (std::all_of(mesh.edges.begin(), mesh.edges.end(), isSoundEdge) &&
        std::all_of(mesh.faces.begin(), mesh.faces.end(), isSoundFace)) {
        return;
    }

    const IndexSubset edges = IndexSubset::Where(mesh.edges, isSoundEdge);
    // Faces go before edges, so that no face is left naming an edge that is about to be dropped.
    // An edge number can exist and still belong to an unsound edge, hence the second test.
    CompactFaces(mesh, IndexSubset::Where(mesh.faces, [&](const tag_CONNECT& face) {
                     return isSoundFace(face) && edges.ContainsAll(face.e);
                 }));
    CompactEdges(mesh, edges);
}

Geometry TakeLineEdges(Geometry& mesh) {
    if (mesh.faces.empty()) return {};
    LargeVector<char> inFace(mesh.edgeCount());
    for (const tag_CONNECT& face : mesh.faces) {
        for (const int edge : face.e) inFace[edge] = true;
    }
    if (std::find(inFace.begin(), inFace.end(), false) == inFace.end()) return {};

    IndexSubset faceEdges(mesh.edgeCount());
    std::vector<int> lineEdges;
    for (int edge = 0; edge < mesh.edgeCount(); ++edge) inFace[edge] ? faceEdges.Add(edge) : lineEdges.push_back(edge);
    // Copies the lines out while `lineEdges` still matches the mesh. The compaction below
    // renumbers the edges.
    Geometry lines = GeometryExtractor(mesh).Lines(lineEdges);
    CompactEdges(mesh, faceEdges);
    RemoveUnusedVertices(mesh);
    return lines;
}

void DiscardLineEdges(Geometry& mesh) {
    RemoveBadEdgesAndFaces(mesh);
    // The returned outline is thrown away.
    TakeLineEdges(mesh);
}

}  // namespace tsrn
