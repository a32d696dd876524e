/*
 * Finds repeated polygons by sorting. The corners of each polygon are sorted in a copy of the
 * list, so that order no longer matters, and then the polygons themselves, which brings equal ones
 * side by side. `number` leads from the sorted place back to the entry in the result.
 */
#include "core/duplicate_polygons.h"

#include <algorithm>

#include "core/large_vector.h"

namespace tsrn {
namespace {

constexpr int kEndOfPolygon = -1;
constexpr int kLineCorners = 2;

struct ListedPolygon {
    int lowestCorner;  ///< Settles most comparisons without a look at the list.
    int number;
    int start;
    int size;
};

/// Sorts each polygon's corners in place and returns the polygons.
LargeVector<ListedPolygon> SortCorners(LargeVector<int>& indices) {
    LargeVector<ListedPolygon> polygons;
    polygons.reserve(std::ranges::count(indices, kEndOfPolygon) + 1);
    for (auto first = indices.begin(); first != indices.end();) {
        const auto last = std::find(first, indices.end(), kEndOfPolygon);
        std::sort(first, last);
        // For an empty polygon `first` stands on its -1, so reading it is still within the list.
        polygons.push_back({*first, static_cast<int>(polygons.size()), static_cast<int>(first - indices.begin()),
                            static_cast<int>(last - first)});
        first = last == indices.end() ? last : last + 1;
    }
    return polygons;
}

}  // namespace

std::vector<bool> MarkDuplicatePolygons(std::span<const int> indices) {
    LargeVector<int> corners(indices.begin(), indices.end());
    LargeVector<ListedPolygon> polygons = SortCorners(corners);
    std::vector<bool> keep;
    for (const ListedPolygon& polygon : polygons) keep.push_back(polygon.size >= kLineCorners);
    if (std::ranges::none_of(polygons, [](const auto& polygon) { return polygon.size > kLineCorners; })) return keep;

    const auto cornersOf = [&](const ListedPolygon& p) { return std::span(corners).subspan(p.start, p.size); };
    // The sort must be stable: among equal polygons the earliest stays in front and is the one
    // kept.
    std::ranges::stable_sort(polygons, [&](const ListedPolygon& a, const ListedPolygon& b) {
        if (a.lowestCorner != b.lowestCorner) return a.lowestCorner < b.lowestCorner;
        return std::ranges::lexicographical_compare(cornersOf(a), cornersOf(b));
    });
    for (std::size_t i = 1; i < polygons.size(); ++i) {
        // With 3 1 2 -1 2 3 1 -1 both polygons become 1 2 3, so the result is true, false.
        if (std::ranges::equal(cornersOf(polygons[i - 1]), cornersOf(polygons[i]))) keep[polygons[i].number] = false;
    }
    return keep;
}

}  // namespace tsrn
