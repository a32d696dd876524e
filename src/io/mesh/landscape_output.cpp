/*
 * Samples the landscape's clip window into a coarser grid and streams its vertices, edges and
 * cells to a writer's emitters without storing them. The size of the grid is fixed at
 * construction; `GridColumn` and `GridRow` map its positions back to the landscape, and `VertexAt`
 * builds on both. Each stream checks the error state before it emits.
 */
#include "io/mesh/landscape_output.h"

#include <algorithm>

#include "core/state.h"
#include "core/vector_maths.h"

namespace tsrn {
namespace {

// A count of 10 with step 4 gives (10 - 2) / 4 + 2 = 4 points, at offsets 0, 4, 8 and 9;
// `GridColumn` clamps the last from 12 to 9. A count of 9 gives 3 points, at 0, 4 and 8. The step
// must not be zero.
int PointsAlong(int cells, int step) {
    return cells < 2 ? cells : (cells - 2) / step + 2;
}

}  // namespace

Vec3 GridCell::Normal() const {
    return FaceNormal(nw.point, se.point, sw.point);
}

GridTopology OutputGridOf(GridWindow clip, int step) {
    return {.columns = PointsAlong(clip.columns(), step), .rows = PointsAlong(clip.rows(), step)};
}

LandscapeOutput::LandscapeOutput(const TTsrnBase& state, tag_LAYER_DATA& layer, int step)
    : GridTopology(OutputGridOf(state.model().landscape.clip, step)),
      state_(state),
      landscape_(state.model().landscape),
      layer_(layer),
      step_(step) {}

bool LandscapeOutput::textured() const {
    return state_.options.writeTextures && !layer_.material.texture.empty();
}

int LandscapeOutput::GridColumn(int column) const {
    return std::min(landscape_.clip.firstColumn + column * step_, landscape_.clip.lastColumn);
}

int LandscapeOutput::GridRow(int row) const {
    return std::min(landscape_.clip.firstRow + row * step_, landscape_.clip.lastRow);
}

GridVertex LandscapeOutput::VertexAt(int column, int row) const {
    const int gridColumn = GridColumn(column);
    const int gridRow = GridRow(row);
    const Vec3 point = landscape_.Position(gridColumn, gridRow);
    return {Vertex(column, row), point, state_.VertexToOutput(point), landscape_.TexCoord(gridColumn, gridRow)};
}

void LandscapeOutput::WriteLandscapeVertices(const VertexEmitter& emit, RowOrder order) const {
    for (int visited = 0; visited < rows; ++visited) {
        const int row = order == RowOrder::SouthFirst ? visited : rows - 1 - visited;
        for (int column = 0; column < columns; ++column) {
            if (state_.Failed()) return;
            emit(VertexAt(column, row));
        }
    }
}

void LandscapeOutput::WriteLandscapeEdges(Diagonals diagonals, const EdgeEmitter& emit) const {
    ForEachEdge(diagonals, [&](int vertex0, int vertex1) {
        if (!state_.Failed()) emit(vertex0, vertex1);
    });
}

void LandscapeOutput::WriteLandscapeFaces(const CellEmitter& emit) const {
    GridCell cell;
    for (cell.row = 0; cell.row + 1 < rows; ++cell.row) {
        cell.se = VertexAt(0, cell.row);
        cell.ne = VertexAt(0, cell.row + 1);
        for (cell.column = 0; cell.column + 1 < columns; ++cell.column, ++cell.number) {
            if (state_.Failed()) return;
            // The eastern corners of one cell are the western ones of the next, so a cell costs
            // two new vertices, not four. This needs both loaded for column 0 before the row
            // starts.
            cell.sw = std::exchange(cell.se, VertexAt(cell.column + 1, cell.row));
            cell.nw = std::exchange(cell.ne, VertexAt(cell.column + 1, cell.row + 1));
            emit(cell);
        }
    }
}

}  // namespace tsrn
