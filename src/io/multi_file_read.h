#pragma once

#include <span>
#include <string>

namespace tsrn {

class LayerList;
class TTsrnBase;

/// Reads files of any formats into the empty model. A file that fails leaves what the earlier ones brought; a user
/// abort ends the list, and so does a landscape, to which nothing can be added.
void ReadFileList(TTsrnBase& state, std::span<const std::string> paths);

/// Takes the leading number off each layer's name where what remains is unique.
void StripFileNumberPrefixes(LayerList& layers);

}  // namespace tsrn
