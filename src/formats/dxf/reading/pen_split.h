#pragma once

namespace tsrn {
class TTsrnBase;
}

namespace tsrn::dxf {

/// Leaves each output layer with one colour. One whose records all have the same pen takes that pen; from one with
/// several, the records that name a pen move to layers such as "WALL_005".
void SplitLayersByPen(TTsrnBase& state);

}  // namespace tsrn::dxf
