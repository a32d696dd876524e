/*
 * Turns lines, points, faces and solids into vertices, edges and triangles. SmallMesh does the
 * work for whatever has faces: the vertices are appended behind those already there, and faces are
 * then added by corner numbers that start at 0 for the new ones. A solid is first put in an order
 * that can be cut safely, then built, turned by the direction of its outline and only at the end
 * moved to its extrusion.
 */
#include "formats/dxf/entities/plain_entities.h"

#include <span>

#include "core/vector_maths.h"
#include "processing/drawing/object_axes.h"
#include "processing/face_orientation.h"
#include "processing/quad_counts.h"

namespace tsrn::dxf {
namespace {

using QuadCorners = std::array<int, 4>;

// The corners of a SOLID run 0, 1, 3, 2 around it.
constexpr QuadCorners kBoxSides[] = {{3, 1, 0, 2}, {4, 5, 7, 6}, {0, 4, 6, 2},
                                     {7, 5, 1, 3}, {0, 1, 5, 4}, {2, 6, 7, 3}};
// Corners 0 to 2 are the lower ring and 3 to 5 the upper one, as AddUpperRing lays them out.
constexpr QuadCorners kPrismSides[] = {{0, 1, 4, 3}, {2, 0, 3, 5}, {4, 1, 2, 5}};

/// Adds a few faces over vertices that are about to be appended, with one edge for each side that they share.
class SmallMesh {
public:
    // Must be made before the vertices are added, as it remembers where they will begin: with 10
    // vertices present, corner 0 means vertex 10.
    explicit SmallMesh(Geometry& mesh) : mesh_(mesh), firstVertex_(mesh.vertexCount()), firstEdge_(mesh.edgeCount()) {}

    void AddVertices(std::span<const Vec3> points) {
        for (const Vec3& point : points) mesh_.AddVertex(point);
    }

    void AddTriangle(int a, int b, int c, QuadHead head = QuadHead::Unclassified, int partner = 0) {
        a += firstVertex_, b += firstVertex_, c += firstVertex_;
        mesh_.faces.Append(
            {.e = {Edge(a, b), Edge(b, c), Edge(c, a)}, .c = {a, b, c}, .partner = partner, .quadHead = head});
    }

    void AddQuad(const QuadCorners& corners) {
        const auto [a, b, c, d] = corners;
        const int firstNumber = mesh_.faceCount() + 1;
        // The quad 0, 1, 2, 3 becomes 0, 1, 2 and 2, 3, 0. The first half adds the diagonal from 2
        // to 0, and the second finds it when it runs from 0 to 2.
        AddTriangle(a, b, c, QuadHead::First, firstNumber + 1);
        AddTriangle(c, d, a, QuadHead::Second, firstNumber);
        ++mesh_.quadCount;
    }

private:
    /// A neighbour has run along it the other way.
    int Edge(int from, int to) {
        // The search starts at this mesh's own edges, so earlier entities in the record never
        // share an edge with it.
        for (int index = firstEdge_; index < mesh_.edgeCount(); ++index) {
            if (mesh_.edges[index].vertex0 == to && mesh_.edges[index].vertex1 == from) return index;
        }
        return mesh_.AddEdge(from, to);
    }

    Geometry& mesh_;
    int firstVertex_;
    int firstEdge_;
};

Vec3 ThicknessOffset(const Entity& entity) {
    // A zero extrusion has no direction, so it counts as none and the thickness goes up along z.
    const bool hasDirection = entity.extrusion && *entity.extrusion != Vec3{};
    return (hasDirection ? *entity.extrusion : Vec3{0, 0, 1}) * entity.thickness;
}

void AddSegment(Geometry& geometry, const Vec3& from, const Vec3& to) {
    const int first = geometry.AddVertex(from);
    geometry.AddEdge(first, geometry.AddVertex(to));
}

std::span<const Vec3> CornersOf(const Entity& entity) {
    return std::span(entity.points).first(IsTriangle(entity) ? 3 : 4);
}

double TurnOf(const Vec3& a, const Vec3& b, const Vec3& c) {
    // Twice the signed area of the triangle seen from above, positive when it runs anticlockwise.
    return CrossProduct(b - a, c - a).z;
}

/// A SOLID is cut from its first corner to its last. Where that line runs outside, the corners are counted from the
/// next.
std::vector<Vec3> CornersOfSolid(const Entity& solid) {
    const std::span p = CornersOf(solid);
    if (p.size() == 3) return {p.begin(), p.end()};
    // The cut from a to c folds the outline when its two halves turn in opposite directions.
    const auto folds = [](const Vec3& a, const Vec3& b, const Vec3& c, const Vec3& d) {
        return TurnOf(a, b, c) * TurnOf(c, d, a) < 0;
    };
    // The outline 1, 3, 2, 0 is handed back in a SOLID's own order, hence 1, 3, 0, 2. If both cuts
    // fold, the outline keeps its first order.
    if (folds(p[0], p[1], p[3], p[2]) && !folds(p[1], p[3], p[2], p[0])) return {p[1], p[3], p[0], p[2]};
    return {p.begin(), p.end()};
}

/// Seen from above, by the whole outline. Its first corners decide only where it crosses itself and so has no area.
bool RunsAnticlockwise(std::span<const Vec3> p) {
    constexpr double kRounding = 1e-9;
    const double first = TurnOf(p[0], p[1], p[2]);
    // The two triangles make up the outline 0, 1, 3, 2. A unit square gives 1 + 1, and a crossed
    // outline may give 1 - 1, where the first triangle decides.
    const double whole = p.size() == 3 ? first : first + TurnOf(p[1], p[3], p[2]);
    return (std::abs(whole) > kRounding * std::abs(first) ? whole : first) > 0;
}

}  // namespace

void ConvertLine(const Entity& line, Geometry& geometry) {
    Vec3 from = line.points[0];
    Vec3 to = line.points[1];
    if (!line.IsThick()) return AddSegment(geometry, from, to);
    // A negative thickness turns the wall upside down; swapping its ends as well keeps it facing
    // the same side.
    if (line.thickness < 0) std::swap(from, to);
    const Vec3 offset = ThicknessOffset(line);
    SmallMesh wall(geometry);
    wall.AddVertices(std::array{from, to, from + offset, to + offset});
    wall.AddQuad({3, 1, 0, 2});
}

void ConvertPoint(const Entity& point, Geometry& geometry) {
    if (point.IsThick()) return AddSegment(geometry, point.points[0], point.points[0] + ThicknessOffset(point));
    geometry.AddVertex(point.points[0]);
}

void Convert3dFace(const Entity& face, Geometry& geometry) {
    SmallMesh mesh(geometry);
    mesh.AddVertices(CornersOf(face));
    if (IsTriangle(face)) {
        // The corners run backwards here and in the quad below, so the face is wound against the
        // order in the file.
        mesh.AddTriangle(0, 2, 1);
    } else {
        mesh.AddQuad({0, 3, 2, 1});
    }
}

void ConvertSolid(const Entity& solid, Geometry& geometry) {
    SmallMesh mesh(geometry);
    const std::vector<Vec3> corners = CornersOfSolid(solid);
    mesh.AddVertices(corners);
    // Doubles every vertex in the record, so a thick solid needs a geometry that was empty before.
    if (solid.IsThick()) AddUpperRing(geometry, solid.thickness);
    if (solid.IsThick() && IsTriangle(solid)) {
        mesh.AddTriangle(0, 2, 1);
        mesh.AddTriangle(3, 4, 5);
        for (const QuadCorners& side : kPrismSides) mesh.AddQuad(side);
        ClassifyFaces(geometry);
    } else if (solid.IsThick()) {
        for (const QuadCorners& side : kBoxSides) mesh.AddQuad(side);
    } else if (IsTriangle(solid)) {
        mesh.AddTriangle(0, 1, 2);
    } else {
        mesh.AddQuad({0, 1, 3, 2});
    }
    // The tables above suit one direction of the outline; the flip makes both directions end with
    // the same side out. It must use the corners from before the extrusion, where z still points
    // up.
    if (RunsAnticlockwise(corners)) FlipRecordFaces(geometry);
    if (solid.extrusion) ApplyExtrusion(geometry, *solid.extrusion);
}

void AddUpperRing(Geometry& geometry, double thickness) {
    // The count is taken once, because the loop appends as it goes.
    for (int index = 0, count = geometry.vertexCount(); index < count; ++index) {
        const int upper = geometry.AddVertex(geometry.vertices[index].position);
        // The first ring is always the lower one: at z 5 a thickness of -2 moves the original to 3
        // and leaves the copy at 5.
        geometry.vertices[thickness < 0 ? index : upper].position.z += thickness;
    }
}

}  // namespace tsrn::dxf
