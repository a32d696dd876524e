#pragma once

#include <optional>
#include <string>

#include "core/engine.h"
#include "io/bytes.h"
#include "io/images/image_decoding.h"
#include "platform/bitmap.h"

namespace tsrn {

/// The image formats that libraries decode and encode for us: PNG, GIF, TIFF and JPEG. Each has its own source file.
class TRwpng final : public Engine {
public:
    static constexpr EngineId kId = EngineId::ImageCodecs;
    using Engine::Engine;

    /// Any PNG as a 24-bit bitmap, or a 32-bit one when it has alpha or a tRNS chunk. Gamma is not applied.
    static std::optional<TMy_Bitmap> ReadPng(ByteSpan file, PaletteUse palette = PaletteUse::Colors);
    /// A 32-bit bitmap as RGBA and any other as RGB, 8 bits a channel.
    static std::optional<std::string> WritePng(const TMy_Bitmap& bitmap);

    /// The first image of a GIF, on its background, as a 24-bit bitmap. Transparency is not used.
    static std::optional<TMy_Bitmap> ReadGif(ByteSpan file, PaletteUse palette = PaletteUse::Colors);

    /// The first image of a TIFF as a 24-bit bitmap, or a 32-bit one when its alpha varies.
    static std::optional<TMy_Bitmap> ReadTiff(ByteSpan file, PaletteUse palette = PaletteUse::Colors);

    /// A grey or colour JPEG as a 24-bit bitmap; CMYK is refused. When libjpeg gives up, the user is shown why.
    std::optional<TMy_Bitmap> ReadJpeg(ByteSpan file) const;
    /// The bitmap's colours as a baseline JPEG of quality 90.
    std::optional<std::string> WriteJpeg(const TMy_Bitmap& bitmap) const;
};

}  // namespace tsrn
