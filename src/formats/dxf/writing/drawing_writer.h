#pragma once

#include <string>

namespace tsrn {
class TTsrnBase;
}

namespace tsrn::dxf {

/// Writes the sections that the options and the model's `dxfMode` call for.
void WriteDrawing(TTsrnBase& state, const std::string& path);

}  // namespace tsrn::dxf
