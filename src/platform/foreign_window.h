#pragma once

#include <cstdint>

#include "platform/bitmap.h"

namespace tsrn::platform {

/// Copies a bitmap to the top left of one of the host's X11 windows. Does nothing without a display, or when the id
/// names no window of 24-bit colour.
void CopyToForeignWindow(std::uintptr_t window, const TMy_Bitmap& bitmap);

}  // namespace tsrn::platform
