// Imagine and Sculpt show both sides of a face and list its corners in any order, where the model's faces have a front.
#pragma once

#include "core/geometry.h"

namespace tsrn {

/// Makes an object's faces run the same way, outward where they close a body. Those that do so already stay as they
/// are.
void ChooseFaceFronts(Geometry& object);

}  // namespace tsrn
