/*
 * Starts and ends the editing of single vertices, and keeps the copies that undo it. Beginning
 * hangs a second record, `linked`, on each record to hold its old vertices; the faces with their
 * normals join that copy once BackUpNormals is called. The undo functions put positions back by
 * index, for the marked vertices, one layer or all layers, and normals by matching corners. Ending
 * drops the copies before any records are merged.
 */
#include "tools/editing/vertex_editing.h"

#include "core/hooks.h"
#include "core/state.h"

namespace tsrn {
namespace {

void FreeVertexBackups(RecordList& records) {
    for (tag_DXF_DATA& record : records) record.linked.reset();
}

void SaveVertexBackups(RecordList& records) {
    // If memory runs out part way, the copies already made are freed too and the tool still
    // starts. The undo functions take a null `linked` as nothing to restore.
    try {
        for (tag_DXF_DATA& record : records) {
            record.linked = std::make_unique<tag_DXF_DATA>();
            record.linked->vertices = record.vertices;
        }
    } catch (const std::bad_alloc&) {
        FreeVertexBackups(records);
    }
}

/// For the corners at the chosen vertices. A face whose edge was divided meanwhile has only some of its old corners.
template <class Chosen>
void RestoreNormals(tag_DXF_DATA& record, Chosen isChosen) {
    // Needs a non-null `linked`, which VertexBackup has checked for the callers. A copy whose
    // normals were never backed up has no faces, so the loop does not run.
    for (int index = 0; index < std::min(record.faceCount(), record.linked->faceCount()); ++index) {
        tag_CONNECT& face = record.faces[index];
        const tag_CONNECT& old = record.linked->faces[index];
        for (int k = 0; k < 3; ++k) {
            // Corners are matched by vertex number, not by place. If a face was 4, 7, 9 and is now
            // 4, 12, 9, the search for 12 gives 3 and that corner keeps its present normal.
            const auto corner = std::ranges::find(old.c, face.c[k]) - old.c.begin();
            if (corner < 3 && isChosen(face.c[k])) face.normal[k] = old.normal[corner];
        }
    }
}

void RestoreLayer(Editor& editor, tag_LAYER_DATA& layer) {
    for (tag_DXF_DATA& record : layer.records()) {
        const tag_FVECTORS* backup = VertexBackup(record);
        if (!backup) continue;
        record.vertices = *backup;
        RestoreNormals(record, [](int) { return true; });
    }
    editor.MarkChanged(&layer);
}

}  // namespace

void BeginVertexEdit(Editor& editor) {
    const ScopedHourglass hourglass(editor.state);
    hooks::OnEditTool10Begin();
    editor.state.CountLayerData();
    SaveVertexBackups(editor.model.dxfDataList);

    tag_LAYER_DATA* layer = editor.tools.editLayer;
    if (!layer || !layer->hasData) {
        const std::vector<tag_LAYER_DATA*> used = editor.state.BuildLayersList();
        layer = used.empty() ? nullptr : used.front();
    }
    editor.tools.editTool = EditTool::Vertex;
    editor.SetEditLayer(layer);
    editor.model.refreshFlag = Refresh::Everything;
    editor.state.RedrawView();
    hooks::OnEditTool10BeginDone();
}

void EndVertexEdit(Editor& editor) {
    TTsrnBase& state = editor.state;
    const ScopedHourglass hourglass(state);
    editor.SetEditedRecord(nullptr);
    editor.tools.editTool = EditTool::None;
    editor.SetPickAction(PickAction::None);
    FreeVertexBackups(editor.model.dxfDataList);

    if (editor.model.outlineDataList.empty()) state.MergeEntitiesOnEachLayer({.includeHidden = true});
    state.CalculateExtents();
    state.CalculateCenter();
    state.CountLayerData();
    state.UpdateLayerBounds(editor.model.dxfDataList);
    editor.model.refreshFlag = Refresh::Everything;
    state.RedrawView();
    hooks::OnEditTool10End();
}

tag_FVECTORS* VertexBackup(tag_DXF_DATA& record) {
    // Positions are restored by index, so a copy of 8 vertices is of no use to a record that now
    // has 9.
    return record.linked && record.linked->vertexCount() == record.vertexCount() ? &record.linked->vertices : nullptr;
}

void BackUpNormals(tag_DXF_DATA& record) {
    // The first call wins. A later one would overwrite the original normals with ones that have
    // already been changed.
    if (!record.linked || !record.linked->faces.empty()) return;
    record.linked->faces = record.faces;
    record.linked->normalsMode = record.normalsMode;
}

void UndoSelectedVertices(Editor& editor) {
    const EditSelection* pick = editor.pick();
    const tag_FVECTORS* backup = pick ? VertexBackup(pick->record) : nullptr;
    if (!backup) return;
    pick->ForEachMarked([&](Vec3& position, int vertex) { position = (*backup)[vertex].position; });
    // A face can have marked and unmarked corners; the unmarked ones keep their present normals.
    RestoreNormals(pick->record, [&](int vertex) { return pick->IsMarked(vertex); });
    editor.ShowChange();
}

void UndoLayerVertices(Editor& editor) {
    if (editor.tools.editLayer) RestoreLayer(editor, *editor.tools.editLayer);
    editor.state.RedrawView();
}

void UndoAllLayerVertices(Editor& editor) {
    for (tag_LAYER_DATA& layer : editor.model.layers) RestoreLayer(editor, layer);
    editor.state.RedrawView();
}

}  // namespace tsrn
