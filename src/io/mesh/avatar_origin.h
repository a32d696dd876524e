// Where the writers that nest layers put an avatar.
#pragma once

#include "core/vector.h"

namespace tsrn {

struct tag_OBJECT_DATA;

/// Whether an output layer is tagged as the pelvis.
bool HasAvatarRoot(const tag_OBJECT_DATA& model);

/// The pivot of the first layer tagged as the pelvis, or with `atModelBase` the point below it at the model's lowest z.
Vec3 AvatarOrigin(const tag_OBJECT_DATA& model, bool atModelBase);

}  // namespace tsrn
