// Placing copies of the model's blocks, for the formats that have them.
//
//     BlockInserter blocks(state, budget);
//     blocks.SaveInsert(block, {...});      // for each insert inside a block
//     blocks.BuildBlocks();                 // once model().dxfBlocks is complete
//     blocks.InsertBlock({...}, store);     // for each insert of the drawing
//     store.MergeDxfMeshes();
#pragma once

#include <string>
#include <unordered_map>
#include <vector>

#include "core/expansion_budget.h"
#include "core/name_index.h"
#include "core/text.h"
#include "processing/drawing/record_store.h"

namespace tsrn {

class TTsrnBase;

/// The `entityCode` of geometry that was copied from a block.
inline constexpr int kInsertedEntityCode = 9009;

/// In a block, what is on this layer goes to that of the insert.
inline constexpr std::string_view kFloatingLayer = "0";

struct BlockInsert {
    std::string blockName;            ///< Of two blocks with one name, the first counts.
    tag_LAYER_DATA* layer = nullptr;  ///< Takes what the block holds on the floating layer.
    bool layerTakesAll = false;       ///< And what it holds on any other.
    int pen = 0;                      ///< For what has `kPenOfInsert`.
    int layerPen = 0;                 ///< For what has `kPenOfInsertLayer`, on layers other than `layer`.
    Matrix4 placement = {};           ///< For points that are measured from the block's base point.
    int columns = 1;
    int rows = 1;
    Vec3 columnStep = {};
    Vec3 rowStep = {};
};

/// Spends the memory of a number of copies of some geometry. False, as for a lack of memory, when it is refused.
bool SpendOnCopies(TTsrnBase& state, ExpansionBudget& budget, std::uint64_t cost, std::uint64_t copies = 1);
std::uint64_t ExpansionCostOf(const Geometry& geometry);

/// Lives for one read, during which blocks may be appended to the model but not removed.
class BlockInserter {
public:
    BlockInserter(TTsrnBase& state, ExpansionBudget& budget) : state_(state), budget_(budget) {}

    /// Keeps an insert that stands inside a block until all blocks are known.
    void SaveInsert(const tag_DXF_BLOCK& block, BlockInsert insert);
    bool HoldsInserts(const tag_DXF_BLOCK& block) const { return pending_.contains(&block); }

    /// Carries out the saved inserts, innermost first. One that names no block, or closes a cycle, is dropped.
    void BuildBlocks();

    /// Copies a block that `BuildBlocks` has seen; any other name inserts nothing.
    void InsertBlock(const BlockInsert& insert, RecordStore& store);

private:
    void BuildBlock(tag_DXF_BLOCK& outermost);
    tag_DXF_BLOCK* Find(std::string_view name) const;

    TTsrnBase& state_;
    ExpansionBudget& budget_;
    std::size_t builtBlocks_ = 0;
    NameIndex<tag_DXF_BLOCK*> byName_{CutName};
    std::unordered_map<const tag_DXF_BLOCK*, std::vector<BlockInsert>> pending_;
};

}  // namespace tsrn
