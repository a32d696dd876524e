#pragma once

namespace tsrn {

/// The rows and columns of a file's grid that are to be read, as a person counts them: from 1, the last included.
struct GridClip {
    int firstRow = 0;
    int lastRow = 0;
    int firstColumn = 0;
    int lastColumn = 0;

    static GridClip Whole(int columns, int rows) { return {1, rows, 1, columns}; }

    int columns() const { return lastColumn - firstColumn + 1; }
    int rows() const { return lastRow - firstRow + 1; }

    /// A bound that does not fit a grid of this size becomes the grid's own.
    void FitTo(int gridColumns, int gridRows) {
        const auto fit = [](int& first, int& last, int count) {
            if (first < 1 || first >= last || first >= count) first = 1;
            if (last <= first || last > count) last = count;
        };
        fit(firstRow, lastRow, gridRows);
        fit(firstColumn, lastColumn, gridColumns);
    }
};

}  // namespace tsrn
