#pragma once

#include <algorithm>
#include <cstddef>
#include <span>
#include <utility>
#include <vector>

#include "core/large_vector.h"

namespace tsrn {
namespace detail {

inline constexpr std::size_t kShortRun = 16;

template <class T, class Less>
void InsertionSort(std::span<T> items, Less& less) {
    for (std::size_t next = 1; next < items.size(); ++next) {
        T item = std::move(items[next]);
        std::size_t place = next;
        for (; place > 0 && less(item, items[place - 1]); --place) items[place] = std::move(items[place - 1]);
        items[place] = std::move(item);
    }
}

template <class T, class Less>
void MergeSort(std::span<T> items, LargeVector<T>& buffer, Less& less) {
    if (items.size() <= kShortRun) return InsertionSort(items, less);

    const std::size_t half = items.size() / 2;
    MergeSort(items.first(half), buffer, less);
    MergeSort(items.subspan(half), buffer, less);
    if (!less(items[half], items[half - 1])) return;

    buffer.assign(std::make_move_iterator(items.begin()), std::make_move_iterator(items.begin() + half));
    auto left = buffer.begin();
    auto right = items.begin() + half;
    auto out = items.begin();
    while (left != buffer.end() && right != items.end()) *out++ = std::move(less(*right, *left) ? *right++ : *left++);
    std::move(left, buffer.end(), out);
}

}  // namespace detail

/// A stable sort that stays within its bounds whatever `less` answers. The standard sorts need a strict order, which
/// a comparison with a tolerance, or of numbers that may be NaN, is not.
template <class T, class Allocator, class Less>
void MergeSort(std::vector<T, Allocator>& items, Less less) {
    LargeVector<T> buffer;
    if (items.size() > detail::kShortRun) buffer.reserve(items.size() / 2);
    detail::MergeSort(std::span<T>(items), buffer, less);
}

}  // namespace tsrn
