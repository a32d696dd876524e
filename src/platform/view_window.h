#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "platform/bitmap.h"
#include "platform/desktop.h"
#include "platform/font.h"
#include "platform/toolkit.h"
#include "platform/view_events.h"

namespace tsrn {

struct StatusBar {
    bool visible = false;
    PixelRect bounds{8, 205, 337, 227};  ///< Within the view window.
    bool atFoot = false;                 ///< It stays at the window's foot when that is resized.
    std::string text;
    TMy_Font font;

    /// Centres it at the foot of a window of that size.
    void MoveToFoot(PixelSize window);
    bool operator==(const StatusBar&) const = default;
};

/// Which of the view's two surfaces fills the window.
enum class ViewSurface { SoftImage, OglPanel };

/// The frameless window of the view, with its status bar. All of it is plain data that works with no display; where
/// there is one, the real window is made when it is first shown, embedded or given an OpenGL panel. It then keeps its
/// identity, so an OpenGL context outlives a change of parent or style.
class ViewWindow {
public:
    struct Settings {
        bool visible = false;
        bool stayOnTop = true;
        WindowHandle parent = 0;
        PixelPoint position;  ///< Within the parent, or on the screen.
        PixelSize size{361, 235};
        std::string caption = "TSRN DLL";
        Cursor cursor = Cursor::Default;
        bool hasOglPanel = false;
        ViewSurface surface = ViewSurface::SoftImage;
        StatusBar statusBar;
    };

    const Settings& settings() const { return settings_; }
    PixelSize size() const { return settings_.size; }
    const StatusBar& statusBar() const { return settings_.statusBar; }
    /// Who hears of input and painting; may be null.
    ViewEvents* events = nullptr;

    void Show();
    void Hide();
    /// Embeds the window in another, or with 0 sets it free. A handle that names no window changes nothing.
    void SetParent(WindowHandle parent);
    void SetStayOnTop(bool stayOnTop) { Set(settings_.stayOnTop, stayOnTop); }
    void SetPosition(PixelPoint position) { Set(settings_.position, position); }
    /// Limited to the screen. The status bar takes the new width.
    void SetSize(PixelSize size);
    void SetCaption(std::string_view caption) { Set(settings_.caption, std::string(caption)); }
    void SetFormCursor(Cursor cursor) { Set(settings_.cursor, cursor); }
    /// Where the window, and so either surface, lies on the screen.
    PixelRect GetFormRect() const;

    void ShowSurface(ViewSurface surface) { Set(settings_.surface, surface); }
    /// Shows the picture that `events` gives, from the top left corner.
    void RefreshSoftImage();

    void CreateOglPanel();
    void FreeOglPanel() { Set(settings_.hasOglPanel, false); }
    /// For `GlContext::Create`; 0 with no display.
    WindowHandle GetOglPanelHandle() const { return widget_ ? widget_->PanelHandle() : 0; }

    void SetStatusBar(const StatusBar& statusBar) { Set(settings_.statusBar, statusBar); }
    bool IsStatusBarVisible() const { return settings_.statusBar.visible; }
    /// Painted at once, without running any event handler.
    void SetStatusText(std::string_view text) { Set(settings_.statusBar.text, std::string(text)); }

    /// Takes the keyboard from another window of this program, never from a modal dialog or another program.
    void TakeFocus();
    /// A click or an activation gives the keyboard to the host's top window. Between `TakeFocus` and `RestoreFocus`
    /// the view takes it back from there, though not from a dialog or from a field with a window of its own.
    void KeepFocus();
    /// Gives the keyboard back to the window that it was taken from, or else to the host's top window.
    void RestoreFocus();
    bool WantsFocus() const { return wantsFocus_; }

    /// For the toolkit, when it ends before the library does.
    void DropWidget() { widget_.reset(); }

private:
    template <class T>
    void Set(T& setting, const T& value) {
        if (setting == value) return;
        setting = value;
        if (widget_) widget_->Update();
    }
    void MakeWidget();
    WindowHandle Handle() const { return widget_ ? widget_->Handle() : 0; }

    Settings settings_;
    bool wantsFocus_ = false;
    WindowHandle savedFocus_ = 0;
    std::unique_ptr<toolkit::ViewWidget> widget_;
};

}  // namespace tsrn
