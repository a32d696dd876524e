/*
 * Cuts closed outlines into triangles, and can strip a filled one down to a plain mesh.
 * FillOutline picks a method by the number of corners, rebuilds the edges as a closed chain and
 * then links the faces to them. Both methods give faces that name the outline's own vertices by
 * number, so the vertices must keep their order throughout.
 */
#include "tools/outlines/outline_fill.h"

#include <numeric>

#include "core/geometry_measures.h"
#include "processing/compaction.h"
#include "processing/mesh_edges.h"
#include "processing/triangulation/plane_sweep.h"
#include "processing/triangulation/polygon_intake.h"
#include "processing/vertex_set_index.h"
#include "tools/outlines/outline_chain.h"

namespace tsrn {
namespace {

tag_CONNECTS CutSmallLoop(TTsrnBase& state, const Geometry& outline) {
    std::vector<int> corners(outline.vertexCount());
    std::iota(corners.begin(), corners.end(), 0);
    const auto repeats = [&](int a, int b) { return outline.vertices[a].position == outline.vertices[b].position; };
    // Corners that repeat the one before are left out, but the rest keep their vertex numbers. For
    // the places A A B C A, 0 1 2 3 4 becomes 0 2 3 4, and the next line makes it 0 2 3.
    corners.erase(std::unique(corners.begin(), corners.end(), repeats), corners.end());
    if (corners.size() > 1 && repeats(corners.front(), corners.back())) corners.pop_back();

    Geometry fill;
    PolygonIntake(state, outline.vertices, fill, IntakeEdges::None).AddPolygonToWorkArrays({.corners = corners});
    // A copy has none of the spare room, and the outline is kept for as long as its solid.
    return fill.faces;
}

tag_CONNECTS CutLargeLoop(const Geometry& outline) {
    const OutlineLoop loop = PositionsOf(outline);
    const bool clockwise = SignedArea(loop) < 0;
    tag_CONNECTS faces;
    for (std::array<int, 3> corners : TriangulateBySweep(loop)) {
        if (clockwise) std::ranges::reverse(corners);
        faces.Append({.c = corners});
    }
    return faces;
}

/// Has the faces name the edges of the chain, and adds an edge for each side that is not on it.
void LinkFacesToChain(Geometry& filled) {
    VertexSetIndex<2> known(filled.vertexCount(), filled.edgeCount() + filled.faceCount());
    const auto edgeBetween = [&](int a, int b) { return known.Insert({std::min(a, b), std::max(a, b)}); };
    // Entered first, the chain edges get the numbers they have in the outline. In a square these
    // are 0 to 3, and the faces 0 1 2 and 0 2 3 then share the new side 0-2 as edge 4.
    for (const tag_EDGE& edge : filled.edges) edgeBetween(edge.vertex0, edge.vertex1);
    for (tag_CONNECT& face : filled.faces) {
        for (int side = 0; side < 3; ++side) {
            const int from = face.c[side];
            const int to = face.c[(side + 1) % 3];
            const auto [number, isNew] = edgeBetween(from, to);
            if (isNew) filled.AddEdge(from, to);
            face.e[side] = number;
        }
    }
}

}  // namespace

bool FillOutline(TTsrnBase& state, Geometry& outline) {
    if (!outline.faces.empty()) return false;
    const bool large = std::cmp_greater(outline.vertexCount(), kMostCornersWithoutSweep);
    // The faces are cut before anything is changed, so an outline that yields none is left as it
    // was.
    tag_CONNECTS faces = large ? CutLargeLoop(outline) : CutSmallLoop(state, outline);
    if (faces.empty()) return false;

    BuildChain(outline, ChainEnds::Closed);
    outline.faces = std::move(faces);
    LinkFacesToChain(outline);
    return true;
}

bool FillOutline(TTsrnBase& state, tag_DXF_DATA& record) {
    if (!FillOutline(state, record.geometry())) return false;
    record.entityCode = 0;
    record.kind = RecordKind::Mesh;
    return true;
}

void DropOutlineChain(Geometry& filled) {
    // Edges are about to be rebuilt from the faces, so an outline without any would lose its
    // lines.
    if (filled.faces.empty()) return;
    BuildEdgesFromFaces(filled);
    RemoveUnusedVertices(filled);
}

}  // namespace tsrn
