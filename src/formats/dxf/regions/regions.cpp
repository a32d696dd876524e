#include "formats/dxf/regions/regions.h"

#include "core/geometry_measures.h"
#include "core/matrix.h"
#include "core/plane.h"
#include "core/scope_guard.h"
#include "core/state.h"
#include "formats/dxf/regions/curved_surfaces.h"
#include "formats/dxf/regions/outline_matching.h"
#include "formats/dxf/regions/seamed_surface.h"
#include "processing/drawing/object_axes.h"
#include "processing/drawing/outline_thinning.h"
#include "processing/geometry_append.h"
#include "processing/quad_counts.h"
#include "processing/record_orientation.h"

namespace tsrn::dxf {
namespace {

/// The circle through the first, the middle and the last vertex of a flat outline.
std::optional<CircleAxis> FitOutlineCircle(const Geometry& outline) {
    const Loop points = PositionsOf(outline);
    const std::optional<Plane> plane = GetPolygonPlane(points, kPlanarWithin);
    if (!plane) return std::nullopt;
    Geometry level;
    for (const Vec3& point : {points.front(), points[points.size() / 2], points.back()}) level.AddVertex(point);
    const Vec3 angles = OrientRecordToDirection(level, {}, plane->Normal());

    const Vec3 first = level.vertices[0].position;
    const Vec3 a = level.vertices[1].position - first;
    const Vec3 b = level.vertices[2].position - first;
    const double area = CrossProduct(a, b).z;
    if (std::abs(area) < kNegligible) return std::nullopt;
    const Vec3 center = first + CrossProduct(b * DotProduct(a, a) - a * DotProduct(b, b), {0, 0, 1}) / (2 * area);
    level.vertices[0].position = center;
    level.vertices[1].position = center + Vec3{0, 0, 1};
    RotateRecordAboutPoint(level, {}, -angles);
    return CircleAxis{level.vertices[0].position, level.vertices[1].position};
}

/// The axis of the cylinder on which an outer loop lies, from its arcs, or else from its curved polylines.
std::optional<CircleAxis> AxisOfOuterLoop(const Loop& outer, const std::vector<RegionPiece>& pieces) {
    std::vector<CircleAxis> arcs;
    std::vector<CircleAxis> fitted;
    for (const RegionPiece& piece : pieces) {
        const auto startsPiece = [&](const Vec3& point) {
            return AreNear(point, piece.outline.vertices[0].position, 2 * kRegionTolerance);
        };
        if (std::ranges::none_of(outer, startsPiece)) continue;
        if (piece.arcAxis) arcs.push_back(*piece.arcAxis);
        if (const auto circle = piece.isPolyline ? FitOutlineCircle(piece.outline) : std::nullopt)
            fitted.push_back(*circle);
    }
    const std::vector<CircleAxis>& circles = arcs.empty() ? fitted : arcs;
    if (circles.empty()) return std::nullopt;
    const bool twoCenters = circles.size() > 1 && !AreNear(circles[0].center, circles[1].center, kPlanarWithin);
    return twoCenters ? CircleAxis{circles[0].center, circles[1].center} : circles[0];
}

/// For each loop, how many of the others lie within its box.
std::vector<std::size_t> CountContainedLoops(const Loops& loops) {
    std::vector<Box> boxes;
    for (const Loop& loop : loops) boxes.push_back(BoxAround(loop));
    std::vector<std::size_t> counts;
    counts.reserve(boxes.size());
    for (const Box& outer : boxes)
        counts.push_back(
            std::ranges::count_if(boxes, [&](const Box& box) { return &box != &outer && NearlyContains(outer, box); }));
    return counts;
}

/// Empty when the loops bound no surface that can be made.
Geometry BuildRegionSurface(TTsrnBase& state, const Loops& loops, const std::vector<RegionPiece>& pieces) {
    const Loop points = AllPointsOf(loops);
    if (pieces.size() == 1 || GetPolygonPlane(points, kPlanarWithin)) return FillPlanarRegion(state, loops, loops);
    if (loops.size() != 2 && points.size() > kMostFilledVertices) return {};

    const std::vector<std::size_t> contained = CountContainedLoops(loops);
    if (const auto outer = std::ranges::find(contained, loops.size() - 1); outer != contained.end()) {
        if (points.size() > kMostFilledVertices) return {};
        const auto axis = AxisOfOuterLoop(loops[outer - contained.begin()], pieces);
        return axis ? FillCylindricalRegion(state, loops, *axis) : Geometry();
    }
    if (std::ranges::max(contained) != 0) return {};
    return loops.size() == 2 ? LoftTwoLoops(loops[0], loops[1]) : FillSeamedSurface(state, loops);
}

void SimplifyRegionOutlines(RegionBlock& region) {
    for (RegionPiece& piece : region.pieces) {
        if (piece.isPolyline) SimplifyOutline(piece.outline);
    }
}

void BuildRegion(TTsrnBase& state, RegionBlock& region) {
    SimplifyRegionOutlines(region);
    SnapOutlineEnds(region.pieces);

    tag_DXF_DATA tidied;
    tidied.kind = region.record->kind;
    for (const RegionPiece& piece : region.pieces) AppendGeometry(tidied, piece.outline);
    state.CleanGeometryRecord(tidied, {.useMergeTolerance = true});
    const Loops loops = OrderOutlineLoops(tidied);
    if (loops.empty() || state.Failed()) return;

    Geometry surface = BuildRegionSurface(state, loops, region.pieces);
    if (surface.faces.empty()) return;
    CountTrianglesAndQuads(surface);
    region.record->geometry() = std::move(surface);
    region.record->kind = RecordKind::Mesh;
}

}  // namespace

RegionPiece RegionPieceOf(const Entity& entity, const Geometry& outline) {
    RegionPiece piece{outline, entity.code == EntityCode::Polyline, std::nullopt};
    if (entity.code == EntityCode::Arc) {
        const Matrix4 axes = ArbitraryAxes(entity.extrusion.value_or(Vec3{}));
        piece.arcAxis = {axes * entity.points[0], axes * (entity.points[0] + Vec3{0, 0, 1})};
    }
    return piece;
}

void BuildRegions(TTsrnBase& state, std::vector<RegionBlock> regions) {
    const ScopedValue tolerance(state.mergeTolerance, {kRegionTolerance, kRegionTolerance, kRegionTolerance});
    MatchSharedOutlines(regions);
    for (RegionBlock& region : regions) {
        if (!state.Failed()) BuildRegion(state, region);
    }
}

}  // namespace tsrn::dxf
