// The three arrows, each with its letter, that show the directions of the axes. Both views draw them.
#pragma once

#include <algorithm>
#include <array>

#include "core/vector.h"

namespace tsrn {

struct AxisSegment {
    int axis;  ///< 0 for x, 1 for y, 2 for z.
    Vec3 from;
    Vec3 to;
};

inline constexpr double kAxisFigureSize = 14;

// clang-format off
inline constexpr std::array<AxisSegment, 17> kAxisFigure = {{
    {0, {0, 0, 0}, {10, 0, 0}}, {0, {10, 0, 0}, {8, 1, 0}}, {0, {10, 0, 0}, {8, -1, 0}},
    {0, {12, 2, 0}, {14, -2, 0}}, {0, {12, -2, 0}, {14, 2, 0}},
    {1, {0, 0, 0}, {0, 10, 0}}, {1, {0, 10, 0}, {1, 8, 0}}, {1, {0, 10, 0}, {-1, 8, 0}},
    {1, {-1, 14, 0}, {0, 13, 0}}, {1, {1, 14, 0}, {0, 13, 0}}, {1, {0, 13, 0}, {0, 12, 0}},
    {2, {0, 0, 0}, {0, 0, 10}}, {2, {0, 0, 10}, {0, 1, 8}}, {2, {0, 0, 10}, {0, -1, 8}},
    {2, {0, 2, 14}, {0, 2, 12}}, {2, {0, 2, 12}, {0, -2, 14}}, {2, {0, -2, 14}, {0, -2, 12}},
}};
// clang-format on

/// The factor that makes the figure 15 percent of the size of a model with these extents.
inline double TripodScale(const Vec3& extentsMin, const Vec3& extentsMax) {
    constexpr double kShareOfModel = 0.15;
    const Vec3 size = extentsMax - extentsMin;
    return kShareOfModel * std::max({size.x, size.y, size.z}) / kAxisFigureSize;
}

}  // namespace tsrn
