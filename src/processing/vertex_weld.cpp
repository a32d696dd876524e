#include "processing/vertex_weld.h"

#include <bit>

#include "core/merge_sort.h"

namespace tsrn {
namespace {

struct Point {
    Vec3 position;
    int vertex;
};

bool IsFinite(const Vec3& position) {
    return std::isfinite(position.x) && std::isfinite(position.y) && std::isfinite(position.z);
}

/// Its high bits are the well-mixed ones.
std::uint64_t HashPosition(const Vec3& position) {
    constexpr std::uint64_t kGoldenRatio = 0x9E3779B97F4A7C15;
    constexpr int kHalfWord = 32;
    std::uint64_t hash = 0;
    for (const double coordinate : {position.x, position.y, position.z}) {
        hash ^= std::bit_cast<std::uint64_t>(coordinate);
        hash = (hash ^ (hash >> kHalfWord)) * kGoldenRatio;
    }
    return hash;
}

/// Points each vertex to the first one at exactly its position, and returns those first ones. Formats that repeat a
/// point for every face have six vertices to a position, and only one of them needs sorting.
std::vector<Point> JoinEqualVertices(const tag_FVECTORS& vertices, std::vector<int>& representatives) {
    constexpr int kFree = -1;
    constexpr int kLookAhead = 16;
    const int count = vertices.size();
    std::vector<int> table(std::bit_ceil(std::size_t{2} + count + count / 4), kFree);
    const std::size_t mask = table.size() - 1;
    const int shift = std::countl_zero(std::uint64_t{mask});
    const auto homeSlot = [&](int vertex) { return HashPosition(vertices[vertex].position) >> shift; };

    std::vector<Point> points;
    points.reserve(count);
    for (int vertex = 0; vertex < count; ++vertex) {
        if (vertex < count - kLookAhead) __builtin_prefetch(&table[homeSlot(vertex + kLookAhead)]);
        const Vec3& position = vertices[vertex].position;
        representatives[vertex] = vertex;
        if (!IsFinite(position)) continue;

        std::size_t slot = homeSlot(vertex);
        while (table[slot] != kFree && points[table[slot]].position != position) slot = (slot + 1) & mask;
        if (table[slot] == kFree) {
            table[slot] = static_cast<int>(points.size());
            points.push_back({position, vertex});
        } else {
            representatives[vertex] = points[table[slot]].vertex;
        }
    }
    return points;
}

/// Negative or positive by the first axis on which the positions are further apart than the tolerance; 0 without one.
double CompareVerticesWithTolerance(const Vec3& a, const Vec3& b, const Vec3& tolerance) {
    if (std::abs(a.x - b.x) > tolerance.x) return a.x - b.x;
    if (std::abs(a.y - b.y) > tolerance.y) return a.y - b.y;
    return std::abs(a.z - b.z) > tolerance.z ? a.z - b.z : 0;
}

}  // namespace

std::vector<int> FindRepresentatives(const tag_FVECTORS& vertices, const Vec3& tolerance) {
    std::vector<int> representatives(vertices.size());
    std::vector<Point> points = JoinEqualVertices(vertices, representatives);
    const auto compare = [tolerance](const Point& a, const Point& b) {
        return CompareVerticesWithTolerance(a.position, b.position, tolerance);
    };
    MergeSort(points, [compare](const Point& a, const Point& b) { return compare(a, b) < 0; });

    const Point* current = points.data();
    for (const Point& point : points) {
        if (compare(*current, point) != 0) current = &point;
        if (current != &point) representatives[point.vertex] = current->vertex;
    }
    for (int& representative : representatives) representative = representatives[representative];
    return representatives;
}

}  // namespace tsrn
