#include "formats/dxf/regions/outline_matching.h"

#include <map>
#include <set>

#include "core/numbers.h"
#include "formats/dxf/regions/loops.h"
#include "processing/mesh_edges.h"
#include "processing/seam_closing.h"

namespace tsrn::dxf {
namespace {

/// Numbers filed by position, for finding those within a fixed reach of a point.
class NearbyItems {
public:
    explicit NearbyItems(double reach) : reach_(reach) {}

    void Add(const Vec3& position, int item) { cells_[CellOf(position)].push_back({position, item}); }
    /// How many are filed in the cell of a position, which is twice the reach wide.
    std::size_t CountBeside(const Vec3& position) { return cells_[CellOf(position)].size(); }

    template <class Visit>
    void ForEachNear(const Vec3& point, Visit visit) const {
        for (const double x : SlicesAround(point.x)) {
            for (const double y : SlicesAround(point.y)) {
                for (const double z : SlicesAround(point.z)) {
                    const auto cell = cells_.find({x, y, z});
                    if (cell == cells_.end()) continue;
                    for (const Entry& entry : cell->second) {
                        if (AreNear(entry.position, point, reach_)) visit(entry.item);
                    }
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
    const double tolerance = RegionToleranceOf(BoxAround(first.outline));
    const tag_FVECTORS& p = first.outline.vertices;
    const tag_FVECTORS& q = second.outline.vertices;
    const int count = p.size();
    if (q.size() != count || first.IsClosed() != second.IsClosed()) return false;
    const auto matches = [&](int start, int step) {
        for (int k = 0; k < count; ++k) {
            if (!AreNear(p[k].position, q[(start + step * k) % count].position, tolerance)) return false;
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
    const RegionPiece* FindSame(const RegionPiece& piece, const RegionBlock& region) const {
        const tag_FVECTORS& vertices = piece.outline.vertices;
        const Vec3 mean = MeanOf(vertices);
        std::optional<int> first;
        for (const Vec3& end : {vertices[0].position, vertices.back().position}) {
            byStart_.ForEachNear(end + mean, [&](int index) {
                const Original& original = originals_[index];
                if (index < first.value_or(index + 1) && original.region != &region &&
                    SameOutline(*original.piece, piece))
                    first = index;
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

void SnapLooseEnds(Geometry& outline, double farthest) {
    constexpr double kNearest = 1e-6;
    constexpr double kStep = 4;
    const std::vector<int> edgesAt = CountEdgesAtVertices(outline);
    std::vector<int> loose;
    for (int vertex = 0; vertex < outline.vertexCount(); ++vertex) {
        if (edgesAt[vertex] % 2 != 0) loose.push_back(vertex);
    }
    // Two loops may touch where their ends meet, so a pair stays for another round.
    std::vector<char> paired(outline.vertexCount());
    for (double reach = kNearest; !loose.empty() && reach < kStep * farthest; reach *= kStep) {
        const double within = std::min(reach, farthest);
        const std::vector<int> placeOf = MoveTogether(outline, loose, {within, within, within});
        std::vector<int> endsAt(loose.size());
        for (const int place : placeOf) ++endsAt[place];
        std::size_t next = 0;
        std::erase_if(loose, [&](int vertex) {
            const bool even = endsAt[placeOf[next++]] % 2 == 0;
            return std::exchange(paired[vertex], even) && even;
        });
    }
}

}  // namespace tsrn::dxf
