/*
 * Builds surfaces from the two kinds of polyline that hold a mesh. A polygon mesh is a grid whose
 * faces follow from its row and column counts, so only vertices are read from the nodes. A
 * polyface mesh lists its faces as nodes of their own, which name vertices by number. Both count
 * their triangles and quads once the faces stand.
 */
#include "formats/dxf/entities/mesh_entities.h"

#include "core/geometry_measures.h"
#include "core/state.h"
#include "formats/dxf/entities/curves.h"
#include "processing/drawing/block_inserter.h"
#include "processing/face_orientation.h"
#include "processing/mesh_edges.h"
#include "processing/quad_counts.h"

namespace tsrn::dxf {
namespace {

/// -1 when the index names no vertex, as 0 does: a record with two indices is only a line between faces.
int PolyfaceVertex(const Geometry& mesh, int index) {
    // Numbers start at 1 and their sign is dropped, so -3 names vertex 2. The wider type keeps the
    // lowest int from overflowing in abs.
    const std::int64_t vertex = std::abs(std::int64_t{index}) - 1;
    return vertex < mesh.vertexCount() ? static_cast<int>(vertex) : -1;
}

void AddFaceRecord(const std::array<int, 4>& indices, Geometry& mesh) {
    const int a = PolyfaceVertex(mesh, indices[0]);
    const int b = PolyfaceVertex(mesh, indices[1]);
    const int c = PolyfaceVertex(mesh, indices[2]);
    const int d = PolyfaceVertex(mesh, indices[3]);
    if (a < 0 || b < 0 || c < 0) return;
    if (d < 0) {
        mesh.faces.Append({.c = {c, b, a}});
        return;
    }
    // Partners are numbered from 1: with four faces present, the halves become 5 and 6 and name
    // each other. They run along the shared diagonal in opposite directions.
    const int firstNumber = mesh.faceCount() + 1;
    mesh.faces.Append({.c = {c, b, a}, .partner = firstNumber + 1, .quadHead = QuadHead::First});
    mesh.faces.Append({.c = {a, d, c}, .partner = firstNumber, .quadHead = QuadHead::Second});
}

/// The order of rows and columns does not tell which side of a body is its outside.
void TurnBodyOutward(Geometry& mesh, GridClosure closure) {
    SurfaceSums sums;
    sums.Add(mesh);
    // An open sheet has no outside and keeps its order, unless its sums balance as those of a
    // closed body do.
    const bool isBody = (closure != GridClosure::Open || sums.IsBalanced()) && sums.HasVolume();
    if (isBody && sums.volume() < 0) FlipRecordFaces(mesh);
}

}  // namespace

void ConvertPolygonMesh(TTsrnBase& state, ExpansionBudget& budget, const Entity& polyline, Geometry& mesh) {
    constexpr std::uint64_t kCostPerVertex = 3;
    const std::uint64_t count = std::uint64_t{1} * polyline.meshRows() * polyline.meshColumns();
    const std::uint64_t listed = std::min<std::uint64_t>(count, polyline.nodes.size());
    // Only vertices that the file does not list are charged to the budget, as a short file can
    // announce a huge grid. When it is refused, the mesh stays empty.
    if (listed == 0 || !SpendOnCopies(state, budget, kCostPerVertex, count - listed)) return;

    for (const tag_VERTEX_NODE& node : std::span(polyline.nodes).first(listed)) mesh.AddVertex(node.position);
    mesh.vertices.Resize(static_cast<int>(count));
    // The cast needs GridClosure to use the same bits as the polyline's flags, kPolygonMesh
    // included.
    const auto closure = static_cast<GridClosure>(kPolygonMesh | (polyline.flags() & (kClosed | kClosedInN)));
    BuildCountedGrid(mesh, polyline.meshRows(), closure);
    TurnBodyOutward(mesh, closure);
}

void ConvertPolyfaceMesh(TTsrnBase& state, const Entity& polyline, tag_DXF_DATA& mesh) {
    // All vertices go in before any face, since PolyfaceVertex checks against the vertices
    // present.
    for (const tag_VERTEX_NODE& node : polyline.nodes) {
        if (node.flags == kPolyfaceVertex) mesh.AddVertex(node.position);
    }
    for (const tag_VERTEX_NODE& node : polyline.nodes) {
        if (node.flags == kFaceRecord) AddFaceRecord(node.faceIndices, mesh);
    }
    BuildEdgesFromFaces(mesh);
    CountTrianglesAndQuads(mesh);
    state.CleanGeometryRecord(mesh);
}

}  // namespace tsrn::dxf
