/*
 * Fills the global state with a grid of heights in the order a reader goes through: clear, begin
 * the landscape, set the heights, finish, post-process, set up the view. Both samples go through
 * that one builder, and the folded one also returns the triangles to expect.
 */
#include "support/sample_landscape.h"

#include "core/state.h"
#include "tsrn/tsrn.h"

namespace tsrn::test {

void BuildLandscape(int columns, int rows, const std::function<double(int, int)>& height, double dx, double dy) {
    Tsrn_Clear();
    TTsrnBase& state = *g_TsrnBase;
    state.ResetErrors();
    state.SetReaderKind(InputFormat::Srtm);
    state.inputFileName.clear();
    tag_LANDSCAPE& landscape = *state.BeginLandscape(columns, rows, dx, dy);
    for (int row = 0; row < rows; ++row) {
        for (int column = 0; column < columns; ++column) {
            landscape.Height(column, row) = static_cast<float>(height(column, row));
        }
    }
    state.FinishLandscape();
    state.PostReadProcess();
    state.ResetSoftView();
    state.SetUpSoftView();
}

void BuildSlope() {
    BuildLandscape(4, 3, [](int column, int row) { return 100 + column + 5 * row; });
}

Geometry BuildFolds() {
    // The product twists each cell, so the choice of diagonal shows: the first cell has heights
    // 100 and 105 on one diagonal, 101 and 100 on the other.
    const auto height = [](int column, int row) { return 100 + 4 * column * row + column * column; };
    BuildLandscape(4, 3, height);
    const auto corner = [&](int column, int row) {
        // The spacing of 10 and 20 repeats the defaults of `BuildLandscape`; change them together.
        return Corner{{10.0 * column, 20.0 * row, 1.0 * height(column, row)}};
    };
    Geometry folds;
    for (int column = 0; column < 3; ++column) {
        for (int row = 0; row < 2; ++row) {
            const Corner northWest = corner(column, row + 1), southEast = corner(column + 1, row);
            folds.triangles.push_back({northWest, southEast, corner(column, row)});
            folds.triangles.push_back({northWest, corner(column + 1, row + 1), southEast});
        }
    }
    return folds;
}

}  // namespace tsrn::test
