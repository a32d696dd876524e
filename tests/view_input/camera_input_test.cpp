/*
 * Checks that drags, clicks, wheel turns and keys move the camera by known amounts, and that its
 * angles and the roaming cameras keep their values. The tests send input through helpers such as
 * DragThrough and Type, then read the camera or project model points back to pixels with PixelOf.
 * The CameraInput tests run twice, with and without the OpenGL view; the others run once. Steps
 * within a test build on one another, so options, locks and angles set early still hold for its
 * later lines.
 */
#include "core/matrix.h"
#include "core/state.h"
#include "support/gl_picture.h"
#include "support/library_test.h"
#include "support/model_snapshot.h"
#include "support/sample_landscape.h"
#include "support/view_user.h"

namespace tsrn::test {
namespace {

/// The parameter says whether OpenGL draws.
class CameraInput : public LibraryTest, public testing::WithParamInterface<bool> {
protected:
    // The window is 200 pixels square, so a centred point projects to about {99, 99}, the value
    // that several expectations below start from.
    CameraInput() {
        Tsrn_Size(200, 200);
        if (GetParam()) StartGlView();
        BuildColoredCube();
    }

    static tag_VIEW_CAMERA& camera() { return g_TsrnBase->model().currentCamera(); }
    // Ratio to the initial distance: 1 is unzoomed and smaller is nearer. A zoom step adds or
    // takes away 0.05 of the initial distance, so two steps in give 0.9 and not 0.9025.
    static double Zoomed() { return camera().distance / camera().initialDistance; }
    static Point Middle() {
        Point centre;
        Tsrn_GetObjectCenter(centre.data());
        return centre;
    }
    // Allows one pixel either way, since positions are rounded to whole pixels.
    static bool IsAt(PixelPoint actual, PixelPoint expected) {
        return std::abs(actual.x - expected.x) <= 1 && std::abs(actual.y - expected.y) <= 1;
    }
};

INSTANTIATE_TEST_SUITE_P(BothViews, CameraInput, testing::Bool());

TEST_P(CameraInput, ALeftDragRotatesWithinTheLocksAndRollsWithTheRightButton) {
    // A pixel of drag is a degree of turn: from 50 down to 170 gives 120 about x. Under the limits
    // of -30 and 30 set next, 45 pixels to the right stop at 30 about z.
    DragThrough({{50, 50}, {50, 120}, {50, 170}});
    EXPECT_TRUE(Near(CameraAngles(), {120, 0, 0}));
    Tsrn_ViewFront();
    Tsrn_Set_Rotation_Lock(0, 2, 0, 1, -30, 30);
    DragThrough({{50, 50}, {95, 50}});
    EXPECT_TRUE(Near(CameraAngles(), {0, 0, 30}));

    Tsrn_ViewTop();
    // Pressing right while left is held and then releasing left leaves the right button in charge
    // of the drag. Moving 20 right and 40 down then gives 20 about y, with x still at the 90 of
    // the top view. The move to {0, 0} comes after the last release and must change nothing.
    Press({50, 50});
    Press({50, 50}, MouseButton::Right);
    Release({50, 50});
    MoveTo({70, 90});
    EXPECT_TRUE(g_TsrnBase->mouseButtonHeld);
    Release({70, 90}, MouseButton::Right);
    MoveTo({0, 0});
    EXPECT_TRUE(Near(CameraAngles(), {90, 20, 0}));
    EXPECT_FALSE(g_TsrnBase->mouseButtonHeld);
}

TEST_P(CameraInput, APannedModelFollowsTheMouseFromAnySide) {
    struct Way {
        int option;
        MouseButton button;
        Modifiers modifiers;
    };
    for (const Way& way : {Way{TSRN_OPTION_MOUSE_WHEEL_OFF, MouseButton::Right, kCtrl},
                           Way{TSRN_OPTION_MOUSE_RIGHT_BUTTON_PANS, MouseButton::Right, {}},
                           Way{TSRN_OPTION_MOUSE_LEFT_BUTTON_PANS, MouseButton::Left, kCtrl}}) {
        // The options are not reset inside the loop, so later rounds run with the earlier ones
        // still set.
        Tsrn_WriteFlag(way.option, 1);
        Tsrn_RotateCamera(1, 45, 10, 20);
        // Recentres the model, which undoes the pan of the round before.
        Type(Key::KeypadDecimal);
        const PixelPoint before = PixelOf(Middle());
        DragThrough({{50, 50}, {60, 35}}, way.button, way.modifiers);
        EXPECT_TRUE(IsAt(PixelOf(Middle()), {before.x + 10, before.y - 15})) << way.option;
    }
}

TEST_P(CameraInput, WheelAndMiddleDragZoomUnlessSwitchedOff) {
    TurnWheel(1);
    // The wheel notch takes the ratio from 1 to 0.95 and the drag takes it to 0.9. A drag step
    // counts moves, not pixels: 40 pixels up give one step here, as 10 pixels down do in a later
    // test.
    DragThrough({{50, 50}, {50, 10}, {60, 10}}, MouseButton::Middle, kCtrl);
    EXPECT_NEAR(Zoomed(), 0.9, 1e-9);
    Tsrn_WriteFlag(TSRN_OPTION_MOUSE_INVERT_WHEEL, 1);
    TurnWheel(1);
    // The two inverted turns together add just one step, from 0.9 back to 0.95, because the one
    // with Ctrl leaves the distance alone. With the mouse switched off, neither the wheel nor the
    // drag below may change that or the angles.
    TurnWheel(1, kCtrl);
    Tsrn_WriteFlag(TSRN_OPTION_MOUSE_OFF, 1);
    TurnWheel(1);
    DragThrough({{50, 50}, {90, 90}});
    EXPECT_NEAR(Zoomed(), 0.95, 1e-9);
    EXPECT_TRUE(Near(CameraAngles(), {0, 0, 0}));
}

TEST_P(CameraInput, BothButtonsChangeTheFieldOfView) {
    Tsrn_WriteFlag(TSRN_OPTION_MOUSE_FIELD_OF_VIEW_DRAG, 1);
    Tsrn_No_Ctrl_Key_FOV_Set_Step(100);
    // The right button goes down first and is not released, so the left drag that follows runs
    // with both held.
    Press({50, 50}, MouseButton::Right);
    DragThrough({{50, 50}, {50, 60}, {50, 70}, {60, 70}});
    EXPECT_EQ(camera().fieldOfView, 80);
}

TEST_P(CameraInput, AMiddleClickCentresWhatIsUnderIt) {
    const Point centre = Middle();
    // With OpenGL the click finds a point on the model's surface, so the spot lies nearer the
    // viewer than the centre. The software view is tested at the depth of the centre itself.
    const Point spot{centre[0] + 0.3, centre[1] - (GetParam() ? 0.5 : 0), centre[2] + 0.2};
    Click(PixelOf(spot), MouseButton::Middle);
    EXPECT_TRUE(IsAt(PixelOf(spot), {99, 99}));
    if (!GetParam()) return;
    // A click on the empty corner has nothing under it and brings the model's centre back to the
    // middle.
    Click({199, 0}, MouseButton::Middle);
    EXPECT_TRUE(IsAt(PixelOf(centre), {99, 99}));
    EXPECT_NEAR(Zoomed(), 1, 1e-9);
}

TEST_P(CameraInput, KeysNeedCtrl) {
    // Type holds Ctrl unless told otherwise, so the empty modifiers here are the case that must be
    // ignored.
    Type(Key::Keypad8, {});
    EXPECT_TRUE(Near(CameraAngles(), {0, 0, 0}));
    Type(Key::Keypad8);
    Type(Key::Right, {.shift = true, .control = true, .alt = true});
    EXPECT_TRUE(Near(CameraAngles(), {90, 0, 10}));
    // With Ctrl alone an arrow key pans instead of turning: the model moves 10 pixels down the
    // picture, from 99 to 109.
    Type(Key::Up);
    EXPECT_TRUE(IsAt(PixelOf(Middle()), {99, 109}));
    Type(Key::KeypadDecimal);
    EXPECT_TRUE(IsAt(PixelOf(Middle()), {99, 99}));
}

TEST_P(CameraInput, OptionsReverseThePanAndGiveTheMiddleButtonAndTheDoubleClickOtherWork) {
    Tsrn_WriteFlag(TSRN_OPTION_MOUSE_INVERT_PAN, 1);
    DragThrough({{50, 50}, {60, 35}}, MouseButton::Right, kCtrl);
    // The drag by {10, -15} now moves the model by {-10, 15}: 99 - 10 is 89 and 99 + 15 is 114.
    EXPECT_TRUE(IsAt(PixelOf(Middle()), {89, 114}));
    // Key 1 recentres across only and leaves the 114. Key 3 recentres the other way; its result is
    // checked after the zoom, which keeps a centred point in the middle.
    Type(Key::Keypad1);
    EXPECT_TRUE(IsAt(PixelOf(Middle()), {99, 114}));
    Type(Key::Keypad3);

    Tsrn_WriteFlag(TSRN_OPTION_MOUSE_MIDDLE_BUTTON_ZOOMS, 1);
    DragThrough({{50, 50}, {50, 60}}, MouseButton::Middle);
    EXPECT_NEAR(Zoomed(), 1.05, 1e-9);
    EXPECT_TRUE(IsAt(PixelOf(Middle()), {99, 99}));

    Tsrn_WriteFlag(TSRN_OPTION_MOUSE_CENTER_ON_DOUBLE_CLICK, 1);
    const Point spot{Middle()[0] + 0.3, Middle()[1] - (GetParam() ? 0.5 : 0), Middle()[2]};
    DoubleClick(PixelOf(spot));
    EXPECT_TRUE(IsAt(PixelOf(spot), {99, 99}));
}

TEST_P(CameraInput, TheKeypadChoosesViewsAndZoomsAndAltUpMovesTheCentreAhead) {
    // Keypad4 has to stay last: its 90 about z makes the camera look along x, and the check after
    // the loop expects the target to move ahead on that axis.
    const std::pair<Key, Point> views[] = {{Key::Keypad2, {-90, 0, 0}},
                                           {Key::Keypad6, {0, 0, -90}},
                                           {Key::Keypad9, {0, 0, 180}},
                                           {Key::Keypad5, {0, 0, 0}},
                                           {Key::Keypad4, {0, 0, 90}}};
    for (const auto& [key, angles] : views) {
        Type(key);
        EXPECT_EQ(CameraAngles(), angles);
    }
    Type(Key::Up, {.control = true, .alt = true});
    EXPECT_NEAR(camera().target.x - Middle()[0], 0.05 * camera().initialDistance, 1e-9);

    // Two steps in and one out leave one step, 0.95. The step ahead above moved the target and not
    // the distance, so the count still starts from 1.
    for (const Key key : {Key::KeypadAdd, Key::KeypadAdd, Key::KeypadSubtract}) Type(key);
    EXPECT_NEAR(Zoomed(), 0.95, 1e-9);
    Type(Key::KeypadMultiply);
    EXPECT_EQ(Zoomed(), 1);
    const int viewType = g_TsrnBase->model().viewType;
    Type(Key::Keypad7);
    EXPECT_NE(g_TsrnBase->model().viewType, viewType);
}

TEST_P(CameraInput, ALandscapeIsTurnedPannedAndZoomedLikeAMesh) {
    BuildSlope();
    Tsrn_ViewFront();
    DragThrough({{50, 50}, {50, 90}});
    EXPECT_TRUE(Near(CameraAngles(), {40, 0, 0}));
    // Copied before the pan, because panning moves the target itself. It starts in the middle of
    // the view, so the drag by {10, -15} puts it at {109, 84}.
    const Point centre{camera().target.x, camera().target.y, camera().target.z};
    DragThrough({{50, 50}, {60, 35}}, MouseButton::Right, kCtrl);
    EXPECT_TRUE(IsAt(PixelOf(centre), {109, 84}));
    TurnWheel(1);
    EXPECT_NEAR(Zoomed(), 0.95, 1e-9);
}

TEST(AnglesFromAxes, GivesTheSameRotationAndKeepsToTheAxesInUse) {
    // Several sets of angles can describe one rotation, so the loops compare what both rotations
    // do to a point, not the angles. The probe has unequal coordinates to make swapped or flipped
    // axes show.
    for (const double x : {-180, -90, -20, 0, 90, 135}) {
        for (const double y : {-90, 0, 40, 180}) {
            for (const double z : {-90, 0, 70, 180}) {
                const Matrix4 rotation = ViewRotation({x, y, z});
                const Vec3 probe{1, 2, 3};
                EXPECT_LT(VectorLength(ViewRotation(AnglesFromAxes(rotation, {}, {})) * probe - rotation * probe),
                          1e-9);
            }
        }
    }
    struct Case {
        Vec3 previous, angles;
    };
    // The previous angles decide which description is chosen. A half turn about y equals half
    // turns about x and z together, so the first two cases pass in the same rotation: without
    // previous angles it reads {0, 180, 0}, after {179, 0, 180} it reads {180, 0, 180}.
    const Case cases[] = {
        {{}, {0, 180, 0}},   {{179, 0, 180}, {180, 0, 180}}, {{}, {90, 0, -90}},  {{1, 1, 0}, {90, 90, 0}},
        {{}, {180, 0, 90}},  {{0, 1, 1}, {0, 180, 90}},      {{}, {180, 180, 0}}, {{1, 0, 1}, {90, -90, 0}},
        {{}, {-90, 90, 0}},  {{1, 0, 1}, {-90, 0, 40}},      {{}, {90, 40, 0}},   {{1, 1, 0}, {20, 180, 0}},
        {{}, {160, 0, 180}}, {{1, 1, 0}, {160, 180, 0}},     {{}, {0, 40, 180}},  {{180, 1, 0}, {180, 40, 0}},
        {{}, {120, 0, 0}},   {{0, 1, 1}, {0, 180, 180}},     {{}, {120, 0, 30}},  {{}, {120, 30, 0}},
        {{}, {0, 130, 0}},   {{}, {20, 130, -140}}};
    for (const auto& [previous, angles] : cases) {
        EXPECT_EQ(AnglesFromAxes(ViewRotation(angles), previous, {}), angles)
            << angles.x << ' ' << angles.y << ' ' << angles.z;
    }
}

TEST_P(CameraInput, AnglesReadBackAsSetAndALockedTurntablePassesTheBackUpright) {
    for (const Point& angles : {Point{30, 0, 45}, Point{90, 0, -90}}) {
        Tsrn_RotateCamera(0, angles[0], angles[1], angles[2]);
        EXPECT_EQ(CameraAngles(), angles);
    }
    Tsrn_ViewFront();
    Tsrn_Set_Rotation_Lock(0, 0, 1, 0, 0, 0);
    // The angle about z passes 179 and 180, and 190 then reads as 190 - 360 = -170. At the back
    // {0, 0, 180} could also be written {180, 180, 0}; x and y must stay 0 there, or the model
    // would appear to flip.
    DragThrough({{0, 50}, {179, 50}, {180, 50}, {190, 50}});
    EXPECT_TRUE(Near(CameraAngles(), {0, 0, -170}));
}

class Roaming : public LibraryTest {
protected:
    static Point Eye(int camera) {
        Point eye, target, up;
        EXPECT_EQ(Tsrn_Get_Roaming_Data(camera, eye.data(), target.data(), up.data(), 0), 1);
        return eye;
    }
};

TEST_F(Roaming, ACameraWalksWhereItLooks) {
    StartGlView();
    AddMesh("East", BoxMesh({10, -1, -1}, {11, 1, 1}));
    SetDiffuse("East", {1, 0, 0});
    Tsrn_TransferDone();
    // The count includes the main camera, number 0, so adding two gives 3 and the valid numbers
    // end at 2. The main camera takes no roaming data, and walking fails until a roaming camera is
    // current.
    EXPECT_EQ(Tsrn_Add_Roaming_Cameras(2), 3);
    const Point eye{0, 0, 0}, target{0, 5, 0}, up{0, 1, 0};
    EXPECT_EQ(Tsrn_Set_Roaming_Data(0, eye.data(), target.data(), up.data()), 0);
    EXPECT_EQ(Tsrn_Set_Roaming_Data(1, eye.data(), target.data(), up.data()), 1);
    EXPECT_EQ(Tsrn_Move_Roaming_AheadBack(1), 0);
    EXPECT_EQ(Tsrn_Switch_OGL_Camera(3), 0);
    EXPECT_EQ(Tsrn_Switch_OGL_Camera(1), 1);
    EXPECT_EQ(PixelAt(GlPicture()), kGlBackground);

    // Until now the camera looked along y, past the red box at x = 10. Turned by 90 it looks along
    // x: ahead adds 1 to x, 2 to the right makes y -2, and the Up key adds the last 0.02 to x.
    Tsrn_Move_Roaming_Turn(90);
    Tsrn_Move_Roaming_AheadBack(1);
    EXPECT_TRUE(Near(Eye(1), {1, 0, 0}));
    EXPECT_EQ(PixelAt(GlPicture()), (PixelColor{255, 0, 0}));
    Tsrn_Move_Roaming_RightLeft(2);
    Tsrn_Move_Roaming_UpDown(3);
    Type(Key::Up);
    EXPECT_TRUE(Near(Eye(1), {1.02, -2, 3}));
    // For a roaming camera the reset also undoes the walk and returns the eye to where it was
    // placed.
    Tsrn_ZoomReset();
    EXPECT_TRUE(Near(Eye(1), eye));
    EXPECT_EQ(Tsrn_Free_All_Roaming_Cameras(), 1);
}

TEST_F(Roaming, AMiddleClickAimsTheCameraAndItsZoomKeepsToTheLimits) {
    Tsrn_Size(120, 120);
    StartGlView();
    AddMesh("Wall", WallMesh(5, 4));
    Tsrn_TransferDone();
    Point eye{0, 0, 0}, target{0, 5, 0}, up{0, 1, 0};
    Tsrn_Add_Roaming_Cameras(1);
    Tsrn_Set_Roaming_Data(1, eye.data(), target.data(), up.data());
    Tsrn_Switch_OGL_Camera(1);
    Click(PixelOf({2, 5, 1}), MouseButton::Middle);
    Tsrn_Get_Roaming_Data(1, eye.data(), target.data(), up.data(), 0);
    EXPECT_TRUE(Near(eye, {0, 0, 0}));
    EXPECT_TRUE(Near(target, {2, 5, 1}, 0.1));

    Tsrn_WriteFlag(TSRN_OPTION_VIEW_DISTANCE_LIMITS, ViewOptions::kLimitMinimum | ViewOptions::kLimitMaximum);
    const tag_VIEW_CAMERA& camera = g_TsrnBase->model().currentCamera();
    // A turn outwards from the initial distance is held by the maximum. Inwards, 30 steps of 0.05
    // would lead to 1 - 1.5 = -0.5 of that distance, so the minimum has to stop the camera before
    // its target.
    TurnWheel(-1);
    EXPECT_EQ(camera.distance, camera.initialDistance);
    for (int notch = 0; notch < 30; ++notch) TurnWheel(1);
    EXPECT_GT(camera.distance, 0);
}

TEST_F(Roaming, AChangeOfTheModelFitsTheMainCameraAndLeavesTheWalker) {
    StartGlView();
    AddMesh("Hall", BoxMesh({-500, -500, 0}, {500, 500, 10}));
    Tsrn_TransferDone();
    Tsrn_Add_Roaming_Cameras(1);
    const Point placed{0, 0, 2}, target{0, 5, 2}, up{0, 1, 0};
    Tsrn_Set_Roaming_Data(1, placed.data(), target.data(), up.data());
    Tsrn_Switch_OGL_Camera(1);
    // The walk takes the eye from {0, 0, 2} to {0, 3, 2}, and the turn swings the target from 5
    // ahead on y to 5 ahead on x. The changes below pile up, each working on the model the one
    // before left, and must not disturb these values.
    Tsrn_Move_Roaming_AheadBack(3);
    Tsrn_RotateCamera(0, 0, 0, 90);
    const std::function<void()> changes[] = {
        [] { Tsrn_SetVertex(0, "Hall", Point{-1500, -500, 0}.data()), Tsrn_TransferDone(); },
        [] { Tsrn_ScaleObject(Point{2, 2, 2}.data()); },
        Tsrn_MirrorObjectX,
        Tsrn_SetObject_Min000,
        Tsrn_ZeroAll_Z,
    };
    for (const auto& change : changes) {
        change();
        std::array<Point, 3> drawn{};
        Tsrn_Get_Roaming_Data(1, drawn[0].data(), drawn[1].data(), drawn[2].data(), 1);
        EXPECT_TRUE(Near(drawn[0], {0, 3, 2})) << &change - changes;
        EXPECT_TRUE(Near(drawn[1], {5, 3, 2})) << &change - changes;
    }
    Tsrn_Switch_OGL_Camera(0);
    double distance = 0;
    Tsrn_GetCameraInitialDistance(&distance);
    // Moving the vertex widens the hall from 1000 to 2000 and the scaling doubles that to 4000;
    // the later changes keep the width. Half of it, 2000, over the tangent of 12 degrees is the
    // distance that fits it.
    EXPECT_NEAR(distance, 2 * 1000 / std::tan(std::numbers::pi / 15), 1e-6);
}

TEST_F(Roaming, EveryReadDeletesTheCamerasAndLinesThatWereThereBefore) {
    const std::string obj = WriteFile("wall.obj", "v 0 0 0\nv 1 0 0\nv 1 1 0\nf 1 2 3\n");
    // The first round reads into an empty library and keeps the culling option; the second
    // replaces a model and must switch it off. The camera and the line are added anew in both, and
    // the count of 1 afterwards is the main camera.
    for (int read = 0; read < 2; ++read) {
        Tsrn_Add_Roaming_Cameras(1);
        Tsrn_Switch_OGL_Camera(1);
        Tsrn_MeasureList_Add_Item("Line", 1, 0, 0, 1, Color{}.data(), Point{}.data(), Point{}.data(), Point{}.data(),
                                  Point{}.data());
        Tsrn_WriteFlag(TSRN_OPTION_VIEW_CULL_BACK_FACES, 1);
        ASSERT_EQ(Tsrn_Read(TSRN_READ_WAVEFRONT, obj.c_str(), 1), 1);
        EXPECT_EQ(Tsrn_Roaming_Camera_Count(), 1);
        EXPECT_EQ(Tsrn_MeasureList_Get_Count(), 0);
        EXPECT_EQ(Tsrn_ReadFlag(TSRN_OPTION_VIEW_CULL_BACK_FACES), read == 0) << "kept for a first model";
    }
}

TEST_F(Roaming, TheMainCamerasEyeLiesOnItsLineOfSightAndALockedAxisStays) {
    BuildCube();
    Tsrn_SetCameraDistance(10);
    Tsrn_RotateCamera(0, 30, 0, 90);
    // The eye lies 10 from the cube's centre {0.5, 0.5, 0.5}. At 30 degrees up that is 10 * cos 30
    // = 5 * sqrt(3) back along x and 10 * sin 30 = 5 higher, so z is 5.5.
    EXPECT_TRUE(Near(Eye(0), {0.5 - 5 * std::sqrt(3), 0.5, 5.5}));
    Tsrn_Set_Rotation_Lock(0, 0, 1, 0, 0, 0);
    // The lock also binds angles set by a call: x keeps its 30 while z takes the new -90.
    Tsrn_RotateCamera(0, 90, 0, -90);
    EXPECT_TRUE(Near(CameraAngles(), {30, 0, -90}));
}

}  // namespace
}  // namespace tsrn::test
