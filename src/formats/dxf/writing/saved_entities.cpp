/*
 * Writes back the entities that were kept from a drawing, for the BLOCKS and the ENTITIES section.
 * Both entry points collect the records that hold a saved entity and hand them to a
 * SavedEntityWriter, which filters them by layer, kind and release. An INSERT is handled together
 * with the attributes behind it, so the records must reach the writer in the order of the file.
 */
#include "formats/dxf/writing/saved_entities.h"

#include "core/state.h"
#include "core/text.h"
#include "formats/dxf/writing/entity_groups.h"

namespace tsrn::dxf {
namespace {

using SavedRecords = std::vector<const tag_DXF_DATA*>;

// Null for a record that has no entity data, or data of another type.
const Entity* SavedEntityOf(const tag_DXF_DATA& record) {
    const auto* saved = dynamic_cast<const SavedEntity*>(record.entityData.get());
    return saved ? &saved->entity : nullptr;
}

// The result points into `records`, so that list must outlive it and keep its elements.
SavedRecords SavedRecordsOf(const RecordList& records) {
    SavedRecords saved;
    for (const tag_DXF_DATA& record : records) {
        if (SavedEntityOf(record)) saved.push_back(&record);
    }
    return saved;
}

class SavedEntityWriter {
public:
    SavedEntityWriter(TTsrnBase& state, GroupWriter& groups)
        : state_(state), options_(state.options.dxf), groups_(groups) {
        // Names are matched without regard to case, and of several blocks with the same name the
        // first is kept.
        for (const tag_DXF_BLOCK& block : state.model().dxfBlocks) blocks_.emplace(block.name, &block);
    }

    /// `records` are in the file's order, in which an INSERT's attributes follow it.
    void Write(const SavedRecords& records, const tag_DXF_BLOCK* owner) {
        const auto isAttribute = [](const tag_DXF_DATA* record) {
            return SavedEntityOf(*record)->code == EntityCode::Attribute;
        };
        for (auto next = records.begin(); next != records.end() && !state_.Failed();) {
            const tag_DXF_DATA& record = **next++;
            if (SavedEntityOf(record)->code == EntityCode::Insert) {
                // Moves `next` past the attributes and keeps its former value as their start. For
                // INSERT, ATTRIB, ATTRIB, LINE the span is the two attributes, and the loop goes
                // on at LINE. This happens for a hidden INSERT too, or its attributes would then
                // be written as loose entities.
                const auto attributes = std::exchange(next, std::find_if_not(next, records.end(), isAttribute));
                if (IsShown(record)) WriteInsert(record, {attributes, next}, owner);
            } else if (IsShown(record) && IsWanted(*SavedEntityOf(record))) {
                WriteEntityGroups(state_, groups_, *SavedEntityOf(record), record.layer()->name());
            }
        }
    }

private:
    static bool IsShown(const tag_DXF_DATA& record) { return record.layer() && record.layer()->output; }

    // The options can switch off five kinds. A polyline needs at least two nodes, and a polyface
    // mesh is written only for R11.
    bool IsWanted(const Entity& entity) const {
        using enum EntityCode;
        switch (entity.code) {
            case Shape: return options_.entityKinds & DxfOptions::kShape;
            case Text: return options_.entityKinds & DxfOptions::kText;
            case AttributeDefinition: return options_.entityKinds & DxfOptions::kAttdef;
            case Attribute: return options_.entityKinds & DxfOptions::kAttrib;
            case Dimension: return options_.entityKinds & DxfOptions::kDimension;
            case Polyline:
                return entity.nodes.size() > 1 &&
                       (!entity.IsPolyface() || options_.release == DxfOptions::Release::R11);
            default: return true;
        }
    }

    void WriteInsert(const tag_DXF_DATA& record, std::span<const tag_DXF_DATA* const> attributes,
                     const tag_DXF_BLOCK* owner) {
        // A copy, because the flag may be cleared below while the model's entity stays as it was
        // read.
        Entity insert = *SavedEntityOf(record);
        const auto block = blocks_.find(insert.name);
        // An INSERT is dropped if its block is unknown, if it would place a block inside itself,
        // or if the file has no BLOCKS section to define the block.
        if (block == blocks_.end() || block->second == owner || options_.sections == DxfOptions::Sections::EntitiesOnly)
            return;
        // The flag promises attributes and a closing SEQEND. Left set without them, it would make
        // a reader take the next entities for attributes.
        if (attributes.empty() || !(options_.entityKinds & DxfOptions::kAttrib)) insert.entitiesFollow = 0;
        WriteEntityGroups(state_, groups_, insert, record.layer()->name());
        if (insert.entitiesFollow == 0) return;
        // An attribute without a layer goes on that of its INSERT.
        for (const tag_DXF_DATA* attribute : attributes)
            WriteEntityGroups(state_, groups_, *SavedEntityOf(*attribute),
                              (attribute->layer() ? attribute : &record)->layer()->name());
        groups_.Start("SEQEND", record.layer()->exportName);
    }

    TTsrnBase& state_;
    const DxfOptions& options_;
    GroupWriter& groups_;
    std::unordered_map<std::string, const tag_DXF_BLOCK*, NoCaseHash, NoCaseEqual> blocks_;
};

}  // namespace

void WriteSavedBlocks(TTsrnBase& state, GroupWriter& groups) {
    // One writer serves all blocks, so the name index is built once.
    SavedEntityWriter writer(state, groups);
    for (const tag_DXF_BLOCK& block : state.model().dxfBlocks) {
        if (!block.layer || !block.layer->output) continue;
        groups.Start("BLOCK", block.layer->exportName);
        groups.WriteGroupString(group::kName, block.name);
        groups.WriteGroupInt(group::kFlags, block.flags);
        groups.Point(block.basePoint);
        // The block is passed as the owner, by which WriteInsert recognises a reference to itself.
        writer.Write(SavedRecordsOf(block.records), &block);
        groups.Start("ENDBLK", block.layer->exportName);
    }
}

void WriteSavedEntities(TTsrnBase& state, GroupWriter& groups) {
    SavedRecords records = SavedRecordsOf(state.model().dxfDataList);
    // The model's list is turned round to get the file's order, in which attributes follow their
    // INSERT. The records of a block are used in the order they have.
    std::ranges::reverse(records);
    SavedEntityWriter(state, groups).Write(records, nullptr);
}

}  // namespace tsrn::dxf
