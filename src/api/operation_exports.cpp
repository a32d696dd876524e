/*
 * Exposes the editing operations on layers and meshes: merging, dividing, assigning face layers,
 * aligning normals and checking for watertight meshes. The exports are thin. They find the layer
 * or mesh, test whether the model is in a fit state, convert the host's numbers and hand over to
 * the processing code or the state. Operations on one mesh share a helper that gives 0 if there is
 * no complete mesh, and operations that replace or merge records first end the active editing tool
 * or close the tool windows.
 */
#include "tsrn/operations.h"

#include "api/lookup.h"
#include "core/model_change.h"
#include "processing/face_orientation.h"
#include "processing/operations/face_division.h"
#include "processing/operations/layer_merge.h"
#include "processing/operations/material_commands.h"
#include "processing/operations/triangle_division.h"
#include "processing/operations/watertight_check.h"

using namespace tsrn;

namespace {

template <class Body>
void CallWhenIdle(Body body) {
    api::Call([&](TTsrnBase& state) {
        // A busy model makes the call a silent no-op. The exports built on this have no result
        // that could tell the host so.
        if (state.model().IsIdle()) body(state);
    });
}

/// Runs the body on a layer's mesh once that is complete. Else gives 0.
template <class Body>
int CallOnMesh(const char* layerName, Body body) {
    return api::ChangeRecord(layerName, RecordKind::Mesh, [&](TTsrnBase& state, tag_DXF_DATA& mesh) -> int {
        return mesh.IsMesh() ? body(state, mesh) : 0;
    });
}

/// A division replaces records, to which an editing tool may point.
void DivideMesh(const char* layerName, void (*divide)(TTsrnBase&, tag_DXF_DATA&)) {
    // The tool is stopped in a call of its own, before the name is looked up. The mesh is thus
    // found only after the tool has let go, and a name that matches nothing still ends the tool.
    api::Call([](TTsrnBase& state) {
        if (state.model().tools.editTool != EditTool::None) state.StopActiveEditTool();
    });
    CallOnMesh(layerName, [&](TTsrnBase& state, tag_DXF_DATA& mesh) {
        divide(state, mesh);
        // Only there because CallOnMesh wants a number. DivideMesh itself reports nothing.
        return 1;
    });
}

int SetFaceLayers(const char* layerName, api::Elements faces, const TsrnLayer* targets) {
    return CallOnMesh(layerName, [&](TTsrnBase& state, tag_DXF_DATA& mesh) {
        return faces.ForEach(mesh.faceCount(), targets, 1, [&](int face, const TsrnLayer* target) {
            // The host speaks in layer ids, while a face keeps what FindById gives for one, so the
            // id is translated for each face.
            mesh.faces[face].faceLayer = state.model().layers.FindById(*target);
        });
    });
}

}  // namespace

void Tsrn_MergeVertices(int useTolerance, const double tolerance[3]) {
    api::Call([&](TTsrnBase& state) {
        if (!state.model().HasEditableGeometry()) return;
        if (state.model().tools.editTool != EditTool::None) state.StopActiveEditTool();
        // The tolerance is stored in the state and outlives this call. With useTolerance set but a
        // null array, the merge uses the one already stored there.
        if (useTolerance && tolerance) state.mergeTolerance = {tolerance[0], tolerance[1], tolerance[2]};
        // Declared before the merge and alive to the end of the body, so that the merge and the
        // recount both fall within the one change.
        const ModelChange change(state.model());
        state.MergeEntitiesOnEachLayer({.redraw = true, .useMergeTolerance = useTolerance != 0});
        // Merging alters the number of vertices, which leaves the earlier counts out of date.
        state.CountLayerData();
    });
}

void Tsrn_MergeObjects(int mode) {
    api::Call([&](TTsrnBase& state) {
        state.CloseToolWindows();
        // A mode that is neither of the two named ones is not refused but falls through to merging
        // by material.
        MergeLayers(state, mode == TSRN_MERGE_SELECTED ? MergedLayers::Selected
                           : mode == TSRN_MERGE_ALL    ? MergedLayers::All
                                                       : MergedLayers::SameMaterial);
    });
}

void Tsrn_MakeQuads() {
    api::Call([](TTsrnBase& state) { state.MakeQuads(); });
}

void Tsrn_DeleteQuads() {
    api::Call([](TTsrnBase& state) { state.DeleteQuads(); });
}

void Tsrn_DivideTriangles(const char* layer, int mode) {
    api::ChangeLayerInSeries(layer, Tidying::Counts, [&](TTsrnBase& state, tag_LAYER_DATA& found) {
        DivideTriangles(state, found,
                        static_cast<TriangleDivision>(std::clamp(mode, TSRN_DIVIDE_IN_3, TSRN_DIVIDE_IN_6)));
        // The counts are renewed before the redraw, so the view is not drawn with those from
        // before the division.
        api::TidyModel(state, Tidying::Counts);
        state.model().refreshFlag = Refresh::Everything;
        state.RedrawView();
        return true;
    });
}

void Tsrn_DivideFaceColors(const char* layer) {
    DivideMesh(layer, DivideFaceColors);
}

int Tsrn_SetFaceLayerPointer(int face, const char* layer, TsrnLayer target) {
    // The address of the parameter serves as an array of one target. It is valid because the work
    // is done before this function returns.
    return SetFaceLayers(layer, api::Elements::One(face), &target);
}

int Tsrn_SetAllFaceLayerPointers(const char* layer, int count, const TsrnLayer* targets) {
    // Here targets is an array, with its length given by count, where the single version above
    // passes one value.
    return SetFaceLayers(layer, api::Elements::First(count), targets);
}

void Tsrn_DivideFaceLayerPointers(const char* layer) {
    DivideMesh(layer, DivideFaceLayerPointers);
}

void Tsrn_Set_White_For_UV_Layers() {
    api::Call(SetWhiteForUvLayers);
}

void Tsrn_Invert_All_Layer_Transparencies() {
    api::Call(InvertLayerTransparencies);
}

void Tsrn_Make_All_Layers_Opaque() {
    api::Call(MakeAllLayersOpaque);
}

void Tsrn_AlignActivate() {
    api::Call([](TTsrnBase& state) {
        if (state.model().HasEditableGeometry()) state.ToggleAlignMode();
    });
}

void Tsrn_AlignPresetNormals() {
    api::Call([](TTsrnBase& state) { state.PresetNormals(); });
}

void Tsrn_AlignShowAll() {
    api::Call([](TTsrnBase& state) { state.ToggleAlignShowAll(); });
}

void Tsrn_AlignFlipOne() {
    api::Call([](TTsrnBase& state) { state.ToggleAlignFlipOne(); });
}

void Tsrn_AlignSelectLayer(const char* layer) {
    api::CallOnLayer(layer, [](TTsrnBase& state, tag_LAYER_DATA& found) {
        // Outside align mode the choice is ignored and not remembered for later.
        if (!state.model().HasEditableGeometry() || !state.model().tools.alignMode) return;
        // The address of the layer itself is kept, not its id, so it holds only as long as that
        // layer exists.
        state.model().tools.alignLayer = &found;
        state.UpdateView();
    });
}

TsrnLayer Tsrn_AlignDoLayerFlip(const char* layer) {
    return CallOnMesh(layer, [](TTsrnBase& state, tag_DXF_DATA& mesh) {
        FlipRecordFaces(mesh);
        // Set before the update, since flipping changes the faces themselves and not just the
        // point of view.
        state.model().refreshFlag = Refresh::Everything;
        state.UpdateView();
        return mesh.layer()->id();
    });
}

int Tsrn_Check_For_Watertight_Meshes() {
    return api::Call(TSRN_MESHES_UNCHECKED, [](TTsrnBase& state) {
        // A busy model is answered with NothingToCheck and is not scanned. TSRN_MESHES_UNCHECKED
        // is a different answer, the fallback that is handed to Call.
        return state.model().IsIdle() ? CheckForWatertightMeshes(state.model()) : Watertightness::NothingToCheck;
    });
}

int Tsrn_Check_For_Water_Tight_Meshes() {
    // A second spelling of the same export. It forwards, so the two can't drift apart.
    return Tsrn_Check_For_Watertight_Meshes();
}

void Tsrn_Make_Edges_For_Holes_Layer() {
    CallWhenIdle(MakeEdgesForHolesLayer);
}

void Tsrn_Make_Edges_For_Shared_Edges_Layer() {
    CallWhenIdle(MakeEdgesForSharedEdgesLayer);
}

void Tsrn_Remove_Layers_Watertight_Check() {
    CallWhenIdle(RemoveWatertightCheckLayers);
}

void Tsrn_Remove_Layers_Water_Tight_Check() {
    Tsrn_Remove_Layers_Watertight_Check();
}
