#include "processing/duplicate_removal.h"

#include "processing/compaction.h"
#include "processing/mesh_edges.h"
#include "processing/quad_counts.h"
#include "processing/vertex_set_index.h"

namespace tsrn {
namespace {

constexpr int kCollapsed = -1;

std::array<int, 3> Sorted(const std::array<int, 3>& corners) {
    const auto [low, high] = std::minmax(corners[0], corners[1]);
    return {std::min(low, corners[2]), std::clamp(corners[2], low, high), std::max(high, corners[2])};
}

/// Moves the first edge of each pair of vertices to the front of the array, and returns how many those are. The `work`
/// word of each place says what became of the edge that was there.
int GatherDistinctEdges(Geometry& mesh) {
    VertexSetIndex<2> known(mesh.vertexCount(), mesh.edgeCount());
    int kept = 0;
    for (tag_EDGE& edge : mesh.edges) {
        edge.work = kCollapsed;
        if (edge.vertex0 == edge.vertex1) continue;
        const auto [low, high] = std::minmax(edge.vertex0, edge.vertex1);
        const auto [number, isNew] = known.Insert({low, high});
        edge.work = number;
        if (!isNew) continue;
        tag_EDGE& place = mesh.edges[kept++];
        const int fate = place.work;
        place = edge;
        place.work = fate;
    }
    return kept;
}

/// The four corners of a quad, rising; none for two triangles that do not share a side.
std::optional<std::array<int, 4>> QuadCorners(const tag_CONNECT& first, const tag_CONNECT& second) {
    std::array<int, 6> all{};
    const std::array<int, 3> a = Sorted(first.c), b = Sorted(second.c);
    const auto end = std::set_union(a.begin(), a.end(), b.begin(), b.end(), all.begin());
    if (end - all.begin() != 4) return std::nullopt;
    return std::array{all[0], all[1], all[2], all[3]};
}

/// Collapses those of the edges that no face has any more, so that they go with the bad ones.
void CollapseUnlessInFace(Geometry& mesh, std::span<const int> edges) {
    std::vector<bool> inFace(mesh.edgeCount());
    for (const tag_CONNECT& face : mesh.faces) {
        if (!AreDistinct(face.e)) continue;
        for (const int edge : face.e) inFace[edge] = true;
    }
    for (const int edge : edges) {
        if (!inFace[edge]) mesh.edges[edge].vertex1 = mesh.edges[edge].vertex0;
    }
}

}  // namespace

void RemoveRepeats(Geometry& mesh) {
    const int edgeCount = GatherDistinctEdges(mesh);

    // Faces are by far the largest items, so one pass both renumbers and judges them.
    VertexSetIndex<3> known(mesh.vertexCount(), mesh.faceCount());
    bool anyCleared = false;
    for (tag_CONNECT& face : mesh.faces) {
        for (int& edge : face.e) edge = mesh.edges[edge].work;
        const bool isTriangle = AreDistinct(face.c) && AreDistinct(face.e) && mesh.HasEdges(face);
        if (isTriangle && known.Insert(Sorted(face.c)).isNew) continue;
        ClearFace(mesh, face);
        anyCleared = true;
    }
    mesh.edges.Resize(edgeCount);
    if (anyCleared) RemoveBadEdgesAndFaces(mesh);

    if (mesh.edges.empty()) return KeepVertices(mesh, std::array{0});
    RemoveUnusedVertices(mesh);
}

void RemoveDuplicateQuads(Geometry& mesh) {
    std::optional<VertexSetIndex<4>> known;
    std::vector<int> droppedEdges;
    for (tag_CONNECT& face : mesh.faces) {
        tag_CONNECT* partner = LeadsQuad(face) ? mesh.Partner(face) : nullptr;
        const auto corners = partner ? QuadCorners(face, *partner) : std::nullopt;
        if (!corners) continue;
        if (!known) known.emplace(mesh.vertexCount(), mesh.faceCount() / 2);
        if (known->Insert(*corners).isNew) continue;
        for (tag_CONNECT* half : {&face, partner}) {
            droppedEdges.insert(droppedEdges.end(), half->e.begin(), half->e.end());
            ClearFace(mesh, *half);
        }
    }
    if (droppedEdges.empty()) return;
    // A twin's diagonal would stay as an edge of no face, and a solid with one does not count as closed.
    CollapseUnlessInFace(mesh, droppedEdges);
    RemoveBadEdgesAndFaces(mesh);
}

}  // namespace tsrn
