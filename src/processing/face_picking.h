// Finding the face under the mouse without OpenGL, and highlighting faces.
#pragma once

#include <optional>

#include "core/geometry_record.h"
#include "core/layer.h"
#include "core/projection.h"

namespace tsrn {

struct PickedFace {
    tag_DXF_DATA* record;
    int face;
};

/// The nearest of a layer's faces that lie in front of the eye at a pixel.
std::optional<PickedFace> PickLayerFace(const tag_LAYER_DATA& layer, const Projection& projection, int x, int y);

/// Toggles the `alignState` of a face and its quad partner within its pair: 0 and 1, or 2 and 3.
void ToggleFaceHighlight(Geometry& mesh, int faceIndex);

/// Toggles a face's state and spreads the new one across edges, as far as the faces' states are of the same pair.
void HighlightFaceRegion(Geometry& mesh, int faceIndex);

}  // namespace tsrn
