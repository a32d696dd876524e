/*
 * Checks what the mouse and the library's line queries find in a 120 pixel OpenGL view: measured
 * points, sight obstructions, measure lines, billboards, and layers hidden or turned over by a
 * click. The fixture collects notifications in a vector, and Heard pumps the queue before handing
 * them over. Positions go from model to pixel through PixelOf, then come back through Location, so
 * picked points are compared with a tolerance. Tests about lines and segments skip the mouse and
 * compare points with worked geometry or with the same terrain as a mesh.
 */
#include "support/gl_picture.h"
#include "support/library_test.h"
#include "support/model_snapshot.h"
#include "support/sample_landscape.h"
#include "support/view_user.h"

namespace tsrn::test {
namespace {

using testing::ElementsAre;

class ViewPicks : public LibraryTest {
protected:
    static constexpr Color kRedColor{1, 0, 0};
    static constexpr Point kNowhere{};

    ViewPicks() {
        Tsrn_Size(120, 120);
        StartGlView();
        Tsrn_Init_Mesh_Location(7, 1024);
        // The callback captures nothing, so the vector reaches it through the untyped pointer.
        // That pointer refers to a member of this fixture, which must therefore outlive the
        // notifications.
        TsrnHost_SetNotify([](void* events, uintptr_t, int, int event,
                              int) { static_cast<std::vector<int>*>(events)->push_back(event); },
                           &events_);
    }

    /// A small wall in front of a large one.
    static void BuildWalls() {
        AddMesh("Back", WallMesh(1, 2));
        AddMesh("Front", WallMesh(0, 0.5));
        Tsrn_TransferDone();
    }

    // Notifications arrive through the event queue, hence the pumping first. The exchange empties
    // the list, so a call returns just what came since the one before.
    std::vector<int> Heard() {
        for (int round = 0; round < 5; ++round) TsrnHost_PumpEvents();
        return std::exchange(events_, {});
    }

    // Empty unless the end lies on the mesh, so a test can check for a missing point as well as
    // for its position.
    static std::optional<Point> Location(int which) {
        Point position;
        int state = 0, x = 0, y = 0;
        Tsrn_Get_Mesh_Location(which, &state, position.data(), &x, &y);
        return state == TSRN_LOCATION_ON_MESH ? std::optional(position) : std::nullopt;
    }

    // Returns the new line's index, 0 for the first. The last two points, obstruction and
    // observer, are placeholders here.
    static int AddLine(const char* name, const Point& start, const Point& end) {
        return Tsrn_MeasureList_Add_Item(name, 1, 0, 0, 5, kRedColor.data(), start.data(), end.data(), kNowhere.data(),
                                         kNowhere.data());
    }

    // Unlike AddLine, gives 1 for the first billboard added, so the result is not its index. Image
    // bytes run blue, green, red and then alpha if there is one.
    static int AddBillboard(const std::vector<unsigned char>& image, int width, int height, bool alpha,
                            const Point& at) {
        return Tsrn_Measure_Billboard_Add_Item("Sign", image.data(), width, height, alpha, TSRN_PIVOT_CENTER, 0, 1, 1,
                                               0, kRedColor.data(), 0, 1, kNowhere.data(), at.data(), kNowhere.data());
    }

private:
    std::vector<int> events_;
};

TEST_F(ViewPicks, ADragMeasuresAndFindsWhatBlocksTheObserversSight) {
    BuildWalls();
    Tsrn_WriteFlag(TSRN_OPTION_MOUSE_MODE, 1);
    // The height 0 row crosses the small wall in the middle, but both ends lie beyond its half
    // width of 0.5 and so land on the large wall at y = 1. The stop at {60, 60} must not add a
    // second notification.
    DragThrough({PixelOf({-1.5, 1, 0}), {60, 60}, PixelOf({1.5, 1, 0})});
    EXPECT_THAT(Heard(), ElementsAre(3));
    EXPECT_TRUE(Near(Location(TSRN_LOCATION_START).value(), {-1.5, 1, 0}, 0.05));
    EXPECT_NEAR(Location(TSRN_LOCATION_END).value()[1], 1, 1e-12);

    Point point;
    int x = 0, y = 0;
    EXPECT_EQ(Tsrn_Get_Mesh_Obstruction_Point(point.data(), &x, &y), 0);
    // The observer is given relative to the start: {-1.5, 1, 0} plus {0, -2, 0} is {-1.5, -1, 0}.
    // Its line to the end at {1.5, 1, 0} crosses y = 0 halfway, at the origin, where the small
    // wall stands. Without an observer nothing blocked the view from start to end.
    Tsrn_Add_Mesh_Location_Observer(Point{0, -2, 0}.data());
    ASSERT_EQ(Tsrn_Get_Mesh_Obstruction_Point(point.data(), &x, &y), 1);
    EXPECT_TRUE(Near(point, {0, 0, 0}, 0.05));
    EXPECT_GT(CountPixels(GlPicture(), {255, 255, 0}), 20);
    EXPECT_EQ(Tsrn_Clip_At_Mesh_Obstruction_Point(), 1);
    // Clipping made the obstruction the end of the measurement, so after the swap it must be found
    // as the start, exactly and not within a tolerance.
    EXPECT_EQ(Tsrn_Swap_Ends_Mesh_Location(), 1);
    EXPECT_EQ(Location(TSRN_LOCATION_START), point);
    EXPECT_EQ(Tsrn_MeasureList_Add_Current("Kept", 1, kRedColor.data()), 0);

    // Leaving the measuring mode drops both ends, so there is nothing to add to the list and -1
    // comes back. Asking for the point at a pixel works without that mode.
    Tsrn_WriteFlag(TSRN_OPTION_MOUSE_MODE, 0);
    EXPECT_FALSE(Location(TSRN_LOCATION_START));
    EXPECT_EQ(Tsrn_MeasureList_Add_Current("None", 1, kRedColor.data()), -1);
    EXPECT_EQ(Tsrn_Get_Mesh_Location_At_Point(60, 60, &x, point.data()), 1);
    EXPECT_TRUE(Near(point, {0, 0, 0}, 0.05));
}

TEST_F(ViewPicks, TheStartsOwnFaceCanBlockAnObserver) {
    BuildWalls();
    Tsrn_WriteFlag(TSRN_OPTION_MOUSE_MODE, 1);
    DragThrough({PixelOf({0.3, 0, 0}), PixelOf({1.5, 1, 0})});
    // The observer stands at {0.3 - 1.2, -1, 0} = {-0.9, -1, 0}. Halfway to the end {1.5, 1, 0}
    // the line passes {0.3, 0, 0}, the start itself, so the face that holds the start must count
    // as an obstruction.
    Tsrn_Add_Mesh_Location_Observer(Point{-1.2, -1, 0}.data());
    Point point;
    int pixel = 0;
    ASSERT_EQ(Tsrn_Get_Mesh_Obstruction_Point(point.data(), &pixel, &pixel), 1);
    EXPECT_TRUE(Near(point, {0.3, 0, 0}, 0.05));
}

TEST_F(ViewPicks, TwoClicksMeasureAndModeThreeKeepsTheStart) {
    BuildWalls();
    Tsrn_WriteFlag(TSRN_OPTION_MOUSE_MODE, 1);
    Tsrn_WriteFlag(TSRN_OPTION_MOUSE_CLICK_CLICK_LOCATION, 1);
    // Heights of 1 and -1 clear the small wall, which ends at 0.5, so the clicks reach the large
    // one. The first click of a pair stays silent and only the second reports a finished
    // measurement.
    for (const double height : {1.0, -1.0}) {
        Click(PixelOf({-1, 1, height}));
        EXPECT_TRUE(Heard().empty());
        Click(PixelOf({1, 1, height}));
        EXPECT_THAT(Heard(), ElementsAre(3));
    }
    Tsrn_WriteFlag(TSRN_OPTION_MOUSE_CLICK_CLICK_LOCATION, 0);
    Tsrn_WriteFlag(TSRN_OPTION_MOUSE_MODE, 3);
    Click({60, 60});
    // The start is still the one from the last pair, at height -1; the click in mode 3 replaced
    // the end only.
    EXPECT_TRUE(Near(Location(TSRN_LOCATION_START).value(), {-1, 1, -1}, 0.05));
    EXPECT_TRUE(Near(Location(TSRN_LOCATION_END).value(), {0, 0, 0}, 0.05));
}

TEST_F(ViewPicks, OptionsPickDuringTheDragAndWithoutTheFace) {
    BuildWalls();
    Tsrn_WriteFlag(TSRN_OPTION_MOUSE_MODE, 1);
    Press({60, 60});
    MoveTo(PixelOf({1.5, 1, 0}));
    // Without the option a move does not set an end. Both options below are written in the middle
    // of the drag and have to take effect without a new press.
    EXPECT_FALSE(Location(TSRN_LOCATION_END));
    Tsrn_WriteFlag(TSRN_OPTION_MOUSE_PICK_WHILE_DRAGGING, 1);
    MoveTo(PixelOf({1.5, 1, 1}));
    EXPECT_TRUE(Near(Location(TSRN_LOCATION_END).value(), {1.5, 1, 1}, 0.05));
    Tsrn_WriteFlag(TSRN_OPTION_MOUSE_NO_VERTEX_SNAP, 1);
    Release(PixelOf({-1, 1, 1}));
    EXPECT_TRUE(Near(Location(TSRN_LOCATION_END).value(), {-1, 1, 1}, 0.05));
}

TEST_F(ViewPicks, ALandscapeIsMeasuredOnItsSurface) {
    BuildSlope();
    Tsrn_ViewTop();
    Tsrn_WriteFlag(TSRN_OPTION_MOUSE_MODE, 1);
    // Seen from above, a pixel fixes x and y only, so the heights of 106 and 107 have to come from
    // the surface under it.
    DragThrough({PixelOf({10, 20, 106}), PixelOf({20, 20, 107})});
    EXPECT_THAT(Heard(), ElementsAre(3));
    EXPECT_TRUE(Near(Location(TSRN_LOCATION_START).value(), {10, 20, 106}, 0.5));
    EXPECT_TRUE(Near(Location(TSRN_LOCATION_END).value(), {20, 20, 107}, 0.5));
}

TEST_F(ViewPicks, ARidgeBlocksTheSightOverALandscapeAndItsOwnSlopesDoNot) {
    // Rows climb by 20 to a crest of 80 at row 4 and fall again. With 10 between rows the near
    // slope is z = 2y and the far one z = 2(80 - y), so y = 12 and y = 68 both lie at height 24.
    BuildLandscape(9, 9, [](int, int row) { return 20 * row * (row < 5) + 20 * (8 - row) * (row > 4); }, 10, 10);
    Tsrn_ViewTop();
    Tsrn_WriteFlag(TSRN_OPTION_MOUSE_MODE, 1);
    Point point;
    int x = 0, y = 0;
    // Both ends lie on the near slope, in one plane. The sight runs along the ground and must not
    // count as blocked by it.
    DragThrough({PixelOf({33, 12, 24}), PixelOf({52, 31, 62})});
    EXPECT_NEAR(Location(TSRN_LOCATION_START).value()[2], 2 * Location(TSRN_LOCATION_START).value()[1], 1e-9);
    EXPECT_EQ(Tsrn_Get_Mesh_Obstruction_Point(point.data(), &x, &y), 0);
    DragThrough({PixelOf({33, 12, 24}), PixelOf({33, 68, 24})});
    // The observer is 10 above the start, at height 34, and looks at the far side. The line enters
    // the near slope at about y = 16.6, past the start at 12, and the hit has to satisfy z = 2y.
    Tsrn_Add_Mesh_Location_Observer(Point{0, 0, 10}.data());
    ASSERT_EQ(Tsrn_Get_Mesh_Obstruction_Point(point.data(), &x, &y), 1);
    EXPECT_NEAR(point[2], 2 * point[1], 1e-9);
    EXPECT_GT(point[1], 12);
}

TEST_F(ViewPicks, ALineMeetsALandscapeWhereItMeetsTheSameTerrainAsAMesh) {
    // An uneven but repeatable terrain with heights from -7 to 23, all whole numbers, which the
    // single precision of the STL file holds exactly.
    const auto height = [](int column, int row) { return (7 * column + 5 * row + column * row) % 11 * 3 - 7; };
    // Beside and below the ground, over and under its points, and somewhere.
    const std::vector<Point> places{{-20, -15, 40},  {-20, 30, 3},  {0, 0, 50},   {20, 40, 60},
                                    {20, 40, -60},   {20, 10, 5},   {33, 41, 4},  {25, 25, 12},
                                    {30, -9, 9},     {30, 90, 9},   {90, 20, 8},  {90, 90, -30},
                                    {1e6, 2e6, 1e5}, {7, 53, 30.5}, {7, 53, -70}, {40, 60, 45}};
    const auto hits = [&](double minimumDistance) {
        std::vector<std::pair<int, Point>> found;
        for (const Point& start : places) {
            for (const Point& end : places) {
                // The new pair starts out as zeros, so where a query finds nothing and leaves the
                // point alone, ground and mesh still compare equal.
                auto& [result, hit] = found.emplace_back();
                result = Tsrn_Get_Line_Mesh_Intersection_Point(start.data(), end.data(), minimumDistance, hit.data());
            }
        }
        return found;
    };
    BuildLandscape(6, 4, height, 10, 20);
    // Taken before the file is read, because reading replaces the landscape. The second set, with
    // 25, covers the search that skips hits too near the start.
    const auto onGround = std::vector{hits(0), hits(25)};
    Tsrn_Write(TSRN_WRITE_STL_BINARY, Path("ground.stl").c_str(), 1);
    ASSERT_EQ(Tsrn_Read(TSRN_READ_STL, Path("ground.stl").c_str(), 1), 1);
    const auto onMesh = std::vector{hits(0), hits(25)};
    for (std::size_t round = 0; round < onMesh.size(); ++round) {
        for (std::size_t i = 0; i < onMesh[round].size(); ++i) {
            const auto& [result, hit] = onGround[round][i];
            EXPECT_EQ(result, onMesh[round][i].first) << round << ' ' << i;
            EXPECT_TRUE(Near(hit, onMesh[round][i].second, 1e-6)) << round << ' ' << i;
        }
    }
}

TEST_F(ViewPicks, EachPartOfALineHasTheColourOfItsStyle) {
    const auto count = [](const Color& color) {
        // Cuts off instead of rounding, which is exact for the shares of 0 and 1 used here.
        const auto byte = [](float share) { return static_cast<std::uint8_t>(share * 255); };
        return CountPixels(GlPicture(), {byte(color[0]), byte(color[1]), byte(color[2])});
    };
    const Color start{0, 1, 0}, end{0, 0, 1}, obstruction{1, 1, 0}, observerLine{1, 0, 1}, observer{0, 0, 0};
    BuildWalls();
    Tsrn_WriteFlag(TSRN_OPTION_VIEW_SHOW_MEASURE_LINES, 1);
    AddLine("line", kNowhere, kNowhere);
    // With -1 as index the line is found by its name. The new one lies at y = 2, behind the large
    // wall at y = 1, so no red is seen until the drawing parameters below are set.
    ASSERT_EQ(Tsrn_MeasureList_Replace_Item(-1, "line", "sight", 1, 1, 1, 3, kRedColor.data(), Point{-1, 2, -1}.data(),
                                            Point{1, 2, 1}.data(), Point{0, 0, 2}.data(), Point{0, 2, 1}.data()),
              1);
    EXPECT_EQ(count(kRedColor), 0);

    Tsrn_MeasureList_Set_Parameters(kRedColor.data(), start.data(), end.data(), 1, -6, 0, 1);
    Tsrn_MeasureList_Set_Obstruction_Parameters(obstruction.data(), 6, 1);
    Tsrn_MeasureList_Set_Observer_Parameters(observerLine.data(), observer.data(), 3, 6, 1, 1);
    for (const Color& color : {kRedColor, start, end, obstruction, observerLine, observer}) EXPECT_GT(count(color), 20);

    // Names match whatever their case, and the result is the index. Inverting turns the red of the
    // selected line into {0, 1, 1}.
    EXPECT_EQ(Tsrn_MeasureList_Set_Selected_Line(-1, "SIGHT"), 0);
    Tsrn_WriteFlag(TSRN_OPTION_VIEW_INVERT_SELECTED_LINE, 1);
    EXPECT_GT(count({0, 1, 1}), 20);
    Tsrn_MeasureList_Set_Visible_All(0);
    EXPECT_EQ(count(obstruction), 0);
}

TEST_F(ViewPicks, ThePivotTypeSaysWhichPointOfABillboardLiesAtItsPosition) {
    // The two points only set the extents, so that the origin, where the billboard is placed,
    // falls in the middle of the picture.
    AddCloud("Frame", {{-2, -2, -2}, {2, 2, 2}});
    Tsrn_TransferDone();
    AddBillboard({0, 0, 255, 255}, 1, 1, true, {});
    Tsrn_WriteFlag(TSRN_OPTION_VIEW_SHOW_BILLBOARDS, 1);
    // By pivot type: the quarters round the position that the picture covers, top row first.
    const std::string_view covered[] = {"####", ".#..", "##..", "#...", "...#", "..##", "..#.", ".#.#", "#.#."};
    for (const int isStatic : {0, 1}) {
        Tsrn_Measure_Billboard_Set_Static(0, nullptr, isStatic);
        for (int type = 0; type < std::ssize(covered); ++type) {
            Tsrn_Measure_Billboard_Set_Pivot_Type(0, nullptr, type);
            const TMy_Bitmap picture = GlPicture();
            std::string seen;
            for (const double down : {0.47, 0.53}) {
                for (const double right : {0.47, 0.53})
                    seen += PixelAt(picture, right, down) == kGlBackground ? '.' : '#';
            }
            EXPECT_EQ(seen, covered[type]) << type;
        }
    }
    // Moves the base away from the position, since a line between two equal points would have no
    // length to show.
    Tsrn_Measure_Billboard_Set_Pivot(0, nullptr, Point{0, 0, -1.5}.data(), kNowhere.data());
    Tsrn_Measure_Billboard_Set_Line(0, nullptr, Color{0, 1, 0}.data(), 2);
    EXPECT_GT(CountPixels(GlPicture(), {0, 255, 0}), 20);
}

TEST_F(ViewPicks, ASegmentMeetsTheNearestVisibleFaceAheadOfItsStart) {
    AddMesh("Cube", BoxMesh());
    // At x = 0.3 and z = 0.4 this face lies at y = -4 + 5 * 9.4 / 18, about -1.39. That is behind
    // the start at y = -1, so it must not be reported even when the cube is hidden.
    AddMesh("Slant", {.vertices = {{-9, -4, -9}, {9, -4, -9}, {0, 1, 9}}, .faces = {{0, 1, 2}}});
    Tsrn_TransferDone();
    const Point start{0.3, -1, 0.4}, end{0.3, 5, 0.4};
    Point hit{};
    ASSERT_EQ(Tsrn_Get_Line_Mesh_Intersection_Point(start.data(), end.data(), 0, hit.data()), 1);
    EXPECT_TRUE(Near(hit, {0.3, 0, 0.4}));
    // The cube's front face is 1 from the start and is skipped under a minimum of 1.5; its back
    // face at y = 1 is 2 away and is the next hit.
    Tsrn_Get_Line_Mesh_Intersection_Point(start.data(), end.data(), 1.5, hit.data());
    EXPECT_TRUE(Near(hit, {0.3, 1, 0.4}));
    Tsrn_SetLayerOutputFlag("Cube", 0);
    EXPECT_EQ(Tsrn_Get_Line_Mesh_Intersection_Point(start.data(), end.data(), 0, hit.data()), 0);
}

TEST_F(ViewPicks, NoSegmentSlipsThroughLargeFarFacesOrBetweenThem) {
    const auto ground = [](double u, double v) {
        // Coordinates near 5,000,000 would be rounded to steps of 0.5 in single precision, far
        // coarser than the 1e-3 allowed below, so the query has to work in double precision.
        return Point{500'000.1 + 3000 * u, 5'000'000.3 + 3000 * v, 700.7 * u + 300.3 * v};
    };
    AddMesh("Ground",
            {.vertices = {ground(0, 0), ground(1, 0), ground(1, 1), ground(0, 1)}, .faces = {{0, 1, 2}, {0, 2, 3}}});
    Tsrn_TransferDone();
    for (double u = 0.03; u < 1; u += 0.07) {
        // The second aim lies on the diagonal that the two triangles share, where a hit could be
        // lost between them. Start and end are placed evenly around the aim, so the segment's
        // midpoint is the expected hit.
        for (const Point& aim : {ground(u, 0.37), ground(u, u)}) {
            const Point start{aim[0] - 11, aim[1] + 7, aim[2] + 90}, end{aim[0] + 11, aim[1] - 7, aim[2] - 90};
            Point hit{};
            Tsrn_Get_Line_Mesh_Intersection_Point(start.data(), end.data(), 0, hit.data());
            EXPECT_TRUE(Near(hit, aim, 1e-3));
        }
    }
}

TEST_F(ViewPicks, ABillboardIsReplacedWholeAndReadBack) {
    ASSERT_EQ(AddBillboard({1, 2, 3, 4}, 1, 1, true, {}), 1);
    const Point base{1, 2, 3}, position{4, 5, 6}, angles{7, 8, 9};
    // A null image keeps the old picture along with its size and alpha flag, while the other
    // values are replaced. That is why 1, 2, 3, 4 and a size of 1 by 1 are read back below.
    ASSERT_EQ(Tsrn_Measure_Billboard_Replace_Item(-1, "sign", "New", nullptr, 0, 0, 0, 5, 1, 0, 0, 77, kRedColor.data(),
                                                  3, 2.5, base.data(), position.data(), angles.data()),
              1);
    // Serves as both search key and result: the name is found whatever its case and is overwritten
    // with the spelling in the list.
    char id[80] = "NEW";
    std::array<unsigned char, 4> image{};
    std::array<int, 8> n{};
    Color color;
    float width = 0;
    double height = 0;
    std::array<Point, 3> points;
    ASSERT_EQ(Tsrn_Measure_Billboard_Get_Item(-1, id, image.data(), 4, &n[0], &n[1], &n[2], &n[3], &n[4], &n[5], &n[6],
                                              &n[7], color.data(), &width, &height, points[0].data(), points[1].data(),
                                              points[2].data()),
              1);
    EXPECT_STREQ(id, "New");
    EXPECT_THAT(image, ElementsAre(1, 2, 3, 4));
    EXPECT_THAT(n, ElementsAre(1, 1, 1, 5, 1, 0, 0, 77));
    EXPECT_EQ(std::tuple(color, width, height), std::tuple(kRedColor, 3, 2.5));
    EXPECT_THAT(points, ElementsAre(base, position, angles));
}

TEST_F(ViewPicks, LinesAreShownPickedAndReadBack) {
    BuildWalls();
    AddLine("low", {-1, -1, -1}, {1, -1, -1});
    EXPECT_EQ(AddLine("behind", {-1, 2, 1}, {1, 2, 1}), 1);
    EXPECT_EQ(CountPixels(GlPicture(), {255, 0, 0}), 0);
    Tsrn_WriteFlag(TSRN_OPTION_VIEW_SHOW_MEASURE_LINES, 1);
    EXPECT_GT(CountPixels(GlPicture(), {255, 0, 0}), 100);

    Tsrn_WriteFlag(TSRN_OPTION_MOUSE_PICK_MEASURES, 1);
    // A picked line reports 1000 plus its index, so "behind" gives 1001 and "low" gives 1000. The
    // right click between them must report nothing.
    Click(PixelOf({0, 2, 1}));
    Click(PixelOf({0, 2, 1}), MouseButton::Right);
    Click(PixelOf({0, -1, -1}));
    EXPECT_THAT(Heard(), ElementsAre(1001, 1000));
    EXPECT_GT(CountPixels(GlPicture(), {0, 255, 0}), 100);

    EXPECT_EQ(Tsrn_MeasureList_Delete_Item(-1, "LOW"), 1);
    // The order applies to points read back: {-1, 2, 1} comes out as x, z, -y, which is {-1, 1,
    // -2}.
    Tsrn_WriteFlag(TSRN_OPTION_AXIS_ORDER, 2);
    char name[80] = "Behind";
    int flag = 0;
    Color color;
    Point start, other;
    // Results that the test does not look at share variables; only the name and the start are
    // checked.
    EXPECT_EQ(Tsrn_MeasureList_Get_Item(-1, name, &flag, &flag, &flag, color.data(), color.data(), start.data(),
                                        other.data(), other.data(), other.data()),
              0);
    EXPECT_STREQ(name, "behind");
    EXPECT_EQ(start, (Point{-1, 1, -2}));
    Tsrn_Clear();
    EXPECT_EQ(Tsrn_MeasureList_Get_Count(), 0);
}

TEST_F(ViewPicks, ABillboardFacesTheViewerAndItsClearPartShowsNothing) {
    AddCloud("Frame", {{-2, -2, -2}, {2, 2, 2}});
    Tsrn_TransferDone();
    ASSERT_EQ(AddBillboard({0, 0, 255, 255, 0, 255, 0, 0}, 1, 2, true, {0, 0, 0}), 1);
    Tsrn_WriteFlag(TSRN_OPTION_VIEW_SHOW_BILLBOARDS, 1);
    const TMy_Bitmap front = GlPicture();
    // The first row of the image is opaque red and lies on top. The second is green with an alpha
    // of 0, so the background must show in its place.
    EXPECT_EQ(PixelAt(front, 0.5, 0.46), (PixelColor{255, 0, 0}));
    EXPECT_EQ(PixelAt(front, 0.5, 0.54), kGlBackground);
    Tsrn_RotateCamera(0, 40, 0, 90);
    Tsrn_Measure_Billboard_Set_OglReplace(0, nullptr, 0);
    // The billboard turns along with the camera, so the red area keeps its size from the new
    // direction.
    EXPECT_EQ(CountPixels(GlPicture(), {255, 0, 0}), CountPixels(front, {255, 0, 0}));

    Tsrn_WriteFlag(TSRN_OPTION_MOUSE_PICK_MEASURES, 1);
    Click({60, 57});
    // Billboards report 2000 plus their index, which sets them apart from the lines at 1000.
    EXPECT_THAT(Heard(), ElementsAre(2000));
    EXPECT_GT(CountPixels(GlPicture(), {255, 255, 255}), 50);
    // A static billboard no longer turns. It stands in the plane of x and z, and the camera at 90
    // about z looks along that plane and meets only its edge.
    Tsrn_Measure_Billboard_Set_Static(-1, "SIGN", 1);
    Tsrn_Measure_Billboard_Set_OglReplace(0, nullptr, 1);
    EXPECT_EQ(CountPixels(GlPicture(), {255, 0, 0}), 0);
}

TEST_F(ViewPicks, ABillboardsImageReadsBackWithPaddedRowsAndOutlastsAClear) {
    // Three pixels of 3 bytes make 9 a row, padded to 12, so two rows take 24 bytes. A buffer of
    // 23 is therefore refused below.
    const std::vector<unsigned char> image{1, 2, 3, 4, 5, 6, 7, 8, 9, 0, 0, 0, 9, 8, 7, 6, 5, 4, 3, 2, 1, 0, 0, 0};
    ASSERT_EQ(AddBillboard(image, 3, 2, false, {}), 1);
    // This width is refused even at a height of 1, and the refusal must leave the earlier image
    // untouched, as the copy read back shows. The copy also shows that clearing the model keeps
    // billboards, unlike measure lines.
    EXPECT_EQ(Tsrn_Measure_Billboard_Set_Image(0, nullptr, image.data(), 23171, 1, 0), 0);
    Tsrn_Clear();
    std::vector<unsigned char> copy(24);
    EXPECT_EQ(Tsrn_Measure_Billboard_Get_Image(0, nullptr, copy.data(), 23), 0);
    EXPECT_EQ(Tsrn_Measure_Billboard_Get_Image(0, nullptr, copy.data(), 24), 1);
    EXPECT_EQ(copy, image);

    char id[80];
    // A name is cut to 79 characters, which fills a buffer of 80 with its closing zero.
    Tsrn_Measure_Billboard_Set_ID(0, std::string(100, 'x').c_str());
    Tsrn_Measure_Billboard_Get_ID(0, id);
    EXPECT_EQ(id, std::string(79, 'x'));
}

TEST_F(ViewPicks, CtrlShiftRightClickHidesAnyLayerButTheLast) {
    BuildWalls();
    // The first click hides the small wall in front and the second then meets the large one, which
    // stays because it is the last layer shown.
    for (int click = 0; click < 2; ++click) Click({60, 60}, MouseButton::Right, {.shift = true, .control = true});
    EXPECT_EQ(Tsrn_GetLayerOutputFlag("Front"), 0);
    EXPECT_EQ(Tsrn_GetLayerOutputFlag("Back"), 1);
}

TEST_F(ViewPicks, TheAlignToolTurnsOverWhatIsClickedOrSeenInALasso) {
    // The sum over the wall's faces along y. A wall 2 by 2 gives 4 or -4 by the side it faces, and
    // a value between them would show that only some faces were turned over.
    const auto facing = [] { return SnapshotLayer("Wall").facing()[1]; };
    AddMesh("Wall", WallMesh(0, 1));
    AddCloud("Zone", {{-2, -2, -2}, {2, 2, 2}});
    Tsrn_TransferDone();
    Tsrn_AlignActivate();
    Click({55, 62});
    EXPECT_NEAR(facing(), 4, 1e-9);
    // This lasso ends at the middle of the picture and cuts through the wall, which must stay as
    // it is. The next one surrounds the wall and turns it.
    DragThrough({{5, 5}, {60, 5}, {60, 115}, {5, 115}});
    EXPECT_NEAR(facing(), 4, 1e-9);
    DragThrough({{5, 5}, {115, 5}, {115, 115}, {5, 115}});
    EXPECT_NEAR(facing(), -4, 1e-9);

    // The click turns the wall to 4 and the double click back to -4, so a double click counts as
    // one turn and not two.
    Click({55, 62});
    DoubleClick({55, 62});
    EXPECT_NEAR(facing(), -4, 1e-9);
    Tsrn_WriteFlag(TSRN_OPTION_VIEW_OPENGL, 0);
    Click({55, 62});
    EXPECT_NEAR(facing(), 4, 1e-9);
}

}  // namespace
}  // namespace tsrn::test
