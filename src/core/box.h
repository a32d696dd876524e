// Boxes parallel to the axes.
#pragma once

#include <algorithm>
#include <array>

#include "core/vector.h"

namespace tsrn {

struct Box {
    Vec3 min;
    Vec3 max;

    constexpr Vec3 Center() const { return (min + max) * 0.5; }
    constexpr Vec3 Size() const { return max - min; }

    /// The bottom four and then the top four, each anticlockwise from the smallest x and y.
    constexpr std::array<Vec3, 8> Corners() const {
        return {{{min.x, min.y, min.z},
                 {max.x, min.y, min.z},
                 {max.x, max.y, min.z},
                 {min.x, max.y, min.z},
                 {min.x, min.y, max.z},
                 {max.x, min.y, max.z},
                 {max.x, max.y, max.z},
                 {min.x, max.y, max.z}}};
    }
};

/// Finds the box around the points that it is shown. A coordinate that is not a number is passed over.
class BoxBuilder {
public:
    void Add(const Vec3& point) {
        box_.min = {std::min(box_.min.x, point.x), std::min(box_.min.y, point.y), std::min(box_.min.z, point.z)};
        box_.max = {std::max(box_.max.x, point.x), std::max(box_.max.y, point.y), std::max(box_.max.z, point.z)};
    }

    /// Without points the box lies at the origin.
    Box box() const {
        Box box = box_;
        for (int axis = 0; axis < 3; ++axis) {
            if (box.min[axis] > box.max[axis]) box.min[axis] = box.max[axis] = 0;
        }
        return box;
    }

private:
    static constexpr double kFar = HUGE_VAL;
    Box box_{{kFar, kFar, kFar}, {-kFar, -kFar, -kFar}};
};

}  // namespace tsrn
