// VideoScape geometry: a text of one vertex list and of polygons that each have one of 64 colour codes.
#pragma once

#include <string>
#include <string_view>

#include "io/input_file.h"

namespace tsrn {
class TTsrnBase;
}

namespace tsrn::lightwave {

inline constexpr std::string_view kVideoScapeSignature = "3DG1";

/// Makes a layer of each colour code.
void ReadVideoScapeFile(TTsrnBase& state, const InputFile& file);

void WriteVideoScapeFile(TTsrnBase& state, const std::string& path);

}  // namespace tsrn::lightwave
