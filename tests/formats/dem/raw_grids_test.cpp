// Grids without a header: binary, text, GTOPO30 and SRTM.
#include <cmath>

#include "support/sample_landscape.h"
#include "support/terrain_file_test.h"

namespace tsrn::test {
namespace {

using RawGridsTest = TerrainFileTest;

TEST_F(RawGridsTest, AnSrtmTileStartsInTheNorthAndHasItsVoidsBridged) {
    std::string tile(2 * 1201 * 1201, '\0');
    tile.replace(0, 8, Big({10, -32768, -32768, 40}));
    ASSERT_TRUE(Load(TSRN_READ_SRTM, "N00E000.hgt", tile));
    const Heights heights = LoadedHeights();
    ASSERT_EQ(heights.size(), 1201u);
    EXPECT_THAT(std::vector(heights.back().begin(), heights.back().begin() + 5),
                testing::ElementsAre(10, 20, 30, 40, 0));
    EXPECT_EQ(Spacing(), std::pair(90.0, 90.0));
    EXPECT_TRUE(user.dialogCaptions.empty());

    ASSERT_TRUE(Load(TSRN_READ_SRTM, "small.hgt", Big({1, 2, -3, 258, 9})));
    EXPECT_EQ(LoadedHeights(), (Heights{{-3, 258}, {1, 2}}));
    EXPECT_EQ(Spacing(), std::pair(30.0, 30.0));
    EXPECT_FALSE(Load(TSRN_READ_SRTM, "byte.hgt", "x"));
}

TEST_F(RawGridsTest, Gtopo30ReadsItsClipWithTheOceanAtZero) {
    InNextDialog([](DialogDriver& dialog) {
        EXPECT_EQ(dialog.Text("TotalRows"), "3");
        dialog.Type("FromRow", "-4");
        dialog.Type("ToRow", "2");
        dialog.Type("FromColumn", "2");
        dialog.Click("Update");
        EXPECT_EQ(dialog.Text("FromRow"), "1");
        EXPECT_EQ(dialog.Text("Edges1"), "16");
        EXPECT_EQ(dialog.Text("Points2"), "4");
    });
    ASSERT_TRUE(Load(TSRN_READ_GTOPO30, "tile.dem", Big({1, 2, -9999, 4, -500, 6, 7, 8, 9})));
    EXPECT_EQ(LoadedHeights(), (Heights{{-500, 6}, {2, 0}}));
    EXPECT_EQ(Spacing(), std::pair(900.0, 900.0));
}

TEST_F(RawGridsTest, AGtopo30TileIsKnownByItsSizeAndCanBeCancelled) {
    std::filesystem::resize_file(WriteFile("tile.dem", ""), 57'600'000);
    for (const int format : {TSRN_READ_GTOPO30, TSRN_READ_USGS_DEM}) {
        InNextDialog([](DialogDriver& dialog) {
            EXPECT_EQ(dialog.caption(), "GTOPO30 / SRTM30 DEM");
            EXPECT_EQ(dialog.Text("TotalColumns"), "4,800");
            EXPECT_EQ(dialog.Text("Points1"), "28,800,000");
            dialog.Click("Cancel");
        });
        EXPECT_FALSE(Tsrn_Read(format, Path("tile.dem").c_str(), 1));
    }
}

TEST_F(RawGridsTest, OtherGridsMayHaveTheSizeOfAGtopo30Tile) {
    struct Case {
        std::string samples;  ///< Of the first row or two. The rest is sea.
        int selected;
        const char* dialog;  ///< None asks about a file that is refused.
    };
    const Case cases[] = {
        {Big({-9999, 10, 8752}), TSRN_READ_USGS_DEM, "GTOPO30 / SRTM30 DEM"},
        {Big({-9999, 10, 8752}), TSRN_READ_DEM_BINARY, "Binary File To DEM (Landscape \\ Terrain) - [grid.dem]"},
        {Little<float>({123.456, 8.625}), TSRN_READ_USGS_DEM, ""},
        {Big<float>({123.456, 8.625}), TSRN_READ_USGS_DEM, ""},
    };
    for (const auto& [samples, selected, dialog] : cases) {
        user.dialogCaptions = {""};
        user.dialogs = {[](DialogDriver asked) { asked.Click("Cancel"); }};
        std::filesystem::resize_file(WriteFile("grid.dem", Repeated(samples, 3600)), 51'840'000);
        EXPECT_FALSE(Tsrn_Read(selected, Path("grid.dem").c_str(), 1));
        EXPECT_EQ(user.dialogCaptions.back(), dialog) << selected;
    }
}

TEST_F(RawGridsTest, TheBinaryDialogProposesASquare) {
    InNextDialog([](DialogDriver& dialog) {
        EXPECT_EQ(dialog.caption(), "Binary File To DEM (Landscape \\ Terrain) - [a.bin]");
        EXPECT_EQ(dialog.Text("Columns") + "x" + dialog.Text("Rows"), "31x32");
        dialog.Click("Float (4 bytes)");
        EXPECT_EQ(dialog.Text("Columns") + "x" + dialog.Text("Rows"), "22x22");
        dialog.Type("Bytes To Skip", "-8");
        dialog.Type("XSpacing", "0");
        dialog.Type("YSpacing", "2.5");
    });
    ASSERT_TRUE(Load(TSRN_READ_DEM_BINARY, "a.bin", Little<float>({NAN, 1.5}) + std::string(1992, '\0')));
    EXPECT_EQ(LoadedHeights()[0][0], 0);
    EXPECT_EQ(LoadedHeights()[0][1], 1.5);
    EXPECT_EQ(Spacing(), std::pair(30.0, 2.5));
}

TEST_F(RawGridsTest, ReadsAClipOfColumnsFromTheNorthBehindAHeader) {
    InNextDialog([](DialogDriver& dialog) {
        for (const char* choice : {"Motorola", "NW Corner", "Column", "Read Clip", "Use NoData"}) dialog.Click(choice);
        dialog.Type("Bytes To Skip", "3");
        dialog.Type("Columns", "4");
        dialog.Click("Calculate Rows");
        EXPECT_EQ(dialog.Text("Points1"), "12");
        dialog.Click("Set Clip to Full Size");
        dialog.Type("FromRow", "2");
        dialog.Type("FromColumn", "2");
    });
    ASSERT_TRUE(Load(TSRN_READ_DEM_BINARY, "a.bin", "abc" + Big({1, 2, 3, 4, 5, 6, 7, 8, -32768, 10, 11, 12})));
    EXPECT_EQ(LoadedHeights(), (Heights{{6, 9, 12}, {5, 8, 11}}));
}

TEST_F(RawGridsTest, EveryBinaryLayoutIsReadBack) {
    const char* const choices[][2] = {
        {"Intel", "Motorola"}, {"Integer (2 bytes)", "Float (4 bytes)"}, {"SW Corner", "NW Corner"}, {"Row", "Column"}};
    BuildSlope();
    const Heights expected = LoadedHeights();
    for (int layout = 0; layout < 16; ++layout) {
        const auto choose = [&](DialogDriver& dialog) {
            for (int i = 0; i < 4; ++i) dialog.Click(choices[i][layout >> i & 1]);
        };
        InNextDialog(choose);
        InNextDialog([&](DialogDriver& dialog) {
            choose(dialog);
            dialog.Type("Columns", "4");
        });
        ASSERT_TRUE(Load(TSRN_READ_DEM_BINARY, "b.bin", Save(TSRN_WRITE_DEM_BINARY, "a.bin")));
        ASSERT_EQ(LoadedHeights(), expected) << layout;
    }
}

TEST_F(RawGridsTest, WrittenIntegersAreTruncatedAndClamped) {
    BuildLandscape(2, 2, [](int x, int y) { return std::array{40000.7, -40000.0, 12.9, -12.9}[2 * y + x]; });
    EXPECT_EQ(Save(TSRN_WRITE_DEM_BINARY, "a.bin"), Little({32767, -32768, 12, -12}));
    user.escapeAtCheck = 1;
    EXPECT_EQ(Save(TSRN_WRITE_DEM_BINARY, "aborted.bin"), "");
}

TEST_F(RawGridsTest, AnSrtmTileMayHaveHalfItsColumns) {
    ASSERT_TRUE(Load(TSRN_READ_SRTM, "a.hgt", Repeated(Big({7}) + std::string(2 * 1800, '\0'), 3601)));
    float height = 0;
    EXPECT_TRUE(Tsrn_GetDemHeight(0, 3599, &height));
    EXPECT_EQ(height, 7);
    EXPECT_EQ(Spacing(), std::pair(60.0, 30.0));
}

TEST_F(RawGridsTest, ATextIsSquareWhateverEndsItsLines) {
    for (const char* text :
         {"1 2 3\n4 5 6\n7 8 9", "1 2 3 \n4 5 6\n\n7 8 9\n", "1 2 3 4 5 6 7 8 9\n", "1\n2\n3\n4\n5\n6\n7\n8\n9\n"}) {
        ASSERT_TRUE(Load(TSRN_READ_DEM_ASCII, "a.txt", text));
        EXPECT_EQ(LoadedHeights(), (Heights{{1, 2, 3}, {4, 5, 6}, {7, 8, 9}})) << text;
    }
}

TEST_F(RawGridsTest, ATextTakesItsShapeFromItsLines) {
    const std::string text = "1 2\t3\r\n4 -5 +6.5";
    ASSERT_TRUE(Load(TSRN_READ_DEM_ASCII, "a.txt", text + "\r\n"));
    EXPECT_EQ(LoadedHeights(), (Heights{{1, 2, 3}, {4, -5, 6.5}}));
    InNextDialog([](DialogDriver& dialog) {
        dialog.Click("NW Corner");
        dialog.Click("Column");
        EXPECT_EQ(dialog.Text("Columns") + "x" + dialog.Text("Rows"), "2x3");
    });
    ASSERT_TRUE(Load(TSRN_READ_DEM_ASCII, "a.txt", text + "\n"));
    EXPECT_EQ(LoadedHeights(), (Heights{{3, 6.5}, {2, -5}, {1, 4}}));
    ASSERT_TRUE(Load(TSRN_READ_DEM_ASCII, "a.txt", "1 2 3 4"));
    EXPECT_EQ(LoadedHeights(), (Heights{{2, 4}, {1, 3}}));
    for (const char* other : {"1 2 3 1.5e3", "2021-034\n1 2\n3 4", "12.03.2021\n1 2\n3 4"})
        EXPECT_FALSE(Load(TSRN_READ_DEM_ASCII, "a.txt", other)) << other;
}

}  // namespace
}  // namespace tsrn::test
