// Scans that are meshed row by row.
#include "support/model_snapshot.h"
#include "support/terrain_file_test.h"
#include "terrain/scans/scan_no_data.h"

namespace tsrn::test {
namespace {

// Nine samples of x, y and z in three rows, with z = 1 + x + 3 * y. The tests compare other
// layouts of the same samples with it.
constexpr const char* kRaster = "0 0 1 1 0 2 2 0 3  0 1 4 1 1 5 2 1 6  0 2 7 1 2 8 2 2 9";

class ScansTest : public TerrainFileTest {
protected:
    // GoogleTest makes a new fixture for each test, so these flags are in place before its first
    // Load.
    ScansTest() {
        Tsrn_WriteFlag(204, 1);
        Tsrn_WriteFlag(205, 1);
    }

    ModelSnapshot Scan(std::string_view text, int format = TSRN_READ_XYZ, std::string_view name = "a.xyz") {
        EXPECT_TRUE(Load(format, name, text)) << text;
        return Snapshot();
    }
};

TEST_F(ScansTest, TheOrderOfTheSamplesDoesNotMatter) {
    const ModelSnapshot raster = Scan(kRaster);
    EXPECT_EQ(raster.triangles.size(), 8u);
    EXPECT_TRUE(raster.lines.empty());
    // On the plane z = 1 + x + 3 * y each unit of area contributes (-1, -3, 1), and the scan
    // covers 4. The sign of z also shows that the faces point up.
    EXPECT_TRUE(Near(raster.facing(), {-4, -12, 4}));
    for (const char* text : {
             "0 0 1 1 0 2 2 0 3  2 1 6 1 1 5 0 1 4  0 2 7 1 2 8 2 2 9",         // serpentine
             "0 2 7 1 2 8 2 2 9  0 1 4 1 1 5 2 1 6  0 0 1 1 0 2 2 0 3",         // towards smaller y
             "0 0 1 0 1 4 0 2 7  1 0 2 1 1 5 1 2 8  2 0 3 2 1 6 2 2 9",         // by columns
             "0 5 0  0 0 1 2 0 3 1 0 2  0 1 4 1 1 5 2 1 6  0 2 7 1 2 8 2 2 9",  // a stray start, a shuffled row
             "X Y Z\n0 0 1 0 1 4 0 2 7  1 0 2 1 1 5 1 2 8  2 0 3 2 1 6 2 2 9",  // under titles
         }) {
        EXPECT_TRUE(SameGeometry(Scan(text), raster)) << text;
    }
    // Coordinates that a line omits keep their last value, so X1Z2 lies at y = 0. What follows the
    // blank line must not add a row at y = 3.
    EXPECT_TRUE(SameGeometry(Scan("G0\nY0Z0\nX0Z1\nX1Z2\nx2z3\nY1Z6\nX1Z5\nX0Z4\nY2\nX0Z7\nX1Z8\nX2Z9\n\nY3Z0\nX0Z0",
                                  TSRN_READ_MAXNC, "a.txt"),
                             raster));
    // M3,5,5 has no z and J3 is another command, so neither may yield a sample. Lower case, spaces
    // and semicolons are accepted.
    EXPECT_TRUE(SameGeometry(Scan("M3,0,0,1\nm3 1 0 2\nM3,2,0,3\nM3,5,5\nJ3,1,1,1\nM3,0,1,4\nM3,1,1,5\nM3,2,1,6\n"
                                  "M3,0,2,7\nM3,1,2,8\nM3;2;2;9",
                                  TSRN_READ_SHOPBOT, "a.sbp"),
                             raster));
}

TEST_F(ScansTest, TheDxfPointsOfAScanAreMeshed) {
    std::string file = "0\nSECTION\n2\nENTITIES\n";
    for (int i = 0; i < 9; ++i)
        file += fmt::format("0\nPOINT\n8\nProbe\n10\n{}\n20\n{}\n30\n{}\n", i % 3, i / 3, i + 1);
    const ModelSnapshot scan = Scan(file + "0\nENDSEC\n0\nEOF\n", TSRN_READ_DXF_POINT_CLOUD, "a.dxf");
    EXPECT_TRUE(SameGeometry(scan, Scan(kRaster)));
}

TEST_F(ScansTest, ShortRowsAreMeshedToo) {
    EXPECT_TRUE(Near(Scan("0 0 0 1 0 0  0 1 0 1 1 0  0 2 0 1 2 0").facing(), {0, 0, 2}));
    // The middle row has a single sample. One triangle results, not the two that would join it to
    // both neighbours.
    EXPECT_EQ(Scan("0 0 0 1 0 0  0.5 1 0  0 2 0 1 2 0").triangles.size(), 1u);
}

TEST_F(ScansTest, WhatIsNoScanIsRefused) {
    for (const char* text : {"0 0 0 1 0 0 0 1 0", "0 0 0 0 1 0 0 2 0 1 0 0 1 1 0", "0 0 0 1 1 0 2 2 0 3 3 0"}) {
        EXPECT_FALSE(Load(TSRN_READ_XYZ, "a.xyz", text)) << text;
    }
}

TEST_F(ScansTest, NoDataIsDroppedOrInterpolated) {
    const char* const holed = "0 0 1 1 0 -9999 2 0 3  0 1 4 1 1 5 2 1 6  0 2 7 1 2 8 2 2 9";
    const ModelSnapshot whole = Scan(kRaster);
    Tsrn_WriteFlag(214, 1);
    const ModelSnapshot dropped = Scan(holed);
    // The three triangles that would touch the dropped sample are missing, and the gap is not
    // bridged from x = 0 to x = 2.
    EXPECT_EQ(dropped.triangles.size(), 5u);
    EXPECT_TRUE(dropped.lines.empty());
    EXPECT_TRUE(HasBounds(dropped, {0, 0, 1}, {2, 2, 9}));
    Tsrn_WriteFlag(215, 2);
    // The hole lies between 1 and 3, so interpolation restores the 2 of the raster.
    EXPECT_TRUE(SameGeometry(Scan(holed), whole));
}

TEST(ScanNoData, IsFilledAlongItsLine) {
    const std::vector<double> lines[] = {{-1, 10, -1, -1, 40, -1}, {-1, -1, 7}, {-1, -1}};
    ScanSamples samples;
    for (double y = 0; const auto& line : lines) {
        // All samples have x = 0, so the values in between can only follow from their place in the
        // line: 10, 20, 30, 40.
        for (const double z : line) samples.push_back({{0, y, z}});
        ++y;
    }
    FillNoDataSamples(samples, -1, 5);
    std::vector<double> filled;
    for (const ScanSample& sample : samples) filled.push_back(sample.position.z);
    // Voids at an end repeat the nearest value, and a line without any value gets the third
    // argument, 5.
    EXPECT_THAT(filled, testing::ElementsAre(10, 10, 20, 30, 40, 40, 7, 7, 7, 5, 5));
}

TEST_F(ScansTest, ADoubleZScanIsASolidWhereItHasDepth) {
    Tsrn_WriteFlag(205, 2);
    Tsrn_WriteFlag(216, 1);
    Tsrn_XYZ_SetScaleFactorZ(10);
    // Each sample has two heights. Up to x = 1 they are equal, and the second row lacks the
    // repeated last sample of the first.
    const ModelSnapshot wedge = Scan("0 0 1 1  1 0 1 1  2 0 3 0  3 0 3 0  3 0 3 0\n0 1 1 1  1 1 1 1  2 1 3 0  3 1 3 0");
    EXPECT_TRUE(HasBounds(wedge, {1, 0, 0}, {3, 1, 30}));
    // Heights are scaled by 10: the depth grows from 0 to 30 between x = 1 and 2, which gives 15,
    // and stays at 30 up to x = 3, which gives 30. The sum of the facing is zero because the solid
    // is closed.
    EXPECT_NEAR(wedge.volume(), 45, kTolerance);
    EXPECT_TRUE(Near(wedge.facing(), {0, 0, 0}));
}

TEST_F(ScansTest, GeoGratisDegreesBecomeMetresAndGapsStayOpen) {
    std::string file = "X,Y,Z\r\n";
    for (const double latitude : {0.0, 0.001}) {
        for (const int step : {0, 1, 2, 3, 4, 5, 20}) {
            file += fmt::format("{},{},{}\r\n", -75 + step * 0.001, latitude, step == 2 ? -32767 : 50);
        }
    }
    // Near the equator 0.001 degrees are 111.195 metres both ways, and coordinates start at the
    // scan's corner. The width is five steps, so the lone samples at step 20 are not joined to the
    // rest.
    EXPECT_TRUE(HasBounds(Scan(file, TSRN_READ_GEOGRATIS, "a.csv"), {0, 0, 50}, {555.975, 111.195, 50}, 0.001));
    // The extra field is ignored and the sample without a height is left out, which leaves one
    // square.
    EXPECT_EQ(Scan("X,Y,Z\n7,0,5\n8,0,5,lake\n9,0,\n7,1,5\n8,1,5", TSRN_READ_GEOGRATIS, "a.csv").triangles.size(), 2u);
}

}  // namespace
}  // namespace tsrn::test
