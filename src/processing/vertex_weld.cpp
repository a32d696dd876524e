#include "processing/vertex_weld.h"

#include <bit>

#include "core/large_vector.h"
#include "core/vector_maths.h"
#include "processing/compaction.h"
#include "processing/position_table.h"

// The `work` word of a vertex names the vertex that it joins. Touching fresh memory costs more than any of these
// passes, which is why that is not kept in an array of its own.

namespace tsrn {
namespace {

constexpr int kLookAhead = 16;

/// Points each vertex to the first one at exactly its position, and returns how many positions there are. Formats that
/// repeat a point for every face have six vertices to a position, and only one of them needs a search.
int JoinEqualVertices(tag_FVECTORS& vertices, int expectedPositions) {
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

/// Representatives, filed by the cell of a grid that they lie in. They are further apart than the tolerance, which
/// bounds how many a cell can hold.
class RepresentativeGrid {
public:
    RepresentativeGrid(int mostPoints, const Vec3& tolerance)
        : tolerance_(tolerance), newest_(std::bit_ceil(kListsPerPoint * mostPoints), kNone) {
        points_.reserve(mostPoints);
        for (int axis = 0; axis < 3; ++axis) reach_[axis] = kReach * std::min(tolerance[axis], kWidestTolerance);
        SetCellWidth(kWideCell);
    }

    /// The first representative that is near enough. Without one, the vertex becomes one. Vertices must come in order.
    int FindOrFile(const Vec3& position, int vertex) {
        if (crowded_ && cellWidth_ == kWideCell) NarrowCells();
        const Vec3 low = CellOf(position - reach_);
        const Vec3 high = CellOf(position + reach_);
        const int first = FirstNear(position, low, high, vertex);
        if (first != vertex) return first;
        int& newest = newest_[ListOf(low == high ? low : CellOf(position))];
        points_.push_back({position, vertex, std::exchange(newest, static_cast<int>(points_.size()))});
        return vertex;
    }

    /// Says that this position will soon be looked for. Not inlined, GCC drops the call.
    [[gnu::always_inline]] void Prefetch(const Vec3& position) {
        const Vec3 low = CellOf(position - reach_);
        const Vec3 high = CellOf(position + reach_);
        PrefetchList(ListOf(low));
        if (high != low) PrefetchList(ListOf(high));
    }

private:
    static constexpr int kNone = -1;
    static constexpr std::size_t kListsPerPoint = 2;
    static constexpr double kWidestTolerance = 1e300;
    static constexpr double kReach = 1.001;  ///< In tolerances.
    // In tolerances. Most points of a wide cell are out of reach of the next, but thousands fit into it.
    static constexpr int kWideCell = 16;
    static constexpr int kNarrowCell = 3;
    static constexpr int kCrowd = 32;

    struct Point {
        Vec3 position;
        int vertex;
        int older;  ///< The next in its list.
    };

    void SetCellWidth(int width) {
        cellWidth_ = width;
        for (int axis = 0; axis < 3; ++axis) cellsPerUnit_[axis] = kReach / (width * reach_[axis]);
    }

    void NarrowCells() {
        SetCellWidth(kNarrowCell);
        std::ranges::fill(newest_, kNone);
        for (int filed = 0; Point & point : points_)
            point.older = std::exchange(newest_[ListOf(CellOf(point.position))], filed++);
    }

    /// Round numbers lie in the middle of their cells. A coordinate too large to count cells up to is its own.
    Vec3 CellOf(const Vec3& position) const {
        const auto along = [](double coordinate, double cellsPerUnit) {
            const double cell = std::rint(coordinate * cellsPerUnit);
            return std::isfinite(cell) ? cell : coordinate;
        };
        return {along(position.x, cellsPerUnit_.x), along(position.y, cellsPerUnit_.y),
                along(position.z, cellsPerUnit_.z)};
    }

    std::size_t ListOf(const Vec3& cell) const { return HashPosition(cell) & (newest_.size() - 1); }

    /// The list of an earlier call has arrived by now, so its newest point is asked for too.
    void PrefetchList(std::size_t list) {
        __builtin_prefetch(&newest_[list]);
        const std::size_t arrived = std::exchange(awaited_[prefetches_++ % awaited_.size()], list);
        __builtin_prefetch(points_.data() + std::max(newest_[arrived], 0));
    }

    bool IsNear(const Vec3& gap) const {
        return std::abs(gap.x) <= tolerance_.x && std::abs(gap.y) <= tolerance_.y && std::abs(gap.z) <= tolerance_.z;
    }

    /// Looks through the cells from `low` to `high`, at most two on each axis, for a vertex before `first`.
    int FirstNear(const Vec3& position, const Vec3& low, const Vec3& high, int first) {
        const int straddled = (low.x != high.x) | (low.y != high.y) << 1 | (low.z != high.z) << 2;
        for (int upper = straddled;; upper = (upper - 1) & straddled) {
            const Vec3 cell{upper & 1 ? high.x : low.x, upper >> 1 & 1 ? high.y : low.y, upper >> 2 ? high.z : low.z};
            for (int filed = newest_[ListOf(cell)], seen = 0; filed != kNone; filed = points_[filed].older) {
                if (++seen == kCrowd) crowded_ = true;
                if (IsNear(points_[filed].position - position)) first = std::min(first, points_[filed].vertex);
            }
            if (upper == 0) return first;
        }
    }

    Vec3 tolerance_;
    Vec3 reach_;
    Vec3 cellsPerUnit_;
    int cellWidth_ = 0;
    bool crowded_ = false;
    LargeVector<int> newest_;  ///< For each list of points, which a few cells share.
    LargeVector<Point> points_;
    std::array<std::size_t, kLookAhead / 2> awaited_{};  ///< The lists last asked for.
    std::size_t prefetches_ = 0;
};

/// Joins those of the representatives so far that are near each other, and returns how many are left.
int JoinNearVertices(tag_FVECTORS& vertices, int representatives, const Vec3& tolerance) {
    RepresentativeGrid grid(representatives, tolerance);
    for (int index = 0; index < vertices.size(); ++index) {
        tag_FVECTOR& vertex = vertices[index];
        if (vertex.work != index || !IsFinite(vertex.position)) continue;
        if (index < vertices.size() - kLookAhead) grid.Prefetch(vertices[index + kLookAhead].position);
        vertex.work = grid.FindOrFile(vertex.position, index);
        if (vertex.work != index) --representatives;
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
