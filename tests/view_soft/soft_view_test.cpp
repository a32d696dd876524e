/*
 * Checks the software view by building small models, painting them and reading the bitmap back,
 * either at the projection of a model point or as a count of pixels per colour. Loading a model
 * already paints it as wires, but a direct change to the camera, pens, tools or options shows up
 * after the next paint, so tests make such changes first and then call a paint function. Two tests
 * at the start cover the projection and the shared palette without the library's state.
 */
#include <map>

#include "core/state.h"
#include "platform/view_window.h"
#include "support/library_test.h"
#include "support/sample_models.h"
#include "support/scripted_user.h"
#include "view_soft/color_ramps.h"
#include "view_soft/view_base.h"
#include "view_soft/wireframe_paint.h"

namespace tsrn::test {
namespace {

using testing::UnorderedElementsAre;

constexpr int kRedPen = 1, kBluePen = 5;
// Odd sizes give the picture a true middle pixel, at 200, 150.
constexpr int kWidth = 401, kHeight = 301;
// Packed colours hold red in the lowest byte, so 0x0000ff is red and 0xff0000 is blue.
constexpr std::uint32_t kBlack = 0, kRed = 0x0000ff, kBlue = 0xff0000, kWhite = 0xffffff;

class SoftViewTest : public LibraryTest {
protected:
    SoftViewTest() { Tsrn_Size(kWidth, kHeight); }

    TTsrnBase& state() const { return *g_TsrnBase; }
    tag_VIEW_CAMERA& camera() const { return state().model().currentCamera(); }
    const TMy_Bitmap& picture() const { return state().GetSoftViewBitmap(); }

    // The layer has to exist already, because the result of Find is used at once.
    void SetPen(const char* layer, int pen) const { state().model().layers.Find(layer)->material.pen = pen; }

    /// A wide red slab, and a blue beam that pierces it from front to back.
    void BuildCrossingSolids() const {
        AddMesh("Slab", BoxMesh({-4, -1, -3}, {4, 1, 3}));
        AddMesh("Beam", BoxMesh({-1, -4, -1}, {1, 4, 1}));
        // The transfer ends before the pens are set, so callers have to paint again to see red and
        // blue.
        Tsrn_TransferDone();
        SetPen("Slab", kRedPen);
        SetPen("Beam", kBluePen);
    }

    // Projects with the camera as it is now but reads the picture as last painted. After moving
    // the camera, paint before calling this, or the pixel belongs to another view.
    PixelColor ColorAt(const Vec3& position) const {
        const tag_PROJECTED_POINT point = state().BuildViewMatrices().ProjectVertex(position);
        return picture().GetPixel(point.sx, point.sy);
    }

    /// How many pixels there are of each colour.
    std::map<std::uint32_t, int> Histogram(PixelRect area = {0, 0, kWidth, kHeight}) const {
        std::map<std::uint32_t, int> counts;
        for (int y = area.top; y < area.bottom; ++y) {
            for (int x = area.left; x < area.right; ++x) ++counts[picture().GetPixel(x, y).Packed()];
        }
        return counts;
    }
};

bool IsShadeOfRed(PixelColor color) {
    return color.red > 0 && color.green == 0 && color.blue == 0;
}
bool IsShadeOfBlue(PixelColor color) {
    return color.blue > 0 && color.green == 0 && color.red == 0;
}

TEST(Projection, PutsPointsWhereTheCameraSeesThem) {
    Projection projection{.viewport = {800, 600}};
    // Shifts points 10 units along y, the viewing depth. At depth 10 one unit covers 80 pixels, so
    // x 1 lands at 399 + 80 and z 2 at 299 - 160.
    projection.matrix[1][3] = 10;
    const auto pixel = [&](const Vec3& position) {
        const tag_PROJECTED_POINT point = projection.ProjectVertex(position);
        return std::pair(point.sx, point.sy);
    };
    EXPECT_EQ(pixel({1, 0, 0}), std::pair(479, 299));
    EXPECT_EQ(pixel({0, 0, 2}), std::pair(399, 139));
    // Here the depth is -10 + 10 = 0, which cannot be divided by; the point must land far outside
    // the 800 x 600 viewport.
    EXPECT_EQ(pixel({1, -10, 2}), std::pair(10'001, 10'002));
    // A fixed depth replaces each point's own, so depths 15 and 5 no longer change the scale.
    projection.parallelDepth = 10;
    EXPECT_EQ(pixel({1, 5, 0}), pixel({1, -5, 0}));
}

TEST(ColorRamps, ShareSlotsAndSurviveAFullPalette) {
    PenColorMap colors{};
    std::bitset<kPenCount> used;
    for (int pen = 1; pen <= 24; ++pen) {
        // The colours differ just in blue, from 255 down, so each pen asks for a ramp of its own
        // until the two exceptions below: pen 23 becomes black and pen 24 repeats pen 1.
        colors[pen] = {255, 255, static_cast<std::uint8_t>(256 - pen)};
        used.set(pen);
    }
    colors[23] = {};
    colors[24] = colors[1];
    const ColorRamps ramps(used, colors);
    EXPECT_EQ(ramps.shadeColors()[ramps.Shade(1, 0)], (Rgb8{79, 79, 79}));
    // The ramp of pen 21 ends at slot 254 and leaves no room for another, so pen 22 has to borrow
    // that slot.
    EXPECT_EQ(ramps.Shade(21, 1), 254);
    EXPECT_EQ(ramps.Shade(22, 1), 254) << "no room: the nearest colour";
    EXPECT_EQ(ramps.Shade(23, 0.5), 255);
    EXPECT_EQ(ramps.Shade(24, 0.5), ramps.Shade(1, 0.5));
}

TEST_F(SoftViewTest, WireframeIsInThePensAndIsSavedAtTheViewsSize) {
    BuildCrossingSolids();
    Tsrn_DrawWireframe();
    using testing::Key;
    EXPECT_THAT(Histogram(), UnorderedElementsAre(Key(kBlack), Key(kRed), Key(kBlue)));
    EXPECT_EQ(ColorAt({-4, -1, 3}).Packed(), kRed);

    Tsrn_PaintSolid();
    const PixelColor centre = picture().GetPixel(kWidth / 2, kHeight / 2);
    Tsrn_Write(TSRN_WRITE_BMP, Path("view.bmp").c_str(), 1);
    const std::string file = ReadFile("view.bmp");
    // Rows are padded to a multiple of 4 bytes: 401 * 3 = 1203 becomes 1204.
    constexpr std::size_t kHeaderSize = 54, kRowSize = (kWidth * 3 + 3) / 4 * 4;
    ASSERT_EQ(file.size(), kHeaderSize + kRowSize * kHeight);
    // Of 301 rows, row 150 is the middle one from either end, so the row order of the file does
    // not matter. Blue is the first byte of a pixel.
    EXPECT_EQ(static_cast<std::uint8_t>(file[kHeaderSize + kHeight / 2 * kRowSize + kWidth / 2 * 3]), centre.blue);
}

TEST_F(SoftViewTest, FlatModelIsSeenFromAboveAndKeepsItsCamera) {
    AddPolyline("Plan", {{0, 0, 0}, {8, 0, 0}, {8, 2, 0}}, true);
    Tsrn_TransferDone();
    EXPECT_EQ(camera().angles, (Vec3{90, 0, 0}));
    EXPECT_EQ(camera().target, (Vec3{4, 1, 0}));
    EXPECT_NEAR(camera().distance, 18.8185, 1e-3);

    // An angle that no default would give, so it survives the resize only if the camera is not set
    // up anew.
    camera().angles.z = 30;
    Tsrn_Size(200, 100);
    EXPECT_EQ(picture().Bounds(), (PixelRect{0, 0, 200, 100}));
    EXPECT_EQ(ColorAt({8, 2, 0}).Packed(), kWhite);
    EXPECT_EQ(camera().angles.z, 30);
}

TEST_F(SoftViewTest, AParallelProjectionShowsWhatLiesBehindItsEye) {
    AddMesh("Tower", BoxMesh({0, 0, 0}, {10, 10, 100}));
    AddMesh("Roof", BoxMesh({1, 1, 100}, {9, 9, 101}));
    Tsrn_TransferDone();
    SetPen("Tower", kRedPen);
    SetPen("Roof", kBluePen);
    Tsrn_ViewType(1);
    Tsrn_ViewTop();
    // The target is the middle of the model, at z 50.5. A distance of 200 puts the eye above
    // everything, 45 puts it at 95.5, below the roof, and 0.3 puts it inside the tower; the roof
    // must show each time.
    for (const double distance : {200.0, 45.0, 0.3}) {
        Tsrn_SetCameraDistance(distance);
        Tsrn_PaintSolid();
        EXPECT_TRUE(IsShadeOfBlue(picture().GetPixel(kWidth / 2, kHeight / 2))) << distance;
    }
}

TEST_F(SoftViewTest, ASinglePointIsSeen) {
    AddCloud("Point", {{3, 4, 5}});
    Tsrn_TransferDone();
    EXPECT_EQ(Histogram()[kWhite], 1);
    Tsrn_PaintSolid();
    EXPECT_EQ(Histogram()[kWhite], 1);
}

TEST_F(SoftViewTest, AFileIsShownAndABuiltModelForgetsTheLastImage) {
    const std::string obj = WriteFile("plan.obj", "v 0 0 0\nv 8 0 0\nv 8 0 2\nf 1 2 3\n");
    ASSERT_TRUE(Tsrn_Read(TSRN_READ_WAVEFRONT, obj.c_str(), 1));
    EXPECT_EQ(camera().angles, (Vec3{90, 0, 0}));
    EXPECT_EQ(Histogram().size(), 2u);

    Tsrn_Clear();
    // Imitates the state left by an earlier image import, which must not decide the camera of a
    // model that is built by calls.
    state().inputFormat = InputFormat::BitmapTo3d;
    BuildCube();
    EXPECT_EQ(camera().angles, Vec3{});
}

TEST_F(SoftViewTest, EscapeEndsOnePaintWithWhatWasDrawn) {
    BuildCrossingSolids();
    Tsrn_PaintSolid();
    const auto whole = Histogram();
    ScriptedUser user;
    // The paint is interrupted at its second check for Escape, after one solid has been drawn.
    user.escapeAtCheck = 2;
    Tsrn_PaintSolid();
    // Comparing two truth values with NE is an exclusive or: one solid must be there and the other
    // missing, whichever was drawn first.
    EXPECT_NE(IsShadeOfRed(ColorAt({3, -1, 2})), IsShadeOfBlue(ColorAt({0.5, -4, 0}))) << "only one of the solids";
    Tsrn_PaintSolid();
    EXPECT_EQ(Histogram(), whole);
}

TEST_F(SoftViewTest, SolidsHideEachOtherInEveryMode) {
    BuildCrossingSolids();
    camera().angles = {20, 0, 35};
    // The three bits run through all eight combinations of depth buffer, culling and view type.
    for (int modes = 0; modes < 8; ++modes) {
        SCOPED_TRACE(modes);
        Tsrn_WriteFlag(TSRN_OPTION_SOFT_VIEW_DEPTH_BUFFER, modes & 1);
        Tsrn_WriteFlag(TSRN_OPTION_VIEW_CULL_BACK_FACES, modes & 2);
        state().model().viewType = modes & 4;
        Tsrn_PaintSolid();
        // The slab's front is at y -1. At y -1.2 the side of the beam is still in the open, while
        // at -0.8 it is inside the slab, whose front covers it.
        EXPECT_TRUE(IsShadeOfBlue(ColorAt({-1, -1.2, 0}))) << "just before the beam enters the slab";
        EXPECT_TRUE(IsShadeOfRed(ColorAt({-1, -0.8, 0}))) << "just after";
        // The far part of the beam, behind the slab's back at y 1.
        EXPECT_TRUE(IsShadeOfRed(ColorAt({0, 3, 0})));
        EXPECT_NE(ColorAt({-2, -1, 2}), ColorAt({-2, 0, 3})) << "front and top are lit differently";
        EXPECT_EQ(picture().GetPixel(0, 0), (PixelColor{147, 175, 218}));
    }
}

TEST_F(SoftViewTest, FacesLeaveNoGapsBetweenThem) {
    AddMesh("Grid", GridMesh(37, 29));
    Tsrn_TransferDone();
    camera().angles = {70, 0, 25};
    // Coming four times closer makes the grid fill the picture. The outermost pixels stay
    // unpainted, so pixel 0, 0 still gives the background, and finding that colour further in
    // means a gap between faces.
    camera().distance /= 4;
    for (const int depthBuffer : {0, 1}) {
        Tsrn_WriteFlag(TSRN_OPTION_SOFT_VIEW_DEPTH_BUFFER, depthBuffer);
        Tsrn_PaintSolid();
        EXPECT_FALSE(Histogram({1, 1, kWidth - 1, kHeight - 2}).contains(picture().GetPixel(0, 0).Packed()));
    }
}

// Seen from the front, the sheet at z 0 has no area on the screen, yet its edge must still leave
// pixels.
TEST_F(SoftViewTest, AFaceSeenEdgeOnIsALine) {
    AddMesh("Sheet", {.vertices = {{0, 0, 0}, {4, 0, 0}, {2, 3, 0}}, .faces = {{0, 2, 1}}});
    Tsrn_TransferDone();
    Tsrn_ViewFront();
    for (const int depthBuffer : {0, 1}) {
        Tsrn_WriteFlag(TSRN_OPTION_SOFT_VIEW_DEPTH_BUFFER, depthBuffer);
        Tsrn_PaintSolid();
        EXPECT_NE(ColorAt({1, 0, 0}), picture().GetPixel(0, 0));
    }
}

TEST_F(SoftViewTest, ShadedPaintIsGreyWithOutlinesUnlessTheyAreOff) {
    constexpr std::uint32_t kOutline = 0x202020;
    BuildCrossingSolids();
    Tsrn_PaintShaded();
    // A point on the slab's front, clear of the beam. It is grey although the slab's pen is red.
    EXPECT_EQ(ColorAt({3, -1, -1}).Packed(), 0xf4f4f4u);
    EXPECT_TRUE(Histogram().contains(kOutline));
    Tsrn_WriteFlag(TSRN_OPTION_SOFT_VIEW_OUTLINE_SHADED_FACES, 0);
    Tsrn_PaintShaded();
    EXPECT_FALSE(Histogram().contains(kOutline));
}

TEST_F(SoftViewTest, WiresLeaveOutDiagonalsAndBackEdgesWhenAsked) {
    BuildCube();
    const Vec3 backCorner{1, 1, 0};
    camera().angles = {20, 0, 35};
    Tsrn_DrawWireframe();
    EXPECT_EQ(ColorAt(backCorner).Packed(), kWhite);
    Tsrn_WriteFlag(TSRN_OPTION_SOFT_VIEW_HIDE_BACK_EDGES, 1);
    Tsrn_DrawWireframe();
    EXPECT_EQ(ColorAt(backCorner).Packed(), kBlack);
    EXPECT_EQ(ColorAt({0, 0, 1}).Packed(), kWhite);

    // Seen straight from the front, the diagonals of the cube's faces cross this small square,
    // while the outer edges stay clear of it.
    const PixelRect middle{kWidth / 2 - 9, kHeight / 2 - 9, kWidth / 2 + 9, kHeight / 2 + 9};
    camera().angles = {};
    Tsrn_DrawWireframe();
    EXPECT_TRUE(Histogram(middle).contains(kWhite));
    Tsrn_MakeQuads();
    Tsrn_DrawWireframe();
    EXPECT_FALSE(Histogram(middle).contains(kWhite));

    for (int face = 0; face < Tsrn_FaceCount("Cube"); ++face) {
        std::array<int, 3> corners{};
        Tsrn_GetFace(face, "Cube", corners.data());
        // Rotating keeps the triangle and its winding but moves the diagonal to another position
        // among the three edges. It must show again, so hiding goes by an edge's position in the
        // face.
        std::ranges::rotate(corners, corners.begin() + 1);
        Tsrn_SetFace(face, "Cube", corners.data());
    }
    Tsrn_DrawWireframe();
    EXPECT_TRUE(Histogram(middle).contains(kWhite));
}

TEST_F(SoftViewTest, TripodStaysInItsCornerAndTheStageLiesOnTheGround) {
    BuildCube();
    Tsrn_WriteFlag(TSRN_OPTION_VIEW_SHOW_VIEW_AXES, 1);
    for (const Vec3& angles : {Vec3{}, Vec3{30, 0, 120}, Vec3{-80, 45, -60}}) {
        camera().angles = angles;
        Tsrn_DrawWireframe();
        EXPECT_GT(Histogram({15, kHeight - 85, 85, kHeight - 15})[kRed], 40);
        // Equal counts in the corner and in the whole picture prove that no red lies outside the
        // corner, whatever the angles.
        EXPECT_EQ(Histogram({15, kHeight - 85, 85, kHeight - 15})[kRed], Histogram()[kRed]);
    }
    camera().angles = {90, 0, 0};
    camera().distance = 10;
    Tsrn_WriteFlag(TSRN_OPTION_STAGE_SHOW, 1);
    Tsrn_PaintSolid();
    EXPECT_NE(ColorAt({3, 2, 0}), ColorAt({2.5, 2.5, 0}));
}

TEST_F(SoftViewTest, CameraInsideTheModelPaintsNothingOnTheBorder) {
    // Coordinates from 1e-5 to 1e9 in one model strain the clipping and projection, with the front
    // face a hair's breadth from the eye.
    AddMesh("Huge", BoxMesh({-1e9, -1e-5, -1e9}, {1e9, 1e9, 1e9}));
    AddPolyline("Through", {{0, 5, -1}, {0, -5, -1}});
    Tsrn_TransferDone();
    Tsrn_SetCameraViewPoint(0, 0, 0);
    Tsrn_SetCameraDistance(2e-5);
    for (const auto paint : {Tsrn_DrawWireframe, Tsrn_PaintSolid, Tsrn_PaintShaded}) {
        for (const int depthBuffer : {0, 1}) {
            Tsrn_WriteFlag(TSRN_OPTION_SOFT_VIEW_DEPTH_BUFFER, depthBuffer);
            paint();
            // A border row or column with a single colour has had nothing drawn across it.
            EXPECT_EQ(Histogram({0, 0, kWidth, 1}).size(), 1u);
            EXPECT_EQ(Histogram({kWidth - 1, 0, kWidth, kHeight}).size(), 1u);
        }
    }
    Tsrn_DrawWireframe();
    // The line has x 0 and so runs down the middle column. The row read is the last one above the
    // border.
    EXPECT_EQ(picture().GetPixel(kWidth / 2, kHeight - 2).Packed(), kWhite) << "the line that passes below the eye";
}

TEST_F(SoftViewTest, AlignModeShowsWhichSideFacesTheViewer) {
    Mesh inverted = BoxMesh({2, 0, 0}, {3, 1, 1});
    // Swapping two corners reverses the winding and turns the face's outside inwards.
    for (auto& face : inverted.faces) std::swap(face[1], face[2]);
    AddMesh("Inverted", inverted);
    BuildCube();
    state().model().tools.alignMode = state().model().tools.alignShowAll = true;
    state().UpdateView();
    EXPECT_EQ(ColorAt({0.2, 0, 0.5}).Packed(), kWhite);
    EXPECT_EQ(ColorAt({2.2, 0, 0.5}).Packed(), kRed);
}

TEST_F(SoftViewTest, ComparedLayersAreDrawnOverTheOthers) {
    constexpr std::uint32_t kGreen = 0x00ff00;
    // Both boxes are the same, so their wires coincide and the layer drawn last decides the
    // colour. Any other colour than green would mean the compared layer was covered.
    for (const char* layer : {"A", "B"}) AddMesh(layer, BoxMesh());
    Tsrn_TransferDone();
    state().model().tools.layerCompareMode = true;
    state().model().tools.targetLayer = state().model().layers.Find("A");
    Tsrn_DrawWireframe();
    EXPECT_THAT(Histogram(), UnorderedElementsAre(testing::Key(kBlack), testing::Key(kGreen)));
}

TEST_F(SoftViewTest, DragPreviewAndEditMarks) {
    BuildCube();
    TViewBase& view = state().engine<TViewBase>();
    view.PaintDragPreview();
    EXPECT_EQ(ColorAt({0, 0, 1}).Packed(), kWhite) << "the layer's box";
    EXPECT_EQ(ColorAt(camera().target).Packed(), kRed) << "the tripod";
    const int boxPixels = Histogram()[kWhite];
    Tsrn_UseWireframe(1);
    view.PaintDragPreview();
    // The cube fills its bounding box exactly, so its edges fall on the box's lines and the extra
    // white pixels come from the diagonals.
    EXPECT_GT(Histogram()[kWhite], boxPixels + 100) << "the diagonals too";

    constexpr std::uint32_t kYellow = 0x00ffff, kCyan = 0xffff00;
    state().model().tools.editLayer = state().model().layers.first();
    DrawWireframe(view.BeginFrame(state().colorMap),
                  {.grid = EditGrid{camera().target, 0.25}, .picking = true, .pickedVertex = Vec3{0, 0, 0}});
    // Marks are 3 x 3 pixels: one red for the picked corner and seven yellow for the cube's other
    // corners.
    EXPECT_EQ(Histogram()[kRed], 9);
    EXPECT_EQ(Histogram()[kYellow], 7 * 9);
    EXPECT_GT(Histogram()[kCyan], 100);
}

TEST_F(SoftViewTest, SuspendedPaintingLeavesThePicture) {
    BuildCube();
    // Loading the cube has painted it as wires, which is the picture that must survive.
    const auto wireframe = Histogram();
    Tsrn_WriteFlag(TSRN_OPTION_VIEW_PAINTING_SUSPENDED, 1);
    Tsrn_PaintSolid();
    EXPECT_EQ(Histogram(), wireframe);
    Tsrn_WriteFlag(TSRN_OPTION_VIEW_PAINTING_SUSPENDED, 0);
    Tsrn_Clear();
    EXPECT_EQ(Histogram().size(), 1u);
}

TEST_F(SoftViewTest, EveryPaintDrawsTheBoundingBoxUnlessAToolIsAtWork) {
    BuildCrossingSolids();
    Tsrn_SetCameraDistance(40);
    // This corner belongs to the box around both solids but to neither of them: the slab reaches
    // forward to y -1, and the beam is just 1 wide to each side. Something other than background
    // there must be the box.
    const auto boxShows = [&] { return ColorAt({4, -4, 3}) != picture().GetPixel(0, 0); };
    const std::function<void()> paints[] = {Tsrn_DrawWireframe, Tsrn_PaintSolid,
                                            [&] { state().engine<TViewBase>().PaintDragPreview(); }};
    for (const auto& paint : paints) {
        for (const auto& [on, aligning] : {std::pair(false, false), {true, false}, {true, true}}) {
            state().options.view.showBoundingBox = on;
            state().model().tools.alignMode = aligning;
            paint();
            EXPECT_EQ(boxShows(), on && !aligning) << &paint - paints;
        }
    }
}

TEST_F(SoftViewTest, ALineInAFaceIsSeenAndOneBehindItIsNot) {
    // Two lines lie in the slab's front face, one added before the slab and one after, so that the
    // order of drawing cannot decide whether they show. The third lies 0.1 behind the face.
    AddPolyline("Before", {{-3, -1, 1}, {3, -1, 1}});
    AddMesh("Slab", BoxMesh({-4, -1, -3}, {4, 1, 3}));
    AddPolyline("After", {{-3, -1, -1}, {3, -1, -1}});
    AddPolyline("Within", {{-3, -0.9, 0}, {3, -0.9, 0}});
    Tsrn_TransferDone();
    SetPen("Slab", kRedPen);
    for (const char* line : {"Before", "After", "Within"}) SetPen(line, kBluePen);
    for (const double turn : {0, 25}) {
        Tsrn_RotateCamera(0, 0, 0, turn);
        Tsrn_DrawWireframe();
        const int all = Histogram()[kBlue];
        Tsrn_PaintSolid();
        // Wires show all three equally long lines, while the solid must hide the one within, which
        // leaves two thirds of the blue. The tolerance of a twentieth is far below the third that
        // a wrongly shown or hidden line would change.
        EXPECT_NEAR(Histogram()[kBlue], all * 2 / 3, all / 20) << turn;
    }
}

TEST_F(SoftViewTest, AResizeChangesTheSizeAlone) {
    BuildCrossingSolids();
    // Moves the target away from the model's middle, so that fitting the view again on a resize
    // would be noticed.
    camera().target = {1, 2, 3};
    Tsrn_PaintShaded();
    state().form().SetStatusText("The host's text");
    const auto before = Histogram();
    Tsrn_Size(200, 100);
    Tsrn_Size(kWidth, kHeight);
    EXPECT_EQ(camera().target, (Vec3{1, 2, 3}));
    // The sizes match again, so equal counts also require that the resize repaints in the shaded
    // mode and not as wires.
    EXPECT_EQ(Histogram(), before);
    EXPECT_EQ(state().form().statusBar().text, "The host's text");
}

}  // namespace
}  // namespace tsrn::test
