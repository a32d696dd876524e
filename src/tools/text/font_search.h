// Finding the file of a face.
#pragma once

#include <optional>
#include <string>

#include "core/options.h"
#include "platform/files.h"

namespace tsrn {

class TTsrnBase;

/// The first TrueType file of the family `faceName` that has the wanted style, or else its last regular one. The
/// system's font folders are searched, then `fontFolder`; a well-known face that is in neither has a stand-in. Unless
/// `quiet` is set, the user is asked whether to search again when nothing is found.
std::optional<platform::FileContents> FindFontFile(TTsrnBase& state, const TextOptions& wanted);

}  // namespace tsrn
