/*
 * Closes an open surface by appending a turned-over copy, moving that copy to the base and joining
 * the two rims with walls. BuildSolidFaces appends the surface first and the copy second, so the
 * number of a copied vertex or edge is the original's plus the surface's vertex or edge count, and
 * the wall code depends on this. FindBoundaryEdges supplies the rim with its direction, which
 * decides how the walls are wound.
 */
#include "terrain/from_mesh/solid_from_surface.h"

#include "core/geometry_measures.h"
#include "core/large_vector.h"
#include "core/state.h"
#include "processing/face_orientation.h"

namespace tsrn {
namespace {

constexpr int kNoEdge = -1;

void AppendCopy(Geometry& solid, const Geometry& surface, bool turnedOver) {
    const int vertexOffset = solid.vertexCount();
    const int edgeOffset = solid.edgeCount();
    for (const tag_FVECTOR& vertex : surface.vertices) solid.vertices.Append(vertex);
    for (const tag_EDGE& edge : surface.edges) solid.AddEdge(edge.vertex0 + vertexOffset, edge.vertex1 + vertexOffset);
    for (const tag_CONNECT& face : surface.faces) {
        tag_CONNECT& copy = solid.faces.Append({.e = face.e, .c = face.c, .hasUV = face.hasUV, .uv = face.uv});
        // The offsets were taken before anything was appended, and the indices are shifted before
        // FlipFace, which works on the solid and needs numbers that are valid there.
        for (int& edge : copy.e) edge += edgeOffset;
        for (int& corner : copy.c) corner += vertexOffset;
        if (turnedOver) FlipFace(solid, copy);
    }
}

/// The edge from each boundary vertex to its copy, by vertex.
std::vector<int> AddVerticalEdges(Geometry& solid, const std::vector<BoundaryEdge>& boundary, int vertexCount) {
    // Rim edges can share a vertex; marking the vertices first gives each one a single vertical
    // edge, which neighbouring walls then share.
    std::vector<bool> onBoundary(vertexCount);
    for (const BoundaryEdge& rim : boundary) onBoundary[rim.from] = onBoundary[rim.to] = true;
    std::vector<int> vertical(vertexCount, kNoEdge);
    for (int vertex = 0; vertex < vertexCount; ++vertex) {
        if (onBoundary[vertex]) vertical[vertex] = solid.AddEdge(vertex, vertex + vertexCount);
    }
    return vertical;
}

void AddWalls(Geometry& solid, const Geometry& surface) {
    const std::vector<BoundaryEdge> boundary = FindBoundaryEdges(surface);
    const int toBase = surface.vertexCount();
    const std::vector<int> vertical = AddVerticalEdges(solid, boundary, toBase);
    for (const auto& [edge, from, to] : boundary) {
        const int diagonal = solid.AddEdge(to, from + toBase);
        // The wall runs along the rim from `to` to `from`, against the surface face, as neighbours
        // in a consistent winding must. With 4 surface vertices, a rim from 0 to 1 gives the
        // triangles 1, 0, 4 and 1, 4, 5.
        solid.faces.Append({.e = {edge, vertical[from], diagonal}, .c = {to, from, from + toBase}});
        solid.faces.Append(
            {.e = {diagonal, edge + surface.edgeCount(), vertical[to]}, .c = {to, from + toBase, to + toBase}});
    }
}

}  // namespace

std::vector<BoundaryEdge> FindBoundaryEdges(const Geometry& surface) {
    LargeVector<int> uses(surface.edgeCount());
    std::vector<bool> runsBackward(surface.edgeCount());
    for (const tag_CONNECT& face : surface.faces) {
        for (const int index : face.e) {
            const tag_EDGE& edge = surface.edges[index];
            const auto start = std::ranges::find(face.c, edge.vertex0) - face.c.begin();
            // The corner after vertex0, wrapping round, tells the direction: in corners 7, 3, 9 an
            // edge from 9 to 7 runs forward. Further faces overwrite the flag, but it is read only
            // for edges used once.
            runsBackward[index] = face.c[(start + 1) % face.c.size()] != edge.vertex1;
            ++uses[index];
        }
    }
    std::vector<BoundaryEdge> boundary;
    for (int index = 0; index < surface.edgeCount(); ++index) {
        if (uses[index] != 1) continue;
        BoundaryEdge& rim =
            boundary.emplace_back(BoundaryEdge{index, surface.edges[index].vertex0, surface.edges[index].vertex1});
        if (runsBackward[index]) std::swap(rim.from, rim.to);
    }
    return boundary;
}

Geometry BuildSolidFaces(const Geometry& surface, const BasePosition& basePosition) {
    Geometry solid;
    if (!surface.IsMesh()) return solid;
    AppendCopy(solid, surface, /*turnedOver=*/false);
    AppendCopy(solid, surface, /*turnedOver=*/true);
    for (int vertex = 0; vertex < surface.vertexCount(); ++vertex) {
        solid.vertices[surface.vertexCount() + vertex].position = basePosition(vertex);
    }
    AddWalls(solid, surface);
    SurfaceSums sums;
    sums.Add(solid);
    // With the copy on the other side of the surface all faces look inward, which shows as a
    // negative volume.
    if (sums.HasVolume() && sums.volume() < 0) FlipRecordFaces(solid);
    return solid;
}

void BuildSolidFromGrid(TTsrnBase& state, tag_DXF_DATA& record, const BasePosition& basePosition) {
    if (state.Failed() || !record.IsMesh()) return;
    state.ShowStatusText("Find Boundary Edges", StatusMode::OncePerSecond);
    // The solid is built apart from the record and assigned when complete, because basePosition
    // may still read the record's old vertices, as the flat base does.
    record.geometry() = BuildSolidFaces(record, basePosition);
    state.CleanGeometryRecord(record);
    state.ClearStatusText();
    if (!state.Failed()) state.TrianglesToQuads();
}

}  // namespace tsrn
