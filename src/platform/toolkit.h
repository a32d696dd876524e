// What the platform layer needs of the widget toolkit; platform/qt/ provides it. Nothing outside the layer uses this.
#pragma once

#include <chrono>
#include <memory>
#include <optional>

#include "platform/desktop.h"

namespace tsrn {

class Dialog;
class User;
class ViewWindow;

namespace toolkit {

/// Whether the toolkit has been set up, which the first window does.
bool IsRunning();

/// The Xlib display of the library's windows; null when the toolkit is not running on one.
void* NativeDisplay();

/// Has the event loop call `Timer::RunDue` after this time, or never.
void WakeAfter(std::optional<std::chrono::milliseconds> delay);

User& DesktopUser();

/// The widgets that show a dialog.
class DialogWidget {
public:
    virtual ~DialogWidget() = default;
    /// Brings the widgets into line with the dialog, and shows or hides the window as the dialog is open or not.
    virtual void Update() = 0;
    virtual void Raise() = 0;
};

/// The widgets that show the view window.
class ViewWidget {
public:
    virtual ~ViewWidget() = default;
    /// Brings the widgets into line with the window's settings, painting a changed status bar at once.
    virtual void Update() = 0;
    virtual void RepaintImage() = 0;
    virtual WindowHandle Handle() = 0;
    virtual WindowHandle PanelHandle() = 0;
};

/// Both give null with no display.
std::unique_ptr<DialogWidget> MakeToolWidget(Dialog& dialog);
std::unique_ptr<ViewWidget> MakeViewWidget(ViewWindow& window);

}  // namespace toolkit
}  // namespace tsrn
