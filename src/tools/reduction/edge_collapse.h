// Simplifying a mesh by moving one vertex after another onto a neighbour.
#pragma once

#include <functional>
#include <vector>

#include "core/geometry.h"

namespace tsrn {

/// The order in which a mesh loses its vertices. A vertex's rank is the number of vertices that outlast it, so a level
/// of n vertices keeps the ranks below n.
struct tag_POLY_REDUCE {
    std::vector<int> permutation;  ///< The rank of each vertex.
    std::vector<int> collapseMap;  ///< For each rank, the lower one that it moves onto; 0 for a vertex without faces.

    /// A closed part of the mesh that is no more than two faces back to back from a level down.
    struct FlatPart {
        int level;
        int vertex;
    };
    std::vector<FlatPart> flatParts;
};

/// Always collapses the edge that changes the shape least, and the rim of an open mesh after all else, along itself.
/// Only when no other is left comes one that folds a face over, and last one that pinches the surface. The mesh's edges
/// and faces must be sound.
tag_POLY_REDUCE EC_BuildCollapseOrder(const Geometry& mesh, const std::function<void()>& afterCollapse);

}  // namespace tsrn
