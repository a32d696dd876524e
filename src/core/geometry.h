// Vertices, edges and faces: what a geometry record holds, and what the algorithms that need no state work on.
#pragma once

#include <array>
#include <cstdint>
#include <limits>
#include <vector>

#include "core/paged_array.h"
#include "core/vector.h"
#include "core/weak_layer.h"

namespace tsrn {

struct tag_FVECTOR {
    int work = 0;            ///< Scratch of the running pass: a flag, or the item's new index.
    std::uint32_t mark = 0;  ///< Where it came from, by a number of its maker's; the clean-up keeps it.
    Vec3 position;
    Uv uv;
};

struct tag_EDGE {
    int work = 0;  ///< Scratch of the running pass.
    int vertex0 = 0;
    int vertex1 = 0;
    int part = 0;  ///< The material or part number, where one outline holds lines of several layers.
};

/// What is known of a face's place in a quad.
enum class QuadHead : std::uint8_t {
    Unclassified = 0,
    First = 1,  ///< A single triangle, or the half that leads a quad.
    Second = 2,
};

/// A face ("connect"). It is always a triangle; a quad is two that name each other.
///
/// The corners run clockwise seen from outside. Edge `e[i]` joins corner `c[i]` to the next: after many readers the
/// corners are rebuilt from the edges, so edges out of that order make UVs and winding slip.
struct tag_CONNECT {
    int work = 0;            ///< Scratch of the running pass.
    std::array<int, 3> e{};  ///< Indices of the edges.
    std::array<int, 3> c{};  ///< Indices of the corner vertices.
    int partner = 0;         ///< The other half of the quad, counted from 1; 0 for a single triangle.
    int part = 0;            ///< The material or part number that the reader gave.
    QuadHead quadHead = QuadHead::Unclassified;
    bool hasUV = false;
    bool hasColors = false;
    std::uint8_t alignState : 5 = 0;  ///< Odd while the face is highlighted.
    bool hadBack : 1 = false;         ///< The clean-up dropped a face that was its other side.
    bool hasOwnNormals : 1 = false;   ///< A file or the host gave the normals; others are worked out from the surface.
    bool staysFlat : 1 = false;       ///< Its mesh was read with the normals of flat faces, so none are made smooth.
    WeakLayer faceLayer;              ///< Where the face belongs while one record holds faces of several layers.
    std::array<Uv, 3> uv{};
    std::array<Vec3f, 3> normal{};
    std::array<Rgba, 3> color{};
    Rgb faceColor;
};

/// How far apart the values of two faces at a corner that they share may lie, and yet say the same. What is not asked
/// about may differ at will.
struct CornerTolerance {
    static constexpr float kAny = std::numeric_limits<float>::infinity();

    float uv = kAny;
    float normal = kAny;  ///< For the normals that were given. Those worked out differ wherever a quad is bent.
    float color = kAny;
};

/// The colour of one point of a cloud.
struct tag_CLOUD_COLOR {
    Rgb color;
    int pen = 0;
};

using tag_FVECTORS = PagedArray<tag_FVECTOR, 200>;
using tag_EDGES = PagedArray<tag_EDGE, 600>;
using tag_CONNECTS = PagedArray<tag_CONNECT, 400>;
using tag_CLOUD_COLORS = PagedArray<tag_CLOUD_COLOR, 300>;

/// A mesh, an outline or a point cloud, as plain data that can be copied and moved.
struct Geometry {
    tag_FVECTORS vertices;
    tag_EDGES edges;
    tag_CONNECTS faces;
    tag_CLOUD_COLORS cloudColors;  ///< One for each vertex of a coloured cloud; otherwise empty.
    int triangleCount = 0;         ///< Single triangles among the faces, as last counted.
    int quadCount = 0;             ///< Pairs among the faces, as last counted.

    /// Which corners the lines have that were drawn closed, with `kEndOfLine` behind each. Where such lines share
    /// corners or sides, the edges do not tell.
    std::vector<int> closedLines;
    static constexpr int kEndOfLine = -1;

    // One colour for each face, in the formats that have them; otherwise empty.
    std::vector<Rgb8> faceRGB;
    std::vector<Rgb8> faceReflect;
    std::vector<Rgb8> faceFilter;

    int vertexCount() const { return vertices.size(); }
    int edgeCount() const { return edges.size(); }
    int faceCount() const { return faces.size(); }

    bool IsMesh() const { return !vertices.empty() && !edges.empty() && !faces.empty(); }
    bool IsOutline() const { return !vertices.empty() && !edges.empty() && faces.empty(); }
    bool IsCloud() const { return !vertices.empty() && edges.empty() && faces.empty(); }

    /// Whether the vertices, or the edges, that a face names are all there.
    bool HasCorners(const tag_CONNECT& face) const {
        return vertices.Contains(face.c[0]) && vertices.Contains(face.c[1]) && vertices.Contains(face.c[2]);
    }
    bool HasEdges(const tag_CONNECT& face) const {
        return edges.Contains(face.e[0]) && edges.Contains(face.e[1]) && edges.Contains(face.e[2]);
    }

    /// The other half of a face's quad; null for a single triangle. A pair that does not agree along its diagonal is
    /// two of those: faces, and what they say of their corners, can be changed one by one.
    const tag_CONNECT* Partner(const tag_CONNECT& face, const CornerTolerance& tolerance = {}) const;
    tag_CONNECT* Partner(const tag_CONNECT& face) {
        return const_cast<tag_CONNECT*>(std::as_const(*this).Partner(face));
    }

    bool HasTexturedFace() const { return std::ranges::any_of(faces, &tag_CONNECT::hasUV); }

    const Vec3& CornerPosition(const tag_CONNECT& face, int corner) const { return vertices[face.c[corner]].position; }

    /// Appends a vertex and returns its index.
    int AddVertex(const Vec3& position) {
        vertices.Append({.position = position});
        return vertices.size() - 1;
    }

    /// Appends an edge and returns its index.
    int AddEdge(int vertex0, int vertex1) {
        edges.Append({.vertex0 = vertex0, .vertex1 = vertex1});
        return edges.size() - 1;
    }

    /// Appends a triangle whose corners run clockwise, with three edges of its own in corner order.
    tag_CONNECT& AddTriangle(int c0, int c1, int c2) {
        tag_CONNECT& face = faces.Append();
        face.c = {c0, c1, c2};
        face.e = {AddEdge(c0, c1), AddEdge(c1, c2), AddEdge(c2, c0)};
        return face;
    }
};

}  // namespace tsrn
