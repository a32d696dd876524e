#pragma once

#include "formats/collada/dae_scene_builder.h"

namespace tsrn {

/// Modellers write the back of a textured face as a plain face in the same place, and the two flicker in a view. This
/// removes every triangle of an untextured layer that has the corners, in any order, of one on a textured layer of the
/// same instance. Only a textured triangle that comes earlier in the document counts, since fronts are written first
/// and the plain front of a textured back is to stay. Texture coordinates alone make a layer textured only beside one
/// that has none. Records that are left empty are deleted.
void RemoveCoincidentFaces(TTsrnBase& state, const RecordsByInstance& instances);

}  // namespace tsrn
