/*
 * Turns faces over for the whole model or at a click. The first way gathers the meshes of the
 * output layers, judges from their shape whether the model should face upward, and passes that to
 * `AlignSurfaceNormals` as the rule for open patches. The second way picks a face under the mouse
 * and flips it or its patch. Both ask for a full refresh once they have changed faces.
 */
#include "processing/model_normals.h"

#include "core/geometry_measures.h"
#include "core/state.h"
#include "core/vector_maths.h"
#include "processing/face_orientation.h"
#include "processing/face_picking.h"

namespace tsrn {
namespace {

bool TakesClicks(const tag_LAYER_DATA& layer, const ToolState& tools) {
    return layer.output && tools.alignMode && (tools.alignShowAll || &layer == tools.alignLayer);
}

/// Whether the model is a terrain or a plan: it is mostly level, and flat or with nothing above anything else.
bool LooksUp(std::span<const Geometry* const> meshes) {
    constexpr double kRounding = 1e-4;
    BoxBuilder box;
    double area = 0;
    double shownFromAbove = 0;
    for (const Geometry* mesh : meshes) {
        AddVertices(box, *mesh);
        for (const tag_CONNECT& face : mesh->faces) {
            if (!mesh->HasCorners(face)) continue;
            const Vec3 facing = AreaVector(*mesh, face);
            area += VectorLength(facing);
            shownFromAbove += std::abs(facing.z);
        }
    }
    const Vec3 size = box.box().Size();
    const bool isFlat = size.z < kRounding * std::max(size.x, size.y);
    // Faces above one another add up to more than the box's footprint: a closed slab of 10 by 10
    // shows 200 over a footprint of 100, so it fails unless it is flat. Without any face the first
    // comparison is 0 > 0 and the answer is no.
    return shownFromAbove > kLevelShare * area && (isFlat || shownFromAbove < (1 + kRounding) * size.x * size.y);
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
    AlignSurfaceNormals(meshes, LooksUp(meshes) ? OpenPatches::Upward : OpenPatches::AsMost);
    state().CheckForUserAbort();
    model().refreshFlag = Refresh::Everything;
    state().ClearStatusText();
}

void ModelNormals::AlignOrHighlightFaceAt(int x, int y) {
    const ScopedHourglass hourglass(state());
    const Projection projection = state().BuildViewMatrices();
    for (const tag_LAYER_DATA& layer : model().layers) {
        const auto picked = TakesClicks(layer, model().tools) ? PickLayerFace(layer, projection, x, y) : std::nullopt;
        // Layers are tried in list order and the first hit ends the search, so one click turns one
        // face or one patch.
        if (!picked) continue;
        ApplyClick(*picked->record, picked->face, model().tools);
        model().refreshFlag = Refresh::Everything;
        break;
    }
    state().RepaintView();
}

}  // namespace tsrn
