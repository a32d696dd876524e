/*
 * Puts the view into a host window on a real screen and checks what can be seen there. A test
 * starts the GL view, builds a model and embeds the view, in varying order, then changes something
 * and pumps events until a screen pixel has the expected colour. Modal message boxes serve to
 * cover the view and to hold up its work. Further tests check that the host's own GL context
 * survives and that repeated starts leave no handles or threads behind.
 */
#include <GL/gl.h>

#include <QOffscreenSurface>
#include <QOpenGLContext>
#include <filesystem>

#include "core/state.h"
#include "platform/gl_context.h"
#include "platform/view_window.h"
#include "support/gl_picture.h"
#include "support/view_user.h"
#include "support/window_test.h"

namespace tsrn::test {
namespace {

/// Each with the side of the coloured cube that it shows.
constexpr std::pair<void (*)(), PixelColor> kPresets[] = {
    {Tsrn_ViewFront, {255, 0, 0}},  {Tsrn_ViewBack, {0, 255, 0}},  {Tsrn_ViewRight, {0, 0, 255}},
    {Tsrn_ViewLeft, {255, 255, 0}}, {Tsrn_ViewTop, {0, 255, 255}}, {Tsrn_ViewBottom, {255, 0, 255}}};

class EmbeddedView : public WindowTest {
protected:
    // Parent and size are set before showing, so the view first appears in its final place, 300 by
    // 200 in the host's top left corner.
    void Embed() {
        Tsrn_SetParent(host_);
        Tsrn_Size(300, 200);
        Tsrn_Show();
    }

    // The host begins at (50, 50), so half of 300 by 200 further on is the screen pixel (200,
    // 150). It is the middle only at the size that Embed sets.
    static bool MiddleBecomes(PixelColor color) {
        return PumpUntil([&] { return ScreenPixel(50 + 150, 50 + 100) == color; });
    }

private:
    WindowHandle host_ = MakeHostWindow({50, 50, 550, 450});
};

TEST_F(EmbeddedView, PresetsShowTheirSidesAndOutlastSnapshotsAndResizing) {
    StartGlView();
    BuildColoredCube();
    Embed();
    for (const auto& [view, color] : kPresets) {
        view();
        EXPECT_TRUE(MiddleBecomes(color));
        // Takes a snapshot between two presets: it must agree with the screen and must not keep
        // the next preset from showing.
        EXPECT_EQ(PixelAt(GlPicture()), color);
    }
    Tsrn_Size(500, 400);
    // In the view this is (490, 390), which only the new size covers; before, the host was seen
    // there.
    EXPECT_TRUE(PumpUntil([] { return ScreenPixel(540, 440) == kGlBackground; }));
    // Also below the old view, which ended at 250. The last preset looked from the bottom, so its
    // magenta must now reach down here.
    EXPECT_TRUE(PumpUntil([] { return ScreenPixel(300, 420) == PixelColor{255, 0, 255}; }));
    Tsrn_Clear();
    EXPECT_TRUE(MiddleBecomes(kGlBackground));
}

TEST_F(EmbeddedView, ADialogThatIsMovedLeavesNoTrace) {
    StartGlView();
    BuildColoredCube();
    Embed();
    ASSERT_TRUE(MiddleBecomes({255, 0, 0}));
    // The second function runs while the message box is open, and has to close it at its end so
    // that the call can return.
    WhileModal([] { g_TsrnBase->ShowMessageBox("Over the middle of the view", "Test"); },
               [] {
                   Xdotool("getactivewindow windowmove --sync 150 120");
                   EXPECT_NE(ScreenPixel(200, 150), (PixelColor{255, 0, 0}));
                   // Once the box has gone from the middle, the view must have repainted there
                   // although the box is still open. With --sync xdotool waits for the move.
                   Xdotool("getactivewindow windowmove --sync 400 480");
                   EXPECT_EQ(ScreenPixel(200, 150), (PixelColor{255, 0, 0}));
                   TypeIntoTopWindow("key Return");
               });
}

TEST_F(EmbeddedView, TheSoftwareViewTakesOverWhenOpenGlIsSwitchedOff) {
    // Embedded before GL starts, so here the visible view has to change over to GL and later back.
    Embed();
    BuildColoredCube();
    StartGlView();
    EXPECT_TRUE(MiddleBecomes({255, 0, 0}));
    Tsrn_WriteFlag(TSRN_OPTION_VIEW_OPENGL, 0);
    for (const auto& [view, color] : kPresets) {
        view();
        Tsrn_PaintSolid();
        // Software shading dims the sides, so only the presence of each channel is compared: (180,
        // 0, 0) counts as (255, 0, 0).
        const auto full = [](int shade) { return static_cast<std::uint8_t>(shade > 0 ? 255 : 0); };
        const PixelColor wanted = color;
        EXPECT_TRUE(PumpUntil([&] {
            const PixelColor middle = ScreenPixel(210, 130);
            return PixelColor{full(middle.red), full(middle.green), full(middle.blue)} == wanted;
        }));
    }
}

TEST_F(EmbeddedView, WritingADisplayOptionRedraws) {
    StartGlView();
    AddMesh("Wall", WallMesh(0));
    SetDiffuse("Wall", {1, 0, 0});
    Tsrn_TransferDone();
    Embed();
    // The wall is seen from behind. It is red as long as both sides are lit, black when only the
    // front is, and gone when back faces are culled. No other call follows the flags, so writing
    // them must itself cause the redraw.
    Tsrn_ViewBack();
    ASSERT_TRUE(MiddleBecomes({255, 0, 0}));
    Tsrn_WriteFlag(TSRN_OPTION_VIEW_TWO_SIDED_LIGHTING, 0);
    EXPECT_TRUE(MiddleBecomes({0, 0, 0}));
    Tsrn_WriteFlag(TSRN_OPTION_VIEW_CULL_BACK_FACES, 1);
    EXPECT_TRUE(MiddleBecomes(kGlBackground));

    Tsrn_ViewTop();
    // Choosing the checkered look alone must not bring up the stage; only the option to show it
    // does.
    Tsrn_WriteFlag(TSRN_OPTION_STAGE_CHECKERED, 1);
    const auto seesStage = [] { return ScreenPixel(170, 120) != kGlBackground; };
    ASSERT_FALSE(seesStage());
    Tsrn_WriteFlag(TSRN_OPTION_STAGE_SHOW, 1);
    EXPECT_TRUE(PumpUntil(seesStage));
}

TEST_F(EmbeddedView, TheHostKeepsItsOwnContext) {
    const auto own = GlContext::Create(0, {4, 4});
    ASSERT_TRUE(own);
    // A witness in the host's context: glIsList asks the current context, so it is true at the end
    // only if that context is current again and still has its objects.
    const GLuint list = glGenLists(1);
    StartGlView();
    BuildColoredCube();
    Embed();
    EXPECT_TRUE(MiddleBecomes({255, 0, 0}));
    EXPECT_EQ(PixelAt(GlPicture()), (PixelColor{255, 0, 0}));
    Tsrn_Stop();
    EXPECT_TRUE(glIsList(list));
}

TEST_F(EmbeddedView, SoDoesAQtHostWhoseContextIsOfGlx) {
    Embed();
    QOffscreenSurface surface;
    surface.create();
    QOpenGLContext own;
    ASSERT_TRUE(own.create() && own.makeCurrent(&surface));
    const GLuint list = glGenLists(1);
    StartGlView();
    BuildColoredCube();
    EXPECT_TRUE(MiddleBecomes({255, 0, 0}));
    EXPECT_TRUE(glIsList(list));
    // If the view had made lists in the host's context, the next number would be taken.
    EXPECT_FALSE(glIsList(list + 1));
}

TEST_F(EmbeddedView, AMousePressStopsTheRevolvingCamera) {
    StartGlView();
    BuildColoredCube();
    Embed();
    Tsrn_Revolve_Camera_Start(2, 0, 0, 0.01);
    // Several passes of the timer show that the camera really revolves before the click is to stop
    // it.
    ASSERT_TRUE(PumpUntil([] { return g_TsrnBase->viewTimerPass() > 5; }));
    Xdotool("mousemove 200 150 click 1");
    EXPECT_TRUE(PumpUntil([] { return !g_TsrnBase->IsViewTimerRunning(); }));
}

TEST_F(EmbeddedView, RestsUnderADialogAndThenCatchesUp) {
    StartGlView();
    BuildColoredCube();
    Embed();
    ASSERT_TRUE(MiddleBecomes({255, 0, 0}));
    // Runs the given calls as a host would while a message box is open, then closes the box with
    // Escape.
    const auto underDialog = [](const std::function<void()>& host) {
        WhileModal([] { g_TsrnBase->ShowMessageBox("Wait", "Test"); },
                   [&] {
                       host();
                       TypeIntoTopWindow("key Escape");
                   });
    };

    underDialog([] {
        Tsrn_Hide();
        EXPECT_EQ(ScreenPixel(60, 60), kHostColor);
        Tsrn_Show();
        Tsrn_Size(500, 400);
        EXPECT_EQ(Tsrn_ReadFlag(TSRN_OPTION_VIEW_OPENGL), 1);
    });
    EXPECT_TRUE(PumpUntil([] { return ScreenPixel(540, 440) == kGlBackground; }));

    // The size asked for under the dialog must not come back afterwards and replace the later 200
    // by 100.
    underDialog([] { Tsrn_Size(100, 100); });
    Tsrn_Size(200, 100);
    TsrnHost_PumpEvents();
    EXPECT_EQ(g_TsrnBase->form().size(), (PixelSize{200, 100})) << "the later size holds";

    // The view now lies clear of the dialog, whose going therefore does not have it painted.
    underDialog([] {
        Tsrn_Hide();
        Tsrn_Show();
        PumpEvents();
        // Even with events pumped, the view is not painted while the dialog is open; the check
        // below shows that it catches up by itself.
        EXPECT_NE(ScreenPixel(60, 60), kGlBackground);
    });
    EXPECT_TRUE(PumpUntil([] { return ScreenPixel(60, 60) == kGlBackground; }));

    Tsrn_Revolve_Camera_Start(2, 0, 0, 0.001);
    // No events are handled between the start and this reading, so these are the angles before the
    // first step. They must hold through the dialog and change after it.
    const Point resting = CameraAngles();
    underDialog([] {});
    EXPECT_EQ(CameraAngles(), resting);
    EXPECT_TRUE(PumpUntil([&] { return CameraAngles() != resting; }));
    // A stop under the dialog must last: closing the dialog may not set the timer going again.
    underDialog(Tsrn_Revolve_Camera_Stop);
    EXPECT_FALSE(g_TsrnBase->IsViewTimerRunning());
}

TEST_F(EmbeddedView, StartingAndStoppingLeavesNothingBehind) {
    // Adds up the open file descriptors and the threads of this process, which Linux lists under
    // /proc.
    const auto handles = [] {
        using Entries = std::filesystem::directory_iterator;
        return std::distance(Entries("/proc/self/fd"), {}) + std::distance(Entries("/proc/self/task"), {});
    };
    // A failed ASSERT leaves only this lambda, not the test, so the rounds after it would still
    // run.
    const auto round = [&] {
        StartGlView();
        BuildColoredCube();
        Embed();
        ASSERT_TRUE(MiddleBecomes({255, 0, 0}));
        Tsrn_Stop();
        ASSERT_TRUE(MiddleBecomes(kHostColor));
        Tsrn_Start();
    };
    // The first round is left out of the count, because what is made once and then kept is no
    // leak. The five after it may add nothing.
    round();
    const auto before = handles();
    for (int i = 0; i < 5; ++i) round();
    EXPECT_EQ(handles(), before);
}

}  // namespace
}  // namespace tsrn::test
