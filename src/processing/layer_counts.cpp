/*
 * Adds up the vertices, edges, faces and quads of records for each layer and for the model, and
 * finds the layers that are left empty. The triangle and quad totals are sums of what the records
 * hold, so faces have to be classified before the layers are counted.
 */
#include "processing/layer_counts.h"

#include "core/state.h"
#include "processing/quad_counts.h"

namespace tsrn {
namespace {

void Add(GeometryCounts& counts, const Geometry& geometry) {
    // The content decides, not the record's `kind`. An empty record lands here too and adds 0.
    if (geometry.edges.empty()) {
        counts.cloudPoints += geometry.vertexCount();
    } else if (geometry.IsOutline()) {
        counts.lineVertices += geometry.vertexCount();
        counts.lineEdges += geometry.edgeCount();
    } else if (geometry.IsMesh()) {
        counts.meshVertices += geometry.vertexCount();
        counts.meshEdges += geometry.edgeCount();
        counts.faces += geometry.faceCount();
        counts.triangles += geometry.triangleCount;
        counts.quads += geometry.quadCount;
    }
}

bool HasQuadLinks(const Geometry& mesh) {
    return std::ranges::any_of(mesh.faces, [](const tag_CONNECT& face) {
        return face.quadHead != QuadHead::Unclassified && face.partner != 0;
    });
}

}  // namespace

void LayerCounts::CountLayerData() {
    model().layerTotals = {};
    for (tag_LAYER_DATA& layer : model().layers) {
        layer.counts = {};
        for (const tag_DXF_DATA& record : layer.records()) {
            Add(layer.counts, record);
            Add(model().layerTotals, record);
        }
    }
}

// The model's totals stay as they are; `CountLayerData` sets those.
void LayerCounts::CountOneLayerData(tag_LAYER_DATA& layer) {
    layer.counts = {};
    for (const tag_DXF_DATA& record : layer.records()) Add(layer.counts, record);
    Extents::UpdateLayerBox(layer);
}

void LayerCounts::RecountQuads() {
    if (state().Failed()) return;
    RecordList& records = model().dxfDataList;
    // One linked face in any record is enough to have all records classified.
    if (std::ranges::none_of(records, HasQuadLinks)) {
        for (tag_DXF_DATA& record : records) record.triangleCount = record.quadCount = 0;
        return;
    }
    for (tag_DXF_DATA& record : records) ClassifyFaces(record);
    // The flag and the totals both read the counts that `ClassifyFaces` leaves in the records, and
    // the view option follows the flag, so the order matters.
    UpdateHasQuadsFlag();
    CountLayerData();
    state().options.view.showQuads = model().hasQuads;
}

void LayerCounts::UpdateHasQuadsFlag() {
    const auto hasQuads = [](const Geometry& mesh) { return mesh.quadCount != 0; };
    // A model with a landscape does not get the flag, whatever quads its records hold.
    model().hasQuads = !model().hasLandscape && std::ranges::any_of(model().dxfDataList, hasQuads);
}

void LayerCounts::DeleteEmptyLayers(bool deleteTreeNodes) {
    CountLayerData();
    // The layer counts cover only the main list. Without this set, a layer used just by a block or
    // by the outline list would look empty and be deleted.
    std::unordered_set<const tag_LAYER_DATA*> usedElsewhere;
    const auto noteLayers = [&](const RecordList& records) {
        for (const tag_DXF_DATA& record : records) {
            if (!record.vertices.empty()) usedElsewhere.insert(record.layer());
        }
    };
    for (const tag_DXF_BLOCK& block : model().dxfBlocks) noteLayers(block.records);
    noteLayers(model().outlineDataList);

    for (tag_LAYER_DATA& layer : model().layers) {
        const GeometryCounts& counts = layer.counts;
        const bool hasVertices = counts.meshVertices != 0 || counts.lineVertices != 0 || counts.cloudPoints != 0;
        if (!hasVertices && !usedElsewhere.contains(&layer)) state().DeleteLayer(layer, deleteTreeNodes);
    }
    model().layerTree.RemoveLayerGroups();
}

}  // namespace tsrn
