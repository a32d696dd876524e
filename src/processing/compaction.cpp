/*
 * Takes items out of a mesh by moving the kept ones forward within their arrays and rewriting the
 * indices that name them. An `IndexSubset` serves both steps: its members say what to copy, and
 * its lookup turns old numbers into new ones. It must be made for the array's size before the cut
 * and have its numbers in rising order.
 */
#include "processing/compaction.h"

#include "processing/quad_counts.h"

namespace tsrn {
namespace {

template <class Array>
void CloseUp(Array& array, std::span<const int> kept) {
    // Rising indices keep `place` at or below `index`, so nothing is overwritten before it is
    // read. Keeping 0, 2, 3 copies 2 to 1, then 3 to 2.
    int place = 0;
    for (const int index : kept) {
        if (place != index) array[place] = array[index];
        ++place;
    }
}

template <class T, int PerPage>
void Compact(PagedArray<T, PerPage>& array, std::span<const int> kept) {
    CloseUp(array, kept);
    array.Resize(static_cast<int>(kept.size()));
}

}  // namespace

void IndexSubset::Number() {
    constexpr std::size_t kScannedPerSorted = 32;
    // Sorting is for small choices: of 3200 items, up to 99 members are sorted, while 100 or more
    // are collected by a scan, which finds them in order.
    if (members_.size() * kScannedPerSorted < numbers_.size()) {
        if (!std::ranges::is_sorted(members_)) std::ranges::sort(members_);
    } else {
        members_.clear();
        for (int index = 0; index < std::ssize(numbers_); ++index) {
            if (numbers_[index] != kAbsent) members_.push_back(index);
        }
    }
    for (int number = 0; number < size(); ++number) numbers_[members_[number]] = number;
}

void IndexSubset::Clear() {
    // Resetting only the members' entries keeps the cost in proportion to the choice.
    for (const int index : members_) numbers_[index] = kAbsent;
    members_.clear();
}

void ClearFace(Geometry& mesh, tag_CONNECT& face) {
    TakeQuadApart(mesh, face);
    face.e = face.c = {};
    face.hasUV = false;
}

void RepairQuadLink(tag_CONNECT& face, const IndexSubset& keptFaces) {
    // Partners count from 1, and 0 means none. Partner 5 is face 4; if that becomes face 2, the
    // new partner is 3.
    if (face.partner > 0 && keptFaces.Contains(face.partner - 1)) {
        face.partner = keptFaces[face.partner - 1] + 1;
    } else if (face.partner != 0) {
        MakeSingle(face);
    }
}

void CompactFaces(Geometry& mesh, const IndexSubset& kept) {
    if (kept.IsWholeArray()) return;
    for (std::vector<Rgb8>* colors : {&mesh.faceRGB, &mesh.faceReflect, &mesh.faceFilter}) {
        if (colors->empty()) continue;
        // Gives the list one entry per old face, so that every kept index is in range. It must
        // happen before the faces shrink.
        colors->resize(mesh.faceCount());
        CloseUp(*colors, kept.members());
        colors->resize(kept.size());
    }
    Compact(mesh.faces, kept.members());
    for (tag_CONNECT& face : mesh.faces) RepairQuadLink(face, kept);
    CountQuadPairs(mesh);
}

void CompactEdges(Geometry& mesh, const IndexSubset& kept) {
    if (kept.IsWholeArray()) return;
    Compact(mesh.edges, kept.members());
    for (tag_CONNECT& face : mesh.faces) {
        // A dropped edge comes out as 0, which cannot be told from the real edge 0.
        for (int& edge : face.e) edge = kept[edge];
    }
}

void CompactVertices(Geometry& mesh, const IndexSubset& kept) {
    if (kept.IsWholeArray()) return;
    // Must precede the cut, because closed lines are renumbered only where their old index still
    // lies within the vertex array.
    RenumberVertexUses(mesh, [&](int vertex) { return kept[vertex]; });
    KeepVertices(mesh, kept.members());
}

void RemoveUnusedVertices(Geometry& mesh) {
    LargeVector<char> isUsed(mesh.vertexCount());
    for (const tag_EDGE& edge : mesh.edges) {
        for (const int vertex : {edge.vertex0, edge.vertex1}) {
            if (mesh.vertices.Contains(vertex)) isUsed[vertex] = true;
        }
    }
    if (std::ranges::find(isUsed, false) == isUsed.end()) return;
    IndexSubset used(mesh.vertexCount());
    // Edges name vertices in any order, but this pass adds them rising, so `Number` is not needed.
    for (int vertex = 0; vertex < mesh.vertexCount(); ++vertex) {
        if (isUsed[vertex]) used.Add(vertex);
    }
    CompactVertices(mesh, used);
}

void KeepVertices(Geometry& mesh, std::span<const int> kept) {
    if (!mesh.cloudColors.empty()) {
        // Relies on the old vertex count, so the colours go before the vertices.
        mesh.cloudColors.Resize(mesh.vertexCount());
        Compact(mesh.cloudColors, kept);
    }
    Compact(mesh.vertices, kept);
}

}  // namespace tsrn
