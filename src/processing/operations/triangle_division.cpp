/*
 * Cuts every triangle of a layer's meshes into three, four or six smaller ones. A Pattern lists
 * the inner edges and the parts by point number, and MeshDivider applies it face by face to build
 * a new Geometry, in which neighbouring faces share the midpoint of their common edge.
 * DivideTriangles then swaps the result into the record, drops what belonged to the old mesh and
 * has the record cleaned.
 */
#include "processing/operations/triangle_division.h"

#include <optional>
#include <vector>

#include "core/large_vector.h"
#include "core/model_change.h"
#include "core/state.h"
#include "processing/material_setters.h"
#include "processing/mesh_edges.h"
#include "processing/vertex_normals.h"

namespace tsrn {
namespace {

/// The points of a divided triangle: its corners, the midpoints of its sides, and its centroid.
enum Point { kA, kB, kC, kAB, kBC, kCA, kG, kPointCount };

// Each side of a part must be a side of the triangle, half of one, or listed in `innerEdges`.
// Otherwise DivideFace would read an edge number left from an earlier face. The parts run round in
// the same direction as A, B, C, so they face the same way as the whole.
struct Pattern {
    bool midpoints;
    bool centroid;
    std::vector<std::array<Point, 2>> innerEdges;
    std::vector<std::array<Point, 3>> faces;
};

Pattern PatternOf(TriangleDivision division) {
    if (division == TriangleDivision::Centroid) {
        return {false, true, {{kA, kG}, {kB, kG}, {kC, kG}}, {{kA, kB, kG}, {kB, kC, kG}, {kC, kA, kG}}};
    }
    if (division == TriangleDivision::Midpoints) {
        return {true,
                false,
                {{kAB, kBC}, {kBC, kCA}, {kCA, kAB}},
                {{kA, kAB, kCA}, {kAB, kB, kBC}, {kBC, kC, kCA}, {kAB, kBC, kCA}}};
    }
    return {true,
            true,
            {{kA, kG}, {kB, kG}, {kC, kG}, {kAB, kG}, {kBC, kG}, {kCA, kG}},
            {{kA, kAB, kG}, {kAB, kB, kG}, {kB, kBC, kG}, {kBC, kC, kG}, {kC, kCA, kG}, {kCA, kA, kG}}};
}

// The result is in the order of Point, so one number finds both a point's vertex and its texture
// coordinates.
std::array<Uv, kPointCount> InterpolateUvs(const std::array<Uv, 3>& uv) {
    const auto between = [](Uv a, Uv b) { return Uv{(a.u + b.u) / 2, (a.v + b.v) / 2}; };
    const Uv centroid{(uv[kA].u + uv[kB].u + uv[kC].u) / 3, (uv[kA].v + uv[kB].v + uv[kC].v) / 3};
    return {uv[kA],  uv[kB], uv[kC], between(uv[kA], uv[kB]), between(uv[kB], uv[kC]), between(uv[kC], uv[kA]),
            centroid};
}

class MeshDivider {
public:
    MeshDivider(Geometry& mesh, TriangleDivision division, bool hasUV)
        : mesh_(mesh),
          pattern_(PatternOf(division)),
          hasUV_(hasUV),
          halvedEdges_(pattern_.midpoints ? mesh.edgeCount() : 0) {}

    // Can be called once only, since the result is moved out. The old vertices go in first and
    // keep their numbers, so a face's corners are valid in the new mesh unchanged.
    Geometry Divide() && {
        for (const tag_FVECTOR& vertex : mesh_.vertices) divided_.AddVertex(vertex.position);
        // Without midpoints the sides stay whole and keep their edge numbers, so the old edges
        // must be in place before inner ones are added.
        if (!pattern_.midpoints) divided_.edges = mesh_.edges;
        for (tag_CONNECT& face : mesh_.faces) {
            // DivideFace and HalveSide need `e[side]` to be the edge from corner `side` to the
            // next one. A face that lacks edges or corners is left out of the result.
            OrderFaceEdges(mesh_, face);
            if (mesh_.HasEdges(face) && mesh_.HasCorners(face)) DivideFace(face);
        }
        return std::move(divided_);
    }

private:
    /// An edge's midpoint and halves, which the faces on both sides share. The first half leads from `start`.
    struct HalvedEdge {
        // Negative until the first face on this edge has halved it.
        int midpoint = -1;
        int start = 0;
        int firstHalf = 0;
    };

    void DivideFace(const tag_CONNECT& face) {
        std::ranges::copy(face.c, vertices_.begin());
        for (int side = 0; side < 3; ++side) {
            if (pattern_.midpoints) {
                HalveSide(face, side);
            } else {
                Join(side, (side + 1) % 3, face.e[side]);
            }
        }
        if (pattern_.centroid)
            vertices_[kG] = divided_.AddVertex((PositionOf(kA) + PositionOf(kB) + PositionOf(kC)) / 3);
        for (const auto [from, to] : pattern_.innerEdges)
            Join(from, to, divided_.AddEdge(vertices_[from], vertices_[to]));

        const auto uvs = hasUV_ ? InterpolateUvs(face.uv) : std::array<Uv, kPointCount>{};
        for (const auto& points : pattern_.faces) {
            tag_CONNECT& part = divided_.faces.Append();
            part.hasUV = hasUV_;
            part.staysFlat = face.staysFlat;
            for (int k = 0; k < 3; ++k) {
                part.c[k] = vertices_[points[k]];
                part.e[k] = edges_[points[k]][points[(k + 1) % 3]];
                part.uv[k] = uvs[points[k]];
            }
        }
    }

    void HalveSide(const tag_CONNECT& face, int side) {
        const int end = (side + 1) % 3;
        // Relies on kAB, kBC and kCA following each other in Point. Side 2 runs from C to A, so
        // `end` is 0 and `middle` is kCA.
        const int middle = kAB + side;
        HalvedEdge& halved = halvedEdges_[face.e[side]];
        if (halved.midpoint < 0) {
            halved.midpoint = divided_.AddVertex((PositionOf(side) + PositionOf(end)) * 0.5);
            halved.start = face.c[side];
            // Only the first half's number is kept, so the second must be added directly after it.
            halved.firstHalf = divided_.AddEdge(face.c[side], halved.midpoint);
            divided_.AddEdge(halved.midpoint, face.c[end]);
        }
        vertices_[middle] = halved.midpoint;
        // Two neighbours usually run along their edge in opposite directions. If the first went
        // from vertex 2 to 5, its first half touches 2; the second face starts at 5, so its
        // starting corner gets the second half.
        const bool sameWay = halved.start == face.c[side];
        Join(sameWay ? side : end, middle, halved.firstHalf);
        Join(sameWay ? end : side, middle, halved.firstHalf + 1);
    }

    // Stored both ways, because two parts that share an inner edge pass along it in opposite
    // directions.
    void Join(int from, int to, int edge) { edges_[from][to] = edges_[to][from] = edge; }
    Vec3 PositionOf(int point) const { return divided_.vertices[vertices_[point]].position; }

    Geometry& mesh_;
    const Pattern pattern_;
    const bool hasUV_;
    LargeVector<HalvedEdge> halvedEdges_;
    Geometry divided_;

    // The face in hand: the vertex at each point, and the edge between each two.
    std::array<int, kPointCount> vertices_{};
    std::array<std::array<int, kPointCount>, kPointCount> edges_{};
};

}  // namespace

// The smoothing angle is settled before the loop, while the records still have the normals that
// the division drops.
void DivideTriangles(TTsrnBase& state, tag_LAYER_DATA& layer, TriangleDivision division) {
    // The parts have no normals, only an angle up to which their edges are smooth.
    SetMaterialSmoothingAngle(layer.material, CreaseAngle(layer, layer.material.smoothingAngle));
    bool hadQuads = false;
    // Created at the first mesh that is divided, so a layer without meshes reports no change. It
    // then lasts to the end of the function.
    std::optional<ModelChange> change;
    for (tag_DXF_DATA& record : layer.records()) {
        if (!record.IsMesh()) continue;
        // Noted before the geometry is replaced, for the rebuilding of quads after the loop.
        hadQuads |= record.quadCount > 0;
        Geometry divided = MeshDivider(record, division, layer.hasUV).Divide();
        if (!change) change.emplace(state.model());
        record.geometry() = std::move(divided);
        record.normalsMode = 0;
        layer.hasVertexColors = false;
        // The linked copy holds the undivided mesh, which an edit tool would otherwise put back.
        record.linked.reset();
        // With a new vertex in each face and on each edge, whatever was repeated shows as vertices that merge.
        state.CleanGeometryRecord(record, {.soundUnlessWelded = division == TriangleDivision::Both});
    }
    if (hadQuads) state.TrianglesToQuads(&layer);
}

}  // namespace tsrn
