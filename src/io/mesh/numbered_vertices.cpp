/*
 * Collects numbered positions in file order, then sorts them and gives the mesh one vertex per
 * distinct number. AddTo leaves numbers_ ascending, so a number's place there is its mesh index.
 * ToIndices relies on that order.
 */
#include "io/mesh/numbered_vertices.h"

#include <algorithm>

namespace tsrn {

void NumberedVertices::AddTo(Geometry& mesh) {
    // The sort is stable, so entries with one number keep their file order and the last position
    // overwrites the earlier ones below.
    if (!std::ranges::is_sorted(entries_, {}, &Entry::number)) std::ranges::stable_sort(entries_, {}, &Entry::number);
    for (const auto& [number, position] : std::exchange(entries_, {})) {
        if (numbers_.empty() || numbers_.back() != number) {
            numbers_.push_back(number);
            mesh.AddVertex(position);
        }
        mesh.vertices.back().position = position;
    }
}

// When this returns false, the numbers before the unknown one have already been replaced.
bool NumberedVertices::ToIndices(std::span<int> numbers) const {
    if (numbers_.empty()) return false;
    for (int& number : numbers) {
        // Most files count without gaps, which saves the search.
        std::int64_t index = std::int64_t{number} - numbers_.front();
        if (index < 0 || index >= std::ssize(numbers_) || numbers_[index] != number) {
            index = std::ranges::lower_bound(numbers_, number) - numbers_.begin();
            if (index == std::ssize(numbers_) || numbers_[index] != number) return false;
        }
        number = static_cast<int>(index);
    }
    return true;
}

}  // namespace tsrn
