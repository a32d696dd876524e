#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "platform/bitmap.h"

namespace tsrn {

class TTsrnBase;

/// The bytes of a ".bmp", ".jpg" or ".png" file; nothing for any other extension, or for an empty bitmap.
std::optional<std::string> EncodeImage(TTsrnBase& state, std::string_view extension, const TMy_Bitmap& bitmap);

}  // namespace tsrn
