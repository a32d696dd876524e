#pragma once

#include <vector>

#include "formats/lightwave/image_paths.h"
#include "formats/lightwave/modo/items.h"
#include "formats/lightwave/surface.h"

namespace tsrn::lightwave {

/// The surfaces of a MODO scene. A mask item names the polygon tag that it applies to, and the material, image maps
/// and vertex colours are its children.
std::vector<tag_LW_SURFACE> BuildModoMaterials(const Items& items, const ImagePaths& paths);

}  // namespace tsrn::lightwave
