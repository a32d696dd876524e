/*
 * Offers a landscape grid or the model's meshes as triangle objects through one interface. The
 * constructor names the layers and, unless there is a grid, builds welded mesh lists. ObjectOf
 * then tells whether a layer is written and with what counts, and WriteVertices and WriteFaces
 * pass its contents to the caller's emitters.
 */
#include "formats/3ds/3ds_writer.h"

#include "core/export_names.h"
#include "core/state.h"
#include "formats/3ds/3ds_chunks.h"
#include "processing/writing/layer_division.h"

namespace tsrn::studio3d {
namespace {

// Shared by the limit check and the lists, so that both weld by the same rules.
MeshStyle ObjectStyle() {
    return {.corners = CornerOrder::Reversed, .uvKey = UvKey::PositionAndUv};
}

}  // namespace

bool FitsBinaryForm(TTsrnBase& state) {
    const UvWeldRules rules = UvWeldRulesOf(state, ObjectStyle());
    // Counts vertices as they will be written: one position with two different texture coordinates
    // takes two. If welding yields none, the mesh's own count stands.
    const auto writtenVertexCount = [&](const Geometry& mesh) {
        const int welded = state.options.writeTextures ? WeldVerticesUv(mesh, QuadMode::Triangles, rules).size() : 0;
        return welded > 0 ? welded : mesh.vertexCount();
    };
    return CheckWriterLimits(state, {.limit = kStudio3dsLimit, .writtenVertexCount = writtenVertexCount});
}

OutputScene::OutputScene(TTsrnBase& state, const std::optional<LandscapeOutput>& grid) : state_(state), grid_(grid) {
    tag_OBJECT_DATA& model = state.model();
    longNames_ = MakeSecondExportNames(model.layers, {.maxLength = kMaxMaterialNameLength, .noDashes = true});
    MakeUniqueExportNames(model.layers, {.maxLength = kMaxObjectNameLength, .noDashes = true});

    // `lists_` stays empty for a grid, so each method that needs the lists must test `grid_`
    // first.
    if (grid_) return;
    lists_.emplace(state, model.dxfDataList, ObjectStyle());
    lists_->WeldVerticesUv();
}

std::optional<OutputObject> OutputScene::ObjectOf(const tag_LAYER_DATA& layer) const {
    if (grid_) {
        if (&layer != &grid_->layer() || grid_->triangleCount() == 0) return std::nullopt;
        return OutputObject{layer, grid_->vertexCount(), grid_->triangleCount(), grid_->textured()};
    }
    const OutputLayer* found = lists_->Find(layer);
    if (!found || found->meshes.empty()) return std::nullopt;
    return OutputObject{layer, lists_->VertexCount(found->meshes), lists_->PolygonCount(*found), found->HasUvs()};
}

void OutputScene::ShowProgress(const OutputObject& object) const {
    state_.ShowStatusText(fmt::format("Writing 3D Studio Object:\n{:.47}", object.layer.name()),
                          StatusMode::OncePerSecond);
}

void OutputScene::WriteVertices(const OutputObject& object, const VertexEmitter& emit) const {
    if (grid_)
        return grid_->WriteLandscapeVertices([&](const GridVertex& vertex) { emit(vertex.position, &vertex.uv); });
    // The result of Find is used unchecked, here and in WriteFaces, so call these only for an
    // object that ObjectOf returned.
    lists_->WriteVertexList(lists_->Find(object.layer)->meshes,
                            [&](const ListedVertex& vertex) { emit(vertex.point, vertex.uv); });
}

void OutputScene::WriteFaces(const OutputObject& object, const FaceEmitter& emit) const {
    if (grid_) {
        return grid_->WriteLandscapeFaces([&](const GridCell& cell) {
            // Both triangles share the diagonal from se to nw and run anticlockwise seen from
            // above.
            emit(cell.sw.number, cell.se.number, cell.nw.number);
            emit(cell.se.number, cell.ne.number, cell.nw.number);
        });
    }
    lists_->WriteFaceList(*lists_->Find(object.layer), {}, [&](const ListedFace& face) {
        emit(face.corners[0].vertex, face.corners[1].vertex, face.corners[2].vertex);
    });
}

}  // namespace tsrn::studio3d
