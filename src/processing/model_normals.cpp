#include "processing/model_normals.h"

#include "core/state.h"
#include "processing/face_orientation.h"
#include "processing/face_picking.h"

namespace tsrn {
namespace {

bool TakesClicks(const tag_LAYER_DATA& layer, const ToolState& tools) {
    return layer.output && tools.alignMode && (tools.alignShowAll || &layer == tools.alignLayer);
}

void ApplyClick(Geometry& mesh, int face, const ToolState& tools) {
    if (tools.alignFlipOne) return FlipFace(mesh, mesh.faces[face], EdgeDirections::FollowCorners);
    FlipPatch(mesh, face);
}

}  // namespace

void ModelNormals::AlignAllSurfaceNormals() {
    const ScopedHourglass hourglass(state());
    state().ShowStatusText("Align Surface Normals");
    std::vector<Geometry*> meshes;
    for (tag_LAYER_DATA& layer : model().layers) {
        if (!layer.output) continue;
        for (tag_DXF_DATA& record : layer.records()) meshes.push_back(&record);
    }
    AlignSurfaceNormals(meshes, OpenPatches::AsMost);
    state().CheckForUserAbort();
    model().refreshFlag = Refresh::Everything;
    state().ClearStatusText();
}

void ModelNormals::AlignOrHighlightFaceAt(int x, int y) {
    const ScopedHourglass hourglass(state());
    const Projection projection = state().BuildViewMatrices();
    for (const tag_LAYER_DATA& layer : model().layers) {
        const auto picked = TakesClicks(layer, model().tools) ? PickLayerFace(layer, projection, x, y) : std::nullopt;
        if (!picked) continue;
        ApplyClick(*picked->record, picked->face, model().tools);
        model().refreshFlag = Refresh::Everything;
        break;
    }
    state().RepaintView();
}

}  // namespace tsrn
