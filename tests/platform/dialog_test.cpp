/*
 * Runs dialogs without a display, either with nobody to answer or with a ScriptedUser that
 * supplies scripts, answers and file choices. A script receives a DialogDriver while RunModal is
 * still running and works the controls by their captions; afterwards the test reads what the
 * dialog stored in its fields. The placement and drag-step tests at the end are plain arithmetic
 * and use no library state.
 */
#include "io/open_dialog.h"
#include "platform/placement.h"
#include "sample_dialog.h"
#include "support/library_test.h"
#include "support/scripted_user.h"

namespace tsrn::test {
namespace {

using namespace testing;

class DialogFrame : public LibraryTest {
protected:
    // Member initializers run before SetUp, so the base class must have the global state in place
    // once it is constructed. The dialog below keeps a reference to this state, hence the order of
    // the two.
    TTsrnBase& state = *g_TsrnBase;
    SampleDialog sample{state};
};

TEST_F(DialogFrame, WithNoDisplayNothingWaits) {
    EXPECT_TRUE(sample.RunModal());
    EXPECT_EQ(sample.columns, 12);

    internal::CaptureStderr();
    // Accept refuses this text. With nobody to correct it, RunModal has to return false rather
    // than wait for a better one.
    sample.columnsText = "none";
    EXPECT_FALSE(sample.RunModal());
    bool ask = true;
    EXPECT_FALSE(state.Confirm("Sure?", "Merge", ask));
    EXPECT_EQ(internal::GetCapturedStderr(), "Sample: No columns\nMerge: Sure?\n");
    // A question that nobody could see counts as No and must not switch itself off.
    EXPECT_TRUE(ask);
    EXPECT_FALSE(state.OpenFileDialog({}));
    EXPECT_EQ(state.ChooseColor({1, 2, 3}), (PixelColor{1, 2, 3}));
}

TEST_F(DialogFrame, ControlsFollowTheirData) {
    ScriptedUser user;
    user.dialogs = {[](DialogDriver dialog) {
        dialog.Type("Columns", "x");
        // "x" gives no number of at least 1, so Accept returns false and the dialog stays open for
        // the next entry.
        dialog.Click("OK");
        EXPECT_TRUE(dialog.IsOpen());
        dialog.Type("Columns", "21");
        EXPECT_EQ(dialog.Text("Total Count"), "42");
        dialog.Click("Motorola");
        EXPECT_FALSE(dialog.IsChecked("Intel"));
        EXPECT_FALSE(dialog.IsVisible("Reset"));
        // The flags go from 1 to 5, which brings up the row with Reset and Mask. Clicking Mask
        // then clears bit 1 and leaves the 4 expected below.
        dialog.Click("Clip & fill");
        dialog.Click("Mask");
        dialog.OpenPage("Units");
        dialog.Choose("Unit", "Feet");
        dialog.Click("OK");
    }};
    EXPECT_TRUE(sample.RunModal());
    EXPECT_THAT(std::tie(sample.columns, sample.order, sample.changes, sample.flags, sample.unit),
                FieldsAre(21, SampleDialog::Order::Motorola, 1, 4, 1));
}

TEST_F(DialogFrame, DoesNotRunTwiceAtOnce) {
    ScriptedUser user;
    user.dialogs = {[&](DialogDriver dialog) {
        // A second dialog inside the first is turned away before it opens. That is why only two
        // captions are recorded for three calls of RunModal.
        EXPECT_FALSE(SampleDialog(state).RunModal());
        dialog.Click("Cancel");
    }};
    EXPECT_FALSE(sample.RunModal());
    // The only script is used up by now, and a dialog without one is simply accepted.
    EXPECT_TRUE(sample.RunModal());
    EXPECT_THAT(user.dialogCaptions, SizeIs(2));
}

TEST_F(DialogFrame, InHelpModeOnlyTheHelpButtonActs) {
    ScriptedUser user;
    user.dialogs = {[](DialogDriver dialog) {
        // The first "?" turns help mode on, so the four clicks after it change nothing and do not
        // close the dialog. The "?" in the next loop turns it off again, and OK works.
        for (const char* name : {"?", "Motorola", "<|>", "OK", "Cancel"}) dialog.Click(name);
        EXPECT_TRUE(dialog.IsOpen());
        for (const char* name : {"?", "OK"}) dialog.Click(name);
    }};
    EXPECT_TRUE(sample.RunModal());
    EXPECT_EQ(sample.changes, 0);
    EXPECT_EQ(sample.red, 250);
}

TEST_F(DialogFrame, ATickSwitchesAQuestionOffWhateverTheAnswer) {
    ScriptedUser user;
    user.answers = {Answer::No};
    user.ticksNoDisplay = true;
    bool ask = true;
    EXPECT_FALSE(state.Confirm("Sure?", "Merge", ask));
    // Once switched off, the question is not shown and counts as Yes, although the answer given
    // with the tick was No.
    EXPECT_TRUE(state.Confirm("Sure?", "Merge", ask));
    EXPECT_THAT(user.messages, SizeIs(1));
}

TEST_F(DialogFrame, AToolWindowIsOneAndLastsAsLongAsTheModel) {
    // With an empty model the call opens nothing; the record added below is enough to allow it.
    state.ShowToolWindow<SampleDialog>();
    EXPECT_FALSE(state.toolWindow(ToolWindow::Lights));

    state.AddGeometryRecord(nullptr, RecordKind::Mesh);
    state.ShowToolWindow<SampleDialog>();
    Dialog* window = state.toolWindow(ToolWindow::Lights);
    ASSERT_TRUE(window);
    // OK only closes a tool window. The object stays with the state, and showing it again reopens
    // the same one with its fields kept.
    window->PressOk();
    EXPECT_FALSE(window->IsOpen());
    state.ShowToolWindow<SampleDialog>();
    EXPECT_EQ(state.toolWindow(ToolWindow::Lights), window);
    EXPECT_TRUE(window->IsOpen());

    Tsrn_Clear();
    // The test asks the state here and no longer uses `window`, since the state has let go of it.
    EXPECT_FALSE(state.toolWindow(ToolWindow::Lights));
}

TEST_F(DialogFrame, TheOpenDialogOffersTheFormatsThatFit) {
    ScriptedUser user;
    state.SetReaderKind(InputFormat::Wavefront);
    EXPECT_FALSE(ReadFileWithDialog(state));
    EXPECT_EQ(user.fileRequests[0].filterIndex, 45);
    EXPECT_THAT(user.fileRequests[0].filter, EndsWith("|XYZ (No Mesh) (*.xyz)|*.xyz|Any File|*.*"));

    state.model().hasLandscape = true;
    // Filter 2 is the second entry, ASCII To DEM. The read fails for want of the file, yet the
    // chosen format and name are remembered.
    user.files = {{.paths = {Path("missing.txt")}, .filterIndex = 2}};
    EXPECT_FALSE(ReadFileWithDialog(state));
    EXPECT_EQ(user.fileRequests[1].filterIndex, 0);
    EXPECT_THAT(user.fileRequests[1].filter, StartsWith("ArcInfo ASCII Grid (*.asc)|*.asc|ASCII To DEM"));
    EXPECT_EQ(state.inputFormat, InputFormat::DemAscii);
    EXPECT_EQ(state.inputFileName, Path("missing.txt"));

    // For a second file the landscape formats disappear from the list, even though the model still
    // has a landscape.
    state.model().fileNumber = 2;
    EXPECT_FALSE(ReadFileWithDialog(state));
    EXPECT_THAT(user.fileRequests[2].filter, AllOf(HasSubstr("|3D Studio"), Not(HasSubstr("DEM"))));
}

TEST(Placement, FitsADialogToItsMonitor) {
    EXPECT_EQ(FitFormSizeToScreen({420, 698}, {800, 700}), (PixelSize{420, 698}));
    // At 600 the height no longer fits and is cut, and the width grows by 16 to 436. On the next
    // line only 430 is available, which limits that growth.
    EXPECT_EQ(FitFormSizeToScreen({420, 698}, {800, 600}), (PixelSize{436, 600}));
    EXPECT_EQ(FitFormSizeToScreen({420, 698}, {430, 600}), (PixelSize{430, 600}));
    // The right edge moves back to 1600, giving 1600 - 400 = 1200. A height of 700 cannot fit into
    // 600, so the top stays at 0 instead of going to -100.
    EXPECT_EQ(FitFormPositionToMonitor({1500, 50}, {400, 700}, {800, 0, 1600, 600}), (PixelPoint{1200, 0}));
}

TEST(DragSteps, WrapOrStopAtTheirLimits) {
    // Passing a limit starts again from the opposite one with the full step: 1 - 0.1 = 0.9, not
    // 0.95.
    EXPECT_FLOAT_EQ(StepUvCenter(0.05f, -0.1f), 0.9f);
    EXPECT_FLOAT_EQ(StepUvCenter(0.95f, 0.1f), 0.1f);
    // -750 loses two full turns and keeps its sign.
    EXPECT_FLOAT_EQ(StepUvRotation(-350, -400), -30);
    EXPECT_FLOAT_EQ(StepUvScale(0.05f, -0.1f), 0.1f);
    EXPECT_FLOAT_EQ(StepUvScale(99, 5), 100);
    EXPECT_EQ(StepLightPosition(-90, -20), -100);
}

}  // namespace
}  // namespace tsrn::test
