/*
 * Groups the model's records by layer and streams them to a format's emitters as numbered
 * vertices, faces and lines. The constructor collects the records and settles how quads are
 * written; the weld methods then fill tables that lead from face corners to shared entries. Welds
 * must be done before counting or writing, because a weld by position and texture coordinates
 * replaces a mesh's vertices and so changes the numbering. Counts, vertex lists and face bases all
 * rest on `VertexCount`, which keeps their indices in step.
 */
#include "io/mesh/mesh_lists.h"

#include <algorithm>
#include <array>
#include <utility>

#include "core/axes.h"
#include "core/state.h"
#include "io/mesh/whole_model_steps.h"
#include "io/number_format.h"
#include "processing/vertex_normals.h"

namespace tsrn {
namespace {

/// The list of `layer` that the record is written in; null when it is not written.
std::vector<OutputRecord>* ListFor(const tag_DXF_DATA& record, OutputLayer& layer, const Options& options) {
    if (record.vertices.empty()) return nullptr;
    // Faces win: a record that has both faces and edges is listed only as a mesh, so its edges do
    // not reach `WriteLineList`.
    if (!record.faces.empty()) return &layer.meshes;
    if (!record.edges.empty()) return options.writeLineRecords ? &layer.outlines : nullptr;
    return options.writePointRecords ? &layer.clouds : nullptr;
}

template <class Entry>
int EntryOfCorner(const CornerWeld<Entry>& weld, std::size_t corner) {
    // A mesh without the weld has no corners in it, so the index is 0 and `CornerIndices` yields
    // the bare base.
    return corner < weld.corners.size() ? weld.corners[corner] : 0;
}

void GiveNormalsIfNone(tag_DXF_DATA& record) {
    if (record.normalsMode == 0) SetWrittenNormals(record, record.layer()->material);
}

}  // namespace

bool OutputLayer::HasUvs() const {
    return std::ranges::any_of(meshes, [](const OutputRecord& mesh) { return !mesh.uvs.empty(); });
}

void ForEachOutputRecord(tag_OBJECT_DATA& model, RecordList& records, const std::function<void(tag_DXF_DATA&)>& visit) {
    if (&records == &model.dxfDataList) {
        for (const tag_LAYER_DATA& layer : model.layers.Outputs()) {
            for (tag_DXF_DATA& record : layer.records()) visit(record);
        }
        return;
    }
    for (tag_DXF_DATA& record : records) {
        if (record.layer() && record.layer()->output) visit(record);
    }
}

std::vector<OutputLayer> CollectOutputLayers(TTsrnBase& state, RecordList& records, const RecordFilter& leaveOut) {
    std::unordered_map<const tag_LAYER_DATA*, OutputLayer> byLayer;
    ForEachOutputRecord(state.model(), records, [&](tag_DXF_DATA& record) {
        if (leaveOut && leaveOut(record)) return;
        tag_LAYER_DATA* layer = record.layer();
        // Records of a side list may alternate between layers, so they are gathered by layer here
        // and put in layer order below. The entry is made even if `ListFor` then refuses the
        // record, which is why empty layers are dropped later.
        OutputLayer& output = byLayer.try_emplace(layer, OutputLayer{*layer}).first->second;
        if (auto* list = ListFor(record, output, state.options)) list->push_back({record});
    });

    std::vector<OutputLayer> layers;
    for (const tag_LAYER_DATA& layer : state.model().layers.Outputs()) {
        const auto found = byLayer.find(&layer);
        if (found == byLayer.end()) continue;
        OutputLayer& output = found->second;
        if (output.HasFacesOrLines() || !output.clouds.empty()) layers.push_back(std::move(output));
    }
    return layers;
}

// `style_` is declared before `layers_`, so its filter is ready when the layers are collected; the
// parameter has been moved from by then.
MeshLists::MeshLists(TTsrnBase& state, RecordList& records, MeshStyle style)
    : state_(state), style_(std::move(style)), layers_(CollectOutputLayers(state, records, style_.leaveOut)) {
    const auto anyQuads = [&] {
        return &records == &state.model().dxfDataList ? ModelHasQuads(state.model())
                                                      : std::ranges::any_of(records, &tag_DXF_DATA::quadCount);
    };
    // This has to come before the calls of `QuadModeOf`, which start from `style_.quads`.
    if (!state.options.writeQuads || !anyQuads()) style_.quads = QuadMode::Triangles;
    // These pointers lead into `layers_`, which must not grow or be reassigned afterwards.
    for (const OutputLayer& output : layers_) byLayer_[&output.layer] = &output;
    ForEachMesh([&](OutputRecord& mesh) { mesh.quads = QuadModeOf(mesh.record); });
}

// Starts from the style's mode and sets a tolerance for each corner value that the file will
// state, taken from that value's number format, so that the halves of a quad are compared as
// finely as they are written.
QuadMode MeshLists::QuadModeOf(const tag_DXF_DATA& mesh) const {
    QuadMode mode = style_.quads;
    if (!mode.joinsHalves || mesh.quadCount == 0) return QuadMode::Triangles;
    const auto& [uvs, normals, colors] = style_.cornerValues;
    const Options& options = state_.options;
    if (uvs && WritesUvsOf(mesh) && mesh.HasTexturedFace()) {
        mode.tolerance.uv = state_.SetUvFormat().Tolerance<float>();
    }
    if (normals && options.writeVertexNormals && mesh.normalsMode != 0) {
        mode.tolerance.normal = state_.SetNormalFormat().Tolerance<float>();
    }
    if (colors && options.writeVertexColors) mode.tolerance.color = state_.SetColorFormat().Tolerance<float>();
    return mode;
}

bool MeshLists::WritesUvsOf(const tag_DXF_DATA& mesh) const {
    return state_.options.writeTextures && (!style_.textured || style_.textured(mesh));
}

const OutputLayer* MeshLists::Find(const tag_LAYER_DATA& layer) const {
    const auto found = byLayer_.find(&layer);
    return found == byLayer_.end() ? nullptr : found->second;
}

UvWeldRules UvWeldRulesOf(TTsrnBase& state, const MeshStyle& style) {
    return {.key = style.uvKey,
            .origin = style.uvOrigin,
            .positionTolerance = state.SetCoordFormat().Tolerance(),
            .uvTolerance = state.SetUvFormat().Tolerance<float>()};
}

void MeshLists::WeldVerticesUv() {
    UvWeldRules rules = UvWeldRulesOf(state_, style_);
    ForEachMesh([&](OutputRecord& mesh) {
        // The rule is set anew for each mesh. A mesh may be welded for its hard edges alone, with
        // textures off; `WriteVertexList` then hands out its entries without texture coordinates.
        rules.keepsHardEdges = style_.keepsHardEdges && HasOwnNormals(mesh.record);
        if (WritesUvsOf(mesh.record) || rules.keepsHardEdges)
            mesh.uvs = tsrn::WeldVerticesUv(mesh.record, mesh.quads, rules);
    });
}

void MeshLists::BuildVNormalLists() {
    if (!state_.options.writeVertexNormals) return;
    const float tolerance = state_.SetNormalFormat().Tolerance<float>();
    ForEachMesh([&](OutputRecord& mesh) {
        // The normals must be there before the weld reads them. They are set in the model's own
        // record, not in a copy.
        GiveNormalsIfNone(mesh.record);
        // The weld needs the same quad mode as `WriteFaceList`, which counts corners polygon by
        // polygon: a joined quad has four where two triangles have six.
        mesh.normals = BuildVNormalList(mesh.record, mesh.quads, tolerance);
    });
}

void MeshLists::BuildVColorLists() {
    if (!state_.options.writeVertexColors) return;
    ForEachMesh([&](OutputRecord& mesh) { mesh.colors = BuildVColorList(mesh.record, mesh.quads); });
}

void MeshLists::WeldVerticesNormalUv() {
    const bool withNormals = state_.options.writeVertexNormals;
    const bool withUvs = state_.options.writeTextures;
    if (!withNormals && !withUvs) return;
    ForEachMesh([&](OutputRecord& mesh) {
        if (withNormals) GiveNormalsIfNone(mesh.record);
        mesh.wholeVertices = tsrn::WeldVerticesNormalUv(mesh.record, withNormals, withUvs, style_.uvOrigin);
    });
}

Vec3 MeshLists::OutputPoint(const Vec3& position) const {
    return FromModelAxes(state_.VertexToOutput(position), style_.axes);
}

Vec3 MeshLists::OutputOffset(const Vec3& offset) const {
    return FromModelAxes(offset * state_.outputScale, style_.axes);
}

Vec3 MeshLists::OutputDirection(const Vec3f& normal) const {
    return FromModelAxes(ToVec3(normal), style_.axes);
}

int MeshLists::VertexCount(const OutputRecord& record) const {
    return UsesWeldedVertices(record) ? record.uvs.size() : record.record.vertexCount();
}

int MeshLists::VertexCount(std::span<const OutputRecord> records) const {
    int count = 0;
    for (const OutputRecord& record : records) count += VertexCount(record);
    return count;
}

// Walks the polygons because the record's faces are triangles, two of which may be written as one
// quad: 12 triangles that all join in pairs give 6.
int MeshLists::PolygonCount(const OutputLayer& layer) const {
    int count = 0;
    for (const OutputRecord& mesh : layer.meshes) {
        ForEachPolygon(mesh.record, mesh.quads, style_.corners, [&](const WrittenPolygon&) { ++count; });
    }
    return count;
}

void MeshLists::WriteVertexList(const OutputRecord& record, const VertexEmitter& emit) const {
    WriteVertexList({&record, 1}, emit);
}

void MeshLists::WriteVertexList(std::span<const OutputRecord> records, const VertexEmitter& emit) const {
    int number = 0;
    for (const OutputRecord& output : records) {
        const int count = VertexCount(output);
        const bool hasUvs = WritesUvsOf(output.record) && output.record.HasTexturedFace();
        for (int index = 0; index < count && !state_.Failed(); ++index) {
            // Several entries may share one source vertex: a vertex with two texture coordinates
            // gives two points with the same `sourceIndex` but different numbers.
            const tag_WELD_UV* entry = UsesWeldedVertices(output) ? &output.uvs.entries[index] : nullptr;
            const int sourceIndex = entry ? entry->vertex : index;
            const tag_FVECTOR& source = output.record.vertices[sourceIndex];
            emit({OutputPoint(source.position), entry && hasUvs ? &entry->uv : nullptr, source, sourceIndex, number++});
        }
    }
}

ListIndices MeshLists::WriteFaceList(const OutputLayer& layer, ListIndices base, const FaceEmitter& emit) const {
    int number = 0;
    for (const OutputRecord& mesh : layer.meshes) {
        std::size_t firstCorner = 0;
        ForEachPolygon(mesh.record, mesh.quads, style_.corners, [&](const WrittenPolygon& polygon) {
            if (state_.Failed()) return;
            std::array<ListIndices, WrittenPolygon::kMaxCorners> corners;
            for (int k = 0; k < polygon.size(); ++k) {
                // `firstCorner` counts corners in stored order, as the welds do: after a quad and
                // a triangle it is 7. `StoredCorner` leads from the format's corner order back to
                // the stored one, so that the right entry is found.
                corners[k] = CornerIndices(mesh, polygon.vertex(k), firstCorner + polygon.StoredCorner(k), base);
            }
            firstCorner += polygon.size();
            // The span points into a local array, so an emitter that keeps the indices must copy
            // them.
            emit({layer.layer, mesh, std::span(corners).first(polygon.size()), polygon, number++});
        });
        // Indices within a mesh start at 0, so the bases move on by its entries: from a vertex
        // base of 1, a mesh with 8 vertices puts the next one at 9. Welds that were not built add
        // 0.
        base.vertex += VertexCount(mesh);
        base.uv += mesh.uvs.size();
        base.normal += mesh.normals.size();
        base.color += mesh.colors.size();
    }
    return base;
}

int MeshLists::WriteLineList(const OutputLayer& layer, int base, const LineEmitter& emit) const {
    for (const OutputRecord& outline : layer.outlines) {
        const tag_DXF_DATA& record = outline.record;
        for (const tag_EDGE& edge : record.edges) {
            if (state_.Failed()) return base;
            // Outlines are not welded, so the base is all that an edge's vertex numbers need. With
            // base 1 and outlines of 5 and 3 vertices, edge 0-1 of the second is written as 6-7,
            // and 9 is returned.
            emit({layer.layer, record, edge, base + edge.vertex0, base + edge.vertex1});
        }
        base += record.vertexCount();
    }
    return base;
}

void MeshLists::WriteLayerVertexLists(const VertexEmitter& emit) const {
    ForEachLayer([&](const OutputLayer& layer) { WriteVertexList(layer.meshes, emit); });
    ForEachLayer([&](const OutputLayer& layer) { WriteVertexList(layer.outlines, emit); });
}

ListIndices MeshLists::WriteLayerFaceLists(ListIndices base, const FaceEmitter& emit) const {
    ForEachLayer([&](const OutputLayer& layer) { base = WriteFaceList(layer, base, emit); });
    return base;
}

int MeshLists::WriteLayerLineLists(int base, const LineEmitter& emit) const {
    ForEachLayer([&](const OutputLayer& layer) { base = WriteLineList(layer, base, emit); });
    return base;
}

void MeshLists::ForEachLayer(const std::function<void(const OutputLayer&)>& visit) const {
    for (const OutputLayer& layer : layers_) {
        if (state_.Failed()) return;
        visit(layer);
        state_.CheckForUserAbort();
    }
}

bool MeshLists::UsesWeldedVertices(const OutputRecord& record) const {
    // Entries keyed by position and texture coordinates can stand in for the vertices; with
    // another key they form a list beside them. An empty weld falls back to the record's own
    // vertices.
    return style_.uvKey == UvKey::PositionAndUv && !record.uvs.empty();
}

ListIndices MeshLists::CornerIndices(const OutputRecord& mesh, int vertex, std::size_t corner,
                                     const ListIndices& base) const {
    const int uv = EntryOfCorner(mesh.uvs, corner);
    return {.vertex = base.vertex + (UsesWeldedVertices(mesh) ? uv : vertex),
            .uv = base.uv + uv,
            .normal = base.normal + EntryOfCorner(mesh.normals, corner),
            .color = base.color + EntryOfCorner(mesh.colors, corner)};
}

void MeshLists::ForEachMesh(const std::function<void(OutputRecord&)>& visit) {
    for (OutputLayer& layer : layers_) std::ranges::for_each(layer.meshes, visit);
}

}  // namespace tsrn
