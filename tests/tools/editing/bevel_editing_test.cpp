/*
 * Drives the bevel tool by calls and mouse clicks and checks the solids, profiles and outlines
 * that come out, once in the software view and once with OpenGL. A typical test calls EditSquares,
 * changes a profile or an outline, extrudes and measures a snapshot. A profile is a list of steps,
 * each an offset from the point before, so its points are running sums of the steps. After an
 * extrusion Tsrn_Extrude_Mouse must run again before more bevel editing, and
 * Tsrn_Edit_Switch_Bevels_Outlines turns the clicks from the profile to the outline and back.
 */
#include <random>

#include "core/state.h"
#include "support/gl_picture.h"
#include "support/library_test.h"
#include "support/model_snapshot.h"
#include "support/view_user.h"

namespace tsrn::test {
namespace {

using testing::ElementsAre;
using Step = std::array<double, 2>;

/// The parameter says whether OpenGL draws.
class BevelEditing : public LibraryTest, public testing::WithParamInterface<bool> {
protected:
    BevelEditing() {
        Tsrn_Size(240, 240);
        if (GetParam()) StartGlView();
    }

    /// Squares of 10 by 10, 20 apart and 2 high, with the bevel tool started.
    static void EditSquares(const std::vector<const char*>& layers = {"A"}) {
        for (double x = 0; const char* layer : layers) {
            Tsrn_CreateLayer(layer);
            Tsrn_Set_2D_Outline(layer, 4, std::vector<double>{x, 0, 0, x + 10, 0, 0, x + 10, 10, 0, x, 10, 0}.data(),
                                1);
            x += 20;
        }
        Tsrn_Transfer_2D_Outline_Done(2);
        EXPECT_EQ(Tsrn_Extrude_Mouse(), 1);
    }

    static void ClickOn(const Point& point) { Click(PixelOf(point)); }

    static std::vector<Step> Steps(int which = TSRN_BEVEL_UPPER) {
        std::vector<Step> steps(Tsrn_Edit_Get_Bevel_Count(which));
        for (int i = 0; Step & step : steps) Tsrn_Edit_Get_Bevel(which, i++, &step[0], &step[1]);
        return steps;
    }
};

INSTANTIATE_TEST_SUITE_P(BothViews, BevelEditing, testing::Bool());

TEST_P(BevelEditing, ANewStepBevelsTheSolidAndTheDivideFlagPartsIt) {
    EditSquares();
    // Steps are added without a gap: with one step present, index 2 is refused and index 1
    // appends.
    EXPECT_EQ(Tsrn_Edit_Set_Bevel(0, 2, 1, 1), 0);
    EXPECT_EQ(Tsrn_Edit_Set_Bevel(0, 1, 1, 1), 1);
    EXPECT_EQ(Tsrn_Edit_Extrude_Now(), 1);
    // The walls hold 10 * 10 * 2 = 200; above them a frustum of height 1 narrows from 100 to 8 * 8
    // = 64, with sqrt(100 * 64) = 80 as the middle term.
    EXPECT_NEAR(Snapshot().volume(), 200 + (100 + 80 + 64) / 3.0, 1e-6);
    EXPECT_TRUE(Near(CameraAngles(), {60, 0, 0}));

    Tsrn_Extrude_Mouse();
    EXPECT_THAT(Steps(), ElementsAre(Step{0, 2}, Step{1, 1}));
    Tsrn_Edit_Set_Divide_Flag(1);
    Tsrn_Edit_Extrude_Now();
    // The top cap stays in A, while each step and the bottom get a layer. The cap lies at 2 + 1 =
    // 3, moved in by 1.
    EXPECT_THAT(Snapshot().names(), testing::UnorderedElementsAre("A", "A-up1", "A-up2", "A-bottom"));
    EXPECT_TRUE(HasBounds(SnapshotLayer("A"), {1, 1, 3}, {9, 9, 3}));
}

TEST_P(BevelEditing, APicturesSolidIsRebuiltAtANewHeight) {
    TMy_Bitmap picture(16, 16);
    picture.FillRect({4, 4, 12, 12});
    picture.SetPixelFormat(BitmapFormat::pf8bit);
    ASSERT_TRUE(g_TsrnBase->SaveImageByExtension(Path("square.bmp"), picture));
    Tsrn_WriteFlag(TSRN_OPTION_BITMAP_TO_3D_NO_DIALOG, 1);
    ASSERT_EQ(Tsrn_Read(TSRN_READ_BMP_TO_3D, Path("square.bmp").c_str(), 1), 1);
    ASSERT_EQ(Tsrn_Extrude_Mouse(), 1);
    Tsrn_Edit_Set_Bevel(0, 0, 0, 7);
    Tsrn_Edit_Extrude_Now();
    EXPECT_NEAR(Snapshot().bounds().high[2] - Snapshot().bounds().low[2], 7, 1e-9);
}

TEST_P(BevelEditing, EachLayerCanHaveItsOwnSet) {
    EditSquares({"A", "B"});
    EXPECT_EQ(Tsrn_Edit_Select_Bevel_Set("B"), 0);
    // This comes before the sets are made, so both layers start with a height of 3; the lower
    // step, set after the selection, reaches B alone.
    Tsrn_Edit_Set_Bevel(TSRN_BEVEL_UPPER, 0, 0, 3);
    Tsrn_Edit_Make_Bevel_Sets();
    EXPECT_EQ(Tsrn_Edit_Select_Bevel_Set("B"), 1);
    Tsrn_Edit_Set_Bevel(TSRN_BEVEL_LOWER, 0, 0, -4);
    Tsrn_Edit_Set_Extrude_Flag(TSRN_EXTRUDE_LOWER_BEVEL, 1);
    Tsrn_Edit_Extrude_Now();
    EXPECT_TRUE(HasBounds(SnapshotLayer("A"), {0, 0, 0}, {10, 10, 3}));
    EXPECT_TRUE(HasBounds(SnapshotLayer("B"), {20, 0, -4}, {30, 10, 3}));
}

TEST_P(BevelEditing, TheMouseDrawsAProfileOnTheGridThatAlwaysStartsAtTheOrigin) {
    EditSquares();
    Tsrn_Edit_Display_Grid(1, -1);
    Tsrn_Edit_Snap_To_Grid(1);
    Tsrn_Edit_New_Edge();
    // The grid rounds the clicks to (0, 2), (1, 3) and (3, 3), which gives the steps {0, 2}, {1,
    // 1} and {2, 0}.
    for (const Point& point : {Point{0, 2, 0}, {0.8, 3.1, 0}, {3.2, 2.9, 0}}) ClickOn(point);
    // The space bar ends the running line, so the next click starts anew at (0, 2). The step {-1,
    // 0} goes in after the first; later steps keep their offsets, so the end moves from (3, 3) to
    // (2, 3).
    Type(Key::Space);
    for (const Point& point : {Point{0, 2, 0}, {-1, 2, 0}}) ClickOn(point);
    EXPECT_THAT(Steps(), ElementsAre(Step{0, 2}, Step{-1, 0}, Step{1, 1}, Step{2, 0}));

    Tsrn_Edit_Pick_Vertex();
    ClickOn({0, 0, 0});
    // The 5 in depth has no effect on a flat profile. The points are now (1, 0), (0, 2), (-1, 2),
    // (0, 3) and (2, 3); moving the zero walks them from the other end, so the first step is (0,
    // 3) - (2, 3) = {-2, 0}.
    Tsrn_Edit_Move_Vertex(1, 0, 5);
    Tsrn_Edit_Move_Bevel_Zero();
    EXPECT_THAT(Steps(), ElementsAre(Step{-2, 0}, Step{-1, -1}, Step{1, 0}, Step{1, -2}));
    Tsrn_Edit_Pick_All_Vertices();
    // One step outlives the deletion of all points, here {-2, 0}, which the mirror turns into {2,
    // 0}; a second deletion leaves it too.
    Tsrn_Edit_Delete_Vertex();
    Tsrn_Edit_Mirror_Image_Flip_X();
    Tsrn_Edit_Delete_Vertex();
    EXPECT_THAT(Steps(), ElementsAre(Step{2, 0}));
}

TEST_P(BevelEditing, ReducingDropsStraightCornersButNeverAProfilesStart) {
    EditSquares();
    Tsrn_Edit_Set_Bevel(0, 1, 0, 1);
    Tsrn_Edit_Set_Bevel(0, 2, 1, 0);
    Tsrn_Edit_Upper_Lower_Switch(0);
    // The steps {0, 2} and {0, 1} point the same way, so the corner between them goes and they add
    // up to {0, 3}.
    Tsrn_Edit_Reduce_Vertices();
    EXPECT_THAT(Steps(), ElementsAre(Step{0, 3}, Step{1, 0}));

    // With both steps at zero, the points coincide at the origin; reducing them must still leave a
    // profile that accepts a new step 0.
    for (const int step : {0, 1}) Tsrn_Edit_Set_Bevel(0, step, 0, 0);
    Tsrn_Edit_Upper_Lower_Switch(0);
    Tsrn_Edit_Reduce_Vertices();
    Tsrn_Edit_Mirror_Image_Flip_X();
    EXPECT_EQ(Tsrn_Edit_Set_Bevel(0, 0, 0, 1), 1);
}

TEST_P(BevelEditing, DeletingAPickedEdgeTakesItsFirstVertex) {
    EditSquares();
    Tsrn_Edit_Set_Bevel(0, 1, 1, 1);
    Tsrn_Edit_Pick_Edge();
    ClickOn({0, 2, 0});
    ClickOn({1, 3, 0});
    // The point left, (1, 3), is then reached from the origin in one step.
    Tsrn_Edit_Delete_Vertex();
    EXPECT_THAT(Steps(), ElementsAre(Step{1, 3}));
}

TEST_P(BevelEditing, AnOpenedOutlineGivesWallsAndAClosedOneASolidAgain) {
    EditSquares();
    Tsrn_Edit_Switch_Bevels_Outlines();
    Tsrn_Edit_Pick_Edge();
    ClickOn({0, 0, 0});
    ClickOn({10, 0, 0});
    Tsrn_Edit_Divide_Edge();
    ClickOn({10, 0, 0});
    ClickOn({10, 10, 0});
    Tsrn_Edit_Open_Outline();
    Tsrn_Edit_Extrude_Now();
    EXPECT_NEAR(Snapshot().area(), 3 * 20, 1e-9);

    Tsrn_Extrude_Mouse();
    Tsrn_Edit_Switch_Bevels_Outlines();
    Tsrn_Edit_Pick_Edge();
    ClickOn({0, 0, 0});
    ClickOn({0, 10, 0});
    Tsrn_Edit_Divide_Edge();
    Tsrn_Edit_Pick_Vertex();
    ClickOn({0, 5, 0});
    // The midpoint (0, 5) moves out to (-2, 5) and adds a triangle of 10 * 2 / 2 = 10 to the base
    // of 100.
    Tsrn_Edit_Move_Vertex(-2, 0, 0);
    Tsrn_Edit_Close_Outline();
    Tsrn_Edit_Extrude_Now();
    EXPECT_NEAR(Snapshot().volume(), 2 * 110, 1e-9);
}

TEST_P(BevelEditing, AFilledOutlineThatIsDividedAndMirroredStillGivesASolid) {
    EditSquares();
    Tsrn_Edit_Switch_Bevels_Outlines();
    Tsrn_Edit_Pick_Edge();
    ClickOn({0, 0, 0});
    ClickOn({0, 10, 0});
    Tsrn_Edit_Divide_Edge();
    Tsrn_Edit_Pick_Vertex();
    ClickOn({0, 5, 0});
    Tsrn_Edit_Move_Vertex(-2, 0, 0);
    // The mirror goes through the picked point at x = -2, so 10 lands on -14. It also reverses the
    // outline's turning sense, and the bevel must still go inwards.
    Tsrn_Edit_Mirror_Image_Flip_X();
    Tsrn_Edit_Switch_Bevels_Outlines();
    Tsrn_Edit_Set_Bevel(0, 1, 1, 1);
    Tsrn_Edit_Extrude_Now();
    EXPECT_TRUE(HasBounds(Snapshot(), {-14, 0, 0}, {-2, 10, 3}));
    // The bevel's volume is 110 - 40.8 / 2 + 3.8 / 3, about 91, from the base's area, its
    // perimeter and the term its corners add.
    EXPECT_NEAR(Snapshot().volume(), 2 * 110 + 91, 1);
}

TEST_P(BevelEditing, AnOutlineMadeConcaveGetsNewCaps) {
    // The corner lands on (3, 6) or (7, 6), past a diagonal of the square, which leaves an area of
    // 35. The two cases cover both diagonals, so old caps would show whichever way the square had
    // been split.
    for (const auto& [corner, way] : {std::pair{Point{10, 0, 0}, Point{-7, 6, 0}}, {{0, 0, 0}, {7, 6, 0}}}) {
        Tsrn_Clear();
        EditSquares();
        Tsrn_Edit_Switch_Bevels_Outlines();
        ClickOn(corner);
        Tsrn_Edit_Move_Vertex(way[0], way[1], way[2]);
        Tsrn_Edit_Extrude_Now();
        EXPECT_NEAR(Snapshot().area(), 2 * 35 + 2 * (20 + std::hypot(3, 6) + std::hypot(7, 4)), 1e-9);
    }
}

TEST_P(BevelEditing, AnOutlineSnappedToASurfaceStaysInItsPlane) {
    EditSquares();
    Tsrn_Edit_Switch_Bevels_Outlines();
    Tsrn_WriteFlag(TSRN_OPTION_SNAP_TO_SURFACE, 1);
    ClickOn({10, 10, 0});
    ASSERT_EQ(Tsrn_Edit_Vertex_Snap(), 1);
    ClickOn({7, 9, 0});
    Point point;
    Tsrn_Edit_Get_Vertex(&point[0], &point[1], &point[2]);
    EXPECT_NEAR(point[0], GetParam() ? 7 : 10, 0.2);
    EXPECT_EQ(point[2], 0);
}

TEST_P(BevelEditing, NewAndDraggedVerticesStayUnderTheMouseInAWindowOfAnyShape) {
    for (const PixelSize size : {PixelSize{400, 200}, PixelSize{300, 400}}) {
        Tsrn_Clear();
        Tsrn_Size(size.width, size.height);
        EditSquares();
        Tsrn_Edit_New_Edge();
        ClickOn({0, 2, 0});
        ClickOn({2, 1, 0});
        Tsrn_Edit_Drag_Vertex();
        DragThrough({PixelOf({0, 2, 0}), PixelOf({-1, 1, 0})});
        // The clicks give {0, 2} and {2, -1}. The drag moves the first point only, so the second
        // step becomes (2, 1) - (-1, 1) = {3, 0}.
        ASSERT_EQ(Steps().size(), 2);
        EXPECT_TRUE(Near(Steps()[0], {-1, 1}, 0.1));
        EXPECT_TRUE(Near(Steps()[1], {3, 0}, 0.1));
    }
}

TEST_P(BevelEditing, AGhostNeedsAPickAndHoldsUpTheExtrusion) {
    EditSquares();
    EXPECT_EQ(Tsrn_Edit_Pick_Ghost_Outline(), 1);
    // An extrusion is refused while the ghost pick is open, and the pick can't be confirmed before
    // a click has chosen something.
    EXPECT_EQ(Tsrn_Edit_Extrude_Now(), 0);
    EXPECT_EQ(Tsrn_Edit_Pick_Ghost_Okay(), 0);
    ClickOn({10, 10, 0});
    EXPECT_EQ(Tsrn_Edit_Pick_Ghost_Okay(), 1);
    EXPECT_EQ(Tsrn_Edit_Get_Bevel_Count(0), 1);
    if (GetParam()) {
        EXPECT_GT(CountPixels(GlPicture(), {188, 188, 188}), 50);
        Tsrn_Edit_Use_Ghost_Outline(0);
        Tsrn_Edit_Display_Grid(1, 2);
        EXPECT_EQ(CountPixels(GlPicture(), {188, 188, 188}), 0);
        EXPECT_GT(CountPixels(GlPicture(), {0, 255, 255}), 50);
    }
}

/// A fault shows as a failed assertion of an array, or under the sanitizers.
TEST_P(BevelEditing, AnyOrderOfCallsAndMouseEventsIsSafe) {
    // The seed is 0 or 1, so each view replays its own fixed sequence.
    std::mt19937 random(GetParam());
    const auto below = [&](int count) { return static_cast<int>(random() % count); };
    const auto layer = [&] { return below(2) ? "A" : "B"; };
    const auto pixel = [&] { return PixelPoint{below(260) - 10, below(260) - 10}; };
    const auto vertex = [&] { return PixelOf({10.0 * below(2), below(2) * (below(2) ? 10.0 : 2.0), 0}); };
    const std::string file = WriteFile("a.obj", "g A\nv 0 0 0\nv 10 0 0\nv 10 0 -10\nv 0 5 0\nf 1 2 3\nl 1 4 2\n");

    const std::vector<std::function<void()>> edits{
        Tsrn_Edit_Pick_Vertex,
        Tsrn_Edit_Pick_Edge,
        Tsrn_Edit_Drag_Vertex,
        Tsrn_Edit_New_Edge,
        Tsrn_Edit_Drag_Box,
        Tsrn_Edit_Pick_All_Vertices,
        Tsrn_Edit_Delete_Vertex,
        Tsrn_Edit_Divide_Edge,
        Tsrn_Edit_Reduce_Vertices,
        Tsrn_Edit_Rotate_Group,
        Tsrn_Edit_Rotate_Cancel,
        Tsrn_Edit_Scale_Group,
        Tsrn_Edit_Scale_Okay,
        Tsrn_Edit_Vertex_Snap,
        Tsrn_Edit_Snap_Cancel,
        Tsrn_Edit_Mirror_Image_Flip_X,
        Tsrn_Edit_Open_Outline,
        Tsrn_Edit_Close_Outline,
        Tsrn_Edit_Move_Bevel_Zero,
        Tsrn_Edit_Undo_Vertices_Selected,
        Tsrn_Edit_Undo_Vertices_All_Layers,
        Tsrn_Edit_Make_Bevel_Sets,
        Tsrn_Edit_Pick_Ghost_Okay,
        [&] { Tsrn_Edit_Set_Pick_Mode(below(12)); },
        [&] { Tsrn_Edit_Move_Vertex(below(2), 0, 0); },
        [&] { Tsrn_Edit_SetRotateAngles(1, 0, 0, 90); },
        [&] { Tsrn_Edit_SetScaleFactors(0, below(3), 1, 1); },
        [&] { Tsrn_Edit_Set_Bevel(below(2), below(3), below(2), 1); },
        [&] { Tsrn_Edit_Clear_Bevels(below(2)); },
        [&] { Tsrn_Edit_Upper_Lower_Switch(below(2)); },
        [&] { Tsrn_Edit_Select_Layer(layer()); },
        [&] { Press(pixel(), MouseButton{below(3)}, {below(2) == 0, below(2) == 0}); },
        [&] { MoveTo(pixel()); },
        [&] { Release(pixel(), MouseButton{below(3)}); }};
    // These calls reach beyond the current edit, and many end, restart or replace it. About one
    // call in 15 comes from here, so that the edits in between have time to build up state.
    const std::vector<std::function<void()>> upheavals{
        Tsrn_Start_Edit_Vertices,
        Tsrn_Stop_Edit_Vertices,
        Tsrn_Extrude_Mouse,
        Tsrn_Edit_Extrude_Now,
        Tsrn_Edit_Switch_Bevels_Outlines,
        Tsrn_Edit_Pick_Ghost_Outline,
        Tsrn_AlignActivate,
        Tsrn_TransferDone,
        Tsrn_Erase_All_Lines,
        Tsrn_MakeQuads,
        Tsrn_Clear,
        [&] { Tsrn_Write(TSRN_WRITE_WAVEFRONT, Path("b.obj").c_str(), 1); },
        [&] { Tsrn_Edit_Select_Bevel_Set(layer()); },
        [&] { Tsrn_DeleteLayer(layer()); },
        [&] { Tsrn_MergeObjects(below(3)); },
        [&] { Tsrn_DivideTriangles(layer(), 0); },
        [&] { Tsrn_AllocVertexs(layer(), below(12)); },
        [&] {
            Tsrn_Read(TSRN_READ_WAVEFRONT, file.c_str(), 1);
            Tsrn_Start_Edit_Vertices();
        }};

    for (int round = 0; round < 60; ++round) {
        Tsrn_Clear();
        EditSquares({"A", "B"});
        // Rounds start in turn on the profile, on the outline and on the vertices of a finished
        // solid.
        if (round % 3 == 1) Tsrn_Edit_Switch_Bevels_Outlines();
        if (round % 3 == 2 && Tsrn_Edit_Extrude_Now()) Tsrn_Start_Edit_Vertices();
        for (int call = 0; call < 100; ++call) {
            const auto& calls = below(15) == 0 ? upheavals : edits;
            calls[random() % calls.size()]();
            if (below(2) == 0) Click(vertex());
            if (call % 20 == 0) g_TsrnBase->GetSoftViewBitmap();
        }
    }
}

}  // namespace
}  // namespace tsrn::test
