/*
 * Copies chosen edges or faces of a pool into a geometry of their own. Three index sets gather the
 * vertices, edges and faces in use; once numbered, they translate a pool index into its place in
 * the copy. The sets are cleared and used again by each call, so an extractor can serve only one
 * call at a time. `LayerExtractor` sorts the faces by layer once and then has them copied layer by
 * layer.
 */
#include "processing/layer_extraction.h"

#include "processing/mesh_edges.h"
#include "processing/quad_counts.h"

namespace tsrn {
namespace {

/// Whether a face's edges span a triangle. Its corners are not asked, since some readers leave them for later.
bool SpansTriangle(const Geometry& mesh, const tag_CONNECT& face) {
    // These tests come first because the lines below use the edge indices without checking them.
    if (!AreDistinct(face.e) || !mesh.HasEdges(face)) return false;
    for (const int edge : face.e) {
        if (!IsSoundEdge(mesh, mesh.edges[edge])) return false;
    }
    const tag_EDGE& first = mesh.edges[face.e[0]];
    const tag_EDGE& second = mesh.edges[face.e[1]];
    // Two edges over the same pair of vertices enclose nothing, whichever way they run: 4 to 7 and
    // 7 to 4 both give (4, 7).
    return std::minmax(first.vertex0, first.vertex1) != std::minmax(second.vertex0, second.vertex1);
}

// The colour list may be shorter than the face list. Since the members ascend, only faces at the
// end go without, and the rest still match: with 5 colours and faces 2, 4 and 7, the copy has
// colours for its faces 0 and 1.
std::vector<Rgb8> CopyFaceColors(const std::vector<Rgb8>& colors, const IndexSubset& faces) {
    std::vector<Rgb8> copy;
    for (const int index : faces.members()) {
        if (index < std::ssize(colors)) copy.push_back(colors[index]);
    }
    return copy;
}

}  // namespace

GeometryExtractor::GeometryExtractor(const Geometry& pool)
    : pool_(pool), vertices_(pool.vertexCount()), edges_(pool.edgeCount()), faces_(pool.faceCount()) {}

Geometry GeometryExtractor::Lines(std::span<const int> edgeIndices) {
    Clear();
    for (const int index : edgeIndices) {
        if (pool_.edges.Contains(index) && IsSoundEdge(pool_, pool_.edges[index])) AddEdge(index);
    }
    return CopyVerticesAndEdges();
}

Geometry GeometryExtractor::Faces(std::span<const int> faceIndices) {
    Clear();
    Prefetch(faceIndices);
    for (const int index : faceIndices) {
        const tag_CONNECT* face = pool_.faces.Get(index);
        if (!face || !SpansTriangle(pool_, *face)) continue;
        faces_.Add(index);
        for (const int edge : face->e) AddEdge(edge);
    }
    // `CopyFace` looks up quad partners among the chosen faces, so all of them must be numbered
    // before the first is copied.
    faces_.Number();

    Geometry mesh = CopyVerticesAndEdges();
    mesh.faces.Reserve(faces_.size());
    for (const int index : faces_.members()) mesh.faces.Append(CopyFace(index));
    mesh.faceRGB = CopyFaceColors(pool_.faceRGB, faces_);
    mesh.faceReflect = CopyFaceColors(pool_.faceReflect, faces_);
    mesh.faceFilter = CopyFaceColors(pool_.faceFilter, faces_);
    // Counted on the finished copy, since `CopyFace` may have changed quad links.
    CountQuadPairs(mesh);
    return mesh;
}

/// The faces of a small choice may lie all over the pool. Asked for together, they arrive in a fraction of the time.
void GeometryExtractor::Prefetch(std::span<const int> faceIndices) const {
    constexpr std::size_t kMostInCache = 1000;
    // In a larger choice, the first faces could be pushed out of the cache again before they are
    // used.
    if (faceIndices.size() > kMostInCache) return;
    for (const int index : faceIndices) {
        const tag_CONNECT* face = pool_.faces.Get(index);
        if (!face) continue;
        // A prefetch is only a hint and does not fault on a bad address, so the results of `Get`
        // below need no test.
        __builtin_prefetch(&face->normal);
        __builtin_prefetch(&face->faceColor);
        for (const int edge : face->e) {
            __builtin_prefetch(pool_.edges.Get(edge));
            edges_.Prefetch(edge);
        }
        for (const int corner : face->c) {
            __builtin_prefetch(pool_.vertices.Get(corner));
            vertices_.Prefetch(corner);
        }
        faces_.Prefetch(index);
    }
}

void GeometryExtractor::Clear() {
    vertices_.Clear();
    edges_.Clear();
    faces_.Clear();
}

void GeometryExtractor::AddEdge(int index) {
    edges_.Add(index);
    vertices_.Add(pool_.edges[index].vertex0);
    vertices_.Add(pool_.edges[index].vertex1);
}

Geometry GeometryExtractor::CopyVerticesAndEdges() {
    vertices_.Number();
    edges_.Number();
    Geometry copy;
    copy.vertices.Reserve(vertices_.size());
    copy.edges.Reserve(edges_.size());
    for (const int index : vertices_.members()) copy.AddVertex(pool_.vertices[index].position);
    for (const int index : edges_.members()) {
        // The ends are translated too: if pool vertices 5, 9 and 12 are copied as 0, 1 and 2, an
        // edge from 9 to 12 becomes one from 1 to 2.
        copy.AddEdge(vertices_[pool_.edges[index].vertex0], vertices_[pool_.edges[index].vertex1]);
    }
    return copy;
}

tag_CONNECT GeometryExtractor::CopyFace(int index) const {
    tag_CONNECT face = pool_.faces[index];
    face.faceLayer = nullptr;
    RepairQuadLink(face, faces_);
    for (int& edge : face.e) edge = edges_[edge];
    // Corners are translated together or not at all. If one is not among the vertices of the
    // chosen edges, all are set to 0 and the texture coordinates, which go by corner, are switched
    // off.
    if (vertices_.ContainsAll(face.c)) {
        for (int& corner : face.c) corner = vertices_[corner];
    } else {
        face.c = {};
        face.hasUV = false;
    }
    return face;
}

LayerExtractor::LayerExtractor(const Geometry& pool) : extractor_(pool) {
    for (int index = 0; index < pool.faceCount(); ++index) {
        tag_LAYER_DATA* layer = pool.faces[index].faceLayer;
        std::vector<int>& faces = faces_[layer];
        // An empty list means that the layer is met for the first time, so it is noted once. Faces
        // without a layer are gathered under null like any others.
        if (faces.empty()) faceLayers_.push_back(layer);
        faces.push_back(index);
    }
}

}  // namespace tsrn
