#pragma once

#include <array>
#include <vector>

#include "core/geometry.h"
#include "core/grid_topology.h"
#include "terrain/from_mesh/sampling_grid.h"

namespace tsrn {

/// Finds, for each point of a grid, the highest surface of the meshes above it.
class HeightSampler {
public:
    explicit HeightSampler(const SamplingGrid& grid);

    void Sample(const Geometry& mesh);

    GridTopology topology() const { return {grid_.x.count, grid_.y.count}; }
    Vec3 Point(int column, int row) const {
        return {grid_.x.At(column), grid_.y.At(row), heights_[topology().Vertex(column, row)]};
    }

    /// Calls `visit(column, row)` for every point, row by row.
    template <class Visit>
    void ForEachPoint(Visit visit) const {
        for (int row = 0; row < grid_.y.count; ++row) {
            for (int column = 0; column < grid_.x.count; ++column) visit(column, row);
        }
    }

private:
    using Triangle = std::array<Vec3, 3>;

    void SampleFace(const Triangle& corners);
    void SampleArea(const Triangle& corners, const Triangle& ordered);
    void SampleOutline(const Triangle& corners, int axis);
    void Raise(int column, int row, double height);

    SamplingGrid grid_;
    std::vector<double> heights_;
};

}  // namespace tsrn
