#pragma once

#include <optional>

#include "core/vector.h"

namespace tsrn {

class TTsrnBase;
class tag_LAYER_DATA;

/// The pelvis of a model that is to be written as an avatar; otherwise null.
const tag_LAYER_DATA* FindPelvis(const TTsrnBase& state);

/// Where a format has an avatar's origin.
struct AvatarOriginRules {
    bool atCenter = false;      ///< In the middle of the pelvis's faces, and not at its pivot.
    bool alwaysAtBase = false;  ///< At the height of the model's lowest point, whatever the option says.
};

Vec3 AvatarOrigin(TTsrnBase& state, const tag_LAYER_DATA& pelvis, const AvatarOriginRules& rules = {});

/// The point from which a writer that nests layers places the top ones: that of an avatar's pelvis, or the origin when
/// the host asks for the hierarchy. Nothing when the layers are to be written one after the other.
std::optional<Vec3> HierarchyOrigin(TTsrnBase& state);

}  // namespace tsrn
