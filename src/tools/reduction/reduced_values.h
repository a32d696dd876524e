// What the corners of faces hold after the collapses that reduce a mesh.
#pragma once

#include <algorithm>
#include <array>
#include <functional>
#include <utility>
#include <vector>

#include "core/value_gap.h"
#include "processing/face_normals.h"
#include "tools/reduction/edge_collapse.h"

namespace tsrn {

/// For each rank, the one below `level` that its vertex has moved onto.
inline std::vector<int> FindStandIns(const tag_POLY_REDUCE& order, int level) {
    std::vector<int> standIns(order.collapseMap.size());
    for (int rank = 0; rank < std::ssize(standIns); ++rank) {
        standIns[rank] = rank < level ? rank : standIns[order.collapseMap[rank]];
    }
    return standIns;
}

inline constexpr int kNoCorner = 3;

/// Repeats what the collapses down to a level do to a face. Calls `move(rank, from, to)` for each corner that moves,
/// where `to` is the corner that it falls on, if any: then the face vanishes.
template <class Move>
void FollowFace(const tag_CONNECT& face, const tag_POLY_REDUCE& order, int level, Move move) {
    std::array<int, 3> ranks;
    for (int corner = 0; corner < 3; ++corner) ranks[corner] = order.permutation[face.c[corner]];
    for (int to = kNoCorner; to == kNoCorner;) {
        const auto from = std::ranges::max_element(ranks);
        const int rank = *from;
        if (rank < level) return;
        to = static_cast<int>(std::ranges::find(ranks, order.collapseMap[rank]) - ranks.begin());
        move(rank, static_cast<int>(from - ranks.begin()), to);
        *from = order.collapseMap[rank];
    }
}

/// What the corners of a reduced mesh hold, so that everything stays in place.
///
/// At a seam a vertex has several values, and a corner that moves takes the one on its own side. The faces that vanish
/// with the collapse tell it, as two of their corners lie on that edge. Where a vertex leaves its seam, there is no
/// such face on the other side, and the corners there keep their value.
template <class Value>
class ReducedValues {
public:
    using Corners = std::array<Value, 3>;

    ReducedValues(Corners tag_CONNECT::*values, const Geometry& mesh, const tag_POLY_REDUCE& order, int level)
        : values_(values),
          mesh_(mesh),
          order_(order),
          level_(level),
          standIns_(FindStandIns(order, level)),
          valueAt_(standIns_.size()),
          hasSeam_(standIns_.size()),
          firstSide_(standIns_.size()) {
        FindSeams();
        FollowVanishingFaces();
    }

    /// For a face of the whole mesh that is left, with the ranks where its corners end.
    Corners Of(const tag_CONNECT& face, const std::array<int, 3>& ranks) {
        Corners held = TouchesSeam(face) ? Follow(face) : face.*values_;
        for (int corner = 0; corner < 3; ++corner) {
            const Value* value = valueAt_[ranks[corner]];
            if (value && !hasSeam_[ranks[corner]]) held[corner] = *value;
        }
        return held;
    }

private:
    /// A face that vanishes with a collapse, and what it holds at both ends of the edge.
    struct Side {
        int rank;
        const tag_CONNECT* face;
        Value from;
        Value to;
    };

    static constexpr float kSameValue = 1e-3f;  ///< Less than can be seen in a texture or a colour.

    void FindSeams() {
        for (const tag_CONNECT& face : mesh_.faces) {
            if (!mesh_.HasCorners(face)) continue;
            for (int corner = 0; corner < 3; ++corner) {
                const int rank = order_.permutation[face.c[corner]];
                const Value& value = (face.*values_)[corner];
                const Value* before = std::exchange(valueAt_[rank], &value);
                if (before && Gap(*before, value) > kSameValue) hasSeam_[standIns_[rank]] = true;
            }
        }
    }

    bool TouchesSeam(const tag_CONNECT& face) const {
        return std::ranges::any_of(face.c,
                                   [&](int vertex) -> bool { return hasSeam_[standIns_[order_.permutation[vertex]]]; });
    }

    void FollowVanishingFaces() {
        std::vector<std::pair<int, const tag_CONNECT*>> vanishing;
        for (const tag_CONNECT& face : mesh_.faces) {
            if (!mesh_.HasCorners(face) || !TouchesSeam(face)) continue;
            FollowFace(face, order_, level_, [&](int rank, int, int to) {
                if (to != kNoCorner) vanishing.emplace_back(rank, &face);
            });
        }
        std::ranges::stable_sort(vanishing, std::greater(), &std::pair<int, const tag_CONNECT*>::first);
        for (const auto& [rank, face] : vanishing) Follow(*face);
    }

    Corners Follow(const tag_CONNECT& face) {
        Corners held = face.*values_;
        FollowFace(face, order_, level_, [&](int rank, int from, int to) {
            if (to == kNoCorner) {
                if (const Side* side = FindSide(rank, face, held[from])) held[from] = side->to;
                return;
            }
            if (sides_.empty() || sides_.back().rank != rank) firstSide_[rank] = sides_.size();
            sides_.push_back({rank, &face, held[from], held[to]});
        });
        return held;
    }

    /// Where a seam ends, its sides hold the same. Then a face is on the side of the one that it leans like.
    const Side* FindSide(int rank, const tag_CONNECT& face, const Value& value) const {
        const auto likeness = [&](const Side& side) {
            return DotProduct(FaceNormalF(mesh_, face), FaceNormalF(mesh_, *side.face));
        };
        const Side* best = nullptr;
        for (std::size_t place = firstSide_[rank]; place < sides_.size() && sides_[place].rank == rank; ++place) {
            const Side& side = sides_[place];
            if (Gap(side.from, value) > kSameValue) continue;
            if (!best || (Gap(side.to, best->to) > kSameValue && likeness(side) > likeness(*best))) best = &side;
        }
        return best;
    }

    Corners tag_CONNECT::*values_;
    const Geometry& mesh_;
    const tag_POLY_REDUCE& order_;
    int level_;
    std::vector<int> standIns_;
    std::vector<const Value*> valueAt_;   ///< By rank: that of one of the vertex's corners.
    std::vector<bool> hasSeam_;           ///< By rank: at that vertex, or at one that moved there.
    std::vector<std::size_t> firstSide_;  ///< By rank, in `sides_`.
    std::vector<Side> sides_;             ///< By falling rank.
};

}  // namespace tsrn
