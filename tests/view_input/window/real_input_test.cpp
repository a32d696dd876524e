/*
 * Feeds the view input through the window system and judges the outcome by what the screen, the
 * camera and the X server report. Events and painting take effect asynchronously, so the checks
 * poll with PumpUntil instead of reading once.
 */
#include "platform/x11_connection.h"
#include "support/gl_picture.h"
#include "support/model_snapshot.h"
#include "support/view_user.h"
#include "support/window_test.h"

namespace tsrn::test {
namespace {

using RealInput = WindowTest;

TEST_F(RealInput, TheWindowSystemsEventsRotatePanZoomAndChooseAView) {
    StartGlView();
    BuildColoredCube();
    Tsrn_SetParent(MakeHostWindow({50, 50, 550, 450}));
    Tsrn_Size(300, 300);
    Tsrn_Show();
    const auto becomes = [](int x, int y, PixelColor color) {
        return PumpUntil([&] { return ScreenPixel(x, y) == color; });
    };
    ASSERT_TRUE(becomes(200, 200, {255, 0, 0}));

    Xdotool("mousemove 150 200 mousedown 1 mousemove 240 200 mouseup 1");
    EXPECT_TRUE(becomes(200, 200, {255, 255, 0}));
    EXPECT_TRUE(PumpUntil([] { return PointerPosition() == PixelPoint{150, 200}; }));

    Xdotool("click --repeat 10 --delay 1 5");
    EXPECT_TRUE(becomes(200, 60, kGlBackground));
    // The pointer is back at x 150 after the first drag, so this pans by 120 pixels to the right.
    // The cube's middle moves from about 200 towards 320, which covers x 340 and bares x 150.
    Xdotool("keydown ctrl mousedown 3 mousemove 270 200 mouseup 3 keyup ctrl");
    EXPECT_TRUE(becomes(340, 200, {255, 255, 0}));
    EXPECT_TRUE(becomes(150, 200, kGlBackground));

    Xdotool("key ctrl+KP_8");
    EXPECT_TRUE(PumpUntil([] { return CameraAngles() == Point{90, 0, 0}; }));
}

TEST_F(RealInput, WithTheOptionADragBorrowsTheFocus) {
    BuildColoredCube();
    const WindowHandle host = MakeHostWindow({50, 50, 550, 450});
    Tsrn_SetParent(host);
    Tsrn_Size(300, 300);
    Tsrn_Show();
    Tsrn_WriteFlag(TSRN_OPTION_MOUSE_FOCUS_DURING_DRAGS, 1);
    ASSERT_TRUE(PumpUntil([] { return ScreenPixel(60, 60) != kHostColor; }));
    X11Connection& server = *X11Connection::Get();

    Press({100, 100});
    EXPECT_TRUE(PumpUntil([&] { return server.OwnFocusWindow() != host; }));
    Release({100, 100});
    EXPECT_TRUE(PumpUntil([&] { return server.OwnFocusWindow() == host; }));
}

}  // namespace
}  // namespace tsrn::test
