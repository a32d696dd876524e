// The box that stands for a layer in a quick picture. Both views draw it.
#pragma once

#include "core/box.h"

namespace tsrn {

/// Calls `visit(from, to)` for each of the twelve.
template <class Visit>
void ForEachBoxEdge(const Box& box, Visit visit) {
    const auto corners = box.Corners();
    constexpr std::size_t kRing = corners.size() / 2;
    for (std::size_t i = 0; i < kRing; ++i) {
        const std::size_t next = (i + 1) % kRing;
        visit(corners[i], corners[next]);
        visit(corners[kRing + i], corners[kRing + next]);
        visit(corners[i], corners[kRing + i]);
    }
}

}  // namespace tsrn
