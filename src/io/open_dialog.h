#pragma once

#include <optional>
#include <string>

namespace tsrn {

class TTsrnBase;

/// Reads a file in place of the model's records. Without a path a person chooses it: among the formats that can be
/// added while files are being joined, the terrain formats for a landscape, and otherwise all. False when the dialog
/// was cancelled or the read failed.
bool ReadFileWithDialog(TTsrnBase& state, std::optional<std::string> path = std::nullopt);

}  // namespace tsrn
