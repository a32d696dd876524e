// Giving the meshes of a layer texture coordinates.
#pragma once

#include "core/layer.h"
#include "core/options.h"

namespace tsrn {

/// Projects each mesh in its own bounding box, then applies the layer's UV transform. Gives the number of meshes, but
/// at most 1 for the planar kind; 0, with nothing changed, when there is none or the kind is no projection.
int CreateUV(tag_LAYER_DATA& layer, UvKind kind, const Options& options);

/// Gives the number of meshes.
int EraseUV(tag_LAYER_DATA& layer);

/// Switches the front on in a layer that has no planar direction.
void EnsurePlanarDirection(tag_LAYER_DATA& layer);

}  // namespace tsrn
