/*
 * Collects positions and boxes from vertices, and sums area, cone volume and facing over faces.
 * SurfaceSums gathers raw totals around the first usable corner it meets, and its queries derive
 * the results from them, so faces can be added in any order and from several meshes.
 */
#include "core/geometry_measures.h"

#include <algorithm>

#include "core/vector_maths.h"

namespace tsrn {

std::vector<Vec3> PositionsOf(const Geometry& geometry) {
    std::vector<Vec3> positions;
    positions.reserve(geometry.vertexCount());
    for (const tag_FVECTOR& vertex : geometry.vertices) positions.push_back(vertex.position);
    return positions;
}

void AddVertices(BoxBuilder& builder, const Geometry& geometry) {
    for (const tag_FVECTOR& vertex : geometry.vertices) builder.Add(vertex.position);
}

Box BoxAround(std::span<const Vec3> points) {
    BoxBuilder builder;
    for (const Vec3& point : points) builder.Add(point);
    return builder.box();
}

Box BoxAround(const Geometry& geometry) {
    BoxBuilder builder;
    AddVertices(builder, geometry);
    return builder.box();
}

// Needs at least one point. If all coincide, the indices are all 0; if all lie on one line, the
// third has no area to gain and the triangle is degenerate.
std::array<std::size_t, 3> ChooseAnchors(std::span<const Vec3> points) {
    const auto farthest = [&](auto distance) -> std::size_t {
        return std::ranges::max_element(points, {}, distance) - points.begin();
    };
    const Vec3& a = points.front();
    const std::size_t b = farthest([&](const Vec3& p) { return PointDistance(p, a); });
    return {0, b, farthest([&](const Vec3& p) { return VectorLength(CrossProduct(p - a, points[b] - a)); })};
}

double ConeVolume(const Geometry& mesh, const tag_CONNECT& face, const Vec3& apex) {
    constexpr double kTetrahedraInParallelepiped = 6;
    const auto [a, b, c] = CornerPositions(mesh, face);
    // The product takes c before b because the corners run clockwise. With the apex at the origin
    // and corners (1,0,0), (0,0,1), (0,1,0), it gives +1/6.
    return DotProduct(a - apex, CrossProduct(c - apex, b - apex)) / kTetrahedraInParallelepiped;
}

Vec3 AreaVector(const Geometry& mesh, const tag_CONNECT& face) {
    const auto [a, b, c] = CornerPositions(mesh, face);
    return CrossProduct(c - a, b - a) / 2;
}

void SurfaceSums::Add(const Geometry& mesh, const tag_CONNECT& face) {
    if (!mesh.HasCorners(face)) return;
    const auto [a, b, c] = CornerPositions(mesh, face);
    if (!origin_) origin_ = a;
    const Vec3 facing = AreaVector(mesh, face);
    const double area = VectorLength(facing);
    area_ += area;
    volume_ += ConeVolume(mesh, face, *origin_);
    facing_ += facing;
    // Each face's centre counts by its area, so that dividing by the total area gives the
    // surface's centre relative to the origin.
    moment_ += ((a + b + c) / 3 - *origin_) * area;
}

void SurfaceSums::Add(const Geometry& mesh) {
    for (const tag_CONNECT& face : mesh.faces) Add(mesh, face);
}

bool SurfaceSums::IsBalanced() const {
    constexpr double kRounding = 1e-4;
    // The limit scales with the area, so model size does not matter. Without any faces the test
    // holds, as 0 <= 0.
    return VectorLength(facing_) <= kRounding * area_;
}

double SurfaceSums::volume() const {
    // Moves the apex from the origin point to the surface's centre without visiting the faces
    // again. For a closed surface the facing sum is zero and the correction vanishes.
    return area_ > 0 ? volume_ - DotProduct(moment_ / area_, facing_) / 3 : 0;
}

bool SurfaceSums::HasVolume() const {
    constexpr double kRounding = 1e-12;
    // Area to the power 1.5 grows like a volume, which keeps the limit independent of scale.
    return std::isfinite(volume()) && std::abs(volume()) > kRounding * area_ * std::sqrt(area_);
}

}  // namespace tsrn
