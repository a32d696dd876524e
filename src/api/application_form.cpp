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
    g_TsrnBase = nullptr;
    state_.form().events = nullptr;
    state_.form().Hide();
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
    if (state_.model().openGlMode || !state_.model().dxfDataList.empty()) state_.form().TakeFocus();
}

void TTsrnDllAppForm::SoftImageMouseLeave() {
    state_.form().RestoreFocus();
}

void TTsrnDllAppForm::FormKeyDown(Key key, Modifiers modifiers) {
    KeyDown(state_, key, modifiers);
}

void TTsrnDllAppForm::FormPaint() {
    // Drawing rebuilds textures and display lists, from a model that may be half read or half written just now.
    paintOwed_ = IsModalWindowOpen();
    if (!paintOwed_) state_.RefreshOpenGL();
}

void TTsrnDllAppForm::FilmstripTimerTimer() {
    const bool animates = state_.options.view.animateTextures && !state_.mouseButtonHeld &&
                          state_.model().HasGeometry() && !state_.model().tools.AnyActive();
    if (animates || paintOwed_) FormPaint();
}

}  // namespace tsrn
