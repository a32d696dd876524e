// Putting right the texture coordinates that readers deliver.
#pragma once

#include "core/geometry.h"

namespace tsrn {

struct tag_OBJECT_DATA;

/// Each coordinate that is not finite, or next to 0, becomes 0.
[[nodiscard]] Uv CleanTexCoord(const Uv& uv);

/// Takes the texture coordinates from each mesh of a layer without a texture that has the same pair at every corner,
/// then sets every layer's `hasUV` by its faces.
void DropUniformTexCoords(tag_OBJECT_DATA& model);

/// Turns the texture upside down, for a format whose v runs from the top. A mesh without a textured face stays.
void FlipTexCoordV(Geometry& mesh);

/// The whole number from which v is taken to flip a texture whose largest v is `maxV`: 1 for coordinates within 0..1.
double TopOfTextureTiles(double maxV);

}  // namespace tsrn
