#pragma once

#include <string>

namespace tsrn {

class TTsrnBase;

enum class ObjDialect { Ordinary, MtxObject };

/// Writes the output layers and, unless the host has switched that off, their materials into an MTL file beside them.
void WriteObj(TTsrnBase& state, const std::string& path, ObjDialect dialect);

}  // namespace tsrn
