/*
 * Reads drawings of outlines and walls, raises them to bodies and checks volume, area and whether
 * the meshes are closed. Most tests call Tsrn_Transfer_2D_Outline_Done after each reading; the
 * last one sets the extrusion mode and opens the drawing with its dialog instead. House,
 * RowOfHouses and Returning build rectangles that touch, so that shared sides have to be
 * recognised. The tests in between probe how near two ends must be to meet, and how far things
 * elsewhere in the drawing may influence that.
 */
#include "core/state.h"
#include "dxf_test.h"
#include "io/open_dialog.h"

namespace tsrn::test {
namespace {

using Points = std::vector<Point>;

Points House(double x, double y = 0, double width = 6) {
    return {{x, y, 0}, {x + width, y, 0}, {x + width, y + 10, 0}, {x, y + 10, 0}};
}

/// Eight of 6 by 10, wall to wall.
std::string RowOfHouses(std::string_view header) {
    std::string row;
    // Each house starts where the last one ends, so neighbours share a wall.
    for (int number = 0; number < 8; ++number) row += Polyline(header, House(6 * number));
    return row;
}

std::string Returning(Points corners) {
    corners.push_back(corners.front());
    return Polyline("", corners);
}

class DxfExtruding : public DxfTest {
protected:
    void ExpectSolids(double volume, std::string_view what) {
        EXPECT_NEAR(Snapshot().volume(), volume, 1e-6) << what;
        EXPECT_GE(Tsrn_Check_For_Watertight_Meshes(), TSRN_MESHES_CLOSED) << what;
    }
};

TEST_F(DxfExtruding, ClosedLinesThatTouchBecomeASolidEach) {
    const std::string closed = "70 1";
    const std::string block = Block("Row", RowOfHouses(closed));
    std::string aroundACourt;
    for (int cell = 0; cell < 9; ++cell) {
        // Cell 4 is the middle of 3 × 3 and stays empty, so the eight houses enclose a court.
        if (cell != 4) aroundACourt += Polyline(closed, House(6 * (cell % 3), 10 * (cell / 3)));
    }
    // Eight houses in a row have 8 × 4 - 7 = 25 sides. The second row of "several blocks" shares
    // eight with the first: 25 + 25 - 8 = 42. In "round a hole" the way to the hole is drawn there
    // and back but counts once, 10 - 1 = 9, and the area is 81 - 9 = 72.
    const struct {
        const char* what;
        std::string entities;
        double area;
        std::size_t sides;  ///< Those that two share are there once.
    } cases[] = {
        {"closed", RowOfHouses(closed), 480, 25},
        {"of no width", RowOfHouses("70 1 40 0 41 0"), 480, 25},
        {"returning to the start", Returning(House(0)) + Returning(House(6)), 120, 7},
        {"one block", "0 INSERT 8 A 2 Row 41 -1", 480, 25},
        {"several blocks", "0 INSERT 8 A 2 Row 0 INSERT 8 A 2 Row 20 10", 960, 42},
        {"all round", aroundACourt, 480, 24},
        {"corner on a side", Polyline(closed, House(0, -10, 12)) + RowOfHouses(closed), 600, 29},
        {"one in another", Polyline(closed, House(0)) + Polyline(closed, House(0, 0, 3)), 90, 7},
        {"drawn twice", RowOfHouses(closed) + RowOfHouses(closed), 480, 25},
        {"round a hole",
         Polyline(closed, {{0, 0, 0},
                           {9, 0, 0},
                           {9, 9, 0},
                           {0, 9, 0},
                           {0, 0, 0},
                           {3, 3, 0},
                           {3, 6, 0},
                           {6, 6, 0},
                           {6, 3, 0},
                           {3, 3, 0}}),
         72, 9},
        {"with a corner of its court on the rim",
         Polyline(closed,
                  {{0, 0, 0}, {9, 0, 0}, {9, 10, 0}, {6, 10, 0}, {8, 5, 0}, {4, 5, 0}, {6, 10, 0}, {0, 10, 0}}) +
             Polyline(closed, House(9)),
         80 + 60, 11},
    };
    for (const auto& [what, entities, area, sides] : cases) {
        EXPECT_EQ(Read(entities, block).lines.size(), sides) << what;
        ASSERT_EQ(Tsrn_Transfer_2D_Outline_Done(6), 1);
        ExpectSolids(6 * area, what);
    }
}

TEST_F(DxfExtruding, OnlyEndsThatMissEachOtherByRoundingMeet) {
    // The segment of a circle of radius 10 over 160 degrees: 100 / 2 × (2.7925 - 0.3420) = 122.5.
    // The ends of the line are rounded to five places and still have to meet the arc.
    constexpr double kSegmentArea = 122.5;
    Read("0 ARC 8 A 40 10 50 10 51 170 0 LINE 8 A 10 9.84808 20 1.73648 11 -9.84808 21 1.73648");
    Tsrn_Transfer_2D_Outline_Done(1);
    EXPECT_NEAR(Snapshot().volume(), kSegmentArea, 1);
    EXPECT_EQ(Tsrn_Check_For_Watertight_Meshes(), TSRN_MESHES_CLOSED);

    const std::string farAway = "0 CIRCLE 8 B 10 5000000 40 1 ";
    // The gap that closes grows with the coordinates: 1e-4 stays open near the origin, while 1e-3
    // closes once a circle lies 5000000 away.
    const std::tuple<double, std::string, int> cases[] = {{1e-6, "", TSRN_MESHES_CLOSED},
                                                          {1e-4, "", TSRN_MESHES_OPEN},
                                                          {1e-3, farAway, TSRN_MESHES_CLOSED},
                                                          {1, farAway, TSRN_MESHES_OPEN}};
    for (const auto& [gap, others, result] : cases) {
        Read(others + Polyline("", {{0, 0, 0}, {9, 0, 0}, {9, 9, 0}, {0, gap, 0}}));
        Tsrn_Transfer_2D_Outline_Done(1);
        EXPECT_EQ(Tsrn_Check_For_Watertight_Meshes(), result) << gap;
    }
}

TEST_F(DxfExtruding, LinesOfAnyLengthBecomeWalls) {
    // The lines on B are far too long for a float; the wall of 60 by 1 on A must come out whole
    // beside them.
    Read("0 LINE 8 A 11 60 0 LINE 8 B 11 1e200 0 LINE 8 B 20 1 11 1e200 21 1");
    ASSERT_EQ(Tsrn_Transfer_2D_Outline_Done(1), 1);
    EXPECT_NEAR(SnapshotLayer("A").area(), 60, kTolerance);
}

TEST_F(DxfExtruding, WhatLiesFarAwayDoesNotJoinWalls) {
    // The walls are 0.3 apart or have a gap of 0.5 between them. Near 5400000 a float moves in
    // steps of 0.5, too coarse for a distance of 0.3.
    const std::string wall = "0 LINE 8 A 10 500000 20 5400000 11 500060 21 5400000 ";
    const std::string besideIt = "0 LINE 8 A 10 500000 20 5400000.3 11 500060 21 5400000.3 ";
    const std::string behindAGap = "0 LINE 8 A 10 500060.5 20 5400000 11 500120.5 21 5400000 ";
    for (const std::string& other : {besideIt, behindAGap}) {
        for (const char* farAway : {"0 CIRCLE 8 B 40 1", "0 LINE 8 B 11 1", "0 LINE 8 B 11 500000 21 5400000"}) {
            Read(wall + other + farAway);
            Tsrn_Transfer_2D_Outline_Done(1);
            EXPECT_NEAR(SnapshotLayer("A").area(), 2 * 60, kTolerance) << other << farAway;
        }
    }

    Read("0 LINE 8 A 11 10 0 LINE 8 A 10 10.000001 11 10.000001 21 7");
    Tsrn_Transfer_2D_Outline_Done(1);
    // Two walls have 4 + 4 vertices and share the two at the corner.
    EXPECT_EQ(Tsrn_VertexCount("A"), 6) << "the walls of a corner that only rounding opens";
}

TEST_F(DxfExtruding, ADrawingThatIsOpenedToBeExtrudedKeepsItsClosedLines) {
    for (const std::string& houses : {RowOfHouses("70 1"), RowOfHouses("70 1 40 0 41 0"),
                                      Returning(House(0, 0, 24)) + Returning(House(24, 0, 24))}) {
        Tsrn_Clear();
        g_TsrnBase->model().extrusionMode = true;
        // The line on Bevel_U is 6 long, and each drawing covers an area of 480, hence the volume
        // of 6 × 480 = 2880.
        const std::string profile = "0 LINE 8 Bevel_U 21 6 ";
        ASSERT_TRUE(
            ReadFileWithDialog(*g_TsrnBase, WriteFile("in.dxf", AsFile(Section("ENTITIES", profile + houses)))));
        ExpectSolids(2880, houses);
    }
}

}  // namespace
}  // namespace tsrn::test
