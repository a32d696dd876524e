/*
 * Turns, moves and zooms cameras around a unit cube and checks what they then show. The fixture
 * builds the cube; each test drives the camera through Tsrn_ calls or by writing to the model
 * behind state(), then reads the outcome back from getters, projected points or pixels of a 120 by
 * 120 picture. Timer tests pump host events until the wanted pass is reached. The last test needs
 * no fixture, since it projects with a matrix of its own.
 */
#include "core/matrix.h"
#include "gl_view_test.h"
#include "view_gl/gl_projection.h"

namespace tsrn::test {
namespace {

using testing::DoubleNear;
using testing::ElementsAre;

class Camera : public GlViewTest {
protected:
    Camera() { BuildColoredCube(); }

    static std::array<double, 3> Angles() {
        std::array<double, 3> angles{};
        Tsrn_GetCameraAngles(&angles[0], &angles[1], &angles[2]);
        return angles;
    }

    static double Value(int (*getter)(double*)) {
        // A getter that writes nothing leaves -1, which none of the tests expects.
        double value = -1;
        getter(&value);
        return value;
    }

    // There is no time limit: the timer must already be running, or the loop does not end.
    static void PumpUntilPass(int pass) {
        while (state().viewTimerPass() < pass) TsrnHost_PumpEvents();
    }
};

TEST_F(Camera, TheFirstDistanceGoesByTheLargestSide) {
    const double ofUnitSide = 0.5 / std::tan(std::numbers::pi / 15);
    // The two corners span a box with the sides of size, so {4, 2, 0} must give 4 * 0.5 / tan 12°
    // = 9.41.
    for (const Point& size : {Point{1, 1, 1}, {4, 4, 1}, {1, 4, 1}, {4, 2, 0}}) {
        Tsrn_Clear();
        AddCloud("Corners", {{0, 0, 0}, size});
        Tsrn_TransferDone();
        EXPECT_NEAR(Value(Tsrn_GetCameraInitialDistance), std::ranges::max(size) * ofUnitSide, 1e-9);
    }
}

TEST_F(Camera, AParallelProjectionKeepsItsSizeAtAnyDepth) {
    const auto widthAt = [](double y) {
        const GlProjection view = state().OpenGlProjection();
        return view.Project({1, y, 0})->x - view.Project({0, y, 0})->x;
    };
    EXPECT_GT(widthAt(0), widthAt(1) * 1.3);
    Tsrn_ViewType(1);
    Tsrn_SetCameraDistance(10);
    // At distance 10 the 120 pixels show 10 units, hence 12 pixels for one unit.
    EXPECT_NEAR(widthAt(0), 12, 1e-9);
    EXPECT_EQ(CountPixels(GlPicture(), kRed), 12 * 12);
    state().ToggleViewType();
    EXPECT_GT(widthAt(0), widthAt(1));
}

TEST_F(Camera, AParallelProjectionShowsWhatLiesBehindItsEye) {
    constexpr PixelColor kCyan{0, 255, 255};
    Tsrn_ViewType(1);
    Tsrn_ViewTop();
    // The eye starts at z = 0.5 + distance. At 3 it is 2.5 above the picked top face, and centring
    // shortens the distance to that. At 0.5 and 0.01 it lies on or inside the cube, so no such
    // depth is left and the distance stays.
    for (const auto& [distance, afterCentring] : {std::pair(3.0, 2.5), {0.5, 0.5}, {0.01, 0.01}}) {
        Tsrn_SetCameraDistance(distance);
        EXPECT_EQ(PixelAt(GlPicture()), kCyan) << distance;
        const Vec3 point = state().PickLayer({70, 60}).value().point;
        EXPECT_NEAR(point.z, 1, 1e-4) << distance;
        state().CenterViewOnPoint({70, 60});
        EXPECT_LT(VectorLength(state().model().mainCamera.target - point), 1e-9);
        EXPECT_NEAR(Value(Tsrn_GetCameraDistance), afterCentring, 1e-4);
        Tsrn_SetCameraViewPoint(0.5, 0.5, 0.5);
    }
}

TEST_F(Camera, PanMovesTheModelByPixelsAndCentringUndoesIt) {
    for (const int openGl : {1, 0}) {
        Tsrn_WriteFlag(TSRN_OPTION_VIEW_OPENGL, openGl);
        Tsrn_RotateCamera(0, 50, 10, 30);
        const auto offset = [&] {
            const Vec3 centre = state().model().center;
            const Projection soft = state().BuildViewMatrices();
            const WindowPoint gl = state().OpenGlProjection().Project(centre).value();
            // Both branches count pixels from the middle of the picture and put the vertical part
            // into z.
            return openGl ? Vec3{gl.x - 60, 0, gl.y - 60} : soft.PixelOffset(soft.matrix * centre);
        };
        Tsrn_PanCamera(0, 20, 10);
        // The view moves by (20, 10), so the model moves the other way.
        EXPECT_NEAR(offset().x, -20, 1);
        EXPECT_NEAR(offset().z, -10, 1);
        Tsrn_CenterX();
        EXPECT_NEAR(offset().x, 0, 1);
        EXPECT_NEAR(offset().z, -10, 1);
        Tsrn_CenterZ();
        EXPECT_NEAR(offset().z, 0, 1);
        Tsrn_ZoomReset();
    }
}

TEST_F(Camera, CentringReachesACentreAtAnotherDepth) {
    for (const int openGl : {1, 0}) {
        Tsrn_WriteFlag(TSRN_OPTION_VIEW_OPENGL, openGl);
        const Vec3 centre = state().model().center;
        // The view point is off in depth too, by -4. Only x and z have to come back, as y is the
        // line of sight here.
        Tsrn_SetCameraViewPoint(centre.x + 3, centre.y - 4, centre.z + 2);
        Tsrn_CenterX();
        Tsrn_CenterZ();
        Vec3 seen;
        Tsrn_GetCameraViewPoint(&seen.x, &seen.y, &seen.z);
        EXPECT_NEAR(seen.x, centre.x, 1e-9);
        EXPECT_NEAR(seen.z, centre.z, 1e-9);
        Tsrn_ZoomReset();
    }
}

TEST_F(Camera, ZoomStepsShrinkNearTheTarget) {
    Tsrn_SetCameraInitialDistance(100);
    // The sign is dropped: 11 - 5 = 6 after the first step. Further in, the steps are 1; going
    // out, 4 + 1 = 5 and then 5 + 5 = 10.
    Tsrn_SetCameraDistance(-11);
    for (const double distance : {6, 5, 4}) {
        Tsrn_ZoomIn();
        EXPECT_NEAR(Value(Tsrn_GetCameraDistance), distance, 1e-9);
    }
    for (const double distance : {5, 10}) {
        Tsrn_ZoomOut();
        EXPECT_NEAR(Value(Tsrn_GetCameraDistance), distance, 1e-9);
    }
    Tsrn_SetCameraFieldOfView(1, 500);
    EXPECT_EQ(Value(Tsrn_GetCameraFieldOfView), 180);
    Tsrn_ZoomReset();
    EXPECT_EQ(Value(Tsrn_GetCameraDistance), 100);
    EXPECT_EQ(Value(Tsrn_GetCameraFieldOfView), 30);
}

TEST_F(Camera, LocksAndTheMouseModeHoldIt) {
    state().model().mainCamera.locks[1].locked = true;
    // The locked second angle ignores its 20, and 390 is wrapped to 30.
    Tsrn_RotateCamera(0, 10, 20, 390);
    EXPECT_THAT(Angles(), ElementsAre(10, 0, 30));
    Tsrn_ViewTop();
    // From here on the camera is held, so the angles of the top view, (90, 0, 0), outlast both the
    // front view and the turn.
    Tsrn_WriteFlag(TSRN_OPTION_MOUSE_MODE, 1);
    Tsrn_ViewFront();
    Tsrn_RotateCamera(1, 5, 5, 5);
    EXPECT_EQ(Tsrn_SetCameraDistance(3), 0);
    EXPECT_THAT(Angles(), ElementsAre(90, 0, 0));
}

TEST_F(Camera, OneTimerRevolvesOrSimulatesADrag) {
    Tsrn_Revolve_Camera_Start(0, 0, 0.00005, 0);
    EXPECT_FALSE(state().IsViewTimerRunning());
    Tsrn_Revolve_Camera_Start(40, 0, 0, 0.002);
    EXPECT_THAT(Angles(), ElementsAre(-40, 0, 0));
    // Pass n shows n - 1 steps: five of -40 make -200, kept as 160, and in the drag below three of
    // 5 make 15. The second wait relies on the count starting afresh, since a count left at 6
    // would end it at once.
    PumpUntilPass(6);
    EXPECT_THAT(Angles(), ElementsAre(160, 0, 0));

    Tsrn_ViewFront();
    Tsrn_Rotate_Camera_Simulation_Start(5, 0, 0.002);
    PumpUntilPass(4);
    EXPECT_THAT(Angles(), ElementsAre(DoubleNear(0, 1e-9), DoubleNear(0, 1e-9), DoubleNear(15, 1e-9)));
    // Clearing must stop the timer, or the next loop does not end.
    Tsrn_Clear();
    while (state().IsViewTimerRunning()) TsrnHost_PumpEvents();
}

TEST_F(Camera, ARoamingCameraLooksFromItsEye) {
    tag_VIEW_CAMERA& camera = state().model().roamingCameras.emplace_back();
    camera.kind = tag_VIEW_CAMERA::Kind::Roaming;
    camera.pose = {.eye = {5, 0.5, 0.5}, .target = {0, 0.5, 0.5}};
    camera.distance = camera.initialDistance = camera.maximumDistance = 5;
    state().model().cameraIndex = 1;
    EXPECT_EQ(PixelAt(GlPicture()), kBlue);
    EXPECT_GT(state().OpenGlProjection().Project({1, 0.5, 1})->y, 70);

    camera.minimumDistance = 2;
    // The limits are two bits: 1 applies the minimum of 2, 2 the maximum of 5, and 3 both.
    for (const auto& [limits, low, high] : {std::tuple(1, 2, 9), {2, 1, 5}, {3, 2, 5}}) {
        Tsrn_WriteFlag(TSRN_OPTION_VIEW_DISTANCE_LIMITS, limits);
        Tsrn_SetCameraDistance(1);
        EXPECT_EQ(Value(Tsrn_GetCameraDistance), low);
        Tsrn_SetCameraDistance(9);
        EXPECT_EQ(Value(Tsrn_GetCameraDistance), high);
    }
}

TEST_F(Camera, LayerBoundsAreMeasuredOnRequest) {
    std::array<int, 5> counts{};
    std::array<double, 6> bounds{};
    EXPECT_EQ(Tsrn_Get_Layer_MinMax("side1", counts.data(), bounds.data()), 1);
    EXPECT_THAT(counts, ElementsAre(0, 0, 4, 0, 2));
    // Bounds come as a minimum and a maximum for x, y and z in turn, so this is a flat face at y =
    // 1.
    EXPECT_THAT(bounds, ElementsAre(0, 1, 1, 1, 0, 1));
    EXPECT_EQ(Tsrn_Get_Layer_MinMax("none", counts.data(), bounds.data()), 0);
    EXPECT_THAT(bounds, testing::Each(0));
}

TEST(GlProjection, FindsThePointUnderAPixelAtTheDepthOfAnother) {
    const GlProjection view{Matrix4(), Frustum::Perspective(90, {100, 100}, 1, 100), {100, 100}};
    // At depth 10 a view of 90 degrees reaches 10 to each side, so column 75 lies at (75 - 50) /
    // 50 * 10 = 5 and row 0 at the top, 10.
    const std::optional<Vec3> point = view.PointAtSameDepth({0, 0, -10}, {75, 0});
    ASSERT_TRUE(point);
    EXPECT_NEAR(point->x, 5, 1e-6);
    EXPECT_NEAR(point->y, 10, 1e-6);
    EXPECT_NEAR(point->z, -10, 1e-6);
    EXPECT_FALSE(view.PointAtSameDepth({0, 0, -10}, {50, 50}));
}

}  // namespace
}  // namespace tsrn::test
