/*
 * Runs the view as a child of a real host window on an X11 screen and judges it from outside, by
 * screen pixels, by focus and by the events that reach the fixture. The constructor hooks up the
 * events, then attaches, places and fills the view before showing it. Input goes out through
 * Xdotool and arrives some time later, so a test first waits with PumpUntil for a condition and
 * then compares what was recorded.
 */
#include "platform/view_window.h"

#include <GL/gl.h>

#include <clocale>
#include <thread>

#include "core/state.h"
#include "platform/gl_context.h"
#include "platform/x11_connection.h"
#include "support/window_test.h"

namespace tsrn::test {
namespace {

using namespace std::chrono_literals;
using namespace testing;

constexpr PixelColor kRed{255, 0, 0};
constexpr PixelColor kGreen{0, 255, 0};
constexpr PixelColor kStatusBarColor{240, 240, 240};

/// The view, 300 by 200, lies at (120, 80) on the screen, inside a host's window. The test hears its events.
class EmbeddedView : public WindowTest, public ViewEvents {
protected:
    EmbeddedView() {
        // Members are initialised before this body runs, so the host already stands at (100, 50);
        // the offset (20, 30) set below brings the view to (120, 80).
        form.events = this;
        EXPECT_EQ(Tsrn_SetParent(host), host);
        Tsrn_Position(20, 30);
        Tsrn_Size(300, 200);
        image.SetSize(300, 200, BitmapFormat::pf8bit);
        // No pixel is written here. The tests expect index 0 throughout, so this one entry turns
        // the whole image red.
        image.colorTable()[0] = kRed;
        Tsrn_Show();
    }

    bool Shows(PixelColor color, int x, int y) {
        return PumpUntil([&] { return ScreenPixel(x, y) == color; });
    }

    /// Works, as a long loop does, until it is aborted; `meanwhile` happens once that has taken a while. On a busy
    /// machine its input takes a second or two to arrive.
    bool WorkIsAbortedBy(const std::function<void()>& meanwhile) {
        // Stands until the return value has been read, since locals are destroyed after that.
        const Task work;
        // 300 turns of 10 ms last at least 3 seconds. `meanwhile` runs at turn 30, after some 0.3
        // seconds, which leaves about 2.7 for its input to arrive.
        for (int turn = 0; turn < 300 && !g_TsrnBase->Failed(); ++turn) {
            if (turn == 30) meanwhile();
            std::this_thread::sleep_for(10ms);
            g_TsrnBase->CheckForUserAbort();
        }
        return g_TsrnBase->Aborted();
    }

    void Note(std::string_view what, const MouseEvent& event) {
        heard.push_back(fmt::format("{} {} at {},{}", what, int(event.button), event.position.x, event.position.y));
    }
    void FormMouseDown(const MouseEvent& event) override { Note("down", event); }
    void FormMouseUp(const MouseEvent& event) override { Note("up", event); }
    // Moves go unrecorded: their number may vary from run to run, while the tests compare `heard`
    // exactly.
    void FormMouseMove(const MouseEvent&) override {}
    void FormMouseDoubleClick(const MouseEvent& event) override { Note("double", event); }
    void HandleMouseWheel(const MouseEvent&, int delta) override { heard.push_back(fmt::format("wheel {}", delta)); }
    // Keys reach the view while the pointer is over it, and the tests watch the focus to learn
    // that the pointer's arrival or departure has been handled.
    void SoftImageMouseEnter() override { form.TakeFocus(); }
    void SoftImageMouseLeave() override { form.RestoreFocus(); }
    void FormKeyDown(Key key, Modifiers held) override {
        if (key == Key::Left) heard.emplace_back(held.control ? "ctrl left" : "left");
        keys.push_back(key);
    }
    void FormKeyUp(Key, Modifiers) override {}
    void FormPaint() override {
        // `gl` is null until StartOpenGl has made the context, and a paint that comes earlier
        // draws nothing.
        if (!gl || !gl->MakeCurrent()) return;
        glClearColor(0, 1, 0, 0);
        glClear(GL_COLOR_BUFFER_BIT);
        gl->SwapBuffers();
    }

    const TMy_Bitmap& SoftImage() override { return image; }

    void StartOpenGl() {
        // The context is made from the panel's handle, so the panel comes first; it is shown last,
        // when FormPaint can draw on it. A failed ASSERT leaves just this helper, not the test
        // that called it.
        form.CreateOglPanel();
        gl = GlContext::Create(form.GetOglPanelHandle(), form.size());
        ASSERT_TRUE(gl) << GlContext::LastError();
        form.ShowSurface(ViewSurface::OglPanel);
    }

    ViewWindow& form = g_TsrnBase->form();
    const WindowHandle host = MakeHostWindow({100, 50, 600, 450});
    TMy_Bitmap image;
    std::unique_ptr<GlContext> gl;
    std::vector<std::string> heard;
    std::vector<Key> keys;
};

TEST_F(EmbeddedView, SitsInItsHostAndLeavesItWhole) {
    EXPECT_EQ(Tsrn_SetParent(0x7654321), host);
    EXPECT_EQ(form.GetFormRect(), (PixelRect{120, 80, 420, 280}));
    // Right and bottom are exclusive: 120 + 300 = 420, so column 419 is the view's last and column
    // 420 shows the host.
    EXPECT_TRUE(Shows(kRed, 120, 80) && Shows(kRed, 419, 279));
    EXPECT_EQ(ScreenPixel(119, 80), kHostColor);
    EXPECT_EQ(ScreenPixel(420, 279), kHostColor);
    // A C program starts in the "C" locale, so this fails if the view has changed it for the whole
    // process.
    EXPECT_STREQ(std::setlocale(LC_ALL, nullptr), "C");

    Tsrn_Size(5000, 5000);
    EXPECT_EQ(form.size(), kScreen);
    Tsrn_Stop();
    EXPECT_EQ(ScreenPixel(200, 200), kHostColor);
}

TEST_F(EmbeddedView, PaintsProgressWithoutTheEventLoop) {
    Tsrn_Show_Statusbar();
    g_TsrnBase->ShowReadProgressOf(42, 100);
    // Read at once, without the pumping that Shows does, so the progress call itself must have
    // painted.
    EXPECT_EQ(ScreenPixel(200, 100), kRed);
    EXPECT_EQ(ScreenPixel(380, 265), kStatusBarColor);
    Screenshot("embedded");
    // At the foot of a smaller window, with a tenth of its width free on either side.
    Tsrn_Size(200, 150);
    // The view now spans 120 to 320 and the bar 140 to 300, so x = 290 hits the bar and x = 310
    // the free margin.
    EXPECT_TRUE(Shows(kStatusBarColor, 290, 215));
    EXPECT_TRUE(Shows(kRed, 310, 215));
    Tsrn_Size(300, 200);
    Tsrn_Hide_Statusbar();
    EXPECT_TRUE(Shows(kRed, 380, 265));
}

TEST_F(EmbeddedView, OpenGlLiesBeneathTheStatusBarAndOutlivesAChangeOfParent) {
    Tsrn_Show_Statusbar();
    StartOpenGl();
    EXPECT_TRUE(Shows(kGreen, 200, 100) && Shows(kStatusBarColor, 380, 265));
    EXPECT_TRUE(gl->BeginPbuffer({16, 16}));
    gl->EndPbuffer();

    EXPECT_EQ(Tsrn_SetParent(0), 0U);
    Tsrn_FormStyle(0);
    // Without a parent the position (20, 30) counts from the screen's corner, and the place that
    // the view has left shows the host again.
    EXPECT_TRUE(Shows(kGreen, 20, 30) && Shows(kHostColor, 400, 100));
    form.ShowSurface(ViewSurface::SoftImage);
    EXPECT_TRUE(Shows(kRed, 20, 30));
}

TEST_F(EmbeddedView, HearsMouseAndKeysAndBorrowsTheFocus) {
    StartOpenGl();
    ASSERT_TRUE(Shows(kGreen, 130, 100));
    Xdotool("mousemove 130 100");
    ASSERT_TRUE(PumpUntil([&] { return X11Connection::Get()->OwnFocusWindow() != host; }));
    // A window manager holds up plain clicks, to raise the window, and can lose the second of two quick ones.
    Xdotool("keydown shift click --repeat 2 --delay 1 3 keyup shift click 4 key ctrl+Left mousemove 500 400");
    // (500, 400) is outside the view but still in the host, so the pointer leaves and RestoreFocus
    // hands the focus back.
    EXPECT_TRUE(PumpUntil([&] { return X11Connection::Get()->OwnFocusWindow() == host; }));
    // Screen (130, 100) less the view's corner (120, 80) gives (10, 20). The second press is heard
    // twice, as a double click and then as a press.
    EXPECT_THAT(heard, ElementsAre("down 1 at 10,20", "up 1 at 10,20", "double 1 at 10,20", "down 1 at 10,20",
                                   "up 1 at 10,20", "wheel 120", "ctrl left"));
}

TEST_F(EmbeddedView, TellsTheKeypadFromTheMainKeys) {
    ASSERT_TRUE(Shows(kRed, 130, 100));
    Xdotool("mousemove 130 100");
    ASSERT_TRUE(PumpUntil([&] { return X11Connection::Get()->OwnFocusWindow() != host; }));
    Xdotool("key KP_Multiply KP_Add KP_Subtract KP_Divide minus slash period Up Right Down space");
    // Space is sent last, so once it is there the earlier keys have arrived too.
    EXPECT_TRUE(PumpUntil([&] { return !keys.empty() && keys.back() == Key::Space; }));
    EXPECT_THAT(keys, ElementsAre(Key::KeypadMultiply, Key::KeypadAdd, Key::KeypadSubtract, Key::KeypadDivide,
                                  Key::Other, Key::Other, Key::Other, Key::Up, Key::Right, Key::Down, Key::Space));
}

TEST_F(EmbeddedView, EscapeAbortsWorkAndOtherInputIsDropped) {
    ASSERT_TRUE(Shows(kRed, 130, 100));
    Xdotool("mousemove 130 100 key Escape key Left");
    ASSERT_TRUE(PumpUntil([&] { return !heard.empty(); }));
    heard.clear();
    EXPECT_FALSE(WorkIsAbortedBy([] { Xdotool("key Left click 1"); }));
    EXPECT_TRUE(WorkIsAbortedBy([] { Xdotool("key Escape"); }));
    EXPECT_TRUE(PumpUntil([&] { return !heard.empty(); }));
    // Neither the key nor the press made during the work turns up afterwards, just one release
    // with button 0.
    EXPECT_THAT(heard, ElementsAre("up 0 at 10,20"));
}

TEST_F(EmbeddedView, EscapeCountsInTheHostButNotInAnotherProgram) {
    MakeHostWindow({700, 50, 750, 100});
    EXPECT_FALSE(WorkIsAbortedBy([] { Xdotool("keydown Escape"); }));
    // The key must come up first, or the next keydown would not be a new press.
    Xdotool("keyup Escape");
    Activate(host);
    EXPECT_TRUE(WorkIsAbortedBy([] { Xdotool("keydown Escape"); }));
    EXPECT_FALSE(WorkIsAbortedBy([] { Xdotool("keyup Escape"); }));
}

}  // namespace
}  // namespace tsrn::test
