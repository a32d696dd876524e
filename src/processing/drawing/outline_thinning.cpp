/*
 * Removes nearly straight corners from a polyline without moving the vertices that stay.
 * `SimplifyOutline` accepts a plain chain, links its vertices in a list, and lets rounds of
 * `ThinOnce` bypass corners there while the geometry stays whole. `KeepLinked` then compacts the
 * vertices and rebuilds the edges, using the same links for the twin.
 */
#include "processing/drawing/outline_thinning.h"

#include <numeric>

#include "core/geometry_measures.h"
#include "core/state.h"
#include "core/vector_maths.h"
#include "processing/drawing/mesh_grid.h"

namespace tsrn {
namespace {

/// A corner wider than `degrees` goes when its neighbours lie closer than `reach` times the outline's size.
struct Flatness {
    double degrees;
    double reach;
};

constexpr double kStraightDegrees = 179;
// With a reach of 0 the first round goes by 179 degrees alone. In the second, an outline of size
// 10 loses a corner of 178.5 degrees if its neighbours are less than 2 apart.
constexpr Flatness kThinningRounds[] = {{kStraightDegrees, 0}, {178, 0.2},  {177, 0.11}, {174, 0.06},
                                        {170, 0.03},           {168, 0.02}, {160, 0.01}};
constexpr int kPassesPerRound = 2;
constexpr int kRemovalsInARow = 2;

/// Nothing unless the edges join the vertices in order.
std::optional<ChainEnds> EndsOfSimpleChain(const Geometry& outline) {
    const int count = outline.vertexCount();
    const bool closed = outline.edgeCount() == count;
    if (!outline.IsOutline() || count < 3 || (!closed && outline.edgeCount() != count - 1)) return std::nullopt;

    std::vector<bool> joinedToNext(count);
    for (const tag_EDGE& edge : outline.edges) {
        const auto [low, high] = std::minmax(edge.vertex0, edge.vertex1);
        const bool closes = closed && low == 0 && high == count - 1;
        if (low < 0 || high >= count || (high != low + 1 && !closes)) return std::nullopt;
        // No slot may be filled twice, and there are as many edges as slots, so getting through
        // the loop proves that no link is missing.
        if (joinedToNext[closes ? high : low]) return std::nullopt;
        joinedToNext[closes ? high : low] = true;
    }
    return closed ? ChainEnds::Closed : ChainEnds::Open;
}

double LargestExtent(const Geometry& outline) {
    const Vec3 size = BoxAround(outline).Size();
    return std::max({size.x, size.y, size.z});
}

/// `next` links each vertex that is kept to the one after it, and the last to the vertex count.
void ThinOnce(const Geometry& outline, ChainEnds ends, Flatness flatness, double size, std::vector<int>& next) {
    const int end = outline.vertexCount();
    int removals = 0;
    for (int before = 0; next[before] != end;) {
        const int corner = next[before];
        if (next[corner] == end && ends == ChainEnds::Open) return;
        const Vec3& p = outline.vertices[before].position;
        const Vec3& q = outline.vertices[corner].position;
        // The remainder turns the end mark into vertex 0, which follows the last vertex of a
        // closed outline.
        const Vec3& r = outline.vertices[next[corner] % end].position;
        const double limit = PointDistance(p, r) < flatness.reach * size ? flatness.degrees : kStraightDegrees;
        if (AngleBetweenVectors(p - q, r - q) > limit) {
            next[before] = next[corner];
            // After two removals the walk moves on, which spreads the thinning: straight vertices
            // 0 to 6 become 0, 3, 6, and the next pass leaves 0 and 6. At the end mark it must
            // stop, as `next` has no entry there.
            if (++removals < kRemovalsInARow || next[before] == end) continue;
        }
        removals = 0;
        before = next[before];
    }
}

void KeepLinked(Geometry& outline, const std::vector<int>& next, ChainEnds ends) {
    int kept = 0;
    // `kept` never overtakes `vertex`, so no vertex is overwritten before it is read.
    for (int vertex = 0; vertex != std::ssize(next); vertex = next[vertex])
        outline.vertices[kept++] = outline.vertices[vertex];
    if (kept == outline.vertexCount()) return;
    outline.vertices.Resize(kept);
    if (!outline.edges.empty()) BuildChain(outline, ends);
}

}  // namespace

void SimplifyOutline(Geometry& outline, Geometry* twin) {
    const std::optional<ChainEnds> ends = EndsOfSimpleChain(outline);
    if (!ends) return;
    std::vector<int> next(outline.vertexCount());
    std::iota(next.begin(), next.end(), 1);
    const double size = LargestExtent(outline);
    for (const Flatness flatness : kThinningRounds) {
        for (int pass = 0; pass < kPassesPerRound; ++pass) ThinOnce(outline, *ends, flatness, size, next);
    }
    // The twin goes first, since the counts can be compared only until the outline has shrunk.
    if (twin && twin->vertexCount() == outline.vertexCount()) KeepLinked(*twin, next, *ends);
    KeepLinked(outline, next, *ends);
}

void CleanAndSimplifyOutline(TTsrnBase& state, tag_DXF_DATA& record) {
    if (!record.IsOutline() || record.vertexCount() < 3) return;
    state.CleanGeometryRecord(record);
    // Cleaning can change the vertex count, and the thinning would pass over a copy with another
    // count, so the copy takes the cleaned geometry.
    if (record.linked && record.linked->vertexCount() != record.vertexCount())
        record.linked->geometry() = record.geometry();
    SimplifyOutline(record, record.linked.get());
}

}  // namespace tsrn
