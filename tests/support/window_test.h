#pragma once

#include <functional>
#include <string>

#include "platform/desktop.h"
#include "support/library_test.h"

namespace tsrn::test {

/// The fixture of tests that open real windows. They share one Xvfb of 800 by 600 pixels, with the window manager
/// openbox, which are started by the first and end with the program.
class WindowTest : public LibraryTest {
protected:
    static constexpr PixelSize kScreen{800, 600};
    static constexpr PixelColor kHostColor{0, 0, 128};

    WindowTest();
    ~WindowTest() override;

    /// Shows a plain window that stands for a host's, until the test ends. It has the focus at first.
    WindowHandle MakeHostWindow(PixelRect area);

    /// Moves the pointer, clicks or types: `Xdotool("mousemove 10 10 click 1")`.
    static void Xdotool(const std::string& commands);

    /// The window with the keyboard focus, whichever program's it is.
    static WindowHandle FocusWindow();
    /// As a click on its title does.
    static void Activate(WindowHandle window);
    /// Gives a window the mark by which toolkits announce a modal dialog.
    static void MarkAsModal(WindowHandle window);

    /// The top window is the one that was opened last. This waits until it has the keyboard.
    static void TypeIntoTopWindow(const std::string& commands);
    /// Asks for the size as a person does who drags the frame.
    static void ResizeTopWindow(PixelSize size);

    /// Runs the event loop until the condition holds; false when it has not after some seconds.
    static bool PumpUntil(const std::function<bool()>& condition);

    /// Runs `open`, which waits in a modal window, and `operate` once that window is on the screen.
    static void WhileModal(const std::function<void()>& open, const std::function<void()>& operate);

    static PixelColor ScreenPixel(int x, int y);

    /// Where the top window lies, without and with its frame.
    static PixelRect TopWindowRect();
    static PixelRect TopFrameRect();

    /// Saves the screen as NAME.xwd in the folder that TSRN_SCREENSHOTS names, if it names one.
    static void Screenshot(const std::string& name);

private:
    std::vector<WindowHandle> hostWindows_;
};

}  // namespace tsrn::test
