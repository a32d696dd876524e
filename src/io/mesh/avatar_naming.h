#pragma once

#include "core/avatar_tags.h"
#include "core/model.h"

namespace tsrn {

/// In a model with a layer named as `scheme` names the pelvis, gives each body part its tag and its standard name.
void NameAvatarParts(tag_OBJECT_DATA& model, AvatarNames scheme);

}  // namespace tsrn
