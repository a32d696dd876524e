#include "processing/shared_walls.h"

#include <algorithm>
#include <numeric>
#include <utility>

namespace tsrn {
namespace {

/// Pairs that hang together at edges where nothing else ends.
class Panels {
public:
    explicit Panels(std::size_t pairCount) : parents_(pairCount) { std::iota(parents_.begin(), parents_.end(), 0); }

    int Of(int pair) {
        while (parents_[pair] != pair) pair = parents_[pair] = parents_[parents_[pair]];
        return pair;
    }

    void Join(int first, int second) { parents_[Of(first)] = Of(second); }

private:
    LargeVector<int> parents_;
};

class WallFinder {
public:
    WallFinder(std::span<const PolygonSides> pairs, LargeVector<int> otherFaces)
        : pairs_(pairs), others_(std::move(otherFaces)), areWalls_(pairs.size(), true) {}

    std::vector<bool> Find() {
        DropRepeatedFaces();
        DropRepeatedBodies();
        return std::move(areWalls_);
    }

private:
    template <class Visit>
    void ForEachSide(int pair, Visit visit) const {
        for (const int side : pairs_[pair]) {
            if (side != kNoSide) visit(side);
        }
    }

    template <class Visit>
    void ForEachSide(Visit visit) const {
        for (int pair = 0; pair < std::ssize(pairs_); ++pair) {
            if (areWalls_[pair]) ForEachSide(pair, [&](int side) { visit(pair, side); });
        }
    }

    /// A pair is no wall when it alone closes a gap in a surface, or ends where nothing else does. Once it counts as
    /// one face the same may show of its neighbours.
    void DropRepeatedFaces() {
        LargeVector<int> pairsAt(others_.size());
        LargeVector<int> lastPairAt(others_.size());  // All their numbers in one, until a single one is left.
        LargeVector<int> pending;
        ForEachSide([&](int pair, int side) {
            ++pairsAt[side];
            lastPairAt[side] ^= pair;
            pending.push_back(side);
        });
        while (!pending.empty()) {
            const int edge = pending.back();
            pending.pop_back();
            const bool isRim = others_[edge] == 0;
            if (pairsAt[edge] != 1 || (!isRim && others_[edge] % 2 == 0)) continue;
            const int pair = lastPairAt[edge];
            areWalls_[pair] = false;
            ForEachSide(pair, [&](int side) {
                --pairsAt[side];
                lastPairAt[side] ^= pair;
                if (!isRim) ++others_[side];
                pending.push_back(side);
            });
        }
    }

    /// What is left may be a body that is there twice. It does not end at others, though it may touch one along an
    /// edge, where it then has two pairs.
    void DropRepeatedBodies() {
        constexpr int kNone = -1;
        Panels panels(pairs_.size());
        LargeVector<int> firstPair(others_.size(), kNone);
        ForEachSide([&](int pair, int side) {
            if (others_[side] != 0) return;
            if (firstPair[side] == kNone) firstPair[side] = pair;
            panels.Join(pair, firstPair[side]);
        });

        std::vector<bool> leavesGap(pairs_.size());
        LargeVector<std::pair<int, int>> contacts;  // Of a panel with an edge of other faces.
        ForEachSide([&](int pair, int side) {
            const int panel = panels.Of(pair);
            if (others_[side] != 0) contacts.emplace_back(panel, side);
            if (others_[side] % 2 != 0) leavesGap[panel] = true;
        });
        std::vector<bool> endsAtOthers(pairs_.size());
        std::ranges::sort(contacts);
        for (auto first = contacts.begin(); first != contacts.end();) {
            const auto last = std::ranges::upper_bound(first, contacts.end(), *first);
            if ((last - first) % 2 != 0) endsAtOthers[first->first] = true;
            first = last;
        }
        for (int pair = 0; pair < std::ssize(pairs_); ++pair) {
            const int panel = panels.Of(pair);
            areWalls_[pair] = areWalls_[pair] && endsAtOthers[panel] && !leavesGap[panel];
        }
    }

    std::span<const PolygonSides> pairs_;
    LargeVector<int> others_;  ///< How many further faces each edge has.
    std::vector<bool> areWalls_;
};

}  // namespace

std::vector<bool> FindSharedWalls(std::span<const PolygonSides> pairs, LargeVector<int> otherFaces) {
    return WallFinder(pairs, std::move(otherFaces)).Find();
}

}  // namespace tsrn
