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

}  // namespace tsrn::test
