/*
 * Splits one edge of a record at its midpoint. DivideEdge sends a chain without faces to
 * DivideOutlineEdge, which inserts the vertex in its place and has the chain built again; other
 * records go to DivideMeshEdge, which appends the vertex and then cuts the faces on the edge. The
 * vertex has to be in before a MeshEdgeDivision is made, since that takes the mesh's last vertex
 * as the middle.
 */
#include "tools/editing/edge_division.h"

#include <map>
#include <numeric>

#include "processing/face_normals.h"
#include "processing/mesh_edges.h"
#include "processing/quad_counts.h"
#include "tools/editing/vertex_editing.h"
#include "tools/outlines/outline_chain.h"

namespace tsrn {
namespace {

Uv Halfway(const Uv& a, const Uv& b) {
    return {std::midpoint(a.u, b.u), std::midpoint(a.v, b.v)};
}

Rgba Halfway(const Rgba& a, const Rgba& b) {
    return {std::midpoint(a.r, b.r), std::midpoint(a.g, b.g), std::midpoint(a.b, b.b), std::midpoint(a.a, b.a)};
}

// The undo copy gets the vertex at the same index, so that both lists stay numbered alike.
void InsertMiddleVertex(tag_DXF_DATA& record, const tag_EDGE& edge, int place) {
    const tag_FVECTOR &a = record.vertices[edge.vertex0], &b = record.vertices[edge.vertex1];
    const tag_FVECTOR middle{.position = (a.position + b.position) / 2, .uv = Halfway(a.uv, b.uv)};
    if (tag_FVECTORS* backup = VertexBackup(record)) backup->Insert(place, middle);
    record.vertices.Insert(place, middle);
}

/// Cuts in two the edge from `a` to `b`, at the mesh's last vertex, and then the faces on it.
class MeshEdgeDivision {
public:
    MeshEdgeDivision(Geometry& mesh, int edge)
        : mesh_(mesh), a_(mesh.edges[edge].vertex0), b_(mesh.edges[edge].vertex1), middle_(mesh.vertexCount() - 1) {
        mesh_.edges[edge].vertex1 = middle_;
        edgesFromMiddle_[a_] = edge;
        const int rest = EdgeFromMiddle(b_);
        mesh_.edges[rest].part = mesh_.edges[edge].part;
        DivideClosedLines();
    }

    void DivideFaces() {
        // The count is taken before any face is cut, so the halves appended on the way are not
        // visited.
        for (int index = 0, count = mesh_.faceCount(); index < count; ++index) {
            const std::array<int, 3>& corners = mesh_.faces[index].c;
            const auto atA = static_cast<int>(std::ranges::find(corners, a_) - corners.begin());
            const auto atB = static_cast<int>(std::ranges::find(corners, b_) - corners.begin());
            if (atA < 3 && atB < 3 && atA != atB) DivideFace(index, atA, atB);
        }
    }

private:
    void DivideClosedLines() {
        std::vector<int>& corners = mesh_.closedLines;
        for (std::size_t i = 1; i < corners.size(); ++i) {
            // With the edge 2-5 and the middle 9, the corners 5, 2 become 5, 9, 2. The next pair
            // then starts at the middle and cannot match again.
            if (std::minmax(corners[i - 1], corners[i]) == std::minmax(a_, b_))
                corners.insert(corners.begin() + i, middle_);
        }
    }

    void DivideFace(int index, int atA, int atB) {
        TakeQuadApart(mesh_, mesh_.faces[index]);
        OrderFaceEdges(mesh_, mesh_.faces[index]);
        // A copy, because both halves are made from the uncut face after its slot is overwritten.
        // Corners (a, b, c) give (a, middle, c) and (middle, b, c), so both keep the winding.
        const tag_CONNECT whole = mesh_.faces[index];
        mesh_.faces[index] = Half(whole, atA, atB);
        mesh_.faces.Append(Half(whole, atB, atA));
        for (std::vector<Rgb8>* colors : {&mesh_.faceRGB, &mesh_.faceReflect, &mesh_.faceFilter}) {
            if (index < std::ssize(*colors)) colors->push_back((*colors)[index]);
        }
    }

    /// The face with one end of the edge moved to the middle, so that it runs as before.
    tag_CONNECT Half(const tag_CONNECT& whole, int kept, int moved) {
        tag_CONNECT half = whole;
        half.c[moved] = middle_;
        half.uv[moved] = Halfway(whole.uv[kept], whole.uv[moved]);
        half.color[moved] = Halfway(whole.color[kept], whole.color[moved]);
        half.normal[moved] = FaceNormalF(mesh_, whole);
        // Edge k of a face joins corners k and k + 1, so moving one corner replaces the edge
        // before it and the one after it; the third stays.
        const int before = (moved + 2) % 3;
        half.e[before] = EdgeFromMiddle(half.c[before]);
        half.e[moved] = EdgeFromMiddle(half.c[(moved + 1) % 3]);
        return half;
    }

    // One edge per far vertex: the two halves of a face, and neighbouring faces, share it instead
    // of adding doubles. The index noted is the one AddEdge is about to fill.
    int EdgeFromMiddle(int vertex) {
        const auto [entry, isNew] = edgesFromMiddle_.try_emplace(vertex, mesh_.edgeCount());
        if (isNew) mesh_.AddEdge(middle_, vertex);
        return entry->second;
    }

    Geometry& mesh_;
    int a_;
    int b_;
    int middle_;
    std::map<int, int> edgesFromMiddle_;
};

void DivideOutlineEdge(tag_DXF_DATA& outline, int edge) {
    // Read before the insertion, while the edges still match the vertices.
    const ChainEnds ends = IsClosedChain(outline) ? ChainEnds::Closed : ChainEnds::Open;
    InsertMiddleVertex(outline, outline.edges[edge], edge + 1);
    BuildChain(outline, ends);
}

void DivideMeshEdge(tag_DXF_DATA& mesh, int edge) {
    InsertMiddleVertex(mesh, mesh.edges[edge], mesh.vertexCount());
    MeshEdgeDivision(mesh, edge).DivideFaces();
    CountTrianglesAndQuads(mesh);
}

}  // namespace

void DivideEdge(tag_DXF_DATA& record, int edge) {
    const tag_EDGE& ends = record.edges[edge];
    if (!record.vertices.Contains(ends.vertex0) || !record.vertices.Contains(ends.vertex1)) return;
    record.faces.empty() && IsChain(record) ? DivideOutlineEdge(record, edge) : DivideMeshEdge(record, edge);
}

}  // namespace tsrn
