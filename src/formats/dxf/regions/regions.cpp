/*
 * Replaces the outlines of a region with the surface they bound. Outlines shared between regions
 * are matched first; then each region is enlarged if small, its pieces are joined into loops, and
 * the loops' shape decides how they are filled. The finished surface is scaled back before it goes
 * into the record. Pieces are changed along the way, but the record is written only at the end, so
 * a region that fails at any step keeps its drawn outlines.
 */
#include "formats/dxf/regions/regions.h"

#include "core/geometry_measures.h"
#include "core/matrix.h"
#include "core/plane.h"
#include "core/state.h"
#include "formats/dxf/regions/curved_surfaces.h"
#include "formats/dxf/regions/outline_matching.h"
#include "formats/dxf/regions/seamed_surface.h"
#include "processing/drawing/object_axes.h"
#include "processing/drawing/outline_thinning.h"
#include "processing/geometry_append.h"
#include "processing/quad_counts.h"
#include "processing/record_orientation.h"
#include "processing/seam_closing.h"
#include "processing/vertex_weld.h"

namespace tsrn::dxf {
namespace {

/// The circle through the first, the middle and the last vertex of a flat outline.
std::optional<CircleAxis> FitOutlineCircle(const Geometry& outline) {
    // The three points are turned until the plane's normal is z, which leaves a circle problem in
    // x and y. The plane has to exist first, because three points of a twisted outline would give
    // a circle that the rest does not follow.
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
    // Points on one line, or two that coincide, have no circle through them.
    if (std::abs(area) < kNegligible) return std::nullopt;
    // This is the circumcentre relative to the first point. For a = (2, 0) and b = (0, 2) the area
    // is 4 and the centre lies at (1, 1) from it.
    const Vec3 center = first + CrossProduct(b * DotProduct(a, a) - a * DotProduct(b, b), {0, 0, 1}) / (2 * area);
    level.vertices[0].position = center;
    level.vertices[1].position = center + Vec3{0, 0, 1};
    // The first two vertices now carry the axis, and the negated angles turn it back into the
    // drawing's position.
    RotateRecordAboutPoint(level, {}, -angles);
    return CircleAxis{level.vertices[0].position, level.vertices[1].position};
}

/// The axis of the cylinder on which an outer loop lies, from its arcs, or else from its curved polylines.
std::optional<CircleAxis> AxisOfOuterLoop(const Loop& outer, const std::vector<RegionPiece>& pieces) {
    std::vector<CircleAxis> arcs;
    std::vector<CircleAxis> fitted;
    for (const RegionPiece& piece : pieces) {
        // Its ends may have moved.
        const Vec3& middle = piece.outline.vertices[piece.outline.vertexCount() / 2].position;
        const auto isMiddle = [&](const Vec3& point) { return AreNear(point, middle, kRegionTolerance); };
        // A piece belongs to the outer loop if its middle vertex is one of the loop's points, so
        // circles around holes do not count.
        if (std::ranges::none_of(outer, isMiddle)) continue;
        if (piece.arcAxis) arcs.push_back(*piece.arcAxis);
        if (const auto circle = piece.isPolyline ? FitOutlineCircle(piece.outline) : std::nullopt)
            fitted.push_back(*circle);
    }
    const std::vector<CircleAxis>& circles = arcs.empty() ? fitted : arcs;
    if (circles.empty()) return std::nullopt;
    // Two circles with different centres, such as the two rims of a wall, give the axis as the
    // line between them. Otherwise the first circle's own axis serves. Circles after the second
    // are not looked at.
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
    // Flat loops are their own flat layout, so they are passed twice.
    if (pieces.size() == 1 || GetPolygonPlane(points, kPlanarWithin)) return FillPlanarRegion(state, loops, loops);
    // Lofting two loops has no limit on points, so two loops pass here and are checked again below
    // if one contains the other.
    if (loops.size() != 2 && points.size() > kMostFilledVertices) return {};

    const std::vector<std::size_t> contained = CountContainedLoops(loops);
    // The outer loop is the one that contains all others. A single loop contains 0 of 0 others, so
    // a curved one without holes comes here too.
    if (const auto outer = std::ranges::find(contained, loops.size() - 1); outer != contained.end()) {
        if (points.size() > kMostFilledVertices) return {};
        const auto axis = AxisOfOuterLoop(loops[outer - contained.begin()], pieces);
        return axis ? FillCylindricalRegion(state, loops, *axis) : Geometry();
    }
    // Some loop contains another but none contains them all, so there is no outer loop to go by.
    // Past this point the loops lie apart, as rims do.
    if (std::ranges::max(contained) != 0) return {};
    return loops.size() == 2 ? LoftTwoLoops(loops[0], loops[1]) : FillSeamedSurface(state, loops);
}

/// The distances that the steps here go by suit outlines of this size and above.
constexpr double kLeastSize = 1;

/// What makes a smaller region large enough: a power of two, which costs no digits.
double EnlargementOf(const std::vector<RegionPiece>& pieces) {
    BoxBuilder box;
    for (const RegionPiece& piece : pieces) AddVertices(box, piece.outline);
    const double size = SizeOf(box.box());
    // The factor brings the size to at least 1 and below 2: for 0.3, ilogb gives -2, the factor is
    // 4 and the size becomes 1.2. A negligible size keeps factor 1, as its factor would be huge.
    return size > kNegligible && size < kLeastSize ? std::exp2(-std::ilogb(size)) : 1;
}

void Enlarge(RegionPiece& piece, double factor) {
    for (tag_FVECTOR& vertex : piece.outline.vertices) vertex.position *= factor;
    // The axis has to grow with the outline, since it is later used together with the enlarged
    // loops.
    if (piece.arcAxis) piece.arcAxis = {piece.arcAxis->center * factor, piece.arcAxis->above * factor};
}

/// Ends count as joined when they lie nearer than 0.1, and than half the length of any piece that is clearly open.
double SnapDistanceOf(const std::vector<RegionPiece>& pieces) {
    constexpr double kSmallGap = 0.01;
    double distance = 0.1;
    for (const RegionPiece& piece : pieces) {
        const tag_FVECTORS& vertices = piece.outline.vertices;
        const double gap = PointDistance(vertices[0].position, vertices.back().position);
        const double smallGap = std::max(kSmallGap * SizeOf(BoxAround(piece.outline)), kRegionTolerance);
        // Half the gap keeps the two ends of a short piece from being snapped to each other: a gap
        // of 0.06 limits the distance to 0.03. A gap within smallGap is taken for a nearly closed
        // outline and sets no limit.
        if (!piece.IsClosed() && gap > smallGap) distance = std::min(distance, gap / 2);
    }
    // The next lower double turns "up to" into "nearer than".
    return std::nextafter(distance, 0.0);
}

/// The loops that the pieces form, where they nearly meet too. It tidies the pieces.
Loops JoinPieces(TTsrnBase& state, std::vector<RegionPiece>& pieces) {
    tag_DXF_DATA joined;
    for (RegionPiece& piece : pieces) {
        if (piece.isPolyline) SimplifyOutline(piece.outline);
        // A piece without size has tolerance 0, so kNegligible is the floor.
        const double tolerance = std::max(RegionToleranceOf(BoxAround(piece.outline)), kNegligible);
        WeldVertices(piece.outline, {tolerance, tolerance, tolerance});
        AppendGeometry(joined, piece.outline);
    }
    state.CleanGeometryRecord(joined);
    // Wider gaps between pieces are closed before the fixed tolerance of CloseSeams is applied.
    // The second cleaning follows because both steps can bring vertices together after the first.
    if (pieces.size() > 1) SnapLooseEnds(joined, SnapDistanceOf(pieces));
    CloseSeams(joined, {kRegionTolerance, kRegionTolerance, kRegionTolerance});
    state.CleanGeometryRecord(joined);
    return OrderOutlineLoops(joined);
}

void BuildRegion(TTsrnBase& state, RegionBlock& region) {
    const double enlargement = EnlargementOf(region.pieces);
    for (RegionPiece& piece : region.pieces) Enlarge(piece, enlargement);
    const Loops loops = JoinPieces(state, region.pieces);
    // Returning here or below leaves the record as drawn, because nothing has been written to it
    // yet.
    if (loops.empty() || state.Failed()) return;

    Geometry surface = BuildRegionSurface(state, loops, region.pieces);
    if (surface.faces.empty()) return;
    // Dividing by the same power of two undoes the enlargement.
    for (tag_FVECTOR& vertex : surface.vertices) vertex.position /= enlargement;
    CountTrianglesAndQuads(surface);
    region.record->geometry() = std::move(surface);
    region.record->kind = RecordKind::Mesh;
}

}  // namespace

RegionPiece RegionPieceOf(const Entity& entity, const Geometry& outline) {
    RegionPiece piece{outline, entity.code == EntityCode::Polyline, std::nullopt};
    if (entity.code == EntityCode::Arc) {
        // An arc's centre is given in axes that follow from its extrusion, so the centre and the
        // point one unit above it are both turned into the drawing's axes.
        const Matrix4 axes = ArbitraryAxes(entity.extrusion.value_or(Vec3{}));
        piece.arcAxis = {axes * entity.points[0], axes * (entity.points[0] + Vec3{0, 0, 1})};
    }
    return piece;
}

void BuildRegions(TTsrnBase& state, std::vector<RegionBlock> regions) {
    // Matching needs the pieces of all regions at their drawn size, so it has to finish before
    // BuildRegion enlarges and tidies any of them.
    MatchSharedOutlines(regions);
    for (RegionBlock& region : regions) {
        if (!state.Failed()) BuildRegion(state, region);
    }
}

}  // namespace tsrn::dxf
