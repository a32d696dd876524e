#include "formats/dxf/regions/outline_matching.h"

#include <map>

namespace tsrn::dxf {
namespace {

constexpr double kSnapWithin = 0.1;

/// Items filed by position, for finding those within a fixed reach of a point.
class NearbyItems {
public:
    explicit NearbyItems(double reach) : reach_(reach) {}

    void Add(const Vec3& position, int item) { cells_[CellOf(position)].push_back({position, item}); }

    /// Offers each item within reach to `take`, and forgets those for which that returns true.
    template <class Take>
    void TakeNear(const Vec3& point, Take take) {
        const Vec3 reach{reach_, reach_, reach_};
        const Cell low = CellOf(point - reach);
        const Cell high = CellOf(point + reach);
        for (std::int64_t x = low[0]; x <= high[0]; ++x) {
            for (std::int64_t y = low[1]; y <= high[1]; ++y) {
                const Cell last{x, y, high[2]};
                for (auto cell = cells_.lower_bound({x, y, low[2]}); cell != cells_.end() && cell->first <= last;
                     ++cell) {
                    std::erase_if(cell->second, [&](const Entry& entry) {
                        return AreNear(entry.position, point, reach_) && take(entry.item);
                    });
                }
            }
        }
    }

private:
    using Cell = std::array<std::int64_t, 3>;

    struct Entry {
        Vec3 position;
        int item;
    };

    Cell CellOf(const Vec3& position) const {
        constexpr double kFarthestCell = 1e15;
        const auto along = [&](double value) {
            return static_cast<std::int64_t>(
                std::floor(std::clamp(value / (2 * reach_), -kFarthestCell, kFarthestCell)));
        };
        return {along(position.x), along(position.y), along(position.z)};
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

}  // namespace

void MatchSharedOutlines(std::span<RegionBlock> regions) {
    struct Candidate {
        RegionPiece* piece;
        const RegionBlock* region;
        Vec3 mean;
        bool settled = false;
    };
    std::vector<Candidate> candidates;
    // An end is filed with its outline's mean added, which keeps apart the many outlines that may meet in one point.
    constexpr double kSumsDifferBy = 3 * kRegionTolerance;
    NearbyItems byEnds(kSumsDifferBy);
    for (RegionBlock& region : regions) {
        for (RegionPiece& piece : region.pieces) {
            const tag_FVECTORS& vertices = piece.outline.vertices;
            if (!piece.isPolyline || vertices.size() < 3) continue;
            const Vec3 mean = MeanOf(vertices);
            byEnds.Add(vertices[0].position + mean, static_cast<int>(candidates.size()));
            byEnds.Add(vertices.back().position + mean, static_cast<int>(candidates.size()));
            candidates.push_back({&piece, &region, mean});
        }
    }
    for (Candidate& original : candidates) {
        if (std::exchange(original.settled, true)) continue;
        byEnds.TakeNear(original.piece->outline.vertices[0].position + original.mean, [&](int item) {
            Candidate& other = candidates[item];
            if (!other.settled && other.region != original.region && SameOutline(*original.piece, *other.piece)) {
                other.piece->outline.vertices = original.piece->outline.vertices;
                other.settled = true;
            }
            return other.settled;
        });
    }
}

void SnapOutlineEnds(std::span<RegionPiece> pieces) {
    // Ends that have been moved to one place move together from then on, so they are filed as one cluster.
    struct Cluster {
        Vec3 position;
        int joined;  ///< The cluster that has taken this one in, or its own index.
    };
    std::vector<Cluster> clusters;
    NearbyItems nearby(kSnapWithin);
    const auto addCluster = [&](const Vec3& position) {
        const int index = static_cast<int>(clusters.size());
        clusters.push_back({position, index});
        nearby.Add(position, index);
    };
    const auto placeOf = [&](int index) {
        while (clusters[index].joined != index)
            index = clusters[index].joined = clusters[clusters[index].joined].joined;
        return clusters[index].position;
    };

    std::vector<Vec3*> ends;
    for (RegionPiece& piece : pieces) {
        if (piece.IsClosed()) continue;
        for (tag_FVECTOR* end : {&piece.outline.vertices[0], &piece.outline.vertices.back()}) {
            ends.push_back(&end->position);
            addCluster(end->position);
        }
    }
    for (int first = 0; first < std::ssize(ends); first += 2) {
        for (const int end : {first, first + 1}) *ends[end] = placeOf(end);
        for (const int end : {first, first + 1}) {
            nearby.TakeNear(*ends[end], [&](int cluster) {
                clusters[cluster].joined = static_cast<int>(clusters.size());
                return true;
            });
            addCluster(*ends[end]);
        }
    }
}

}  // namespace tsrn::dxf
