// Landscapes for tests, left in the model as a terrain reader would leave them.
#pragma once

#include <functional>

#include "support/model_snapshot.h"

namespace tsrn::test {

/// Replaces the model by a landscape on the layer "Landscape". Row 0 is the southern one.
void BuildLandscape(int columns, int rows, const std::function<double(int column, int row)>& height, double dx = 10,
                    double dy = 20);

/// 4 x 3 points of height 100 + column + 5 * row, from (0, 0, 100) to (30, 40, 113): 12 triangles in one plane, whose
/// `facing()` is (-120, -300, 1200).
void BuildSlope();

/// 4 x 3 points, no four of which lie in one plane. Returns the 12 triangles: a cell is cut from its north-western to
/// its south-eastern corner.
Geometry BuildFolds();

}  // namespace tsrn::test
