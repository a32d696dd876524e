// The chunks in which Imagine and Turbo Silver state an object's material.
#pragma once

#include "core/material.h"
#include "io/byte_reader.h"
#include "io/output_file.h"

namespace tsrn::imagine {

using SurfaceReader = void (*)(ByteReader& data, tag_MATERIAL& material);

/// What reads a chunk of this id into a material; null for a chunk that is about something else.
SurfaceReader FindSurfaceReader(std::uint32_t id);

void WriteColor(OutputFile& out, std::string_view id, const Rgb8& color);

/// "PRP1".
void WriteImagineProperties(OutputFile& out, const tag_MATERIAL& material);

/// "MTTR", "SPEC" and "PRP0".
void WriteTurboSilverProperties(OutputFile& out, const tag_MATERIAL& material);

}  // namespace tsrn::imagine
