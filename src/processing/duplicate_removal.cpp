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

/// Leaves one edge for each pair of representatives, and returns what became of each old edge.
std::vector<int> MergeEdges(Geometry& mesh, std::span<const int> representatives) {
    std::vector<int> newNumbers(mesh.edgeCount(), kCollapsed);
    VertexSetIndex<2> known(mesh.vertexCount(), mesh.edgeCount());
    int kept = 0;
    for (int index = 0; index < mesh.edgeCount(); ++index) {
        tag_EDGE edge = mesh.edges[index];
        edge.vertex0 = representatives[edge.vertex0];
        edge.vertex1 = representatives[edge.vertex1];
        if (edge.vertex0 == edge.vertex1) continue;
        const auto [low, high] = std::minmax(edge.vertex0, edge.vertex1);
        const auto [number, isNew] = known.Insert({low, high});
        newNumbers[index] = number;
        if (isNew) mesh.edges[kept++] = edge;
    }
    mesh.edges.Resize(kept);
    return newNumbers;
}

/// The four corners of a quad, rising; none for two triangles that do not share a side.
std::optional<std::array<int, 4>> QuadCorners(const tag_CONNECT& first, const tag_CONNECT& second) {
    std::array<int, 6> all{};
    const std::array<int, 3> a = Sorted(first.c), b = Sorted(second.c);
    const auto end = std::set_union(a.begin(), a.end(), b.begin(), b.end(), all.begin());
    if (end - all.begin() != 4) return std::nullopt;
    return std::array{all[0], all[1], all[2], all[3]};
}

}  // namespace

void MergeVerticesAndRepeats(Geometry& mesh, std::span<const int> representatives) {
    const std::vector<int> edgeNumbers = MergeEdges(mesh, representatives);

    IndexSubset vertices = UsedVertices(mesh);
    if (mesh.edges.empty()) vertices.Add(0);
    if (!vertices.IsWholeArray()) {
        CompactVertexArrays(mesh, vertices);
        for (tag_EDGE& edge : mesh.edges) {
            edge.vertex0 = vertices[edge.vertex0];
            edge.vertex1 = vertices[edge.vertex1];
        }
    }

    // Faces are by far the largest items, so one pass both renumbers and judges them.
    VertexSetIndex<3> known(mesh.vertexCount(), mesh.faceCount());
    CompactFaces(mesh, IndexSubset::Where(mesh.faces, [&](tag_CONNECT& face) {
                     for (int& edge : face.e) edge = edgeNumbers[edge];
                     for (int& corner : face.c) corner = vertices[representatives[corner]];
                     return AreDistinct(face.c) && AreDistinct(face.e) && mesh.HasEdges(face) &&
                            known.Insert(Sorted(face.c)).isNew;
                 }));
}

void RemoveDuplicateQuads(Geometry& mesh) {
    std::optional<VertexSetIndex<4>> known;
    bool repeats = false;
    for (tag_CONNECT& face : mesh.faces) {
        tag_CONNECT* partner = LeadsQuad(face) ? mesh.Partner(face) : nullptr;
        const auto corners = partner ? QuadCorners(face, *partner) : std::nullopt;
        if (!corners) continue;
        if (!known) known.emplace(mesh.vertexCount(), mesh.faceCount() / 2);
        if (known->Insert(*corners).isNew) continue;
        ClearFace(mesh, face);
        ClearFace(mesh, *partner);
        repeats = true;
    }
    if (repeats) RemoveBadEdgesAndFaces(mesh);
}

}  // namespace tsrn
