#pragma once

#include <string>
#include <tuple>

#include "core/chain.h"
#include "core/vector.h"

namespace tsrn {

/// What tells the entries of a texture list apart: the `ImageKey`s of texture and mask, and the colour name.
using TextureKey = std::tuple<std::string, std::string, std::string>;

/// One distinct texture of a model: an image, a mask, or both. The OpenGL view makes a texture of each.
struct tag_TEXTURE_DATA : ChainLink<tag_TEXTURE_DATA> {
    TextureKey key;           ///< As it was when the entry was made: its files may come and go.
    std::string texturePath;  ///< Empty for a mask alone.
    std::string maskPath;
    int userCount = 0;       ///< The layers that used it at the last rebuild of the list.
    bool maskColor = false;  ///< That of the layer it was made for.
    bool hasAlpha = false;   ///< The view has loaded the image and found an alpha channel.

    // A mask alone is drawn in its layer's colour, so each such layer has an entry of its own.
    std::string colorName;  ///< The layer's name.
    Rgb8 color;
};

}  // namespace tsrn
