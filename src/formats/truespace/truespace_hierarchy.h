#pragma once

#include <vector>

#include "core/layer_tree.h"

namespace tsrn::truespace {

struct tag_TS_NODE {
    int id = 0;
    int parentId = 0;                 ///< 0 for none.
    tag_LAYER_DATA* layer = nullptr;  ///< Null for a group.
};

/// Adds the nodes, given in file order, to the tree. The model has no use for groups, so each gives its place to its
/// first mesh, from the innermost outwards, and its other meshes become children of that one.
void BuildLayerTree(std::vector<tag_TS_NODE> nodes, LayerTree& tree);

}  // namespace tsrn::truespace
