#include "tools/pseudo2d/surface_solid.h"

#include <numeric>

#include "core/geometry_measures.h"
#include "core/matrix.h"
#include "processing/face_orientation.h"
#include "processing/mesh_edges.h"
#include "processing/terrain/solid_from_surface.h"
#include "tools/position_backup.h"

namespace tsrn {
namespace {

/// For each edge, the one that stands for all that faces connect it with.
std::vector<int> ShellOfEachEdge(const Geometry& mesh) {
    std::vector<int> shell(mesh.edgeCount());
    std::iota(shell.begin(), shell.end(), 0);
    const auto root = [&](int edge) {
        while (shell[edge] != edge) edge = shell[edge] = shell[shell[edge]];
        return edge;
    };
    for (const tag_CONNECT& face : mesh.faces) {
        const int first = root(face.e[0]);
        for (const int edge : face.e) shell[root(edge)] = first;
    }
    for (int edge = 0; edge < mesh.edgeCount(); ++edge) shell[edge] = root(edge);
    return shell;
}

}  // namespace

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
        solid.vertices[count + vertex].position = Place(surface.vertices[vertex].position, Skin::Second);
    }
    return true;
}

void TurnFacesOutward(Geometry& solid) {
    RemoveBadEdgesAndFaces(solid);
    AlignSurfaceNormals(solid);
    const std::vector<int> shellOf = ShellOfEachEdge(solid);
    std::vector<double> volumes(shellOf.size());
    for (const tag_CONNECT& face : solid.faces) {
        const int shell = shellOf[face.e[0]];
        const Vec3& apex = solid.vertices[solid.edges[shell].vertex0].position;
        volumes[shell] += ConeVolume(solid, face, apex);
    }
    for (tag_CONNECT& face : solid.faces) {
        if (face.quadHead != QuadHead::Second && volumes[shellOf[face.e[0]]] < 0) FlipFace(solid, face);
    }
}

}  // namespace tsrn
