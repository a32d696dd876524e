// The fields that LightWave and MODO chunks are made of. All numbers are big-endian.
#pragma once

#include <string_view>

#include "core/geometry.h"
#include "io/iff_chunk.h"
#include "io/input_file.h"
#include "io/output_file.h"

namespace tsrn::lightwave {

enum class FileKind { Lwo1, Lwo2, Lxo };

/// An index (VX) from this value on takes four bytes, the first of them 0xFF.
inline constexpr int kFirstLongIndex = 0xFF00;
inline constexpr std::uint32_t kLongIndexMark = 0xFF000000;

/// A polygon's first word holds this many corners at most, and flags above them.
inline constexpr int kMaxCorners = 1023;

/// The value of a surface's "SIDE" when both sides of its polygons are drawn.
inline constexpr int kBothSides = 3;

/// What follows the form's header and type.
ByteReader ChunksOf(const InputFile& file);

/// The type of the polygon tags that name surfaces.
constexpr std::string_view SurfaceTagType(FileKind kind) {
    return kind == FileKind::Lxo ? "MATR" : "SURF";
}

/// A string (S0), which ends in a zero byte and is padded to an even size. Only its first 1000 bytes are kept.
std::string_view ReadString(ByteReader& in);

inline int ReadVx(ByteReader& in) {
    const int first = in.U16();
    return first < kFirstLongIndex ? first : (first - kFirstLongIndex) << 16 | in.U16();
}

/// A point in the file's axes.
Vec3 ReadVec12(ByteReader& in);

/// The points of a "PNTS" chunk. Those of a MODO file keep the file's axes, in which its items are placed.
tag_FVECTORS ReadPoints(ByteReader in, FileKind kind);

void WritePaddedString(OutputFile& out, std::string_view text);

inline void WriteVx(OutputFile& out, int index) {
    index < kFirstLongIndex ? out.Be<std::uint16_t>(index) : out.Be<std::uint32_t>(kLongIndexMark + index);
}

inline void WriteVec12(OutputFile& out, const Vec3& point) {
    out.Be<float>(point.x, point.y, point.z);
}

/// A chunk within a chunk, whose size has two bytes.
class SubChunkScope : public IffChunkScope {
public:
    SubChunkScope(OutputFile& out, std::string_view id) : IffChunkScope(out, id, IffSize::Short) {}
};

/// A sub-chunk of numbers of one type.
template <class T, class... Values>
void WriteSubChunk(OutputFile& out, std::string_view id, Values... values) {
    const SubChunkScope chunk(out, id);
    out.Be<T>(values...);
}

void WriteStringSubChunk(OutputFile& out, std::string_view id, std::string_view text);

}  // namespace tsrn::lightwave
