#include "processing/layer_merging.h"

#include "core/scope_guard.h"
#include "core/state.h"
#include "processing/duplicate_removal.h"
#include "processing/face_normals.h"
#include "processing/geometry_append.h"

namespace tsrn {
namespace {

constexpr std::array kMergeOrder{RecordKind::Mesh, RecordKind::Outline, RecordKind::Cloud};

/// The records of one layer that hold the same kind of geometry, in list order.
using Group = std::vector<tag_DXF_DATA*>;

class LayerGroups {
public:
    Group& operator[](RecordKind kind) { return groups_[static_cast<std::size_t>(kind)]; }

private:
    std::array<Group, kMergeOrder.size()> groups_;
};

RecordKind KindByContent(const Geometry& geometry) {
    if (geometry.edges.empty()) return RecordKind::Cloud;
    return geometry.faces.empty() ? RecordKind::Outline : RecordKind::Mesh;
}

bool IsOutput(const tag_DXF_DATA& record) {
    return record.layer() && record.layer()->output;
}

bool IsPlain(const tag_DXF_DATA& record) {
    return !record.vertices.empty() && record.pen == 0 && !record.linked && !record.pseudo2d;
}

bool CanMerge(const tag_DXF_DATA& record) {
    return IsOutput(record) && IsPlain(record);
}

bool IsOnLayer(const tag_DXF_DATA& record) {
    return record.layer() && IsPlain(record);
}

/// The records that can merge, in the order of their layers.
std::map<std::int64_t, LayerGroups> GroupByLayer(RecordList& records,
                                                 bool (*takesPart)(const tag_DXF_DATA&) = CanMerge) {
    std::map<std::int64_t, LayerGroups> groups;
    for (tag_DXF_DATA& record : records) {
        if (takesPart(record)) groups[record.layer()->sequence()][KindByContent(record)].push_back(&record);
    }
    return groups;
}

const Rgb& LayerColorOf(const tag_DXF_DATA& record, bool fromSavedLayer) {
    return (fromSavedLayer && record.savedLayer ? record.savedLayer : record.layer())->material.diffuseColor;
}

/// Where only some meshes of a group have corner colours, the others take their layer's, or they would turn black.
void CompleteCornerColors(const Group& meshes, bool colorsFromSavedLayers) {
    const auto hasColors = [](const Geometry* mesh) {
        return std::ranges::any_of(mesh->faces, &tag_CONNECT::hasColors);
    };
    if (std::ranges::none_of(meshes, hasColors)) return;
    for (tag_DXF_DATA* mesh : meshes) {
        if (hasColors(mesh)) continue;
        const Rgb& color = LayerColorOf(*mesh, colorsFromSavedLayers);
        for (tag_CONNECT& face : mesh->faces) {
            face.color.fill({color.r, color.g, color.b, 1});
            face.hasColors = true;
        }
    }
}

/// Where only some clouds of a group have colours, the others take their layer's.
void CompleteCloudColors(const Pens& pens, const Group& clouds, bool colorsFromSavedLayers) {
    if (std::ranges::all_of(clouds, [](const Geometry* cloud) { return cloud->cloudColors.empty(); })) return;
    for (tag_DXF_DATA* cloud : clouds) {
        if (cloud->cloudColors.size() >= cloud->vertexCount()) continue;
        const Rgb& color = LayerColorOf(*cloud, colorsFromSavedLayers);
        const tag_CLOUD_COLOR pointColor{color, pens.FindNearestPen(color, Palette::Standard)};
        while (cloud->cloudColors.size() < cloud->vertexCount()) cloud->cloudColors.Append(pointColor);
    }
}

void DropFaceColors(const Group& group) {
    for (tag_DXF_DATA* record : group) record->faceRGB = record->faceReflect = record->faceFilter = {};
}

/// A joined mesh has normals only when its first part has.
void LeadWithNormals(const Group& meshes) {
    const auto withNormals = std::ranges::find_if(meshes, &tag_DXF_DATA::normalsMode);
    if (withNormals == meshes.begin() || withNormals == meshes.end()) return;
    SetFaceNormals(*meshes.front());
    meshes.front()->normalsMode = (*withNormals)->normalsMode;
}

/// Of equal faces the first stays, and modellers write the front of a wall before its back, on a layer of its own.
void OrderByOwnLayer(Group& group) {
    std::ranges::stable_sort(group, {}, [](const tag_DXF_DATA* record) {
        return (record->savedLayer ? record->savedLayer : record->layer())->id();
    });
}

/// Replaces a group by one record at the end of the list. Each source is freed as soon as it is copied.
void Join(RecordList& records, const Group& sources, RecordKind kind) {
    tag_DXF_DATA& first = *sources.front();
    tag_DXF_DATA& joined = records.PushBack();
    joined.SetLayer(first.layer());
    joined.kind = kind;
    joined.normalsMode = first.normalsMode;
    joined.unadjusted = first.unadjusted;
    joined.geometry() = std::move(first.geometry());
    records.Erase(first);
    for (tag_DXF_DATA* source : std::span(sources).subspan(1)) {
        if (joined.normalsMode != 0 && source->normalsMode == 0) SetFaceNormals(*source);
        AppendGeometry(joined, *source);
        records.Erase(*source);
    }
}

}  // namespace

bool AwaitsExtrusion(const tag_OBJECT_DATA& model) {
    return model.extrusionMode && model.viewReady &&
           std::ranges::any_of(model.dxfDataList, [](const tag_DXF_DATA& record) {
               return IsOutput(record) && record.entityCode == kClosedOutlineCode;
           });
}

void LayerMerging::MergeLayerRecordsByKind(RecordList& records, bool colorsFromSavedLayers) {
    for (auto& [sequence, groups] : GroupByLayer(records)) {
        for (const RecordKind kind : kMergeOrder) {
            Group& group = groups[kind];
            DropFaceColors(group);
            if (group.size() < 2) continue;
            if (colorsFromSavedLayers) OrderByOwnLayer(group);
            if (kind == RecordKind::Mesh) CompleteCornerColors(group, colorsFromSavedLayers);
            if (kind == RecordKind::Cloud) CompleteCloudColors(state(), group, colorsFromSavedLayers);
            Join(records, group, kind);
        }
    }
    // Not before the end: the host reaches only one record of each kind on a layer.
    state().CheckForUserAbort();
}

void LayerMerging::JoinRecordsForHost() {
    for (auto& [sequence, groups] : GroupByLayer(model().dxfDataList, IsOnLayer)) {
        for (const RecordKind kind : kMergeOrder) {
            Group& group = groups[kind];
            // A joined record has no text.
            if (state().options.dxf.writeText)
                std::erase_if(group, [](const auto* record) { return record->text != nullptr; });
            if (group.size() < 2) continue;
            DropFaceColors(group);
            if (kind == RecordKind::Mesh) {
                LeadWithNormals(group);
                CompleteCornerColors(group, false);
            }
            if (kind == RecordKind::Cloud) CompleteCloudColors(state(), group, false);
            Join(model().dxfDataList, group, kind);
        }
    }
}

void LayerMerging::MergeEntitiesOnEachLayer(MergeMode mode) {
    std::vector<tag_LAYER_DATA*> hidden;
    ScopeExit hideAgain([&] {
        for (tag_LAYER_DATA* layer : hidden) layer->output = false;
    });
    for (tag_LAYER_DATA& layer : model().layers) {
        if (mode.includeHidden && !layer.output) hidden.emplace_back(&layer)->output = true;
    }
    state().ShowStatusText("Merge entities on each layer.");
    for (tag_DXF_BLOCK& block : model().dxfBlocks) MergeLayerRecordsByKind(block.records, mode.colorsFromSavedLayers);
    if (!AwaitsExtrusion(model())) MergeLayerRecordsByKind(model().dxfDataList, mode.colorsFromSavedLayers);

    // A record that stayed apart is cleaned only where its layer has one of its kind that could merge.
    auto merged = GroupByLayer(model().dxfDataList);
    for (tag_DXF_DATA& record : model().dxfDataList) {
        if (!IsOutput(record) || merged[record.layer()->sequence()][KindByContent(record)].empty()) continue;
        state().CleanGeometryRecord(
            record,
            {.useMergeTolerance = mode.useMergeTolerance, .closeSeams = mode.closeSeams, .discardLineEdges = true});
        state().CheckForUserAbort();
        if (state().Failed()) break;
    }
    ShowDroppedBacks(model().layers);
    state().CountLayerData();

    if (mode.redraw) {
        model().refreshFlag = Refresh::Everything;
        state().ClearSoftViewState(true);
        state().ResetSoftView();
        state().SetUpSoftView();
    }
    state().ClearStatusText();
}

void LayerMerging::MergeEntitiesOnAllLayers(MergeMode mode) {
    ScopedValue mergeVertices(state().options.cleanup.mergeVertices, true);
    ScopedValue removeDuplicateFaces(state().options.cleanup.removeDuplicateFaces, true);
    mode.includeHidden = true;
    MergeEntitiesOnEachLayer(mode);
}

void LayerMerging::ClearSavedRecordLayers() {
    for (tag_DXF_DATA& record : model().dxfDataList) record.savedLayer = nullptr;
    for (tag_DXF_BLOCK& block : model().dxfBlocks) {
        for (tag_DXF_DATA& record : block.records) record.savedLayer = nullptr;
    }
}

}  // namespace tsrn
