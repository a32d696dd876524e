/*
 * Picks, moves, snaps, turns and scales a unit cube's vertices by calls and mouse clicks, in the
 * software view and with OpenGL. The fixture takes a snapshot and then starts vertex editing with
 * nothing picked; clicks make the selection, and the edit calls act on it. The first picked vertex
 * leads: Picked reports it, a rigid snap brings it to the target, and turns, scalings and mirrors
 * leave it in place. Rotation and scaling are sessions that exclude each other and end by Okay or
 * Cancel.
 */
#include "support/gl_picture.h"
#include "support/library_test.h"
#include "support/model_snapshot.h"
#include "support/view_user.h"

namespace tsrn::test {
namespace {

/// The parameter says whether OpenGL draws. The cube is seen so that no two of its corners meet.
class VertexEditing : public LibraryTest, public testing::WithParamInterface<bool> {
protected:
    VertexEditing() {
        Tsrn_Size(300, 300);
        if (GetParam()) StartGlView();
        AddMesh("Cube", WithNormals(WithColors(WithUvs(BoxMesh()))));
        AddCloud("Target", {{2, 0, 2}});
        Tsrn_TransferDone();
        Tsrn_SetCameraDistance(8);
        Tsrn_RotateCamera(0, 20, 0, -25);
        before_ = Snapshot();
        EXPECT_EQ(Tsrn_Start_Edit_Vertices(), 1);
    }

    static void ClickOn(const Point& point) { Click(PixelOf(point)); }

    static std::optional<Point> Picked() {
        Point point;
        return Tsrn_Edit_Get_Vertex(&point[0], &point[1], &point[2]) ? std::optional(point) : std::nullopt;
    }

    // Counts stored vertices, not triangle corners, so vertices that have collapsed into one place
    // are counted one by one.
    static int CountAt(const Point& point) {
        int count = 0;
        for (int i = 0; i < Tsrn_VertexCount("Cube"); ++i) {
            Point vertex;
            Tsrn_GetVertex(i, "Cube", vertex.data());
            count += Near(vertex, point, 1e-9) ? 1 : 0;
        }
        return count;
    }

    // A quarter turn about the picked (0, 0, 0) takes (x, y) to (y, -x), so the cube ends between
    // y = -1 and y = 0.
    static void TurnTheCube() {
        ClickOn({0, 0, 0});
        Tsrn_Edit_Pick_All_Vertices();
        Tsrn_Edit_Rotate_Group();
        Tsrn_Edit_SetRotateAngles(0, 0, 0, 90);
        Tsrn_Edit_Rotate_Okay();
    }

    // Tests each axis by itself. This suits normals averaged at a box's corner, which lean
    // outwards along all three axes; a single face's normal would fail by its zeros.
    static void ExpectNormalsAwayFrom(const Point& middle) {
        for (const Triangle& triangle : SnapshotLayer("Cube").triangles) {
            for (const Corner& corner : triangle) {
                for (int axis = 0; axis < 3; ++axis)
                    EXPECT_GT(corner.normal[axis] * (corner.position[axis] - middle[axis]), 0);
            }
        }
    }

    testing::AssertionResult IsUnchanged() const { return SameGeometry(Snapshot(), before_, {.tolerance = 0}); }

private:
    ModelSnapshot before_;
};

INSTANTIATE_TEST_SUITE_P(BothViews, VertexEditing, testing::Bool());

TEST_P(VertexEditing, AClickPicksACornerWhichMovesAloneAndIsPutBack) {
    EXPECT_EQ(Tsrn_Edit_Move_Vertex(1, 0, 0), 0);
    const PixelPoint corner = PixelOf({0, 0, 1});
    // The offsets (4, 2) and (3, 2) are sqrt(20) = 4.5 and sqrt(13) = 3.6 pixels long, just
    // outside and just inside the picking reach.
    Click({corner.x + 4, corner.y + 2});
    EXPECT_FALSE(Picked());
    Click({corner.x + 3, corner.y + 2});
    EXPECT_EQ(Picked(), (Point{0, 0, 1}));

    Tsrn_Edit_Move_Vertex(-1, 0, 0);
    EXPECT_EQ(CountAt({-1, 0, 1}), 1);
    EXPECT_EQ(CountAt({0, 0, 0}), 1);
    Tsrn_Edit_Undo_Vertices_Layer();
    EXPECT_TRUE(IsUnchanged());

    Tsrn_ViewTop();
    Tsrn_Edit_Local_World_Axis_Switch(1);
    // From above, the view's upward axis is the world's y, so 0.5 along local z raises y.
    // Tsrn_Edit_Set_Vertex below still takes world coordinates.
    Tsrn_Edit_Move_Vertex(0, 0, 0.5);
    EXPECT_EQ(Picked(), (Point{0, 0.5, 1}));
    Tsrn_Edit_Set_Vertex(0, 0, 3);
    EXPECT_EQ(Tsrn_Stop_Edit_Vertices(), 1);
    EXPECT_EQ(CountAt({0, 0, 3}), 1);
}

TEST_P(VertexEditing, PickModesAndTheRectangleShapeTheSelection) {
    ClickOn({0, 0, 0});
    Tsrn_Edit_Set_Pick_Mode(TSRN_PICK_CONNECT);
    // No edge joins (1, 1, 1) to (0, 0, 0), so this click adds nothing, while the next one adds a
    // neighbour.
    ClickOn({1, 1, 1});
    ClickOn({1, 0, 0});
    Tsrn_Edit_Move_Vertex(0, 0, -1);
    EXPECT_EQ(CountAt({1, 1, 1}) + CountAt({0, 0, -1}) + CountAt({1, 0, -1}), 3);
    Tsrn_Edit_Undo_Vertices_Selected();

    Tsrn_Edit_Set_Pick_Mode(TSRN_PICK_ANYWHERE);
    EXPECT_EQ(Tsrn_Edit_Drag_Box(), 1);
    // The rectangle is dragged from right to left and also takes (0, 1, 0), which a click in the
    // OpenGL view can't reach behind the faces.
    DragThrough({{299, 0}, {0, 299}});
    Tsrn_Edit_Drag_Box();
    Tsrn_Edit_Set_Pick_Mode(TSRN_PICK_ERASE);
    // The first vertex can't be erased and moves with the rest to (5, 0, 0); (1, 0, 1) can, and
    // stays.
    ClickOn({0, 0, 0});
    ClickOn({1, 0, 1});
    Tsrn_Edit_Move_Vertex(5, 0, 0);
    EXPECT_EQ(CountAt({1, 0, 1}) + CountAt({5, 0, 0}) + CountAt({5, 1, 0}), 3);
    Tsrn_Edit_Undo_Vertices_All_Layers();

    Tsrn_Edit_Set_Pick_Mode(TSRN_PICK_CLEAR_ALL);
    ClickOn({1, 0, 1});
    EXPECT_EQ(Picked(), (Point{1, 0, 1}));
    EXPECT_EQ(Tsrn_Edit_Get_Pick_Mode(), TSRN_PICK_FIRST);
}

TEST_P(VertexEditing, SwitchFirstMakesAJoinedVertexThePickedOne) {
    ClickOn({0, 0, 0});
    Tsrn_Edit_Set_Pick_Mode(TSRN_PICK_SWITCH_FIRST);
    ClickOn({1, 0, 0});
    EXPECT_EQ(Picked(), (Point{1, 0, 0}));
    Tsrn_Edit_Move_Vertex(0, 0, -1);
    EXPECT_EQ(CountAt({0, 0, -1}) + CountAt({1, 0, -1}), 2);
}

TEST_P(VertexEditing, ADragMovesTheVertexButWithCtrlTheCamera) {
    Tsrn_Edit_Drag_Vertex();
    const PixelPoint corner = PixelOf({0, 0, 1});
    DragThrough({corner, {corner.x + 30, corner.y - 15}});
    EXPECT_TRUE(GetParam() || Near(Picked().value(), {0.8, 0, 1.4}));
    DragThrough({corner, {corner.x, corner.y + 5}}, MouseButton::Left, kCtrl);
    EXPECT_TRUE(Near(CameraAngles(), {25, 0, -25}));

    // From the front it stays under the mouse; the software view measures at the depth of the model's centre.
    const double tolerance = GetParam() ? 1 : 4;
    Tsrn_ViewFront();
    const PixelPoint from = PixelOf(Picked().value());
    DragThrough({from, {from.x - 40, from.y + 20}});
    const PixelPoint to = PixelOf(Picked().value());
    EXPECT_NEAR(to.x, from.x - 40, tolerance);
    EXPECT_NEAR(to.y, from.y + 20, tolerance);
}

TEST_P(VertexEditing, ASnapKeepsOrCollapsesTheSelectionAndIsCancelled) {
    ClickOn({0, 0, 1});
    Tsrn_Edit_Set_Pick_Mode(TSRN_PICK_ANYWHERE);
    ClickOn({1, 0, 1});
    ClickOn({0, 0, 0});
    for (const int rigidly : {1, 0}) {
        Tsrn_WriteFlag(TSRN_OPTION_SNAP_RIGIDLY, rigidly);
        ASSERT_EQ(Tsrn_Edit_Vertex_Snap(), 1);
        ClickOn({2, 0, 2});
        // Moved rigidly, the selection shifts by (2, 0, 2) - (0, 0, 1) = (2, 0, 1), so (1, 0, 1)
        // lands on (3, 0, 2) and (0, 0, 0) on (2, 0, 1). Otherwise all three vertices meet at the
        // target.
        EXPECT_EQ(CountAt({2, 0, 2}), rigidly ? 1 : 3);
        EXPECT_EQ(CountAt({3, 0, 2}) + CountAt({2, 0, 1}), rigidly ? 2 : 0);
        EXPECT_EQ(Tsrn_Edit_Snap_Cancel(), 1);
        EXPECT_TRUE(IsUnchanged());
    }
}

TEST_P(VertexEditing, OnlyOpenGlSnapsToASurfaceAndOnlyWithTheOption) {
    ClickOn({0, 0, 1});
    Tsrn_Edit_Vertex_Snap();
    ClickOn({0.7, 0, 0.4});
    EXPECT_TRUE(IsUnchanged());
    Tsrn_WriteFlag(TSRN_OPTION_SNAP_TO_SURFACE, 1);
    Tsrn_Edit_Snap_Show_Other();
    ClickOn({0.7, 0, 0.4});
    EXPECT_EQ(Tsrn_Edit_Snap_Okay(), 1);
    EXPECT_TRUE(Near(Picked().value(), GetParam() ? Point{0.7, 0, 0.4} : Point{0, 0, 1}, 0.03));
}

TEST_P(VertexEditing, RotationAndScalingWorkFromTheStartAndExcludeEachOther) {
    ClickOn({0, 0, 0});
    Tsrn_Edit_Pick_All_Vertices();
    ASSERT_EQ(Tsrn_Edit_Rotate_Group(), 1);
    EXPECT_EQ(Tsrn_Edit_Scale_Group(), 0);
    Tsrn_Edit_SetRotateAngles(0, 10, 20, 30);
    // These angles replace the earlier ones and count from the start of the rotation, so only the
    // 90 degrees remain.
    Tsrn_Edit_SetRotateAngles(0, 0, 0, 90);
    EXPECT_TRUE(HasBounds(SnapshotLayer("Cube"), {0, -1, 0}, {1, 0, 1}));
    Tsrn_ViewTop();
    Tsrn_Edit_Local_World_Axis_Switch(1);
    // With 1 the turn is added to the last. From above, the view's depth axis points down the
    // world's z, so 30 about it makes 90 - 30 = 60.
    Tsrn_Edit_SetRotateAngles(1, 0, 30, 0);
    Point angles;
    Tsrn_Edit_GetRotateAngles(&angles[0], &angles[1], &angles[2]);
    EXPECT_TRUE(Near(angles, {0, 0, 60}));
    Tsrn_Edit_Rotate_Cancel();
    EXPECT_TRUE(IsUnchanged());

    ASSERT_EQ(Tsrn_Edit_Scale_Group(), 1);
    Tsrn_Edit_SetScaleFactors(0, 2, 2, 2);
    // Factors replace each other too. The -1 is held at 0.001, the height in the bounds below; the
    // mirror then takes x = 2 to -2 about the picked corner.
    Tsrn_Edit_SetScaleFactors(0, 2, 3, -1);
    EXPECT_EQ(Tsrn_Edit_Scale_Okay(), 1);
    Tsrn_Edit_Mirror_Image_Flip_X();
    EXPECT_TRUE(HasBounds(SnapshotLayer("Cube"), {-2, 0, 0}, {0, 3, 0.001}));
}

TEST_P(VertexEditing, NormalsFollowATurnAndItsUndoing) {
    TurnTheCube();
    ExpectNormalsAwayFrom({0.5, -0.5, 0.5});
    Tsrn_Edit_Undo_Vertices_Selected();
    ExpectNormalsAwayFrom({0.5, 0.5, 0.5});
}

TEST_P(VertexEditing, UndoingKeepsWhatWasDoneToTheWholeModel) {
    TurnTheCube();
    Tsrn_MirrorObjectX();
    Tsrn_RotateObjectY_90Plus();
    constexpr double kStretch[3] = {3, 1, 1};
    Tsrn_ScaleObject(kStretch);
    Tsrn_SetObject_Min000();
    Tsrn_Edit_Scale_Group();
    // A change to the whole model ends the open scaling, so there is nothing left to cancel.
    Tsrn_MirrorObjectZ();
    EXPECT_EQ(Tsrn_Edit_Scale_Cancel(), 0);
    Tsrn_Edit_Undo_Vertices_All_Layers();
    Tsrn_Stop_Edit_Vertices();

    const LayerSnapshot cube = SnapshotLayer("Cube");
    // Undoing removes the turn but not the stretch, so the volume is 3 * 1 * 1.
    EXPECT_NEAR(cube.volume(), 3, 1e-9);
    Point middle;
    for (int axis = 0; axis < 3; ++axis) middle[axis] = (cube.bounds().low[axis] + cube.bounds().high[axis]) / 2;
    ExpectNormalsAwayFrom(middle);
}

TEST_P(VertexEditing, ADividedEdgeLeavesTheMeshClosedAndItsCornersAveraged) {
    const auto cornerAt = [](const Point& point) {
        for (const Triangle& triangle : SnapshotLayer("Cube").triangles) {
            for (const Corner& corner : triangle) {
                if (corner.position == point) return corner;
            }
        }
        return Corner{};
    };
    Tsrn_Edit_Pick_Edge();
    ClickOn({0, 0, 1});
    ClickOn({1, 0, 1});
    Tsrn_Edit_Divide_Edge();
    // Undoing puts vertices back but keeps the division: 8 + 1 vertices, and 12 + 2 faces because
    // both triangles at the edge are split.
    Tsrn_Edit_Undo_Vertices_Layer();
    EXPECT_EQ(Tsrn_VertexCount("Cube"), 9);
    EXPECT_EQ(Tsrn_FaceCount("Cube"), 14);
    const Corner a = cornerAt({0, 0, 1}), b = cornerAt({1, 0, 1}), middle = cornerAt({0.5, 0, 1});
    EXPECT_TRUE(Near(middle.uv, {(a.uv[0] + b.uv[0]) / 2, (a.uv[1] + b.uv[1]) / 2}));
    EXPECT_NEAR(middle.color[0], (a.color[0] + b.color[0]) / 2, 1e-6);
    Tsrn_Stop_Edit_Vertices();
    EXPECT_NEAR(SnapshotLayer("Cube").volume(), 1, 1e-9);
    EXPECT_EQ(Tsrn_Check_For_Watertight_Meshes(), 1);
}

TEST_P(VertexEditing, AClosedLineWithADividedSideStaysClosedWhereAnotherTouchesIt) {
    Tsrn_Stop_Edit_Vertices();
    for (const double x : {0, 2}) {
        const double corners[] = {x, 0, 0, x + 2, 0, 0, x + 2, 2, 0, x, 2, 0};
        Tsrn_Set_2D_Outline("Target", 4, corners, 1);
    }
    // Merging joins the corners at (2, 0) and (2, 2), which leaves 6 of 8 and one shared side;
    // dividing that side adds the seventh.
    Tsrn_MergeVertices(0, nullptr);
    Tsrn_DeleteLayer("Cube");
    Tsrn_Start_Edit_Vertices();
    Tsrn_Edit_Pick_Edge();
    ClickOn({2, 0, 0});
    ClickOn({2, 2, 0});
    Tsrn_Edit_Divide_Edge();
    Tsrn_Stop_Edit_Vertices();
    EXPECT_EQ(Tsrn_2DVertexCount("Target"), 7);
    Tsrn_Transfer_2D_Outline_Done(1);
    EXPECT_NEAR(Snapshot().volume(), 8, 1e-9);
}

TEST_P(VertexEditing, TheSelectionEndsWithItsRecord) {
    EXPECT_EQ(Tsrn_Edit_Select_Layer("cube"), 0);
    ClickOn({0, 0, 1});
    Tsrn_Edit_Rotate_Group();
    // The pick and the rotation end with the cube, yet editing goes on in the other layer.
    Tsrn_DeleteLayer("Cube");
    EXPECT_FALSE(Picked());
    EXPECT_EQ(Tsrn_Edit_Rotate_Cancel(), 0);
    EXPECT_NE(Tsrn_Edit_Select_Layer("target"), 0);
    ClickOn({2, 0, 2});
    EXPECT_EQ(Picked(), (Point{2, 0, 2}));
}

TEST_P(VertexEditing, OpenGlShowsTheSelectionAndPicksNothingThroughAFace) {
    if (!GetParam()) return;
    ClickOn({0, 1, 0});
    EXPECT_FALSE(Picked());
    ClickOn({1, 0, 1});
    const TMy_Bitmap picture = GlPicture(300, 300);
    EXPECT_GT(CountPixels(picture, {255, 0, 0}), 4);
    EXPECT_GT(CountPixels(picture, {240, 100, 100}), 100);
    EXPECT_GT(CountPixels(picture, {255, 255, 0}), 50);
    // With solid picking off, faces no longer hide the corner that the first click missed.
    Tsrn_Edit_Pick_Solid_Wire(0);
    ClickOn({0, 1, 0});
    EXPECT_EQ(Picked(), (Point{0, 1, 0}));
}

}  // namespace
}  // namespace tsrn::test
