// Who has the keyboard, under a window manager that gives it to the host's top window at every click.
#include <QLineEdit>
#include <QWidget>
#include <QWindow>

#include "core/state.h"
#include "platform/view_window.h"
#include "platform/x11_connection.h"
#include "support/gl_picture.h"
#include "support/view_user.h"
#include "support/window_test.h"

namespace tsrn::test {
namespace {

// Plain is a single bare window; Qt is a widget with a holder for the view and a text field beside
// it.
enum class Host { Plain, Qt };

/// The view, 300 by 300, lies in the top left corner of its host, and the pointer has just entered it.
class ViewFocus : public WindowTest, public testing::WithParamInterface<std::tuple<Host, bool>> {
protected:
    void SetUp() override {
        const auto [kind, openGl] = GetParam();
        // This has the library make Qt's application, which the Qt host then shares.
        Tsrn_Show();
        Tsrn_Hide();
        if (openGl) StartGlView();
        BuildColoredCube();
        // For the plain host the parent and the top window are the same. MakeQtHost sets the
        // member host itself and returns the inner holder as parent.
        Tsrn_SetParent(kind == Host::Qt ? MakeQtHost() : host = MakeHostWindow(kArea));
        Tsrn_Size(300, 300);
        Tsrn_Show();
        // The host must have the focus before the pointer moves in, so that the focus seen
        // afterwards is the view's own doing.
        ASSERT_TRUE(HostGetsTheFocus());
        Enter();
    }

    // Runs before the members are destroyed, so the library lets go of the view while the Qt
    // widget around it still exists.
    void TearDown() override { Tsrn_Stop(); }

    WindowHandle MakeQtHost() {
        qtHost = std::make_unique<QWidget>();
        qtHost->setGeometry(kArea.left, kArea.top, kArea.width(), kArea.height());
        auto* holder = new QWidget(qtHost.get());
        holder->resize(300, 300);
        field = new QLineEdit(qtHost.get());
        // At x = 320 the field lies clear of the holder, which ends at 300, so clicks on it never
        // reach the view.
        field->move(320, 0);
        // Asking for winId gives the holder a native window of its own, which the view can have as
        // its parent.
        const WindowHandle parent = holder->winId();
        qtHost->show();
        host = qtHost->winId();
        return parent;
    }

    bool HostGetsTheFocus() const {
        return PumpUntil([&] { return FocusWindow() == host; });
    }

    // Compares places, not handles: whichever window has the focus counts as the view if it covers
    // exactly the same rectangle of the screen.
    static bool ViewHasTheFocus() {
        return X11Connection::Get()->ScreenRectOf(FocusWindow()) == g_TsrnBase->form().GetFormRect();
    }
    static bool ViewGetsTheFocus() { return PumpUntil(ViewHasTheFocus); }

    static void Enter() {
        Xdotool("mousemove 200 200");
        EXPECT_TRUE(ViewGetsTheFocus());
    }

    // Inside the host, which reaches to (550, 450), but outside the view, which ends at (350,
    // 350).
    static void Leave() { Xdotool("mousemove 500 400"); }

    /// Whether the keys work once all that has been done so far has arrived, as a turn of the wheel shows.
    static bool KeysWork() {
        const double distance = g_TsrnBase->model().currentCamera().distance;
        // Button 5 is the wheel. Its event comes after all earlier input, so once the distance
        // changes, that input has been handled too.
        Xdotool("click 5");
        if (!PumpUntil([&] { return g_TsrnBase->model().currentCamera().distance != distance; })) return false;
        if (!ViewGetsTheFocus()) return false;
        // Brings the angles back to zero first; otherwise the 90 degrees could be left from an
        // earlier call, and the key would prove nothing.
        Tsrn_ViewFront();
        Xdotool("key ctrl+KP_8");
        return PumpUntil([] { return CameraAngles() == Point{90, 0, 0}; });
    }

    static constexpr PixelRect kArea{50, 50, 550, 450};
    std::unique_ptr<QWidget> qtHost;
    QLineEdit* field = nullptr;
    WindowHandle host = 0;
};

TEST_P(ViewFocus, ClicksAndDragsLeaveTheKeysWorking) {
    for (const char* click : {"click 1", "click 3"}) {
        Xdotool(click);
        EXPECT_TRUE(KeysWork()) << click;
    }
    // The view ends at x = 350, so the button is released over the host.
    Xdotool("mousedown 1 mousemove 450 220 mouseup 1");
    // KeysWork left the camera at (90, 0, 0), so other angles show that the drag has arrived.
    ASSERT_TRUE(PumpUntil([] { return CameraAngles() != Point{90, 0, 0} && !g_TsrnBase->mouseButtonHeld; }));
    // After a drag the pointer is put back to where the button went down.
    ASSERT_TRUE(PumpUntil([] { return PointerPosition() == PixelPoint{200, 200}; }));
    EXPECT_TRUE(KeysWork()) << "a drag that ends outside the view";
    Leave();
    EXPECT_TRUE(HostGetsTheFocus());
}

TEST_P(ViewFocus, AnotherProgramKeepsTheKeyboardUntilTheHostIsChosenAgain) {
    const WindowHandle other = MakeHostWindow({650, 50, 750, 150});
    Leave();
    Xdotool("mousemove 200 200");
    // Shows that the view has noticed the pointer. Only then does the unchanged focus mean that it
    // held back, and not that the event is still on its way.
    ASSERT_TRUE(PumpUntil([] { return g_TsrnBase->form().WantsFocus(); }));
    EXPECT_EQ(FocusWindow(), other);
    Activate(host);
    EXPECT_TRUE(ViewGetsTheFocus()) << "activated";

    Activate(other);
    Xdotool("click 1");
    EXPECT_TRUE(KeysWork()) << "clicked";
    Leave();
    EXPECT_TRUE(HostGetsTheFocus());
}

TEST_P(ViewFocus, TheKeysComeBackAfterADialogAndAfterHiding) {
    WhileModal([] { g_TsrnBase->ShowMessageBox("Wait", "Test"); }, [] { TypeIntoTopWindow("key Escape"); });
    EXPECT_TRUE(ViewGetsTheFocus()) << "dialog";

    Tsrn_Hide();
    EXPECT_TRUE(HostGetsTheFocus());
    Tsrn_Show();
    EXPECT_TRUE(ViewGetsTheFocus()) << "shown";

    // Taken from the settings because under Qt the parent is the holder, not the top window.
    const WindowHandle parent = g_TsrnBase->form().settings().parent;
    Tsrn_SetParent(0);
    Tsrn_SetParent(parent);
    EXPECT_TRUE(ViewGetsTheFocus()) << "embedded anew";

    // Changes to the surface that this run did not begin with, GL or software, and the keys must
    // work on it as well.
    Tsrn_WriteFlag(TSRN_OPTION_VIEW_OPENGL, !std::get<bool>(GetParam()));
    EXPECT_TRUE(KeysWork()) << "other surface";
}

TEST_P(ViewFocus, AModalDialogKeepsTheKeyboardUnlessTheViewIsInIt) {
    Leave();
    ASSERT_TRUE(HostGetsTheFocus());
    // The view lies within this modal window, so it may still take the focus.
    MarkAsModal(host);
    Enter();
    Leave();
    ASSERT_TRUE(HostGetsTheFocus());

    // Not modal for Qt, which thus knows as little as of another toolkit's dialog.
    QWidget dialog;
    dialog.setGeometry(650, 50, 100, 100);
    dialog.show();
    ASSERT_TRUE(PumpUntil([&] { return dialog.isActiveWindow(); }));
    MarkAsModal(dialog.winId());
    Xdotool("mousemove 200 200");
    // As above, the view must know of the pointer before its restraint can be judged.
    ASSERT_TRUE(PumpUntil([] { return g_TsrnBase->form().WantsFocus(); }));
    EXPECT_EQ(FocusWindow(), dialog.winId());
}

TEST_P(ViewFocus, WithTheOptionADragGivesTheKeyboardBackButASnapshotDoesNot) {
    Tsrn_WriteFlag(TSRN_OPTION_MOUSE_FOCUS_DURING_DRAGS, 1);
    if (std::get<bool>(GetParam())) GlPicture();
    EXPECT_TRUE(ViewGetsTheFocus());

    // The field begins at x = 50 + 320 = 370, so this click hits it and the typed letter shows
    // that it has the keyboard. The plain host has no field, and the checks of its text then pass
    // at once.
    if (field) Xdotool("mousemove 400 60 click 1 type a");
    EXPECT_TRUE(PumpUntil([&] { return !field || field->text() == "a"; }));
    // One drag ends inside the view, the other beyond its right edge at 350.
    for (const char* end : {"220 200", "450 220"}) {
        SCOPED_TRACE(end);
        Tsrn_ViewFront();
        Xdotool(fmt::format("mousemove 200 200 mousedown 1 mousemove {}", end));
        EXPECT_TRUE(PumpUntil([] { return CameraAngles() != Point{}; }));
        EXPECT_TRUE(ViewGetsTheFocus());
        Xdotool("mouseup 1");
        EXPECT_TRUE(PumpUntil([] { return PointerPosition() == PixelPoint{200, 200}; }));
        // The focus must be somewhere in the host again, but not on the view. In the Qt host that
        // is the field, which gets one "b" after each drag: "a" becomes "abb".
        EXPECT_TRUE(PumpUntil([&] { return X11Connection::Get()->LiesIn(FocusWindow(), host) && !ViewHasTheFocus(); }));
        if (field) Xdotool("type b");
    }
    EXPECT_TRUE(PumpUntil([&] { return !field || field->text() == "abb"; }));
}

TEST_P(ViewFocus, ADragGivesTheKeyboardBackToTheWindowThatAToolkitKeepsForIt) {
    Tsrn_WriteFlag(TSRN_OPTION_MOUSE_FOCUS_DURING_DRAGS, 1);
    Leave();
    ASSERT_TRUE(HostGetsTheFocus());
    const std::unique_ptr<QWindow> hostWindow(QWindow::fromWinId(host));
    // Declared after its parent and so destroyed before it; the other way round the parent would
    // delete an object on the stack.
    QWindow keeper(hostWindow.get());
    keeper.resize(1, 1);
    keeper.show();
    // The focus now lies on a child of the host, so giving it back to the top window would not be
    // enough.
    X11Connection::Get()->SetFocus(keeper.winId());
    Enter();
    Xdotool("mousedown 1 mousemove 220 200");
    ASSERT_TRUE(PumpUntil([] { return CameraAngles() != Point{}; }));
    Xdotool("mouseup 1");
    EXPECT_TRUE(PumpUntil([&] { return FocusWindow() == keeper.winId(); }));
}

// Two hosts, each with GL off and on: every test runs four times.
INSTANTIATE_TEST_SUITE_P(Hosts, ViewFocus, testing::Combine(testing::Values(Host::Plain, Host::Qt), testing::Bool()));

}  // namespace
}  // namespace tsrn::test
