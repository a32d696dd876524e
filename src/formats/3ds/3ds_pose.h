// What the keyframer's nodes do to the meshes that were read.
#pragma once

#include "core/expansion_budget.h"
#include "formats/3ds/3ds_reader.h"

namespace tsrn::studio3d {

/// Gives each named instance a copy of its object's layers, which the node then stands for.
void CopyInstances(TTsrnBase& state, Scene& scene, ExpansionBudget& budget);

/// Arranges the layer tree as the nodes are, and puts every object where the first keys of its node and its ancestors
/// have it.
void PoseObjects(tag_OBJECT_DATA& model, Scene& scene);

}  // namespace tsrn::studio3d
