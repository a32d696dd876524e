#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <string>

#include "platform/bitmap.h"

namespace tsrn {

/// Fills the pixels of one row. Rows count from the bottom of the picture.
using BmpRowSource = std::function<void(int row, std::span<std::uint8_t> pixels)>;

/// An uncompressed BMP file. `palette` is written only for `pf8bit`.
std::string EncodeBmp(PixelSize size, BitmapFormat format, const TMy_Bitmap::ColorTable& palette,
                      const BmpRowSource& fillRow);

/// The same for a bitmap, at its own depth.
std::string EncodeBmp(const TMy_Bitmap& bitmap);

}  // namespace tsrn
