#pragma once

#include <optional>

#include "io/bytes.h"
#include "platform/bitmap.h"

namespace tsrn {

/// What part of an IFF picture is decoded.
enum class IffExtent {
    Image,
    /// Only what lies on the page that the header describes; the rest gets index 0.
    Page,
};

/// Decodes an ILBM or ACBM picture of 1 to 8 planes into an 8-bit bitmap, or of 24 planes into a 24-bit one. HAM and
/// extra-half-bright modes are not interpreted. A cut body gives the rows it has.
std::optional<TMy_Bitmap> ReadIff(ByteSpan file, IffExtent extent);

}  // namespace tsrn
