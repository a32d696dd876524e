/*
 * Interrupts the writing and then the reading of several formats at every point where they ask for
 * an escape. Each round moves the escape one check further, until a run ends before reaching it.
 * That last run is undisturbed, so the writing leaves a whole file for the reading rounds.
 */
#include "support/library_test.h"
#include "support/model_snapshot.h"
#include "support/scripted_user.h"

namespace tsrn::test {
namespace {

using Escape = LibraryTest;

TEST_F(Escape, LeavesAWholeFileOrModelOrNone) {
    const std::tuple<int, int, const char*> formats[] = {
        {TSRN_WRITE_COLLADA, TSRN_READ_COLLADA, "a.dae"},   {TSRN_WRITE_KMZ, TSRN_READ_KMZ, "a.kmz"},
        {TSRN_WRITE_CABLEMOD, TSRN_READ_CABLEMOD, "a.xml"}, {TSRN_WRITE_LIGHTSCAPE, TSRN_READ_LIGHTSCAPE, "a.lp"},
        {TSRN_WRITE_STK, TSRN_READ_STK, "a.mdl"},           {TSRN_WRITE_ZGL, TSRN_READ_XGL, "a.zgl"}};
    constexpr std::size_t kTriangles = 24;
    for (const auto& [write, read, file] : formats) {
        SCOPED_TRACE(file);
        const std::string path = Path(file);
        ScriptedUser user;
        for (int check = 1, unused = 0; unused == 0; ++check) {
            Tsrn_Clear();
            BuildTexturedPair("");
            // Removed so that a file found afterwards comes from this round.
            std::filesystem::remove(path);
            user.escapeAtCheck = check;
            Tsrn_Write(write, path.c_str(), 1);
            // A used escape has become 0, while a number left over means the run had fewer checks
            // and the loop can end. Clearing it also keeps the escape out of the read below.
            unused = std::exchange(user.escapeAtCheck, 0);
            if (!std::filesystem::exists(path)) continue;
            EXPECT_GT(check, 1);
            Tsrn_Read(read, path.c_str(), 1);
            EXPECT_EQ(Snapshot().triangles.size(), kTriangles) << check;
        }
        for (int check = 1, unused = 0; unused == 0; ++check) {
            user.escapeAtCheck = check;
            const bool loaded = Tsrn_Read(read, path.c_str(), 1);
            unused = std::exchange(user.escapeAtCheck, 0);
            // A broken reading must leave an empty model, not half of the new one or the one
            // loaded before.
            EXPECT_EQ(Snapshot().triangles.size(), loaded ? kTriangles : 0) << check;
        }
    }
}

}  // namespace
}  // namespace tsrn::test
