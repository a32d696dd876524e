#include "api/application_form.h"

#include "platform/view_window.h"

namespace tsrn {

TTsrnDllAppForm::TTsrnDllAppForm() {
    filmstripTimer_.Start(std::chrono::seconds(1), [this] { FilmstripTimerTimer(); });
    state_.form().events = this;
    g_TsrnBase = &state_;
}

TTsrnDllAppForm::~TTsrnDllAppForm() {
    g_TsrnBase = nullptr;
    state_.form().events = nullptr;
    state_.form().Hide();
}

void TTsrnDllAppForm::FormMouseDown(const MouseEvent&) {
    // TODO(MouseDown): unless options.mouse.off; it also stops a revolving camera.
}

void TTsrnDllAppForm::FormMouseUp(const MouseEvent&) {
    // TODO(MouseUp): unless options.mouse.off; the release ends a pan, rotate or zoom drag.
}

void TTsrnDllAppForm::FormMouseMove(const MouseEvent&) {
    // TODO(MouseMove): unless options.mouse.off; during a drag the move goes to the drag.
}

void TTsrnDllAppForm::FormMouseDoubleClick(const MouseEvent&) {
    // TODO(MouseDoubleClick)
}

void TTsrnDllAppForm::HandleMouseWheel(const MouseEvent&, int) {
    // TODO(MouseWheel): not with Ctrl, while mesh locations are picked, or while IsModalWindowOpen().
}

void TTsrnDllAppForm::SoftImageMouseEnter() {
    if (state_.model().openGlMode || !state_.model().dxfDataList.empty()) state_.form().TakeFocus();
}

void TTsrnDllAppForm::SoftImageMouseLeave() {
    state_.form().RestoreFocus();
}

void TTsrnDllAppForm::FormKeyDown(Key, Modifiers) {
    // TODO(KeyDown)
}

void TTsrnDllAppForm::FormKeyUp(Key, Modifiers) {
    // TODO(KeyUp)
}

void TTsrnDllAppForm::FormPaint() {
    // TODO(RefreshOpenGL)
}

void TTsrnDllAppForm::FilmstripTimerTimer() {
    // TODO(RefreshOpenGL): while options.view.animateTextures is on, no button is held, no tool is active and the
    // camera is not roaming.
}

}  // namespace tsrn
