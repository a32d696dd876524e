#pragma once

#include <span>
#include <string>

#include "core/vector.h"

namespace tsrn {

class tag_LAYER_DATA;
class TTsrnBase;

/// Writes the output layers and, unless the host has switched that off, their materials into an MTL file beside them.
void WriteObj(TTsrnBase& state, const std::string& path);

/// One Wavefront file of a Viewpoint scene.
struct MtxObject {
    std::string path;
    const tag_LAYER_DATA* layer;  ///< Null for all output layers.
    Vec3 origin;
};

/// Writes them left-handed, with textures named as such a scene has them, under the export names that the layers have.
void WriteMtxObjects(TTsrnBase& state, std::span<const MtxObject> objects);

}  // namespace tsrn
