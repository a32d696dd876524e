// What a trueSpace file says, whichever of its two forms it has.
#pragma once

#include <string>
#include <unordered_set>
#include <vector>

#include "core/large_vector.h"
#include "core/options.h"
#include "core/vector.h"
#include "io/input_file.h"

namespace tsrn {
class TTsrnBase;
}

namespace tsrn::truespace {

inline constexpr std::string_view kBinaryMagic = "Caligari V00.01BLH";
inline constexpr std::string_view kAsciiMagic = "Caligari V00.01ALH";
inline constexpr std::size_t kFileHeaderSize = 32;

inline constexpr AxisOrder kAvatarAxes = AxisOrder::XzMinusY;

inline constexpr int kHoleFlag = 8;    ///< Of a face.
inline constexpr int kHiddenFlag = 8;  ///< Of a "Hidn" chunk.

struct tag_TS_CHUNK_HEADER {
    std::string_view type;  ///< Without the blank that fills up "END".
    int major = 0;
    int minor = 0;
    int id = 0;
    int parentId = 0;  ///< 0 for none.
    int size = 0;
};

enum class ChunkKind { Other, Group, Mesh, Material, Hidden, End };

/// `Other` also for a version that is not read.
ChunkKind KindOf(const tag_TS_CHUNK_HEADER& header);

struct LocalAxes {
    Vec3 center;
    std::array<Vec3, 3> axes{};
};

struct Corner {
    int vertex = 0;
    int uv = 0;
};

struct Polygon {
    int cornerCount = 0;
    std::uint16_t material = 0;
    bool hole = false;  ///< It has no material number, and is filled like the polygon before it.
};

/// A group, or a mesh.
struct Object {
    int id = 0;
    int parentId = 0;
    bool isGroup = false;
    std::string name = {};
    int duplicateCount = 0;
    LocalAxes axes = {};
    Matrix4 placement = {};
    LargeVector<Vec3> vertices = {};
    LargeVector<Uv> uvs = {};
    LargeVector<Polygon> polygons = {};
    LargeVector<Corner> corners = {};  ///< Polygon after polygon.
};

struct tag_TS_MATERIAL {
    int ownerId = 0;
    int groupId = 0;  ///< The parent of the last mesh before it.
    std::uint16_t number = 0;
    std::array<std::int8_t, 3> shading{};  ///< The shader, the kind of faceting and its angle.
    Rgb color = {1, 1, 1};
    float alpha = 1;
    float ambient = 0;
    float specular = 0;
    float exponent = 0;
    float refraction = 0;
    std::string texture = {};
    std::uint8_t textureFlags = 0;
    Uv offset = {};
    Uv repeats{1, 1};
};

struct Scene {
    std::vector<Object> objects;
    std::vector<tag_TS_MATERIAL> materials;
    std::unordered_set<int> hiddenIds;
};

/// A mesh that is cut short is left out.
Scene ParseBinary(TTsrnBase& state, const InputFile& file);
Scene ParseAscii(TTsrnBase& state, const InputFile& file);

}  // namespace tsrn::truespace
