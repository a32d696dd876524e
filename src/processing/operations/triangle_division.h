#pragma once

#include "core/geometry.h"

namespace tsrn {

class TTsrnBase;

enum class TriangleDivision {
    Centroid = 0,   ///< Three faces around the centroid.
    Midpoints = 1,  ///< Four faces between the corners and the midpoints of the sides.
    Both = 2,       ///< Six faces around the centroid.
};

/// Divides every face of the layer's meshes. UVs are interpolated; normals and colours are dropped. The caller counts
/// the layers anew.
void DivideTriangles(TTsrnBase& state, tag_LAYER_DATA& layer, TriangleDivision division);

}  // namespace tsrn
