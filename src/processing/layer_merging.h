#pragma once

#include "core/geometry_record.h"
#include "core/state_facet.h"

namespace tsrn {

struct MergeMode {
    bool redraw = false;
    bool useMergeTolerance = false;
    bool closeSeams = false;
    bool colorsFromSavedLayers = false;  ///< Points that need a colour take that of their record's `savedLayer`.
    bool includeHidden = false;          ///< Layers that are not output are merged too.
};

/// Whether the model shows closed outlines that are still to be extruded. Each must stay a record of its own.
bool AwaitsExtrusion(const tag_OBJECT_DATA& model);

/// Joins the many small records that readers make into one mesh, one outline and one point cloud for each layer.
/// Records with a pen of their own or an undo copy, and those of layers that are not output, stay apart.
class LayerMerging : public StateFacet<LayerMerging> {
public:
    /// Joins the records of one list. The joined records go to its end, in the order of their layers.
    void MergeLayerRecordsByKind(RecordList& records, bool colorsFromSavedLayers = false);

    /// The interface shows only a layer's first record of each kind. Where a layer, output or not, has several, this
    /// puts them one behind the other; it cleans nothing, and leaves single records as they are. With option 220 it
    /// leaves texts alone too.
    void JoinRecordsForHost();

    /// Joins the records of the main list and of every DXF block, and cleans those of the main list.
    void MergeEntitiesOnEachLayer(MergeMode mode = {});

    /// The same for every layer, output or not, and with vertices and quads merged whatever the options say.
    void MergeEntitiesOnAllLayers(MergeMode mode = {});

    /// Forgets the `savedLayer` of every record.
    void ClearSavedRecordLayers();
};

}  // namespace tsrn
