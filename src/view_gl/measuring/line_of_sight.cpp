/*
 * Finds where a segment first meets the model's faces, and refines a pixel's pick to a point on
 * the face itself. Ordinary records are searched face by face, while a landscape offers only the
 * grid cells along the segment. Each candidate passes one shared test that shortens the reach with
 * every hit, so the last hit kept is the nearest.
 */
#include "view_gl/measuring/line_of_sight.h"

#include "core/geometry_measures.h"
#include "core/intersection.h"
#include "core/state.h"
#include "core/vector_maths.h"

namespace tsrn {
namespace {

using Triangle = std::array<Vec3, 3>;

// True proves that the triangle misses any segment inside the box; false proves nothing. Touching
// the box counts as not beside it.
bool LiesBesideBox(const Triangle& triangle, const Box& box) {
    for (int axis = 0; axis < 3; ++axis) {
        const auto [low, high] = std::minmax({triangle[0][axis], triangle[1][axis], triangle[2][axis]});
        if (high < box.min[axis] || low > box.max[axis]) return true;
    }
    return false;
}

/// The point of the triangle that is nearest to a point of its plane.
Vec3 NearestInTriangle(const Vec3& point, const Triangle& triangle) {
    if (IsPointInTriangle(point, triangle[0], triangle[1], triangle[2])) return point;
    std::vector<Vec3> candidates;
    for (int side = 0; side < 3; ++side) {
        const auto foot = ClosestPointOnSegment(point, triangle[side], triangle[(side + 1) % 3]);
        if (foot) candidates.push_back(foot->point);
    }
    // The corners keep the list from being empty when no side gives a foot; the minimum of an
    // empty range is undefined.
    candidates.insert(candidates.end(), triangle.begin(), triangle.end());
    return std::ranges::min(candidates, {}, [&](const Vec3& candidate) { return PointDistance(point, candidate); });
}

/// Calls `visit(triangle, number)` for the two triangles of each cell that lies under or over a segment, from the
/// south.
template <class Visit>
void VisitGroundAlong(const tag_LANDSCAPE& landscape, const Vec3& from, const Vec3& to, Visit visit) {
    constexpr double kSlack = 1e-5;  // A triangle reaches a little over its border.
    const GridWindow& clip = landscape.clip;
    if (clip.columns() < 2 || clip.rows() < 2) return;
    // Everything is counted in cells.
    const double x0 = from.x / landscape.spacingX, x1 = to.x / landscape.spacingX;
    const double y0 = from.y / landscape.spacingY, y1 = to.y / landscape.spacingY;
    const auto between = [](double a, double b, int first, int last) {
        return std::pair(TruncateWithin(std::min(a, b) - kSlack, first, last),
                         TruncateWithin(std::max(a, b) + kSlack, first, last));
    };
    // For a level segment the division gives minus or plus infinity, which the clamp turns into 0
    // or 1, so the row is searched over the segment's full width.
    const auto xAt = [&](double y) { return std::lerp(x0, x1, std::clamp((y - y0) / (y1 - y0), 0.0, 1.0)); };
    const auto [firstRow, lastRow] = between(y0, y1, clip.firstRow, clip.lastRow - 1);
    // Going from (0.5, 0.5) to (3.5, 2.5) in cells visits rows 0 to 2. In row 1 the segment runs
    // from x 1.25 to 2.75, so only columns 1 and 2 are visited.
    for (int row = firstRow; row <= lastRow; ++row) {
        const auto [firstColumn, lastColumn] =
            between(xAt(row - kSlack), xAt(row + 1 + kSlack), clip.firstColumn, clip.lastColumn - 1);
        for (int column = firstColumn; column <= lastColumn; ++column) {
            const Vec3 southEast = landscape.Position(column + 1, row);
            const Vec3 northWest = landscape.Position(column, row + 1);
            // Counted over the whole landscape, not the clip window, so that clipping does not
            // renumber faces. With 5 grid columns, row 1 and column 2 give 2 * (1 * 4 + 2) = 12,
            // and 13 for the second triangle.
            const int number = 2 * (row * (landscape.columns - 1) + column);
            visit(Triangle{southEast, landscape.Position(column, row), northWest}, number);
            visit(Triangle{northWest, landscape.Position(column + 1, row + 1), southEast}, number + 1);
        }
    }
}

}  // namespace

std::optional<FaceHit> IntersectLineWithMesh(TTsrnBase& state, const Vec3& from, const Vec3& to, double minimumDistance,
                                             const std::function<bool(const FacePick&)>& counts) {
    constexpr double kTouching = 1e-12;
    BoxBuilder ends;
    ends.Add(from);
    ends.Add(to);
    const Box box = ends.box();
    const double length = PointDistance(from, to);
    // Grows with the coordinates, as their rounding does: a length of 1,000,000 gives 0.000001.
    const double margin = kTouching * std::max({1.0, VectorLength(from), VectorLength(to)});

    std::optional<FaceHit> nearest;
    double reach = length - margin;
    const auto meet = [&](const Triangle& triangle, const FacePick& face) {
        if (LiesBesideBox(triangle, box) || !counts(face)) return;
        const auto& [a, b, c] = triangle;
        const Vec3 normal = FaceNormal(a, b, c);
        // But for rounding, a line along a flat ground or wall lies in it.
        if (std::abs(DotProduct(normal, to - from)) < margin) return;
        const std::optional<PointOnLine> hit = IntersectLinePlane(from, to, a, normal);
        // Without a crossing the distance is 0, which fails the first test below, so `hit` is not
        // read when empty.
        const double distance = hit ? hit->t * length : 0;
        if (distance > std::max(margin, minimumDistance) && distance < reach &&
            IsPointInTriangle(hit->point, a, b, c)) {
            reach = distance;
            nearest = {hit->point, face};
        }
    };
    const tag_LAYER_DATA* terrain = state.LandscapeLayer();
    tag_DXF_DATA* outline = terrain ? terrain->firstRecord() : nullptr;
    for (tag_DXF_DATA& record : state.model().dxfDataList) {
        // The outline's own faces are skipped because the landscape's cells stand for them.
        if (&record == outline) continue;
        for (int index = 0; index < record.faceCount(); ++index) {
            const tag_CONNECT& face = record.faces[index];
            if (record.HasCorners(face)) meet(CornerPositions(record, face), {&record, index});
        }
    }
    if (outline) {
        VisitGroundAlong(state.model().landscape, from, to,
                         [&](const Triangle& triangle, int face) { meet(triangle, {outline, face}); });
    }
    return nearest;
}

std::optional<FaceHit> PickPointOnFace(TTsrnBase& state, PixelPoint pixel, const LayerPick& pick) {
    const ScopedHourglass hourglass(state);
    if (state.model().hasLandscape) {
        // As far past the picked point as that is past the half-depth point: 10 and 18 give 26.
        // The true crossing thus falls inside the segment even if the depth was coarse.
        const Vec3 beyond = pick.point * 2 - pick.halfDepthPoint;
        return IntersectLineWithMesh(state, pick.halfDepthPoint, beyond, 0,
                                     [&](const FacePick& face) { return face.record->layer() == pick.layer; });
    }
    const std::optional<FacePick> face = state.PickFace(*pick.layer, pixel);
    if (!face) return std::nullopt;
    const Triangle triangle = CornerPositions(*face->record, face->record->faces[face->face]);
    const Vec3 normal = FaceNormal(triangle[0], triangle[1], triangle[2]);
    std::optional<PointOnLine> hit = IntersectLinePlane(pick.halfDepthPoint, pick.point, triangle[0], normal);
    // When the line of sight gives no crossing, the picked point is moved along the normal onto
    // the plane instead.
    if (!hit) hit = IntersectLinePlane(pick.point, pick.point + normal, triangle[0], normal);
    if (!hit) return std::nullopt;
    // The pick is only as fine as a pixel, so near an edge the crossing can fall just outside the
    // triangle.
    return FaceHit{NearestInTriangle(hit->point, triangle), *face};
}

}  // namespace tsrn
