#pragma once

#include <string>

#include "formats/dxf/dxf_engine.h"

namespace tsrn::dxf {

/// Writes the sections that the options and the model's `dxfMode` call for. `grid` counts only in `DxfMode::Xyz`.
void WriteDrawing(TTsrnBase& state, const std::string& path, const XyzGridView& grid);

}  // namespace tsrn::dxf
