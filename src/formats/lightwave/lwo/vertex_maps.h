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

/// What the maps of one name hold for one chunk of polygons. Either may be missing.
struct VertexMap {
    const tag_LW_VMAP* perPoint = nullptr;
    const tag_LW_VMAD* perPolygon = nullptr;

    explicit operator bool() const { return perPoint || perPolygon; }

    /// The value at each corner of a polygon, null where there is none. False when no corner has one.
    bool FindCornerValues(int polygon, std::span<const int> corners, std::vector<const MapValue*>& values) const;
};

/// One of a layer's "POLS" chunks, which count from 1. A "VMAD" belongs to the latest.
struct PolygonChunkId {
    int layer = 0;
    int number = 0;

    friend auto operator<=>(const PolygonChunkId&, const PolygonChunkId&) = default;
};

/// All maps of a file. Of several with one kind and name the first is kept, and of normal maps the first of any name.
class VertexMaps {
public:
    /// Reads a "VMAP" or "VMAD", unless it is of a kind that the model has no use for.
    void Read(IffChunk chunk, PolygonChunkId latest, FileKind fileKind);

    /// Empty when there is no such map, or no name.
    VertexMap Find(MapKind kind, PolygonChunkId polygons, std::optional<std::string_view> name) const;
    VertexMap FindNormals(PolygonChunkId polygons) const { return Find(MapKind::Normal, polygons, ""); }

private:
    std::map<std::tuple<MapKind, int, std::string_view>, tag_LW_VMAP> perPoint_;  ///< By layer.
    std::map<std::tuple<MapKind, PolygonChunkId, std::string_view>, tag_LW_VMAD> perPolygon_;
};

}  // namespace tsrn::lightwave
