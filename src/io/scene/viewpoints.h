// The cameras that scene files put around a model.
#pragma once

#include <optional>
#include <string_view>
#include <vector>

#include "core/vector.h"

namespace tsrn {
class TTsrnBase;
}

namespace tsrn::scene {

/// The model as it is written: scaled, and with Y up.
struct ModelFrame {
    Vec3 center;
    double largestSide;
};

ModelFrame FrameOfModel(const TTsrnBase& state);

/// How near to the eye a small model must still be drawn; nothing for one that is not small.
std::optional<double> NearnessOfSmallModel(const ModelFrame& frame);

struct Viewpoint {
    int number;  ///< From 1 for the front.
    std::string_view name;
    Vec3 position;
    std::string_view orientation;  ///< An axis and an angle.
};

/// Those of front, right, back, left, top and bottom whose bit is set in `mask`. The bits follow that of the front.
std::vector<Viewpoint> ChooseViewpoints(const ModelFrame& frame, int mask, int frontBit);

}  // namespace tsrn::scene
