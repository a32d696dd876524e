// A mesh's edges: making them from its faces and the reverse, and dropping those that make no sense.
#pragma once

#include <vector>

#include "core/geometry_record.h"

namespace tsrn {

constexpr bool AreDistinct(const std::array<int, 3>& indices) {
    return indices[0] != indices[1] && indices[1] != indices[2] && indices[2] != indices[0];
}

/// Whether an edge joins two different vertices of the mesh.
inline bool IsSoundEdge(const Geometry& mesh, const tag_EDGE& edge) {
    return edge.vertex0 != edge.vertex1 && mesh.vertices.Contains(edge.vertex0) && mesh.vertices.Contains(edge.vertex1);
}

/// Whether the face's outline has a step from one vertex to the other.
inline bool Steps(const tag_CONNECT& face, int from, int to) {
    const auto [a, b, c] = face.c;
    return (a == from && b == to) || (b == from && c == to) || (c == from && a == to);
}

/// 1 when the face runs along the edge, -1 when against it, 0 when it is no side of the face.
inline int SenseOf(const tag_CONNECT& face, const tag_EDGE& edge) {
    return Steps(face, edge.vertex0, edge.vertex1) - Steps(face, edge.vertex1, edge.vertex0);
}

/// Replaces the edges by one for each pair of vertices that a face joins, in the order of first use and with the lower
/// vertex first. A side that joins no two vertices names edge 0. Without vertices or faces nothing changes.
void BuildEdgesFromFaces(Geometry& mesh);

/// For each edge, how many faces name it.
std::vector<int> CountFacesAtEdges(const Geometry& mesh);

/// For each vertex, how many edges end in it. Every edge must be sound.
std::vector<int> CountEdgesAtVertices(const Geometry& mesh);

/// Puts a face's edges into corner order.
void OrderFaceEdges(const Geometry& mesh, tag_CONNECT& face);
void OrderFaceEdges(Geometry& mesh);

/// Takes a face's corners from its first two edges. Where those give no triangle, all three corners are 0.
void SetFaceCornersFromEdges(const Geometry& mesh, tag_CONNECT& face);

/// Drops the edges that are not sound, and the faces without three different sound edges or with a corner that is not
/// there. The vertices stay.
void RemoveBadEdgesAndFaces(Geometry& mesh);

/// Takes the edges that belong to no face out of a mesh whose edges and faces are sound, along with the vertices that
/// only they used, and returns them as an outline. An outline is left as it is.
Geometry TakeLineEdges(Geometry& mesh);

/// Leaves a mesh with sound faces and no edges but theirs.
void DiscardLineEdges(Geometry& mesh);

}  // namespace tsrn
