/*
 * Joins records of single segments into longer lines wherever their ends meet. Each segment in
 * turn is the seed of a chain, which grows at both ends until it closes or nothing more fits. The
 * seed's record then takes the whole chain, while the records of the segments joined to it stay in
 * place with empty geometry. LooseSegments keeps copies of the ends, so they can still be read
 * after a record has been emptied.
 */
#include "tools/outlines/segment_joining.h"

#include <deque>
#include <map>
#include <set>

#include "core/box.h"
#include "core/vector_maths.h"
#include "tools/outlines/outline_chain.h"

namespace tsrn {
namespace {

constexpr double kEndTolerance = 1e-9;

// The tolerance holds for each axis by itself. Matching does not carry over: a may match b and b
// match c while a and c are too far apart.
bool EndsMatch(const Vec3& a, const Vec3& b) {
    const Vec3 gap = a - b;
    return std::abs(gap.x) <= kEndTolerance && std::abs(gap.y) <= kEndTolerance && std::abs(gap.z) <= kEndTolerance;
}

/// The segments that are still loose, by the places of their ends.
class LooseSegments {
public:
    // Every record must still have its two vertices here. The numbers given are places in
    // `segments`, and lower ones are found first.
    explicit LooseSegments(std::span<tag_DXF_DATA* const> segments) {
        for (int index = 0; const tag_DXF_DATA* segment : segments) {
            ends_.push_back({segment->vertices[0].position, segment->vertices[1].position});
            for (const Vec3& end : ends_.back()) cells_[CellOf(end)].insert(index);
            ++index;
        }
    }

    int count() const { return static_cast<int>(ends_.size()); }
    const std::array<Vec3, 2>& ends(int segment) const { return ends_[segment]; }

    // Removes the segment from the search only. Its ends stay readable, and the numbers of the
    // others do not shift.
    void Take(int segment) {
        for (const Vec3& end : ends_[segment]) cells_[CellOf(end)].erase(segment);
    }

    /// The first segment from `first` on with an end at `point`; `count()` when there is none.
    int FirstAt(const Vec3& point, int first) const {
        const Vec3 reach{kEndTolerance, kEndTolerance, kEndTolerance};
        const auto endsAtPoint = [&](int index) {
            return EndsMatch(ends_[index][0], point) || EndsMatch(ends_[index][1], point);
        };
        int found = count();
        // The box around the point is half as wide as a cell, so its corners reach every cell that
        // it touches. For x = 3.5e-9 they lie at 2.5e-9 and 4.5e-9, in cells 0 and 1. A cell met
        // twice does no harm.
        for (const Vec3& corner : Box{point - reach, point + reach}.Corners()) {
            const auto cell = cells_.find(CellOf(corner));
            if (cell == cells_.end()) continue;
            const auto match = std::find_if(cell->second.lower_bound(first), cell->second.end(), endsAtPoint);
            if (match != cell->second.end()) found = std::min(found, *match);
        }
        return found;
    }

private:
    using Cell = std::array<double, 3>;

    static Cell CellOf(const Vec3& point) {
        constexpr double kSide = 4 * kEndTolerance;
        const Vec3 scaled = SanitizeVector(point / kSide);
        // Kept as doubles, since the numbers can outgrow an integer: 1e12 divided by 4e-9 is
        // 2.5e20.
        return {std::floor(scaled.x), std::floor(scaled.y), std::floor(scaled.z)};
    }

    std::vector<std::array<Vec3, 2>> ends_;
    std::map<Cell, std::set<int>> cells_;
};

void GrowChain(int seed, std::span<tag_DXF_DATA* const> segments, LooseSegments& loose) {
    loose.Take(seed);
    std::deque<Vec3> chain(loose.ends(seed).begin(), loose.ends(seed).end());
    bool closed = false;
    // The search only moves forward. With seed A-B, then C-D, then B-C, the third is joined and
    // the second is not looked at again for this chain; it becomes a seed itself.
    for (int next = 0; !closed; ++next) {
        next = std::min(loose.FirstAt(chain.front(), next), loose.FirstAt(chain.back(), next));
        if (next == loose.count()) break;
        loose.Take(next);
        segments[next]->geometry() = {};

        const auto& [a, b] = loose.ends(next);
        const bool frontAtA = EndsMatch(chain.front(), a), frontAtB = EndsMatch(chain.front(), b);
        const bool backAtA = EndsMatch(chain.back(), a), backAtB = EndsMatch(chain.back(), b);
        // More than one match counts as closing the chain, and the segment adds no corner. After
        // A-B and B-C, the segment C-A meets the back with its first end and the front with its
        // second.
        if (frontAtA + frontAtB + backAtA + backAtB > 1) {
            closed = true;
        } else if (frontAtA || frontAtB) {
            chain.push_front(frontAtA ? b : a);
        } else {
            chain.push_back(backAtA ? b : a);
        }
    }
    // Nothing was joined, so the record keeps its segment as it was.
    if (!closed && chain.size() == 2) return;

    tag_DXF_DATA& record = *segments[seed];
    record.geometry() = {};
    for (const Vec3& position : chain) record.AddVertex(position);
    BuildChain(record, closed ? ChainEnds::Closed : ChainEnds::Open);
    if (closed) record.entityCode = kClosedOutlineCode;
}

}  // namespace

void JoinSegments(std::span<tag_DXF_DATA* const> segments) {
    LooseSegments loose(segments);
    for (int seed = 0; seed < loose.count(); ++seed) {
        // Records emptied by an earlier chain are skipped.
        if (!segments[seed]->vertices.empty()) GrowChain(seed, segments, loose);
    }
}

}  // namespace tsrn
