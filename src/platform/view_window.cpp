/*
 * Keeps the view window's state as plain settings and has a toolkit widget update itself after
 * each change once there is one, so nothing set earlier is lost. The focus functions share two
 * fields: `TakeFocus` notes the wish for the keyboard and the window that had it, `KeepFocus`
 * repeats the attempt while the wish lasts, and `RestoreFocus` clears both.
 */
#include "platform/view_window.h"

#include <algorithm>
#include <utility>

#include "platform/x11_connection.h"

namespace tsrn {

void StatusBar::MoveToFoot(PixelSize window) {
    constexpr int kGapBelow = 4;
    // With the default bar, 22 high, a window of 361 by 235 gives a width of 288, a left of 36 and
    // a bottom of 231, so the bounds are {36, 209, 324, 231}.
    const int width = window.width * 4 / 5;
    const int left = (window.width - width) / 2;
    const int bottom = window.height - kGapBelow;
    bounds = {left, bottom - bounds.height(), left + width, bottom};
    atFoot = true;
}

void ViewWindow::MakeWidget() {
    if (!widget_) widget_ = toolkit::MakeViewWidget(*this);
    if (widget_) widget_->Update();
}

void ViewWindow::Show() {
    settings_.visible = true;
    MakeWidget();
}

void ViewWindow::Hide() {
    // Must come before hiding, since the server takes the focus from a hidden window and
    // `RestoreFocus` acts only while the view has it.
    RestoreFocus();
    Set(settings_.visible, false);
}

void ViewWindow::SetParent(WindowHandle parent) {
    if (parent != 0) {
        const X11Connection* server = HasDisplay() ? X11Connection::Get() : nullptr;
        if (!server || !server->ScreenRectOf(parent)) return;
        MakeWidget();
    }
    // Runs before the new parent is set, so that the fallback is still the old host's top window.
    if (parent != settings_.parent) RestoreFocus();
    Set(settings_.parent, parent);
}

void ViewWindow::SetSize(PixelSize size) {
    const PixelSize screen = ScreenSize();
    size = {std::clamp(size.width, 1, screen.width), std::clamp(size.height, 1, screen.height)};
    settings_.size = size;
    StatusBar& bar = settings_.statusBar;
    if (bar.atFoot) {
        bar.MoveToFoot(size);
    } else {
        bar.bounds.right = bar.bounds.left + size.width;
    }
    if (widget_) widget_->Update();
}

PixelRect ViewWindow::GetFormRect() const {
    PixelPoint corner = settings_.position;
    if (settings_.parent != 0) {
        // A parent is stored only after the server has answered, and that connection is kept, so
        // `Get` is not null here.
        const PixelRect parent = X11Connection::Get()->ScreenRectOf(settings_.parent).value_or(PixelRect());
        corner = {parent.left + corner.x, parent.top + corner.y};
    }
    return {corner.x, corner.y, corner.x + settings_.size.width, corner.y + settings_.size.height};
}

void ViewWindow::RefreshSoftImage() {
    if (widget_) widget_->RepaintImage();
}

void ViewWindow::CreateOglPanel() {
    settings_.hasOglPanel = true;
    MakeWidget();
}

void ViewWindow::TakeFocus() {
    if (Handle() == 0 || !settings_.visible) return;
    // Set before the checks below, so that a refusal now still lets `KeepFocus` try later.
    wantsFocus_ = true;
    const X11Connection& server = *X11Connection::Get();
    const WindowHandle focus = server.OwnFocusWindow();
    if (focus == 0 || server.LiesIn(focus, Handle())) return;
    const WindowHandle active = server.TopWindowOf(focus);
    if (server.IsModal(active) && !server.LiesIn(Handle(), active)) return;
    // A click in the view gives the focus to the host's window, but it was a field within that had it.
    if (!server.LiesIn(savedFocus_, focus)) savedFocus_ = focus;
    server.SetFocus(Handle());
}

void ViewWindow::KeepFocus() {
    if (!wantsFocus_ || Handle() == 0) return;
    const X11Connection& server = *X11Connection::Get();
    const WindowHandle focus = server.OwnFocusWindow();
    const bool standsForHost = server.IsFocusProxy(focus) && server.LiesIn(focus, server.TopWindowOf(Handle()));
    if (standsForHost || server.LiesIn(Handle(), focus)) TakeFocus();
}

void ViewWindow::RestoreFocus() {
    // Both fields are cleared even when a check below returns early, so a second call does
    // nothing.
    const WindowHandle saved = std::exchange(savedFocus_, 0);
    if (!std::exchange(wantsFocus_, false) || Handle() == 0) return;
    const X11Connection& server = *X11Connection::Get();
    if (!server.LiesIn(server.OwnFocusWindow(), Handle())) return;
    server.SetFocus(server.IsShown(saved) ? saved : server.TopWindowOf(Handle()));
}

}  // namespace tsrn
