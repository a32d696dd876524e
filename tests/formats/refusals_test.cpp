// What a person is told when a read or a write that is not quiet is refused, and a developer when one is.
#include "core/state.h"
#include "support/library_test.h"
#include "support/sample_landscape.h"
#include "support/sample_models.h"
#include "support/scripted_user.h"

namespace tsrn::test {
namespace {

using testing::Contains;
using testing::ElementsAre;

// The helpers call g_TsrnBase directly, because the reads and writes here must not be quiet. A
// ScriptedUser lives for the length of one call and gathers the messages, which are returned in
// order.
class Refusals : public LibraryTest {
protected:
    std::vector<std::string> OfWriting(int format) {
        ScriptedUser user;
        g_TsrnBase->ResetErrors();
        g_TsrnBase->SelectWriteFormat(format);
        g_TsrnBase->WriteByType(Path("out"));
        // A refused write must not leave an empty or partial file behind.
        EXPECT_FALSE(std::filesystem::exists(Path("out")));
        return user.messages;
    }

    std::vector<std::string> OfReading(std::string_view name, std::string_view bytes) {
        ScriptedUser user;
        // No format is passed, so the file has to be recognised by its name or content.
        EXPECT_FALSE(g_TsrnBase->ReadFile(WriteFile(name, bytes)));
        return user.messages;
    }
};

TEST_F(Refusals, FilesThatAreRecognisedButNotRead) {
    EXPECT_THAT(OfReading("a.x", "xof 0302bin 0064"), ElementsAre("Read DirectX File: Not currently supported."));
    EXPECT_THAT(OfReading("a.rbs", R"("Reality_Database""B"II an older version)"),
                ElementsAre("Read RealiMation: This version is not read"));
}

TEST_F(Refusals, NothingThatTheFormatHolds) {
    // The model is not empty here: it holds points, which neither format takes.
    BuildPoints();
    EXPECT_THAT(OfWriting(TSRN_WRITE_POVRAY), ElementsAre("Write POV File: No data for output"));
    EXPECT_THAT(OfWriting(TSRN_WRITE_REALIMATION), ElementsAre("Write RBS File: No data to write"));
}

TEST_F(Refusals, TooManyItems) {
    // The cloud has 151 * 100 = 15100 points. Each 140 by 140 grid has 2 * 140 * 140 = 39200 faces
    // and 2 * 140 * 141 + 140 * 140 = 59080 edges, and Sculpt is refused for the totals of both
    // grids.
    AddCloud("Dust", GridMesh(150, 99).vertices);
    AddMesh("A", GridMesh(140, 140));
    AddMesh("B", GridMesh(140, 140));
    Tsrn_TransferDone();
    EXPECT_THAT(OfWriting(TSRN_WRITE_SCULPT),
                ElementsAre("Write File: Too Many Edges\nEdges = 118160", "Write File: Too Many Faces\nFaces = 78400"));
    Tsrn_WriteFlag(TSRN_OPTION_DIVIDE_WITHOUT_ASKING, 1);
    // Contains leaves room for messages about the other layers.
    EXPECT_THAT(OfWriting(TSRN_WRITE_IMAGINE1), Contains("Write File: Layer: DUST\nToo Many Points\nPoints = 15100"));
}

TEST_F(Refusals, TooLargeALandscape) {
    BuildLandscape(200, 200, [](int column, int) { return column; });
    for (const int format : {TSRN_WRITE_IMAGINE1, TSRN_WRITE_SCULPT}) {
        EXPECT_THAT(OfWriting(format), ElementsAre(testing::StartsWith("Write DEM: Landscape is too large to save.")));
    }
}

TEST_F(Refusals, AQuietOneSaysWhereAndWhyInBuildsWithAssertions) {
    testing::internal::CaptureStderr();
    EXPECT_FALSE(Tsrn_Read(TSRN_READ_DIRECTX, WriteFile("a.x", "xof 0302bin 0064").c_str(), 1));
    const std::string told = testing::internal::GetCapturedStderr();
#ifdef NDEBUG
    EXPECT_EQ(told, "");
#else
    // The digits are left open, so that edits to the engine do not break the test.
    EXPECT_THAT(told, testing::ContainsRegex("directx_engine.cpp:[0-9]+: Not currently supported"));
#endif
}

}  // namespace
}  // namespace tsrn::test
