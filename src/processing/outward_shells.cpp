#include "processing/outward_shells.h"

#include <numeric>

#include "core/geometry_measures.h"
#include "processing/face_orientation.h"
#include "processing/position_table.h"
#include "processing/shell_nesting.h"

namespace tsrn {
namespace {

/// Where a patch's rim lies on another's, or on itself.
struct Seam {
    int neighbor;
    bool agrees;  ///< The two run the same way round.
};

struct Seams {
    std::vector<Seam> list;
    bool leavesGap = false;
};

/// A side of a rim, by the numbers of the two places that it joins.
struct RimSide {
    std::pair<int, int> places;  ///< The lower first.
    int patch;
    bool rises;
};

std::vector<RimSide> SortedRimSides(std::span<const Patch> patches) {
    tag_FVECTORS places;
    PositionTable table(places, 0);
    const auto placeOf = [&](const Vec3& position) {
        const int place = table.FindOrFile(position, places.size());
        if (place == places.size()) places.Append({.position = position});
        return place;
    };
    std::vector<RimSide> sides;
    for (int patch = 0; patch < std::ssize(patches); ++patch) {
        const tag_FVECTORS& vertices = patches[patch].mesh->vertices;
        for (const auto& [first, second] : patches[patch].rim) {
            const int from = placeOf(vertices[first].position);
            const int to = placeOf(vertices[second].position);
            if (from != to) sides.push_back({std::minmax(from, to), patch, from < to});
        }
    }
    std::ranges::stable_sort(sides, {}, &RimSide::places);
    return sides;
}

std::vector<Seams> FindSeams(std::span<const Patch> patches) {
    std::vector<Seams> seams(patches.size());
    const std::vector<RimSide> sides = SortedRimSides(patches);
    for (auto side = sides.begin(); side != sides.end();) {
        const auto end = std::find_if(side, sides.end(), [&](const RimSide& s) { return s.places != side->places; });
        if (end - side == 2) {
            const bool agrees = side[0].rises != side[1].rises;
            seams[side[0].patch].list.push_back({side[1].patch, agrees});
            seams[side[1].patch].list.push_back({side[0].patch, agrees});
            side = end;
        }
        for (; side != end; ++side) seams[side->patch].leavesGap = true;
    }
    return seams;
}

/// Which way a shell faced before it was aligned.
enum class Facing { Outward, Inward, Mixed };

Facing FacingOf(double inwardShare) {
    constexpr double kMostly = 0.7;
    if (inwardShare > kMostly) return Facing::Inward;
    return 1 - inwardShare > kMostly ? Facing::Outward : Facing::Mixed;
}

void Flip(const Patch& patch) {
    for (tag_CONNECT* face : patch.faces) FlipTriangle(*face);
}

void AddFaces(const Patch& patch, SurfaceSums& sums) {
    for (const tag_CONNECT* face : patch.faces) sums.Add(*patch.mesh, *face);
}

class ShellTurner {
public:
    explicit ShellTurner(std::span<const Patch> patches)
        : patches_(patches), seams_(FindSeams(patches)), against_(patches.size()) {}

    void TurnOutward(OpenPatches open) {
        for (int first = 0; first < std::ssize(patches_); ++first) {
            if (against_[first]) continue;
            const bool isShell = Gather(first) && AddShell();
            if (!isShell && open == OpenPatches::Outward) TurnEachOutward();
        }
    }

    void TurnCavitiesInward() const {
        if (std::ranges::count(faced_, Facing::Outward) == std::ssize(faced_)) return;
        const std::vector<int> enclosing = FindEnclosingShells(shells_);
        std::vector<int> largestFirst(shells_.size());
        std::iota(largestFirst.begin(), largestFirst.end(), 0);
        std::ranges::sort(largestFirst, std::greater(), [&](int shell) { return shells_[shell].volume; });

        std::vector<bool> isCavity(shells_.size());
        for (const int inner : largestFirst) {
            const int outer = enclosing[inner];
            isCavity[inner] = outer != kNoShell && !isCavity[outer] && FacedAsCavity(inner, outer);
            if (!isCavity[inner]) continue;
            for (const MeshFace& face : shells_[inner].faces) FlipTriangle(*face.face);
        }
    }

private:
    /// Follows the seams from a patch. Returns whether what they join is closed and has two sides.
    bool Gather(int first) {
        group_ = {first};
        against_[first] = false;
        bool closed = true;
        // NOLINTNEXTLINE(modernize-loop-convert): the group grows meanwhile.
        for (std::size_t next = 0; next < group_.size(); ++next) {
            const int patch = group_[next];
            closed = closed && !seams_[patch].leavesGap;
            for (const auto& [neighbor, agrees] : seams_[patch].list) {
                const bool against = (against_[patch] == true) == agrees;
                if (!against_[neighbor]) group_.push_back(neighbor);
                closed = closed && against_[neighbor].value_or(against) == against;
                against_[neighbor] = against;
            }
        }
        return closed;
    }

    void FlipThoseAgainst() const {
        for (const int patch : group_) {
            if (against_[patch] == true) Flip(patches_[patch]);
        }
    }

    /// Turns the closed group outward. One without a volume, such as the two sides of a sheet, is left as it was.
    bool AddShell() {
        FlipThoseAgainst();
        SurfaceSums sums;
        double turnedArea = 0;
        for (const int patch : group_) {
            const double areaBefore = sums.area();
            AddFaces(patches_[patch], sums);
            const double turned = patches_[patch].turnedArea;
            turnedArea += against_[patch] == true ? sums.area() - areaBefore - turned : turned;
        }
        if (!sums.HasVolume()) {
            FlipThoseAgainst();
            return false;
        }

        const bool inward = sums.volume() < 0;
        Shell& shell = shells_.emplace_back(Shell{{}, std::abs(sums.volume())});
        for (const int patch : group_) {
            if (inward) Flip(patches_[patch]);
            for (tag_CONNECT* face : patches_[patch].faces) shell.faces.push_back({patches_[patch].mesh, face});
        }
        const double turnedShare = turnedArea / sums.area();
        faced_.push_back(FacingOf(inward ? 1 - turnedShare : turnedShare));
        return true;
    }

    void TurnEachOutward() const {
        for (const int patch : group_) {
            SurfaceSums sums;
            AddFaces(patches_[patch], sums);
            if (sums.volume() < 0) Flip(patches_[patch]);
        }
    }

    /// Within a mesh, a hollow solid may also have been wholly inside out, or its faces may have run anyhow. Across
    /// meshes that would be a room with its furniture.
    bool FacedAsCavity(int inner, int outer) const {
        using enum Facing;
        if (shells_[inner].faces.front().mesh != shells_[outer].faces.front().mesh)
            return faced_[inner] == Inward && faced_[outer] == Outward;
        return faced_[inner] == Mixed || (faced_[inner] == Inward) != (faced_[outer] == Inward);
    }

    std::span<const Patch> patches_;
    std::vector<Seams> seams_;
    std::vector<std::optional<bool>> against_;  ///< Once a patch is gathered: it runs against the first of its group.
    std::vector<int> group_;
    std::vector<Shell> shells_;
    std::vector<Facing> faced_;  ///< For each shell.
};

}  // namespace

void TurnShellsOutward(std::span<const Patch> patches, OpenPatches open) {
    ShellTurner turner(patches);
    turner.TurnOutward(open);
    turner.TurnCavitiesInward();
}

}  // namespace tsrn
