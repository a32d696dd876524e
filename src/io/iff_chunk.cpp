/*
 * Reads and writes the chunks of IFF files, with sizes of two or four bytes. OpenIffForm checks
 * the form and puts a reader at its first chunk, and repeated calls of ReadIffChunk then walk from
 * chunk to chunk. For output, IffChunkScope writes a header with size 0 and patches the size in
 * when it ends, so nested scopes must end innermost first.
 */
#include "io/iff_chunk.h"

#include <limits>

#include "io/output_file.h"

namespace tsrn {
namespace {

constexpr std::size_t kIdSize = 4;

std::size_t FieldSize(IffSize width) {
    return width == IffSize::Long ? sizeof(std::uint32_t) : sizeof(std::uint16_t);
}

/// Fails the output when `size` is more than its field can state.
void CheckSize(OutputFile& out, std::uint64_t size, IffSize width) {
    const std::uint64_t limit =
        width == IffSize::Long ? std::numeric_limits<std::uint32_t>::max() : std::numeric_limits<std::uint16_t>::max();
    if (size > limit) out.Fail();
}

}  // namespace

std::optional<ByteReader> OpenIffForm(ByteSpan file, std::string_view type) {
    if (!HasSignature(file, "FORM") || !HasSignature(file, type, kIffHeaderSize)) return std::nullopt;
    ByteReader in(file, ByteOrder::big);
    in.Skip(kIffHeaderSize + kIdSize);
    return in;
}

std::optional<IffChunk> ReadIffChunk(ByteReader& in, IffSize width) {
    if (in.remaining() < kIdSize + FieldSize(width)) return std::nullopt;
    IffChunk chunk;
    chunk.id = in.Id();
    // A reader of its own decodes the size as big-endian, whatever order the caller gave `in`.
    ByteReader size(in.Bytes(FieldSize(width)), ByteOrder::big);
    chunk.size = width == IffSize::Long ? size.U32() : size.U16();
    chunk.data = in.Sub(chunk.size);
    chunk.data.SetOrder(ByteOrder::big);
    // A chunk of 5 bytes takes 6; the pad byte may be missing at the end of the file.
    if (chunk.size % 2 != 0 && !in.atEnd()) in.Skip(1);
    return chunk;
}

void WriteIffChunkHeader(OutputFile& out, std::string_view id, std::uint64_t size, IffSize width) {
    CheckSize(out, size, width);
    out.Put(id);
    if (width == IffSize::Long) {
        out.Be<std::uint32_t>(size);
    } else {
        out.Be<std::uint16_t>(size);
    }
}

IffChunkScope::IffChunkScope(OutputFile& out, std::string_view id, IffSize width) : out_(out), width_(width) {
    WriteIffChunkHeader(out, id, 0, width);
    dataStart_ = out.position();
}

IffChunkScope::~IffChunkScope() {
    // Taken before the pad byte is written, which the size must not count.
    const std::uint64_t size = out_.position() - dataStart_;
    const std::uint64_t field = dataStart_ - FieldSize(width_);
    CheckSize(out_, size, width_);
    if (width_ == IffSize::Long) {
        out_.PatchBe<std::uint32_t>(field, size);
    } else {
        out_.PatchBe<std::uint16_t>(field, size);
    }
    if (size % 2 != 0) out_.WriteZeros(1);
}

}  // namespace tsrn
