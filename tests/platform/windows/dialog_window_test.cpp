/*
 * Works real dialog windows with simulated keys and mouse. WhileModal takes the call that blocks
 * and the steps to perform while it does, so the second function has to close the window or the
 * first never returns. Windows without a modal loop are shown directly, and PumpUntil runs events
 * until the expected state is reached, because the window system answers later. Coordinates given
 * to Xdotool are screen positions.
 */
#include "../sample_dialog.h"
#include "platform/host_notifier.h"
#include "support/window_test.h"

namespace tsrn::test {
namespace {

using namespace testing;

class DialogWindows : public WindowTest {
protected:
    TTsrnBase& state = *g_TsrnBase;
    SampleDialog sample{state};
};

TEST_F(DialogWindows, AModalDialogIsWorkedWithTheKeyboard) {
    // Bits 1 and 4 are set, so the Reset and Mask row is visible at first.
    sample.flags = 5;
    WhileModal([&] { EXPECT_TRUE(sample.RunModal()); },
               [] {
                   Screenshot("dialog");
                   // The library refuses to stop while a modal dialog is open.
                   EXPECT_EQ(Tsrn_Stop(), 0);
                   // The 7 replaces the selected 12. The first space unticks "Clip & fill", taking
                   // the flags from 5 to 1 and hiding its row, so the next two Tabs lead past it
                   // to Motorola. The last space presses OK.
                   TypeIntoTopWindow("key Tab 7 Tab space Tab Tab space Tab Tab space");
               });
    EXPECT_THAT(std::tie(sample.columns, sample.flags, sample.order), FieldsAre(7, 1, SampleDialog::Order::Motorola));
}

TEST_F(DialogWindows, EnterIsOkButInAToolWindow) {
    WhileModal([&] { EXPECT_TRUE(sample.RunModal()); }, [] { TypeIntoTopWindow("key Tab 7 Return"); });
    EXPECT_EQ(sample.columns, 7);
    // From the first control backwards the next is the last button, Cancel.
    WhileModal([&] { EXPECT_FALSE(sample.RunModal()); }, [] { TypeIntoTopWindow("key shift+Tab Return"); });

    sample.Show();
    // Return must neither close the tool window nor take the focus from the field, so the 9 typed
    // after it still arrives there.
    TypeIntoTopWindow("key Tab 8 Return 9");
    EXPECT_TRUE(PumpUntil([&] { return sample.columnsText.find('9') != std::string::npos; }));
    EXPECT_TRUE(sample.IsOpen());
}

TEST_F(DialogWindows, TheHostCannotPullTheModelAwayUnderAChooser) {
    ASSERT_TRUE(Tsrn_CreateLayer("kept"));
    int heard = 0;
    HostNotifier notifier;
    // Adds 1 if the library accepts the call and subtracts 1 if it refuses, so a delivery at the
    // wrong moment gives -1.
    notifier.listener = [&](const auto&) { heard += Tsrn_CreateLayer("answer") ? 1 : -1; };
    // Posted before the chooser opens, the event falls due while the chooser runs its loop. It has
    // to wait until the chooser has closed.
    notifier.Post({});
    WhileModal([&] { EXPECT_FALSE(state.OpenFileDialog({})); },
               [] {
                   // Has no effect while the chooser is open, as the layer "kept" proves at the
                   // end.
                   Tsrn_Clear();
                   EXPECT_FALSE(Tsrn_CreateLayer("refused"));
                   EXPECT_EQ(Tsrn_Stop(), 0);
                   TypeIntoTopWindow("key Escape");
               });
    EXPECT_TRUE(PumpUntil([&] { return heard != 0; }));
    EXPECT_EQ(heard, 1);
    EXPECT_TRUE(state.model().layers.Find("kept"));
}

TEST_F(DialogWindows, ATallDialogFitsTheScreenAndEscapeCancelsIt) {
    // Sixty more rows make the dialog taller than the screen, so it must be cut to fit.
    sample.extraRows = 60;
    WhileModal([&] { EXPECT_FALSE(sample.RunModal()); },
               [] {
                   Screenshot("tall");
                   EXPECT_GE(TopFrameRect().top, 0);
                   EXPECT_LE(TopFrameRect().bottom, kScreen.height);
                   TypeIntoTopWindow("key Escape");
               });
}

TEST_F(DialogWindows, DraggingChangesAValueAndReturnsThePointer) {
    sample.position = {100, 100};
    sample.Show();
    // The clicks below use fixed positions, so the window has to be in place first.
    ASSERT_TRUE(PumpUntil([] { return TopWindowRect().left == 100 && TopWindowRect().top == 100; }));
    // This point is on the drag button. A click without movement counts as one step and takes 250
    // to 251.
    Xdotool("mousemove 125 122 click 1");
    EXPECT_TRUE(PumpUntil([&] { return sample.red == 251; }));
    // The pointer moves 100 pixels to the left, giving 251 - 100 = 151, and the movement downwards
    // does not count. On release it returns to where the drag began.
    Xdotool("mousedown 1 mousemove 25 300 mouseup 1");
    EXPECT_TRUE(PumpUntil([&] { return sample.red == 151 && PointerPosition() == PixelPoint{125, 122}; }));
}

TEST_F(DialogWindows, AToolWindowGrowsWithItsControls) {
    sample.Show();
    ASSERT_TRUE(PumpUntil([] { return TopWindowRect().height() > 0; }));
    const int height = TopWindowRect().height();
    // Setting bit 4 makes the hidden row visible. The field is changed directly and not through a
    // control, so Refresh is needed for the window to notice.
    sample.flags = 4;
    sample.Refresh();
    EXPECT_TRUE(PumpUntil([&] { return TopWindowRect().height() > height; }));
}

TEST_F(DialogWindows, ADialogCanBeMadeSmallerButNotLarger) {
    sample.Show();
    ASSERT_TRUE(PumpUntil([] { return TopWindowRect().height() > 0; }));
    const PixelRect design = TopWindowRect();
    // Asks for more width and less height at once; only the height may change.
    ResizeTopWindow({kScreen.width, design.height() - 20});
    // Waiting for the new height first makes sure that the request has been handled before the
    // width is checked.
    ASSERT_TRUE(PumpUntil([&] { return TopWindowRect().height() == design.height() - 20; }));
    EXPECT_EQ(TopWindowRect().width(), design.width());
    // With the full screen on offer, the window grows back to its design height and no further.
    ResizeTopWindow(kScreen);
    EXPECT_TRUE(PumpUntil([&] { return TopWindowRect().height() == design.height(); }));
}

TEST_F(DialogWindows, AQuestionOpensUnderThePointerAndCanBeSwitchedOff) {
    Xdotool("mousemove 500 300");
    bool ask = true;
    WhileModal([&] { EXPECT_TRUE(state.Confirm("<b>wood.png</b> was NOT found.\nSearch for it?", "Texture", ask)); },
               [] {
                   Screenshot("question");
                   const PixelRect box = TopWindowRect();
                   EXPECT_TRUE(box.Contains({500, 300}));
                   // The lower edge is less than 30 pixels below the pointer, so the box opens
                   // with its bottom part there.
                   EXPECT_LT(box.bottom, 330);
                   // Ticks the box that switches the question off, halfway across the window;
                   // Alt+Y then answers Yes.
                   Xdotool(fmt::format("mousemove {} 265 click 1", (box.left + box.right) / 2));
                   TypeIntoTopWindow("key alt+y");
               });
    EXPECT_FALSE(ask);
}

TEST_F(DialogWindows, TheOpenDialogGivesThePathAndTheFilter) {
    const std::string path = WriteFile("wood.png", "");
    std::optional<FileChoice> choice;
    // Filter 2 is the picture filter, which matches the suggested name. Return accepts both as
    // they are, and the same number comes back with the full path.
    const FileRequest request{"Models (*.obj)|*.obj|Pictures (*.bmp;*.png)|*.bmp;*.png", 2, folder(), "wood.png"};
    WhileModal([&] { choice = state.OpenFileDialog(request); },
               [] {
                   Screenshot("open");
                   TypeIntoTopWindow("key Return");
               });
    EXPECT_THAT(choice, Optional(FieldsAre(ElementsAre(path), 2)));
}

TEST_F(DialogWindows, TheSaveDialogTakesANameThatIsNotThereYet) {
    std::optional<FileChoice> choice;
    // The file does not exist, which must not keep the dialog from accepting the name.
    WhileModal([&] { choice = state.SaveFileDialog({"Pictures|*.png", 1, folder(), "new.png"}); },
               [] {
                   Screenshot("save");
                   TypeIntoTopWindow("key Return");
               });
    EXPECT_THAT(choice, Optional(FieldsAre(ElementsAre(Path("new.png")), 1)));
}

TEST_F(DialogWindows, TheColorDialogStartsFromTheGivenColor) {
    constexpr PixelColor kOrange{255, 128, 0};
    // Return accepts the dialog untouched, so the color must come back without any rounding.
    WhileModal([&] { EXPECT_EQ(state.ChooseColor(kOrange), kOrange); },
               [] {
                   Screenshot("color");
                   TypeIntoTopWindow("key Return");
               });
}

}  // namespace
}  // namespace tsrn::test
