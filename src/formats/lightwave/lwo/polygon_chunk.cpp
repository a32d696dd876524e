/*
 * Turns the polygons of one chunk into cloud, outline and mesh records, one surface at a time.
 * ScanPolygons has to run first: it lays all corners in one flat array with start offsets, and
 * ReadPolygonTags then groups polygon numbers by surface. For each group, BuildPolygonChunk has
 * BuildGeometry pick the polygons of one kind, renumber just the points they use and pass each
 * polygon with its corner values to a PolygonIntake. Work vectors and the point subset are reused
 * from call to call, and point colours of earlier surfaces carry over, so the order of surfaces
 * affects the result.
 */
#include "formats/lightwave/lwo/polygon_chunk.h"

#include <algorithm>
#include <limits>

#include "core/axes.h"
#include "core/state.h"
#include "processing/face_normals.h"
#include "processing/mesh_edges.h"
#include "processing/quad_counts.h"
#include "processing/triangulation/polygon_intake.h"

namespace tsrn::lightwave {
namespace {

/// Marks a corner that its map does not cover. No file can hold it, since such numbers read as 0.
constexpr float kUnmapped = std::numeric_limits<float>::infinity();

/// Every corner without a colour searches that many maps. Real layers have one or two.
constexpr std::size_t kMostInheritedMaps = 32;

RecordKind KindOfPolygon(std::size_t corners) {
    return corners == 1 ? RecordKind::Cloud : corners == 2 ? RecordKind::Outline : RecordKind::Mesh;
}

// Testing u alone is enough, because CornerUvs sets both coordinates to kUnmapped together. One
// such corner costs the face all its UVs, so the infinity does not stay in the record.
void DropIncompleteUvs(Geometry& mesh) {
    for (tag_CONNECT& face : mesh.faces) {
        if (std::ranges::find(face.uv, kUnmapped, &Uv::u) == face.uv.end()) continue;
        face.uv = {};
        face.hasUV = false;
    }
}

/// A face with a corner that has no normal becomes flat. Points and normals are still in the axes of a MODO file.
void FillMissingNormals(Geometry& mesh) {
    constexpr float kShortest = 0.0001f;
    // CornerNormals gives a zero vector to a corner that the map does not cover, and this test
    // finds it. A stored normal with no component as large as 0.0001 counts as missing too.
    const auto isMissing = [](const Vec3f& n) {
        return std::max({std::abs(n.x), std::abs(n.y), std::abs(n.z)}) < kShortest;
    };
    for (tag_CONNECT& face : mesh.faces) {
        if (std::ranges::none_of(face.normal, isMissing)) continue;
        // The face normal is computed in model axes and turned back, so that it matches the
        // normals that other faces keep from the file.
        const auto corner = [&](int k) { return ToModelAxes(mesh.CornerPosition(face, k), AxisOrder::Xzy); };
        face.normal.fill(FromModelAxes(FaceNormalF(corner(0), corner(1), corner(2)), AxisOrder::XzMinusY));
        face.hasOwnNormals = false;
    }
}

}  // namespace

bool tag_LW_POLS::ScanPolygons(ByteReader in) {
    // A corner takes at least two bytes, so this is an upper bound and the array does not grow
    // while reading.
    corners_.reserve(in.remaining() / sizeof(std::uint16_t));
    while (in.Holds(1, sizeof(std::uint16_t))) {
        // The mask keeps the count; the high bits of this word hold flags in LWO2.
        const int count = in.U16() & kMaxCorners;
        if (count == 0) return false;
        for (int k = 0; k < count; ++k) corners_.push_back(ReadVx(in));
        // Polygon k spans starts_[k] to starts_[k + 1], so starts_ has one entry more than there
        // are polygons: corner counts of 3 and 4 give 0, 3, 7. Corners of a polygon that is cut
        // short stay in corners_, but no range reaches them.
        if (!in.overran()) starts_.push_back(static_cast<int>(corners_.size()));
    }
    return true;
}

std::map<int, std::vector<int>> tag_LW_POLS::ReadPolygonTags(ByteReader in, int tagCount) const {
    std::map<int, std::vector<int>> byTag;
    LargeVector<int> tags(size());
    while (in.Holds(1, sizeof(std::uint16_t))) {
        const int polygon = ReadVx(in);
        const int tag = std::min<int>(in.U16(), tagCount - 1);
        // A tag that is named gets a key even if it ends up with no polygons, for instance because
        // its polygon number is out of range or is tagged again later.
        byTag.try_emplace(tag);
        if (polygon < size()) tags[polygon] = tag;
    }
    // Grouping waits until all entries are read, so the last tag given to a polygon wins and each
    // polygon lands in exactly one list. The lists are in ascending order.
    for (int polygon = 0; polygon < size(); ++polygon) byTag[tags[polygon]].push_back(polygon);
    return byTag;
}

void PolygonChunkBuilder::BuildPolygonChunk(std::span<const int> polygons, const BoundMaps& maps, tag_LAYER_DATA& layer,
                                            RecordList& records) {
    const auto addRecord = [&](RecordKind kind, Geometry geometry) {
        if (geometry.vertices.empty()) return;
        // Each record goes before the previous one, so the mesh ends up first, then the outline,
        // then the cloud.
        tag_DXF_DATA& record = records.PushFront();
        record.SetLayer(&layer);
        record.kind = kind;
        record.normalsMode = kind == RecordKind::Mesh && maps.normals;
        record.geometry() = std::move(geometry);
    };
    addRecord(RecordKind::Cloud, ExtractLayerPoints(polygons));
    addRecord(RecordKind::Outline, ExtractLayerLines(polygons));
    addRecord(RecordKind::Mesh, ExtractLayerFaces(polygons, maps));
    // This comes after the mesh is built, so the map serves only later surfaces. The pointer is
    // kept between calls, which means that the maps must outlive this builder.
    if (maps.colors.perPoint) {
        // Erasing before inserting moves a map that is used again to the front instead of listing
        // it twice.
        std::erase(earlierColors_, maps.colors.perPoint);
        earlierColors_.insert(earlierColors_.begin(), maps.colors.perPoint);
        if (earlierColors_.size() > kMostInheritedMaps) earlierColors_.pop_back();
    }
}

Geometry PolygonChunkBuilder::ExtractLayerPoints(std::span<const int> polygons) {
    return BuildGeometry(polygons, RecordKind::Cloud, {});
}

Geometry PolygonChunkBuilder::ExtractLayerLines(std::span<const int> polygons) {
    Geometry lines = BuildGeometry(polygons, RecordKind::Outline, {});
    RemoveBadEdgesAndFaces(lines);
    // The vertices may still be there when no edge is left, and addRecord skips a geometry only if
    // it has no vertices.
    if (lines.edges.empty()) return {};
    return lines;
}

Geometry PolygonChunkBuilder::ExtractLayerFaces(std::span<const int> polygons, const BoundMaps& maps) {
    Geometry mesh = BuildGeometry(polygons, RecordKind::Mesh, maps);
    if (mesh.faces.empty()) return {};
    DiscardLineEdges(mesh);
    CountQuadPairs(mesh);
    if (maps.uvs) DropIncompleteUvs(mesh);
    if (maps.normals) FillMissingNormals(mesh);
    return mesh;
}

// Vertices are added in the order of their new numbers, so the numbers that AddPolygon looks up in
// the subset index them directly. If the state fails midway, the loop stops and the geometry built
// so far is returned.
Geometry PolygonChunkBuilder::BuildGeometry(std::span<const int> ofAnyKind, RecordKind kind, const BoundMaps& maps) {
    constexpr int kPolygonsPerAbortCheck = 4096;
    std::vector<int> polygons;
    std::ranges::copy_if(ofAnyKind, std::back_inserter(polygons), [&](int polygon) {
        const std::span<const int> corners = chunk_[polygon];
        // The maximum exists because ScanPolygons accepts no polygon without corners. With 8
        // points, a corner that names point 8 drops the whole polygon.
        return KindOfPolygon(corners.size()) == kind && std::ranges::max(corners) < points_.all.size();
    });
    if (polygons.empty()) return {};

    IndexSubset& taken = points_.taken;
    // The subset is shared by all records of the layer, so what the previous one took has to go
    // first.
    taken.Clear();
    for (const int polygon : polygons) {
        for (const int point : chunk_[polygon]) taken.Add(point);
    }
    // Numbering has to wait until the last Add and come before the first lookup.
    taken.Number();

    Geometry geometry;
    for (const int point : taken.members()) geometry.AddVertex(points_.all[point].position);
    PolygonIntake intake(state_, geometry);
    for (int done = 0; done < std::ssize(polygons) && !state_.Failed(); ++done) {
        AddPolygon(polygons[done], maps, intake);
        if (done % kPolygonsPerAbortCheck == 0) state_.CheckForUserAbort();
    }
    return geometry;
}

void PolygonChunkBuilder::AddPolygon(int polygon, const BoundMaps& maps, PolygonIntake& intake) {
    corners_.clear();
    for (const int point : chunk_[polygon]) corners_.push_back(points_.taken[point]);
    // The three calls fill values_ in turn, but each returns a span over a vector of its own, so
    // none overwrites another. The spans hold until the next polygon.
    intake.AddPolygonToWorkArrays({.corners = corners_,
                                   .uvs = CornerUvs(polygon, maps.uvs),
                                   .normals = CornerNormals(polygon, maps.normals),
                                   .colors = CornerColors(polygon, maps.colors)});
}

std::span<const Uv> PolygonChunkBuilder::CornerUvs(int polygon, const VertexMap& map) {
    // A polygon without a single mapped corner gets no UVs at all; one that is partly mapped gets
    // kUnmapped in the gaps, for DropIncompleteUvs to find.
    if (!map || !map.FindCornerValues(polygon, chunk_[polygon], values_)) return {};
    uvs_.clear();
    for (const MapValue* value : values_)
        uvs_.push_back(value ? Uv{(*value)[0], (*value)[1]} : Uv{kUnmapped, kUnmapped});
    return uvs_;
}

std::span<const Rgba> PolygonChunkBuilder::CornerColors(int polygon, const VertexMap& map) {
    if (!map) return {};
    const std::span<const int> points = chunk_[polygon];
    // FindCornerValues has to run even if it finds nothing, since it fills values_ with one null
    // per corner for the loop below. A surface with a point map then still inherits colours for
    // all corners.
    if (!map.FindCornerValues(polygon, points, values_) && !map.perPoint) return {};
    colors_.clear();
    for (std::size_t k = 0; k < points.size(); ++k) {
        const auto [r, g, b, a] = values_[k] ? *values_[k] : InheritedColor(points[k]);
        colors_.push_back({r, g, b, a});
    }
    return colors_;
}

std::span<const Vec3f> PolygonChunkBuilder::CornerNormals(int polygon, const VertexMap& map) {
    if (!map || !map.FindCornerValues(polygon, chunk_[polygon], values_)) return {};
    normals_.clear();
    for (const MapValue* value : values_)
        normals_.push_back(value ? Vec3f{(*value)[0], (*value)[1], (*value)[2]} : Vec3f{});
    return normals_;
}

// The latest surface that covers the point decides. If none does, all four components are zero,
// alpha included.
MapValue PolygonChunkBuilder::InheritedColor(int point) const {
    for (const tag_LW_VMAP* map : earlierColors_) {
        if (const MapValue* color = map->Find(point)) return *color;
    }
    return {};
}

}  // namespace tsrn::lightwave
