/*
 * Computes edge numbers for a regular grid directly from column and row, and builds a mesh from
 * them. ForEachEdge visits edges in exactly the order that EdgesOfCell assumes, so a change to one
 * must be matched in the other.
 */
#include "core/grid_topology.h"

namespace tsrn {

CellEdges GridTopology::EdgesOfCell(int column, int row, Diagonals diagonals) const {
    const int edgesPerColumn = diagonals == Diagonals::With ? 2 : 1;
    const int rowEdges = columns - 1;
    // A band is one row's edges plus the column edges and diagonals above it; the extra 1 is the
    // last column's edge, which has no cell beside it. With 3 columns and diagonals that is 2 + 4
    // + 1 = 7, so cell (1, 1) has south 8, west 11, diagonal 12, east 13 and north 15.
    const int edgesPerBand = rowEdges + rowEdges * edgesPerColumn + 1;
    const int south = row * edgesPerBand + column;
    const int west = row * edgesPerBand + rowEdges + column * edgesPerColumn;
    return {.south = south,
            .west = west,
            .north = south + edgesPerBand,
            .east = west + edgesPerColumn,
            .diagonal = west + 1};
}

void GridTopology::ForEachEdge(Diagonals diagonals, const std::function<void(int, int)>& visit) const {
    for (int row = 0; row < rows; ++row) {
        const int first = Vertex(0, row);
        const int last = Vertex(columns - 1, row);
        for (int vertex = first; vertex < last; ++vertex) visit(vertex, vertex + 1);
        // The last row has no row above it to connect to.
        if (row == rows - 1) break;
        for (int vertex = first; vertex <= last; ++vertex) {
            visit(vertex, vertex + columns);
            if (diagonals == Diagonals::With && vertex < last) visit(vertex + columns, vertex + 1);
        }
    }
}

void BuildMeshGrid(Geometry& mesh, GridTopology grid) {
    // The mesh must have no edges yet, because the cell edge numbers start from 0.
    grid.ForEachEdge(Diagonals::With, [&](int vertex0, int vertex1) { mesh.AddEdge(vertex0, vertex1); });
    for (int row = 0; row + 1 < grid.rows; ++row) {
        for (int column = 0; column + 1 < grid.columns; ++column) {
            const CellEdges edges = grid.EdgesOfCell(column, row, Diagonals::With);
            const int southWest = grid.Vertex(column, row);
            const int northWest = grid.Vertex(column, row + 1);
            // Partners count from 1, so this is the number the next face will have, not its index.
            const int firstNumber = mesh.faceCount() + 1;
            mesh.faces.Append({.e = {edges.south, edges.west, edges.diagonal},
                               .c = {southWest + 1, southWest, northWest},
                               .partner = firstNumber + 1,
                               .quadHead = QuadHead::First});
            // Starts where the first half ends and ends where it starts, as Geometry::Partner
            // requires of two halves.
            mesh.faces.Append({.e = {edges.north, edges.east, edges.diagonal},
                               .c = {northWest, northWest + 1, southWest + 1},
                               .partner = firstNumber,
                               .quadHead = QuadHead::Second});
        }
    }
}

}  // namespace tsrn
