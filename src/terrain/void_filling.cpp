/*
 * Fills the voids of a height grid in three passes: along rows, along columns, and with the lowest
 * valid height for what remains. Each pass sees the heights written by the one before, so a void
 * bridged in its row counts as valid in its column. Scaling leaves voids untouched, so they can
 * still be recognised and filled afterwards.
 */
#include "terrain/void_filling.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "core/numbers.h"

namespace tsrn {
namespace {

/// A row or column is bridged only when its voids are fewer than its cells divided by this.
constexpr int kCellsPerBridgedVoid = 5;

/// A row or a column of the grid.
struct CellLine {
    float* first;
    // The distance between neighbouring cells: 1 along a row, the number of columns along a
    // column.
    std::ptrdiff_t stride;
    int size;

    float& operator[](int cell) const { return first[cell * stride]; }
};

class VoidFiller {
public:
    VoidFiller(tag_LANDSCAPE& landscape, float noData) : landscape_(landscape), isVoid_{noData} {}

    void Run() {
        if (std::ranges::none_of(landscape_.heights, isVoid_)) return;
        BridgeRows();
        BridgeColumns();
        // The lowest height is worked out before the replacing starts.
        std::ranges::replace_if(landscape_.heights, isVoid_, LowestValidHeight());
    }

private:
    struct IsVoid {
        float noData;
        bool operator()(float height) const { return IsVoidHeight(height, noData); }
    };

    void BridgeRows() {
        const int columns = landscape_.columns;
        for (int row = 0; row < landscape_.rows; ++row) {
            const auto voids = std::ranges::count_if(landscape_.Row(row), isVoid_);
            // With 100 columns a row is bridged at up to 19 voids, but the first row at up to 99.
            // Either way a valid cell remains, as `Bridge` requires.
            const int tooMany = row == 0 ? columns : columns / kCellsPerBridgedVoid;
            if (voids > 0 && voids < tooMany) Bridge({landscape_.Row(row).data(), 1, columns});
        }
    }

    void BridgeColumns() {
        // The voids are counted after the rows were bridged, so only those still open weigh
        // against a column.
        std::vector<int> voids(landscape_.columns);
        for (int row = 0; row < landscape_.rows; ++row) {
            const std::span<const float> heights = landscape_.Row(row);
            for (int column = 0; column < landscape_.columns; ++column) voids[column] += isVoid_(heights[column]);
        }
        for (int column = 0; column < landscape_.columns; ++column) {
            if (voids[column] > 0 && voids[column] < landscape_.rows / kCellsPerBridgedVoid) {
                Bridge({&landscape_.Height(column, 0), landscape_.columns, landscape_.rows});
            }
        }
    }

    /// The line has at least one valid cell.
    void Bridge(CellLine line) const {
        // Here -1 means that no valid cell has been met, and voids before the first one take its
        // height.
        int lastValid = -1;
        for (int cell = 0; cell < line.size; ++cell) {
            if (isVoid_(line[cell])) continue;
            const double end = line[cell];
            const double start = lastValid < 0 ? end : line[lastValid];
            for (int gap = lastValid + 1; gap < cell; ++gap) {
                // Between 10 and 18 with three voids, the steps are 8 / 4 = 2 and the voids become
                // 12, 14 and 16.
                line[gap] = DoubleToFloat(start + (gap - lastValid) * (end - start) / (cell - lastValid));
            }
            lastValid = cell;
        }
        // Voids at the end repeat the last valid height, which is why the line must have one.
        for (int gap = lastValid + 1; gap < line.size; ++gap) line[gap] = line[lastValid];
    }

    float LowestValidHeight() const {
        std::optional<float> lowest;
        for (const float height : landscape_.heights) {
            // A NaN taken first would stay the lowest, since no height compares below it.
            if (!isVoid_(height) && !std::isnan(height) && (!lowest || height < *lowest)) lowest = height;
        }
        return lowest.value_or(0);
    }

    tag_LANDSCAPE& landscape_;
    IsVoid isVoid_;
};

}  // namespace

void ScaleValidHeights(tag_LANDSCAPE& landscape, float factor, float noData) {
    for (float& height : landscape.heights) {
        if (!IsVoidHeight(height, noData)) height *= factor;
    }
}

void FillVoids(tag_LANDSCAPE& landscape, float noData) {
    VoidFiller(landscape, noData).Run();
}

}  // namespace tsrn
