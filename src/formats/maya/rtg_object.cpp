/*
 * Turns one parsed object into a geometry record on the layer of its name. BuildRtgObject takes
 * over the vertices, adds the polygons by their indices, builds the edges from the resulting faces
 * and swaps the axes last. A polygon holds no indices of its own: it takes the next run of the
 * object's shared lists, so the polygons must be walked in file order.
 */
#include "formats/maya/rtg_object.h"

#include <algorithm>

#include "core/state.h"
#include "processing/drawing/object_axes.h"
#include "processing/material_setters.h"
#include "processing/mesh_edges.h"
#include "processing/primitives/record_placement.h"
#include "processing/triangulation/polygon_intake.h"

namespace tsrn::maya {
namespace {

void ApplyMaterial(const tag_RTG_MATERIAL& source, tag_MATERIAL& material) {
    SetMaterialColor(material, source.diffuse);
    SetMaterialSecondColor(material, source.emission);
    SetMaterialAmbientColor(material, source.ambient);
    SetMaterialSpecularColor(material, source.specular);
    material.shininess = source.shininess;
    SetMaterialTransparency(material, source.transparency);
    SetMaterialTextureFile(material, source.textureFile.empty() ? source.textureName : source.textureFile);
}

/// Ends at the first index that names no texture coordinate.
void LookUpUvs(const RtgObject& object, std::span<const int> indices, std::vector<Uv>& uvs) {
    uvs.clear();
    for (const int index : indices) {
        // The cast makes a negative index huge, so one test covers both ends: with 8 coordinates,
        // -1 is refused just like 8.
        if (static_cast<std::size_t>(index) >= object.uvs.size()) return;
        uvs.push_back(object.uvs[index]);
    }
}

void AddPolygons(TTsrnBase& state, const RtgObject& object, Geometry& mesh) {
    PolygonIntake intake(state, mesh, IntakeEdges::None);
    std::vector<Uv> uvs;
    RtgObject::Runs start;
    for (const RtgObject::Runs& runs : object.polygons) {
        if (state.Failed()) return;
        auto corners = std::span(object.vertexIndices).subspan(start.vertices, runs.vertices);
        LookUpUvs(object, object.hasUvSections ? std::span(object.uvIndices).subspan(start.uvs, runs.uvs) : corners,
                  uvs);
        // Both starts move on before the polygon can be skipped, as the next run begins where this
        // one ends.
        start.vertices += runs.vertices;
        start.uvs += runs.uvs;

        // No neighbours differ, so the polygon is empty or one repeated vertex, such as 5 5 5.
        if (std::ranges::adjacent_find(corners, std::not_equal_to()) == corners.end()) continue;
        // A repeated closing corner is dropped: 0 1 2 0 becomes 0 1 2, while 0 1 0 becomes 0 1 and
        // fails the next test.
        if (corners.size() > 2 && corners.front() == corners.back()) corners = corners.first(corners.size() - 1);
        if (corners.size() > 2) intake.AddPolygonToWorkArrays({.corners = corners, .uvs = uvs});
    }
}

void PlaceLocalVertices(Geometry& mesh, const Matrix4& matrix) {
    TransformGeometry(mesh, matrix);
    for (tag_FVECTOR& vertex : mesh.vertices) vertex.position = WithoutRoundingNoise(vertex.position);
}

}  // namespace

void BuildRtgObject(TTsrnBase& state, NamedLayers& layers, RtgObject object, const tag_RTG_MATERIAL* material,
                    const tag_RTG_NODE* node) {
    Geometry mesh;
    mesh.vertices = std::move(object.vertices);
    AddPolygons(state, object, mesh);
    // Leaving here, before FindOrAdd, keeps an object without faces from creating a layer.
    if (mesh.faces.empty()) return;
    BuildEdgesFromFaces(mesh);
    if (object.local && node) PlaceLocalVertices(mesh, node->matrix);

    tag_LAYER_DATA& layer = layers.FindOrAdd(object.name);
    layer.hasData = layer.output = true;
    if (material) ApplyMaterial(*material, layer.material);

    tag_DXF_DATA& record = state.AddGeometryRecord(&layer);
    record.geometry() = std::move(mesh);
    SwapRecordAxes(record);
}

}  // namespace tsrn::maya
