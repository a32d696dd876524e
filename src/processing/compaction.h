// Taking vertices, edges and faces out of a geometry while everything that names them stays right.
#pragma once

#include <array>
#include <span>
#include <vector>

#include "core/geometry.h"
#include "core/large_vector.h"

namespace tsrn {

/// A choice among the items of an array, and the numbers that the chosen ones get when they close up in their order.
/// Apart from making it, every step costs in proportion to the choice, so one subset can serve many small choices from
/// a large array.
class IndexSubset {
public:
    explicit IndexSubset(int arraySize) : numbers_(arraySize, kAbsent) {}

    /// The items of `array` that `keeps` picks, already numbered.
    template <class Array, class Keeps>
    static IndexSubset Where(Array& array, Keeps keeps) {
        IndexSubset subset(array.size());
        subset.members_.reserve(array.size());
        for (int index = 0; index < array.size(); ++index) {
            if (keeps(array[index])) subset.Add(index);
        }
        return subset;
    }

    /// Chooses an item; an index outside the array is ignored. Unless items are added in rising order, `Number` must
    /// follow.
    void Add(int index) {
        if (static_cast<std::size_t>(index) >= numbers_.size() || numbers_[index] != kAbsent) return;
        numbers_[index] = size();
        members_.push_back(index);
    }

    /// Says that this item will soon be chosen.
    void Prefetch(int index) const {
        if (static_cast<std::size_t>(index) < numbers_.size()) __builtin_prefetch(&numbers_[index]);
    }

    void Number();
    void Clear();

    int size() const { return static_cast<int>(members_.size()); }
    bool IsWholeArray() const { return members_.size() == numbers_.size(); }
    bool Contains(int index) const {
        return static_cast<std::size_t>(index) < numbers_.size() && numbers_[index] != kAbsent;
    }
    bool ContainsAll(const std::array<int, 3>& indices) const {
        return Contains(indices[0]) && Contains(indices[1]) && Contains(indices[2]);
    }

    /// The chosen indices, rising.
    std::span<const int> members() const { return members_; }

    /// An item's new number; 0 for one that is not chosen.
    int operator[](int index) const { return Contains(index) ? numbers_[index] : 0; }

private:
    static constexpr int kAbsent = -1;

    LargeVector<int> numbers_;
    LargeVector<int> members_;
};

/// Empties a face, so that the next clean-up drops it. The other half of its quad becomes a single triangle.
void ClearFace(Geometry& mesh, tag_CONNECT& face);

/// Renumbers a face's partner. A face that loses its partner becomes a single triangle.
void RepairQuadLink(tag_CONNECT& face, const IndexSubset& keptFaces);

/// Keeps the chosen faces with their colour bytes, and counts the quads that are left.
void CompactFaces(Geometry& mesh, const IndexSubset& kept);

/// Keeps the chosen edges, and renumbers them in the faces.
void CompactEdges(Geometry& mesh, const IndexSubset& kept);

/// Keeps the chosen vertices with their point colours, and renumbers them in the edges and faces.
void CompactVertices(Geometry& mesh, const IndexSubset& kept);

/// Drops the vertices that no edge ends in.
void RemoveUnusedVertices(Geometry& mesh);

/// The two halves of `CompactVertices`, for a caller with a numbering of its own. The kept indices must rise.
void KeepVertices(Geometry& mesh, std::span<const int> kept);

template <class NewNumber>
void RenumberVertexUses(Geometry& mesh, NewNumber newNumber) {
    for (tag_EDGE& edge : mesh.edges) {
        edge.vertex0 = newNumber(edge.vertex0);
        edge.vertex1 = newNumber(edge.vertex1);
    }
    for (tag_CONNECT& face : mesh.faces) {
        for (int& corner : face.c) corner = newNumber(corner);
    }
    for (int& corner : mesh.closedLines) {
        if (mesh.vertices.Contains(corner)) corner = newNumber(corner);
    }
}

}  // namespace tsrn
