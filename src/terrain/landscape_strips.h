// The walk over a landscape that both views draw by. It holds two rows at a time, whatever the size of the grid.
#pragma once

#include <algorithm>
#include <span>
#include <type_traits>
#include <vector>

#include "core/landscape.h"

namespace tsrn {

struct StripWalk {
    int step = 1;
    bool fromNorth = false;
    bool fromEast = false;
};

/// Makes a point, by `makePoint(column, row)`, of every `step`-th column and row of the clip window, and hands each two
/// neighbouring rows to `drawStrip(south, north)` as spans. The walk ends early when that returns false.
template <class MakePoint, class DrawStrip>
void EmitDemLandscape(GridWindow clip, StripWalk walk, MakePoint makePoint, DrawStrip drawStrip) {
    using Point = std::invoke_result_t<MakePoint, int, int>;
    const auto fill = [&](std::vector<Point>& points, int row) {
        points.clear();
        for (int column = clip.firstColumn; column <= clip.lastColumn; column += walk.step) {
            points.push_back(makePoint(column, row));
        }
        if (walk.fromEast) std::reverse(points.begin(), points.end());
    };

    std::vector<Point> previous;
    std::vector<Point> current;
    int row = walk.fromNorth ? clip.lastRow : clip.firstRow;
    fill(current, row);
    while (walk.fromNorth ? row > clip.firstRow : row + walk.step <= clip.lastRow) {
        row = walk.fromNorth ? std::max(row - walk.step, clip.firstRow) : row + walk.step;
        previous.swap(current);
        fill(current, row);
        const std::span<const Point> south = walk.fromNorth ? current : previous;
        const std::span<const Point> north = walk.fromNorth ? previous : current;
        if (!drawStrip(south, north)) return;
    }
}

}  // namespace tsrn
