/*
 * Checks when a request to clear the model goes through: a vertex edit does not stop it, a running
 * reduction does, and with the question switched on the user's answer decides. The scripted
 * answers are used in order, so the first attempt is declined and the second succeeds.
 */
#include "core/state.h"
#include "support/library_test.h"
#include "support/sample_models.h"
#include "support/scripted_user.h"

namespace tsrn::test {
namespace {

using ModelClearingTest = LibraryTest;

TEST_F(ModelClearingTest, EndsAnEditButSparesAReductionAndHeedsTheAnswer) {
    TTsrnBase& state = *g_TsrnBase;
    const auto clears = [&] {
        state.ClearModelUnlessEditing();
        return !state.model().HasGeometry();
    };
    ScriptedUser user;
    BuildCube();
    ASSERT_TRUE(Tsrn_Start_Edit_Vertices());
    EXPECT_TRUE(clears());

    BuildCube();
    state.model().tools.reducing = true;
    EXPECT_FALSE(clears());
    state.model().tools.reducing = false;

    state.askBeforeClearing = true;
    user.answers = {Answer::No, Answer::Yes};
    EXPECT_FALSE(clears());
    EXPECT_TRUE(clears());
    EXPECT_THAT(user.messages, testing::Contains("Clear Memory: Do you want to CLEAR your work?"));
}

}  // namespace
}  // namespace tsrn::test
