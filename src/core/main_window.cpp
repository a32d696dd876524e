/*
 * Chooses the cursor that fits the edit tool and passes cursors on to the screen or the view.
 * UpdateEditModeCursor reads the model's tool state at the moment of the call, so it has to follow
 * a change of tool.
 */
#include "core/main_window.h"

#include "core/state.h"
#include "platform/host_notifier.h"
#include "platform/view_window.h"

namespace tsrn {
namespace {

/// The cursors of the six pick modes follow one another.
Cursor CursorOfPickMode(Cursor first, PickMode pickMode) {
    // The cursors must be listed in the order of the PickMode values: a mode of value 2 gives the
    // cursor two after `first`.
    return static_cast<Cursor>(static_cast<int>(first) + static_cast<int>(pickMode));
}

Cursor VertexPickCursor(const ToolState& tools) {
    // An open rotate, scale or snap edit outranks the pick mode.
    switch (tools.openGroupEdit) {
        case GroupEdit::Rotate: return Cursor::VertexRotate;
        case GroupEdit::Scale: return Cursor::VertexScale;
        case GroupEdit::Snap: return Cursor::VertexSnap;
        default: return CursorOfPickMode(Cursor::VertexFirst, tools.pickMode);
    }
}

Cursor EditModeCursor(const ToolState& tools) {
    if (tools.editTool == EditTool::None) return Cursor::Default;
    switch (tools.pickAction) {
        case PickAction::PickVertex: return VertexPickCursor(tools);
        case PickAction::PickEdge: return Cursor::PickEdge;
        case PickAction::DragVertex: return CursorOfPickMode(Cursor::DragFirst, tools.pickMode);
        case PickAction::NewEdge: return Cursor::AddEdge;
        default: return Cursor::Default;
    }
}

}  // namespace

MainWindow::MainWindow() : form_(std::make_unique<ViewWindow>()), hostNotifier_(std::make_unique<HostNotifier>()) {}

// Stands here because unique_ptr needs the full ViewWindow and HostNotifier to delete them, and
// the header only declares them.
MainWindow::~MainWindow() = default;

void MainWindow::SetScreenCursor(Cursor cursor) {
    if (!state().batch) OverrideCursor(cursor);
}

void MainWindow::SetViewCursor(Cursor cursor) {
    if (!state().batch) form_->SetFormCursor(cursor);
}

void MainWindow::UpdateEditModeCursor() {
    SetViewCursor(EditModeCursor(model().tools));
}

}  // namespace tsrn
