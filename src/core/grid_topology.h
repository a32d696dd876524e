// How the vertices, edges and triangles of a mesh over a regular grid are numbered.
#pragma once

#include <functional>

#include "core/geometry.h"

namespace tsrn {

/// Whether the edge that splits each cell, from its north-west to its south-east corner, is counted.
enum class Diagonals { Without, With };

struct CellEdges {
    int south = 0;
    int west = 0;
    int north = 0;
    int east = 0;
    int diagonal = 0;  ///< Only with `Diagonals::With`.
};

/// Vertices are numbered row by row. Each row's edges come first, then, up to the next row, the column edges, each
/// followed by its cell's diagonal. The grid must be small enough for its edges to be counted in an int.
struct GridTopology {
    int columns = 0;
    int rows = 0;

    int vertexCount() const { return columns * rows; }
    int cellCount() const { return (columns - 1) * (rows - 1); }
    int triangleCount() const { return 2 * cellCount(); }
    int edgeCount(Diagonals diagonals = Diagonals::With) const {
        return (columns - 1) * rows + columns * (rows - 1) + (diagonals == Diagonals::With ? cellCount() : 0);
    }

    int Vertex(int column, int row) const { return row * columns + column; }
    CellEdges EdgesOfCell(int column, int row, Diagonals diagonals) const;

    /// Gives the two vertices of every edge, in the order of the edges' numbers.
    void ForEachEdge(Diagonals diagonals, const std::function<void(int vertex0, int vertex1)>& visit) const;
};

/// Gives `mesh`, which has the grid's vertices and nothing else, its edges and a quad for each cell. With columns
/// running east and rows north, the faces look up.
void BuildMeshGrid(Geometry& mesh, GridTopology grid);

}  // namespace tsrn
