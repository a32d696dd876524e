// What can be found under a pixel of the OpenGL view.
#pragma once

#include "core/vector.h"

namespace tsrn {

class tag_DXF_DATA;
class tag_LAYER_DATA;

enum class PickKind {
    None = 0,
    Layer = 1,
    Face = 2,
    MeasureLine = 4,
    MeasureLineEnd = 5,  ///< Found even behind the model.
    Billboard = 6,
};

struct LayerPick {
    tag_LAYER_DATA* layer = nullptr;
    Vec3 point;
    Vec3 halfDepthPoint;  ///< A second point on the line of sight, nearer to the eye.
};

struct FacePick {
    tag_DXF_DATA* record = nullptr;
    int face = 0;
};

}  // namespace tsrn
