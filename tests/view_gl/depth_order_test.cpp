// What lies in a face is seen, and what lies behind one is not.
#include "gl_view_test.h"
#include "processing/triangulation/outline_faces.h"
#include "support/view_user.h"

namespace tsrn::test {
namespace {

constexpr Color kRedColor{1, 0, 0};
constexpr Point kNowhere{};

/// Each puts something red into the plane at that y, across the middle of the wall.
void AddMeasureLine(double y) {
    const Point start{-0.5, y, -0.3}, end{0.5, y, 0.3};
    Tsrn_WriteFlag(TSRN_OPTION_VIEW_SHOW_MEASURE_LINES, 1);
    Tsrn_MeasureList_Add_Item("Line", 1, 0, 0, 1, kRedColor.data(), start.data(), end.data(), kNowhere.data(),
                              kNowhere.data());
}

void AddBillboard(double y) {
    // The bytes run blue, green, red, alpha.
    const unsigned char red[] = {0, 0, 255, 255};
    const Point middle{0, y, 0};
    Tsrn_WriteFlag(TSRN_OPTION_VIEW_SHOW_BILLBOARDS, 1);
    Tsrn_Measure_Billboard_Add_Item("Sign", red, 1, 1, 1, TSRN_PIVOT_CENTER, 1, 1, 1, 0, kRedColor.data(), 0, 0.5,
                                    kNowhere.data(), middle.data(), kNowhere.data());
}

void AddOutline(double y) {
    AddPolyline("Mark", {{-0.5, y, -0.3}, {0.5, y, 0.3}});
    SetDiffuse("Mark", kRedColor);
    Tsrn_TransferDone();
}

void AddPoints(double y) {
    AddCloud("Mark", {{-0.5, y, -0.3}, {0, y, 0.1}, {0.5, y, 0.3}});
    SetDiffuse("Mark", kRedColor);
    Tsrn_TransferDone();
}

void AddDetail(double y) {
    AddMesh("Mark", WallMesh(y, 0.3));
    Tsrn_TransferDone();
    tag_LAYER_DATA& layer = *g_TsrnBase->model().layers.Find("Mark");
    // With a black diffuse colour, the red that is counted can come from secondColor only.
    layer.material = {.diffuseColor = {}, .secondColor = {1, 0, 0}};
    for (tag_DXF_DATA& record : layer.records()) record.entityCode = kDetailEntityCode;
    // The layer was edited directly and not through a Tsrn_ call, so the model has to be told that
    // everything needs a refresh.
    g_TsrnBase->model().refreshFlag = Refresh::Everything;
}

class DepthOrder : public GlViewTest {
protected:
    static void BuildWall() {
        Tsrn_Clear();
        // Emptied explicitly, so that a sign from an earlier round cannot add red pixels to this
        // one.
        state().model().billboards.clear();
        AddWall("Wall", {0, 0, 1});
        Tsrn_TransferDone();
    }

    // Sets both the angles and the projection on each call, so the result does not depend on the
    // round before. A turn of 50 also tilts the view by 25.
    static int RedPixels(double turn, bool parallel) {
        Tsrn_RotateCamera(0, turn / 2, 0, turn);
        state().model().viewType = parallel;
        return CountPixels(GlPicture(), kRed);
    }
};

// Each mark is drawn twice in the plane of the wall, with the wall and then with the wall switched
// off, and the second count is the measure for the first. Seen head on, the wall may not take a
// single pixel; turned, it may take up to a third, so 90 pixels alone require at least 60. Then
// the mark moves behind the wall and must vanish completely.
TEST_F(DepthOrder, WhatLiesInAFaceIsSeenAndWhatLiesJustBehindItIsNot) {
    const std::pair<const char*, void (*)(double)> marks[] = {{"measure line", AddMeasureLine},
                                                              {"billboard", AddBillboard},
                                                              {"outline", AddOutline},
                                                              {"points", AddPoints},
                                                              {"detail", AddDetail}};
    for (const auto& [name, add] : marks) {
        for (const auto& [turn, parallel] : {std::pair(0, false), {0, true}, {50, false}, {50, true}}) {
            SCOPED_TRACE(testing::Message() << name << " turned by " << turn << (parallel ? ", parallel" : ""));
            BuildWall();
            add(0);
            const int inFace = RedPixels(turn, parallel);
            state().model().layers.Find("Wall")->output = false;
            const int alone = RedPixels(turn, parallel);
            EXPECT_GT(alone, 0);
            EXPECT_GE(inFace, turn == 0 ? alone : alone * 2 / 3) << "a slanting face cuts into what is wide";

            BuildWall();
            // Depth changes within each pixel of a slanting face, so hiding is demanded there only
            // from a wider gap.
            add(turn == 0 ? 0.03 : 0.1);
            EXPECT_EQ(RedPixels(turn, parallel), 0);
        }
    }
}

TEST_F(DepthOrder, ARoamingCameraSeesTheGroundAtItsFeetAndTheHorizonWhereverItsTargetLies) {
    AddMesh("Ground",
            {.vertices = {{-5e3, 0, 0}, {-5e3, 1e4, 0}, {5e3, 1e4, 0}, {5e3, 0, 0}}, .faces = {{0, 1, 2}, {0, 2, 3}}});
    // The hill stands 100 units in front of the red line, at a distance of 9000, so the depth
    // values must still tell the two apart there.
    AddWall("Hill", {0, 0, 1}, 9000, 2000);
    AddPolyline("Behind", {{-1000, 9100, 100}, {1000, 9100, 1000}});
    SetDiffuse("Behind", kRedColor);
    Tsrn_TransferDone();
    state().model().layers.Find("Ground")->material = {.diffuseColor = {}, .secondColor = {0, 1, 0}};
    Tsrn_Add_Roaming_Cameras(1);
    Tsrn_Switch_OGL_Camera(1);
    const Point eye{0, 0, 1.7}, up{0, 1, 0};
    // The target distance covers eight orders of magnitude. If the near and far limits simply
    // followed it, the ground close to the eye or the distant hill would be cut off.
    for (const double distance : {0.01, 1.0, 100.0, 1e4, 1e6}) {
        Tsrn_Set_Roaming_Data(1, eye.data(), Point{0, distance, 1.7}.data(), up.data());
        const TMy_Bitmap picture = GlPicture();
        EXPECT_EQ(PixelAt(picture, 0.5, 0.99), kGreen) << distance;
        EXPECT_EQ(PixelAt(picture, 0.5, 0.45), kBlue) << distance;
        EXPECT_EQ(CountPixels(picture, kRed), 0) << distance;
    }
}

TEST_F(DepthOrder, APartFarAwayHidesNothingFromARoamingCamera) {
    BuildColoredCube();
    // This one triangle stretches the bounds of the model to millions of units, while the cube's
    // front face is only 2 units from the eye.
    AddMesh("Stray", {.vertices = {{5e6, 4e6, 0}, {5e6, 4e6, 1}, {5e6, 5e6, 0}}, .faces = {{0, 1, 2}}});
    Tsrn_TransferDone();
    Tsrn_Add_Roaming_Cameras(1);
    Tsrn_Switch_OGL_Camera(1);
    const Point eye{0.5, -2, 0.5}, up{0, 1, 0};
    for (const double distance : {0.1, 1.0, 2.5}) {
        Tsrn_Set_Roaming_Data(1, eye.data(), Point{0.5, distance - 2, 0.5}.data(), up.data());
        EXPECT_EQ(PixelAt(GlPicture()), kRed) << distance;
    }
}

TEST_F(DepthOrder, OutlinesFarAwayThatTakeTurnsWithNearOnesHideNothingFromARoamingCamera) {
    const Point eye{0.5, -2, 0.5}, target{0.5, 0, 0.5}, up{0, 1, 0};
    // Every second outline, and every third dozen.
    for (const auto& [inRow, rows] : {std::pair(1, 2), {12, 3}}) {
        Tsrn_Clear();
        BuildColoredCube();
        Tsrn_CreateLayer("Plots");
        for (int plot = 0; plot < 2400; ++plot) {
            // For {12, 3}, plots 12 to 23 give 12 / 12 % 3 = 1 and lie far away, while plots 0 to
            // 11 and 24 to 35 lie near. Near and far outlines thus share one layer, in short runs
            // as well as one by one.
            const double y = plot / inRow % rows == 1 ? 5e6 : 0;
            const Point corners[] = {{0, y, 0}, {1, y, 0}, {1, y + 1, 0}};
            // Takes the three points as one run of nine doubles, starting at the first corner.
            Tsrn_Set_2D_Outline("Plots", 3, corners[0].data(), 1);
        }
        Tsrn_TransferDone();
        Tsrn_Add_Roaming_Cameras(1);
        Tsrn_Switch_OGL_Camera(1);
        Tsrn_Set_Roaming_Data(1, eye.data(), target.data(), up.data());
        EXPECT_EQ(PixelAt(GlPicture()), kRed) << inRow;
    }
}

TEST_F(DepthOrder, OfEqualFacesThoseOfTheLayerThatWasMadeFirstAreSeen) {
    AddWall("Front", {1, 0, 0});
    // Both walls lie in the same plane. By name this one would come first, so red shows that the
    // order of creation decides.
    AddWall("Back", {0, 0, 1});
    Tsrn_TransferDone();
    const TMy_Bitmap picture = GlPicture();
    EXPECT_GT(CountPixels(picture, kRed), 0);
    EXPECT_EQ(CountPixels(picture, kBlue), 0);
}

TEST_F(DepthOrder, AFinishedMeasurementStaysWithItsMarkers) {
    BuildWall();
    Tsrn_WriteFlag(TSRN_OPTION_MOUSE_MODE, 1);
    DragThrough({{30, 60}, {60, 60}, {90, 60}});
    const TMy_Bitmap picture = GlPicture();
    // The drag leaves a magenta marker where it began and a cyan one where it ended, with the red
    // line between them; the wall may hide none of the three.
    EXPECT_EQ(picture.GetPixel(30, 60), (PixelColor{255, 0, 255}));
    EXPECT_EQ(picture.GetPixel(60, 60), kRed);
    EXPECT_EQ(picture.GetPixel(90, 60), (PixelColor{0, 255, 255}));
}

TEST_F(DepthOrder, ALineInAFaceCanBePicked) {
    BuildWall();
    AddMeasureLine(0);
    state().model().measureLines[0].width = 4;
    // The expected 0 is the index of the line in measureLines.
    EXPECT_EQ(state().PickOverlay(PickKind::MeasureLine, {60, 60}), 0);
}

TEST_F(DepthOrder, AFlatModelCoversTheStage) {
    AddMesh("Floor", {.vertices = {{-1, -1, 0}, {0, 1, 0}, {1, -1, 0}}, .faces = {{0, 1, 2}}});
    SetDiffuse("Floor", kRedColor);
    Tsrn_TransferDone();
    // Counted before the stage is switched on, since the floor lies in the stage's plane and must
    // lose no pixel to it, plain or checkered.
    const int alone = CountPixels(GlPicture(), kRed);
    Tsrn_SetStageGrid(0.3, 3, 3, 0, 0);
    Tsrn_WriteFlag(TSRN_OPTION_STAGE_SHOW, 1);
    for (const int checkered : {0, 1}) {
        Tsrn_WriteFlag(TSRN_OPTION_STAGE_CHECKERED, checkered);
        EXPECT_EQ(CountPixels(GlPicture(), kRed), alone) << checkered;
    }
}

}  // namespace
}  // namespace tsrn::test
