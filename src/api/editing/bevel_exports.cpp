// The bevel tool and the outline tool.
#include "api/editing/edit_call.h"
#include "api/host_values.h"
#include "api/lookup.h"
#include "tools/editing/bevel_editing.h"
#include "tools/editing/outline_edits.h"
#include "tsrn/editing.h"

namespace tsrn::api {
namespace {

/// Null for a bad index.
bool* ExtrudeFlag(const Editor& editor, int index) {
    // Pointers to members, so that one index picks the same flag in whichever bevel set the editor
    // has: 0 is topCap, 1 upperOn, 2 bottomCap and 3 lowerOn. Hosts pass these numbers, so the
    // order has to stay.
    constexpr std::array kFlags{&tag_BEVEL_SET::topCap, &tag_BEVEL_SET::upperOn, &tag_BEVEL_SET::bottomCap,
                                &tag_BEVEL_SET::lowerOn};
    return index >= 0 && index < std::ssize(kFlags) ? &(editor.bevelSet().*kFlags[index]) : nullptr;
}

// Tested before a host's number becomes a BevelHalf, because that conversion does not reject a
// value that names no half.
bool IsHalf(int which) {
    return which == TSRN_BEVEL_UPPER || which == TSRN_BEVEL_LOWER;
}

// Runs `end` only while a ghost pick is under way. Success is read from the session afterwards, so
// a handler that leaves the pick open gives 0.
int EndGhostPick(void (*end)(Editor&)) {
    return CallEditor(kOutlineTool, 0, [&](Editor& editor) {
        if (!editor.session.ghostPick) return false;
        end(editor);
        return !editor.session.ghostPick;
    });
}

}  // namespace
}  // namespace tsrn::api

using namespace tsrn;
using namespace tsrn::api;

// Needs that no edit tool is active, an idle model and at least one outline. The answer is read
// back from the editor, so a start that does not lead into bevel editing gives 0.
int Tsrn_Extrude_Mouse() {
    return CallEditor(kNoTool, 0, [](Editor& editor) {
        if (editor.model.IsIdle() && !editor.model.outlineDataList.empty()) StartExtrudeEdit(editor);
        return editor.IsEditingBevels();
    });
}

void Tsrn_Edit_Switch_Bevels_Outlines() {
    CallEditor(kPlaneTools, SwitchBevelsOutlines);
}

// Refused during a ghost pick, when the outline tool is serving that pick.
int Tsrn_Edit_Extrude_Now() {
    return CallEditor(kPlaneTools, 0, [](Editor& editor) {
        if (editor.session.ghostPick) return false;
        ExtrudeNow(editor);
        return true;
    });
}

void Tsrn_Edit_Display_Grid(int show, double spacing) {
    constexpr double kNoSpacing = 1e-6;
    constexpr double kFinestSpacing = 1e-5;
    spacing = std::abs(SanitizeDouble(spacing));
    CallEditor(kPlaneTools, [&](Editor& editor) {
        editor.planeView().showGrid = show != 0;
        // A spacing of practically zero is replaced, so 0 becomes 0.00001, while -2.5 has already
        // become 2.5 above.
        editor.planeView().gridSpacing = spacing < kNoSpacing ? kFinestSpacing : spacing;
        editor.state.RedrawView();
    });
}

// A hidden grid leaves the snap setting as it was, whatever `on` says.
void Tsrn_Edit_Snap_To_Grid(int on) {
    CallEditor(kPlaneTools, [&](Editor& editor) {
        if (editor.planeView().showGrid) editor.planeView().snapToGrid = on != 0;
    });
}

// Gives -1 for a bad index or when the bevel tool is not active, which keeps failure apart from a
// flag that is off.
int Tsrn_Edit_Get_Extrude_Flag(int index) {
    return CallEditor(kBevelTool, -1, [&](Editor& editor) {
        const bool* flag = ExtrudeFlag(editor, index);
        return flag ? int{*flag} : -1;
    });
}

void Tsrn_Edit_Set_Extrude_Flag(int index, int value) {
    CallEditor(kBevelTool, [&](Editor& editor) {
        if (bool* flag = ExtrudeFlag(editor, index)) *flag = value != 0;
    });
}

int Tsrn_Edit_Get_Divide_Flag() {
    return CallEditor(kBevelTool, -1, [](Editor& editor) { return editor.bevelSet().divide; });
}

void Tsrn_Edit_Set_Divide_Flag(int value) {
    CallEditor(kBevelTool, [&](Editor& editor) { editor.bevelSet().divide = value != 0; });
}

// With fewer than two layers nothing is made and the answer is 0.
int Tsrn_Edit_Make_Bevel_Sets() {
    return CallEditor(kBevelTool, 0, [](Editor& editor) {
        if (editor.model.layers.size() < 2) return false;
        MakeBevelSets(editor);
        return true;
    });
}

int Tsrn_Edit_Select_Bevel_Set(const char* layerName) {
    return CallEditor(kBevelTool, 0, [&](Editor& editor) {
        const tag_LAYER_DATA* layer = ApiFindLayer(editor.state, layerName);
        if (!layer || !layer->bevelSet) return false;
        SelectBevelSet(editor, *layer);
        return true;
    });
}

// A bevel is the step between two neighbouring vertices of the profile, so 4 vertices make 3
// bevels. A bad half or an inactive tool gives -1.
int Tsrn_Edit_Get_Bevel_Count(int which) {
    if (!IsHalf(which)) return -1;
    return CallEditor(kBevelTool, -1,
                      [&](Editor& editor) { return BevelProfile(editor, BevelHalf{which}).vertexCount() - 1; });
}

int Tsrn_Edit_Get_Bevel(int which, int index, double* dx, double* dy) {
    // The count also vets `which` and the active tool: it is -1 for those, and no index is below
    // that. It keeps index + 1 inside the profile too: with 4 vertices the count is 3, and index 2
    // reads vertices 2 and 3.
    if (!AllGiven(dx, dy) || index < 0 || index >= Tsrn_Edit_Get_Bevel_Count(which)) return 0;
    return CallEditor(kBevelTool, [&](Editor& editor) {
        const tag_FVECTORS& vertices = BevelProfile(editor, BevelHalf{which}).vertices;
        const Vec3 step = vertices[index + 1].position - vertices[index].position;
        *dx = step.x;
        *dy = step.y;
    });
}

int Tsrn_Edit_Set_Bevel(int which, int index, double dx, double dy) {
    if (!IsHalf(which)) return 0;
    return CallEditor(kBevelTool, 0, [&](Editor& editor) {
        return SetProfileStep(editor, BevelHalf{which}, index, {SanitizeDouble(dx), SanitizeDouble(dy)});
    });
}

int Tsrn_Edit_Clear_Bevels(int which) {
    return CallEditor(kBevelTool, [&](Editor& editor) {
        if (IsHalf(which)) ClearProfile(editor, BevelHalf{which});
    });
}

void Tsrn_Edit_Upper_Lower_Switch(int lower) {
    CallEditor(kBevelTool, [&](Editor& editor) { EditProfile(editor, lower ? BevelHalf::Lower : BevelHalf::Upper); });
}

void Tsrn_Edit_Move_Bevel_Zero() {
    CallEditor(kBevelTool, MoveBevelZero);
}

int Tsrn_Edit_Pick_Ghost_Outline() {
    return CallEditor(kBevelTool, PickGhostOutline);
}

int Tsrn_Edit_Pick_Ghost_Okay() {
    return EndGhostPick(PickGhostOkay);
}

// Cancelling is the switch from the outline tool back to the bevels, and it counts as done once
// that has ended the pick.
int Tsrn_Edit_Pick_Ghost_Cancel() {
    return EndGhostPick(SwitchBevelsOutlines);
}

void Tsrn_Edit_Use_Ghost_Outline(int on) {
    CallEditor(kBevelTool, [&](Editor& editor) {
        // Without a picked ghost outline there is nothing to use, so the flag stays as it was and
        // no redraw is asked for.
        if (editor.bevelSet().ghostOutline.vertices.empty()) return;
        editor.session.useGhostOutline = on != 0;
        editor.state.RedrawView();
    });
}

void Tsrn_Edit_Open_Outline() {
    CallEditor(kOutlineTool, OpenOutline);
}

void Tsrn_Edit_Close_Outline() {
    CallEditor(kOutlineTool, CloseOutline);
}
