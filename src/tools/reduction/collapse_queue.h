#pragma once

#include <cmath>
#include <compare>

#include "core/large_vector.h"

namespace tsrn {

/// Hands out the vertices of a mesh cheapest first, while their costs keep changing. Only the cheapest share of them
/// is kept in order, so most changes are a single store and the heap stays small enough for the processor's cache.
class CollapseQueue {
public:
    /// A vertex's place in the queue: the least goes first.
    struct Turn {
        double cost = 0;
        bool deferred = false;  ///< It waits behind others of its cost.
        int vertex = kRemoved;

        friend auto operator<=>(const Turn&, const Turn&) = default;
    };

    /// Every vertex must be given a turn before the first is asked for.
    explicit CollapseQueue(int vertexCount) : turns_(vertexCount) {}

    const Turn& TurnOf(int vertex) const { return turns_[vertex]; }
    void Set(const Turn& turn);
    void Remove(int vertex) { turns_[vertex].vertex = kRemoved; }
    /// There must be one left.
    int Cheapest();

private:
    static constexpr int kRemoved = -1;

    void Refill();

    LargeVector<Turn> turns_;  ///< By vertex.
    LargeVector<Turn> heap_;   ///< All turns up to the horizon, and some that no longer hold.
    Turn horizon_{-HUGE_VAL};
};

}  // namespace tsrn
