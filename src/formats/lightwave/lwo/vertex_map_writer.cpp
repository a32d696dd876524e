/*
 * Writes one vertex map of a layer as a VMAP of point values and a VMAD for the corners that
 * deviate from them. The constructor does the analysis: it finds the meshes that have such values,
 * takes one value per point and notes whether any corner differs. WriteVmap and WriteVmad then
 * only write, walking the polygons in the same order as before. Points and polygons are numbered
 * on from mesh to mesh through the whole layer.
 */
#include "formats/lightwave/lwo/vertex_map_writer.h"

#include <algorithm>

#include "core/axes.h"
#include "processing/vertex_normals.h"

namespace tsrn::lightwave {
namespace {

bool HasValues(const Geometry& mesh, MapKind kind) {
    // Normals need no flag, since the constructor has them set for a mesh that lacks them before
    // it asks.
    if (kind == MapKind::Normal) return true;
    return std::ranges::any_of(mesh.faces, kind == MapKind::Uv ? &tag_CONNECT::hasUV : &tag_CONNECT::hasColors);
}

bool ValuesDiffer(const MapValue& a, const MapValue& b) {
    constexpr float kTolerance = 1e-6f;
    // The negated comparison makes a NaN count as equal. Otherwise a NaN would differ even from
    // itself, and its corner would look like a seam.
    return !std::ranges::equal(a, b, [](float x, float y) { return !(std::abs(x - y) > kTolerance); });
}

}  // namespace

const MapFormat& ColorMapFormat(const Options& options) {
    return options.lwRgbColorMaps ? kRgbFormat : kRgbaFormat;
}

VertexMapWriter::VertexMapWriter(const ObjectLists& lists, const ListedLayer& layer, const MapFormat& format,
                                 std::string_view name)
    : format_(format), name_(name) {
    if (format.kind == MapKind::Uv && lists.grid() && lists.grid()->textured()) grid_ = lists.grid();
    int firstPoint = 0;
    int firstPolygon = 0;
    for (const OutputRecord& output : layer.meshes) {
        tag_DXF_DATA& mesh = output.record;
        // This has to precede MapPoints, which reads the normals.
        if (format.kind == MapKind::Normal && mesh.normalsMode == 0) SetWrittenNormals(mesh, layer.layer.material);
        if (HasValues(mesh, format.kind)) {
            meshes_.push_back(
                {mesh, output.quads, firstPoint, firstPolygon, LargeVector<MapValue>(mesh.vertexCount())});
            MapPoints(meshes_.back());
        }
        // The counts advance for meshes without values too, since their points are in the file all
        // the same. If a mesh of 4 points has none, the next one still starts at point 4.
        firstPoint += mesh.vertexCount();
        // Nothing follows the last mesh, so its polygons need not be counted.
        if (&output == &layer.meshes.back()) break;
        ForEachPolygon(mesh, output.quads, CornerOrder::Stored, [&](const WrittenPolygon&) { ++firstPolygon; });
    }
}

void VertexMapWriter::MapPoints(MappedMesh& mapped) {
    std::vector<bool> seen(mapped.values.size());
    ForEachPolygon(mapped.mesh, mapped.quads, CornerOrder::Stored, [&](const WrittenPolygon& polygon) {
        for (int corner = 0; corner < polygon.size(); ++corner) {
            const int point = polygon.vertex(corner);
            const MapValue value = CornerValue(polygon, corner);
            // The first corner to reach a point sets its value and so compares equal to it below;
            // later corners are measured against that value.
            if (!seen[point]) mapped.values[point] = value;
            seen[point] = true;
            hasSeams_ = hasSeams_ || ValuesDiffer(value, mapped.values[point]);
        }
    });
}

MapValue VertexMapWriter::CornerValue(const WrittenPolygon& polygon, int corner) const {
    if (format_.kind == MapKind::Uv) return {polygon.uv(corner).u, polygon.uv(corner).v};
    if (format_.kind == MapKind::Normal) {
        const Vec3f normal = FromModelAxes(polygon.normal(corner), AxisOrder::XzMinusY);
        return {normal.x, normal.y, normal.z};
    }
    const Rgba& color = polygon.color(corner);
    // An RGB map does not store alpha, so it is set to 0 here; otherwise corners that differ in
    // alpha alone would count as seams.
    return {color.r, color.g, color.b, format_.kind == MapKind::Rgba ? color.a : 0};
}

void VertexMapWriter::WriteVmap(OutputFile& out) const {
    if (empty()) return;
    const IffChunkScope chunk(out, "VMAP");
    WriteHeader(out);
    if (grid_) {
        grid_->WriteLandscapeVertices([&](const GridVertex& vertex) {
            WriteVx(out, vertex.number);
            WriteValue(out, {vertex.uv.u, vertex.uv.v});
        });
    }
    for (const MappedMesh& mapped : meshes_) {
        int point = mapped.firstPoint;
        // Each point of the mesh is written, also one that no polygon uses.
        for (const MapValue& value : mapped.values) {
            WriteVx(out, point++);
            WriteValue(out, value);
        }
    }
}

void VertexMapWriter::WriteVmad(OutputFile& out) const {
    if (!hasSeams_) return;
    const IffChunkScope chunk(out, "VMAD");
    WriteHeader(out);
    for (const MappedMesh& mapped : meshes_) {
        int number = mapped.firstPolygon;
        // The quad mode and corner order must be those used in the constructor, or the polygon
        // numbers and the values compared would no longer fit.
        ForEachPolygon(mapped.mesh, mapped.quads, CornerOrder::Stored, [&](const WrittenPolygon& polygon) {
            for (int corner = 0; corner < polygon.size(); ++corner) {
                const MapValue value = CornerValue(polygon, corner);
                // If three corners at a point have u of 0, 0 and 1, the VMAP holds 0 and only the
                // third corner gets an entry here.
                if (!ValuesDiffer(value, mapped.values[polygon.vertex(corner)])) continue;
                WriteVx(out, mapped.firstPoint + polygon.vertex(corner));
                WriteVx(out, number);
                WriteValue(out, value);
            }
            ++number;
        });
    }
}

void VertexMapWriter::WriteHeader(OutputFile& out) const {
    out.Put(format_.type);
    out.Be<std::uint16_t>(format_.dimension);
    WritePaddedString(out, name_);
}

void VertexMapWriter::WriteValue(OutputFile& out, const MapValue& value) const {
    // A value has room for four floats, but only as many as the header announces may be written:
    // two for a UV.
    for (int i = 0; i < format_.dimension; ++i) out.Be<float>(value[i]);
}

}  // namespace tsrn::lightwave
