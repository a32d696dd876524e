#pragma once

#include <algorithm>
#include <array>
#include <cstddef>
#include <map>
#include <vector>

#include "core/large_vector.h"

namespace tsrn {

/// Numbers sets of `N` vertices (the ends of an edge, the corners of a face) in the order in which they first appear.
///
/// The sets are chained by their lowest vertex. Neighbours in a mesh are mostly neighbours in its arrays, so this stays
/// in the cache where a hash table would not. What exceeds a short chain, as at the hub of a fan, goes to a tree.
template <std::size_t N>
class VertexSetIndex {
public:
    /// Indices below the vertex count, rising.
    using VertexSet = std::array<int, N>;

    struct Found {
        int number;
        bool isNew;
    };

    VertexSetIndex(int vertexCount, int expectedSets) : chains_(vertexCount, kEnd) { entries_.reserve(expectedSets); }

    Found Insert(const VertexSet& set) {
        Entry entry{.next = chains_[set[0]]};
        std::copy(set.begin() + 1, set.end(), entry.higher.begin());

        int length = 0;
        for (int number = entry.next; number != kEnd; number = entries_[number].next, ++length) {
            if (entries_[number].HasVerticesOf(entry)) return {number, false};
        }
        const int number = static_cast<int>(entries_.size());
        if (length < kLongestChain) {
            chains_[set[0]] = number;
        } else if (const auto [found, isNew] = overflow_.try_emplace(set, number); !isNew) {
            return {found->second, false};
        }
        entries_.push_back(entry);
        return {number, true};
    }

private:
    static constexpr int kEnd = -1;
    static constexpr int kLongestChain = 24;

    struct Entry {
        int next;
        std::array<int, N - 1> higher;

        bool HasVerticesOf(const Entry& other) const {
            for (std::size_t i = 0; i < higher.size(); ++i) {
                if (higher[i] != other.higher[i]) return false;
            }
            return true;
        }
    };

    LargeVector<int> chains_;
    LargeVector<Entry> entries_;
    std::map<VertexSet, int> overflow_;
};

}  // namespace tsrn
