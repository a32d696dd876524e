/*
 * Expands inserts into real geometry: for each cell of an insert's array, the block's records are
 * copied into store records chosen by layer, block, pen and kind. Inserts inside blocks wait in
 * `pending_`, where an entry also marks its block as unfinished. `BuildBlocks` works these off
 * depth first, because `InsertBlock` refuses a block that is still pending. The cost of the copies
 * is charged to the budget before they are made.
 */
#include "processing/drawing/block_inserter.h"

#include <unordered_set>

#include "core/matrix.h"
#include "core/state.h"
#include "processing/geometry_append.h"
#include "processing/primitives/record_placement.h"

namespace tsrn {
namespace {

void CopyRecord(const tag_DXF_BLOCK& block, const tag_DXF_DATA& source, const BlockInsert& insert, const Vec3& offset,
                RecordStore& store) {
    tag_LAYER_DATA* layer = source.layer();
    if (insert.layerTakesAll || (layer && layer->name() == kFloatingLayer)) layer = insert.layer;
    if (layer) layer->hasData = layer->output = true;

    // A pen can take two steps: -1 becomes the insert's pen, and if that is -2 in turn, the layer
    // decides. On the insert's own layer the result is 0, elsewhere `layerPen`.
    int pen = source.pen == kPenOfInsert ? insert.pen : source.pen;
    if (pen == kPenOfInsertLayer) pen = layer == insert.layer ? 0 : insert.layerPen;
    tag_DXF_DATA& target = store.OpenPiece({layer, &block, pen, PieceKindOf(source)}, kInsertedEntityCode);
    // Taken before the append, so that the transforms move the new copy and not the earlier
    // pieces.
    const PieceStart start{target.vertexCount(), target.faceCount()};
    AppendGeometry(target, source);
    // Folded into one matrix, a distant base point would cost the copy its last digits.
    for (const Matrix4& step : {Mat4Translate(-block.basePoint), insert.placement, Mat4Translate(offset)}) {
        TransformGeometry(target, step, start);
    }
}

}  // namespace

bool SpendOnCopies(TTsrnBase& state, ExpansionBudget& budget, std::uint64_t cost, std::uint64_t copies) {
    constexpr std::uint64_t kBeyondAnyMemory = std::uint64_t{1} << 48;
    // Dividing keeps the product from wrapping: a cost of 2^40 for 2^10 copies exceeds 2^48 /
    // 2^10, so the total is capped at 2^48.
    const std::uint64_t total = copies != 0 && cost > kBeyondAnyMemory / copies ? kBeyondAnyMemory : cost * copies;
    if (budget.Spend(total)) return true;
    state.ReportAllocationFailure("Geometry", total * sizeof(tag_CONNECT));
    return false;
}

std::uint64_t ExpansionCostOf(const Geometry& geometry) {
    const std::uint64_t bytes = geometry.vertexCount() * sizeof(tag_FVECTOR) + geometry.edgeCount() * sizeof(tag_EDGE);
    return geometry.faceCount() + bytes / sizeof(tag_CONNECT) + 1;
}

void BlockInserter::SaveInsert(const tag_DXF_BLOCK& block, BlockInsert insert) {
    pending_[&block].push_back(std::move(insert));
}

void BlockInserter::BuildBlocks() {
    std::list<tag_DXF_BLOCK>& all = state_.model().dxfBlocks;
    const auto added = static_cast<std::ptrdiff_t>(all.size() - std::exchange(builtBlocks_, all.size()));
    const auto firstAdded = std::prev(all.end(), added);
    // All new names go in before a block is built, since an insert may name a block that comes
    // later in the list.
    for (auto block = firstAdded; block != all.end(); ++block) byName_.Add(block->name, &*block);
    for (auto block = firstAdded; block != all.end() && !state_.Failed(); ++block) {
        if (HoldsInserts(*block) && Find(block->name) == &*block) BuildBlock(*block);
        state_.CheckForUserAbort();
    }
}

/// Blocks can nest deeper than calls may, so the walk keeps a stack of its own.
void BlockInserter::BuildBlock(tag_DXF_BLOCK& outermost) {
    struct Visit {
        tag_DXF_BLOCK* block;
        std::size_t nextInsert = 0;
    };
    std::vector<Visit> path{{&outermost}};
    std::unordered_set<const tag_DXF_BLOCK*> entered{&outermost};
    while (!path.empty() && !state_.Failed()) {
        Visit& visit = path.back();
        const std::vector<BlockInsert>& inserts = pending_[visit.block];
        if (visit.nextInsert < inserts.size()) {
            tag_DXF_BLOCK* inner = Find(inserts[visit.nextInsert++].blockName);
            // `entered` stops cycles: if A inserts B and B inserts A, B is built without A, which
            // is still pending, and A then gets B. The push may move `visit`, hence the
            // `continue`.
            if (inner && HoldsInserts(*inner) && entered.insert(inner).second) path.push_back({inner});
            continue;
        }
        RecordStore store(visit.block->records, RecordStore::Order::OldestFirst);
        for (const BlockInsert& insert : inserts) InsertBlock(insert, store);
        store.MergeDxfMeshes();
        // Not earlier, as `inserts` lives in this entry, and a block that inserts itself must
        // count as unfinished while its own records grow.
        pending_.erase(visit.block);
        path.pop_back();
    }
}

void BlockInserter::InsertBlock(const BlockInsert& insert, RecordStore& store) {
    state_.ShowStatusText("Inserting Block", StatusMode::OncePerSecond);
    const tag_DXF_BLOCK* block = Find(insert.blockName);
    if (!block || block->records.empty() || HoldsInserts(*block) || state_.Failed()) return;
    if (insert.rows < 1 || insert.columns < 1) return;

    std::uint64_t cost = 0;
    for (const tag_DXF_DATA& source : block->records) cost += ExpansionCostOf(source);
    if (!SpendOnCopies(state_, budget_, cost, std::uint64_t{1} * insert.rows * insert.columns)) return;
    const int recordsBefore = store.recordCount();
    for (int row = 0; row < insert.rows; ++row) {
        for (int column = 0; column < insert.columns; ++column) {
            const Vec3 offset = insert.columnStep * column + insert.rowStep * row;
            for (const tag_DXF_DATA& source : block->records) CopyRecord(*block, source, insert, offset, store);
        }
    }
    // Copies with equal keys share a record, so a 10 by 10 array of a block with 3 records opens
    // at most 3, and those are what is charged here.
    SpendOnCopies(state_, budget_, ExpansionBudget::kLayerCost, store.recordCount() - recordsBefore);
}

tag_DXF_BLOCK* BlockInserter::Find(std::string_view name) const {
    return byName_.FindOrNull(name);
}

}  // namespace tsrn
