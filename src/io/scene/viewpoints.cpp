/*
 * Places cameras around the model as it is written. FrameOfModel gives the centre and largest
 * side, from which ChooseViewpoints works out positions and NearnessOfSmallModel a clipping
 * distance.
 */
#include "io/scene/viewpoints.h"

#include <algorithm>

#include "core/axes.h"
#include "core/state.h"

namespace tsrn::scene {
namespace {

constexpr double kDistanceInSides = 1.5;

/// Their positions are directions from the centre.
constexpr Viewpoint kViewpoints[] = {
    {1, "Front", {0, 0, 1}, "0 0 1 0"},        {2, "Right", {1, 0, 0}, "0 1 0 1.570796"},
    {3, "Back", {0, 0, -1}, "0 1 0 3.141592"}, {4, "Left", {-1, 0, 0}, "0 1 0 -1.570796"},
    {5, "Top", {0, 1, 0}, "1 0 0 -1.570796"},  {6, "Bottom", {0, -1, 0}, "1 0 0 1.570796"},
};

}  // namespace

ModelFrame FrameOfModel(const TTsrnBase& state) {
    const Vec3 size = state.OutputSize();
    return {FromModelAxes(state.VertexToOutput(state.model().center), AxisOrder::XzMinusY),
            std::max({size.x, size.y, size.z})};
}

std::optional<double> NearnessOfSmallModel(const ModelFrame& frame) {
    constexpr double kSmall = 2;
    constexpr double kNearnessInSides = 0.1;
    const double side = frame.largestSide;
    // A side of 1 gives 0.1. An empty model, with side 0, gives nothing, just like one of 2 or
    // more.
    return side > 0 && side < kSmall ? std::optional(kNearnessInSides * side) : std::nullopt;
}

std::vector<Viewpoint> ChooseViewpoints(const ModelFrame& frame, int mask, int frontBit) {
    std::vector<Viewpoint> chosen;
    for (Viewpoint viewpoint : kViewpoints) {
        // The shift binds before the mask: with a front bit of 4, right is 8 and bottom 128.
        if ((mask & frontBit << (viewpoint.number - 1)) == 0) continue;
        // The loop works on a copy, so the table keeps its directions. A side of 10 puts the front
        // camera 15 from the centre.
        viewpoint.position = frame.center + viewpoint.position * (kDistanceInSides * frame.largestSide);
        chosen.push_back(viewpoint);
    }
    return chosen;
}

}  // namespace tsrn::scene
