// A binary 3D Studio file is a tree of chunks: a 16-bit id, a 32-bit length that counts these six bytes, and the data.
// Numbers are little-endian, texts end with a zero byte.
#pragma once

#include <cstdint>
#include <optional>

#include "core/vector.h"
#include "io/byte_reader.h"
#include "io/output_file.h"

namespace tsrn::studio3d {

enum class Chunk : std::uint16_t {
    OldMeshVersion = 0x0001,
    Version = 0x0002,
    FloatColor = 0x0010,
    ByteColor = 0x0011,
    IntPercent = 0x0030,
    FloatPercent = 0x0031,
    MasterScale = 0x0100,

    Main = 0x4D4D,
    Project = 0xC23D,
    Editor = 0x3D3D,
    MeshVersion = 0x3D3E,

    NamedObject = 0x4000,
    TriangleMesh = 0x4100,
    Vertices = 0x4110,
    Faces = 0x4120,
    MaterialGroup = 0x4130,
    TexCoords = 0x4140,
    MeshMatrix = 0x4160,

    Material = 0xAFFF,
    MaterialName = 0xA000,
    Ambient = 0xA010,
    Diffuse = 0xA020,
    Specular = 0xA030,
    Shininess = 0xA040,
    ShininessStrength = 0xA041,
    Transparency = 0xA050,
    Falloff = 0xA052,
    ReflectBlur = 0xA053,
    TwoSided = 0xA081,
    TextureMap = 0xA200,
    OpacityMap = 0xA210,
    UseFalloff = 0xA240,
    UseReflectBlur = 0xA250,
    MapName = 0xA300,

    Keyframer = 0xB000,
    ObjectNode = 0xB002,
    CameraNode = 0xB003,
    CameraTargetNode = 0xB004,
    LightNode = 0xB005,
    LightTargetNode = 0xB006,
    SpotlightNode = 0xB007,
    Segment = 0xB008,
    CurrentFrame = 0xB009,
    KeyframerHeader = 0xB00A,
    NodeHeader = 0xB010,
    InstanceName = 0xB011,
    Pivot = 0xB013,
    PositionTrack = 0xB020,
    RotationTrack = 0xB021,
    ScaleTrack = 0xB022,
    NodeId = 0xB030,
};

inline constexpr std::size_t kChunkHeaderSize = 6;
inline constexpr std::size_t kMaxObjectNameLength = 10;
inline constexpr std::size_t kMaxMaterialNameLength = 16;
inline constexpr int kWholePercent = 100;
inline constexpr int kNoParentNode = 0xFFFF;

struct InputChunk {
    Chunk id;
    ByteReader data;  ///< Shorter than the header says in a cut file.
};

/// The next chunk of `in`, which moves to its stated end; nothing when no whole header is left.
inline std::optional<InputChunk> ReadChunk(ByteReader& in) {
    if (in.remaining() < kChunkHeaderSize) return std::nullopt;
    const auto id = static_cast<Chunk>(in.U16());
    const std::size_t length = std::max<std::size_t>(in.U32(), kChunkHeaderSize);
    return InputChunk{id, in.Sub(length - kChunkHeaderSize)};
}

inline Vec3 ReadVector(ByteReader& in) {
    const auto [x, y, z] = in.Read<float, 3>();
    return {x, y, z};
}

/// Makes a chunk of what is written while it lives.
class [[nodiscard]] ChunkScope {
public:
    ChunkScope(OutputFile& out, Chunk id) : out_(out), start_(out.position()) {
        out.Le<std::uint16_t>(id);
        out.Le<std::uint32_t>(0);
    }
    ChunkScope(const ChunkScope&) = delete;
    ChunkScope& operator=(const ChunkScope&) = delete;
    ~ChunkScope() { out_.PatchLe<std::uint32_t>(start_ + sizeof(Chunk), out_.position() - start_); }

private:
    OutputFile& out_;
    std::uint64_t start_;
};

/// Writes a chunk that holds nothing but numbers of type T.
template <class T = std::uint8_t, class... Values>
void WriteChunk(OutputFile& out, Chunk id, Values... values) {
    out.Le<std::uint16_t>(id);
    out.Le<std::uint32_t>(kChunkHeaderSize + sizeof(T) * sizeof...(values));
    if constexpr (sizeof...(values) > 0) out.Le<T>(values...);
}

}  // namespace tsrn::studio3d
