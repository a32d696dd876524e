/*
 * Sets the landscape's interval from its size and keeps a picked one within bounds.
 */
#include "terrain/vertex_interval.h"

#include <algorithm>

namespace tsrn {

void VertexInterval::SetDemStep(const tag_LANDSCAPE& landscape) {
    constexpr int kLongestSideOfChoice[] = {601, 1201, 2402, 4804};
    const int side = std::max(landscape.columns, landscape.rows);
    // The index found is the enumerator's value: a side of 1000 gives 1, `Step2`, and one above
    // 4804 gives 4, `Pick`.
    choice = static_cast<Choice>(std::ranges::lower_bound(kLongestSideOfChoice, side) - kLongestSideOfChoice);
    if (pickValue < 1) pickValue = kDefaultPick;
}

void VertexInterval::KeepPickWithin(GridWindow clip) {
    constexpr int kFewestSteps = 3;
    if (choice != Choice::Pick) return;
    if (pickValue < 1 || pickValue > std::min(clip.columns(), clip.rows()) / kFewestSteps) pickValue = kDefaultPick;
}

}  // namespace tsrn
