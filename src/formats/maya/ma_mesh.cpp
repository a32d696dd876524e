// The mesh node of a layer or a landscape. Its faces name edges rather than vertices.
#include <algorithm>
#include <optional>

#include "core/axes.h"
#include "core/state.h"
#include "formats/maya/ma_arrays.h"
#include "formats/maya/ma_scene.h"
#include "processing/compaction.h"
#include "processing/mesh_edges.h"
#include "processing/vertex_normals.h"

namespace tsrn::maya {
namespace {

struct Side {
    int edge = 0;
    bool forward = false;
};

using Sides = std::array<Side, WrittenPolygon::kMaxCorners>;

// Looks through the three edges of one triangle for the one that joins two vertices, in either
// direction. `forward` tells whether the edge is stored as running from `from` to `to`. Missing
// and unsound edges are passed over, and the result is empty if none fits.
std::optional<Side> FindSide(const Geometry& mesh, const tag_CONNECT& face, int from, int to) {
    for (const int index : face.e) {
        const tag_EDGE* edge = mesh.edges.Get(index);
        if (!edge || !IsSoundEdge(mesh, *edge)) continue;
        if (edge->vertex0 == from && edge->vertex1 == to) return Side{index, true};
        if (edge->vertex0 == to && edge->vertex1 == from) return Side{index, false};
    }
    return std::nullopt;
}

/// The edge from each corner to the next. A polygon that lacks one cannot be written.
std::optional<Sides> FindSides(const Geometry& mesh, const WrittenPolygon& polygon) {
    Sides sides;
    for (int k = 0; k < polygon.size(); ++k) {
        const int from = polygon.vertex(k);
        // The remainder closes the loop: in a quad, corner 3 is joined to corner 0.
        const int to = polygon.vertex((k + 1) % polygon.size());
        std::optional<Side> side = FindSide(mesh, polygon.face(), from, to);
        // A quad is made of two triangles, so a side that the first one lacks is sought in its
        // partner. `partner` counts from one, hence the subtraction.
        if (!side && polygon.IsQuad()) side = FindSide(mesh, mesh.faces[polygon.face().partner - 1], from, to);
        if (!side) return std::nullopt;
        sides[k] = *side;
    }
    return sides;
}

/// What is written of one record: the polygons that close, and their sides, which leaves out the diagonals of quads.
struct EdgeLoops {
    EdgeLoops(const Geometry& mesh, QuadMode quads) : edges(mesh.edgeCount()) {
        ForEachPolygon(mesh, quads, CornerOrder::Reversed, [&](const WrittenPolygon& polygon) {
            const std::optional<Sides> sides = FindSides(mesh, polygon);
            // A polygon left out here adds to neither count. `LayerArrays::ForEachFace` applies
            // the same test, which keeps the declared sizes equal to the entries written.
            if (!sides) return;
            ++count;
            cornerCount += polygon.size();
            for (int k = 0; k < polygon.size(); ++k) edges.Add((*sides)[k].edge);
        });
        // Numbering has to wait until the sides of all polygons are in. It gives the kept edges
        // consecutive numbers, without gaps for the diagonals.
        edges.Number();
    }

    // Indexed with an edge of the record, it gives that edge's number among the written ones;
    // `members` gives the record's indices back.
    IndexSubset edges;
    int count = 0;
    // The sum of the polygons' corners, which is the number of normals to declare.
    int cornerCount = 0;
    int firstEdge = 0;  ///< In the layer's list.
};

void WriteUvEntry(RangedArray& array, const NumberFormat& format, const Uv& uv) {
    array.Add(format(uv.u), ' ', format(uv.v));
}

void WriteVertexEntry(RangedArray& array, const NumberFormat& coord, const Vec3& point) {
    array.Add(coord(point.x), ' ', coord(point.y), ' ', coord(point.z));
}

void WriteEdgeEntry(RangedArray& array, int from, int to) {
    array.Add(from, ' ', to, " 0");
}

/// `list` calls the function that it is given with each pair.
template <class List>
void WriteUvSet(const MaScene& scene, int count, List list) {
    const NumberFormat format = scene.state.SetUvFormat();
    scene.out.LineAt(1, R"(setAttr ".uvst[0].uvsn" -type "string" "map1";)");
    // `count` must equal the number of pairs that `list` passes on, as the array closes its last
    // statement by it.
    RangedArray array(scene.out, RangedArray::kUvs, count);
    list([&](const Uv& uv) { WriteUvEntry(array, format, uv); });
    scene.out.LineAt(1, R"(setAttr ".cuvs" -type "string" "map1";)");
}

// Joins all mesh records of a layer into one Maya mesh. The constructor only counts, because each
// array states its size before its entries; `Write` then goes through the same records in the same
// order, so that indices agree between the arrays.
class LayerArrays {
public:
    LayerArrays(const MaScene& scene, const OutputLayer& layer) : scene_(scene), out_(scene.out), layer_(layer) {
        for (const OutputRecord& mesh : layer.meshes) {
            EdgeLoops& loops = loops_.emplace_back(mesh.record, mesh.quads);
            // Two records with 12 and 18 kept edges start at 0 and 12, and the layer has 30.
            loops.firstEdge = edgeCount_;
            edgeCount_ += loops.edges.size();
            faceCount_ += loops.count;
            cornerCount_ += loops.cornerCount;
        }
    }

    void Write() {
        if (scene_.HasUvs(layer_)) WriteUvs();
        WriteVertices();
        WriteEdges();
        const auto hasNormals = [&](const OutputRecord& mesh) {
            return mesh.record.normalsMode != 0 || layer_.layer.material.smoothing;
        };
        // One record with normals, or a smooth material, is enough for the normals of the whole
        // layer to be written, since the array covers the corners of all its records.
        if (scene_.state.options.writeVertexNormals && std::ranges::any_of(layer_.meshes, hasNormals)) WriteNormals();
        WriteFaces();
    }

private:
    // The index comes from the address, so `mesh` must be an element of `layer_.meshes` itself and
    // not a copy. `loops_` has one entry for each of them, in the same order.
    const EdgeLoops& LoopsOf(const OutputRecord& mesh) const { return loops_[&mesh - layer_.meshes.data()]; }

    void WriteUvs() {
        int count = 0;
        for (const OutputRecord& mesh : layer_.meshes) count += mesh.uvs.size();
        WriteUvSet(scene_, count, [&](auto add) {
            for (const OutputRecord& mesh : layer_.meshes) {
                for (const tag_WELD_UV& entry : mesh.uvs.entries) add(entry.uv);
            }
        });
    }

    void WriteVertices() {
        const NumberFormat coord = scene_.state.SetCoordFormat();
        RangedArray array(out_, RangedArray::kVertices, scene_.lists.VertexCount(layer_.meshes));
        scene_.lists.WriteVertexList(layer_.meshes,
                                     [&](const ListedVertex& vertex) { WriteVertexEntry(array, coord, vertex.point); });
    }

    void WriteEdges() {
        RangedArray array(out_, RangedArray::kEdges, edgeCount_);
        // Edges name vertices within their own record. After a first record of 8 vertices, edge 0
        // to 3 of the second is written as 8 to 11.
        int base = 0;
        for (const OutputRecord& mesh : layer_.meshes) {
            for (const int index : LoopsOf(mesh).edges.members()) {
                const tag_EDGE& edge = mesh.record.edges[index];
                WriteEdgeEntry(array, base + edge.vertex0, base + edge.vertex1);
            }
            base += mesh.record.vertexCount();
        }
    }

    /// Those that close, with their sides.
    template <class Visit>
    void ForEachFace(Visit visit) const {
        scene_.lists.WriteFaceList(layer_, {}, [&](const ListedFace& face) {
            if (const std::optional<Sides> sides = FindSides(face.mesh.record, face.polygon)) visit(face, *sides);
        });
    }

    /// One for each corner, in the order of the faces.
    void WriteNormals() {
        for (const OutputRecord& mesh : layer_.meshes) {
            // Records that have no normals get them before the faces are walked, because the loop
            // below reads one at every corner.
            if (mesh.record.normalsMode == 0) SetWrittenNormals(mesh.record, layer_.layer.material);
        }
        const NumberFormat format = scene_.state.SetNormalFormat();
        RangedArray array(out_, RangedArray::kNormals, cornerCount_);
        ForEachFace([&](const ListedFace& face, const Sides&) {
            for (int k = 0; k < face.polygon.size(); ++k) {
                const auto [x, y, z] = scene_.lists.OutputDirection(face.polygon.normal(k));
                array.Add(format(x), ' ', format(y), ' ', format(z));
            }
        });
    }

    void WriteFaces() {
        FaceArray array(out_, faceCount_);
        const bool withUvs = scene_.HasUvs(layer_);
        ForEachFace([&](const ListedFace& face, const Sides& sides) {
            const EdgeLoops& loops = LoopsOf(face.mesh);
            const std::size_t size = face.corners.size();
            std::array<int, WrittenPolygon::kMaxCorners> edges{}, uvs{};
            for (std::size_t k = 0; k < size; ++k) {
                // Edge number 5 of a record that starts at 12 becomes 17. A face that runs against
                // it names it as -18; the extra one lets edge 0 be reversed too.
                const int number = loops.firstEdge + loops.edges[sides[k].edge];
                edges[k] = sides[k].forward ? number : FaceArray::Backward(number);
                uvs[k] = face.corners[k].uv;
            }
            // Records with and without texture coordinates can share a layer. Faces of the latter
            // pass an empty span and so get no "mu" part.
            array.WriteFaceEntry({edges.data(), size}, {uvs.data(), withUvs && !face.mesh.uvs.empty() ? size : 0});
        });
    }

    const MaScene& scene_;
    OutputFile& out_;
    const OutputLayer& layer_;
    std::vector<EdgeLoops> loops_;
    int edgeCount_ = 0;
    int faceCount_ = 0;
    int cornerCount_ = 0;
};

// The landscape's counterpart of `LayerArrays`. Cells are written as quads, so both the edge count
// and the edge walk leave the diagonals out. Texture coordinates come from the same walk as the
// vertices, one for each, so a vertex number serves for both.
void WriteGridArrays(const MaScene& scene, const LandscapeOutput& grid) {
    if (grid.textured()) {
        WriteUvSet(scene, grid.vertexCount(),
                   [&](auto add) { grid.WriteLandscapeVertices([&](const GridVertex& vertex) { add(vertex.uv); }); });
    }

    const NumberFormat coord = scene.state.SetCoordFormat();
    RangedArray vertices(scene.out, RangedArray::kVertices, grid.vertexCount());
    grid.WriteLandscapeVertices([&](const GridVertex& vertex) {
        WriteVertexEntry(vertices, coord, FromModelAxes(vertex.position, AxisOrder::XzMinusY));
    });

    RangedArray edges(scene.out, RangedArray::kEdges, grid.edgeCount(Diagonals::Without));
    grid.WriteLandscapeEdges(Diagonals::Without, [&](int from, int to) { WriteEdgeEntry(edges, from, to); });

    FaceArray faces(scene.out, grid.cellCount());
    grid.WriteLandscapeFaces([&](const GridCell& cell) {
        // The grid's edges run east and north.
        const CellEdges sides = grid.EdgesOfCell(cell.column, cell.row, Diagonals::Without);
        // The loop starts at the south-east corner and goes up the east side, back along the
        // north, down the west and along the south. North and west are therefore run against their
        // direction. The texture coordinates below must begin at the same corner and go the same
        // way round.
        const std::array loop{sides.east, FaceArray::Backward(sides.north), FaceArray::Backward(sides.west),
                              sides.south};
        const std::array uvs{cell.se.number, cell.ne.number, cell.nw.number, cell.sw.number};
        faces.WriteFaceEntry(loop, {uvs.data(), grid.textured() ? uvs.size() : 0});
    });
}

}  // namespace

void WriteMeshNode(const MaScene& scene, const OutputLayer& layer) {
    const std::string& name = layer.layer.exportName;
    scene.out.Line("createNode mesh -n \"{0}_Shape\" -p \"{0}\";", name);
    scene.out.LineAt(1, "setAttr -k off \".v\";");
    // Maya shows a mesh from both sides unless told otherwise, so only the single-sided case needs
    // a line.
    if (!scene.state.options.doubleSidedFaces && !layer.layer.material.doubleSided) {
        scene.out.LineAt(1, "setAttr \"{}_Shape.doubleSided\" off;", name);
    }
    // A landscape's layer has no mesh records, so its arrays come from the grid.
    scene.grid ? WriteGridArrays(scene, *scene.grid) : LayerArrays(scene, layer).Write();
}

}  // namespace tsrn::maya
