// The BLOCKS and ENTITIES sections: what becomes of each entity, and where it is filed.
#pragma once

#include <optional>
#include <unordered_set>

#include "core/named_layers.h"
#include "formats/dxf/entities/text_entities.h"
#include "formats/dxf/reading/group_reader.h"
#include "formats/dxf/regions/regions.h"
#include "io/input_file.h"
#include "processing/drawing/block_inserter.h"
#include "terrain/scans/scan_samples.h"

namespace tsrn::dxf {

/// Lives for one read. Each section's reader starts on the section's name and ends on its ENDSEC.
class EntitySections {
public:
    EntitySections(TTsrnBase& state, const InputFile& file, GroupReader& groups);

    /// Leaves every block with plain geometry: its regions filled and its inserts carried out.
    void ReadBlocksSection();
    void ReadEntitiesSection();

    NamedLayers& layers() { return layers_; }
    bool metAcisEntity() const { return metAcisEntity_; }
    /// What the POINT entities of a point-cloud read have become.
    ScanSamples& samples() { return samples_; }
    /// The meshes of the model that are copies of anonymous blocks.
    std::unordered_set<const tag_DXF_DATA*> AnonymousBlockMeshes() const;

private:
    template <class Handle>
    void ForEachEntity(Handle handle);
    void BeginBlock(const Entity& header);
    void EndBlock();
    void FinishBlocks();

    bool ShowsAnything() const;
    bool IsPassedOver(const Entity& entity);
    void TakeEntity(Entity& entity);
    void SaveEntity(Entity& entity, const PieceKey& key);
    void PlaceInsert(BlockInsert insert);
    void Convert(Entity& entity, const PieceKey& key, tag_DXF_DATA& work);
    void Store(const Entity& entity, const PieceKey& key, tag_DXF_DATA& work);
    tag_LAYER_DATA* LayerOf(const Entity& entity);
    RecordStore& store() { return block_ ? *blockStore_ : modelStore_; }

    TTsrnBase& state_;
    tag_OBJECT_DATA& model_;
    GroupReader& groups_;
    ExpansionBudget budget_;
    BlockInserter inserter_;
    TextConverter texts_;
    RecordStore modelStore_;

    std::unordered_set<std::string, NoCaseHash, NoCaseEqual> blockNames_;
    std::vector<tag_DXF_BLOCK*> newBlocks_;  ///< Those of the section being read.
    tag_DXF_BLOCK* block_ = nullptr;         ///< The one being read.
    std::optional<RecordStore> blockStore_;
    std::vector<RegionPiece> blockOutlines_;
    std::vector<RegionBlock> regions_;

    bool readsSheet_ = false;
    bool isOnSheet_ = false;  ///< The last entity was in paper space.

    NamedLayers layers_;
    tag_LAYER_DATA* unknownLayer_ = nullptr;
    std::string lastLayerName_;
    tag_LAYER_DATA* lastLayer_ = nullptr;
    ScanSamples samples_;
    bool metAcisEntity_ = false;
};

}  // namespace tsrn::dxf
