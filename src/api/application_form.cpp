/*
 * Routes what happens in the view window to the mouse and key handlers and to drawing, all working
 * on one shared state. The constructor registers this object with the form and publishes the state
 * through g_TsrnBase, where the exports find it. Resizes and paints that arrive during a modal
 * window are tried again by timers until it has closed.
 */
#include "api/application_form.h"

#include "platform/view_window.h"
#include "view_input/view_keys.h"

namespace tsrn {

TTsrnDllAppForm::TTsrnDllAppForm() {
    filmstripTimer_.Start(std::chrono::seconds(1), [this] { FilmstripTimerTimer(); });
    state_.form().events = this;
    g_TsrnBase = &state_;
}

TTsrnDllAppForm::~TTsrnDllAppForm() {
    // Cleared first, so that exports give their failure value during teardown; events goes before
    // Hide, so that hiding cannot call back into this object.
    g_TsrnBase = nullptr;
    state_.form().events = nullptr;
    state_.form().Hide();
}

void TTsrnDllAppForm::ResizeView(PixelSize size) {
    if (IsModalWindowOpen()) return owedResize_.Start({}, [this, size] { ResizeView(size); });
    // Drops an older size that is still waiting and would otherwise replace this one.
    owedResize_.Stop();
    if (state_.form().size() == size) return;
    state_.form().SetSize(size);
    state_.SoftViewResize();
}

void TTsrnDllAppForm::FormMouseDown(const MouseEvent& event) {
    mouse_.MouseDown(event);
}

void TTsrnDllAppForm::FormMouseUp(const MouseEvent& event) {
    mouse_.MouseUp(event);
}

void TTsrnDllAppForm::FormMouseMove(const MouseEvent& event) {
    mouse_.MouseMove(event);
}

void TTsrnDllAppForm::FormMouseDoubleClick(const MouseEvent& event) {
    mouse_.MouseDoubleClick(event);
}

void TTsrnDllAppForm::HandleMouseWheel(const MouseEvent& event, int delta) {
    mouse_.MouseWheel(event, delta);
}

void TTsrnDllAppForm::SoftImageMouseEnter() {
    // The exchange uses the flag up, so it holds back the focus for one entry only.
    if (std::exchange(state_.pointerReturns, false)) return;
    if (state_.model().openGlMode || !state_.model().dxfDataList.empty()) state_.form().TakeFocus();
}

void TTsrnDllAppForm::SoftImageMouseLeave() {
    state_.form().RestoreFocus();
}

void TTsrnDllAppForm::FormKeyDown(Key key, Modifiers modifiers) {
    KeyDown(state_, key, modifiers);
}

void TTsrnDllAppForm::FormPaint() {
    if (IsModalWindowOpen()) return owedPaint_.Start({}, [this] { FormPaint(); });
    owedPaint_.Stop();
    state_.RefreshOpenGL();
}

void TTsrnDllAppForm::FilmstripTimerTimer() {
    if (state_.options.view.animateTextures && !state_.mouseButtonHeld && state_.model().HasGeometry() &&
        !state_.model().tools.AnyActive()) {
        state_.RefreshOpenGL();
    }
}

}  // namespace tsrn
