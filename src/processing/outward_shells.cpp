// Which way a face should look is settled in steps, each over more of the scene.
//
// - A **patch** is faces that hang together within a mesh and run the same way. Its border is its **rim**.
// - A **seam** is where just two rims lie on one another, which tells whether their patches run the same way.
// - A **branch** is where more do, as between stacked bricks, or where the faces lie on one another too, as those of
//   copies do. It tells nothing.
// - A **sheet** is what seams join, turned to run as most of it did at first.
// - A **group** is what branches join.
// - A **shell** is a group that encloses a volume. It is turned outward as a whole, unless it is a cavity.
//
// A **gap** is where a rim lies on no other but a copy's. It speaks for its own patch: the rest may still enclose a
// volume. A patch whose rim is mostly gap is a **fin**, and opens no body that it ends on.
#include "processing/outward_shells.h"

#include <numeric>

#include "core/geometry_measures.h"
#include "core/vector_maths.h"
#include "processing/face_normals.h"
#include "processing/face_orientation.h"
#include "processing/position_table.h"
#include "processing/shell_nesting.h"
#include "processing/vertex_weld.h"

namespace tsrn {
namespace {

/// Where a patch's rim lies on another's, or on itself.
struct Seam {
    int neighbor;
    bool agrees;  ///< The two run the same way round.
};

struct Border {
    std::vector<Seam> seams;
    std::vector<int> branches;  ///< The patches that it meets there.
    double length = 0;
    double gapLength = 0;
    bool hasSeams = false;
    bool isBacked = true;  ///< Whatever it has of gaps lies on the other side of a sheet.

    bool IsFin() const { return gapLength > length / 2; }
};

/// A side of a rim, by the numbers of the two places that it joins.
struct RimSide {
    std::pair<int, int> places;  ///< The lower first.
    int patch;
    bool rises;
    double length;
    Vec3 inward;  ///< Across the face, from the side to the opposite corner.
};

/// How far apart places may be that are meant to be one: turning a part by an angle of a few digits, or storing it in
/// single precision, moves it by as much.
double RoundingOf(const Geometry& rims) {
    constexpr double kAngleDigits = 1e-5;
    constexpr double kSinglePrecision = std::numeric_limits<float>::epsilon();
    const auto [low, high] = BoxAround(rims);
    return kAngleDigits * VectorLength(high - low) + kSinglePrecision * std::max(VectorLength(low), VectorLength(high));
}

/// All rims as one drawing, whose lines keep their order.
Geometry JoinRims(std::span<const Patch> patches) {
    Geometry rims;
    PositionTable places(rims.vertices, 0);
    const auto placeOf = [&](const Vec3& position) {
        const int place = places.FindOrFile(position, rims.vertices.size());
        return place == rims.vertices.size() ? rims.AddVertex(position) : place;
    };
    for (const Patch& patch : patches) {
        const tag_FVECTORS& vertices = patch.mesh->vertices;
        for (const auto& [first, second, opposite] : patch.rim) {
            const int from = placeOf(vertices[first].position);
            const int to = placeOf(vertices[second].position);
            rims.edges.Append({.vertex0 = from, .vertex1 = to});
        }
    }
    return rims;
}

std::vector<RimSide> SortedRimSides(std::span<const Patch> patches, Geometry rims) {
    std::vector<RimSide> sides;
    int line = 0;
    for (int patch = 0; patch < std::ssize(patches); ++patch) {
        const tag_FVECTORS& vertices = patches[patch].mesh->vertices;
        for (const auto& [first, second, opposite] : patches[patch].rim) {
            const auto& [work, from, to, part] = rims.edges[line++];
            if (from == to) continue;
            const Vec3 along = vertices[second].position - vertices[first].position;
            const Vec3 across = vertices[opposite].position - vertices[first].position;
            const Vec3 inward = across - along * (DotProduct(across, along) / DotProduct(along, along));
            sides.push_back({std::minmax(from, to), patch, from < to, VectorLength(along), inward});
        }
    }
    std::ranges::stable_sort(sides, {}, &RimSide::places);
    return sides;
}

/// Whether the faces at two sides that meet lie on one another. Of slivers there is no telling.
bool AreCopies(const RimSide& a, const RimSide& b, double rounding) {
    constexpr double kSameWay = 1 - 1e-6;
    constexpr double kWithinFiveDegrees = 0.996;
    // A copy may be rounded or cut along other diagonals. Faces that look apart can be the two skins of a thin body.
    const double leastCosine = a.rises == b.rises ? kWithinFiveDegrees : kSameWay;
    const double lengthA = VectorLength(a.inward);
    const double lengthB = VectorLength(b.inward);
    return std::min(lengthA, lengthB) > rounding && DotProduct(a.inward, b.inward) > leastCosine * lengthA * lengthB;
}

std::vector<Border> FindBorders(std::span<const Patch> patches, Geometry rims, double rounding) {
    std::vector<RimSide> sides = SortedRimSides(patches, std::move(rims));
    std::vector<Border> borders(patches.size());
    const auto forEachMeeting = [&](auto visit) {
        for (auto side = sides.begin(); side != sides.end();) {
            const auto end =
                std::find_if(side, sides.end(), [&](const RimSide& s) { return s.places != side->places; });
            visit(std::span(std::exchange(side, end), end));
        }
    };
    const auto isSeam = [&](std::span<const RimSide> meeting) {
        return meeting.size() == 2 && !AreCopies(meeting[0], meeting[1], rounding);
    };
    forEachMeeting([&](std::span<const RimSide> meeting) {
        const bool hasSeam = isSeam(meeting);
        const bool isGap = meeting.size() <= 2 && !hasSeam;
        const bool isBacked = meeting.size() == 2 && meeting[0].rises != meeting[1].rises;
        for (const RimSide& side : meeting) {
            Border& border = borders[side.patch];
            border.length += side.length;
            if (isGap) border.gapLength += side.length;
            if (isGap && !isBacked) border.isBacked = false;
            if (hasSeam) border.hasSeams = true;
        }
    });
    // Open walls that cross are partly fins too, and what else meets there is then no pair.
    const auto isOpenWall = [&](const RimSide& side) {
        const Border& border = borders[side.patch];
        return border.IsFin() ? border.hasSeams : border.gapLength > 0;
    };
    forEachMeeting([&](std::span<RimSide> meeting) {
        bool tells = isSeam(meeting);
        if (meeting.size() > 2) {
            const bool isCrossing = std::ranges::any_of(meeting, isOpenWall);
            const auto fins = std::ranges::stable_partition(
                meeting, [&](const RimSide& side) { return !borders[side.patch].IsFin(); });
            meeting = meeting.first(meeting.size() - fins.size());
            tells = !isCrossing && isSeam(meeting);
        }
        if (tells) {
            const bool agrees = meeting[0].rises != meeting[1].rises;
            borders[meeting[0].patch].seams.push_back({meeting[1].patch, agrees});
            borders[meeting[1].patch].seams.push_back({meeting[0].patch, agrees});
            return;
        }
        for (std::size_t side = 0; meeting.size() > 1 && side < meeting.size(); ++side)
            borders[meeting[side].patch].branches.push_back(meeting[(side + 1) % meeting.size()].patch);
    });
    return borders;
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

bool SeedLooksBack(const Patch& patch) {
    if (patch.faces.empty()) return false;
    const Vec3 normal = NormalizeXYZ(AreaVector(*patch.mesh, *patch.faces.front()));
    return normal.y > 0 || (normal.x == 0 && normal.y == 0 && normal.z < 0);
}

class ShellTurner {
public:
    explicit ShellTurner(std::span<const Patch> patches) : patches_(patches), against_(patches.size()) {
        Geometry rims = JoinRims(patches);
        rounding_ = RoundingOf(rims);
        if (rounding_ > 0 && std::isfinite(rounding_)) WeldVertices(rims, {rounding_, rounding_, rounding_});
        borders_ = FindBorders(patches, std::move(rims), rounding_);
    }

    void TurnOutward(OpenPatches open) {
        for (int first = 0; first < std::ssize(patches_); ++first) {
            if (against_[first]) continue;
            const bool isTwoSided = Gather(first);
            FlipThoseAgainst();
            const SurfaceSums sums = SumsOf(group_);
            const double areaWithGaps = AreaWithGaps();
            const bool isClosed = isTwoSided && (areaWithGaps == 0 || HasSmallGaps(sums));
            // Gaps in most of it leave its outside in doubt: it may be a room. Then it stays, but may have cavities.
            const bool isShell =
                HasVolume(sums) && (areaWithGaps < sums.area() / 2 || sums.volume() > 0 || RanAnyhow(group_));
            if (isClosed && isShell) {
                AddShell(sums.volume());
            } else {
                for (const std::vector<int>& sheet : sheets_) TurnOpenSheet(sheet, open);
            }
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
    /// Follows the seams and branches from a patch. Returns whether all sheets have two sides.
    bool Gather(int first) {
        group_.clear();
        sheets_.clear();
        branched_ = false;
        bool twoSided = GatherSheet(first);
        // NOLINTNEXTLINE(modernize-loop-convert): the group grows meanwhile.
        for (std::size_t next = 0; next < group_.size(); ++next) {
            for (const int branch : borders_[group_[next]].branches) {
                branched_ = true;
                if (!against_[branch] && !GatherSheet(branch)) twoSided = false;
            }
        }
        return twoSided;
    }

    /// Adds to the group what seams join, to run as most of it did at first. Returns whether it has two sides.
    bool GatherSheet(int first) {
        const std::size_t start = group_.size();
        group_.push_back(first);
        against_[first] = false;
        bool twoSided = true;
        for (std::size_t next = start; next < group_.size(); ++next) {
            const int patch = group_[next];
            for (const auto& [neighbor, agrees] : borders_[patch].seams) {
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
        sheets_.emplace_back(sheet.begin(), sheet.end());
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

    bool RanAnyhow(std::span<const int> gathered) const { return FacingOf(TurnedShare(gathered)) == Facing::Mixed; }

    void FlipThoseAgainst() const {
        for (const int patch : group_) {
            if (against_[patch] == true) Flip(patches_[patch]);
        }
    }

    SurfaceSums SumsOf(std::span<const int> gathered) const {
        SurfaceSums sums;
        for (const int index : gathered) {
            for (const tag_CONNECT* face : patches_[index].faces) sums.Add(*patches_[index].mesh, *face);
        }
        return sums;
    }

    double AreaWithGaps() const {
        double area = 0;
        for (const int patch : group_) {
            if (borders_[patch].gapLength > 0) area += patches_[patch].area;
        }
        return area;
    }

    /// What is missing from a closed surface faces as much as the rest does on the whole.
    static bool HasSmallGaps(const SurfaceSums& sums) {
        constexpr double kLargestShare = 0.25;
        return VectorLength(sums.facing()) < kLargestShare * sums.area();
    }

    /// Parts that were placed separately enclose nothing where they are no further apart than the rounding.
    bool HasVolume(const SurfaceSums& sums) const {
        return sums.HasVolume() && (group_.size() == 1 || std::abs(sums.volume()) > rounding_ * sums.area());
    }

    void AddShell(double volume) {
        Shell& shell = shells_.emplace_back(Shell{{}, std::abs(volume)});
        for (const int patch : group_) {
            for (tag_CONNECT* face : patches_[patch].faces) shell.faces.push_back({patches_[patch].mesh, face});
        }
        const bool inward = branched_ ? SkinLooksInward(shell.faces) : volume < 0;
        if (inward) Flip(shell);
        const double turnedShare = TurnedShare(group_);
        faced_.push_back(FacingOf(inward ? 1 - turnedShare : turnedShare));
    }

    /// A sheet runs as most of it did when it comes here.
    void TurnOpenSheet(std::span<const int> sheet, OpenPatches open) const {
        const bool isBacked = std::ranges::all_of(sheet, [&](int patch) { return borders_[patch].isBacked; });
        const SurfaceSums sums = SumsOf(sheet);
        bool isWrong = false;
        if (open == OpenPatches::Outward) {
            isWrong = sums.volume() < 0;
        } else if (open == OpenPatches::BySeed) {
            isWrong = !isBacked && SeedLooksBack(patches_[std::ranges::min(sheet)]);
        } else if ((open != OpenPatches::AsMost && !isBacked) || RanAnyhow(sheet)) {
            constexpr double kRounding = 1e-6;
            const bool isHollow = open == OpenPatches::AsSolid && sums.HasVolume() && sums.volume() < 0;
            isWrong = sums.facing().z < -(isHollow ? kRounding : kLevelShare) * sums.area();
        }
        if (!isWrong) return;
        for (const int patch : sheet) Flip(patches_[patch]);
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
    double rounding_ = 0;
    std::vector<Border> borders_;
    std::vector<std::optional<bool>> against_;  ///< Once a patch is gathered: it has to be turned to fit its group.
    std::vector<int> group_;
    std::vector<std::vector<int>> sheets_;  ///< The same patches.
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
