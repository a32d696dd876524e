/*
 * Helpers for filling the model: they make layers with an empty mesh, file them by name for the
 * nodes, and spread vertex texture coordinates over face corners.
 */
#include "formats/3ds/3ds_reader.h"

#include "core/layer_names.h"
#include "core/state.h"

namespace tsrn::studio3d {

tag_DXF_DATA& AddMesh(TTsrnBase& state, std::string_view name, NameOrigin origin) {
    tag_LAYER_DATA& layer = state.AddLayer(name, origin);
    layer.hasData = layer.output = true;
    return state.AddGeometryRecord(&layer);
}

tag_DXF_DATA& AddObject(TTsrnBase& state, Scene& scene, std::string_view name) {
    tag_DXF_DATA& mesh = AddMesh(state, name, OriginOf(name));
    // A nameless object stays out of the index, so no node moves it.
    if (!name.empty()) scene.objects.Add(name, mesh.layer());
    return mesh;
}

void SetFaceUvs(tag_DXF_DATA& mesh, std::span<const Uv> vertexUvs) {
    for (tag_CONNECT& face : mesh.faces) {
        face.hasUV = true;
        for (int corner = 0; corner < 3; ++corner) {
            // The cast makes a negative index huge, so the one comparison below rejects it too.
            const auto vertex = static_cast<std::size_t>(face.c[corner]);
            if (vertex < vertexUvs.size()) face.uv[corner] = vertexUvs[vertex];
        }
    }
    mesh.layer()->hasUV = true;
}

}  // namespace tsrn::studio3d
