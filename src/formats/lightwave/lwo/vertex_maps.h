// Vertex maps as they are read: texture coordinates, colours and normals for points ("VMAP") and for single corners
// ("VMAD"), which override those of their points.
#pragma once

#include <array>
#include <map>
#include <optional>
#include <span>
#include <string_view>
#include <tuple>

#include "core/large_vector.h"
#include "formats/lightwave/chunk_fields.h"

namespace tsrn::lightwave {

enum class MapKind { Uv, Rgb, Rgba, Normal };

/// How a chunk announces a kind of map.
struct MapFormat {
    MapKind kind;
    std::string_view type;
    int dimension;
};
inline constexpr MapFormat kUvFormat{MapKind::Uv, "TXUV", 2};
inline constexpr MapFormat kRgbFormat{MapKind::Rgb, "RGB ", 3};
inline constexpr MapFormat kRgbaFormat{MapKind::Rgba, "RGBA", 4};
inline constexpr MapFormat kNormalFormat{MapKind::Normal, "NORM", 3};

using MapValue = std::array<float, 4>;

struct MapEntry {
    int point = 0;
    int polygon = 0;
    MapValue value{};
};

/// The values of points. Of two for one point, the later counts.
class tag_LW_VMAP {
public:
    explicit tag_LW_VMAP(LargeVector<MapEntry> entries);

    /// Null for a point without a value.
    const MapValue* Find(int point) const;

private:
    LargeVector<MapEntry> entries_;  ///< By point.
};

/// The values of corners.
class tag_LW_VMAD {
public:
    explicit tag_LW_VMAD(LargeVector<MapEntry> entries);

    /// In file order.
    std::span<const MapEntry> EntriesOf(int polygon) const;

private:
    LargeVector<MapEntry> entries_;  ///< By polygon.
};

/// The two maps of one name in one layer.
struct VertexMap {
    std::optional<tag_LW_VMAP> perPoint;
    std::optional<tag_LW_VMAD> perPolygon;

    /// The value at each corner of a polygon, null where there is none. False when no corner has one.
    bool FindCornerValues(int polygon, std::span<const int> corners, std::vector<const MapValue*>& values) const;
};

/// All maps of a file. Of several with one kind and name in a layer the first is kept, and of normal maps the first of
/// any name.
class VertexMaps {
public:
    /// Reads a "VMAP" or "VMAD", unless it is of a kind that the model has no use for.
    void Read(IffChunk chunk, int layerNumber, FileKind fileKind);

    /// Null when there is no such map, or no name.
    const VertexMap* Find(MapKind kind, int layerNumber, std::optional<std::string_view> name) const;
    const VertexMap* FindNormals(int layerNumber) const { return Find(MapKind::Normal, layerNumber, ""); }

private:
    std::map<std::tuple<MapKind, int, std::string_view>, VertexMap> maps_;
};

}  // namespace tsrn::lightwave
