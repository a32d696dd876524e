#include "formats/dxf/regions/outline_matching.h"

#include <map>
#include <set>

#include "core/numbers.h"

namespace tsrn::dxf {
namespace {

/// Numbers filed by position, for finding those within a fixed reach of a point.
class NearbyItems {
public:
    explicit NearbyItems(double reach) : reach_(reach) {}

    void Add(const Vec3& position, int item) { cells_[CellOf(position)].push_back({position, item}); }
    /// How many are filed in the cell of a position, which is twice the reach wide.
    std::size_t CountBeside(const Vec3& position) { return cells_[CellOf(position)].size(); }

    /// Offers each item within reach to `take`, and forgets those for which that returns true.
    template <class Take>
    void TakeNear(const Vec3& point, Take take) {
        const auto isTaken = [&](const Entry& entry) {
            return AreNear(entry.position, point, reach_) && take(entry.item);
        };
        for (const double x : SlicesAround(point.x)) {
            for (const double y : SlicesAround(point.y)) {
                for (const double z : SlicesAround(point.z)) {
                    if (const auto cell = cells_.find({x, y, z}); cell != cells_.end())
                        std::erase_if(cell->second, isTaken);
                }
            }
        }
    }

private:
    using Cell = std::array<double, 3>;

    struct Entry {
        Vec3 position;
        int item;
    };

    /// A slice is named by a coordinate, not counted, so that the farthest ones stay apart.
    double SliceOf(double value) const { return SanitizeDouble(value - std::fmod(value, 2 * reach_)); }
    Cell CellOf(const Vec3& position) const { return {SliceOf(position.x), SliceOf(position.y), SliceOf(position.z)}; }
    std::set<double> SlicesAround(double value) const {
        return {SliceOf(value - reach_), SliceOf(value), SliceOf(value + reach_)};
    }

    double reach_;
    std::map<Cell, std::vector<Entry>> cells_;
};

bool SameOutline(const RegionPiece& first, const RegionPiece& second) {
    const tag_FVECTORS& p = first.outline.vertices;
    const tag_FVECTORS& q = second.outline.vertices;
    const int count = p.size();
    if (q.size() != count || first.IsClosed() != second.IsClosed()) return false;
    const auto matches = [&](int start, int step) {
        for (int k = 0; k < count; ++k) {
            if (!AreNear(p[k].position, q[(start + step * k) % count].position, kRegionTolerance)) return false;
        }
        return true;
    };
    return (first.IsClosed() && matches(count, -1)) || matches(0, 1) || matches(count - 1, -1);
}

Vec3 MeanOf(const tag_FVECTORS& vertices) {
    Vec3 sum;
    for (const tag_FVECTOR& vertex : vertices) sum += vertex.position;
    return sum / vertices.size();
}

/// The outlines that no earlier one has matched. Each is filed by its start with its mean added, which keeps apart the
/// many that may meet in one point.
class OriginalOutlines {
public:
    /// The first one of another region that is the same as `piece`; null when there is none.
    const RegionPiece* FindSame(const RegionPiece& piece, const RegionBlock& region) {
        const tag_FVECTORS& vertices = piece.outline.vertices;
        const Vec3 mean = MeanOf(vertices);
        std::optional<int> first;
        for (const Vec3& end : {vertices[0].position, vertices.back().position}) {
            byStart_.TakeNear(end + mean, [&](int index) {
                const Original& original = originals_[index];
                if (index < first.value_or(index + 1) && original.region != &region &&
                    SameOutline(*original.piece, piece))
                    first = index;
                return false;
            });
        }
        return first ? originals_[*first].piece : nullptr;
    }

    void Add(const RegionPiece& piece, const RegionBlock& region) {
        const Vec3 place = piece.outline.vertices[0].position + MeanOf(piece.outline.vertices);
        if (byStart_.CountBeside(place) == kMostLookalikes) return;
        byStart_.Add(place, static_cast<int>(originals_.size()));
        originals_.push_back({&piece, &region});
    }

private:
    /// Outlines that share start and mean can only be compared one by one. Any more stay as drawn, and are still
    /// welded.
    static constexpr std::size_t kMostLookalikes = 32;
    static constexpr double kSumsDifferBy = 3 * kRegionTolerance;

    struct Original {
        const RegionPiece* piece;
        const RegionBlock* region;
    };

    std::vector<Original> originals_;
    NearbyItems byStart_{kSumsDifferBy};
};

/// Ends that have been moved to one place move together from then on, as a cluster. At first each end is its own.
class EndClusters {
public:
    explicit EndClusters(std::span<Vec3* const> ends) {
        for (const Vec3* end : ends) AddCluster(*end, loose_);
    }

    bool IsLoose(int end) const { return clusters_[end].joined == end; }

    Vec3 PlaceOf(int index) {
        while (clusters_[index].joined != index)
            index = clusters_[index].joined = clusters_[clusters_[index].joined].joined;
        return clusters_[index].position;
    }

    /// Moves all that lie near `place` onto it. No loose end is left near a place that has gathered before, so the
    /// crowds just out of its reach are passed over only once.
    void Gather(const Vec3& place, bool isNewPlace) {
        const auto join = [this](int cluster) {
            clusters_[cluster].joined = static_cast<int>(clusters_.size());
            return true;
        };
        if (isNewPlace) loose_.TakeNear(place, join);
        gathered_.TakeNear(place, join);
        AddCluster(place, gathered_);
    }

private:
    static constexpr double kSnapWithin = 0.1;

    struct Cluster {
        Vec3 position;
        int joined;  ///< The cluster that has taken this one in, or its own index.
    };

    void AddCluster(const Vec3& position, NearbyItems& items) {
        const int index = static_cast<int>(clusters_.size());
        clusters_.push_back({position, index});
        items.Add(position, index);
    }

    std::vector<Cluster> clusters_;
    NearbyItems loose_{kSnapWithin};
    NearbyItems gathered_{kSnapWithin};
};

}  // namespace

void MatchSharedOutlines(std::span<RegionBlock> regions) {
    OriginalOutlines originals;
    for (RegionBlock& region : regions) {
        for (RegionPiece& piece : region.pieces) {
            if (!piece.isPolyline || piece.outline.vertexCount() < 3) continue;
            if (const RegionPiece* same = originals.FindSame(piece, region)) {
                piece.outline.vertices = same->outline.vertices;
            } else {
                originals.Add(piece, region);
            }
        }
    }
}

void SnapOutlineEnds(std::span<RegionPiece> pieces) {
    std::vector<Vec3*> ends;
    for (RegionPiece& piece : pieces) {
        if (piece.IsClosed()) continue;
        ends.insert(ends.end(), {&piece.outline.vertices[0].position, &piece.outline.vertices.back().position});
    }
    EndClusters clusters(ends);
    for (int start = 0; start < std::ssize(ends); start += 2) {
        const int end = start + 1;
        const bool endWasLoose = clusters.IsLoose(end);
        *ends[start] = clusters.PlaceOf(start);
        *ends[end] = clusters.PlaceOf(end);
        clusters.Gather(*ends[start], clusters.IsLoose(start));
        clusters.Gather(*ends[end], endWasLoose);
    }
}

}  // namespace tsrn::dxf
