/*
 * Gathers what the active edit tool wants drawn over the wireframe into one EditDisplay, read from
 * the editor's session, plane view and current pick.
 */
#include "view_soft/edit_display.h"

#include "core/state.h"
#include "tools/editing/editor.h"

namespace tsrn {

EditDisplay DescribeEditDisplay(TTsrnBase& state) {
    if (state.model().tools.editTool == EditTool::None) return {};
    const Editor editor(state);
    EditDisplay display{.bevelPreview = editor.ghostOutline(),
                        .picking = true,
                        .snapPoint = editor.session.snapTarget,
                        .markOtherRecords = editor.session.snapShowOther};
    if (editor.tools.IsEditingInPlane() && editor.planeView().showGrid) {
        display.grid = EditGrid{.step = editor.planeView().gridSpacing};
    }
    if (const EditSelection* pick = editor.pick()) {
        // The display points to the record and its edge without owning them, so it must be used
        // before either is changed or freed.
        display.editRecord = &pick->record;
        display.pickedVertex = pick->pickedPosition();
        display.pickedEdge = pick->record.edges.Get(pick->selectedEdge);
        pick->ForEachMarked([&](const Vec3& position, int) { display.selectedVertices.push_back(position); });
        // The second vertex is held apart from the marked ones and may be missing, in which case
        // nothing is added.
        if (const tag_FVECTOR* second = pick->record.vertices.Get(pick->secondIndex)) {
            display.selectedVertices.push_back(second->position);
        }
    }
    return display;
}

}  // namespace tsrn
