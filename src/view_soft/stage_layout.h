// Where the squares of the stage lie. Both views draw them.
#pragma once

#include <algorithm>

#include "core/numbers.h"
#include "core/options.h"
#include "core/vector.h"

namespace tsrn {

/// The stage's lines are numbered from the model's origin, so `left` and `front` are never above 0.
struct StageLayout {
    double spacing;
    Vec3 origin;  ///< Measured from the stage's front left corner.
    int left, right, front, back;

    Vec3 Crossing(int column, int row) const { return {column * spacing, row * spacing, 0}; }
};

inline StageLayout MakeStage(const StageOptions& stage) {
    // The spacing is chosen by the number of squares, which sets no limit to a stage that is less than one deep.
    constexpr int kMostSquaresEachWay = 60'000;
    const auto squares = [&](double length) {
        return std::clamp(FloorToInt(length / stage.spacing), 0, kMostSquaresEachWay);
    };
    const Vec3 origin =
        stage.originAtOffset ? Vec3{stage.offsetX, stage.offsetY, 0} : Vec3{stage.sizeX, stage.sizeY, 0} / 2;
    return {.spacing = stage.spacing,
            .origin = origin,
            .left = -squares(origin.x),
            .right = squares(stage.sizeX - origin.x),
            .front = -squares(origin.y),
            .back = squares(stage.sizeY - origin.y)};
}

}  // namespace tsrn
