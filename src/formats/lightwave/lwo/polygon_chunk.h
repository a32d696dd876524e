// The polygons of an LWO2 or LXO layer, and the geometry that is made of them.
#pragma once

#include <map>
#include <optional>
#include <span>
#include <vector>

#include "core/geometry_record.h"
#include "formats/lightwave/lwo/vertex_maps.h"
#include "processing/compaction.h"

namespace tsrn {
class PolygonIntake;
class TTsrnBase;
}  // namespace tsrn

namespace tsrn::lightwave {

/// The polygons of one "POLS" chunk.
class tag_LW_POLS {
public:
    /// False when a polygon has no corners. One that the end of the chunk cuts short is left out.
    bool ScanPolygons(ByteReader in);

    /// The numbers of the polygons by their tags, from a "PTAG". A tag beyond the last is the last, and a polygon that
    /// is not named has the first.
    std::map<int, std::vector<int>> ReadPolygonTags(ByteReader in, int tagCount) const;

    int size() const { return static_cast<int>(starts_.size()) - 1; }
    std::span<const int> operator[](int polygon) const {
        return std::span(corners_).subspan(starts_[polygon], starts_[polygon + 1] - starts_[polygon]);
    }

private:
    LargeVector<int> corners_;
    LargeVector<int> starts_{0};
};

/// The points of a "PNTS" chunk, of which each record takes those that it uses.
struct LayerPoints {
    explicit LayerPoints(tag_FVECTORS points) : all(std::move(points)), taken(all.size()) {}

    tag_FVECTORS all;
    IndexSubset taken;
};

/// The maps that a surface uses for the polygons of a chunk; empty where it has none.
struct BoundMaps {
    VertexMap uvs = {};
    VertexMap colors = {};
    VertexMap normals = {};
};

/// Turns one chunk into records, surface by surface, each at a cost in proportion to its own polygons.
class PolygonChunkBuilder {
public:
    PolygonChunkBuilder(TTsrnBase& state, LayerPoints& points, const tag_LW_POLS& chunk)
        : state_(state), points_(points), chunk_(chunk) {}

    /// Puts a cloud, an outline and a mesh at the head of `records`, as far as the polygons have one, two and more
    /// corners. A polygon with a corner that names no point is left out.
    void BuildPolygonChunk(std::span<const int> polygons, const BoundMaps& maps, tag_LAYER_DATA& layer,
                           RecordList& records);

private:
    // Each gives no vertices where the polygons hold nothing of its kind.
    Geometry ExtractLayerPoints(std::span<const int> polygons);
    Geometry ExtractLayerLines(std::span<const int> polygons);
    Geometry ExtractLayerFaces(std::span<const int> polygons, const BoundMaps& maps);

    Geometry BuildGeometry(std::span<const int> ofAnyKind, RecordKind kind, const BoundMaps& maps);
    void AddPolygon(int polygon, const BoundMaps& maps, PolygonIntake& intake);
    std::span<const Uv> CornerUvs(int polygon, const VertexMap& map);
    std::span<const Rgba> CornerColors(int polygon, const VertexMap& map);
    std::span<const Vec3f> CornerNormals(int polygon, const VertexMap& map);
    MapValue InheritedColor(int point) const;

    TTsrnBase& state_;
    LayerPoints& points_;
    const tag_LW_POLS& chunk_;
    /// The point colours of the surfaces built so far, the latest first. They fill the gaps in later surfaces' maps.
    std::vector<const tag_LW_VMAP*> earlierColors_;

    // Of the polygon in hand.
    std::vector<int> corners_;
    std::vector<const MapValue*> values_;
    std::vector<Uv> uvs_;
    std::vector<Rgba> colors_;
    std::vector<Vec3f> normals_;
};

}  // namespace tsrn::lightwave
