#pragma once

#include <optional>

#include "core/vector.h"

namespace tsrn {

class TTsrnBase;
class tag_LAYER_DATA;

/// The pelvis of a model that is to be written as an avatar; otherwise null.
const tag_LAYER_DATA* FindPelvis(const TTsrnBase& state);

/// The point from which a writer that nests layers places the top ones: that of an avatar's pelvis, or the origin when
/// the host asks for the hierarchy. Nothing when the layers are to be written one after the other.
std::optional<Vec3> HierarchyOrigin(const TTsrnBase& state);

}  // namespace tsrn
