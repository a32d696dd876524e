/*
 * Checks height grids from their creation to their output. The tests build a small landscape
 * through the library, which keeps it in a global model, and read it back through queries,
 * snapshots, a painted bitmap or a bitmap file in the test's folder. A new build takes the place
 * of the landscape before it, so one test can run several grids in turn. Where the library would
 * ask the user, a list of dialog scripts has to be set before the call that opens the dialog.
 * Color bands and void filling are also tested on their own, without the global model.
 */
#include "core/state.h"
#include "io/bytes.h"
#include "io/images/bmp_reader.h"
#include "support/library_test.h"
#include "support/model_snapshot.h"
#include "support/sample_landscape.h"
#include "support/scripted_user.h"
#include "terrain/void_filling.h"

namespace tsrn::test {
namespace {

using testing::ElementsAre;

class LandscapeTest : public LibraryTest {
protected:
    // Lays the heights along row 0 of two rows. Row 1 repeats the first height throughout, so it
    // adds no new minimum or maximum to the range from which color indices are derived.
    static void BuildRow(const std::vector<double>& heights) {
        BuildLandscape(static_cast<int>(heights.size()), 2,
                       [&](int column, int row) { return row ? heights[0] : heights[column]; });
    }

    TMy_Bitmap ReadMap() const { return ReadBmpRaster(AsBytes(ReadFile("map.bmp"))).value(); }

    /// The indices of the picture's bottom row.
    std::vector<int> SouthernIndices() const {
        const TMy_Bitmap map = ReadMap();
        const std::uint8_t* row = map.ScanLine(map.Height() - 1);
        // `row` points into `map`, so the indices are copied out before the bitmap is destroyed.
        // One byte is one pixel here, which holds for the 8-bit contour maps.
        return {row, row + map.Width()};
    }
};

TEST_F(LandscapeTest, AnswersQueriesAndShowsOnlyAnOutline) {
    int columns = 0, rows = 0;
    BuildCube();
    // A mesh alone is no landscape, so the query reports 0.
    EXPECT_EQ(Tsrn_GetDemSize(&columns, &rows), 0);

    BuildSlope();
    double dx = 0, dy = 0, low = 0, high = 0;
    float height = 0;
    ASSERT_TRUE(Tsrn_GetDemSize(&columns, &rows) && Tsrn_GetDemSpacing(&dx, &dy) && Tsrn_GetDemMinMax(&low, &high) &&
                Tsrn_GetDemHeight(3, 1, &height));
    EXPECT_THAT((std::array<double, 7>{1.0 * columns, 1.0 * rows, dx, dy, low, high, height}),
                ElementsAre(4, 3, 10, 20, 100, 113, 108));
    // Column 4 is one past the last of 0 to 3. Each call has to fail for the next one to be
    // evaluated, so a pass covers all three.
    EXPECT_FALSE(Tsrn_GetDemHeight(4, 0, &height) || Tsrn_GetDemHeight(0, -1, &height) ||
                 Tsrn_GetDemSize(&columns, nullptr));
    // Four vertices stand for twelve heights, yet the bounds span the whole grid: (4 - 1) * 10 =
    // 30 and (3 - 1) * 20 = 40.
    EXPECT_EQ(Snapshot().layer("Landscape").meshVertexCount, 4);
    EXPECT_TRUE(HasBounds(Snapshot(), {0, 0, 100}, {30, 40, 113}));

    Tsrn_Clear();
    EXPECT_EQ(Tsrn_GetDemHeight(0, 0, &height), 0);
}

TEST_F(LandscapeTest, RefusesGeometryThatNoFileWouldGet) {
    BuildSlope();
    // Creating a layer beside the landscape still works; it is the allocation of vertices in it
    // that is refused.
    ASSERT_NE(Tsrn_CreateLayer("New"), 0);
    const double point[3] = {};
    const int corners[3] = {};
    const float values[12] = {};
    for (const auto allocate : {Tsrn_AllocVertexs, Tsrn_2DAllocVertexs, Tsrn_CloudAllocVertexs}) {
        EXPECT_EQ(allocate("New", 3), 0);
    }
    EXPECT_EQ(Tsrn_SetVertex(0, "Landscape", point), 0);
    EXPECT_EQ(Tsrn_AllocFaces("Landscape", 1), 0);
    EXPECT_EQ(Tsrn_SetFace(0, "Landscape", corners), 0);
    EXPECT_EQ(Tsrn_SetUV_Face(0, "Landscape", values), 0);
    EXPECT_EQ(Tsrn_SetVertColor_Face(0, "Landscape", values), 0);
    // The refused calls must leave the outline with its four vertices.
    EXPECT_EQ(Tsrn_VertexCount("Landscape"), 4);
}

TEST_F(LandscapeTest, ASingleRowOrPointIsALandscapeToo) {
    for (const auto& [columns, rows] : {std::pair{5, 1}, {1, 5}, {1, 1}}) {
        // A grid of 1 by 1 has no cells at all, but its one height must still be found at (0, 0).
        BuildLandscape(columns, rows, [](int, int) { return 7; });
        float height = 0;
        EXPECT_EQ(Tsrn_GetDemHeight(columns - 1, rows - 1, &height), 1) << columns << " x " << rows;
    }
}

TEST_F(LandscapeTest, RefusesEmptyAndEnormousGrids) {
    const ScriptedUser user;
    // Checking the product alone would not do: -2 * -2 is a positive 4, and INT64_MAX * 2
    // overflows. 65536 * 65536 asks for 2^32 points.
    for (const auto& [columns, rows] :
         {std::pair<std::int64_t, std::int64_t>{0, 5}, {-2, -2}, {1 << 16, 1 << 16}, {INT64_MAX, 2}}) {
        // Without the reset, a failure left by the previous grid could satisfy the check of
        // Failed() below.
        g_TsrnBase->ResetErrors();
        EXPECT_EQ(g_TsrnBase->BeginLandscape(columns, rows, 1, 1), nullptr);
        EXPECT_TRUE(g_TsrnBase->Failed());
    }
}

TEST(DemColorScaleTest, SortsHeightsIntoBands) {
    const DemColorScale coast({-100, 238}, true);
    const DemColorScale plateau({1000, 1000}, true);
    const DemColorScale world({-100, 238}, false);
    // On this scale the sea takes 0 to 4 and land starts at 5: -25 is three quarters of the way up
    // from -100 and falls into band 3 of five. 0.0005 still counts as sea. -32767 is not clamped
    // to 0 but gets 244, one above the index that 1e30 gets below.
    EXPECT_THAT((std::array{coast.HeightToIndex(-100), coast.HeightToIndex(-25), coast.HeightToIndex(-1),
                            coast.HeightToIndex(0.0005), coast.HeightToIndex(10), coast.HeightToIndex(-32767)}),
                ElementsAre(0, 3, 4, 4, 15, 244));
    // The plateau's range is empty, which must not end in a division by zero; its height gets the
    // first land index. With `false`, 238 is no longer near the top of the scale although the
    // range is the coast's.
    EXPECT_THAT((std::array{plateau.HeightToIndex(1000), world.HeightToIndex(238), world.HeightToIndex(1e30)}),
                ElementsAre(5, 11, 243));
}

TEST(VoidFillingTest, BridgesShortGapsAndFloodsTheRest) {
    constexpr float V = -32768;
    // Rows follow from the count of heights, which therefore has to be a multiple of `columns`.
    const auto filled = [](int columns, std::vector<float> heights) {
        tag_LANDSCAPE landscape{.columns = columns,
                                .rows = static_cast<int>(heights.size()) / columns,
                                .heights = {heights.begin(), heights.end()}};
        FillVoids(landscape, V);
        return std::vector(landscape.heights.begin(), landscape.heights.end());
    };
    // A gap between two heights gets the value halfway, 12 between 10 and 14, and a void at either
    // end repeats its neighbour.
    EXPECT_THAT(filled(7, {V, 10, V, 14, V, 20, V}), ElementsAre(10, 10, 12, 14, 17, 20, 20));
    // With no height to start from, the result is 0.
    EXPECT_THAT(filled(2, {V, V, V, V}), ElementsAre(0, 0, 0, 0));
    // This void is flooded with 3, the lowest height of the grid, although it lies between two
    // nines.
    EXPECT_THAT(filled(5, {3, 4, 5, 6, 7, 9, V, 9, 9, 9}), ElementsAre(3, 4, 5, 6, 7, 9, 3, 9, 9, 9));
    // In a single column the gap is bridged from above and below: (4 + 8) / 2 = 6.
    EXPECT_THAT(filled(1, {1, 2, 3, 4, V, 8, 9, 9, 9, 9}), ElementsAre(1, 2, 3, 4, 6, 8, 9, 9, 9, 9));
}

TEST_F(LandscapeTest, WritesContourMapsWithTheFirstRowAtTheBottom) {
    const std::string path = Path("map.bmp");
    BuildRow({-25, -5, 0, 7, 2600, -32767});
    Tsrn_WriteDemContourMap(path.c_str(), TSRN_CONTOUR_SEA_AT_COLOR_4, -10, 10);
    // Sea counts down from 4 and land up from 5, in whole steps: -25 is two steps of 10 below, 4 -
    // 2 = 2, and 7 gives 5 + 0. 2600 would give 265 and stops at 255. -32767 gets the color of sea
    // level instead of 0. The sign of the factor -10 makes no difference.
    EXPECT_THAT(SouthernIndices(), ElementsAre(2, 4, 4, 5, 255, 4));
    // Headers of 14 and 40 bytes and 256 palette entries of 4 make 1078; each row of 6 pixels is
    // padded to 8.
    EXPECT_EQ(ReadFile(path).size(), 1078u + 2 * 8);
    EXPECT_EQ(ReadMap().colorTable()[0], (PixelColor{0, 0, 248}));
    EXPECT_EQ(ReadMap().colorTable()[255], (PixelColor{208, 100, 52}));

    BuildRow({200, 202, 710});
    Tsrn_WriteDemContourMap(path.c_str(), TSRN_CONTOUR_MINIMUM_AT_COLOR_0, 1, 2);
    EXPECT_THAT(SouthernIndices(), ElementsAre(0, 2, 255));
    EXPECT_EQ(ReadMap().colorTable()[0], (PixelColor{60, 168, 248}));
    EXPECT_EQ(ReadMap().colorTable()[255], (PixelColor{224, 116, 60}));
    Tsrn_WriteDemContourMap(path.c_str(), TSRN_CONTOUR_SEA_AT_COLOR_0, 1, 0);
    // Counted from sea level and not from the minimum, 200 moves from index 0 to 201. The factor 0
    // is accepted, and the steps are 1 high: 202 lies two indices above 200.
    EXPECT_THAT(SouthernIndices(), ElementsAre(201, 203, 255));
}

TEST_F(LandscapeTest, TheContourMapDialogProposesFactorsForEachMode) {
    BuildRow({-100, -60, 0, 900});
    ScriptedUser user;
    // One script for each Tsrn_Write below, in that order.
    user.dialogs = {[](DialogDriver dialog) {
                        dialog.Click("Place Sea Level at Color 4");
                        // The proposals use up the palette: 100 / 25 = 4 steps from color 4 down
                        // to 0, and 900 / 3.6 = 250 steps from 5 up to 255.
                        EXPECT_EQ(dialog.Text("Factor 1 (Below Sea Level)"), "25.0");
                        EXPECT_EQ(dialog.Text("Factor 2 (Above Sea Level)"), "3.6");
                        dialog.Type("Factor 2 (Above Sea Level)", "100");
                        dialog.Click("Use Grey Scale Palette");
                        dialog.Click("OK");
                    },
                    [](DialogDriver dialog) {
                        // The second landscape has nothing below sea level, so the mode that
                        // reserves colors for depths is not offered.
                        EXPECT_FALSE(dialog.IsEnabled("Place Sea Level at Color 4"));
                        EXPECT_TRUE(dialog.IsChecked("Place Sea Level at Color 0"));
                        dialog.Click("OK");
                    }};
    Tsrn_Write(TSRN_WRITE_CONTOUR_MAP, Path("map.bmp").c_str(), 1);
    // -60 is two whole steps of 25 below color 4. With the typed factor of 100, 900 gives 5 + 9 =
    // 14.
    EXPECT_THAT(SouthernIndices(), ElementsAre(0, 2, 4, 14));
    EXPECT_EQ(ReadMap().colorTable()[14], (PixelColor{14, 14, 14}));

    BuildRow({0, 0.0501, 0.1});
    Tsrn_Write(TSRN_WRITE_CONTOUR_MAP, Path("map.bmp").c_str(), 1);
    // A range of 0.1 needs a factor near 0.0004, far finer than the one decimal shown above, and
    // must still reach from 0 to 255.
    EXPECT_THAT(SouthernIndices(), ElementsAre(0, 128, 255));
}

TEST_F(LandscapeTest, TheIntervalDialogReadsWhatItShows) {
    BuildSlope();
    ScriptedUser user;
    // Text that is refused sets the interval to 1 and does not keep the 2.5 of the round before. A
    // comma is accepted as a separator of thousands, not as a decimal point.
    for (const auto& [text, interval] :
         {std::pair{"2.5", 2.5}, {"-5", 1}, {"12abc", 1}, {"2,5", 1}, {"1,250.5", 1250.5}}) {
        user.dialogs = {[typed = text](DialogDriver dialog) {
            dialog.Type("ContourInterval", typed);
            dialog.Click("OK");
        }};
        g_TsrnBase->RunDemIntervalDialog();
        EXPECT_EQ(g_TsrnBase->contourInterval, interval) << text;
    }
    // No new script is set for this run, and the last interval has to survive it.
    g_TsrnBase->RunDemIntervalDialog();
    EXPECT_EQ(g_TsrnBase->contourInterval, 1250.5);
}

TEST_F(LandscapeTest, PaintsAClipNorthUpInTheHostsColors) {
    constexpr uintptr_t kUnknownWindow = 1;
    BuildSlope();
    const float magenta[] = {1, 0, 1};
    ASSERT_EQ(Tsrn_SetDemColorMap(TSRN_DEM_COLOR_LAST_LAND, magenta), 1);
    // The count is one past the last color and must be refused.
    EXPECT_EQ(Tsrn_SetDemColorMap(TSRN_DEM_COLOR_COUNT, magenta), 0);
    EXPECT_EQ(Tsrn_GetDemClip(kUnknownWindow, 0, 0), 0);

    for (const int bits : {8, 24, 16}) {
        ASSERT_EQ(Tsrn_CreateDemBitmap(bits, 2, 4), 1);
        // The clip starts at the last of four columns and is 2 by 4 pixels, so its second column
        // and its fourth row lie outside the landscape and show the background.
        ASSERT_EQ(Tsrn_GetDemClip(kUnknownWindow, 3, 0), 1);
        const TMy_Bitmap& bitmap = g_TsrnBase->model().demBitmap;
        EXPECT_EQ(bitmap.GetPixel(0, 0), (PixelColor{255, 0, 255}));
        EXPECT_EQ(bitmap.GetPixel(1, 0), (PixelColor{147, 175, 218}));
        EXPECT_EQ(bitmap.GetPixel(0, 3), bitmap.GetPixel(1, 0));
    }
    // Adding a pixel's offset to such a start would overflow an int; the call has to succeed all
    // the same.
    EXPECT_EQ(Tsrn_GetDemClip(kUnknownWindow, INT32_MAX, INT32_MAX), 1);
    Tsrn_DeleteDemBitmap();
    EXPECT_EQ(Tsrn_GetDemClip(kUnknownWindow, 0, 0), 0);
}

}  // namespace
}  // namespace tsrn::test
