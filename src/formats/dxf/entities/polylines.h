#pragma once

#include "core/layer.h"
#include "formats/dxf/entity.h"

namespace tsrn {
class TTsrnBase;
}

namespace tsrn::dxf {

struct PolylinePlace {
    const tag_LAYER_DATA* layer;  ///< Null when it names none.
    bool inAnonymousBlock;
};

/// Makes a POLYLINE or an LWPOLYLINE an outline; with a thickness a wall, with widths a strip, with both a closed tube.
/// In the model's extrusion mode it stays in its own coordinates, and a closed outline is marked as one to extrude.
void ConvertPolyline(TTsrnBase& state, Entity& polyline, PolylinePlace place, tag_DXF_DATA& record);

}  // namespace tsrn::dxf
