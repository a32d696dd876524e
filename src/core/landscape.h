// A terrain as a regular grid of heights. Row 0 is its southern edge and column 0 its western one.
#pragma once

#include <cstddef>
#include <cstdint>
#include <limits>
#include <span>
#include <string>

#include "core/color_maps.h"
#include "core/large_vector.h"
#include "core/scenery_tables.h"
#include "core/vector.h"

namespace tsrn {

/// The most cells of a grid. The edges of its mesh, three to a cell, can still be counted in an int.
inline constexpr std::int64_t kMaxLandscapeCells = std::numeric_limits<int>::max() / 3;

/// The height of a cell that has none, for the colour bands and the contour map.
inline constexpr float kNoDataHeight = -32767;

/// A rectangle of cells; the last column and row belong to it.
struct GridWindow {
    int firstColumn = 0;
    int lastColumn = -1;
    int firstRow = 0;
    int lastRow = -1;

    int columns() const { return lastColumn - firstColumn + 1; }
    int rows() const { return lastRow - firstRow + 1; }
    friend bool operator==(const GridWindow&, const GridWindow&) = default;
};

struct HeightRange {
    double min = 0;
    double max = 0;

    /// The heights that colour bands are spread over: from `base` to the maximum, or 10 when nothing lies above it.
    double SpanAbove(double base) const;
};

/// The larger grid that the terrain's texture covers, and where in it this grid starts.
struct TextureSpan {
    int columns = 0;
    int rows = 0;
    int columnOffset = 0;
    int rowOffset = 0;
};

/// Sorts heights into the bands of the DEM colour map: 0..3 below sea level, 4 at it, 5..243 above, 244 for no data.
class DemColorScale {
public:
    static constexpr std::uint8_t kSeaLevelIndex = 4;

    DemColorScale() = default;
    /// Without `scaleToModel` the bands of the land span 0 to 8900, whatever the range.
    DemColorScale(HeightRange range, bool scaleToModel);

    std::uint8_t HeightToIndex(double height) const;

private:
    double belowStep_ = 1;
    double base_ = 0;
    double step_ = 1;
};

struct tag_LANDSCAPE {
    int columns = 0;
    int rows = 0;
    double spacingX = 0;
    double spacingY = 0;
    LargeVector<float> heights;  ///< Row after row, `columns` to a row.

    GridWindow clip;  ///< What is drawn and written.
    TextureSpan textureSpan;
    HeightRange range;
    HeightRange clipRange;
    DemColorScale colorScale;  ///< Set with the view, and when its option is written.

    std::string name;  ///< The name stored in the file, which the layer takes in preference to the file's.
    int utmX = 0;
    int utmY = 0;
    SceneryTables scenery;

    /// The terrain layer. Its only geometry is the outline of the clip window: four vertices, two triangles.
    int layerId = 0;

    GridWindow WholeGrid() const { return {.lastColumn = columns - 1, .lastRow = rows - 1}; }

    std::span<float> Row(int row) { return std::span(heights).subspan(CellIndex(0, row), columns); }
    std::span<const float> Row(int row) const { return std::span(heights).subspan(CellIndex(0, row), columns); }
    float& Height(int column, int row) { return heights[CellIndex(column, row)]; }
    float Height(int column, int row) const { return heights[CellIndex(column, row)]; }

    Vec3 Position(int column, int row) const { return {column * spacingX, row * spacingY, Height(column, row)}; }
    Uv TexCoord(int column, int row) const;
    /// The cell's entry in the DEM colour map.
    std::uint8_t ColorIndex(int column, int row) const { return colorScale.HeightToIndex(Height(column, row)); }

private:
    std::size_t CellIndex(int column, int row) const { return static_cast<std::size_t>(row) * columns + column; }
};

/// `value` cut toward zero and held within `lowest` and `highest`; NaN gives `lowest`.
constexpr int TruncateWithin(double value, int lowest, int highest) {
    return value >= highest ? highest : value > lowest ? static_cast<int>(value) : lowest;
}

}  // namespace tsrn
