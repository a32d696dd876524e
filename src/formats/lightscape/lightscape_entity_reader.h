#pragma once

#include <map>
#include <vector>

#include "formats/lightscape/lightscape_layers.h"
#include "formats/lightscape/lightscape_lines.h"
#include "processing/drawing/block_inserter.h"
#include "processing/position_table.h"

namespace tsrn {

/// Turns the "Entity:" records of one file, polygons and instances of blocks, into geometry.
class LightscapeEntityReader {
public:
    LightscapeEntityReader(TTsrnBase& state, LightscapeLines& lines, LightscapeLayers& layers, std::size_t fileSize)
        : state_(state), lines_(lines), layers_(layers), budget_(fileSize), blocks_(state, budget_) {}

    /// Reads into a block, or for null into the model. It stops at the first line that is not the record's.
    void ReadEntity(tag_DXF_BLOCK* block);

    /// Places the instances, once all blocks are known.
    void InsertBlocks();

private:
    struct LayerMesh {
        tag_DXF_DATA& record;
        PositionTable positions;
    };

    void ReadInstance(tag_DXF_BLOCK* block, tag_LAYER_DATA* layer);
    Matrix4 ReadMatrix();
    void ReadPolygon(tag_DXF_BLOCK* block, tag_LAYER_DATA* layer);
    LayerMesh& FindLayerRecord(tag_DXF_BLOCK* block, tag_LAYER_DATA& layer);

    TTsrnBase& state_;
    LightscapeLines& lines_;
    LightscapeLayers& layers_;
    ExpansionBudget budget_;
    BlockInserter blocks_;
    std::vector<BlockInsert> modelInserts_;
    std::map<std::pair<tag_DXF_BLOCK*, tag_LAYER_DATA*>, LayerMesh> meshes_;
};

}  // namespace tsrn
