#pragma once

#include <span>
#include <string>

namespace tsrn {

class TTsrnBase;

/// Reads files of any formats into the empty model. A file that fails leaves what the earlier ones brought; a user
/// abort ends the list, and so does a landscape, to which nothing can be added.
void ReadFileList(TTsrnBase& state, std::span<const std::string> paths);

}  // namespace tsrn
