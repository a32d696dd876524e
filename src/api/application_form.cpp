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
    if (state_.options.mouse.off) return;
    if (state_.IsViewTimerRunning()) state_.StopViewTimer();
    // TODO(MouseDown): it and MouseUp keep `mouseButtonHeld`.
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
    state_.RefreshOpenGL();
}

void TTsrnDllAppForm::FilmstripTimerTimer() {
    if (state_.options.view.animateTextures && !state_.mouseButtonHeld && state_.model().HasGeometry() &&
        !state_.model().tools.AnyActive()) {
        state_.RefreshOpenGL();
    }
}

}  // namespace tsrn
