/*
 * Builds edges and faces from numbers: vertices are addressed by column and row, and edges by the
 * order in which they were added. `BuildMeshGrid` makes the open grid first and then appends the
 * seams, whose first edge numbers `GridCloser` keeps so that the corner and the end caps can find
 * them. Chains go from a list of corners to edges, and the same list decides whether the line is
 * noted as closed.
 */
#include "processing/drawing/mesh_grid.h"

#include <numeric>

#include "core/vector_maths.h"
#include "processing/mesh_edges.h"
#include "processing/vertex_weld.h"

namespace tsrn {
namespace {

/// Closes an open grid. Each seam has an edge for every row or column that it joins, and a diagonal between each two.
class GridCloser {
public:
    GridCloser(Geometry& mesh, GridTopology grid)
        : mesh_(mesh), grid_(grid), lastRow_(grid.rows - 1), lastColumn_(grid.columns - 1) {}

    void CloseRows() {
        rowSeam_ = mesh_.edgeCount();
        for (int column = 0; column <= lastColumn_; ++column) {
            // Joins and diagonals alternate, so with 3 columns the joins are at 0, 2 and 4 from
            // `rowSeam_` and the diagonals at 1 and 3. In row 0 a vertex's number is its column.
            mesh_.AddEdge(column, grid_.Vertex(column, lastRow_));
            if (column < lastColumn_) mesh_.AddEdge(grid_.Vertex(column + 1, lastRow_), column);
        }
        // A loop of its own, because each quad also uses the join of the next column, which must
        // exist when the corners are read from the edges.
        for (int column = 0; column < lastColumn_; ++column) {
            AddQuad({AlongRow(column, lastRow_), RowSeam(column)}, {AlongRow(column, 0), RowSeam(column + 1)},
                    RowSeam(column) + 1);
        }
    }

    void CloseColumns() {
        columnSeam_ = mesh_.edgeCount();
        for (int row = 0; row <= lastRow_; ++row) {
            mesh_.AddEdge(grid_.Vertex(0, row), grid_.Vertex(lastColumn_, row));
            if (row < lastRow_) mesh_.AddEdge(grid_.Vertex(lastColumn_, row + 1), grid_.Vertex(0, row));
        }
        for (int row = 0; row < lastRow_; ++row) {
            AddQuad({ColumnSeam(row), AlongColumn(lastColumn_, row)}, {ColumnSeam(row + 1), AlongColumn(0, row)},
                    ColumnSeam(row) + 1);
        }
    }

    /// The cell where both seams meet.
    void CloseCorner() {
        // Both seams must be there already: each half takes one join from either, and only the
        // diagonal is new.
        AddQuad({RowSeam(lastColumn_), ColumnSeam(0)}, {RowSeam(0), ColumnSeam(lastRow_)},
                mesh_.AddEdge(0, grid_.Vertex(lastColumn_, lastRow_)));
    }

    void CapEnd(int column) {
        // The end is a ring of four vertices: rows 0, 1 and 2 make one half, rows 2 and 3 with the
        // seam back to 0 the other. `CloseRows` has to come first.
        AddQuad({AlongColumn(column, 0), AlongColumn(column, 1)}, {AlongColumn(column, 2), RowSeam(column)},
                mesh_.AddEdge(column, grid_.Vertex(column, 2)));
    }

private:
    using Sides = std::array<int, 2>;

    int AlongRow(int column, int row) const { return grid_.EdgesOfCell(column, row, Diagonals::With).south; }
    int AlongColumn(int column, int row) const { return grid_.EdgesOfCell(column, row, Diagonals::With).west; }
    int RowSeam(int column) const { return rowSeam_ + 2 * column; }
    int ColumnSeam(int row) const { return columnSeam_ + 2 * row; }

    void AddQuad(Sides first, Sides second, int diagonal) {
        // Partners are numbered from 1, as 0 stands for none: with 10 faces present, the halves
        // become 11 and 12 and name each other.
        const int firstNumber = mesh_.faceCount() + 1;
        AddHalf(first, diagonal, QuadHead::First, firstNumber + 1);
        AddHalf(second, diagonal, QuadHead::Second, firstNumber);
    }

    void AddHalf(Sides sides, int diagonal, QuadHead head, int partner) {
        tag_CONNECT& face =
            mesh_.faces.Append({.e = {sides[0], sides[1], diagonal}, .partner = partner, .quadHead = head});
        SetFaceCornersFromEdges(mesh_, face);
    }

    Geometry& mesh_;
    GridTopology grid_;
    int lastRow_;
    int lastColumn_;
    int rowSeam_ = 0;
    int columnSeam_ = 0;
};

}  // namespace

void BuildMeshGrid(Geometry& mesh, GridTopology grid, GridClosure closure) {
    using enum GridClosure;
    if (grid.rows < 1 || grid.columns < 1) return;
    BuildMeshGrid(mesh, grid);

    GridCloser closer(mesh, grid);
    if (closure == Columns || closure == Both) closer.CloseColumns();
    if (closure == Rows || closure == Both || closure == CappedTube) closer.CloseRows();
    if (closure == Both) closer.CloseCorner();
    if (closure == CappedTube) {
        closer.CapEnd(0);
        closer.CapEnd(grid.columns - 1);
    }
}

void NoteIfClosed(Geometry& outline, std::span<const int> corners) {
    const auto isThere = [&](int corner) { return outline.vertices.Contains(corner); };
    if (corners.empty() || !std::ranges::all_of(corners, isThere)) return;
    const Vec3 &first = outline.vertices[corners.front()].position, &last = outline.vertices[corners.back()].position;
    // Position decides, not number, so an open chain whose two ends coincide is noted as well.
    if (!AreNear(first, last, kCoincidentWithin)) return;
    outline.closedLines.insert(outline.closedLines.end(), corners.begin(), corners.end());
    outline.closedLines.push_back(Geometry::kEndOfLine);
}

std::vector<int> ChainCorners(int count, ChainEnds ends) {
    // A count of 4 gives 0 1 2 3 0. A single vertex is not repeated, as that would make an edge
    // from it to itself.
    const bool returns = ends == ChainEnds::Closed && count > 1;
    std::vector<int> corners(count + returns);
    std::iota(corners.begin(), corners.end(), 0);
    if (returns) corners.back() = 0;
    return corners;
}

void BuildChain(Geometry& outline, ChainEnds ends) {
    outline.edges.Clear();
    // `NoteIfClosed` only adds to this list, so old entries would survive with outdated vertex
    // numbers.
    outline.closedLines.clear();
    const std::vector<int> corners = ChainCorners(outline.vertexCount(), ends);
    for (std::size_t i = 1; i < corners.size(); ++i) outline.AddEdge(corners[i - 1], corners[i]);
    NoteIfClosed(outline, corners);
}

}  // namespace tsrn
