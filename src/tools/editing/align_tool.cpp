/*
 * Switches the align mode and carries out its commands on the model. The mode and the editing
 * tools exclude each other: turning it on first ends the active tool, and stopping the tools first
 * turns it off. The flags live in the model's tool state, so a command changes them there and then
 * asks for a new view where it shows.
 */
#include "tools/editing/align_tool.h"

#include <algorithm>

#include "core/state.h"
#include "tools/editing/bevel_editing.h"
#include "tools/editing/vertex_editing.h"

namespace tsrn {

bool AlignTool::MayAlign() const {
    return model().HasEditableGeometry() && model().tools.editTool == EditTool::None && !model().tools.reducing;
}

bool AlignTool::IsAligning() const {
    return MayAlign() && model().tools.alignMode;
}

void AlignTool::StopActiveEditTool() {
    // The two methods call each other without going round in circles: this one toggles only when
    // the mode is on, and toggling comes back here only when it is off.
    if (model().tools.alignMode) ToggleAlignMode();
    if (model().tools.editTool == EditTool::None) return;
    Editor editor(state());
    editor.tools.IsEditingInPlane() ? ExtrudeNow(editor) : EndVertexEdit(editor);
}

void AlignTool::ToggleAlignMode() {
    ToolState& tools = model().tools;
    if (!tools.alignMode) StopActiveEditTool();
    // Tested after the stop above, since an open editing tool would make it fail.
    if (!MayAlign()) return;

    tools.alignMode = !tools.alignMode;
    model().refreshFlag = Refresh::Everything;
    if (!tools.alignMode) {
        tools.alignLayer = nullptr;
        state().RedrawView();
        return;
    }
    // If no layer has data, the pointer stays null.
    if (!tools.alignLayer) {
        const LayerList& layers = model().layers;
        const auto used = std::find_if(layers.begin(), layers.end(), std::mem_fn(&tag_LAYER_DATA::hasData));
        if (used != layers.end()) tools.alignLayer = &*used;
    }
    state().UpdateView();
}

void AlignTool::PresetNormals() {
    if (!IsAligning()) return;
    if (!state().batch && state().ShowMessageBox("Preset surface normals for all layers?", "Surface Normals",
                                                 MessageIcon::Question, MessageButtons::YesNo) != Answer::Yes) {
        return;
    }
    state().AlignAllSurfaceNormals();
    model().refreshFlag = Refresh::Everything;
    state().UpdateView();
}

void AlignTool::ToggleAlignShowAll() {
    model().tools.alignShowAll = !model().tools.alignShowAll;
    if (IsAligning()) state().UpdateView();
}

void AlignTool::ToggleAlignFlipOne() {
    model().tools.alignFlipOne = !model().tools.alignFlipOne;
}

}  // namespace tsrn
