#include "processing/outward_shells.h"

#include <numeric>

#include "core/geometry_measures.h"
#include "core/vector_maths.h"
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
    std::vector<Seam> plain;
    /// Patches that it meets together with others, as between stacked bricks. That tells nothing of their directions.
    std::vector<int> branches;
    bool leavesGap = false;
};

/// A side of a rim, by the numbers of the two places that it joins.
struct RimSide {
    std::pair<int, int> places;  ///< The lower first.
    int patch;
    bool rises;
};

std::vector<RimSide> SortedRimSides(std::span<const Patch> patches) {
    PlaceNumbers places;
    std::vector<RimSide> sides;
    for (int patch = 0; patch < std::ssize(patches); ++patch) {
        const tag_FVECTORS& vertices = patches[patch].mesh->vertices;
        for (const auto& [first, second] : patches[patch].rim) {
            const int from = places.Of(vertices[first].position);
            const int to = places.Of(vertices[second].position);
            if (from != to) sides.push_back({std::minmax(from, to), patch, from < to});
        }
    }
    std::ranges::stable_sort(sides, {}, &RimSide::places);
    return sides;
}

/// The sides that lie on one another.
using Meeting = std::span<const RimSide>;

std::vector<Meeting> MeetingsOf(std::span<const RimSide> sides) {
    std::vector<Meeting> meetings;
    for (auto side = sides.begin(); side != sides.end();) {
        const auto end = std::find_if(side, sides.end(), [&](const RimSide& s) { return s.places != side->places; });
        meetings.emplace_back(std::exchange(side, end), end);
    }
    return meetings;
}

/// A patch leaves a gap when one of its sides meets none, or only those of such patches. So a fin opens no body.
void MarkGaps(std::span<const Meeting> meetings, std::span<Seams> seams) {
    std::vector<std::vector<int>> meetingsOfPatch(seams.size());
    std::vector<std::size_t> sidesLeft;
    std::vector<int> pending;
    const auto markIfAlone = [&](int meeting) {
        if (sidesLeft[meeting] != 1) return;
        for (const RimSide& side : meetings[meeting]) {
            if (!std::exchange(seams[side.patch].leavesGap, true)) pending.push_back(side.patch);
        }
    };
    for (int meeting = 0; meeting < std::ssize(meetings); ++meeting) {
        for (const RimSide& side : meetings[meeting]) meetingsOfPatch[side.patch].push_back(meeting);
        sidesLeft.push_back(meetings[meeting].size());
        markIfAlone(meeting);
    }
    while (!pending.empty()) {
        const int patch = pending.back();
        pending.pop_back();
        for (const int meeting : meetingsOfPatch[patch]) {
            --sidesLeft[meeting];
            markIfAlone(meeting);
        }
    }
}

std::vector<Seams> FindSeams(std::span<const Patch> patches) {
    const std::vector<RimSide> allSides = SortedRimSides(patches);
    const std::vector<Meeting> meetings = MeetingsOf(allSides);
    std::vector<Seams> seams(patches.size());
    MarkGaps(meetings, seams);

    std::vector<RimSide> sides;
    for (const Meeting meeting : meetings) {
        sides.assign(meeting.begin(), meeting.end());
        std::erase_if(sides, [&](const RimSide& side) { return seams[side.patch].leavesGap; });
        if (sides.size() == 2) {
            const bool agrees = sides[0].rises != sides[1].rises;
            seams[sides[0].patch].plain.push_back({sides[1].patch, agrees});
            seams[sides[1].patch].plain.push_back({sides[0].patch, agrees});
            continue;
        }
        for (std::size_t side = 0; side < sides.size(); ++side)
            seams[sides[side].patch].branches.push_back(sides[(side + 1) % sides.size()].patch);
    }
    return seams;
}

/// Of the first and the last face that a line passes through: how many more look away from the other than towards it.
int OutwardEnds(std::span<const MeshFace> faces, const Vec3& origin, const Vec3& direction) {
    constexpr double kGrazingCosine = 1e-6;
    using Hit = std::pair<double, bool>;  // How far along the line, and whether the face looks ahead.
    std::vector<Hit> hits;
    for (const auto& [mesh, face] : faces) {
        const auto [a, b, c] = CornerPositions(*mesh, *face);
        const auto hand = [&](const Vec3& from, const Vec3& to) {
            return DotProduct(direction, CrossProduct(from - origin, to - origin));
        };
        const auto [least, most] = std::minmax({hand(a, b), hand(b, c), hand(c, a)});
        if (least < 0 && most > 0) continue;
        const Vec3 facing = AreaVector(*mesh, *face);
        const double ahead = DotProduct(facing, direction);
        if (std::abs(ahead) > kGrazingCosine * VectorLength(facing))
            hits.emplace_back(DotProduct(facing, a - origin) / ahead, ahead > 0);
    }
    if (hits.empty()) return 0;
    const auto [first, last] = std::ranges::minmax(hits);
    return last.second - first.second;
}

/// Walls inside a shell spoil its volume, so this asks only its skin, at the ends of a few lines.
bool SkinLooksInward(std::span<const MeshFace> faces) {
    constexpr std::size_t kLines = 7;
    int outward = 0;
    for (std::size_t line = 0; line < kLines; ++line) {
        const auto& [mesh, face] = faces[line * faces.size() / kLines];
        const auto [a, b, c] = CornerPositions(*mesh, *face);
        outward += OutwardEnds(faces, (a + b + c) / 3, NormalizeVector(AreaVector(*mesh, *face)));
    }
    return outward < 0;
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

void Flip(const Shell& shell) {
    for (const MeshFace& face : shell.faces) FlipTriangle(*face.face);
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
            const bool closed = Gather(first);
            if (!closed && open == OpenPatches::AsMost) FlipThoseAgainst();
            const bool isShell = closed && AddShell();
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
            if (isCavity[inner]) Flip(shells_[inner]);
        }
    }

private:
    /// Follows the seams and branches from a patch. Returns whether what they join is closed and has two sides.
    bool Gather(int first) {
        group_.clear();
        branched_ = false;
        bool closed = GatherSheet(first) && !seams_[first].leavesGap;
        // NOLINTNEXTLINE(modernize-loop-convert): the group grows meanwhile.
        for (std::size_t next = 0; next < group_.size(); ++next) {
            for (const int branch : seams_[group_[next]].branches) {
                branched_ = true;
                if (!against_[branch] && !GatherSheet(branch)) closed = false;
            }
        }
        return closed;
    }

    /// Adds to the group what plain seams join, to run as most of it did at first. Returns whether it has two sides.
    bool GatherSheet(int first) {
        const std::size_t start = group_.size();
        group_.push_back(first);
        against_[first] = false;
        bool twoSided = true;
        for (std::size_t next = start; next < group_.size(); ++next) {
            const int patch = group_[next];
            for (const auto& [neighbor, agrees] : seams_[patch].plain) {
                const bool against = (against_[patch] == true) == agrees;
                if (!against_[neighbor]) group_.push_back(neighbor);
                twoSided = twoSided && against_[neighbor].value_or(against) == against;
                against_[neighbor] = against;
            }
        }
        const std::span<const int> sheet = std::span(group_).subspan(start);
        if (TurnedShare(sheet) > 0.5) {
            for (const int patch : sheet) against_[patch] = against_[patch] != true;
        }
        return twoSided;
    }

    /// How much of their area will not face as it did at first.
    double TurnedShare(std::span<const int> gathered) const {
        double area = 0;
        double turnedArea = 0;
        for (const int index : gathered) {
            const Patch& patch = patches_[index];
            area += patch.area;
            turnedArea += against_[index] == true ? patch.area - patch.turnedArea : patch.turnedArea;
        }
        return area > 0 ? turnedArea / area : 0;
    }

    void FlipThoseAgainst() const {
        for (const int patch : group_) {
            if (against_[patch] == true) Flip(patches_[patch]);
        }
    }

    /// Turns the closed group outward. One without a volume has no outside: the two sides of a sheet, or the wall
    /// between two bodies, face as they did at first, and copies that lie on one another go by their seeds.
    bool AddShell() {
        FlipThoseAgainst();
        SurfaceSums sums;
        for (const int patch : group_) AddFaces(patches_[patch], sums);
        if (!sums.HasVolume()) {
            if (FacingOf(TurnedShare(group_)) == Facing::Mixed) FlipThoseAgainst();
            return false;
        }

        Shell& shell = shells_.emplace_back(Shell{{}, std::abs(sums.volume())});
        for (const int patch : group_) {
            for (tag_CONNECT* face : patches_[patch].faces) shell.faces.push_back({patches_[patch].mesh, face});
        }
        const bool inward = branched_ ? SkinLooksInward(shell.faces) : sums.volume() < 0;
        if (inward) Flip(shell);
        const double turnedShare = TurnedShare(group_);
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
    std::vector<std::optional<bool>> against_;  ///< Once a patch is gathered: it has to be turned to fit its group.
    std::vector<int> group_;
    bool branched_ = false;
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
