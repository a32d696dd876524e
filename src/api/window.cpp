/*
 * Shows, places and styles the form and its status bar for the host. The work runs inside
 * api::CallAtAnyTime, which hands the lambda the shared state, and goes on from there to the form.
 * Changes to the bar are made on a copy that is given back whole with SetStatusBar, so altering
 * the copy alone has no effect.
 */
#include "tsrn/window.h"

#include "api/application_form.h"
#include "api/call.h"
#include "core/text.h"
#include "platform/view_window.h"

using namespace tsrn;

namespace {

/// X11 keeps positions and sizes in 16 bits.
int Coordinate(int pixels) {
    return std::clamp<int>(pixels, std::numeric_limits<std::int16_t>::min(), std::numeric_limits<std::int16_t>::max());
}

PixelRect RectAt(int left, int top, int width, int height) {
    const PixelPoint corner{Coordinate(left), Coordinate(top)};
    // Each term is clamped before the sum, so the sum cannot overflow an int. A negative width or
    // height counts as zero: RectAt(10, 20, -5, 30) gives 10, 20, 10, 50.
    return {corner.x, corner.y, corner.x + std::max(Coordinate(width), 0), corner.y + std::max(Coordinate(height), 0)};
}

template <class Change>
void ChangeStatusBar(Change change) {
    api::CallAtAnyTime([&](TTsrnBase& state) {
        StatusBar bar = state.form().statusBar();
        change(bar);
        state.form().SetStatusBar(bar);
    });
}

}  // namespace

void Tsrn_Show() {
    api::CallAtAnyTime([](TTsrnBase& state) {
        state.form().Show();
        TTsrnDllAppForm::instance->FormPaint();
    });
}

void Tsrn_Hide() {
    api::CallAtAnyTime([](TTsrnBase& state) { state.form().Hide(); });
}

uintptr_t Tsrn_SetParent(uintptr_t parent) {
    return api::CallAtAnyTime(WindowHandle{0}, [&](TTsrnBase& state) {
        state.form().SetParent(parent);
        return state.form().settings().parent;
    });
}

void Tsrn_FormStyle(int stayOnTop) {
    api::CallAtAnyTime([&](TTsrnBase& state) {
        // While the form has a parent window the request is dropped, not kept for later.
        if (state.form().settings().parent == 0) state.form().SetStayOnTop(stayOnTop != 0);
    });
}

void Tsrn_Size(int width, int height) {
    api::CallAtAnyTime([&](TTsrnBase&) { TTsrnDllAppForm::instance->ResizeView({width, height}); });
}

void Tsrn_Position(int left, int top) {
    api::CallAtAnyTime([&](TTsrnBase& state) { state.form().SetPosition({Coordinate(left), Coordinate(top)}); });
}

void Tsrn_SetCaption(const char* caption) {
    api::CallAtAnyTime([&](TTsrnBase& state) {
        if (!TextOrEmpty(caption).empty()) state.form().SetCaption(caption);
    });
}

void Tsrn_SetAppHandle(uintptr_t) {}

void Tsrn_Do_World_Rotation(int, int, int) {}

void Tsrn_Show_Statusbar() {
    api::CallAtAnyTime([](TTsrnBase& state) {
        StatusBar bar = state.form().statusBar();
        // A bar that is already visible stays where Tsrn_StatusBar_Show put it; only a hidden one
        // is moved to the foot.
        if (std::exchange(bar.visible, true)) return;
        bar.MoveToFoot(state.form().size());
        state.form().SetStatusBar(bar);
    });
}

void Tsrn_StatusBar_Show(int left, int top, int width, int height) {
    ChangeStatusBar([&](StatusBar& bar) {
        bar.visible = true;
        bar.bounds = RectAt(left, top, width, height);
        bar.atFoot = false;
    });
}

void Tsrn_Hide_Statusbar() {
    ChangeStatusBar([](StatusBar& bar) { bar.visible = false; });
}

void Tsrn_StatusBar_Hide() {
    Tsrn_Hide_Statusbar();
}

void Tsrn_StatusBar_Set_Font_Color(int color) {
    ChangeStatusBar([&](StatusBar& bar) { bar.font.color = PixelColor::FromPacked(color); });
}

void Tsrn_StatusBar_Set_Font_Name(const char* name) {
    if (!TextOrEmpty(name).empty()) ChangeStatusBar([&](StatusBar& bar) { bar.font.name = name; });
}

void Tsrn_StatusBar_Set_Font_Size(int size) {
    // Clamping comes first because std::abs of the smallest int overflows. A size of -12 becomes
    // 12.
    ChangeStatusBar([&](StatusBar& bar) { bar.font.size = std::abs(Coordinate(size)); });
}

void Tsrn_StatusBar_Set_Font_Style(int bold, int italic, int underline, int strikeOut) {
    ChangeStatusBar([&](StatusBar& bar) {
        bar.font.bold = bold != 0;
        bar.font.italic = italic != 0;
        bar.font.underline = underline != 0;
        bar.font.strikeOut = strikeOut != 0;
    });
}

void Tsrn_StatusBar_Get_Text(char* buffer, int size) {
    api::CallAtAnyTime([&](TTsrnBase& state) {
        // One character and its terminator need two bytes; with less room the buffer is left
        // untouched.
        if (!buffer || size < 2) return;
        std::fill_n(buffer, size, '\0');
        // copy() adds no terminator, so the last byte keeps its zero from the fill: with size 4,
        // "Ready" arrives as "Rea".
        state.form().statusBar().text.copy(buffer, size - 1);
    });
}

void Tsrn_StatusBar_Set_Text(const char* text) {
    api::CallAtAnyTime([&](TTsrnBase& state) {
        // Text sent while the bar is not visible is dropped, so the bar has to be shown first.
        if (state.form().IsStatusBarVisible()) state.form().SetStatusText(TextOrEmpty(text));
    });
}
