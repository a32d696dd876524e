// What works as well on a server as on a desktop.
#include <GL/gl.h>

#include "api/call.h"
#include "core/state.h"
#include "platform/font.h"
#include "platform/gl_context.h"
#include "platform/host_notifier.h"
#include "platform/toolkit.h"
#include "support/library_test.h"
#include "support/scripted_user.h"

namespace tsrn::test {
namespace {

using namespace testing;
using NoDisplay = LibraryTest;

// The result ends at the terminator that the library writes, so question marks in it would reveal
// a missing one.
std::string StatusText(int size = 100) {
    std::string buffer(size, '?');
    Tsrn_StatusBar_Get_Text(buffer.data(), size);
    return buffer.c_str();
}

TEST_F(NoDisplay, StartsAndStopsAfresh) {
    // Without a display, showing the window must do nothing rather than start the toolkit.
    Tsrn_Show();
    EXPECT_FALSE(toolkit::IsRunning());
    Tsrn_WriteFlag(TSRN_OPTION_COORDINATE_DECIMALS, 3);
    g_TsrnBase->options.debugMessages = true;
    // Starting a library that already runs succeeds as well.
    EXPECT_EQ(Tsrn_Start(), 1);

    ScriptedUser user;
    EXPECT_EQ(Tsrn_Stop(), 1);
    EXPECT_EQ(Tsrn_Stop(), 0);
    EXPECT_EQ(TsrnHost_PumpEvents(), 0);
    EXPECT_EQ(Tsrn_Start(), 1);
    // The 3 set above is gone, so a restart begins with default options. The debug messages are
    // off again too, which is why the last stop adds nothing to the three messages below.
    EXPECT_EQ(Tsrn_ReadFlag(TSRN_OPTION_COORDINATE_DECIMALS), 6);
    EXPECT_EQ(Tsrn_Stop(), 1);
    EXPECT_THAT(user.messages,
                ElementsAre("TSRN DLL Shutdown: DLL shutdown started.", "TSRN DLL Shutdown: DLL shutdown finished.",
                            "TSRN DLL Shutdown: DLL is NOT running."));
}

TEST_F(NoDisplay, TheStatusBarShowsProgressOnceASecond) {
    // Text sent while the status bar is hidden is dropped, not kept for later.
    Tsrn_StatusBar_Set_Text("hidden");
    g_TsrnBase->ShowStatusText("hidden");
    EXPECT_EQ(StatusText(), "");

    Tsrn_Show_Statusbar();
    g_TsrnBase->multiReadFile = {2, 3};
    // This call must not count as an update, or the next one, within the same second, would be
    // held back. The third is held back, so the text stays at 250 of 1000, or 25 percent.
    g_TsrnBase->ShowReadProgressOf(10, 99);
    g_TsrnBase->ShowReadProgressOf(250, 1000);
    g_TsrnBase->ShowReadProgressOf(500, 1000);
    EXPECT_EQ(StatusText(), "(File 2 of 3) Percent Read: 25");
    Tsrn_StatusBar_Set_Text("Ready");
    // A buffer of two bytes has room for one character and the terminator.
    EXPECT_EQ(StatusText(2), "R");
}

TEST_F(NoDisplay, EscapeAbortsWorkButOnlyCancelsPainting) {
    ScriptedUser user;
    user.escapeAtCheck = 1;
    // This check only sets `cancelled`, and the library does not count as failed.
    g_TsrnBase->CheckForUserCancel();
    EXPECT_TRUE(g_TsrnBase->cancelled);
    EXPECT_FALSE(g_TsrnBase->Failed());
    user.escapeAtCheck = 1;
    // Clearing the status text also looks for Escape, but here it makes the running work fail.
    g_TsrnBase->ClearStatusText();
    EXPECT_TRUE(g_TsrnBase->Failed());
}

TEST_F(NoDisplay, EscapeEndsAReadWithAnEmptyModelAndTheNextWorks) {
    std::string triangles;
    // Negative indices count back from the latest vertex, so each face uses the three just
    // written. The file is long enough for Escape to be checked at least twice.
    for (int i = 0; i < 5000; ++i) triangles += fmt::format("v {0} 0 0\nv {0} 1 0\nv {0} 0 1\nf -3 -2 -1\n", i);
    const std::string path = WriteFile("long.obj", triangles);
    ScriptedUser user;
    // The second check comes when part of the file has been read, and none of that part may
    // remain.
    user.escapeAtCheck = 2;
    EXPECT_EQ(Tsrn_Read(TSRN_READ_WAVEFRONT, path.c_str(), 1), 0);
    EXPECT_EQ(Tsrn_LayerCount(), 0);
    EXPECT_EQ(Tsrn_Read(TSRN_READ_WAVEFRONT, path.c_str(), 1), 1);
}

TEST_F(NoDisplay, RunningOutOfMemoryIsReportedAndNeverReachesTheHost) {
    ScriptedUser user;
    // The first argument is what Call returns when the function throws. Both exceptions stop
    // there, but only the failed allocation shows the memory message.
    EXPECT_EQ(api::Call(-1, [](TTsrnBase&) -> int { throw std::bad_alloc(); }), -1);
    EXPECT_EQ(api::Call(-1, [](TTsrnBase&) -> int { throw std::out_of_range("index"); }), -1);
    EXPECT_THAT(user.messages, ElementsAre(HasSubstr("Memory could NOT be allocated.")));
    EXPECT_TRUE(Tsrn_CreateLayer("next"));
}

TEST_F(NoDisplay, NotificationsWaitForTheLoopAndMayStopTheLibrary) {
    HostNotifier& notifier = g_TsrnBase->hostNotifier();
    // Without a listener there is nobody to tell, so the event is refused.
    EXPECT_FALSE(notifier.Post({}));
    std::vector<int> events;
    const auto receive = [](void* context, uintptr_t, int, int event, int) {
        static_cast<std::vector<int>*>(context)->push_back(event);
        // Stops the library from inside its own callback. The event 1000 still waiting must then
        // never arrive, and `notifier` may not be used afterwards.
        if (event == 2000) Tsrn_Stop();
    };
    TsrnHost_SetNotify(receive, &events);
    for (const int event : {3, 2000, 1000}) EXPECT_TRUE(notifier.Post({.event = event}));
    EXPECT_THAT(events, IsEmpty());
    // Posting only queues an event; the host hears of it when it pumps. Three turns would be
    // enough even at one event each.
    for (int turn = 0; turn < 3; ++turn) TsrnHost_PumpEvents();
    EXPECT_THAT(events, ElementsAre(3, 2000));
}

TEST_F(NoDisplay, OpenGlDrawsOffScreenWithDisplayLists) {
    const auto gl = GlContext::Create(0, {4, 4});
    ASSERT_TRUE(gl) << GlContext::LastError();
    const GLuint square = glGenLists(1);
    // The list is compiled once in the first context. Calling it inside the pbuffer works only if
    // both share their display lists.
    glNewList(square, GL_COMPILE);
    glColor3f(0, 1, 0);
    glRectf(-1, -1, 1, 1);
    glEndList();
    const auto greenAtFarCorner = [&](int side) {
        glViewport(0, 0, side, side);
        // The square covers the full viewport, so its far corner is green only if the surface
        // really is that large.
        glCallList(square);
        GLubyte green = 0;
        glReadPixels(side - 1, side - 1, 1, 1, GL_GREEN, GL_UNSIGNED_BYTE, &green);
        return green;
    };
    ASSERT_TRUE(gl->BeginPbuffer({64, 64}));
    EXPECT_EQ(greenAtFarCorner(64), 255);
    gl->EndPbuffer();
    // Ending the pbuffer has to make the original 4 by 4 surface current again.
    EXPECT_EQ(greenAtFarCorner(4), 255);
    EXPECT_FALSE(gl->BeginPbuffer({1 << 20, 1}));
}

TEST_F(NoDisplay, FindsFontFoldersAndStandIns) {
    // Where Courier New is not installed, a face of the same widths takes its place.
    EXPECT_THAT(InstalledFaceName("Courier New"), testing::AnyOf("Courier New", "Liberation Mono"));
    EXPECT_THAT(FontFolders(), Not(IsEmpty()));
}

}  // namespace
}  // namespace tsrn::test
