#include "core/geometry_measures.h"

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

double ConeVolume(const Geometry& mesh, const tag_CONNECT& face, const Vec3& apex) {
    constexpr double kTetrahedraInParallelepiped = 6;
    const auto [a, b, c] = CornerPositions(mesh, face);
    return DotProduct(a - apex, CrossProduct(c - apex, b - apex)) / kTetrahedraInParallelepiped;
}

double EnclosedVolume(const Geometry& mesh, const Vec3& apex) {
    double volume = 0;
    for (const tag_CONNECT& face : mesh.faces) volume += ConeVolume(mesh, face, apex);
    return volume;
}

}  // namespace tsrn
