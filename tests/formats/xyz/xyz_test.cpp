// XYZ grids and clouds, and their dialog.
#include "core/state.h"
#include "support/model_snapshot.h"
#include "support/terrain_file_test.h"

namespace tsrn::test {
namespace {

// Loads XYZ content that is put together in memory, under the name a.xyz. The grids share the
// slope z = x + 5y over a plan area of 3 by 2, so the sum of area times normal is 6 times -1,-5,1,
// or -6,-30,6, whatever way the points are listed.
class XyzTest : public TerrainFileTest {
protected:
    // The live options, so a test can see what the dialog left in them.
    static XyzImportOptions& xyz() { return g_TsrnBase->options.xyzImport; }

    /// A slope of 3 rows and 4 columns.
    static std::string Grid(bool byColumn, const std::function<std::string(double, double, double)>& point) {
        std::string data;
        for (int i = 0; i < 12; ++i) {
            // By column y runs fastest, otherwise x does. For i = 5 that gives x = 1, y = 2, z =
            // 11 against x = 1, y = 1, z = 6.
            const int x = byColumn ? i / 3 : i % 4, y = byColumn ? i % 3 : i / 4;
            data += point(x, y, x + 5 * y);
        }
        return data;
    }

    // Letters of either case and three separators, so a reader has to pass over all of them to
    // find the numbers.
    static std::string TextPoint(double x, double y, double z) { return fmt::format("X{},y{};\t{}\n", x, y, z); }

    template <class T>
    static std::string BinaryFile(std::string encoding, ByteOrder order) {
        // A double holds any 32-bit word exactly, so codes and numbers can share one list.
        const auto words = [&](std::initializer_list<double> values) { return Packed<std::uint32_t>(order, values); };
        // Blocks of a code, a length and the content follow the zero byte. The text counts 5 bytes
        // but fills 6, which puts the next block at an even offset. DATA has a length of 0 and the
        // points run to the end of the file. BCOL goes with the column order asked of Grid.
        return "TSRN_XYZ V01.00 Mesh " + encoding + '\0' + words({FourCc("TEXT"), 5}) + "hello " +
               words(
                   {FourCc("ROWS"), 4, 3, FourCc("COLS"), 4, 4, FourCc("ORDR"), 4, FourCc("BCOL"), FourCc("DATA"), 0}) +
               Grid(true, [&](double x, double y, double z) { return Packed<T>(order, {x, y, z}); });
    }
};

TEST_F(XyzTest, AllFiveEncodingsOfTheOwnHeaderGiveOneGrid) {
    for (const std::string& file :
         {"tsrn_xyz v01.00 mesh a\r\nTitle Data\n\nrows 3\nColumns 4\nData\n" + Grid(false, TextPoint),
          BinaryFile<float>("I4", ByteOrder::little), BinaryFile<double>("I8", ByteOrder::little),
          BinaryFile<float>("M4", ByteOrder::big), BinaryFile<double>("M8", ByteOrder::big)}) {
        ASSERT_TRUE(Load(TSRN_READ_XYZ, "a.xyz", file)) << file;
        const ModelSnapshot model = Snapshot();
        EXPECT_EQ(model.layer("Object").meshVertexCount, 12);
        EXPECT_EQ(model.triangles.size(), 12u);
        EXPECT_TRUE(Near(model.facing(), {-6, -30, 6}));
    }
    // With such a header there is nothing left to ask the user.
    EXPECT_TRUE(user.dialogCaptions.empty());
}

TEST_F(XyzTest, AGridLooksUpInWhicheverOrderItIsListed) {
    for (const int option : {204, 209}) Tsrn_WriteFlag(option, 1);
    for (int order = 0; order < 8; ++order) {
        std::string file = "X Y Z ScanAngle\n";
        for (int i = 0; i < 12; ++i) {
            // The three bits reverse x, reverse y and swap the two axes. The mesh has to face up
            // in all eight cases. Swapping makes the slope z = 5x + y, hence -30,-6,6.
            const int x = order & 1 ? 3 - i / 3 : i / 3, y = order & 2 ? 2 - i % 3 : i % 3;
            file += order & 4 ? TextPoint(y, x, x + 5 * y) : TextPoint(x, y, x + 5 * y);
        }
        Tsrn_XYZ_SetRowsColumns(3, 4);
        ASSERT_TRUE(Load(TSRN_READ_XYZ, "a.xyz", file));
        EXPECT_TRUE(Near(Snapshot().facing(), order & 4 ? Point{-30, -6, 6} : Point{-6, -30, 6})) << order;
    }
}

TEST_F(XyzTest, TheHeaderGivesAxesAndDelimitersAndMustBeCredible) {
    const std::string start = "TSRN_XYZ V01.00 Mesh A\r\n";
    ASSERT_TRUE(Load(TSRN_READ_XYZ, "a.xyz",
                     start + "Rows 2\nColumns 2\nAxisSystem RHS\nDelimiters \"|\"\nData\n0|0|1 1|0|1 0|2|3 1|2|3"));
    EXPECT_TRUE(HasBounds(Snapshot(), {0, -3, 0}, {1, -1, 2}));
    // No Data line, no column count, and a claim of nearly 100 million points backed by a single
    // one.
    for (const char* rest : {"Rows 2\nColumns 2\n", "Rows 2\nData\n1 2 3", "Rows 9999\nColumns 9999\nData\n1 2 3"}) {
        EXPECT_FALSE(Load(TSRN_READ_XYZ, "a.xyz", start + rest)) << rest;
    }
}

TEST_F(XyzTest, TheDialogDescribesAndClipsAPlainGrid) {
    // The script has to be in place before Load, which opens the dialog and runs it.
    InNextDialog([](DialogDriver& dialog) {
        EXPECT_EQ(dialog.caption(), "Open XYZ File - [a.xyz]");
        dialog.Click("Double Z Scan");
        EXPECT_FALSE(dialog.IsEnabled("Use NoData") || dialog.IsEnabled("Left Hand Axis System"));
        dialog.Click("Probe Scan");
        EXPECT_TRUE(dialog.IsVisible("Skip"));
        dialog.Type("Scale Factor", "1e-15");
        dialog.Click("Mesh");
        dialog.Type("Rows", "3");
        dialog.Type("Columns", "4");
        for (const char* control : {"Column", "Read Clip", "Set Clip to Full Size"}) dialog.Click(control);
        // Three rows of four points have 9 edges along the rows, 8 along the columns and 6
        // diagonals.
        EXPECT_EQ(dialog.Text("Edges1"), "23");
        dialog.Type("FromRow", "2");
        // A column before the first counts as the first. Rows 2 to 3 and columns 1 to 2 leave four
        // points, from 0,1,5 to 1,2,11.
        dialog.Type("FromColumn", "-1");
        dialog.Type("ToColumn", "2");
        dialog.Click("Update");
        EXPECT_EQ(dialog.Text("Points2"), "4");
    });
    ASSERT_TRUE(Load(TSRN_READ_XYZ, "a.xyz", "X,Y,Z\n" + Grid(true, TextPoint)));
    EXPECT_TRUE(HasBounds(Snapshot(), {0, 1, 5}, {1, 2, 11}));
    // The factor of 1e-15 typed above is not kept, since it would flatten the mesh.
    EXPECT_EQ(xyz().scaleFactorZ, 1);
}

TEST_F(XyzTest, AGridIsSavedAsDxfOnTheWay) {
    for (const int option : {204, 212}) Tsrn_WriteFlag(option, 1);
    Tsrn_XYZ_SetRowsColumns(3, 4);
    ASSERT_TRUE(Load(TSRN_READ_XYZ, "a.xyz", Grid(false, TextPoint))) << "without a file to save to";
    Tsrn_XYZ_SetDxfOutFile(Path("grid.dxf").c_str(), 1);
    ASSERT_TRUE(Load(TSRN_READ_XYZ, "a.xyz", Grid(false, TextPoint)));
    // Has to be taken before the DXF file is read, as that replaces the model.
    const ModelSnapshot grid = Snapshot();
    ASSERT_TRUE(Tsrn_Read(TSRN_READ_DXF, Path("grid.dxf").c_str(), 1));
    EXPECT_TRUE(SameGeometry(Snapshot().layer("XYZ"), grid));
}

TEST_F(XyzTest, PointsGoToALayerForEachIdWhateverItsCase) {
    for (const int option : {204, 217, 218}) Tsrn_WriteFlag(option, 1);
    // The comment and the lone star give no point, and TREE joins the layer that Tree began, which
    // keeps its first spelling.
    ASSERT_TRUE(Load(TSRN_READ_XYZ_NO_MESH, "a.xyz", "x,y,z\n1 2 3 Tree\n # 9 9 9 no\n4 5 6 Bush\n*\n7,8,9,TREE"));
    const ModelSnapshot model = Snapshot();
    EXPECT_THAT(model.names(), testing::ElementsAre("Bush", "Tree"));
    EXPECT_THAT(model.layer("Tree").points, testing::ElementsAre(Point{1, 2, 3}, Point{7, 8, 9}));
}

TEST_F(XyzTest, ALineForEachPointShowsWhatFollowsItsCoordinates) {
    using testing::ElementsAre;
    const auto points = [&](const std::string& text) {
        EXPECT_TRUE(Load(TSRN_READ_XYZ_NO_MESH, "a.xyz", text));
        return Snapshot().points;
    };
    const auto both = ElementsAre(Point{1, 2, 3.5}, Point{4, 5, 6});
    EXPECT_THAT(points("//X Y Z R G B\n1.0 2.0 3.5 255 0 0\n4.0 5.0 6.0 0 255 0\n"), both);
    // A colour of 0 255 0 is stored in fractions of 1.
    EXPECT_EQ(g_TsrnBase->model().dxfDataList.first()->cloudColors[1].color, (Rgb{0, 1, 0}));
    EXPECT_THAT(points("0 0 0 255 0 0\n1 0 0 0 255 0"), ElementsAre(Point{}, Point{1, 0, 0}));
    EXPECT_THAT(points("x,y,z,\"Intensity\"\n1.0,2.0,3.5,-17\n4.0,5.0,6.0,300\n"), both);
    EXPECT_THAT(points("1.0,2.0,3.5,EP\n4.0,5.0,6.0,\n"), both);
    EXPECT_THAT(points("1 2 3.5\n4 5 6"), both);
    // With semicolons between the values a comma is a decimal sign, so 1,2 means 1.2.
    EXPECT_THAT(points("1,2;2,0;3,5;EP\n4;5;6;MH 1,2"), ElementsAre(Point{1.2, 2, 3.5}, Point{4, 5, 6}));
    EXPECT_THAT(points("85 20 1 17\n86 21 2 4\n85 21 1 301"),
                ElementsAre(Point{85, 20, 1}, Point{86, 21, 2}, Point{85, 21, 1}));
    EXPECT_THAT(points("500000.5 5400000.5 300 12.5\n500020.5 5400010.5 302 13.5"),
                ElementsAre(Point{500000.5, 5400000.5, 300}, Point{500020.5, 5400010.5, 302}));
    // Eighteen numbers make six points here: values such as 80.5 are no whole numbers and so no
    // colours.
    EXPECT_THAT(points("10.5 20.5 3.5 80.5 25.5 3.5\n20.5 60.5 2.5 12.5 30.5 4.5\n50.5 40.5 3.5 60.5 10.5 4.5"),
                testing::SizeIs(6));
    EXPECT_THAT(points("1;2;3,5;EP\n4;5;6"), both);
    EXPECT_THAT(points("1 2 3,5 EP\n4 5 6 MH"), both);
    // Counts, dates, job numbers and column titles before the points. Words such as nan_count and
    // inf-1 only begin like a number.
    for (const char* titles :
         {"2", "2,,,", "2 points", "2026-05-01 at noon", "2\nX Y Z", "X Y Z\n# m\n2",
          "Job 17 of 2 May 2026\n-----\nX Y Z", "X Y Z ScanAngle", "x,y,z,Dominance", "Infrared;Band2;Z",
          "X Y Z nan_count inf-1", "2021-034", "12.03.2021 14:33", "2021-034\n12.03.2021\n2 3"})
        EXPECT_THAT(points(titles + std::string("\n1 2 3.5\n4 5 6")), both) << titles;
    // A point whose coordinates are missing stays in the cloud at the origin, so the points after
    // it keep their places.
    for (const char* lost : {"nan,NaN,-nan(ind)", "inf -inf inf", "0 0 N/A"})
        EXPECT_THAT(points(lost + std::string("\n4 5 6")), ElementsAre(Point{}, Point{4, 5, 6})) << lost;
    std::string withNormals;
    // The last three values form a vector of length 1, as 0.36 + 0.64 = 1. Taken for coordinates
    // they would double the count to 120.
    for (int i = 0; i < 60; ++i) withNormals += fmt::format("{} 7 9 0.6 0 -0.8\n", i);
    EXPECT_EQ(points(withNormals).size(), 60u);
    std::string inMillimetres;
    for (int i = 0; i < 8; ++i) {
        const int x = i % 2 * 120, y = i / 2 % 2 * 120, z = i / 4 * 120;
        // The corners of a cube, with values from 60 to 200 after them. Their .0 makes them whole
        // numbers, so they are colours and not a second point on the line.
        inMillimetres += fmt::format("{}.5 {}.5 {}.5 {}.0 {}.0 {}.0\n", x, y, z, 80 + x, 70 + y, 60 + z);
    }
    EXPECT_EQ(points(inMillimetres).size(), 8u);
    EXPECT_EQ(g_TsrnBase->model().dxfDataList.first()->cloudColors.size(), 8u);

    // Several points on a line, or a part of one.
    EXPECT_THAT(points("0.5 0 0 1 0 0\n0 1 0 0 0 1"),
                ElementsAre(Point{0.5, 0, 0}, Point{1, 0, 0}, Point{0, 1, 0}, Point{0, 0, 1}));
    // Nine values spread over lines of 4, 4 and 1 still make three points, so a line end does not
    // have to end a point.
    EXPECT_THAT(points("1.5 2.5 3.5 4.5\n5.5 6.5 7.5 8.5\n9.5"),
                ElementsAre(Point{1.5, 2.5, 3.5}, Point{4.5, 5.5, 6.5}, Point{7.5, 8.5, 9.5}));
    EXPECT_THAT(points("1 2 3,4 5 6"), ElementsAre(Point{1, 2, 3}, Point{4, 5, 6}));
    Tsrn_XYZ_SetDelimiters(",");
    EXPECT_THAT(points("1,2 3,4 5,6"), ElementsAre(Point{1, 2, 3}, Point{4, 5, 6}));
}

TEST_F(XyzTest, PointsBehindNamesAreRefusedWhateverPrecedesThem) {
    for (const char* first : {"", "2021 Harbour survey\n", "3\n", "3\n-76.4 kcal\n"}) {
        // The digit in P1 must not pass for a coordinate, or 1, 432100.12 and 5400000.5 would make
        // a false point.
        const std::string text = first + std::string("P1 432100.12 5400000.5 12.5\nP2 432101.5 5400003.25 12.75\n");
        EXPECT_FALSE(Load(TSRN_READ_XYZ_NO_MESH, "a.xyz", text)) << text;
    }
}

TEST_F(XyzTest, LinesThatAreNoPointsArePassedOver) {
    const std::vector<Point> expected = {{1, 2, 3.5}, {4, 5, 6}, {7, 8, 9}};
    for (const int option : {204, 277}) Tsrn_WriteFlag(option, 1);
    // Option 217 says what follows the coordinates: 0 nothing, 1 an id, 2 a colour, 3 values to
    // skip.
    for (const auto& [extra, value] : {std::pair(0, ""), {1, " EP"}, {2, " 255 0 0"}, {3, " 17"}}) {
        Tsrn_WriteFlag(217, extra);
        Tsrn_WriteFlag(278, 1);
        for (const char* odd : {"END", ">", "Profil 2", "Line 3 of 7", "17", "12.03.2021 14:33", "2021-034"}) {
            // The odd line stands before, between and after the points, once twice in a row. A
            // number taken from it would shift the coordinates behind it.
            const std::string text = fmt::format("{1}\n1 2 3.5{0}\n4 5 6{0}\n{1}\n{1}\n7 8 9{0}\n{1}\n", value, odd);
            ASSERT_TRUE(Load(TSRN_READ_XYZ_NO_MESH, "a.xyz", text)) << text;
            EXPECT_EQ(Snapshot().points, expected) << text;
        }
    }
    Tsrn_XYZ_SetDelimiters("|");
    ASSERT_TRUE(Load(TSRN_READ_XYZ_NO_MESH, "a.xyz", "2021|A\n1|2|3.5|17\n4|5|6|17\nEND\n7|8|9|17"));
    EXPECT_EQ(Snapshot().points, expected);

    Tsrn_XYZ_SetRowsColumns(2, 2);
    // The row titles end in numbers too, and counting those would upset the grid of 2 by 2.
    ASSERT_TRUE(Load(TSRN_READ_XYZ, "a.xyz", "Row 1\n0|0|1\n1|0|1\nRow 2\n0|2|3\n1|2|3\n"));
    EXPECT_TRUE(HasBounds(Snapshot(), {0, 0, 1}, {1, 2, 3}));
}

TEST_F(XyzTest, OnlyWhatIsCertainToBeAColourIsProposedAsOne) {
    struct Case {
        const char* extra;  ///< Of red, green, blue, an intensity and a fraction.
        bool isColor;
    };
    // A colour is expected where three whole numbers come straight after the coordinates, whatever
    // follows them. Anything in front of them, a bare normal or nothing but zeros leaves the
    // values unproposed.
    const Case cases[] = {
        {"{0} {1} {2}", true},
        {"{0} {1} {2} 255", true},
        {"{0} {1} {2} {4}", true},
        {"{0} {1} {2} 0.6 0 -0.8", true},
        {"{3} {0} {1} {2}", false},
        {"{4} {0} {1} {2}", false},
        {"-{3} {0} {1} {2}", false},
        {"{3} 0 0 0", false},
        {"{3} 1 2", false},
        {"0.6 0 -0.8", false},
        {"{4}", false},
        {"0 0 0", false},
    };
    for (const auto& [extra, isColor] : cases) {
        // A survey, a scan of a room, and whole numbers.
        for (const char* position : {"{}.25 54{:02}.5 312.{}", "-{1}.5 {0}.25 1.{2}", "{1} {0} {2}"}) {
            std::string text;
            for (int i = 0; i < 40; ++i) {
                text += fmt::format(fmt::runtime(position), i % 8, i / 8, i % 3) + ' ' +
                        fmt::format(fmt::runtime(extra), 200 - i, 150 + i, 90 + i, 60 + 7 * i % 50, i / 40.0) + '\n';
            }
            ASSERT_TRUE(Load(TSRN_READ_XYZ_NO_MESH, "a.xyz", text));
            EXPECT_EQ(Snapshot().points.size(), 40u) << text;
            const auto& colors = g_TsrnBase->model().dxfDataList.first()->cloudColors;
            ASSERT_EQ(colors.size() > 0, isColor) << text;
            if (isColor) {
                EXPECT_FLOAT_EQ(colors[39].color.g, 189 / 255.0f) << text;
            }
        }
    }
}

TEST_F(XyzTest, AScanKeepsItsColoursWhereItBeginsDarkOrMissing) {
    for (const char* first : {"0 0 0 0 0 0\n", "nan nan nan 0 0 0\n", "{0}.5 {1}.25 1.{1} {1} 4 2\n"}) {
        std::string text;
        for (int i = 0; i < 1500; ++i) {
            // Black, missing or very dark values fill the first 1000 lines, and the bright ones
            // come in the last 500. A choice made from the beginning alone would miss them.
            const char* line = i < 1000 ? first : "{0}.5 {1}.25 1.{1} 1{1}0 150 90\n";
            text += fmt::format(fmt::runtime(line), i % 70, i % 9);
        }
        ASSERT_TRUE(Load(TSRN_READ_XYZ_NO_MESH, "a.xyz", text));
        const auto& colors = g_TsrnBase->model().dxfDataList.first()->cloudColors;
        EXPECT_EQ(Snapshot().points.size(), 1500u) << first;
        // The condition keeps an empty list from being indexed, and 0 then fails the comparison.
        EXPECT_FLOAT_EQ(colors.size() == 1500 ? colors[1499].color.g : 0, 150 / 255.0f) << first;
    }
}

TEST_F(XyzTest, AFurtherValueMayScatterLikeTheCoordinates) {
    std::string withRanges, withDepths, running;
    int count = 0;
    for (int i = 0; i < 40; ++i) {
        const double x = i * 7 % 50 / 10.0, y = i * 11 % 60 / 10.0, z = i * 13 % 40 / 10.0;
        // The fourth value is the distance from the origin, and below it a depth counted from 4.
        // Both spread much like x, y and z, but reading straight on would turn 160 numbers into 53
        // points.
        withRanges += fmt::format("{:.2f} {:.2f} {:.2f} {:.2f}\n", x, y, z, std::hypot(x, y, z));
        withDepths += fmt::format("{:.2f} {:.2f} {:.2f} {:.2f}\n", x, y, z, 4 - z);
        // A tall room, whose points take three quarters of a line each.
        for (const double value : {x, y, 10 * z}) running += fmt::format("{:.2f}{}", value, ++count % 4 ? ' ' : '\n');
    }
    for (const std::string& text : {withRanges, withDepths, running}) {
        ASSERT_TRUE(Load(TSRN_READ_XYZ_NO_MESH, "a.xyz", text));
        EXPECT_EQ(Snapshot().points.size(), 40u) << text;
    }
}

TEST_F(XyzTest, APointWithALineToItselfTakesWhatItsLineHolds) {
    struct Case {
        int extra;
        std::string text;
    };
    // The values of option 217 that the cases use.
    const int none = 0, id = 1, rgb = 2, skip = 3;
    // Each text holds the same three points. Ids may be missing, contain blanks and numbers, stand
    // on a line of their own or part several points on one line. Colours and skipped values may be
    // missing or too many.
    const Case cases[] = {
        {none, "1,2,3.5\n4,5,6,MH 12\n7,8,9,17"},
        {none, "1,2,3.5,12EP\n4,5,6,3-1\n7,8,9,17"},
        {id, "1,2,3.5,EP\n4,5,6,\n7,8,9,EP"},
        {id, "1,2,3.5,EP\r\n4,5,6,MH 12\r\n7,8,9,EP,\r\n"},
        {id, "1 2 3.5\n4 5 6 Oak 12 m 30 years # 1 2 3 4\n# 0\n7 8 9 # 5"},
        {id, "1 2 3.5 A 4 5 6 B\n7 8 9 C"},
        {id, "1 2 3.5\nA\n4 5 6\nB\n7\n8\n9\nC"},
        {rgb, "1 2 3.5 255 0 0\n4 5 6\n7 8 9 0 0 255 0.6 0 0.8"},
        {rgb, "1 2 3.5 255 0 0 4 5 6 0 0 0\n7 8 9 0 0 255"},
        {skip, "1;2;3.5;17;17\n4;5;6;17\n7;8;9;17;17;17"},
        {skip, "1;2;3.5;17;17;4;5;6;17;17;7;8;9;17;17"},
    };
    for (const int option : {204, 277}) Tsrn_WriteFlag(option, 1);
    Tsrn_WriteFlag(278, 2);
    for (const auto& [extra, text] : cases) {
        Tsrn_WriteFlag(217, extra);
        ASSERT_TRUE(Load(TSRN_READ_XYZ_NO_MESH, "a.xyz", text)) << text;
        EXPECT_EQ(Snapshot().points, (std::vector<Point>{{1, 2, 3.5}, {4, 5, 6}, {7, 8, 9}})) << text;
    }

    // The skipping of the last case is still set. Empty fields count as 0, so 4,5,,, gives 4,5,0.
    Load(TSRN_READ_XYZ_NO_MESH, "a.xyz", "1,2,3.5,,\n0,0,0,,\n4,5,,,\n7,8,9,17,17");
    EXPECT_THAT(Snapshot().points, testing::ElementsAre(Point{1, 2, 3.5}, Point{}, Point{4, 5, 0}, Point{7, 8, 9}));

    Tsrn_WriteFlag(217, rgb);
    Load(TSRN_READ_XYZ_NO_MESH, "a.xyz", "1 2 3.5 255 0 0\n4 5 6\n7 8 9 0 0 255 0.6 0 0.8");
    const auto& colors = g_TsrnBase->model().dxfDataList.first()->cloudColors;
    EXPECT_EQ(colors[0].color, (Rgb{1, 0, 0}));
    // The second line has no colour but still takes an entry, so the third point's colour is at
    // index 2.
    EXPECT_EQ(colors[2].color, (Rgb{0, 0, 1}));

    for (const int option : {217, 218}) Tsrn_WriteFlag(option, 1);
    Load(TSRN_READ_XYZ_NO_MESH, "a.xyz", "1,2,3.5,EP\n4,5,6,MH 12\n7,8,9,EP,");
    // The blank in MH 12 becomes an underscore in the layer name, and the comma after the last EP
    // does not make a new layer.
    EXPECT_THAT(Snapshot().names(), testing::ElementsAre("EP", "MH_12"));
}

TEST_F(XyzTest, PointsCarryColoursOrSkippedValuesOrAreBinary) {
    InNextDialog([](DialogDriver& dialog) {
        for (const char* control : {"Each vertex has RGB", "RGB uses Integers"}) dialog.Click(control);
    });
    ASSERT_TRUE(Load(TSRN_READ_XYZ_NO_MESH, "a.xyz", "1 2 3 R300 g0 -5"));
    const tag_CLOUD_COLOR& point = g_TsrnBase->model().dxfDataList.first()->cloudColors[0];
    // Letters before the numbers are dropped and the values are held within 0 to 255: 300 counts
    // as full red and -5 as no blue.
    EXPECT_EQ(point.color, (Rgb{1, 0, 0}));
    EXPECT_EQ(point.pen, 1);

    InNextDialog([](DialogDriver& dialog) {
        for (const char* control : {"Skip", "Left Hand Axis System"}) dialog.Click(control);
        dialog.Type("SkipCount", "-2");
    });
    ASSERT_TRUE(Load(TSRN_READ_XYZ_NO_MESH, "a.xyz", "1 2 3 9 9\n4 5"));
    // The two 9s enter no point. The missing z of 4 5 is 0, and the left-handed system swaps y and
    // z, which gives 4,0,5.
    EXPECT_THAT(Snapshot().points, testing::ElementsAre(Point{1, 3, 2}, Point{4, 0, 5}));

    InNextDialog([](DialogDriver& dialog) { dialog.Click("Binary"); });
    ASSERT_TRUE(Load(TSRN_READ_XYZ_NO_MESH, "a.xyz", Little<float>({1, 2, 3, 4}) + "."));
    // The axis choice of the previous dialog still holds, so y and z are swapped again. The fourth
    // number begins a second point that is filled up with zeros, and the odd byte at the end adds
    // nothing.
    EXPECT_THAT(Snapshot().points, testing::ElementsAre(Point{1, 3, 2}, Point{4, 0, 0}));
}

}  // namespace
}  // namespace tsrn::test
