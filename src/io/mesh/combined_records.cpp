/*
 * Turns the records of many output layers into at most three joined ones.
 * BuildCombinedWriteRecords collects the layers and hands them to a Combiner, which takes one kind
 * of record at a time: it copies each record's geometry, tags the copy with its layer's number,
 * appends it to the rest and cleans the result. Which corner values the joined mesh has is settled
 * once, beforehand, from the layers together.
 */
#include "io/mesh/combined_records.h"

#include <algorithm>
#include <map>
#include <unordered_map>

#include "core/state.h"
#include "io/mesh/mesh_lists.h"
#include "processing/geometry_append.h"
#include "processing/vertex_normals.h"

namespace tsrn {
namespace {

constexpr Rgba kOpaqueBlack{0, 0, 0, 1};

/// What some faces have at their corners, and the others must then be given too.
CornerValues FindCornerValues(const TTsrnBase& state, std::span<const OutputLayer> layers) {
    // A layer has normals when they would be made for it on writing, or when one of its meshes
    // brings its own. One such layer is enough to give them to the whole joined mesh.
    const auto hasNormals = [&](const OutputLayer& layer) {
        return (state.options.writeVertexNormals && layer.layer.material.smoothing) ||
               std::ranges::any_of(layer.meshes, [](const OutputRecord& mesh) { return mesh.record.normalsMode != 0; });
    };
    // Texture coordinates and colours are looked for in the whole model, normals only in the
    // layers that are output.
    const LayerList& all = state.model().layers;
    return {.uvs = state.options.writeTextures && std::ranges::any_of(all, &tag_LAYER_DATA::hasUV),
            .normals = std::ranges::any_of(layers, hasNormals),
            .colors = std::ranges::any_of(all, &tag_LAYER_DATA::hasVertexColors)};
}

// Keeps a view of the layers and a reference to the numbering, so both must outlive it. Combine
// moves the result out and is good for one call.
class Combiner {
public:
    Combiner(TTsrnBase& state, std::span<const OutputLayer> layers, const LayerNumbering& numberOf)
        : state_(state), layers_(layers), numberOf_(numberOf), values_(FindCornerValues(state, layers)) {}

    RecordList Combine() {
        if (tag_DXF_DATA* mesh = Gather(RecordKind::Mesh, &OutputLayer::meshes)) mesh->normalsMode = values_.normals;
        Gather(RecordKind::Outline, &OutputLayer::outlines);
        Gather(RecordKind::Cloud, &OutputLayer::clouds);
        return std::move(combined_);
    }

private:
    /// In the order in which the layers were made: of equal faces the first stays, and modellers write the front of a
    /// wall before its back.
    Geometry Joined(std::vector<OutputRecord> OutputLayer::* records) const {
        // The map sorts the layers by id, while each keeps its place as its number. Layers with
        // ids 7, 3 and 5 at places 0, 1 and 2 are joined in the order 3, 5, 7, and without
        // `numberOf` their elements are tagged 1, 2 and 0.
        std::map<int, int> placesById;
        for (int place = 0; place < std::ssize(layers_); ++place) placesById[layers_[place].layer.id()] = place;
        Geometry all;
        for (const auto& [id, place] : placesById) {
            if (state_.Failed()) break;
            const OutputLayer& layer = layers_[place];
            const int number = numberOf_ ? numberOf_(layer.layer) : place;
            for (const OutputRecord& source : layer.*records) AppendGeometry(all, TaggedCopy(source.record, number));
            state_.CheckForUserAbort();
        }
        return all;
    }

    /// Joins one kind of record of all layers into a new one; null when there is none of that kind.
    tag_DXF_DATA* Gather(RecordKind kind, std::vector<OutputRecord> OutputLayer::* records) {
        Geometry all = Joined(records);
        if (all.vertices.empty() || state_.Failed()) return nullptr;

        tag_DXF_DATA& record = combined_.PushBack();
        record.kind = kind;
        record.geometry() = std::move(all);
        record.SetLayer(&layers_.front().layer);
        state_.CleanGeometryRecord(record);
        // What is smaller than the tolerance has been welded to nothing, and is written unwelded.
        const bool vanished = kind == RecordKind::Mesh ? record.faces.empty() : record.vertices.empty();
        // The first join was moved into the record and then cleaned away, so the layers are joined
        // a second time.
        if (vanished) record.geometry() = Joined(records);
        return &record;
    }

    Geometry TaggedCopy(const tag_DXF_DATA& record, int layerNumber) const {
        // The tags go on a copy, so the model's own records stay as they are.
        Geometry copy = record.geometry();
        if (copy.IsCloud()) {
            for (tag_FVECTOR& point : copy.vertices) point.mark = layerNumber;
        } else if (copy.IsOutline()) {
            for (tag_EDGE& edge : copy.edges) edge.part = layerNumber;
        }
        // Records that have normals keep them; the others get theirs from their layer's material,
        // so that the one normalsMode of the joined mesh holds for each of its faces.
        if (values_.normals && record.normalsMode == 0) SetWrittenNormals(copy, record.layer()->material);
        for (tag_CONNECT& face : copy.faces) {
            face.part = layerNumber;
            face.faceLayer = record.layer();
            // Whatever a face holds at its corners counts only if its layer has that kind of
            // value. Otherwise it is overwritten here, so that no leftovers are written once the
            // mesh as a whole has them.
            if (values_.uvs && !record.layer()->hasUV) face.uv = {};
            if (values_.colors && !record.layer()->hasVertexColors) face.color.fill(kOpaqueBlack);
        }
        return copy;
    }

    TTsrnBase& state_;
    std::span<const OutputLayer> layers_;
    const LayerNumbering& numberOf_;
    CornerValues values_;
    RecordList combined_;
};

}  // namespace

RecordList BuildCombinedWriteRecords(TTsrnBase& state, RecordList& records, const LayerNumbering& numberOf) {
    RecordList combined;
    const std::vector<OutputLayer> layers = CollectOutputLayers(state, records);
    if (state.model().hasLandscape || state.Failed() || layers.size() < 2) return combined;

    // The product is taken in 64 bits, so a large face count cannot wrap even where sizes have 32.
    const auto byteCount = std::uint64_t{sizeof(tag_CONNECT)} * state.model().layerTotals.faces;
    state.TryAllocate("Combined Records", byteCount, [&] { combined = Combiner(state, layers, numberOf).Combine(); });
    // A join that broke off halfway must not reach a writer. It is dropped, and the error is
    // cleared so that the caller can go on layer by layer.
    if (state.Failed()) {
        combined.Clear();
        state.ResetErrors();
    }
    return combined;
}

RecordList CombineIfAsked(TTsrnBase& state, const LayerNumbering& numberOf) {
    if (!state.options.combineLayers || state.model().hasLandscape) return RecordList();
    return BuildCombinedWriteRecords(state, state.model().dxfDataList, numberOf);
}

std::vector<const tag_LAYER_DATA*> FindMeshLayers(TTsrnBase& state) {
    std::vector<const tag_LAYER_DATA*> layers;
    for (const OutputLayer& layer : CollectOutputLayers(state, state.model().dxfDataList)) {
        if (!layer.meshes.empty()) layers.push_back(&layer.layer);
    }
    return layers;
}

// The function returned owns its table, so the span may go, but layers are known by address and
// must stay where they are. For layers A, B and C, B gives 1; a layer outside the list gives 0,
// just as A does.
LayerNumbering NumberByPlace(std::span<const tag_LAYER_DATA* const> layers) {
    std::unordered_map<const tag_LAYER_DATA*, int> places;
    for (int place = 0; place < std::ssize(layers); ++place) places[layers[place]] = place;
    return [places = std::move(places)](const tag_LAYER_DATA& layer) {
        const auto found = places.find(&layer);
        return found == places.end() ? 0 : found->second;
    };
}

}  // namespace tsrn
