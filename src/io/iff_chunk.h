#pragma once

#include <optional>

#include "io/byte_reader.h"

namespace tsrn {

class OutputFile;

constexpr std::uint32_t kIffForm = FourCc("FORM");
constexpr std::size_t kIffHeaderSize = 8;

/// The width of a chunk's size field. EA IFF 85 has four bytes; sub-chunks of some formats have two.
enum class IffSize { Long, Short };

/// One chunk of an IFF file: an id, a big-endian size, the data, and a pad byte after an odd size.
struct IffChunk {
    std::uint32_t id = 0;
    std::uint32_t size = 0;  ///< As the header states it.
    ByteReader data;         ///< Big-endian; shorter than `size` in a cut file.

    bool cut() const { return data.size() < size; }
};

/// A reader at the first chunk of a file that is a "FORM" of this type; otherwise nothing. The form's own size is not
/// trusted: the reader runs to the end of the file.
std::optional<ByteReader> OpenIffForm(ByteSpan file, std::string_view type);

/// The next chunk of `in`, which moves past it and its pad byte; nothing when no whole header is left.
///
///     while (auto chunk = ReadIffChunk(form)) switch (chunk->id) { case FourCc("PNTS"): ... }
std::optional<IffChunk> ReadIffChunk(ByteReader& in, IffSize width = IffSize::Long);

/// Writes the header of a chunk whose size is known.
void WriteIffChunkHeader(OutputFile& out, std::string_view id, std::uint64_t size, IffSize width = IffSize::Long);

/// Makes a chunk of what is written while it lives: its end fills in the size and adds the pad byte.
class IffChunkScope {
public:
    IffChunkScope(OutputFile& out, std::string_view id, IffSize width = IffSize::Long);
    IffChunkScope(const IffChunkScope&) = delete;
    IffChunkScope& operator=(const IffChunkScope&) = delete;
    ~IffChunkScope();

private:
    OutputFile& out_;
    IffSize width_;
    std::uint64_t dataStart_;
};

}  // namespace tsrn
