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

/// Does without that search. The result is the same, since the first vertex near a position is also near its repeats.
int KeepVerticesApart(tag_FVECTORS& vertices) {
    for (int index = 0; index < vertices.size(); ++index) vertices[index].work = index;
    return vertices.size();
}

/// Representatives, filed by the cell of a grid that they lie in. They are further apart than the tolerance, which
/// bounds how many a cell can hold.
class RepresentativeGrid {
public:
    RepresentativeGrid(const tag_FVECTORS& vertices, int mostRepresentatives, const Vec3& tolerance)
        : vertices_(vertices), tolerance_(tolerance), slots_(SlotsFor(mostRepresentatives)) {
        for (int axis = 0; axis < 3; ++axis) reach_[axis] = kReach * std::min(tolerance[axis], kWidestTolerance);
        SetCellWidth(kWideCell);
    }

    /// The first representative that is near enough. Without one, the vertex becomes one.
    int FindOrFile(int vertex) {
        if (crowded_ && cellWidth_ == kWideCell) NarrowCells();
        const Vec3& position = vertices_[vertex].position;
        const Vec3 low = CellOf(position - reach_);
        const Vec3 high = CellOf(position + reach_);
        const int first = FirstNear(position, low, high, vertex);
        if (first == vertex) File(vertex, low == high ? low : CellOf(position));
        return first;
    }

    /// Says that this position will soon be looked for. Not inlined, GCC drops the call.
    [[gnu::always_inline]] void Prefetch(const Vec3& position) const {
        const Vec3 low = CellOf(position - reach_);
        const Vec3 high = CellOf(position + reach_);
        __builtin_prefetch(&slots_[Wrap(HashPosition(low))]);
        if (high != low) __builtin_prefetch(&slots_[Wrap(HashPosition(high))]);
    }

private:
    static constexpr int kFree = -1;
    static constexpr double kWidestTolerance = 1e300;
    static constexpr double kReach = 1.001;  ///< In tolerances.
    // In tolerances. Most points of a wide cell are out of reach of the next, but thousands fit into it.
    static constexpr int kWideCell = 16;
    static constexpr int kNarrowCell = 3;
    static constexpr int kCrowd = 32;

    struct Slot {
        std::uint32_t cellHash = 0;
        int vertex = kFree;
    };

    /// A quarter of the slots stays free.
    static std::size_t SlotsFor(std::size_t representatives) {
        return std::bit_ceil(representatives + representatives / 3 + 1);
    }

    void SetCellWidth(int width) {
        cellWidth_ = width;
        for (int axis = 0; axis < 3; ++axis) cellsPerUnit_[axis] = kReach / (width * reach_[axis]);
    }

    void NarrowCells() {
        SetCellWidth(kNarrowCell);
        for (const Slot& filed : std::exchange(slots_, LargeVector<Slot>(slots_.size()))) {
            if (filed.vertex != kFree) File(filed.vertex, CellOf(vertices_[filed.vertex].position));
        }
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

    std::size_t Wrap(std::size_t slot) const { return slot & (slots_.size() - 1); }

    void File(int vertex, const Vec3& cell) {
        const std::uint32_t hash = HashPosition(cell);
        std::size_t slot = Wrap(hash);
        while (slots_[slot].vertex != kFree) slot = Wrap(slot + 1);
        slots_[slot] = {hash, vertex};
    }

    bool IsNear(const Vec3& gap) const {
        return std::abs(gap.x) <= tolerance_.x && std::abs(gap.y) <= tolerance_.y && std::abs(gap.z) <= tolerance_.z;
    }

    /// Looks through the cells from `low` to `high`, at most two on each axis, for a vertex before `first`.
    int FirstNear(const Vec3& position, const Vec3& low, const Vec3& high, int first) {
        const int straddled = (low.x != high.x) | (low.y != high.y) << 1 | (low.z != high.z) << 2;
        for (int upper = straddled;; upper = (upper - 1) & straddled) {
            const Vec3 cell{upper & 1 ? high.x : low.x, upper >> 1 & 1 ? high.y : low.y, upper >> 2 ? high.z : low.z};
            const std::uint32_t hash = HashPosition(cell);
            int seen = 0;
            for (std::size_t slot = Wrap(hash); slots_[slot].vertex != kFree; slot = Wrap(slot + 1)) {
                if (slots_[slot].cellHash != hash) continue;
                if (++seen == kCrowd) crowded_ = true;
                const int filed = slots_[slot].vertex;
                if (IsNear(vertices_[filed].position - position)) first = std::min(first, filed);
            }
            if (upper == 0) return first;
        }
    }

    const tag_FVECTORS& vertices_;
    Vec3 tolerance_;
    Vec3 reach_;
    Vec3 cellsPerUnit_;
    int cellWidth_ = 0;
    bool crowded_ = false;
    LargeVector<Slot> slots_;  ///< A power of two, with linear probing. Those of a cell follow its hash.
};

/// Joins those of the representatives so far that are near each other, and returns how many are left.
int JoinNearVertices(tag_FVECTORS& vertices, int representatives, const Vec3& tolerance) {
    RepresentativeGrid grid(vertices, representatives, tolerance);
    for (int index = 0; index < vertices.size(); ++index) {
        tag_FVECTOR& vertex = vertices[index];
        if (vertex.work != index || !IsFinite(vertex.position)) continue;
        if (index < vertices.size() - kLookAhead) grid.Prefetch(vertices[index + kLookAhead].position);
        vertex.work = grid.FindOrFile(index);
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
    // A surface has about half as many positions as faces. With few more vertices than that, hardly any can be repeats.
    const int expected = mesh.faces.empty() ? vertices.size() : std::min(vertices.size(), mesh.faceCount() / 2);
    const bool repeatsPositions = vertices.size() / 5 * 4 > expected || mesh.faces.empty();
    const int positions = repeatsPositions ? JoinEqualVertices(vertices, expected) : KeepVerticesApart(vertices);
    const int count = JoinNearVertices(vertices, positions, tolerance);
    if (count == vertices.size()) return;

    const LargeVector<int> representatives = NumberRepresentatives(vertices, count);
    RenumberVertexUses(mesh, [&](int vertex) { return NewNumber(vertices, vertex); });
    KeepVertices(mesh, representatives);
}

}  // namespace tsrn
