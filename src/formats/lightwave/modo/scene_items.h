#pragma once

#include "formats/lightwave/modo/item_writer.h"
#include "formats/lightwave/write_plan.h"

namespace tsrn {
class TTsrnBase;
}

namespace tsrn::lightwave {

/// The scene around the layers that have been written: their meshes, a shader tree with their materials and images,
/// the render settings and, if the host wants them, a camera and a sun that face the model.
SceneItems PlanSceneItems(const TTsrnBase& state, const WritePlan& plan);

}  // namespace tsrn::lightwave
