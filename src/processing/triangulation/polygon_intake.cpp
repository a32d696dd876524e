/*
 * Appends edges and faces to a mesh for one polygon at a time, choosing the way by its corner
 * count: plain edges, a triangle, a quad cut along one diagonal, or a run of the shared
 * Triangulator. Inside these paths a corner is a position in the polygon's lists, and it becomes a
 * vertex index when an edge or face is written. Face edges are numbered from the polygon's first
 * edge, so the edge count has to be read before its edges are appended. Polygons of five corners
 * and more also leave a key in `cuts_`, by which a later twin is cut alike.
 */
#include "processing/triangulation/polygon_intake.h"

#include <algorithm>

#include <fmt/format.h>

#include "core/state.h"
#include "processing/position_table.h"

namespace tsrn {
namespace {

// From 100 corners on, a polygon shows captions and lets the user abort.
constexpr std::size_t kMostCornersWithoutCaption = 99;
constexpr int kPercentPerCaption = 10;

/// Copies what a list holds for the triangle's corners, and returns whether it holds an entry for every corner.
template <class T>
bool CopyCornerValues(const tag_POLYGON& polygon, std::span<const T> values, const CutTriangle& triangle,
                      std::array<T, 3>& copies) {
    // A shorter list would be read past its end. `copies` then stays as it was, and the face's
    // flag for that list becomes false.
    if (values.size() < polygon.corners.size()) return false;
    for (int k = 0; k < 3; ++k) copies[k] = values[triangle.corners[k]];
    return true;
}

// The triangle must still hold positions in the polygon here, not vertex indices, since the lists
// run by corner.
void SetFaceAttributesFromPolygon(const tag_POLYGON& polygon, const CutTriangle& triangle, tag_CONNECT& face) {
    face.part = polygon.part;
    face.faceLayer = polygon.faceLayer;
    face.hadBack = polygon.hadBack;
    face.hasUV = CopyCornerValues(polygon, polygon.uvs, triangle, face.uv);
    face.hasColors = CopyCornerValues(polygon, polygon.colors, triangle, face.color);
    face.hasOwnNormals = CopyCornerValues(polygon, polygon.normals, triangle, face.normal);
}

}  // namespace

PolygonIntake::PolygonIntake(TTsrnBase& state, Geometry& mesh, IntakeEdges edges)
    : PolygonIntake(state, mesh.vertices, mesh, edges) {}

// State, vertices and mesh are held by reference and must outlive the intake.
PolygonIntake::PolygonIntake(TTsrnBase& state, const tag_FVECTORS& vertices, Geometry& mesh, IntakeEdges edges)
    : state_(state), vertices_(vertices), mesh_(mesh), makeEdges_(edges == IntakeEdges::PerPolygon) {}

void PolygonIntake::AddPolygonToWorkArrays(const tag_POLYGON& polygon) {
    const std::size_t count = polygon.corners.size();
    if (count < 2) return;
    // Checked before the first Append, so that a polygon with a bad corner leaves no stray edges
    // behind.
    for (const int corner : polygon.corners) {
        if (!vertices_.Contains(corner)) return;
    }

    if (count == 2) {
        AddEdge(polygon, {0, 1});
    } else if (polygon.open) {
        // Tested before the counts of three and four, so that open outlines of that size get no
        // face either.
        AddSides(polygon);
    } else if (count == 3) {
        AddTriangle(polygon, {0, 1, 2});
    } else if (count == 4) {
        TriangulateQuad(polygon);
    } else {
        TriangulatePolygon(polygon);
    }
}

// Edge k starts at corner k, which the callers' edge numbers rely on. The last corner of a loop is
// joined to the loop's start: with 7 corners and loop ends {4, 7}, corner 3 goes back to 0 and
// corner 6 to 4.
void PolygonIntake::AddSides(const tag_POLYGON& polygon) {
    const auto count = static_cast<int>(polygon.corners.size());
    auto loopEnd = polygon.loopEnds.begin();
    for (int corner = 0, loopStart = 0; corner < count; ++corner) {
        while (loopEnd != polygon.loopEnds.end() && *loopEnd <= corner) ++loopEnd;
        const int next = corner + 1;
        const bool closes = next == count || (loopEnd != polygon.loopEnds.end() && next == *loopEnd);
        AddEdge(polygon, {corner, closes ? std::exchange(loopStart, next) : next});
    }
}

void PolygonIntake::AddTriangle(const tag_POLYGON& polygon, std::array<int, 3> positions) {
    // The face is added first and names the three edges that follow it, so the edge count is read
    // before they exist.
    AddFace(polygon, {positions, {0, 1, 2}}, mesh_.edgeCount());
    for (int k = 0; k < 3; ++k) AddEdge(polygon, {positions[k], positions[(k + 1) % 3]});
}

void PolygonIntake::TriangulateQuad(const tag_POLYGON& polygon) {
    const std::span<const int> c = polygon.corners;
    int repeats = 0;
    int repeated = 0;
    for (int k = 0; k < 4; ++k) {
        if (c[k] != c[(k + 1) % 4]) continue;
        ++repeats;
        repeated = k;
    }
    // Opposite corners on one vertex, as in {5, 6, 5, 7}, leave two halves without area. Such a
    // quad keeps its sides and gets no face.
    const bool folded = c[0] == c[2] || c[1] == c[3];
    if (repeats == 1 && !folded) {
        // The corner after the repeated one starts the triangle: {5, 5, 6, 7} has `repeated` 0 and
        // uses positions 1, 2 and 3.
        AddTriangle(polygon, {(repeated + 1) % 4, (repeated + 2) % 4, (repeated + 3) % 4});
        return;
    }

    // Sides take numbers 0 to 3 from here and the diagonal 4. The sides stay even if no diagonal
    // is chosen.
    const int firstEdge = mesh_.edgeCount();
    AddSides(polygon);
    if (repeats > 0 || folded) return;
    const auto position = [&](int k) { return vertices_[c[k]].position; };
    if (const auto diagonal = ChooseQuadDiagonal({position(0), position(1), position(2), position(3)})) {
        MakeQuadTriangles(polygon, *diagonal, firstEdge);
    }
}

void PolygonIntake::MakeQuadTriangles(const tag_POLYGON& polygon, QuadDiagonal diagonal, int firstEdge) {
    // Corners 0 and 1 of both halves are the quad's four corners, and the diagonal is the last edge of both.
    constexpr int kDiagonalEdge = 4;
    const bool from0 = diagonal == QuadDiagonal::Corners02;
    AddEdge(polygon, from0 ? CornerPair{0, 2} : CornerPair{1, 3});

    const auto addHalf = [&](int start, QuadHead head, int partner) {
        // The half's third edge runs from start + 2 back to start, which is the diagonal. Starting
        // at 3 gives corners 3, 0, 1, and starting at 1 gives 1, 2, 3.
        const int middle = (start + 1) % 4;
        tag_CONNECT& face =
            AddFace(polygon, {{start, middle, (start + 2) % 4}, {start, middle, kDiagonalEdge}}, firstEdge);
        face.quadHead = head;
        face.partner = partner;
    };
    // Partners are counted from 1. With 10 faces so far, the halves become 11 and 12, and each
    // stores the other's number.
    const int firstNumber = mesh_.faceCount() + 1;
    addHalf(from0 ? 0 : 3, QuadHead::First, firstNumber + 1);
    addHalf(from0 ? 2 : 1, QuadHead::Second, firstNumber);
}

/// The clean-up tells the back of a polygon by its triangles, so both sides must be cut along the same diagonals. A
/// back with another part of the texture is no twin: both sides are to be seen.
PolygonIntake::CornerOrder PolygonIntake::OrderOfTwin(const tag_POLYGON& polygon) {
    if (!polygon.loopEnds.empty() || !state_.options.cleanup.removeDuplicateFaces) return {};
    const bool hasUvs = polygon.uvs.size() >= polygon.corners.size();
    std::uint64_t key = 0;
    std::vector<std::uint32_t> corners;
    for (const int corner : polygon.corners) {
        const Uv uv = hasUvs ? polygon.uvs[corners.size()] : Uv{};
        const double place = corners.emplace_back(HashPosition(vertices_[corner].position));
        const std::uint64_t hash = HashPosition({place, uv.u, uv.v});
        // A sum does not depend on where the polygon starts or which way it runs. Squaring tells
        // apart sets that merely add up alike: 1 + 4 equals 2 + 3, but 17 is not 13.
        key += hash * hash;
    }
    const auto [known, isNew] = cuts_.try_emplace(key, FirstCorners{corners[0], corners[1]});
    if (isNew) return {};
    const auto count = static_cast<int>(corners.size());
    // Finds the first polygon's opening corner here and the direction in which its second one
    // follows. If that was A B C D E and this is E D C B A, the result is start 4 and step -1. If
    // the hashes do not fit, the polygon keeps its own order.
    for (int start = 0; start < count; ++start) {
        if (corners[start] != known->second.first) continue;
        if (corners[(start + count - 1) % count] == known->second.second) return {start, -1};
        if (corners[(start + 1) % count] == known->second.second) return {start, 1};
    }
    return {};
}

void PolygonIntake::TriangulatePolygon(const tag_POLYGON& polygon) {
    const std::size_t count = polygon.corners.size();
    const CornerOrder order = OrderOfTwin(polygon);
    const auto cornerAt = [&, size = static_cast<int>(count)](int place) {
        // Adding `size` keeps the remainder from going negative when stepping back: start 1, place
        // 3 of 5 gives (1 - 3 + 5) % 5 = 3.
        return (order.start + order.step * place + size) % size;
    };
    points_.clear();
    for (int place = 0; std::cmp_less(place, count); ++place)
        points_.push_back(vertices_[polygon.corners[cornerAt(place)]].position);

    if (count <= kMostCornersWithoutCaption) {
        // The loop ends still fit the reordered points, because a polygon with loop ends keeps its
        // own order.
        triangulator_.TriangulatePolygon(points_, polygon.loopEnds, polygon.diagonalOrder);
    } else {
        state_.ShowStatusText(fmt::format("Trianglulating NGON with  {}  vertices.", count));
        int shownPercent = 0;
        triangulator_.TriangulatePolygon(points_, polygon.loopEnds, polygon.diagonalOrder, [&](int percent) {
            if (percent >= shownPercent + kPercentPerCaption) {
                shownPercent = percent;
                state_.ShowStatusText(fmt::format("Trianglulating NGON with  {}  vertices ({}%).", count, percent));
            }
            // Runs on each progress call, whether or not the caption changes. Returning false
            // stops the search without triangles, and the polygon is then added as sides.
            state_.CheckForUserAbort();
            return !state_.Failed();
        });
        state_.ClearStatusText();
    }

    if (triangulator_.triangles().empty()) {
        AddSides(polygon);
        return;
    }
    const int firstEdge = mesh_.edgeCount();
    for (const CornerPair ends : triangulator_.edges()) AddEdge(polygon, {cornerAt(ends.from), cornerAt(ends.to)});
    for (CutTriangle triangle : triangulator_.triangles()) {
        for (int& corner : triangle.corners) corner = cornerAt(corner);
        // Cut backwards, the triangle winds against the polygon. Corners a, b, c become a, c, b,
        // so edges ab, bc, ca must become ca, bc, ab.
        if (order.step < 0) {
            std::swap(triangle.corners[1], triangle.corners[2]);
            std::swap(triangle.edges[0], triangle.edges[2]);
        }
        AddFace(polygon, triangle, firstEdge);
    }
}

void PolygonIntake::AddEdge(const tag_POLYGON& polygon, CornerPair ends) {
    if (!makeEdges_) return;
    mesh_.edges.Append({.vertex0 = polygon.corners[ends.from], .vertex1 = polygon.corners[ends.to]});
}

tag_CONNECT& PolygonIntake::AddFace(const tag_POLYGON& polygon, const CutTriangle& triangle, int firstEdge) {
    tag_CONNECT& face = mesh_.faces.Append();
    for (int k = 0; k < 3; ++k) {
        face.c[k] = polygon.corners[triangle.corners[k]];
        // Without edges of its own the polygon has nothing to point at, and the reader builds them
        // from the faces later.
        face.e[k] = makeEdges_ ? firstEdge + triangle.edges[k] : 0;
    }
    SetFaceAttributesFromPolygon(polygon, triangle, face);
    return face;
}

}  // namespace tsrn
