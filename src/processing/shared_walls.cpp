#include "processing/shared_walls.h"

#include <algorithm>
#include <numeric>
#include <utility>

namespace tsrn {
namespace {

/// Pairs that hang together at edges where nothing else ends.
class Patches {
public:
    explicit Patches(std::size_t pairCount) : parents_(pairCount) { std::iota(parents_.begin(), parents_.end(), 0); }

    int Of(int pair) {
        while (parents_[pair] != pair) pair = parents_[pair] = parents_[parents_[pair]];
        return pair;
    }

    void Join(int first, int second) { parents_[Of(first)] = Of(second); }

private:
    std::vector<int> parents_;
};

}  // namespace

std::vector<bool> FindSharedWalls(std::span<const PolygonSides> pairs, std::span<const int> otherFaces) {
    constexpr int kNone = -1;
    const int count = static_cast<int>(pairs.size());
    const auto forEachSide = [&](auto visit) {
        for (int pair = 0; pair < count; ++pair) {
            for (const int side : pairs[pair]) {
                if (side != kNoSide) visit(pair, side);
            }
        }
    };

    Patches patches(pairs.size());
    std::vector<int> firstPair(otherFaces.size(), kNone);
    std::vector<bool> joins(otherFaces.size());
    forEachSide([&](int pair, int side) {
        if (otherFaces[side] != 0) return;
        if (firstPair[side] == kNone) {
            firstPair[side] = pair;
        } else {
            joins[side] = true;
            patches.Join(pair, firstPair[side]);
        }
    });

    std::vector<bool> endsOpen(pairs.size());
    std::vector<std::pair<int, int>> contacts;  // Of a patch with an edge of other faces.
    forEachSide([&](int pair, int side) {
        const int patch = patches.Of(pair);
        if (otherFaces[side] != 0) contacts.emplace_back(patch, side);
        if (otherFaces[side] % 2 != 0 || (otherFaces[side] == 0 && !joins[side])) endsOpen[patch] = true;
    });

    // A body that is there twice and touches another along an edge has two pairs at that edge, and does not end there.
    std::vector<bool> endsAtOthers(pairs.size());
    std::ranges::sort(contacts);
    for (auto first = contacts.begin(); first != contacts.end();) {
        const auto last = std::ranges::upper_bound(first, contacts.end(), *first);
        if ((last - first) % 2 != 0) endsAtOthers[first->first] = true;
        first = last;
    }

    std::vector<bool> areWalls(pairs.size());
    for (int pair = 0; pair < count; ++pair) {
        const int patch = patches.Of(pair);
        areWalls[pair] = endsAtOthers[patch] && !endsOpen[patch];
    }
    return areWalls;
}

}  // namespace tsrn
