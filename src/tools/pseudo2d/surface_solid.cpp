/*
 * Gives a surface a second skin and sets the distance between the two. Heights are reckoned in the
 * plane's frame, and the points are then turned back to world coordinates. `FindDepthRange` must
 * have seen all the surfaces before a flat skin is placed, since its height comes from their
 * common box.
 */
#include "tools/pseudo2d/surface_solid.h"

#include "core/matrix.h"
#include "processing/mesh_edges.h"
#include "terrain/from_mesh/solid_from_surface.h"
#include "tools/position_backup.h"

namespace tsrn {

SkinLayout::SkinLayout(const SkinSettings& settings, const Matrix4& worldToPlane)
    : settings_(settings), toPlane_(worldToPlane), toWorld_(Mat4InvertAffine(worldToPlane).value_or(Matrix4())) {}

void SkinLayout::FindDepthRange(const Geometry& surface) {
    for (const tag_FVECTOR& vertex : surface.vertices) inPlane_.Add(TransformPointCleanly(toPlane_, vertex.position));
}

Vec3 SkinLayout::Place(const Vec3& onSurface, Skin skin) const {
    const double aboveOtherSkin = skin == Skin::Second ? settings_.thickness : -settings_.thickness;
    Vec3 point = TransformPointCleanly(toPlane_, onSurface);
    if (settings_.flat == FlatSkin::Top && aboveOtherSkin > 0) point.z = inPlane_.box().max.z;
    if (settings_.flat == FlatSkin::Bottom && aboveOtherSkin < 0) point.z = inPlane_.box().min.z;
    // With a thickness of 2 and an adjustment of 1, a point at height 5 gives skins at 6 and 8.
    // With -2 the second lies at 4, and the first is the top one.
    point.z += settings_.adjustLocation + (skin == Skin::Second ? settings_.thickness : 0);
    return TransformPointCleanly(toWorld_, point);
}

Geometry SkinLayout::BuildSolid(Geometry surface) const {
    RemoveBadEdgesAndFaces(surface);
    Geometry solid = BuildSolidFaces(surface, [&](int vertex) { return surface.vertices[vertex].position; });
    MoveSkins(surface, solid);
    return solid;
}

bool SkinLayout::MoveSkins(const Geometry& surface, Geometry& solid) const {
    const int count = surface.vertexCount();
    if (solid.vertexCount() - count != count) return false;
    for (int vertex = 0; vertex < count; ++vertex) {
        solid.vertices[vertex].position = Place(surface.vertices[vertex].position, Skin::First);
        // Both skins keep the surface's vertex order: with 100 vertices, number 7 has its twin at
        // 107.
        solid.vertices[count + vertex].position = Place(surface.vertices[vertex].position, Skin::Second);
    }
    return true;
}

}  // namespace tsrn
