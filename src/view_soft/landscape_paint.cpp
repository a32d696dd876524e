/*
 * Paints a height grid back to front, so that nearer cells overwrite farther ones without a depth
 * buffer. EmitDemLandscape gets its corners from the first lambda of DrawLandscape and hands pairs
 * of rows to the second, which passes them to FillDemCells. Each cell is outlined before it is
 * filled, because the fill finds its limits by reading the outline back from the canvas.
 */
#include "view_soft/landscape_paint.h"

#include <algorithm>
#include <array>

#include "core/state.h"
#include "terrain/landscape_strips.h"

namespace tsrn {
namespace {

/// How much nearer a step along an axis must come for that end of the grid to count as the near one.
constexpr double kNearer = 0.0001;

struct CellCorner {
    PixelPoint pixel;
    bool beforeEye;
    std::uint8_t index;
};

using Cell = std::array<CellCorner, 4>;

/// Fills each row of the cell's box between the pixels that its outline has left there.
void FillOutlinedCell(const WireCanvas& canvas, const Cell& cell, std::uint8_t index) {
    const auto [a, b, c, d] = cell;
    const auto [left, right] = std::minmax({a.pixel.x, b.pixel.x, c.pixel.x, d.pixel.x});
    const auto [top, bottom] = std::minmax({a.pixel.y, b.pixel.y, c.pixel.y, d.pixel.y});
    const int firstX = std::max(left, Viewport::kInnerLeft);
    const int lastX = std::min(right, canvas.viewport().innerRight());
    if (firstX > lastX) return;
    for (int y = std::max(top, Viewport::kInnerTop); y <= std::min(bottom, canvas.viewport().innerBottom()); ++y) {
        // With outline pixels at x = 12 and 17 in a box from 10 to 20, `start` stops at 12 and
        // `end` at 18, so 12 to 17 are filled. A row without the index fills nothing.
        std::uint8_t* end = &canvas.Pixel(lastX, y) + 1;
        std::uint8_t* start = std::find(&canvas.Pixel(firstX, y), end, index);
        while (end != start && end[-1] != index) --end;
        std::fill(start, end, index);
    }
}

void FillDemCells(const WireCanvas& canvas, std::span<const CellCorner> south, std::span<const CellCorner> north,
                  bool linesOnly) {
    for (std::size_t i = 0; i + 1 < south.size(); ++i) {
        // The corners run round the cell, so joining each to the next draws its sides and no
        // diagonal.
        const Cell cell{south[i], south[i + 1], north[i + 1], north[i]};
        // A single corner at or behind the eye drops the whole cell.
        if (!std::ranges::all_of(cell, &CellCorner::beforeEye)) continue;
        const auto index =
            static_cast<std::uint8_t>((cell[0].index + cell[1].index + cell[2].index + cell[3].index) / cell.size());
        for (std::size_t corner = 0; corner < cell.size(); ++corner) {
            canvas.DrawLine(cell[corner].pixel, cell[(corner + 1) % cell.size()].pixel, index);
        }
        if (!linesOnly) FillOutlinedCell(canvas, cell, index);
    }
}

}  // namespace

void DrawLandscape(const Frame& frame) {
    const tag_LANDSCAPE& landscape = frame.state.model().landscape;
    const Projection& projection = frame.canvas.projection();
    const Matrix4::Row& depth = projection.matrix[1];
    // A positive entry means that depth grows along that axis, so its far end is drawn first. An
    // entry of 0 gives north but not east.
    EmitDemLandscape(
        landscape.clip,
        {.step = frame.state.vertexInterval.Step(), .fromNorth = depth[1] > -kNearer, .fromEast = depth[0] > kNearer},
        [&](int column, int row) {
            const tag_PROJECTED_POINT point = projection.ProjectPoint(landscape.Position(column, row));
            return CellCorner{{point.sx, point.sy}, point.depth() > 0, landscape.ColorIndex(column, row)};
        },
        [&](std::span<const CellCorner> south, std::span<const CellCorner> north) {
            FillDemCells(frame.canvas, south, north, frame.state.options.view.landscapeAsLines);
            return !frame.Cancelled();
        });
}

}  // namespace tsrn
