// Grids that state their own size and units: ArcInfo, USGS DEM and MicroDEM.
#include "core/state.h"
#include "support/sample_landscape.h"
#include "support/terrain_file_test.h"

namespace tsrn::test {
namespace {

using SurveyGridsTest = TerrainFileTest;

// The header mixes letter case, tabs and a blank line, and five numbers follow for 2 × 2 cells;
// the fifth, 7, is not used. The -1 is a void and takes no part in the lowest height, which is 100
// feet.
TEST_F(SurveyGridsTest, AnArcInfoGridIsBroughtToMetres) {
    InNextDialog([](DialogDriver& dialog) {
        dialog.Choose("CellSizeUnits", "Arc Seconds");
        dialog.Choose("HeightUnits", "Feet");
        // An arc second counts as 30 metres, so the cell size of 3 becomes 90.
        EXPECT_EQ(dialog.Text("CellSize2"), "90.0");
        EXPECT_EQ(dialog.Text("MinHeight2"), "30.48000038");
    });
    ASSERT_TRUE(Load(TSRN_READ_ARCINFO_GRID, "a.asc",
                     "NCOLS 2\nnrows\t2\nxllcorner 5\n\nyllcorner 6\ncellsize 3\nNODATA_value -1\n200\t-1 100\n1e3 7"));
    // The first row of the result is the southern one, the last in the file.
    EXPECT_EQ(LoadedHeights(), (Heights{{100 * 0.3048f, 1000 * 0.3048f}, {200 * 0.3048f, 100 * 0.3048f}}));
    EXPECT_EQ(Spacing(), std::pair(90.0, 90.0));
}

// The heights are the same in each case, so the corner and the cell size decide. At -117, 33 a
// cell of 0.001 degrees is 3.6 arc seconds, or 108 metres. A cell of 25 is kept as it is, and so
// is 0.001 at 0, 0 or at a corner that no longitude and latitude could have.
TEST_F(SurveyGridsTest, AnArcInfoGridOnTheGlobeOfTinyCellsAndHighHillsIsInDegrees) {
    for (const auto& [place, spacing] : {std::pair{"xllcorner -117\nyllcorner 33\ncellsize 0.001\n", 108.0},
                                         {"xllcorner -117\nyllcorner 33\ncellsize 25\n", 25.0},
                                         {"xllcorner 0\nyllcorner 0\ncellsize 0.001\n", 0.001},
                                         {"xllcorner 424490\nyllcorner 4289050\ncellsize 0.001\n", 0.001}}) {
        const std::string header = std::string("ncols 2\nnrows 2\n") + place;
        ASSERT_TRUE(Load(TSRN_READ_ARCINFO_GRID, "a.asc", header + "1200 900 700 650"));
        EXPECT_DOUBLE_EQ(Spacing().first, spacing);
    }
}

// A NaN is not equal to itself, so a plain comparison with the NODATA value would not find this
// void.
TEST_F(SurveyGridsTest, ArcInfoVoidsMayBeSpeltNan) {
    ASSERT_TRUE(Load(TSRN_READ_ARCINFO_GRID, "a.asc",
                     "ncols 2\nnrows 2\nxllcorner 0\nyllcorner 0\ncellsize 1\nNODATA_value nan\n0 5\n-nan 7"));
    EXPECT_EQ(LoadedHeights(), (Heights{{7, 7}, {0, 5}}));
}

TEST_F(SurveyGridsTest, ArcInfoNumbersMayHaveDecimalCommas) {
    ASSERT_TRUE(Load(TSRN_READ_ARCINFO_GRID, "a.asc", ReadFile(SourcePath("fuzz/corpus/arcinfo/decimal_commas.asc"))));
    EXPECT_EQ(LoadedHeights(), (Heights{{3, 4.25}, {1.5, 2}}));
    EXPECT_EQ(Spacing(), std::pair(2.5, 2.5));
}

// Load reads as a host does and gets false without a message, while ReadFile tells the user.
// ElementsAre allows just the two messages of the two ReadFile calls.
TEST_F(SurveyGridsTest, WhatCannotBeReadIsExplainedUnlessTheHostAsked) {
    for (const auto& [format, name] : {std::pair{TSRN_READ_MICRODEM, "a.dem"}, {TSRN_READ_ORDNANCE_SURVEY, "a.ntf"}}) {
        EXPECT_FALSE(Load(format, name, "*MICRODEM packed\n"));
        g_TsrnBase->ReadFile(Path(name));
    }
    EXPECT_THAT(user.messages, testing::ElementsAre(testing::HasSubstr("a.dem\nis an unsupported MicroDem version."),
                                                    "Read Ordnace Survey DTM File: Not currently supported."));
}

TEST_F(SurveyGridsTest, AnArcInfoHeaderMustBeWholeAndCredible) {
    ASSERT_TRUE(Load(TSRN_READ_ARCINFO_GRID, "a.asc", "ncols 2\nnrows 2\nxllcenter 0\nyllcenter 0\ncellsize 1\n1 2 3"));
    // In order: no ncols, no cellsize, a corner in x with a centre in y, no heights, and 400
    // million cells of which one is given.
    for (const char* text : {"nrows 2\nxllcenter 0\nyllcenter 0\ncellsize 1\n1 2 3 4",
                             "ncols 2\nnrows 2\nxllcenter 0\nyllcenter 0\n1 2 3 4",
                             "ncols 2\nnrows 2\nxllcorner 0\nyllcenter 0\ncellsize 1\n1 2 3 4",
                             "ncols 2\nnrows 2\nxllcenter 0\nyllcenter 0\ncellsize 1\n",
                             "ncols 20000\nnrows 20000\nxllcenter 0\nyllcenter 0\ncellsize 1\n1"}) {
        EXPECT_FALSE(Load(TSRN_READ_ARCINFO_GRID, "a.asc", text)) << text;
    }
}

TEST_F(SurveyGridsTest, AnArcInfoGridIsWrittenAsOneLineAndReadBack) {
    BuildLandscape(4, 2, [](int x, int y) { return y * 40000.7 - x; });
    // The rows written hold x = 0, 2 and 3, so this click leaves out the second of four columns.
    // 40000.7 is written as 40000: the fraction is cut off, not rounded.
    InNextDialog([](DialogDriver& dialog) { dialog.Click("2"); });
    EXPECT_EQ(Save(TSRN_WRITE_ARCINFO_GRID, "a.asc"),
              "ncols 3\r\nnrows 2\r\nxllcenter 424490\r\nyllcenter 4289050\r\ncellsize 20.0\r\nNODATA_value -9999\r\n"
              "40000 39998 39997 0 -2 -3");

    BuildLandscape(300, 300, [](int x, int y) { return 3 * x - 7 * y; });
    const Heights expected = LoadedHeights();
    ASSERT_TRUE(Load(TSRN_READ_ARCINFO_GRID, "b.asc", Save(TSRN_WRITE_ARCINFO_GRID, "a.asc")));
    EXPECT_EQ(LoadedHeights(), expected);

    // Taken for degrees, this cell size would come back as 0.000833 × 3600 × 30 = 89.964 metres;
    // it has to stay as written.
    BuildLandscape(2, 2, [](int x, int) { return x; }, 0.000833, 0.000833);
    ASSERT_TRUE(Load(TSRN_READ_ARCINFO_GRID, "b.asc", Save(TSRN_WRITE_ARCINFO_GRID, "a.asc")));
    EXPECT_EQ(Spacing().first, 0.000833);
}

/// Two profiles of 317 heights, which take three blocks each: 0, 1, 2, ... and 1000, 1001, ... with `sixth` in both.
std::string UsgsFile(std::string_view title, int sixth) {
    // Fields are found by their position, and the widths add up to one block of 1024 bytes. The
    // numbers with a D exponent give 30 between columns, 10 between rows and a height unit of 0.5.
    std::string file = fmt::format("{:528}{:6}{:276}{:6}{:>12}{:>12}{:>12}{:6}{:6}{:160}", title, 2, "", 1,
                                   "3.000000D+01", "0.100000E+02", "5.000000D-01", 1, 2, "");
    for (int column = 0; column < 2; ++column) {
        // The first number in D notation is the datum, 100. A height is the datum plus half the
        // stored number, such as 100 + 1000 / 2 = 600 at the start of the second profile.
        file +=
            fmt::format("{:6}{:6}{:6}{:6}{:48}{:>24}{:24}{:>24}", 1, column + 1, 317, 1, "", "0.1d+03", "", "0.9D+03");
        // Numbers do not cross the end of a block: 144 + 146 × 6 = 1020 and 170 × 6 = 1020, so
        // four blanks follow numbers 145 and 315. The last number stands alone in the third block.
        for (int i = 0; i < 317; ++i) {
            file += fmt::format("{:6}{}", i == 5 ? sixth : 1000 * column + i, i == 145 || i == 315 ? "    " : "");
        }
        file.resize((4 + 3 * column) * 1024, ' ');
    }
    return file + fmt::format("{:6}{:6}{:1012}", 1, 9, "");
}

TEST_F(SurveyGridsTest, UsgsProfilesRunOverBlocksWithDatumAndScale) {
    // In the first case -32767 is a void and is filled from its neighbours: (102 + 103) / 2 =
    // 102.5. In CDED 32767 is a height, 100 + 32767 / 2, but under a title that names MicroDEM it
    // is a void.
    const std::tuple<int, const char*, int, float> cases[] = {
        {TSRN_READ_USGS_DEM, "", -32767, 102.5},
        {TSRN_READ_CDED, "", 32767, 16483.5},
        {TSRN_READ_USGS_DEM, "by petmar trilobites microdem", 32767, 102.5}};
    for (const auto& [format, title, sixth, expected] : cases) {
        ASSERT_TRUE(Load(format, "a.dem", UsgsFile(title, sixth)));
        const Heights heights = LoadedHeights();
        ASSERT_EQ(heights.size(), 317u);
        EXPECT_EQ(heights[5][0], expected);
        for (const int row : {0, 145, 146, 315, 316}) {
            EXPECT_THAT(heights[row], testing::ElementsAre(100 + row / 2.0, 600 + row / 2.0));
        }
        EXPECT_EQ(Spacing(), std::pair(30.0, 10.0));
    }
    EXPECT_FALSE(Load(TSRN_READ_USGS_DEM, "a.dem", UsgsFile("", 0).substr(0, 1500)));
    // GTOPO30 tiles have the same extension, and heights of 1500 metres for a header.
    EXPECT_FALSE(Load(TSRN_READ_USGS_DEM, "a.dem", UsgsFile("", 0).replace(600, 2, "\x05\xDC")));
}

// The places are those that GDAL gives.
TEST_F(SurveyGridsTest, UsgsProfilesBeginAtTheirNorthings) {
    const std::string blocks = ReadFile(SourcePath("fuzz/corpus/usgs_dem/staggered.dem"));
    const std::string lines = ReadFile(SourcePath("fuzz/corpus/usgs_dem/staggered_lines.dem"));
    for (const std::string& file : {blocks, lines, blocks.substr(0, blocks.find_last_not_of(' ') + 1)}) {
        ASSERT_TRUE(Load(TSRN_READ_USGS_DEM, "a.dem", file));
        const Heights heights = LoadedHeights();
        ASSERT_EQ(heights.size(), 5u);
        EXPECT_THAT(heights[1], testing::ElementsAre(testing::_, 22, 32));
        EXPECT_THAT(heights[2], testing::ElementsAre(13, 23, 33));
        EXPECT_THAT(heights[3], testing::ElementsAre(14, 24, 34));
    }
    // This blanks the northing of the first profile. Its height 13, which stood in row 2, then
    // starts in the lowest row.
    ASSERT_TRUE(Load(TSRN_READ_USGS_DEM, "a.dem", std::string(blocks).replace(1024 + 48, 24, 24, ' ')));
    EXPECT_THAT(LoadedHeights().at(0), testing::ElementsAre(13, 21, 32));
}

/// Heights in feet; 2 and 3 arc seconds between the rows and the columns.
std::string MicroDemFile(int columns, int rows, const std::string& heights) {
    std::string file =
        fmt::format("{:100}", "\r\n*MicroDEM DEM\r\n100 Offset to Header\r\n200 offset to dem\r\n*END\r\n");
    file += Little({1.0 * columns, 1.0 * rows}) + "\2ab....\2\3";
    file.resize(200);
    // These two bytes lie beyond the 113 filled so far, so the resize, which adds zeros, has to
    // come first.
    file[100 + 2 + 39] = file[100 + 2 + 50] = 1;
    return file + heights;
}

TEST_F(SurveyGridsTest, TheUsgsGroundUnitGivesTheSpacing) {
    constexpr std::size_t kUnitDigit = 533;
    // The stored spacing is 30. With 1 it is in feet, 30 × 0.3048 = 9.144 metres; with 3 it is in
    // arc seconds of 30 metres, which gives 900.
    for (const auto& [unit, spacing] : {std::pair{'0', 30.0}, {'1', 9.144}, {'3', 900.0}}) {
        std::string file = UsgsFile("", 0);
        file[kUnitDigit] = unit;
        ASSERT_TRUE(Load(TSRN_READ_USGS_DEM, "a.dem", file));
        EXPECT_DOUBLE_EQ(Spacing().first, spacing);
    }
}

TEST_F(SurveyGridsTest, MicroDemAppliesItsUnitsAndAsksOnlyAboutLargeGrids) {
    // The heights run column by column from the south: 0 and 1, a void and 3, 1000 and 5. The void
    // lies between 0 and 1000 in its row and becomes 500.
    ASSERT_TRUE(Load(TSRN_READ_MICRODEM, "a.dem", MicroDemFile(3, 2, Little({0, 1, 32767, 3, 1000, 5}))));
    EXPECT_EQ(LoadedHeights(), (Heights{{0, 500 * 0.3048f, 1000 * 0.3048f}, {0.3048f, 3 * 0.3048f, 5 * 0.3048f}}));
    EXPECT_EQ(Spacing(), std::pair(90.0, 60.0));
    EXPECT_TRUE(user.dialogCaptions.empty());

    InNextDialog([](DialogDriver& dialog) { dialog.Type("FromColumn", "3601"); });
    // 3600 columns of two 2-byte zeros come before the two columns that the dialog keeps.
    const std::string wide = std::string(2 * 2 * 3600, '\0') + Little({1, 0, 0, 1});
    ASSERT_TRUE(Load(TSRN_READ_MICRODEM, "a.dem", MicroDemFile(3602, 2, wide)));
    EXPECT_EQ(LoadedHeights(), (Heights{{0.3048f, 0}, {0, 0.3048f}}));
    EXPECT_FALSE(Load(TSRN_READ_MICRODEM, "a.dem", "*MICRODEM v2\r\n"));
}

}  // namespace
}  // namespace tsrn::test
