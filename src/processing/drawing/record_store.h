// Gathering a drawing's many small entities into a few large records.
#pragma once

#include <map>
#include <vector>

#include "core/dxf_tables.h"
#include "core/large_vector.h"

namespace tsrn {

// In a block, the pens of what is drawn in the colour of the insert, and in that of the insert's layer.
inline constexpr int kPenOfInsert = -1;
inline constexpr int kPenOfInsertLayer = -2;

enum class PieceKind { Points, Lines, Triangles, Quads };

/// What entities must have in common to share a record.
struct PieceKey {
    tag_LAYER_DATA* layer = nullptr;
    const tag_DXF_BLOCK* owner = nullptr;  ///< The block that the geometry was copied from.
    int pen = 0;
    PieceKind kind = PieceKind::Points;

    friend auto operator<=>(const PieceKey&, const PieceKey&) = default;
};

PieceKind PieceKindOf(const Geometry& piece);

/// Files pieces of geometry in one list of records. No record that it has made may be erased before `MergeDxfMeshes`.
class RecordStore {
public:
    /// The model's list runs from the newest record to the oldest, a block's the other way.
    enum class Order { NewestFirst, OldestFirst };

    RecordStore(RecordList& records, Order order) : records_(records), order_(order) {}

    /// The record to whose end the caller appends one piece of the key's kind. A new record gets `entityCode`.
    tag_DXF_DATA& OpenPiece(const PieceKey& key, int entityCode);

    /// Takes the contents of a work record. One with a text stays by itself, and one without vertices is dropped.
    /// The key's kind is taken from the contents.
    void StoreEntityRecord(tag_DXF_DATA& work, PieceKey key);
    /// Gives the contents of a work record a record of their own.
    tag_DXF_DATA& StoreApart(tag_DXF_DATA& work, PieceKey key);

    /// Puts the pieces of each record in their final order: the first, then the others from the newest to the oldest.
    void MergeDxfMeshes();

    int recordCount() const { return records_.size(); }

    /// Visits each shared record with its key.
    template <class Visit>
    void ForEachRecord(Visit visit) const {
        for (const auto& [key, pile] : piles_) visit(key, *pile.record);
    }

private:
    struct PieceStart {
        int vertex, edge, face, lineCorner;

        static PieceStart Behind(const Geometry& mesh) {
            return {mesh.vertexCount(), mesh.edgeCount(), mesh.faceCount(), static_cast<int>(mesh.closedLines.size())};
        }
    };

    struct Pile {
        tag_DXF_DATA* record = nullptr;
        LargeVector<PieceStart> laterPieces;
    };

    tag_DXF_DATA& AddRecord(const PieceKey& key, int entityCode);
    static void ReverseLaterPieces(Pile& pile);

    RecordList& records_;
    Order order_;
    std::map<PieceKey, Pile> piles_;
    std::vector<Pile*> unmerged_;  ///< Those with later pieces.
};

}  // namespace tsrn
