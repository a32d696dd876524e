#pragma once

#include <chrono>
#include <cstdint>
#include <optional>

#include "platform/desktop.h"

struct xcb_connection_t;

namespace tsrn {

class TMy_Bitmap;

/// The layer's own line to the X server. Through it the keyboard can be watched while the toolkit's events, which could
/// only be seen by dispatching them, stay queued.
class X11Connection {
public:
    /// Null while no server answers. A later call may try again.
    static X11Connection* Get();

    PixelSize screenSize() const { return screenSize_; }
    /// Where a window lies on the screen; nothing when there is no such window.
    std::optional<PixelRect> ScreenRectOf(WindowHandle window) const;
    /// Whether there is such a window, and it and all around it are mapped.
    bool IsShown(WindowHandle window) const;
    /// Whether a window is `holder` or one within it.
    bool LiesIn(WindowHandle window, WindowHandle holder) const;
    /// The program's top-level window that holds this one, inside the window manager's frame.
    WindowHandle TopWindowOf(WindowHandle window) const;
    /// Whether a top-level window has told the window manager that it is a modal dialog.
    bool IsModal(WindowHandle window) const;
    /// Whether this is the one-pixel window through which a toolkit such as GTK holds the focus for its top window.
    bool IsFocusProxy(WindowHandle window) const;
    /// Asks the window manager to keep a shown window above the others, or no longer.
    void KeepOnTop(WindowHandle window, bool onTop) const;
    /// Asks the server to remember what other windows cover, where it can.
    void KeepContents(WindowHandle window) const;
    /// Copies a bitmap to the top left of a window of 24-bit colour, which may be one that the toolkit has not made.
    void CopyToWindow(WindowHandle window, const TMy_Bitmap& bitmap) const;
    /// The window manager acts on showing and hiding in its own time. These wait, for a second at most, until a
    /// top-level window is on the screen, and until a hidden one is out of its frame.
    void AwaitShown(WindowHandle window) const;
    void AwaitReleased(WindowHandle window) const;

    /// Names the view's window, whose key presses are noted from now on; 0 for none.
    void WatchView(WindowHandle window);
    /// Whether Escape was typed into the view, or has gone down in another window of this program, since the last call.
    bool PressedEscape();
    /// Drops the noted key presses, and tells whether Escape was among them.
    bool TakeKeyPresses();

    /// The window with the keyboard focus, if it is one of this program's; otherwise 0.
    WindowHandle OwnFocusWindow() const;
    void SetFocus(WindowHandle window) const;

    enum class FocusChange {
        None,
        Lost,
        CameAroundPointer,  ///< The pointer is in the window, and one that holds the window has got the focus.
    };
    /// What an xcb event tells the window that it is for.
    static FocusChange FocusChangeOf(const void* event);

private:
    X11Connection(xcb_connection_t* connection, int screenNumber);

    bool IsEscapeDown() const;
    /// The first number of a window's property.
    std::optional<std::uint32_t> PropertyOf(WindowHandle window, std::uint32_t atom) const;
    bool BelongsToThisProcess(WindowHandle window) const;
    /// 0 for a top-level window.
    WindowHandle ParentOf(WindowHandle window) const;

    xcb_connection_t* connection_;
    WindowHandle root_ = 0;
    PixelSize screenSize_;
    std::uint32_t processIdAtom_ = 0;
    std::uint32_t managedAtom_ = 0;
    std::uint8_t escapeKey_ = 0;
    WindowHandle view_ = 0;
    bool escapeWasDown_ = false;
    std::chrono::steady_clock::time_point lastLook_;
};

}  // namespace tsrn
