#pragma once

#include <tsl/robin_map.h>

#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "core/geometry.h"
#include "processing/triangulation/triangulator.h"

namespace tsrn {

class TTsrnBase;

/// One polygon as a reader hands it in. Everything is borrowed for the length of the call.
struct tag_POLYGON {
    /// Vertex indices. The faces keep this winding.
    std::span<const int> corners{};
    /// One entry per corner each; a list that is shorter than `corners` is ignored.
    std::span<const Uv> uvs{};
    std::span<const Vec3f> normals{};
    std::span<const Rgba> colors{};
    /// The material number, colour word or tag that the faces get as `part`.
    int part = 0;
    /// The faces' own layer, for a mesh that is later split by face layer.
    tag_LAYER_DATA* faceLayer = nullptr;
    /// Only the sides are added, the closing one included, and no face.
    bool open = false;
    /// For a polygon with holes: where each loop ends in `corners`, ascending, the last being their number.
    std::span<const int> loopEnds{};
    DiagonalOrder diagonalOrder = DiagonalOrder::ByCorner;
    /// The reader has dropped the polygon's other side.
    bool hadBack = false;
};

/// Whether polygon intake makes edges. A reader that goes on to build the edges from the faces needs none.
enum class IntakeEdges { PerPolygon, None };

/// Turns polygons into the edges and faces of a mesh. Nothing is counted or allocated beforehand:
///
///     PolygonIntake intake(state, *record);
///     intake.AddPolygonToWorkArrays({.corners = indices, .uvs = uvs, .part = material});
class PolygonIntake {
public:
    /// Corners name the vertices of `mesh`, which may still grow between polygons.
    PolygonIntake(TTsrnBase& state, Geometry& mesh, IntakeEdges edges = IntakeEdges::PerPolygon);
    /// Corners name `vertices`, a pool that several meshes share.
    PolygonIntake(TTsrnBase& state, const tag_FVECTORS& vertices, Geometry& mesh, IntakeEdges edges);

    /// Appends the polygon's sides, then its diagonals, and its faces, whose edge k joins corners k and k + 1.
    /// Two corners give one edge; four give two faces linked as a quad. A polygon that crosses itself gets the
    /// triangles that can be found, and one with a corner that names no vertex is left out.
    void AddPolygonToWorkArrays(const tag_POLYGON& polygon);

private:
    /// The corners in the order in which they are cut: from `start` on, forwards or backwards.
    struct CornerOrder {
        int start = 0;
        int step = 1;
    };
    /// Hashes of their positions.
    struct FirstCorners {
        std::uint32_t first;
        std::uint32_t second;
    };

    CornerOrder OrderOfTwin(const tag_POLYGON& polygon);
    void AddSides(const tag_POLYGON& polygon);
    void AddTriangle(const tag_POLYGON& polygon, std::array<int, 3> positions);
    void TriangulateQuad(const tag_POLYGON& polygon);
    void MakeQuadTriangles(const tag_POLYGON& polygon, QuadDiagonal diagonal, int firstEdge);
    void TriangulatePolygon(const tag_POLYGON& polygon);
    void AddEdge(const tag_POLYGON& polygon, CornerPair ends);
    tag_CONNECT& AddFace(const tag_POLYGON& polygon, const CutTriangle& triangle, int firstEdge);

    TTsrnBase& state_;
    const tag_FVECTORS& vertices_;
    Geometry& mesh_;
    bool makeEdges_;
    std::vector<Vec3> points_;
    Triangulator triangulator_;
    tsl::robin_map<std::uint64_t, FirstCorners> cuts_;  ///< The larger polygons so far, by all their corners.
};

}  // namespace tsrn
