/*
 * Builds lists of distinct corner values for a mesh, with the number of the entry that each corner
 * uses. Each public function picks the values that make up an entry; CollectCorners then gathers
 * them polygon by polygon, and MergeEqualEntries sorts them, drops repeats and renumbers the
 * corners. Two tolerances are at work: one for the order, and one, often wider, for what counts as
 * equal.
 */
#include "io/mesh/corner_weld.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numeric>

#include "core/large_vector.h"
#include "core/merge_sort.h"
#include "core/numbers.h"
#include "io/textures/tex_coords.h"
#include "processing/vertex_normals.h"

namespace tsrn {
namespace {

/// Components that differ by no more than this differ by rounding alone.
constexpr double kRounding = 1e-9;

// This order is the sort order, and the tolerances in WeldVerticesUv are listed to match it. The
// vertex is left out, so corners at different vertices can share an entry.
std::array<double, 8> Components(const tag_WELD_UV& entry) {
    const auto& [position, normal, uv, vertex] = entry;
    return {position.x, position.y, position.z, uv.u, uv.v, normal.x, normal.y, normal.z};
}

std::array<double, 8> Components(const tag_WELD_NORMAL_UV& entry) {
    const auto& [position, normal, uv] = entry;
    return {position.x, position.y, position.z, normal.x, normal.y, normal.z, uv.u, uv.v};
}

std::array<double, 3> Components(const Vec3f& normal) {
    return {normal.x, normal.y, normal.z};
}

std::array<double, 4> Components(const Rgba& color) {
    return {color.r, color.g, color.b, color.a};
}

/// A tolerance for each component of an entry.
template <class Entry>
using Tolerances = decltype(Components(Entry{}));

template <class Entry>
Tolerances<Entry> Uniform(double tolerance) {
    Tolerances<Entry> tolerances;
    tolerances.fill(tolerance);
    return tolerances;
}

/// Negative, zero or positive, by the first component in which the entries differ by more than its tolerance.
template <class Entry>
[[gnu::always_inline]] inline int Compare(const Entry& first, const Entry& second,
                                          const Tolerances<Entry>& tolerances) {
    const auto a = Components(first);
    const auto b = Components(second);
    for (std::size_t i = 0; i < a.size(); ++i) {
        // Written as a negation so that a NaN counts as a difference. Such an entry is never
        // merged with another.
        if (!(std::abs(a[i] - b[i]) <= tolerances[i])) return a[i] < b[i] ? -1 : 1;
    }
    return 0;
}

/// The corners' values, not yet sorted or grouped. A corner that repeats the one before it, or the last one at its
/// vertex, shares that one's entry: most do, and the sort is spared them.
template <class Entry, class EntryAt>
CornerWeld<Entry> CollectCorners(const Geometry& mesh, QuadMode quads, EntryAt entryAt) {
    CornerWeld<Entry> weld;
    weld.corners.reserve(std::size_t{3} * mesh.faceCount());
    // For each vertex, the entry its latest corner used; -1 until it has one.
    LargeVector<int> lastAtVertex(mesh.vertexCount(), -1);
    ForEachPolygon(mesh, quads, CornerOrder::Stored, [&](const WrittenPolygon& polygon) {
        for (int k = 0; k < polygon.size(); ++k) {
            const Entry entry = entryAt(polygon, k);
            const auto repeats = [&](int index) {
                // Only exact repeats are caught here. Values that differ by rounding get entries
                // of their own and are left to MergeEqualEntries.
                return index >= 0 && Components(weld.entries[index]) == Components(entry);
            };
            int& index = lastAtVertex[polygon.vertex(k)];
            if (!repeats(index)) {
                // When the newest entry already has this value, the vertex is pointed at it and
                // nothing is added. With five entries, a corner that repeats the last one gets
                // index 4.
                if (!repeats(weld.size() - 1)) weld.entries.push_back(entry);
                index = weld.size() - 1;
            }
            weld.corners.push_back(index);
        }
    });
    return weld;
}

/// Sorts the entries and keeps the first of each run that stays within `grouping` of it.
template <class Entry>
void MergeEqualEntries(CornerWeld<Entry>& weld, const Tolerances<Entry>& sorting, const Tolerances<Entry>& grouping) {
    // Indices are sorted and not the entries, since the corners still refer to entries by their
    // old places.
    LargeVector<int> order(weld.entries.size());
    std::iota(order.begin(), order.end(), 0);
    MergeSort(order, [&](int a, int b) { return Compare(weld.entries[a], weld.entries[b], sorting) < 0; });

    LargeVector<Entry> distinct;
    LargeVector<int> groupOf(order.size());
    for (const int index : order) {
        const Entry& entry = weld.entries[index];
        // Each entry is compared with the first of its group, not with its neighbour, so small
        // steps cannot add up. With a tolerance of 0.01, the values 0, 0.008 and 0.016 make two
        // groups: 0.008 joins 0, and 0.016 starts the next.
        if (distinct.empty() || Compare(distinct.back(), entry, grouping) != 0) distinct.push_back(entry);
        groupOf[index] = static_cast<int>(distinct.size()) - 1;
    }
    // Entries 0.5, 0.2 and 0.5 become 0.2 and 0.5, so corners 0, 1, 2 are renumbered 1, 0, 1.
    for (int& corner : weld.corners) corner = groupOf[corner];
    weld.entries = std::move(distinct);
}

template <class Entry>
void MoveUvOriginToTop(LargeVector<Entry>& entries) {
    if (entries.empty()) return;
    Uv lowest;
    float maxV = entries.front().uv.v;
    for (const Entry& entry : entries) {
        lowest = {std::min(lowest.u, entry.uv.u), std::min(lowest.v, entry.uv.v)};
        maxV = std::max(maxV, entry.uv.v);
    }
    // The lowest u starts from zero, so the shift is never negative. A lowest u of -1.25 has the
    // floor -2 and moves all u up by 2, to 0.75 and above; whole tiles leave a repeating texture
    // where it was.
    const double shiftU = -std::floor(double{lowest.u});
    const double top = TopOfTextureTiles(maxV - std::floor(double{lowest.v}));
    for (Entry& entry : entries) entry.uv = {DoubleToFloat(entry.uv.u + shiftU), DoubleToFloat(top - entry.uv.v)};
}

}  // namespace

CornerWeld<tag_WELD_UV> WeldVerticesUv(const Geometry& mesh, QuadMode quads, const UvWeldRules& rules) {
    if (!mesh.HasTexturedFace() && !rules.keepsHardEdges) return {};
    auto weld = CollectCorners<tag_WELD_UV>(mesh, quads, [&](const WrittenPolygon& polygon, int k) {
        // A zero position or normal is equal at all corners, so it cannot keep two entries apart.
        const Vec3 position = rules.key == UvKey::PositionAndUv ? polygon.position(k) : Vec3{};
        const Vec3f normal = rules.keepsHardEdges ? polygon.normal(k) : Vec3f{};
        return tag_WELD_UV{position, normal, polygon.uv(k), polygon.vertex(k)};
    });
    // Must come before the merge: flipping v afterwards would upset the ascending order of the
    // entries.
    if (rules.origin == UvOrigin::Top) MoveUvOriginToTop(weld.entries);
    const double xyz = rules.positionTolerance;
    const double uv = rules.uvTolerance;
    constexpr double normal = kSmoothEdgeGap;
    // Positions are ordered almost exactly and only grouped by the caller's tolerance.
    MergeEqualEntries(weld, {kRounding, kRounding, kRounding, uv, uv, normal, normal, normal},
                      {xyz, xyz, xyz, uv, uv, normal, normal, normal});
    return weld;
}

CornerWeld<tag_WELD_NORMAL_UV> WeldVerticesNormalUv(const Geometry& mesh, bool withNormals, bool withUvs,
                                                    UvOrigin origin) {
    using Entry = tag_WELD_NORMAL_UV;
    auto weld = CollectCorners<Entry>(mesh, QuadMode::Triangles, [&](const WrittenPolygon& polygon, int k) {
        return Entry{polygon.position(k), withNormals ? polygon.normal(k) : Vec3f{}, withUvs ? polygon.uv(k) : Uv{}};
    });
    if (origin == UvOrigin::Top) MoveUvOriginToTop(weld.entries);
    MergeEqualEntries(weld, Uniform<Entry>(kRounding), Uniform<Entry>(kRounding));
    return weld;
}

CornerWeld<Vec3f> BuildVNormalList(const Geometry& mesh, QuadMode quads, double tolerance) {
    auto weld = CollectCorners<Vec3f>(mesh, quads, [](const WrittenPolygon& face, int k) { return face.normal(k); });
    MergeEqualEntries(weld, Uniform<Vec3f>(kRounding), Uniform<Vec3f>(tolerance));
    return weld;
}

CornerWeld<Rgba> BuildVColorList(const Geometry& mesh, QuadMode quads) {
    // Without colours both lists stay empty, so there are no corner numbers to look up either.
    if (std::ranges::none_of(mesh.faces, &tag_CONNECT::hasColors)) return {};
    auto weld = CollectCorners<Rgba>(mesh, quads, [](const WrittenPolygon& face, int k) { return face.color(k); });
    MergeEqualEntries(weld, Uniform<Rgba>(kRounding), Uniform<Rgba>(kRounding));
    return weld;
}

}  // namespace tsrn
