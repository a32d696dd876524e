/*
 * Builds geometry records from the primitive groups of one mesh. For each sort of record,
 * BuildRecords adds a record to the layer, and Fill goes through the groups of the matching kind,
 * resolves their inputs to sources and visits their primitives. Polygons go through a
 * PolygonIntake, while lines and points are added straight to the record. Counts and indices come
 * from the document, so they are compared with the lists they lead into. Groups of one record can
 * share vertices, separate records cannot; two tables that confirm each other keep track of this.
 */
#include "formats/collada/dae_record_builder.h"

#include <algorithm>

#include "core/state.h"
#include "processing/mesh_edges.h"
#include "processing/triangulation/polygon_intake.h"

namespace tsrn {

/// An input with its source.
struct DaeChannel {
    // Null when the mesh has no such input. Components does not test it, so the caller has to.
    const tag_DAE_SOURCE* source = nullptr;
    std::int64_t offset = 0;

    /// The first components of an entry; nothing when the source does not have them all.
    template <std::size_t kSize>
    std::optional<std::array<float, kSize>> Components(int index) const {
        // Computed in 64 bits, as index times stride may exceed an int. With a stride of 3 and 4
        // entries the bound is 12: index 3 reads places 9 to 11, while index 4 starts at 12 and
        // gives nothing.
        const std::int64_t entry = std::int64_t{index} * source->stride;
        const std::int64_t bound =
            std::min(std::int64_t{source->count} * source->stride, std::ssize(source->values) - source->first);
        if (index < 0 || source->stride <= 0) return std::nullopt;
        std::array<float, kSize> components{};
        for (std::size_t i = 0; i < kSize; ++i) {
            const int place = source->places[i];
            if (entry + place >= bound) return std::nullopt;
            // A component with a negative place is not read and stays 0.
            if (place >= 0) components[i] = source->values[source->first + entry + place];
        }
        return components;
    }
};

struct tag_DAE_INPUT_SET {
    DaeChannel position, normal, texcoord;
};

namespace {

constexpr int kLineCorners = 2;
constexpr int kTriangleCorners = 3;

/// The records of one layer, in the order in which they are made.
constexpr std::pair<DaePrimitiveGroup::Kind, RecordKind> kRecordSorts[] = {
    {DaePrimitiveGroup::Kind::Triangles, RecordKind::Mesh},   {DaePrimitiveGroup::Kind::Polylist, RecordKind::Mesh},
    {DaePrimitiveGroup::Kind::Polylist, RecordKind::Outline}, {DaePrimitiveGroup::Kind::Polylist, RecordKind::Cloud},
    {DaePrimitiveGroup::Kind::Lines, RecordKind::Outline},
};

// Zero corners would count as a point here, but ForEachPrimitive does not visit such primitives.
RecordKind RecordKindFor(int corners) {
    return corners > kLineCorners    ? RecordKind::Mesh
           : corners == kLineCorners ? RecordKind::Outline
                                     : RecordKind::Cloud;
}

/// Normals and texture coordinates of the group's own go before those of the vertices.
tag_DAE_INPUT_SET ResolveInputs(const tag_DAE_MESH& mesh, const DaeBoundGroup& bound) {
    const std::vector<tag_DAE_INPUT>& inputs = bound.group->inputs;
    tag_DAE_INPUT_SET set;
    // A channel that has found its source takes no other, while one whose source was not found
    // stays open for the next input. The order of the loops below is therefore the order of
    // preference.
    const auto offer = [&](const tag_DAE_INPUT& input, std::string_view semantic, std::string_view source,
                           DaeChannel& channel) {
        if (!channel.source && EqualsNoCase(input.semantic, semantic)) {
            channel = {mesh.sources.Find(source), input.offset};
        }
    };
    // The set that the texture asks for comes first. When no input has it, the next loop settles
    // for the first texture coordinates of the group.
    for (const tag_DAE_INPUT& input : inputs) {
        if (input.set == bound.texcoordSet) offer(input, "TEXCOORD", input.source, set.texcoord);
    }
    for (const tag_DAE_INPUT& input : inputs) {
        offer(input, "NORMAL", input.source, set.normal);
        offer(input, "TEXCOORD", input.source, set.texcoord);
    }
    for (const tag_DAE_INPUT& input : inputs) {
        if (!EqualsNoCase(input.source, mesh.vertices.id)) continue;
        // All that belongs to the vertices is read at the offset of the VERTEX input, so one index
        // picks the position, the normal and the texture coordinate.
        offer(input, "VERTEX", mesh.vertices.position, set.position);
        offer(input, "VERTEX", mesh.vertices.normal, set.normal);
        offer(input, "VERTEX", mesh.vertices.texcoord, set.texcoord);
    }
    return set;
}

/// Calls `visit` with the number of corners of each primitive and their indices. How many indices a corner has follows
/// from the length of the list; a group that has fewer than corners gives nothing.
template <class Visit>
void ForEachPrimitive(const DaePrimitiveGroup& group, Visit visit) {
    const bool isPolylist = group.kind == DaePrimitiveGroup::Kind::Polylist;
    const int fixedCorners = group.kind == DaePrimitiveGroup::Kind::Lines ? kLineCorners : kTriangleCorners;
    // A negative count is taken as 0, or it would lower the total and move the rest of the list
    // backwards.
    const auto cornersOf = [&](std::int64_t i) { return isPolylist ? std::max(group.vcount[i], 0) : fixedCorners; };
    // The stated count may be far larger than the data. This limit keeps the loops within what the
    // lists can hold, and keeps `cornersOf` within `vcount`.
    const std::int64_t count =
        std::min<std::int64_t>(group.count, std::ssize(isPolylist ? group.vcount : group.indices));

    std::int64_t total = 0;
    for (std::int64_t i = 0; i < count; ++i) total += cornersOf(i);
    if (total == 0 || total > std::ssize(group.indices)) return;

    // Two triangles have 6 corners; with 18 indices each corner has 3. The division rounds down,
    // so all corners together never need more than the list has, and `subspan` below stays within
    // it.
    const std::int64_t stride = std::ssize(group.indices) / total;
    std::span<const int> rest = group.indices;
    for (std::int64_t i = 0; i < count; ++i) {
        const int corners = cornersOf(i);
        if (corners > 0) visit(corners, rest, stride);
        rest = rest.subspan(corners * stride);
    }
}

}  // namespace

/// One polygon, line or point. An index that leads nowhere gives the origin, or a default value.
class DaeRecordBuilder::Primitive {
public:
    static constexpr int kNoIndex = -1;

    /// `indices` run from the primitive's first to the end of the list.
    Primitive(const tag_DAE_INPUT_SET& inputs, int size, std::span<const int> indices, std::int64_t stride)
        : inputs_(inputs), size_(size), indices_(indices), stride_(stride) {}

    int size() const { return size_; }
    bool HasNormals() const { return inputs_.normal.source; }
    bool HasUvs() const { return inputs_.texcoord.source; }

    // Gives an index only if the source really has that entry. VertexOf sizes a table by the
    // result, so a wild index must not get through.
    int PositionIndex(int corner) const {
        const int index = Index(inputs_.position, corner);
        return inputs_.position.Components<3>(index) ? index : kNoIndex;
    }
    Vec3 Position(int corner) const {
        const auto [x, y, z] = Components(inputs_.position, corner, std::array{0.f, 0.f, 0.f});
        return {x, y, z};
    }
    Vec3f Normal(int corner) const {
        const auto [x, y, z] = Components(inputs_.normal, corner, std::array{0.f, -1.f, 0.f});
        return {x, y, z};
    }
    Uv TexCoord(int corner) const {
        const auto [u, v] = Components(inputs_.texcoord, corner, std::array{0.f, 0.f});
        return {u, v};
    }

private:
    int Index(const DaeChannel& channel, int corner) const {
        // A negative sum becomes a huge unsigned number, so the one comparison below rejects both
        // ends.
        const auto entry = static_cast<std::size_t>(channel.offset + corner * stride_);
        return entry < indices_.size() ? indices_[entry] : kNoIndex;
    }
    template <std::size_t kSize>
    std::array<float, kSize> Components(const DaeChannel& channel, int corner, std::array<float, kSize> absent) const {
        return channel.Components<kSize>(Index(channel, corner)).value_or(absent);
    }

    const tag_DAE_INPUT_SET& inputs_;
    int size_;
    std::span<const int> indices_;
    std::int64_t stride_;
};

DaeRecordBuilder::DaeRecordBuilder(TTsrnBase& state)
    : state_(state), shareVertices_(state.options.cleanup.mergeVertices && !state.options.cleanup.skip) {}

std::vector<tag_DXF_DATA*> DaeRecordBuilder::BuildRecords(const tag_DAE_MESH& mesh, Groups groups,
                                                          tag_LAYER_DATA& layer) {
    std::vector<tag_DXF_DATA*> records;
    // A polylist group takes part in three passes, each of which picks the primitives with its
    // number of corners. Counts of 4, 2 and 1 thus give a mesh, an outline and a cloud.
    for (const auto& [groupKind, recordKind] : kRecordSorts) {
        const auto isOfKind = [&](const DaeBoundGroup& bound) { return bound.group->kind == groupKind; };
        if (std::ranges::none_of(groups, isOfKind)) continue;
        tag_DXF_DATA& record = state_.AddGeometryRecord(&layer, recordKind);
        Fill(mesh, groups, groupKind, record);
        // Faces and lines that have shrunk to points would pass for a point cloud.
        if (recordKind == RecordKind::Cloud ? record.vertices.empty() : record.edges.empty()) {
            state_.model().dxfDataList.Erase(record);
        } else {
            layer.hasData = layer.output = true;
            records.push_back(&record);
        }
    }
    return records;
}

void DaeRecordBuilder::Fill(const tag_DAE_MESH& mesh, Groups groups, DaePrimitiveGroup::Kind kind,
                            tag_DXF_DATA& record) {
    // The intake is told to make no edges; they are built from the finished faces at the end.
    PolygonIntake intake(state_, record, IntakeEdges::None);
    // Vertex numbers start again with each record. Clearing this table is enough to make the old
    // entries of `vertexOfPosition_` fail their check.
    positionOfVertex_.clear();
    for (const DaeBoundGroup& bound : groups) {
        if (bound.group->kind != kind) continue;
        const tag_DAE_INPUT_SET inputs = ResolveInputs(mesh, bound);
        if (!inputs.position.source) continue;
        // A difference of pointers, so `bound.group` has to point into the groups of this very
        // mesh.
        const auto place = static_cast<int>(bound.group - mesh.groups.data());
        ForEachPrimitive(*bound.group, [&](int corners, std::span<const int> indices, std::int64_t stride) {
            // Once the read has failed, the remaining primitives are still visited but no longer
            // added.
            if (RecordKindFor(corners) != record.kind || state_.Failed()) return;
            const Primitive primitive(inputs, corners, indices, stride);
            if (record.kind == RecordKind::Mesh) {
                AddPolygon(primitive, place, intake, record);
                // The scene builder relies on this mode to decide whether the normals may judge
                // the winding.
                if (primitive.HasNormals()) record.normalsMode = 1;
            } else if (record.kind == RecordKind::Outline) {
                const int from = VertexOf(primitive, 0, record);
                const int to = VertexOf(primitive, 1, record);
                // Both ends may have got the same shared vertex, and such a line has no length.
                if (from != to) record.AddEdge(from, to);
            } else {
                record.AddVertex(primitive.Position(0));
            }
        });
    }
    BuildEdgesFromFaces(record);
}

void DaeRecordBuilder::AddPolygon(const Primitive& primitive, int part, PolygonIntake& intake, Geometry& mesh) {
    corners_.clear();
    uvs_.clear();
    normals_.clear();
    // Reversed, but still beginning at the diagonal between corners 0 and 2, along which a quad is to be cut.
    const int size = primitive.size();
    for (int k = 0; k < size; ++k) {
        // A quad gives the corners 2, 1, 0, 3 and a triangle 2, 1, 0. Texture coordinates and
        // normals are taken in the same loop, so that they stay in step with the corners.
        const int corner = (size + 2 - k) % size;
        corners_.push_back(VertexOf(primitive, corner, mesh));
        if (primitive.HasUvs()) uvs_.push_back(primitive.TexCoord(corner));
        if (primitive.HasNormals()) normals_.push_back(primitive.Normal(corner));
    }
    intake.AddPolygonToWorkArrays({.corners = corners_, .uvs = uvs_, .normals = normals_, .part = part});
}

int DaeRecordBuilder::VertexOf(const Primitive& primitive, int corner, Geometry& geometry) {
    // Without sharing, or with an index that leads nowhere, each corner gets a vertex of its own.
    const int position = shareVertices_ ? primitive.PositionIndex(corner) : Primitive::kNoIndex;
    if (position != Primitive::kNoIndex) {
        // Growing to about twice the need avoids a resize for each new position: position 5 makes
        // room for 11 entries. The reference below is taken only afterwards, as a resize would
        // leave it dangling.
        if (position >= std::ssize(vertexOfPosition_)) vertexOfPosition_.resize(2 * std::size_t(position) + 1);
        int& vertex = vertexOfPosition_[position];
        // The entry may stem from an earlier record. It counts only if the vertex exists in this
        // one and was made for the same position.
        if (vertex < geometry.vertexCount() && positionOfVertex_[vertex] == position) return vertex;
        vertex = geometry.vertexCount();
    }
    // Pushed for unshared vertices too, as the place in this table is the number of the vertex.
    // Their kNoIndex equals no real position, so they are never found again.
    positionOfVertex_.push_back(position);
    return geometry.AddVertex(primitive.Position(corner));
}

}  // namespace tsrn
