// A landscape as a mesh writer sees it. The mesh is never built: its parts are handed to the writer's emitters.
//
//     const std::optional<LandscapeOutput> grid = state.BeginLandscapeOutput();
//     if (!grid) return;
//     grid->WriteLandscapeVertices([&](const GridVertex& vertex) { WriteGridVertex(vertex); });
//     grid->WriteLandscapeFaces([&](const GridCell& cell) { WriteGridFace(cell); });
#pragma once

#include <functional>

#include "core/grid_topology.h"
#include "core/landscape.h"

namespace tsrn {

class TTsrnBase;
class tag_LAYER_DATA;

struct GridVertex {
    int number = 0;  ///< From 0, row by row from the south, west to east.
    Vec3 point;      ///< In the model.
    Vec3 position;   ///< After the output origin and scale; still with Z up.
    Uv uv;           ///< v rises to the north. Means something only when the output is `textured()`.
};

/// Seen from above, sw, se, ne, nw run counter-clockwise. The landscape is cut between nw and se, so a quad begins at
/// one of them: most programs cut it there.
struct GridCell {
    int number = 0;  ///< From 0, in the order of the vertices.
    int column = 0;
    int row = 0;
    GridVertex sw, se, nw, ne;

    /// The upward unit normal of the triangle sw, se, nw in the model.
    Vec3 Normal() const;
};

enum class RowOrder { SouthFirst, NorthFirst };

/// The points of a clip window at every `step`-th column and row, and always its last column and row.
GridTopology OutputGridOf(GridWindow clip, int step);

/// The landscape's clip window, sampled at the chosen vertex interval. Its streams fall silent once the error counter
/// is set.
class LandscapeOutput : public GridTopology {
public:
    using VertexEmitter = std::function<void(const GridVertex&)>;
    using EdgeEmitter = std::function<void(int vertex0, int vertex1)>;
    using CellEmitter = std::function<void(const GridCell&)>;

    LandscapeOutput(const TTsrnBase& state, tag_LAYER_DATA& layer, int step);

    const tag_LANDSCAPE& landscape() const { return landscape_; }
    /// The terrain layer: it has the material and the names.
    tag_LAYER_DATA& layer() const { return layer_; }
    /// Textures are written, and the layer has one.
    bool textured() const;
    /// The grid cells from one output column or row to the next; the last may lie closer.
    int step() const { return step_; }

    /// The landscape's own column and row for those of the output.
    int GridColumn(int column) const;
    int GridRow(int row) const;
    GridVertex VertexAt(int column, int row) const;

    /// Also serves for a list of texture coordinates. With `NorthFirst` the vertices keep their numbers.
    void WriteLandscapeVertices(const VertexEmitter& emit, RowOrder order = RowOrder::SouthFirst) const;
    /// `EdgesOfCell` gives the numbers that these edges have.
    void WriteLandscapeEdges(Diagonals diagonals, const EdgeEmitter& emit) const;
    /// Also serves for a list of cell normals.
    void WriteLandscapeFaces(const CellEmitter& emit) const;

private:
    const TTsrnBase& state_;
    const tag_LANDSCAPE& landscape_;
    tag_LAYER_DATA& layer_;
    int step_;
};

}  // namespace tsrn
