#pragma once

#include <optional>
#include <string>

#include "core/box.h"
#include "core/state_facet.h"
#include "terrain/from_mesh/sampling_grid.h"

namespace tsrn {

/// Samples the meshes of the shown layers from above, at the points of a regular grid.
class MeshToLandscape : public StateFacet<MeshToLandscape> {
public:
    /// Of the meshes that are sampled; all zero when there is none.
    Box GetMeshToLandscapeSize() const;

    /// Lays the grid over the meshes and keeps it for the conversion. Nothing when a spacing is not positive, or the
    /// grid has fewer than two columns or rows, or too many points.
    const std::optional<SamplingGrid>& ComputeMeshToLandscapeGrid(double spacingX, double spacingY);

    /// Samples the grid last computed and makes of it what the options ask for. A solid's base lies `baseDepth` below
    /// the lowest point. `threshold` is the height for `DropLowGridFaces`.
    void ConvertMeshToLandscape(const std::string& xyzPath, double threshold, double baseDepth);

private:
    std::optional<SamplingGrid> grid_;
};

}  // namespace tsrn
