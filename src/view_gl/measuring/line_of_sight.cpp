#include "view_gl/measuring/line_of_sight.h"

#include "core/geometry_measures.h"
#include "core/intersection.h"
#include "core/state.h"
#include "core/vector_maths.h"

namespace tsrn {
namespace {

using Triangle = std::array<Vec3, 3>;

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
    candidates.insert(candidates.end(), triangle.begin(), triangle.end());
    return std::ranges::min(candidates, {}, [&](const Vec3& candidate) { return PointDistance(point, candidate); });
}

}  // namespace

std::optional<FaceHit> IntersectLineWithMesh(const RecordList& records, const Vec3& from, const Vec3& to,
                                             double minimumDistance,
                                             const std::function<bool(const FacePick&)>& counts) {
    constexpr double kTouching = 1e-12;
    BoxBuilder ends;
    ends.Add(from);
    ends.Add(to);
    const Box box = ends.box();
    const double length = PointDistance(from, to);
    const double margin = kTouching * std::max({1.0, VectorLength(from), VectorLength(to)});

    std::optional<FaceHit> nearest;
    double reach = length - margin;
    for (tag_DXF_DATA& record : records) {
        for (int index = 0; index < record.faceCount(); ++index) {
            if (!record.HasCorners(record.faces[index])) continue;
            const Triangle triangle = CornerPositions(record, record.faces[index]);
            if (LiesBesideBox(triangle, box) || !counts({&record, index})) continue;
            const auto& [a, b, c] = triangle;
            const std::optional<PointOnLine> hit = IntersectLinePlane(from, to, a, FaceNormal(a, b, c));
            const double distance = hit ? hit->t * length : 0;
            if (distance > std::max(margin, minimumDistance) && distance < reach &&
                IsPointInTriangle(hit->point, a, b, c)) {
                reach = distance;
                nearest = {hit->point, {&record, index}};
            }
        }
    }
    return nearest;
}

std::optional<FaceHit> PickPointOnFace(TTsrnBase& state, PixelPoint pixel, const LayerPick& pick) {
    const ScopedHourglass hourglass(state);
    const std::optional<FacePick> face = state.PickFace(*pick.layer, pixel);
    if (!face) return std::nullopt;
    const Triangle triangle = CornerPositions(*face->record, face->record->faces[face->face]);
    const Vec3 normal = FaceNormal(triangle[0], triangle[1], triangle[2]);
    std::optional<PointOnLine> hit = IntersectLinePlane(pick.halfDepthPoint, pick.point, triangle[0], normal);
    if (!hit) hit = IntersectLinePlane(pick.point, pick.point + normal, triangle[0], normal);
    if (!hit) return std::nullopt;
    return FaceHit{NearestInTriangle(hit->point, triangle), *face};
}

}  // namespace tsrn
