#pragma once

#include <optional>

#include "core/engine.h"
#include "io/bytes.h"
#include "io/images/image_decoding.h"
#include "platform/bitmap.h"

namespace tsrn {

/// Decodes a colour-mapped, true-colour or grey TGA, plain or run-length encoded, into a 24-bit bitmap, or a 32-bit
/// one when its alpha varies. A cut file gives the pixels it has.
std::optional<TMy_Bitmap> ReadTga(ByteSpan file, PaletteUse palette = PaletteUse::Colors);

class TRwtga final : public Engine {
public:
    static constexpr EngineId kId = EngineId::Tga;
    using Engine::Engine;

    /// `ReadTga`, with its status text.
    std::optional<TMy_Bitmap> Read(ByteSpan file, PaletteUse palette) const;
};

}  // namespace tsrn
