#pragma once

#include <string_view>
#include <vector>

#include "core/geometry_record.h"
#include "core/layer.h"
#include "core/state_facet.h"

namespace tsrn {

enum class LayerReuse { AlwaysNew, ReuseExisting };

/// Adding, deleting and ordering the model's layers and their geometry records.
class Layers : public StateFacet<Layers> {
public:
    /// A layer under the sanitised name, or the default one where there is none. A new layer has the default material
    /// and no flag set, and no tree node yet.
    tag_LAYER_DATA& AddLayer(std::string_view name, LayerReuse reuse);
    /// Always a new one, for a name that is not simply the file's.
    tag_LAYER_DATA& AddLayer(std::string_view name, NameOrigin origin);
    /// The layer for what a file puts on none. It is not a layer that the file calls so. This is a search: keep it.
    tag_LAYER_DATA& UnknownLayer();

    /// Adds an empty record at the head of the main list.
    tag_DXF_DATA& AddGeometryRecord(tag_LAYER_DATA* layer, RecordKind kind = RecordKind::Mesh);

    /// Frees the layer and forgets every pointer to it. Its records stay, without a layer; so does its tree node, as
    /// a group, when that has children or `deleteNode` is false.
    void DeleteLayer(tag_LAYER_DATA& layer, bool deleteNode = true);
    /// Frees the layer's records in the main list.
    void DeleteLayerRecords(tag_LAYER_DATA& layer);
    /// Deletes the layers without `hasData`, and the DXF line types and styles that nothing uses.
    void RemoveUnusedLayers();

    /// Puts the layers in the order of their names, leaving unique lower-case export names.
    void SortLayerNames();
    /// `MakeLayerNamesUnique`, with the texts of the layer tree.
    void NumberNamesakeLayers();
    /// `NameLayersAfterExportNames` under a progress caption, for the readers that deliver names in pieces.
    void AssembleLayerNames();

    /// The layers with `hasData`, in list order.
    std::vector<tag_LAYER_DATA*> BuildLayersList() const;

    /// Sets each layer's `hasVertexColors` from its faces.
    void MarkVertexColorLayers();

    /// Deletes the layers without geometry and sorts the rest.
    void RefreshLayers();

    /// Brings whatever lists the layers up to date.
    void RefreshLayerList();
    /// Gives every used layer its output flag and redraws.
    void ShowAllListedLayers();

    /// Delete the layer's outlines, or its point clouds, and return how many there were.
    int EraseLayerLineRecords(tag_LAYER_DATA& layer);
    int EraseLayerCloudRecords(tag_LAYER_DATA& layer);
    /// The same for all layers. Layers left empty go too, and a model left empty is cleared.
    void EraseLineRecords();
    void EraseCloudRecords();

private:
    using ContentTest = bool (Geometry::*)() const;
    int EraseLayerRecords(tag_LAYER_DATA& layer, ContentTest unwanted);
    void EraseRecords(ContentTest unwanted);
};

}  // namespace tsrn
