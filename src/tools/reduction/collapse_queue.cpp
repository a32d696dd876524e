/*
 * Keeps each vertex's valid turn in `turns_` and lets outdated copies lie in the heap until they
 * reach its top, where `Cheapest` drops them. A turn beyond the horizon is only stored, for
 * `Refill` to find once the heap is empty.
 */
#include "tools/reduction/collapse_queue.h"

#include <algorithm>
#include <functional>
#include <utility>

namespace tsrn {

void CollapseQueue::Set(const Turn& turn) {
    if (std::exchange(turns_[turn.vertex], turn) == turn || turn > horizon_) return;
    heap_.push_back(turn);
    std::ranges::push_heap(heap_, std::greater());
}

int CollapseQueue::Cheapest() {
    for (;;) {
        if (heap_.empty()) Refill();
        if (const Turn& first = heap_.front(); turns_[first.vertex] == first) return first.vertex;
        std::ranges::pop_heap(heap_, std::greater());
        heap_.pop_back();
    }
}

void CollapseQueue::Refill() {
    constexpr std::size_t kSharesOfRest = 8;
    constexpr std::size_t kSharesOfAll = 64;  // Keeps the passes over all turns few.
    std::ranges::copy_if(turns_, std::back_inserter(heap_), [](const Turn& turn) { return turn.vertex != kRemoved; });
    const std::size_t kept = std::max(heap_.size() / kSharesOfRest, turns_.size() / kSharesOfAll);
    // One more than `kept` stays: of 6400 turns with 1600 left, the heap gets 201.
    const auto last = heap_.begin() + static_cast<std::ptrdiff_t>(std::min(kept, heap_.size() - 1));
    std::ranges::nth_element(heap_, last, std::less());
    horizon_ = *last;
    heap_.erase(last + 1, heap_.end());
    std::ranges::make_heap(heap_, std::greater());
}

}  // namespace tsrn
