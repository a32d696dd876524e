#pragma once

#include <optional>

#include "core/engine.h"
#include "io/bytes.h"
#include "platform/bitmap.h"

namespace tsrn {

/// Decodes a colour-mapped, true-colour or grey TGA, plain or run-length encoded, into a 24-bit bitmap, or a 32-bit
/// one when its alpha varies. A cut file gives the pixels it has.
std::optional<TMy_Bitmap> ReadTga(ByteSpan file);

class TRwtga final : public Engine {
public:
    static constexpr EngineId kId = EngineId::Tga;
    using Engine::Engine;

    /// `ReadTga`, with its status text.
    std::optional<TMy_Bitmap> Read(ByteSpan file) const;
};

}  // namespace tsrn
