// Edges and faces for vertices that are already numbered as a chain or as a grid.
#pragma once

#include <span>
#include <vector>

#include "core/geometry.h"
#include "core/grid_topology.h"

namespace tsrn {

/// Which sides of a grid are joined. The numbers are the flags of a DXF polygon mesh.
enum class GridClosure {
    Open = 16,
    Rows = 17,     ///< The last row is joined to the first.
    Columns = 48,  ///< The last column is joined to the first.
    Both = 49,
    CappedTube = 80,  ///< `Rows` for exactly four of them, and a quad across each end.
};

/// Gives `mesh`, which has the grid's vertices row by row and nothing else, the edges and quads of the open grid and
/// then those that close it.
void BuildMeshGrid(Geometry& mesh, GridTopology grid, GridClosure closure);

enum class ChainEnds { Open, Closed };

/// Remembers a line of an outline as closed if it ends where it begins.
void NoteIfClosed(Geometry& outline, std::span<const int> corners);

/// The vertices of a chain in their order, and for a closed one the first again.
std::vector<int> ChainCorners(int count, ChainEnds ends);

/// Replaces the edges by one from each vertex to the next, and for a closed chain one from the last to the first.
void BuildChain(Geometry& outline, ChainEnds ends);

}  // namespace tsrn
