#include "processing/vertex_weld.h"

#include "core/large_vector.h"
#include "core/merge_sort.h"
#include "core/vector_maths.h"
#include "processing/compaction.h"
#include "processing/position_table.h"

// The `work` word of a vertex names the vertex that it joins. Touching fresh memory costs more than any of these
// passes, which is why that is not kept in an array of its own.

namespace tsrn {
namespace {

struct Point {
    Vec3 position;
    int vertex;
};

/// Points each vertex to the first one at exactly its position, and returns how many positions there are. Formats that
/// repeat a point for every face have six vertices to a position, and only one of them needs sorting.
int JoinEqualVertices(tag_FVECTORS& vertices, int expectedPositions) {
    constexpr int kLookAhead = 16;
    PositionTable table(vertices, expectedPositions);
    int positions = 0;
    for (int index = 0; index < vertices.size(); ++index) {
        if (index < vertices.size() - kLookAhead) table.Prefetch(vertices[index + kLookAhead].position);
        tag_FVECTOR& vertex = vertices[index];
        vertex.work = table.FindOrFile(vertex.position, index);
        if (vertex.work == index) ++positions;
    }
    return positions;
}

/// Negative or positive by the first axis on which the positions are further apart than the tolerance; 0 without one.
double CompareVerticesWithTolerance(const Vec3& a, const Vec3& b, const Vec3& tolerance) {
    if (std::abs(a.x - b.x) > tolerance.x) return a.x - b.x;
    if (std::abs(a.y - b.y) > tolerance.y) return a.y - b.y;
    return std::abs(a.z - b.z) > tolerance.z ? a.z - b.z : 0;
}

/// Nearness is no strict order, which `std::sort` would need.
void SortVerticesWithTolerance(LargeVector<Point>& points, const Vec3& tolerance) {
    MergeSort(points, [tolerance](const Point& a, const Point& b) {
        return CompareVerticesWithTolerance(a.position, b.position, tolerance) < 0;
    });
}

/// Joins those of the representatives so far that are near each other, and returns how many are left.
int JoinNearVertices(tag_FVECTORS& vertices, int representatives, const Vec3& tolerance) {
    LargeVector<Point> points;
    points.reserve(representatives);
    for (int index = 0; index < vertices.size(); ++index) {
        const tag_FVECTOR& vertex = vertices[index];
        if (vertex.work == index && IsFinite(vertex.position)) points.push_back({vertex.position, index});
    }
    SortVerticesWithTolerance(points, tolerance);

    const Point* current = points.data();
    for (const Point& point : points) {
        if (CompareVerticesWithTolerance(current->position, point.position, tolerance) != 0) current = &point;
        if (current == &point) continue;
        vertices[point.vertex].work = current->vertex;
        --representatives;
    }
    return representatives;
}

/// Gives the representatives their new numbers, and returns where they are.
LargeVector<int> NumberRepresentatives(tag_FVECTORS& vertices, int count) {
    LargeVector<int> representatives;
    representatives.reserve(count);
    for (int index = 0; index < vertices.size(); ++index) {
        if (vertices[index].work != index) continue;
        // Complemented, to tell a number from the index of a representative.
        vertices[index].work = ~static_cast<int>(representatives.size());
        representatives.push_back(index);
    }
    return representatives;
}

int NewNumber(const tag_FVECTORS& vertices, int index) {
    while (index >= 0) index = vertices[index].work;
    return ~index;
}

}  // namespace

void WeldVertices(Geometry& mesh, const Vec3& tolerance) {
    tag_FVECTORS& vertices = mesh.vertices;
    // A surface has about half as many positions as faces.
    const int expected = mesh.faces.empty() ? vertices.size() : std::min(vertices.size(), mesh.faceCount() / 2);
    const int count = JoinNearVertices(vertices, JoinEqualVertices(vertices, expected), tolerance);
    if (count == vertices.size()) return;

    const LargeVector<int> representatives = NumberRepresentatives(vertices, count);
    RenumberVertexUses(mesh, [&](int vertex) { return NewNumber(vertices, vertex); });
    KeepVertices(mesh, representatives);
}

}  // namespace tsrn
