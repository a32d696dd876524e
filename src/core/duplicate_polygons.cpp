#include "core/duplicate_polygons.h"

#include <algorithm>
#include <numeric>

namespace tsrn {
namespace {

constexpr int kEndOfPolygon = -1;
constexpr std::size_t kLineCorners = 2;

/// Sorts each polygon's corners in place and returns the polygons.
std::vector<std::span<const int>> SortCorners(std::vector<int>& indices) {
    std::vector<std::span<const int>> polygons;
    for (auto first = indices.begin(); first != indices.end();) {
        const auto last = std::find(first, indices.end(), kEndOfPolygon);
        std::sort(first, last);
        polygons.emplace_back(first, last);
        first = last == indices.end() ? last : last + 1;
    }
    return polygons;
}

}  // namespace

std::vector<bool> MarkDuplicatePolygons(std::span<const int> indices) {
    std::vector<int> corners(indices.begin(), indices.end());
    const std::vector<std::span<const int>> polygons = SortCorners(corners);
    std::vector<bool> keep;
    for (const auto polygon : polygons) keep.push_back(polygon.size() >= kLineCorners);
    if (std::ranges::none_of(polygons, [](auto polygon) { return polygon.size() > kLineCorners; })) return keep;

    std::vector<std::size_t> order(polygons.size());
    std::iota(order.begin(), order.end(), 0);
    std::ranges::stable_sort(order, std::ranges::lexicographical_compare, [&](std::size_t i) { return polygons[i]; });
    for (std::size_t i = 1; i < order.size(); ++i) {
        if (std::ranges::equal(polygons[order[i - 1]], polygons[order[i]])) keep[order[i]] = false;
    }
    return keep;
}

}  // namespace tsrn
