/*
 * Draws small models off screen and compares single pixels or counts of one colour with what the
 * render mode, material, texture, light or overlay should give. Most tests build walls or a cube,
 * change one setting, take a picture with GlPicture and sample it with PixelAt, whose positions
 * are fractions of the width and height measured from the top left. Settings last until they are
 * changed, so later steps of a test build on earlier ones. Opaque colours are mostly compared
 * exactly, blended ones through IsAbout. Snapshots starts without OpenGL, to see the calls fail
 * first.
 */
#include "gl_view_test.h"
#include "platform/gl_context.h"
#include "support/sample_landscape.h"
#include "support/scripted_user.h"
#include "view_gl/renderer.h"
#include "view_gl/scene/gl_frame.h"

namespace tsrn::test {
namespace {

using Snapshots = LibraryTest;
using GlDrawing = GlViewTest;

// Blending and lighting round differently, so each channel may be off by 2: half of 255 passes as
// 127 or as 128.
MATCHER_P(IsAbout, color, "") {
    return std::abs(arg.red - color.red) <= 2 && std::abs(arg.green - color.green) <= 2 &&
           std::abs(arg.blue - color.blue) <= 2;
}

// The mode stays set, so a plain GlPicture() afterwards still draws in it.
TMy_Bitmap PictureInMode(int mode) {
    Tsrn_WriteFlag(TSRN_OPTION_VIEW_RENDER_MODE, mode);
    return GlPicture();
}

TEST_F(Snapshots, NeedOpenGlAndThenShowTheFileUpright) {
    WriteFile("two.mtl", "newmtl near\nKd 1 0 0\nnewmtl far\nKd 0 1 0\n");
    // The red quad fills only the upper half and lies 0.1 in front of the green one, which fills
    // both halves. Red above green therefore shows that the picture is upright and the nearer quad
    // wins.
    const std::string obj = WriteFile("two.obj",
                                      "mtllib two.mtl\nv -1 0 0\nv 1 0 0\nv 1 1 0\nv -1 1 0\n"
                                      "v -1 -1 -.1\nv 1 -1 -.1\nv 1 1 -.1\nv -1 1 -.1\n"
                                      "usemtl near\nf 1 2 3 4\nusemtl far\nf 5 6 7 8\n");
    ASSERT_TRUE(Tsrn_Read(TSRN_READ_WAVEFRONT, obj.c_str(), 1));
    std::uint8_t pixel[4] = {9, 9, 9, 9};
    float light[4];
    // Before there is a GL view the snapshot answers -1, and the thumbnail and the light answer 0.
    EXPECT_EQ(Tsrn_Get_OGL_Snapshot(pixel, 1, 1), -1);
    EXPECT_EQ(Tsrn_Save_Thumbnail_Image(Path("t.png").c_str(), 64, 48), 0);
    EXPECT_EQ(Tsrn_Set_OGL_Directional_Light(0, 1, light, light, light, light), 0);

    StartGlView();
    const TMy_Bitmap picture = GlPicture(640, 480);
    EXPECT_EQ(PixelAt(picture, 0.5, 0.3), kRed);
    EXPECT_EQ(PixelAt(picture, 0.5, 0.7), kGreen);
    EXPECT_EQ(PixelAt(picture, 0, 0), kGlBackground);

    TMy_Bitmap thumbnail;
    ASSERT_EQ(Tsrn_Save_Thumbnail_Image(Path("t.png").c_str(), 640, 480), 1);
    ASSERT_TRUE(g_TsrnBase->LoadTextureImage(Path("t.png"), thumbnail));
    // The pixel bytes are compared directly, so both bitmaps need the same format.
    thumbnail.SetPixelFormat(BitmapFormat::pf24bit);
    EXPECT_TRUE(std::ranges::equal(thumbnail.pixels(), picture.pixels()));

    EXPECT_EQ(Tsrn_Get_OGL_Snapshot(pixel, 0, 1), 0);
    // The size must be refused before anything is written, as the buffer holds a single pixel. An
    // empty size gives 0, one that is too large gives -6.
    EXPECT_EQ(Tsrn_Get_OGL_Snapshot(pixel, 1 << 30, 1 << 30), -6);
    for (tag_LAYER_DATA& layer : g_TsrnBase->model().layers) layer.output = false;
    EXPECT_EQ(PixelAt(GlPicture()), kGlBackground);
    Tsrn_Clear();
    EXPECT_EQ(Tsrn_Get_OGL_Snapshot(pixel, 1, 1), 1);
    // Without a model the background comes with alpha 0. The bytes held 9 at first, so this also
    // shows that they were written.
    EXPECT_THAT(pixel, testing::ElementsAre(51, 51, 102, 0));
}

// At 4,000,000 a single-precision number moves in steps of 0.25 and at 5,000,000 in steps of 0.5,
// too coarse for a cube with sides of 1. The far cube can match the near one only if the large
// offset is taken out before precision is lost.
TEST_F(GlDrawing, AModelKeepsItsShapeFarFromTheOrigin) {
    Tsrn_WriteFlag(TSRN_OPTION_VIEW_SHOW_VIEW_AXES, 1);
    const auto pictureOfCubeAt = [this](double x, double y, const char* rest = "") {
        std::string cube;
        // The bits of i choose the corner: i = 5 gives x + 1, y and a height of 1.
        for (int i = 0; i < 8; ++i) cube += fmt::format("v {} {} {}\n", x + (i & 1), y + (i >> 1 & 1), i >> 2);
        cube += "f 1 3 4 2\nf 5 6 8 7\nf 1 2 6 5\nf 3 7 8 4\nf 1 5 7 3\nf 2 4 8 6\n";
        cube += rest;
        EXPECT_TRUE(Tsrn_Read(TSRN_READ_WAVEFRONT, WriteFile("cube.obj", cube).c_str(), 1));
        Tsrn_RotateCamera(0, 20, 0, -35);
        // Drawn once before the camera is set, so the picture that is compared is not the first
        // one of a freshly read model.
        GlPicture();
        Tsrn_SetCameraInitialDistance(4);
        Tsrn_SetCameraDistance(4);
        // The file's y is the model's z and its z becomes -y, so the cube's centre is (x + 0.5,
        // -0.5, y + 0.5).
        Tsrn_SetCameraViewPoint(x + 0.5, -0.5, y + 0.5);
        return GlPicture();
    };
    const TMy_Bitmap near = pictureOfCubeAt(0, 0);
    // Alone, and in a model that reaches back to the origin.
    for (const char* rest : {"", "v 0 0 0\nv 0 0 1\nv 0 1 0\nf 9 10 11\n"}) {
        const TMy_Bitmap far = pictureOfCubeAt(4'000'000, 5'000'000, rest);
        int changed = 0;
        for (int i = 0; i < 120 * 120; ++i) {
            changed += near.GetPixel(i % 120, i / 120) != far.GetPixel(i % 120, i / 120);
        }
        EXPECT_LE(changed, 5) << rest;
    }
}

TEST_F(GlDrawing, RenderModes) {
    constexpr PixelColor kFill{147, 175, 218}, kEdge{230, 230, 230};
    AddWall("Wall", {1, 0, 0});
    Tsrn_TransferDone();
    struct Case {
        int mode;
        PixelColor inside;
        PixelColor line;
    };
    for (const auto& [mode, inside, line] :
         {Case{1, kGlBackground, kRed}, Case{2, kGlBackground, kWhite}, Case{3, kFill, kWhite},
          Case{4, kGlBackground, kRed}, Case{5, kFill, kRed}, Case{6, kRed, kEdge}, Case{7, kRed, kRed},
          Case{9, kRed, kEdge}, Case{10, kGlBackground, kGlBackground}}) {
        const TMy_Bitmap picture = PictureInMode(mode);
        // The diagonal of the wall runs through the middle of the picture, so the sample is taken
        // beside it.
        EXPECT_EQ(PixelAt(picture, 0.3, 0.5), inside) << mode;
        EXPECT_GT(CountPixels(picture, line), 300) << mode;
    }
    // The two triangles share two corners, which leaves four points of 2 by 2 pixels.
    EXPECT_EQ(CountPixels(PictureInMode(0), kRed), 4 * 4);

    const int withDiagonal = CountPixels(PictureInMode(4), kRed);
    Tsrn_MakeQuads();
    // Still in mode 4. Joining the triangles into a quad removes the diagonal from the wires,
    // while the filled wall keeps its 96 by 96 pixels.
    EXPECT_LT(CountPixels(GlPicture(), kRed), withDiagonal - 50);
    EXPECT_EQ(CountPixels(PictureInMode(7), kRed), 96 * 96);
}

TEST_F(GlDrawing, OnlySmoothModesUseTheNormalsAndLightsChangeTheShade) {
    AddMesh("Box", WithNormals(BoxMesh()));
    Tsrn_TransferDone();
    EXPECT_EQ(PixelAt(PictureInMode(7)), kWhite);
    EXPECT_THAT(PixelAt(PictureInMode(8)), IsAbout(PixelColor{147, 147, 147}));

    ASSERT_TRUE(state().PickLayer({60, 60}));
    // A green of 7 saturates even on a face that receives only a seventh of the light, so the
    // result is exactly full green.
    const Color none{}, green{0, 7, 0}, front{0, 0, 1};
    // Lights count from 0 to 7, so 8 is refused.
    EXPECT_EQ(Tsrn_Set_OGL_Directional_Light(8, 1, none.data(), green.data(), none.data(), front.data()), 0);
    EXPECT_EQ(Tsrn_Set_OGL_Directional_Light(0, 1, none.data(), green.data(), none.data(), front.data()), 1);
    EXPECT_EQ(PixelAt(PictureInMode(7)), kGreen);
}

TEST_F(GlDrawing, TheHalvesOfAQuadShowWhatEachOfThemHas) {
    Mesh wall = WallMesh(0);
    wall.colors.assign(3, {1, 0, 0, 1});
    // resize keeps the three red entries and fills only the new ones, so the first triangle is red
    // and the second green.
    wall.colors.resize(6, {0, 1, 0, 1});
    AddMesh("Wall", wall);
    Tsrn_TransferDone();
    Tsrn_MakeQuads();
    TMy_Bitmap picture = PictureInMode(7);
    EXPECT_EQ(PixelAt(picture, 0.4, 0.4), kRed);
    EXPECT_EQ(PixelAt(picture, 0.6, 0.6), kGreen);

    constexpr int kNowhere[] = {0, 0, 0};
    // With its three corners on the same vertex the second triangle has no area. Its half of the
    // quad must then stay empty, although the faces were joined before.
    Tsrn_SetFace(1, "Wall", kNowhere);
    picture = PictureInMode(7);
    EXPECT_EQ(PixelAt(picture, 0.4, 0.4), kRed);
    EXPECT_EQ(PixelAt(picture, 0.6, 0.6), kGlBackground);
}

TEST_F(GlDrawing, VertexColorsLinesAndPointsShowExceptInOneColorModes) {
    Mesh wall = WallMesh(0);
    wall.colors.assign(6, {0, 0, 1, 1});
    AddMesh("Wall", wall);
    // The line and the point lie 0.1 in front of the wall, so it cannot cover them.
    AddPolyline("Line", {{-1, -0.1, 0.5}, {1, -0.1, 0.5}});
    SetDiffuse("Line", {1, 0, 0});
    AddCloud("Point", {{0, -0.1, -0.5}});
    SetDiffuse("Point", {0, 1, 0});
    Tsrn_TransferDone();
    const TMy_Bitmap picture = GlPicture();
    EXPECT_EQ(PixelAt(picture), kBlue);
    EXPECT_GT(CountPixels(picture, kRed), 80);
    EXPECT_EQ(CountPixels(picture, kGreen), 4);
    const TMy_Bitmap wires = PictureInMode(2);
    // White and background add up to the whole picture, so no other colour is left in this mode.
    EXPECT_EQ(CountPixels(wires, kWhite) + CountPixels(wires, kGlBackground), 120 * 120);
}

TEST_F(GlDrawing, FacesWithoutColorsFollowTheLayersColor) {
    Mesh wall = WallMesh(0);
    wall.colors.assign(6, {0, 0, 1, 1});
    AddMesh("Wall", wall);
    Tsrn_TransferDone();
    tag_LAYER_DATA& layer = *state().model().layers.first();
    // Only the first triangle keeps its vertex colours; the second has to use the layer's.
    layer.firstRecord()->faces[1].hasColors = false;
    for (const auto& [color, pixel] : {std::pair(Rgb{1, 0, 0}, kRed), {{0, 1, 0}, kGreen}}) {
        // Written straight into the material with no request for a refresh, so the layer's colour
        // may not be frozen into what was compiled for the first picture.
        layer.material.diffuseColor = color;
        EXPECT_EQ(PixelAt(GlPicture(), 0.3, 0.3), kBlue);
        EXPECT_EQ(PixelAt(GlPicture(), 0.7, 0.7), pixel);
    }
}

TEST_F(GlDrawing, OverlaysAndRenderWareSampling) {
    AddWall("Wall", {1, 1, 1});
    Tsrn_TransferDone();
    Tsrn_WriteFlag(TSRN_OPTION_VIEW_USE_RWX_MATERIALS, 1);
    // With no sampling set the wall is reduced to its four corners of 4 pixels each, 16 in total.
    state().model().layers.first()->material.geometrySampling = {};
    EXPECT_EQ(CountPixels(GlPicture(), kGlBackground), 120 * 120 - 4 * 4) << "only the corners";

    state().options.view.pinnedCenter = state().options.view.pinToFixedCenter = true;
    state().AddLassoPoint({10, 5});
    state().AddLassoPoint({60, 5});
    const TMy_Bitmap picture = GlPicture();
    // This pixel lies on the line between the two lasso points. Its colour is neither kRed nor
    // kBlue, so it adds nothing to the two counts that follow.
    EXPECT_EQ(picture.GetPixel(30, 5), (PixelColor{173, 90, 90}));
    EXPECT_GT(CountPixels(picture, kRed), 5);
    EXPECT_GT(CountPixels(picture, kBlue), 5);
}

// The expected colour is the product of the layer's and the ambient colour, channel by channel:
// (1, 1, 0) times (0, 1, 1) is (0, 1, 0).
TEST_F(GlDrawing, AnUnlitRenderWareMaterialShowsItsBaseColourInTheAmbientLight) {
    AddWall("Wall", {1, 1, 0});
    Tsrn_TransferDone();
    for (const int option :
         {TSRN_OPTION_VIEW_USE_RWX_MATERIALS, TSRN_OPTION_VIEW_AMBIENT_FRACTION, TSRN_OPTION_VIEW_DIFFUSE_FRACTION}) {
        Tsrn_WriteFlag(option, 1);
    }
    Tsrn_Set_OGL_Global_Ambient_Light(Color{0, 1, 1}.data());
    Tsrn_SetMaterial_I1("Wall", TSRN_MATERIAL_TEXTURE_MODES, 0);
    EXPECT_EQ(PixelAt(GlPicture()), kGreen);
}

TEST_F(GlDrawing, ComparedLayersHaveTheColoursOfTheirRoles) {
    // The three walls are white themselves and grow with their depth, so each shows around the one
    // before it, and the colours that are counted can come only from their roles.
    AddWall("Target", {1, 1, 1}, 0, 0.3);
    AddWall("Move", {1, 1, 1}, 0.1, 0.6);
    AddWall("Other", {1, 1, 1}, 0.2);
    Tsrn_TransferDone();
    ToolState& tools = state().model().tools;
    tools.layerCompareMode = true;
    tools.targetLayer = state().model().layers.Find("Target");
    tools.moveLayer = state().model().layers.Find("Move");
    for (const int mode : {0, 2, 3, 5, 8}) {
        const TMy_Bitmap picture = PictureInMode(mode);
        for (const PixelColor role : {kGreen, kRed, PixelColor{192, 192, 192}}) {
            EXPECT_GT(CountPixels(picture, role), 10) << mode;
        }
    }
}

TEST_F(GlDrawing, TexturesMasksAndStandIns) {
    AddWall("A", {1, 0, 0});
    AddWall("B", {0, 1, 0}, 0.1);
    Tsrn_TransferDone();
    Tsrn_SetTextureName("A", WriteImage("four.png", {{kRed, kBlue}, {kYellow, kWhite}}).c_str());
    // One sample in each quarter: top left, top right, bottom left, bottom right.
    const auto quarters = [] {
        const TMy_Bitmap picture = GlPicture();
        return std::array{PixelAt(picture, 0.3, 0.3), PixelAt(picture, 0.7, 0.3), PixelAt(picture, 0.3, 0.7),
                          PixelAt(picture, 0.7, 0.7)};
    };
    EXPECT_EQ(quarters(), (std::array{kRed, kBlue, kYellow, kWhite}));

    // The layer behind has a mask too, so it is drawn after the holes.
    Tsrn_SetMaskName("A", WriteImage("mask.png", {{kBlack, kWhite}, {kWhite, kBlack}}).c_str());
    Tsrn_SetMaskName("B", WriteImage("half.png", {{kWhite}, {kBlack}}).c_str());
    // Black in a mask is a hole. At the top left A has one and B shows green; at the bottom right
    // both have one and the background shows. The other two quarters keep the texture of A.
    EXPECT_EQ(quarters(), (std::array{kGreen, kBlue, kYellow, kGlBackground}));

    EXPECT_EQ(Tsrn_Set_Max_Texture_Size(-1), 2);
    // The images are at most 2 pixels wide and high, so a limit of 2 leaves the picture as it was.
    EXPECT_EQ(quarters(), (std::array{kGreen, kBlue, kYellow, kGlBackground}));
    EXPECT_EQ(Tsrn_Set_Max_Texture_Size(INT_MIN), Tsrn_Get_GPU_Max_Texture_Size());

    Tsrn_FormStyle(0);
    EXPECT_EQ(quarters(), (std::array{kGreen, kBlue, kYellow, kGlBackground}));

    Tsrn_SetTextureName("A", Path("gone.png").c_str());
    EXPECT_GT(CountPixels(GlPicture(), {255, 0, 255}), 4000);
    Tsrn_WriteFlag(TSRN_OPTION_VIEW_DEFAULT_TEXTURE, 0);
    EXPECT_EQ(PixelAt(GlPicture()), kRed);
}

// At rest the whole strip is stretched over the wall and the sample hits its red top third. When
// animated, one frame fills the wall and each picture moves on by one, so the third shows red
// again.
TEST_F(GlDrawing, AFilmstripShowsOneFrameForEachPicture) {
    AddWall("Wall", {1, 1, 1});
    Tsrn_TransferDone();
    Tsrn_SetTextureName("Wall", WriteImage("film.png", {{kRed}, {kGreen}, {kBlue}}).c_str());
    EXPECT_EQ(PixelAt(GlPicture(), 0.5, 0.2), kRed);
    Tsrn_WriteFlag(TSRN_OPTION_VIEW_ANIMATE_TEXTURES, 1);
    for (const PixelColor color : {kGreen, kBlue, kRed}) EXPECT_EQ(PixelAt(GlPicture(), 0.5, 0.2), color);
}

TEST_F(GlDrawing, TransparencyBlendsInEitherLayerOrder) {
    // By name A comes before M and Z after it, so a drawing order taken from the names would blend
    // wrongly in one of the two rounds. The glass lies 0.1 in front either way.
    for (const char* glass : {"A", "Z"}) {
        Tsrn_Clear();
        AddWall(glass, {1, 0, 0});
        AddWall("M", {0, 0, 1}, 0.1);
        Tsrn_TransferDone();
        Tsrn_SetMaterial_F1(glass, TSRN_MATERIAL_TRANSPARENCY, 0.5);
        EXPECT_THAT(PixelAt(GlPicture()), IsAbout(PixelColor{128, 0, 128})) << glass;
    }
}

TEST_F(GlDrawing, OfATransparentSolidTheFrontsAreSeenOverTheBacks) {
    constexpr PixelColor kCyan{0, 255, 255}, kMagenta{255, 0, 255};
    BuildColoredCube();
    for (tag_LAYER_DATA& layer : state().model().layers) layer.material.transparency = 0.25F;
    const auto over = [](PixelColor behind, PixelColor front) {
        // A transparency of 0.25 leaves the front three quarters: red over pure green gives 765 /
        // 4 = 191 red and 255 / 4 = 63 green.
        const auto mix = [](int below, int above) { return static_cast<std::uint8_t>((below + 3 * above) / 4); };
        return PixelColor{mix(behind.red, front.red), mix(behind.green, front.green), mix(behind.blue, front.blue)};
    };
    // Opposite views swap front and back, so a fixed order of the six layers would fail in some of
    // them.
    const std::tuple<void (*)(), PixelColor, PixelColor> views[] = {
        {Tsrn_ViewFront, kRed, kGreen},  {Tsrn_ViewBack, kGreen, kRed},   {Tsrn_ViewRight, kBlue, kYellow},
        {Tsrn_ViewLeft, kYellow, kBlue}, {Tsrn_ViewTop, kCyan, kMagenta}, {Tsrn_ViewBottom, kMagenta, kCyan}};
    for (const auto& [turn, front, back] : views) {
        turn();
        Tsrn_WriteFlag(TSRN_OPTION_VIEW_CULL_BACK_FACES, 0);
        EXPECT_THAT(PixelAt(GlPicture()), IsAbout(over(over(kGlBackground, back), front)));
        Tsrn_WriteFlag(TSRN_OPTION_VIEW_CULL_BACK_FACES, 1);
        // With back faces culled, only the front is blended over the background.
        EXPECT_THAT(PixelAt(GlPicture()), IsAbout(over(kGlBackground, front)));
    }
}

TEST_F(GlDrawing, ALayerWithVertexColorsIsAsTransparentAsItsMaterial) {
    Mesh glass = WallMesh(0);
    glass.colors.assign(6, {1, 0, 0, 1});
    AddMesh("Glass", glass);
    AddWall("Wall", {0, 0, 1}, 0.1);
    Tsrn_TransferDone();
    for (const int transparency : {0, 1, 3}) {
        Tsrn_SetMaterial_F1("Glass", TSRN_MATERIAL_TRANSPARENCY, transparency / 4.0F);
        // In quarters: a transparency of 1 / 4 leaves 255 * 3 / 4 = 191 red and lets 64 blue
        // through. The vertex colours have alpha 1, which must not override the material.
        const int red = 255 * (4 - transparency) / 4;
        const PixelColor blended{static_cast<std::uint8_t>(red), 0, static_cast<std::uint8_t>(255 - red)};
        EXPECT_THAT(PixelAt(GlPicture()), IsAbout(blended));
    }
    EXPECT_GT(CountPixels(PictureInMode(5), kRed), 300) << "edges are opaque";
}

// Three things bring an alpha below 1 into the scene: the texture's pixel, the vertex colours and
// the material. They may change colours, but the alpha of the finished snapshot must be 255 in
// each pixel.
TEST_F(GlDrawing, NothingMakesTheModelsPictureTransparent) {
    TMy_Bitmap image(1, 1, BitmapFormat::pf32bit);
    // The fourth byte of the only pixel is its alpha.
    image.pixels()[3] = 100;
    ASSERT_TRUE(state().SaveImageByExtension(Path("glass.png"), image));
    Mesh colored = WallMesh(-0.2, 0.3);
    colored.colors.assign(6, {1, 0, 0, 0.5F});
    AddMesh("Colored", colored);
    AddWall("Glass", {0, 1, 0}, -0.1, 0.6);
    AddWall("Wall", {0, 0, 1});
    Tsrn_TransferDone();
    Tsrn_SetMaterial_F1("Glass", TSRN_MATERIAL_TRANSPARENCY, 0.5);
    Tsrn_SetTextureName("Wall", Path("glass.png").c_str());
    std::vector<std::uint8_t> rgba(4 * 50 * 50);
    for (const int mode : {3, 6, 8}) {
        Tsrn_WriteFlag(TSRN_OPTION_VIEW_RENDER_MODE, mode);
        ASSERT_EQ(Tsrn_Get_OGL_Snapshot(rgba.data(), 50, 50), 1);
        for (std::size_t i = 3; i < rgba.size(); i += 4) ASSERT_EQ(rgba[i], 255) << mode;
    }
}

TEST_F(GlDrawing, LayersThatAreSwitchedOnAgainAreSeen) {
    // A negative colour number after group 62 switches the layer off in DXF, so the face is read
    // into a hidden layer.
    const std::string drawing =
        WriteFile("off.dxf",
                  "0\nSECTION\n2\nTABLES\n0\nTABLE\n2\nLAYER\n0\nLAYER\n2\nWall\n70\n0\n62\n-1\n0\nENDTAB\n0\nENDSEC\n"
                  "0\nSECTION\n2\nENTITIES\n0\n3DFACE\n8\nWall\n10\n0\n20\n0\n30\n0\n11\n1\n21\n0\n31\n0\n"
                  "12\n1\n22\n1\n32\n0\n13\n0\n23\n1\n33\n0\n0\nENDSEC\n0\nEOF\n");
    // Reading has to come first, as the other entries change the model it loads.
    const std::pair<const char*, std::function<void()>> ways[] = {
        {"read", [&] { Tsrn_Read(TSRN_READ_DXF, drawing.c_str(), 1); }},
        {"mirrored", Tsrn_MirrorObjectX},
        {"turned", Tsrn_RotateObjectZ_90Plus},
        {"merged", [] { Tsrn_MergeVertices(0, nullptr); }},
        {"transferred", Tsrn_TransferDone},
    };
    for (const auto& [name, change] : ways) {
        SCOPED_TRACE(name);
        change();
        ASSERT_EQ(Tsrn_GetLayerOutputFlag("Wall"), 0);
        EXPECT_EQ(PixelAt(GlPicture()), kGlBackground);
        Tsrn_SetLayerOutputFlag("Wall", 1);
        EXPECT_NE(PixelAt(GlPicture(), 0.4, 0.5), kGlBackground);
        double before = 0, after = 0;
        Tsrn_GetCameraDistance(&before);
        // Zooming needs a distance that can shrink, which it could not if the hidden layer had
        // left the camera without a model to measure.
        Tsrn_ZoomIn();
        Tsrn_GetCameraDistance(&after);
        EXPECT_LT(after, before);
        // Switched off again, because the next change has to start from a hidden layer.
        Tsrn_SetLayerOutputFlag("Wall", 0);
    }
}

TEST_F(GlDrawing, AReversedFaceIsCulledAndShowsRedInTheAlignTool) {
    Mesh wall = WallMesh(0);
    // The other winding turns this triangle's back to the viewer.
    wall.faces[1] = {0, 3, 2};
    AddMesh("Wall", wall);
    Tsrn_TransferDone();
    Tsrn_WriteFlag(TSRN_OPTION_VIEW_CULL_BACK_FACES, 1);
    EXPECT_EQ(PixelAt(GlPicture(), 0.3, 0.3), kWhite);
    EXPECT_EQ(PixelAt(GlPicture(), 0.7, 0.7), kGlBackground);
    Tsrn_AlignActivate();
    EXPECT_EQ(PixelAt(GlPicture(), 0.3, 0.3), kWhite);
    // Culling is still on, yet the align tool has to show the reversed face.
    EXPECT_EQ(PixelAt(GlPicture(), 0.7, 0.7), kRed);
}

TEST_F(GlDrawing, BackgroundIsCroppedAndTheStageLiesAroundTheOrigin) {
    AddMesh("Box", BoxMesh({-0.1, -0.1, -0.1}, {0.1, 0.1, 0.1}));
    Tsrn_TransferDone();
    Tsrn_SetBackgroundImage(
        WriteImage("wide.png", {{kBlack, kRed, kGreen, kBlack}, {kBlack, kBlue, kBlue, kBlack}}).c_str());
    Tsrn_WriteFlag(TSRN_OPTION_VIEW_SHOW_BACKGROUND, 1);
    Tsrn_SetStageGrid(0.5, 1, 1, 0, 0);
    Tsrn_WriteFlag(TSRN_OPTION_STAGE_SHOW, 1);
    Tsrn_WriteFlag(TSRN_OPTION_STAGE_CHECKERED, 1);
    Tsrn_ViewTop();
    Tsrn_SetCameraDistance(4);
    Tsrn_FormStyle(0);
    const TMy_Bitmap picture = GlPicture();
    EXPECT_EQ(PixelAt(picture, 0.01, 0.01), kRed);
    EXPECT_EQ(PixelAt(picture, 0.99, 0.01), kGreen);
    EXPECT_EQ(PixelAt(picture, 0.5, 0.99), kBlue);
    // The view reaches 4 * tan 15° = 1.07 from the middle, so samples at 0.35 and 0.65 lie about
    // 0.3 units off. That is clear of the box, which ends at 0.1, and in squares of different
    // colour.
    EXPECT_EQ(PixelAt(picture, 0.35, 0.65), (PixelColor{210, 213, 182}));
    EXPECT_EQ(PixelAt(picture, 0.65, 0.65), (PixelColor{200, 168, 132}));

    Tsrn_SetStageImage(WriteImage("ground.png", {{kYellow}, {kBlack}}).c_str());
    Tsrn_WriteFlag(TSRN_OPTION_STAGE_TEXTURED, 1);
    EXPECT_EQ(PixelAt(GlPicture(), 0.35, 0.35), kYellow);
}

TEST_F(GlDrawing, TheBoundingBoxIsRedOrAsWhiteAsTheWires) {
    AddCloud("Corners", {{-1, -1, -1}, {1, 1, 1}});
    // Blue corner points cannot be mistaken for the red box.
    SetDiffuse("Corners", {0, 0, 1});
    Tsrn_TransferDone();
    Tsrn_SetCameraDistance(8);
    constexpr PixelColor kBoxColor{240, 0, 0};
    EXPECT_EQ(CountPixels(GlPicture(), kBoxColor), 0);

    // The near side lies at a distance of 7, so its edges are 60 / (7 tan 15) = 32 pixels from the middle.
    state().options.view.showBoundingBox = true;
    for (const auto& [mode, color] : {std::pair(0, kBoxColor), {8, kBoxColor}, {2, kWhite}, {3, kWhite}}) {
        const TMy_Bitmap picture = PictureInMode(mode);
        EXPECT_EQ(picture.GetPixel(60 - 32, 60), color) << mode;
        // The box is drawn as edges only, so the middle stays empty.
        EXPECT_EQ(PixelAt(picture), kGlBackground);
    }
}

TEST_F(GlDrawing, TheTripodTurnsWithTheScene) {
    BuildCube();
    Tsrn_WriteFlag(TSRN_OPTION_VIEW_SHOW_VIEW_AXES, 1);
    Tsrn_ViewTop();
    const TMy_Bitmap picture = GlPicture(500, 500);
    TMy_Bitmap upperHalf(100, 50);
    // Cuts out the upper half of the bottom left corner, 100 pixels wide. Seen from above, the
    // green axis points up into it, which it does only if the tripod turns with the camera.
    upperHalf.CopyRect(upperHalf.Bounds(), picture, {0, 400, 100, 450});
    EXPECT_GT(CountPixels(upperHalf, kGreen), 25);
}

TEST_F(GlDrawing, ALandscapeShowsItsHeightsOrItsTexture) {
    // Rows below 20 are 10 high and the rest 20. From above, row 40 lies at the top of the picture
    // and row 0 at the bottom, so both colours and the picked height of 20 depend on the
    // orientation.
    BuildLandscape(41, 41, [](int, int row) { return row < 20 ? 10 : 20; }, 10, 10);
    Tsrn_ViewTop();
    const auto colorOfRow = [](int row) {
        const Rgb8 color = state().demColorMap[state().model().landscape.ColorIndex(0, row)];
        return PixelColor{color.r, color.g, color.b};
    };
    EXPECT_EQ(PixelAt(GlPicture(), 0.5, 0.25), colorOfRow(40));
    EXPECT_EQ(PixelAt(GlPicture(), 0.5, 0.75), colorOfRow(0));
    EXPECT_NEAR(state().PickLayer({60, 30}).value().point.z, 20, 0.1);

    Tsrn_SetTextureName("Landscape", WriteImage("map.png", {{kRed}, {kBlue}}).c_str());
    EXPECT_EQ(PixelAt(GlPicture(), 0.5, 0.25), kRed);
    Tsrn_WriteFlag(TSRN_OPTION_VIEW_LANDSCAPE_AS_LINES, 1);
    EXPECT_GT(CountPixels(GlPicture(), kGlBackground), 120 * 120 / 2);
}

TEST_F(GlDrawing, OnlyChangedLayersAreCompiledAgain) {
    BuildColoredCube();
    const LayerListCache& lists = state().engine<TTsrnOGL>().resources()->lists;
    GlPicture();
    Tsrn_ViewTop();
    state().PickLayer({60, 60});
    GlPicture();
    // One list for each of the six sides: neither turning the camera nor picking may add to the
    // count.
    EXPECT_EQ(lists.buildCount(), 6);
    // The mark on the layer says which one has changed, and the flag on the model asks for the
    // refresh; together they cost one more build.
    state().model().layers.first()->changed = true;
    state().model().refreshFlag = Refresh::ChangedLayers;
    GlPicture();
    EXPECT_EQ(lists.buildCount(), 7);
}

// The host answers each message by making its own GL context current in the middle of the frame.
// The renderer must return to its own context afterwards, or the rest of the frame would be drawn
// into the host's.
TEST_F(GlDrawing, AFrameSurvivesAHostThatDrawsWhileAMessageWaits) {
    struct DrawingHost : User {
        std::unique_ptr<GlContext> context = GlContext::Create(0, {4, 4});
        int messages = 0;

        Answer Reply(const Message&) override {
            // Adds 1 only if the switch of context succeeded, so the count also shows that the
            // disturbance took place.
            messages += context->MakeCurrent();
            return Answer::No;
        }
    } host;
    AddWall("Broken", {1, 0, 0}, 0, 0.5);
    AddWall("Missing", {0, 1, 0}, 0.1);
    Tsrn_TransferDone();
    Tsrn_WriteFlag(TSRN_OPTION_VIEW_DEFAULT_TEXTURE, 0);
    // Painting is suspended while the names are set, so that both images fail later, during the
    // picture, when the host is there to answer.
    Tsrn_WriteFlag(TSRN_OPTION_VIEW_PAINTING_SUSPENDED, 1);
    Tsrn_SetTextureName("Broken", WriteFile("broken.jpg", "\xff\xd8\xff\xe0 and no image").c_str());
    Tsrn_SetTextureName("Missing", Path("gone.png").c_str());
    Tsrn_WriteFlag(TSRN_OPTION_VIEW_PAINTING_SUSPENDED, 0);

    SetStandInUser(&host);
    const TMy_Bitmap picture = GlPicture();
    // The host is a local object and has to be detached before it goes out of scope.
    SetStandInUser(nullptr);
    EXPECT_GE(host.messages, 2);
    EXPECT_EQ(PixelAt(picture), kRed);
    EXPECT_EQ(PixelAt(picture, 0.2, 0.2), kGreen);
}

TEST_F(GlDrawing, TracesItsStagesAndReportsOneErrorForEachModel) {
    ScriptedUser user;
    BuildCube();
    Tsrn_WriteFlag(TSRN_OPTION_VIEW_SHOW_GL_ERRORS, 1);
    // The negative point size raises the same error in both frames, but the model reports it once.
    for (int frame = 0; frame < 2; ++frame) {
        state().engine<TTsrnOGL>().DrawOffScreen({1, 1}, {0, 0, 1, 1}, PickKind::None,
                                                 [](GlFrame&) { glPointSize(-1); });
    }
    EXPECT_THAT(user.messages, testing::ElementsAre("OpenGL Error: Error is GL_INVALID_VALUE"));

    Tsrn_WriteFlag(TSRN_OPTION_VIEW_TRACE_OPENGL, 1);
    Tsrn_WriteFlag(TSRN_OPTION_VIEW_TRACE_OPENGL_PASSES, 1);
    EXPECT_EQ(PixelAt(GlPicture()), kWhite);
    EXPECT_THAT(user.messages, testing::Contains("Debug OpenGL Snapshot: Display Lists Created"));
    EXPECT_EQ(user.messages.back(), "Debug OpenGL Snapshot: End Redraw");
}

}  // namespace
}  // namespace tsrn::test
