/*
 * Fills the wall of a tube by turning it into a flat region with holes. Two loops are chosen as
 * rims, and the line between their centres becomes the axis about which the loops get angles and
 * heights. The wall is then cut along one angle: the rims and the holes on the cut are spliced
 * into one outer boundary, which goes first, with the other holes after it. The unrolled loops and
 * their positions in space are handed on in parallel, so both must keep the same points in the
 * same order.
 */
#include "formats/dxf/regions/seamed_surface.h"

#include <ranges>

#include "core/angles.h"
#include "core/geometry_measures.h"
#include "core/plane.h"
#include "formats/dxf/regions/axis_loops.h"
#include "formats/dxf/regions/regions.h"
#include "processing/record_orientation.h"

namespace tsrn::dxf {
namespace {

using RimPair = std::pair<std::size_t, std::size_t>;

AxisLoops FrameBetween(const Loops& loops, RimPair rims) {
    return ComputeAxisFrame(loops, LoopBoxCentre(loops[rims.first]), LoopBoxCentre(loops[rims.second]));
}

/// Whether all other loops lie between the two, seen along the line that joins those.
bool LoopsBetween(const Loops& loops, RimPair rims) {
    // With the joining line turned onto z, an axis-aligned box around both rims spans the length
    // between them. A hole must also stay within the width of that box.
    const Matrix4 rotation = RotationOntoZ(LoopBoxCentre(loops[rims.second]) - LoopBoxCentre(loops[rims.first]));
    BoxBuilder ofRims;
    for (const std::size_t rim : {rims.first, rims.second}) {
        for (const Vec3& point : loops[rim]) ofRims.Add(rotation * point);
    }
    const auto isBetween = [&, box = ofRims.box()](const Vec3& point) {
        const Vec3 local = rotation * point;
        return NearlyContains(box, {local, local});
    };
    return std::ranges::all_of(loops,
                               [&](const Loop& loop) { return std::ranges::all_of(loop, std::cref(isBetween)); });
}

/// A flat loop is a rim.
std::optional<RimPair> FindRims(const Loops& loops) {
    std::vector<std::size_t> flat;
    for (std::size_t index = 0; index < loops.size(); ++index) {
        if (GetPolygonPlane(loops[index], kPlanarWithin)) flat.push_back(index);
    }
    if (flat.size() > 2) return std::nullopt;
    if (flat.size() == 2) return RimPair{flat[0], flat[1]};
    for (std::size_t first = 0; first < loops.size(); ++first) {
        // A single flat loop is fixed as the first rim and only its partner is sought. With none,
        // ordered pairs are tried and the first that encloses the other loops wins, so two curved
        // loops alone give {0, 1}.
        if (!flat.empty() && first != flat[0]) continue;
        for (std::size_t second = 0; second < loops.size(); ++second) {
            if (second != first && LoopsBetween(loops, {first, second})) return RimPair{first, second};
        }
    }
    return std::nullopt;
}

bool CrossesSeam(const AxisLoop& loop) {
    AngleCoverage coverage;
    coverage.MarkCoveredAngles(loop);
    // SpliceBoundary searches for a point beyond half a turn, so covering the seam is not enough.
    return coverage.CoversSeam() && std::ranges::max(loop, {}, &AxisPoint::angle).angle > kHalfTurn;
}

AxisPoint AfterFullTurn(AxisPoint point) {
    point.angle += kFullTurn;
    return point;
}

void AppendInOrderOfHeight(AxisLoop& boundary, AxisLoop part, bool rising) {
    if ((part.front().local.z < part.back().local.z) != rising) std::ranges::reverse(part);
    boundary.insert(boundary.end(), part.begin(), part.end());
}

/// Along the lower rim, up the far side of the seam, back along the upper rim and down the near side. Each hole on the
/// seam gives a part to either side.
AxisLoop SpliceBoundary(const AxisLoop& lower, const AxisLoop& upper, AxisLoops seamHoles) {
    std::ranges::stable_sort(seamHoles, {}, [](const AxisLoop& hole) { return hole.front().local.z; });
    AxisLoop boundary = lower;
    boundary.push_back(AfterFullTurn(lower.front()));
    for (AxisLoop& hole : seamHoles) {
        // The hole begins at its smallest angle, so the points before the first one beyond half a
        // turn lie on the near side. In degrees, 5, 10, 350, 355 gives the far part 370, 350, 355,
        // 365 and leaves 5, 10 for the way down. Starting the search at the second point keeps
        // farSide[-1] valid.
        const auto farSide =
            std::find_if(hole.begin() + 1, hole.end(), [](const AxisPoint& point) { return point.angle > kHalfTurn; });
        AxisLoop part{AfterFullTurn(farSide[-1])};
        part.insert(part.end(), farSide, hole.end());
        part.push_back(AfterFullTurn(hole.front()));
        AppendInOrderOfHeight(boundary, std::move(part), true);
        hole.erase(farSide, hole.end());
    }
    boundary.push_back(AfterFullTurn(upper.front()));
    boundary.insert(boundary.end(), upper.rbegin(), upper.rend());
    for (const auto& hole : std::views::reverse(seamHoles)) AppendInOrderOfHeight(boundary, hole, false);
    return boundary;
}

/// A long and narrow sheet is cut better once it has been widened.
void WidenNarrowSheet(Loops& flat) {
    constexpr double kNarrowRatio = 2.4;
    const Vec3 size = BoxAround(AllPointsOf(flat)).Size();
    const int shorter = size.x < size.y ? 0 : 1;
    // Also keeps a sheet without width from being divided by.
    if (!(size[shorter] > kRegionTolerance)) return;
    const double ratio = size[1 - shorter] / size[shorter];
    if (ratio <= kNarrowRatio) return;
    for (Loop& loop : flat) {
        // A sheet of 10 by 2 has ratio 5, so its short side grows by 2.5 to 5 and the ratio
        // becomes 2.
        for (Vec3& point : loop) point[shorter] *= ratio / 2;
    }
}

}  // namespace

Geometry FillSeamedSurface(TTsrnBase& state, const Loops& loops) {
    const std::optional<RimPair> rims = FindRims(loops);
    if (!rims) return {};
    const auto isRim = [&](std::size_t index) { return index == rims->first || index == rims->second; };

    AxisLoops framed = FrameBetween(loops, *rims);
    AngleCoverage holes;
    for (std::size_t index = 0; index < framed.size(); ++index) {
        if (!isRim(index)) holes.MarkCoveredAngles(framed[index]);
    }
    const int seam = holes.CoversSeam() ? holes.FirstUncoveredDegree() : 0;
    MoveSeam(framed, seam);

    AxisLoops sheet(1);
    AxisLoops seamHoles;
    for (std::size_t index = 0; index < framed.size(); ++index) {
        // SpliceBoundary closes each rim by repeating its first point a full turn further on,
        // which needs the smallest angle in front.
        StartLoopAtSmallestAngle(framed[index]);
        // Holes are tested only when the seam stayed at zero; a moved seam lies at a degree that
        // they leave free.
        if (!isRim(index)) (seam == 0 && CrossesSeam(framed[index]) ? seamHoles : sheet).push_back(framed[index]);
    }
    sheet.front() = SpliceBoundary(framed[rims->first], framed[rims->second], std::move(seamHoles));

    Loops placed;
    for (const AxisLoop& loop : sheet) {
        placed.emplace_back();
        for (const AxisPoint& point : loop) placed.back().push_back(point.position);
    }
    Loops flat = UnrollAboutAxis(sheet);
    WidenNarrowSheet(flat);
    return FillPlanarRegion(state, placed, flat);
}

}  // namespace tsrn::dxf
