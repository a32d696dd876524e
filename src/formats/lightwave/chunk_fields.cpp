/*
 * Reads and writes the small fields that chunks are built from. Readers move the ByteReader they
 * are given, except ReadPoints, which works on a copy.
 */
#include "formats/lightwave/chunk_fields.h"

#include "core/axes.h"

namespace tsrn::lightwave {

ByteReader ChunksOf(const InputFile& file) {
    ByteReader in(file.bytes(), ByteOrder::big);
    in.Skip(kIffHeaderSize + sizeof(kIffForm));
    return in;
}

std::string_view ReadString(ByteReader& in) {
    constexpr std::size_t kMaxLength = 1000;
    const std::string_view text = in.TerminatedText();
    // The zero byte counts towards the even size: "ab" takes three bytes and one of padding, "abc"
    // exactly four.
    if (text.size() % 2 == 0) in.Skip(1);
    return text.substr(0, kMaxLength);
}

Vec3 ReadVec12(ByteReader& in) {
    const auto [x, y, z] = in.Read<float, 3>();
    return {x, y, z};
}

tag_FVECTORS ReadPoints(ByteReader in, FileKind kind) {
    const AxisOrder axes = kind == FileKind::Lxo ? AxisOrder::Xyz : AxisOrder::Xzy;
    tag_FVECTORS points;
    while (in.Holds(3, sizeof(float))) points.Append({.position = ToModelAxes(ReadVec12(in), axes)});
    return points;
}

void WritePaddedString(OutputFile& out, std::string_view text) {
    out.Put(text);
    // Gives two zeros after an even length and one after an odd, so there is always an end mark.
    out.WriteZeros(2 - text.size() % 2);
}

void WriteStringSubChunk(OutputFile& out, std::string_view id, std::string_view text) {
    const SubChunkScope chunk(out, id);
    WritePaddedString(out, text);
}

}  // namespace tsrn::lightwave
