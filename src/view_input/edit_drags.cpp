/*
 * Handles a left press of the edit tools and the drags that follow from it. EditMouseDown snaps,
 * adds or picks at once, and returns a drag only for a rectangle or for moving vertices. Both
 * drags build a new Editor for each event that needs one, because the model can change between
 * events. A vertex drag moves the vertices step by step and commits them once, in Finish.
 */
#include "view_input/edit_drags.h"

#include <algorithm>

#include "core/state.h"
#include "tools/editing/group_edits.h"
#include "tools/editing/outline_edits.h"
#include "tools/editing/vertex_moves.h"
#include "tools/editing/vertex_picking.h"
#include "view_gl/gl_projection.h"

namespace tsrn {
namespace {

/// Both views show the rectangle as they would a lasso.
class BoxDrag final : public Drag {
public:
    BoxDrag(TTsrnBase& state, PixelPoint start) : state_(state), start_(start) {}
    ~BoxDrag() override { state_.lasso.path.clear(); }

    void Move(const MouseEvent& event, HeldButtons) override {
        const PixelPoint end = event.position;
        // Five points, with the start repeated to close the rectangle.
        state_.lasso = {{start_, {end.x, start_.y}, end, {start_.x, end.y}, start_},
                        state_.colorMap[kColorEditDragBox]};
        state_.RedrawView();
    }

    void Finish(const MouseEvent& release) override {
        // Cleared before the redraw, so that the rectangle disappears from the view even if
        // nothing is picked.
        state_.lasso.path.clear();
        state_.RedrawView();
        // The tool or the model's visibility may have changed since the press.
        if (state_.model().tools.editTool == EditTool::None || !state_.IsModelVisible()) return;
        Editor editor(state_);
        const PickArea area{release.position, start_};
        // With an edge already begun, the area goes only to the second vertex; otherwise
        // PickAtMouse gets it first.
        if (!editor.pick(PickAction::PickEdge)) PickAtMouse(editor, area);
        PickEdgeSecondVertex(editor, area);
    }

private:
    TTsrnBase& state_;
    PixelPoint start_;
};

/// The length that a pixel spans at the picked vertex, so that a dragged one stays under the mouse.
double UnitsPerPixelAtPick(const TTsrnBase& state, const Editor& editor) {
    const EditSelection* pick = editor.pick();
    if (!state.model().openGlMode || !pick) return state.UnitsPerPixel();
    const GlProjection view = state.OpenGlProjection();
    // The height of the near plane shared among the pixel rows: a half height of 0.5 over 500 rows
    // gives 0.002. In a parallel view this holds at every depth.
    const double atNearPlane = 2 * view.frustum.halfHeight / view.size.height;
    if (view.frustum.parallel) return atNearPlane;
    const double depth = view.GetEyeCoordinates(pick->pickedPosition()).y;
    // In perspective the length grows with depth: 0.002 at a near distance of 1 becomes 0.2 at
    // depth 100. The lower limit of 1 keeps a vertex in front of the near plane, or behind the
    // eye, from giving a tiny or negative length.
    return atNearPlane * std::max(depth / view.frustum.nearDistance, 1.0);
}

class VertexDrag final : public Drag {
public:
    VertexDrag(TTsrnBase& state, PixelPoint start) : state_(state), last_(start) {}

    void Move(const MouseEvent& event, HeldButtons held) override {
        const PixelPoint from = std::exchange(last_, event.position);
        Editor editor(state_);
        if (!editor.pick(PickAction::DragVertex)) return;
        const double unitsPerPixel = UnitsPerPixelAtPick(state_, editor);
        const double right = (last_.x - from.x) * unitsPerPixel;
        // Pixel rows count downwards, so the difference is taken the other way round from the one
        // above.
        const double up = (from.y - last_.y) * unitsPerPixel;
        // Vertical movement goes to the second component with the right button or in-plane
        // editing, and to the third otherwise.
        const bool alongY = held.right || editor.tools.IsEditingInPlane();
        EditMoveVertices(editor, ViewDeltaToModel(editor, alongY ? Vec3{right, up, 0} : Vec3{right, 0, up}));
    }

    void Finish(const MouseEvent&) override {
        Editor editor(state_);
        if (editor.pick(PickAction::DragVertex)) CommitVertexMove(editor);
    }

private:
    TTsrnBase& state_;
    PixelPoint last_;
};

}  // namespace

std::unique_ptr<Drag> EditMouseDown(TTsrnBase& state, PixelPoint pixel) {
    Editor editor(state);
    if (!state.viewport().Contains(pixel.x, pixel.y)) return nullptr;
    const EditSelection* edgeStart = editor.pick(PickAction::PickEdge);
    // The order of the branches sets the priority: an open snap edit comes before new edges, and
    // those before the rectangle.
    if (editor.tools.openGroupEdit == GroupEdit::Snap) {
        SnapPick(editor, pixel);
    } else if (editor.pick(PickAction::NewEdge)) {
        // The action is tested again because the pick above can be null while NewEdge is the
        // action; no rectangle may start then.
        AddOutlineVertex(editor, pixel);
    } else if (editor.session.dragBox && editor.tools.pickAction != PickAction::NewEdge) {
        return std::make_unique<BoxDrag>(state, pixel);
    } else if (edgeStart && edgeStart->selectKind == EditSelection::Kind::Vertex) {
        PickEdgeSecondVertex(editor, {pixel});
    } else {
        PickAtMouse(editor, {pixel});
        // Asked only after PickAtMouse, since this very press may have made the selection to be
        // dragged.
        if (editor.pick(PickAction::DragVertex)) return std::make_unique<VertexDrag>(state, pixel);
    }
    return nullptr;
}

}  // namespace tsrn
