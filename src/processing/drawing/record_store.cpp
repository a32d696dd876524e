/*
 * Gathers pieces with equal keys in a shared record and later reorders them. `OpenPiece` notes
 * where a later piece will begin, so the caller must append it before the next call for that key.
 * `MergeDxfMeshes` uses these starts to reverse the order of the later pieces, and then forgets
 * them. Records made by `StoreApart` belong to no pile and take no part in this.
 */
#include "processing/drawing/record_store.h"

#include "processing/geometry_append.h"

namespace tsrn {
namespace {

RecordKind RecordKindOf(PieceKind kind) {
    return kind == PieceKind::Points  ? RecordKind::Cloud
           : kind == PieceKind::Lines ? RecordKind::Outline
                                      : RecordKind::Mesh;
}

template <class Array>
void ReverseItems(Array& items, int first, int end) {
    while (first < --end) std::swap(items[first++], items[end]);
}

}  // namespace

PieceKind PieceKindOf(const Geometry& piece) {
    if (piece.edges.empty()) return PieceKind::Points;
    if (piece.faces.empty()) return PieceKind::Lines;
    // A single quad is enough to file a mesh of triangles under quads.
    return piece.quadCount == 0 ? PieceKind::Triangles : PieceKind::Quads;
}

tag_DXF_DATA& RecordStore::OpenPiece(const PieceKey& key, int entityCode) {
    Pile& pile = piles_[key];
    if (!pile.record) return *(pile.record = &AddRecord(key, entityCode));
    // Listed once, at the first later piece. The pointer stays good because a map does not move
    // its values.
    if (pile.laterPieces.empty()) unmerged_.push_back(&pile);
    pile.laterPieces.push_back(PieceStart::Behind(*pile.record));
    return *pile.record;
}

void RecordStore::StoreEntityRecord(tag_DXF_DATA& work, PieceKey key) {
    if (work.vertices.empty()) return;
    if (work.text) {
        StoreApart(work, key);
        return;
    }
    key.kind = PieceKindOf(work);
    tag_DXF_DATA& record = OpenPiece(key, work.entityCode);
    // A new record can take over the arrays whole, which spares a copy.
    if (record.vertices.empty()) {
        record.geometry() = std::move(work.geometry());
    } else {
        AppendGeometry(record, work);
    }
}

tag_DXF_DATA& RecordStore::StoreApart(tag_DXF_DATA& work, PieceKey key) {
    key.kind = PieceKindOf(work);
    tag_DXF_DATA& record = AddRecord(key, work.entityCode);
    record.geometry() = std::move(work.geometry());
    record.text = std::move(work.text);
    record.extrusion = work.extrusion;
    return record;
}

void RecordStore::MergeDxfMeshes() {
    for (Pile* pile : std::exchange(unmerged_, {})) {
        // A lone later piece already stands where it belongs.
        if (pile->laterPieces.size() > 1) ReverseLaterPieces(*pile);
        pile->laterPieces = LargeVector<PieceStart>();
    }
}

tag_DXF_DATA& RecordStore::AddRecord(const PieceKey& key, int entityCode) {
    tag_DXF_DATA& record = order_ == Order::NewestFirst ? records_.PushFront() : records_.PushBack();
    record.SetLayer(key.layer);
    record.kind = RecordKindOf(key.kind);
    record.pen = key.pen;
    record.entityCode = entityCode;
    return record;
}

/// In place: turning each piece round, and then all of them together, leaves each the right way round.
void RecordStore::ReverseLaterPieces(Pile& pile) {
    Geometry& mesh = *pile.record;
    const PieceStart first = pile.laterPieces.front();
    const PieceStart last = PieceStart::Behind(mesh);
    const auto reverse = [&](const PieceStart& start, const PieceStart& end) {
        ReverseItems(mesh.vertices, start.vertex, end.vertex);
        ReverseItems(mesh.edges, start.edge, end.edge);
        ReverseItems(mesh.faces, start.face, end.face);
    };
    for (std::size_t piece = 0; piece < pile.laterPieces.size(); ++piece) {
        const PieceStart& start = pile.laterPieces[piece];
        const PieceStart& end = piece + 1 < pile.laterPieces.size() ? pile.laterPieces[piece + 1] : last;
        const auto shiftOf = [&](int PieceStart::* item) {
            // A piece ends up as far behind `first` as its end was before `last`. With later
            // pieces at vertices 10 to 13 and 14 to 19, the shifts are 10 - 10 + (20 - 14) = 6 and
            // 10 - 14 + (20 - 20) = -4.
            return first.*item - start.*item + (last.*item - end.*item);
        };
        const PieceStart shift{shiftOf(&PieceStart::vertex), shiftOf(&PieceStart::edge), shiftOf(&PieceStart::face)};
        // Numbers are corrected while the piece still lies in its old range, and they must refer
        // to items of the same piece, since each piece has its own shift.
        for (int index = start.edge; index < end.edge; ++index) {
            mesh.edges[index].vertex0 += shift.vertex;
            mesh.edges[index].vertex1 += shift.vertex;
        }
        for (int index = start.face; index < end.face; ++index) {
            tag_CONNECT& face = mesh.faces[index];
            for (int& corner : face.c) corner += shift.vertex;
            for (int& edge : face.e) edge += shift.edge;
            // 0 means no partner, and a shift would turn it into a link.
            if (face.partner != 0) face.partner += shift.face;
        }
        // These entries stay where they are; only the vertex numbers in them change, and the marks
        // between lines are left alone.
        for (int index = start.lineCorner; index < end.lineCorner; ++index) {
            int& corner = mesh.closedLines[index];
            if (corner != Geometry::kEndOfLine) corner += shift.vertex;
        }
        reverse(start, end);
    }
    reverse(first, last);
}

}  // namespace tsrn
