/*
 * Applies moves, turns, mirrors and scalings through the Tsrn_ calls to a small box and compares
 * what the library then reports with fixed numbers. The table kCases feeds one parameterised test,
 * which checks bounds, volume, pivot and normals after a single call; the other tests cover
 * sequences of calls, cameras and lights. The model stays in the library between calls and must be
 * finished before a transform can act on it.
 */
#include "core/state.h"
#include "support/library_test.h"
#include "support/model_snapshot.h"

namespace tsrn::test {
namespace {

using Extents = std::array<double, 6>;
using TransformsTest = LibraryTest;

// Returns minimum and maximum in pairs, axis by axis: {1, 3, 2, 6, 3, 11} means X from 1 to 3, Y
// from 2 to 6, Z from 3 to 11.
Extents MinMax() {
    Extents extents;
    Tsrn_GetObjectMinMax(extents.data());
    return extents;
}

struct TransformCase {
    const char* name;
    void (*transform)();
    Extents extents;
    Point pivot;
};

// The box runs from (1, 2, 3) to (3, 6, 11), with its pivot at the first of these.
constexpr double kPoint[] = {10, 20, 30};
// Zero does not flatten: the Scale case expects Y to stay 2 to 6, while X doubles and Z triples to
// 9 to 33.
constexpr double kFactors[] = {2, 0, 3};
// Turns and mirrors keep the box's centre (2, 4, 7) in place. For XPlus, y becomes 11 - z and z
// becomes y + 3, so the pivot (1, 2, 3) lands on (1, 8, 5). Center subtracts its point, whereas
// MinXYZ puts the lower corner on it.
const TransformCase kCases[] = {
    {"Min000", Tsrn_SetObject_Min000, {0, 2, 0, 4, 0, 8}, {0, 0, 0}},
    {"MinXYZ", [] { Tsrn_SetObject_MinXYZ(kPoint); }, {10, 12, 20, 24, 30, 38}, {10, 20, 30}},
    {"Center", [] { Tsrn_SetObjectCenter(kPoint); }, {-9, -7, -18, -14, -27, -19}, {-9, -18, -27}},
    {"XYZCenter", Tsrn_SetObject_XYZCenter, {-1, 1, -2, 2, -4, 4}, {-1, -2, -4}},
    {"XYCenter", Tsrn_SetObject_XYCenter_ZNoChange, {-1, 1, -2, 2, 3, 11}, {-1, -2, 3}},
    {"XYCenterZ0", Tsrn_SetObject_XYCenter_Z0, {-1, 1, -2, 2, 0, 8}, {-1, -2, 0}},
    {"Z0", Tsrn_SetObject_XYNoChange_Z0, {1, 3, 2, 6, 0, 8}, {1, 2, 0}},
    {"Scale", [] { Tsrn_ScaleObject(kFactors); }, {2, 6, 2, 6, 9, 33}, {2, 2, 9}},
    {"MirrorX", Tsrn_MirrorObjectX, {1, 3, 2, 6, 3, 11}, {3, 2, 3}},
    {"MirrorY", Tsrn_MirrorObjectY, {1, 3, 2, 6, 3, 11}, {1, 6, 3}},
    {"MirrorZ", Tsrn_MirrorObjectZ, {1, 3, 2, 6, 3, 11}, {1, 2, 11}},
    {"XPlus", Tsrn_RotateObjectX_90Plus, {1, 3, 0, 8, 5, 9}, {1, 8, 5}},
    {"XMinus", Tsrn_RotateObjectX_90Minus, {1, 3, 0, 8, 5, 9}, {1, 0, 9}},
    {"YPlus", Tsrn_RotateObjectY_90Plus, {-2, 6, 2, 6, 6, 8}, {-2, 2, 8}},
    {"ZPlus", Tsrn_RotateObjectZ_90Plus, {0, 4, 3, 5, 3, 11}, {4, 3, 3}},
    {"Z180", Tsrn_RotateObjectZ_180, {1, 3, 2, 6, 3, 11}, {3, 6, 3}},
};

TEST_F(TransformsTest, CentersWhatIsLeftAfterADeletion) {
    void (*const deletions[])() = {
        [] { Tsrn_DeleteLayer("Lines"), Tsrn_DeleteLayer("Points"); },
        [] { Tsrn_Erase_Lines("Lines"), Tsrn_Erase_Clouds("Points"); },
        [] { Tsrn_Erase_All_Lines(), Tsrn_Erase_All_Clouds(); },
        [] { Tsrn_Erase_All_Clouds(), Tsrn_Erase_All_Lines(); },
    };
    for (const auto deleteAllButTheBox : deletions) {
        Tsrn_Clear();
        BuildBox();
        BuildLines();
        BuildPoints();
        deleteAllButTheBox();
        EXPECT_EQ(MinMax(), (Extents{1, 3, 2, 6, 3, 11}));
        Tsrn_SetObject_XYZCenter();
        EXPECT_EQ(MinMax(), (Extents{-1, 1, -2, 2, -4, 4}));
    }
}

// X gets NAN and Y infinity, and both axes keep their extents. Z is scaled by 1 and then moved by
// -1, from 3..11 to 2..10.
TEST_F(TransformsTest, ANumberThatIsNotFiniteLeavesItsAxisAlone) {
    BuildBox();
    const double values[] = {NAN, INFINITY, 1};
    Tsrn_ScaleObject(values);
    Tsrn_SetObjectCenter(values);
    EXPECT_EQ(MinMax(), (Extents{1, 3, 2, 6, 2, 10}));
}

class EachTransformTest : public LibraryTest, public testing::WithParamInterface<TransformCase> {};

TEST_P(EachTransformTest, MovesVerticesPivotsNormalsAndExtentsTogether) {
    AddMesh("Box", WithNormals(BoxMesh({1, 2, 3}, {3, 6, 11})));
    Point pivot{1, 2, 3};
    Tsrn_SetLayerPivotPoint("Box", pivot.data());
    Tsrn_TransferDone();

    GetParam().transform();

    const Extents& e = GetParam().extents;
    const ModelSnapshot model = Snapshot();
    EXPECT_TRUE(Near(MinMax(), e));
    EXPECT_TRUE(HasBounds(model, {e[0], e[2], e[4]}, {e[1], e[3], e[5]}));
    EXPECT_NEAR(model.volume(), (e[1] - e[0]) * (e[3] - e[2]) * (e[5] - e[4]), kTolerance);
    Tsrn_GetLayerPivotPoint("Box", pivot.data());
    EXPECT_TRUE(Near(pivot, GetParam().pivot));

    Point center;
    Tsrn_GetObjectCenter(center.data());
    // The product must be positive on all three axes, so the normals have to lean outward
    // diagonally at the corners. A plain face normal, with two zero components, would fail.
    for (const Triangle& triangle : model.triangles) {
        for (const Corner& corner : triangle) {
            for (int axis = 0; axis < 3; ++axis)
                ASSERT_GT(corner.normal[axis] * (corner.position[axis] - center[axis]), 0);
        }
    }
}

INSTANTIATE_TEST_SUITE_P(, EachTransformTest, testing::ValuesIn(kCases),
                         [](const auto& test) { return test.param.name; });

TEST_F(TransformsTest, FourQuarterTurnsRestoreTheModel) {
    BuildBox();
    const ModelSnapshot before = Snapshot();
    for (int turn = 0; turn < 4; ++turn) Tsrn_RotateObjectY_90Minus();
    EXPECT_TRUE(SameGeometry(Snapshot(), before));
}

// With flag 181 set, the half turn maps (x, y) to (-x, -y). The Z180 case, without it, leaves the
// extents as they were.
TEST_F(TransformsTest, PinnedRotationTurnsAboutTheOriginAndFlatteningZeroesZ) {
    BuildBox();
    Tsrn_WriteFlag(181, 1);
    Tsrn_RotateObjectZ_180();
    Tsrn_ZeroAll_Z();
    EXPECT_TRUE(Near(MinMax(), {-3, -1, -6, -2, 0, 0}));
}

// Both quarter turns go about the centre (2, 4, 7). Z first makes the half sizes (1, 2, 4) into
// (2, 1, 4), then X makes them (2, 4, 1). The other order would end with X from -2 to 6.
TEST_F(TransformsTest, ModelTakesOverTheTurnOfTheCamera) {
    BuildBox();
    g_TsrnBase->SetCameraView({90, 0, 90});
    Tsrn_RotateObjectXYZ();
    EXPECT_TRUE(Near(MinMax(), {0, 4, 0, 8, 6, 8})) << "about Z first, then about X";
    EXPECT_EQ(g_TsrnBase->model().mainCamera.angles, Vec3{});
}

TEST_F(TransformsTest, CamerasAndLightsTurnWithTheModel) {
    BuildBox();
    tag_OBJECT_DATA& model = g_TsrnBase->model();
    tag_SCENE_CAMERA& camera = model.sceneCameras.emplace_back();
    tag_SCENE_LIGHT& light = model.sceneLights.emplace_back();
    camera.position = light.position = {1, 2, 3};
    camera.viewDirection = light.direction = {1, 0, 0};

    Tsrn_RotateObjectZ_90Plus();

    for (const Vec3& position : {camera.position, light.position}) EXPECT_EQ(position, (Vec3{4, 3, 3}));
    for (const Vec3f& direction : {camera.viewDirection, camera.axes[0], light.direction})
        EXPECT_EQ(ToVec3(direction), (Vec3{0, 1, 0}));
}

TEST_F(TransformsTest, UnfinishedModelIsNeitherMeasuredNorMoved) {
    AddMesh("Box", BoxMesh({1, 2, 3}, {3, 6, 11}));
    // Comes before Tsrn_TransferDone and so has no effect: the extents read as zeros now and as
    // the unmoved box afterwards.
    Tsrn_SetObjectCenter(kPoint);
    EXPECT_EQ(MinMax(), Extents{});
    Tsrn_TransferDone();
    EXPECT_EQ(MinMax(), (Extents{1, 3, 2, 6, 3, 11}));
}

}  // namespace
}  // namespace tsrn::test
