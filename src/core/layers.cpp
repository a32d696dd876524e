/*
 * Changes the model's layers and their records, and keeps what else refers to them in step. New
 * names are cut to a length limit and sanitised before a layer is made. Deleting a layer first
 * clears the references to it held elsewhere. Erasing by content goes layer by layer through
 * EraseLayerRecords; the variants for the whole model then update layer list, extents and counts
 * once at the end.
 */
#include "core/layers.h"

#include <algorithm>

#include "core/changed_layers.h"
#include "core/export_names.h"
#include "core/layer_names.h"
#include "core/state.h"
#include "core/text.h"

namespace tsrn {

tag_LAYER_DATA& Layers::AddLayer(std::string_view name, LayerReuse reuse) {
    // Layers are stored under the cut and sanitised name, so the search must use that too.
    // OriginOf still gets the name as it came in.
    const std::string sanitized = SanitizeName(name.substr(0, kMaxLayerNameLength));
    tag_LAYER_DATA* const existing = reuse == LayerReuse::ReuseExisting ? model().layers.Find(sanitized) : nullptr;
    return existing ? *existing : AddLayer(sanitized, OriginOf(name));
}

tag_LAYER_DATA& Layers::AddLayer(std::string_view name, NameOrigin origin) {
    // The default name is cut and sanitised like any other.
    if (name.empty()) name = state().options.defaultLayerName;
    tag_LAYER_DATA& layer = model().layers.Add(SanitizeName(name.substr(0, kMaxLayerNameLength)));
    layer.nameOrigin = origin;
    return layer;
}

tag_LAYER_DATA& Layers::UnknownLayer() {
    constexpr std::string_view kName = "UNKNOWN";
    for (tag_LAYER_DATA& layer : model().layers) {
        if (layer.nameOrigin == NameOrigin::MadeUp && layer.name() == kName) return layer;
    }
    return AddLayer(kName, NameOrigin::MadeUp);
}

tag_DXF_DATA& Layers::AddGeometryRecord(tag_LAYER_DATA* layer, RecordKind kind) {
    tag_DXF_DATA& record = model().dxfDataList.PushFront();
    record.SetLayer(layer);
    record.kind = kind;
    return record;
}

// Each step before Erase still needs the layer or its address, so Erase comes last.
void Layers::DeleteLayer(tag_LAYER_DATA& layer, bool deleteNode) {
    state().FreeLayerDisplayLists(layer);
    model().layerTree.RemoveLayerNode(layer, deleteNode);
    model().tools.Forget(layer);
    if (layer.textureData) model().textureLinksStale = true;
    for (tag_DXF_BLOCK& block : model().dxfBlocks) {
        if (block.layer == &layer) block.layer = nullptr;
    }
    model().layers.Erase(layer);
}

void Layers::DeleteLayerRecords(tag_LAYER_DATA& layer) {
    for (tag_DXF_DATA& record : layer.records()) model().dxfDataList.Erase(record);
}

// Relies on `hasData` and the `used` flags being set beforehand. Layers let go of an unused line
// type before the list frees it, or their pointers would dangle.
void Layers::RemoveUnusedLayers() {
    for (tag_LAYER_DATA& layer : model().layers) {
        if (!layer.hasData) {
            DeleteLayer(layer);
        } else if (layer.lineType && !layer.lineType->used) {
            layer.lineType = nullptr;
        }
    }
    model().dxfLtypes.remove_if([](const tag_DXF_LTYPE& lineType) { return !lineType.used; });
    model().dxfStyles.remove_if([](const tag_DXF_STYLE& style) { return !style.used; });
}

void Layers::SortLayerNames() {
    state().ShowStatusText("Sorting Layer Names");
    LayerList& layers = model().layers;
    if (layers.size() > 1) {
        // The comparison reads the export names, so they must be made before the sort.
        MakeUniqueExportNames(layers, {.letterCase = NameCase::SortKey});
        layers.Sort([](const auto& a, const auto& b) { return SafeStrICompare(a.exportName, b.exportName) < 0; });
    }
    state().ClearStatusText();
}

void Layers::NumberNamesakeLayers() {
    LayerList& layers = model().layers;
    // Find returns one layer for a name, so of two called "Wall" one is not reached by its own.
    // Without such a pair, names and tree texts stay untouched.
    const auto isReachable = [&](const tag_LAYER_DATA& layer) { return layers.Find(layer.name()) == &layer; };
    if (std::ranges::all_of(layers, isReachable)) return;
    MakeLayerNamesUnique(layers);
    for (const tag_LAYER_DATA& layer : layers) model().layerTree.RenameLayerNode(layer);
}

void Layers::AssembleLayerNames() {
    if (model().layers.empty()) return;
    state().ShowStatusText("Assembling Layer Names");
    NameLayersAfterExportNames(model().layers);
    state().ClearStatusText();
}

std::vector<tag_LAYER_DATA*> Layers::BuildLayersList() const {
    std::vector<tag_LAYER_DATA*> used;
    for (tag_LAYER_DATA& layer : model().layers) {
        if (layer.hasData) used.push_back(&layer);
    }
    return used;
}

// One coloured face in any record is enough, and a layer without one loses an earlier flag.
void Layers::MarkVertexColorLayers() {
    const auto hasColors = [](const tag_DXF_DATA& record) {
        return std::ranges::any_of(record.faces, &tag_CONNECT::hasColors);
    };
    for (tag_LAYER_DATA& layer : model().layers)
        layer.hasVertexColors = std::ranges::any_of(layer.records(), hasColors);
}

// Empty layers go first, so that they take no part in the unique names; the lists are refreshed
// last, in the final order.
void Layers::RefreshLayers() {
    state().DeleteEmptyLayers();
    SortLayerNames();
    RefreshLayerList();
}

void Layers::RefreshLayerList() {
    state().RefreshLightsDialogLayers();
}

void Layers::ShowAllListedLayers() {
    const std::vector<tag_LAYER_DATA*> used = BuildLayersList();
    if (used.empty()) return;
    for (tag_LAYER_DATA* layer : used) layer->output = true;
    state().RedrawView();
}

// An emptied layer stays, and this method does not recalculate extents or counts as
// EraseLineRecords does.
int Layers::EraseLayerLineRecords(tag_LAYER_DATA& layer) {
    return EraseLayerRecords(layer, &Geometry::IsOutline);
}

int Layers::EraseLayerCloudRecords(tag_LAYER_DATA& layer) {
    return EraseLayerRecords(layer, &Geometry::IsCloud);
}

void Layers::EraseLineRecords() {
    EraseRecords(&Geometry::IsOutline);
}

void Layers::EraseCloudRecords() {
    EraseRecords(&Geometry::IsCloud);
}

// `unwanted` is a member function of Geometry, called on each record. A layer that loses nothing
// is not marked as changed.
int Layers::EraseLayerRecords(tag_LAYER_DATA& layer, ContentTest unwanted) {
    int erased = 0;
    for (tag_DXF_DATA& record : layer.records()) {
        if (!(record.*unwanted)()) continue;
        model().dxfDataList.Erase(record);
        ++erased;
    }
    if (erased > 0) MarkLayerChanged(model(), layer);
    return erased;
}

void Layers::EraseRecords(ContentTest unwanted) {
    // Lives to the end of the method, so the hourglass covers the redraw too.
    const ScopedHourglass hourglass(state());
    int erased = 0;
    for (tag_LAYER_DATA& layer : model().layers) erased += EraseLayerRecords(layer, unwanted);
    if (erased > 0) {
        // A sole layer is not deleted here even when emptied; the test of dxfDataList below
        // catches that case.
        if (model().layers.size() > 1) {
            state().DeleteEmptyLayers();
            RefreshLayerList();
        }
        state().CalculateExtents();
        state().CalculateCenter();
        state().CountLayerData();
        if (model().layers.empty() || model().dxfDataList.empty()) state().ResetCurrentObject();
    }
    state().RedrawView();
}

}  // namespace tsrn
