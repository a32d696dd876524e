#pragma once

#include "core/model.h"

namespace tsrn::studio3d {

/// In a model with a layer "PELVIS", gives the layers that are named after body parts their avatar tags and the
/// standard names of those parts.
void NameAvatarParts(tag_OBJECT_DATA& model);

}  // namespace tsrn::studio3d
