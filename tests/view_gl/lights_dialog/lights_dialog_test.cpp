/*
 * Drives the lights and materials dialog by the captions of its controls and checks the outcome in
 * the library's state, in written files and in GL pictures. Most tests go through Open, which
 * builds a model of two layers, opens the dialog and returns a driver on the wanted page. A
 * scripted user holds the answers to file and colour choosers, so they must be set before the
 * click that asks for them. The last test uses real windows instead and follows their place on the
 * screen.
 */
#include "core/state.h"
#include "support/gl_picture.h"
#include "support/library_test.h"
#include "support/model_snapshot.h"
#include "support/sample_models.h"
#include "support/scripted_user.h"
#include "support/window_test.h"

namespace tsrn::test {
namespace {

// Null while no dialog exists, which is the case without a model; the tests look it up anew rather
// than keep the pointer.
Dialog* LightsDialog() {
    return g_TsrnBase->toolWindow(ToolWindow::Lights);
}

// The result of the search is dereferenced unchecked, so the layer must exist.
tag_LAYER_DATA& Layer(std::string_view name) {
    return *g_TsrnBase->model().layers.Find(name);
}

class LightsDialogTest : public LibraryTest {
protected:
    /// On the red "Box", with its texture, and the blue "Cube".
    DialogDriver Open(std::string_view page) {
        BuildTexturedPair(WriteFile("wood.png", "image"));
        Tsrn_OglLightsMaterials();
        DialogDriver dialog(*LightsDialog());
        dialog.OpenPage(page);
        return dialog;
    }

    ScriptedUser user;
};

TEST_F(LightsDialogTest, LivesAsLongAsTheModel) {
    Tsrn_OglLightsMaterials();
    EXPECT_FALSE(LightsDialog());

    DialogDriver dialog = Open("Other");
    dialog.Click("OK");
    EXPECT_FALSE(dialog.IsOpen());
    // The driver from before OK is used again, so closing must keep the dialog alive, and it comes
    // back on the page "Other" where it was left.
    Tsrn_OglLightsMaterials();
    EXPECT_EQ(dialog.Text("View color"), "Background");

    // Box is the layer being shown, so its deletion has to move the choice on to Cube.
    Tsrn_DeleteLayer("Box");
    EXPECT_EQ(dialog.Text("Layer"), "Cube");
    Tsrn_Clear();
    EXPECT_FALSE(LightsDialog());
}

TEST_F(LightsDialogTest, FirstOpensWithTheValuesOfItsFirstPage) {
    BuildCube();
    Tsrn_OglLightsMaterials();
    DialogDriver dialog(*LightsDialog());
    // Read before any page is opened by hand: a first page that is filled only on a page change
    // would give an empty text here.
    const std::string red = dialog.Text("Red");
    EXPECT_NE(red, "");
    dialog.OpenPage("Other");
    dialog.OpenPage("Lights");
    EXPECT_EQ(dialog.Text("Red"), red);
}

TEST_F(LightsDialogTest, EditsOneChannelOfOneLight) {
    Tsrn_WriteFlag(TSRN_OPTION_VIEW_OPENGL, 1);
    DialogDriver dialog = Open("Lights");
    dialog.Click("Use light 1");
    dialog.Click("Use light 2");
    dialog.Click("Adjust light 2");
    const TMy_Bitmap before = GlPicture();
    // Leaving the page and coming back must not change which light is being adjusted; otherwise
    // the value below would land in another light.
    dialog.OpenPage("Other");
    dialog.OpenPage("Lights");
    // 300 is beyond the channel's range and ends at 255, which is 1.0 on the scale from 0 to 1.
    // Green and blue keep their 0.5.
    dialog.Enter("Red", "300");

    int enabled = 0;
    float diffuse[4], other[4];
    // Lights count from zero here, so index 1 is "light 2" of the dialog. The array "other" takes
    // three results that are not looked at.
    ASSERT_TRUE(Tsrn_Get_OGL_Directional_Light(1, &enabled, other, diffuse, other, other));
    EXPECT_THAT(diffuse, testing::ElementsAre(1, 0.5f, 0.5f, 1));
    EXPECT_EQ(dialog.Text("Red"), "255");
    EXPECT_EQ(dialog.Text("Red 0..1"), "1.0");
    EXPECT_FALSE(std::ranges::equal(GlPicture().pixels(), before.pixels()));

    dialog.Enter("Horizontal", "0.29");
    // A click on the drag control without a movement raises 0.29 by a hundredth to 0.3.
    dialog.Click("Horizontal drag");
    EXPECT_FLOAT_EQ(g_TsrnBase->lights.directional[1].direction.x, 0.3f);

    // Ambient light has no direction, hence no angle to show. The 51 is 0.2 * 255, OpenGL's
    // default for the global ambient light.
    dialog.Click("Global Ambient Light");
    EXPECT_FALSE(dialog.IsVisible("Horizontal"));
    EXPECT_EQ(dialog.Text("Blue"), "51");
}

TEST_F(LightsDialogTest, EditsAMaterialAndCopiesIt) {
    DialogDriver dialog = Open("Layers");
    dialog.Enter("Green 0..1", "0.5");
    EXPECT_TRUE(Near(Snapshot().layer("Box").diffuse, {1, 0.5, 0}));
    Tsrn_Write(TSRN_WRITE_WAVEFRONT, Path("out.obj").c_str(), 1);
    // The pattern accepts any number of trailing zeros, since only the values matter: red 1, the
    // edited green 0.5, blue 0.
    EXPECT_THAT(ReadFile("out.mtl"), testing::ContainsRegex("Kd 1[.0]* 0.50* 0"));

    // With its output off, Cube is passed over by the first copy and stays blue. The second click
    // on "Global Apply" reverses the first, and the copy then reaches Cube as well.
    Tsrn_SetLayerOutputFlag("Cube", 0);
    dialog.Click("Global Apply");
    dialog.Click("Global Copy");
    EXPECT_EQ(Layer("Cube").material.diffuseColor, (Rgb{0, 0, 1}));
    dialog.Click("Global Apply");
    dialog.Click("Global Copy");
    EXPECT_EQ(Layer("Cube").material.diffuseColor, (Rgb{1, 0.5, 0}));

    EXPECT_FALSE(dialog.IsEnabled("Fraction value"));
    dialog.Click("Use Diffuse");
    EXPECT_FALSE(dialog.IsEnabled("Red"));
    // Half of the diffuse colour (1, 0.5, 0) is (0.5, 0.25, 0), and this is written back to the
    // layer.
    dialog.Enter("Fraction value 0..1", "0.5");
    EXPECT_EQ(Layer("Box").material.diffuseColor, (Rgb{0.5, 0.25, 0}));

    dialog.Click("RWX Materials");
    dialog.Click("Lit");
    EXPECT_EQ(dialog.Text("Red"), "0");
    EXPECT_FALSE(dialog.IsEnabled("Fraction value"));
    // Sampling at vertices needs a normal at each of them, so this choice creates the normals and
    // "Facet" removes them again.
    dialog.Choose("Light sampling", "Vertex");
    EXPECT_TRUE(Tsrn_VertNormPresent("Box"));
    dialog.Choose("Light sampling", "Facet");
    EXPECT_FALSE(Tsrn_VertNormPresent("Box"));
}

TEST_F(LightsDialogTest, ChangesNormalsAndTextures) {
    DialogDriver dialog = Open("Layers");
    dialog.Click("Soft");
    EXPECT_TRUE(Tsrn_VertNormPresent("Box"));
    dialog.Click("Erase normals");
    EXPECT_EQ(dialog.Text("Normals"), "None");

    // Both layers must refer to the same image, so that "Change All..." has a second layer to
    // change besides the one shown.
    Layer("Cube").material.texture = Layer("Box").material.texture;
    user.files = {{.paths = {WriteFile("maps/brick.jpg", "image")}}};
    dialog.Click("Change All...");
    EXPECT_EQ(dialog.Text("Name"), "brick");
    EXPECT_EQ(Layer("Cube").material.texture.Path(), Path("maps/brick.jpg"));

    // Only the folder is spoiled; the file name is already right, so "Copy Path" alone has to
    // bring back the full path.
    Layer("Cube").material.texture.dir = "elsewhere/";
    dialog.Click("Copy Path");
    dialog.Click("Invert Mask");
    // Also beyond its range: the shininess that "Copy Attr" passes on to Cube is 1.
    dialog.Enter("Shininess value", "300");
    dialog.Click("Copy Attr");
    EXPECT_EQ(Layer("Cube").material.texture.Path(), Path("maps/brick.jpg"));
    EXPECT_TRUE(Layer("Box").maskColor);
    EXPECT_EQ(Layer("Cube").material.shininess, 1);

    dialog.Click("Erase texture");
    EXPECT_TRUE(Layer("Box").material.texture.empty());
}

TEST_F(LightsDialogTest, ABrowsedTextureShowsAtOnce) {
    constexpr PixelColor kGreen{0, 255, 0};
    // A real picture is needed here because its pixels are drawn, whereas the wood.png of Open
    // holds only the word "image".
    TMy_Bitmap grass(1, 1);
    grass.SetPixel(0, 0, kGreen);
    ASSERT_TRUE(g_TsrnBase->SaveImageByExtension(Path("grass.png"), grass));
    StartGlView();
    DialogDriver dialog = Open("Layers");
    // Proves that neither the model nor the background has this green, so that green pixels found
    // later can come only from the new texture.
    EXPECT_EQ(CountPixels(GlPicture(), kGreen), 0);
    user.files = {{.paths = {Path("grass.png")}}};
    dialog.Click("Browse...");
    EXPECT_GT(CountPixels(GlPicture(), kGreen), 100);
}

TEST_F(LightsDialogTest, DragsAndRestoresAViewColour) {
    DialogDriver dialog = Open("Other");
    EXPECT_EQ(dialog.Find("View color").items().size(), 77u);
    // A reference into the live map, so the checks below see each change without another lookup.
    const Rgb8& background = g_TsrnBase->colorMap[kColorBackground];
    // Going down by 300 takes all three channels to 0 from wherever they start. Then 20 up gives
    // (20, 20, 20), and the click on the red control adds one more: (21, 20, 20).
    dialog.Drag("<RGB>", -300);
    dialog.Drag("<RGB>", 20);
    dialog.Click("Red drag");
    Color read{};
    Tsrn_GetColorMap(kColorBackground, read.data());
    EXPECT_EQ(ToRgb8({read[0], read[1], read[2]}), (Rgb8{21, 20, 20}));

    user.colors = {{1, 2, 3}};
    dialog.Click("Pick...");
    EXPECT_EQ(background, (Rgb8{1, 2, 3}));
    dialog.Click("Default");
    EXPECT_EQ(background, BuiltInColorMap()[kColorBackground]);
}

using LightsDialogWindow = WindowTest;

TEST_F(LightsDialogWindow, FitsASmallScreenAndReopensWhereItWas) {
    BuildTexturedPair(WriteFile("wood.png", "image"));
    Tsrn_OglLightsMaterials();
    for (const char* page : {"Lights", "Layers", "Other"}) {
        DialogDriver(*LightsDialog()).OpenPage(page);
        LightsDialog()->Refresh();
        // Waits until a pixel just inside the window's corner has been painted, so that the
        // screenshot does not catch an empty window.
        EXPECT_TRUE(
            PumpUntil([] { return ScreenPixel(TopWindowRect().left + 2, TopWindowRect().top + 2) != PixelColor{}; }));
        Screenshot(page);
    }
    EXPECT_TRUE(
        PumpUntil([] { return TopFrameRect().right <= kScreen.width && TopFrameRect().bottom <= kScreen.height; }));

    Xdotool(fmt::format("getactivewindow windowmove 100 {}", TopWindowRect().top));
    // Waits for the dialog's own record as well as for the window, because the later reopening
    // depends on the position the dialog has noted.
    ASSERT_TRUE(
        PumpUntil([] { return TopWindowRect().left < 200 && LightsDialog()->position->x == TopWindowRect().left; }));
    const PixelRect window = TopWindowRect();
    LightsDialog()->PressOk();
    // OK only closes the dialog; clearing the model destroys it. The one opened below is therefore
    // a new object, and the position must have outlived the old one.
    Tsrn_Clear();
    ASSERT_TRUE(PumpUntil([] { return TopWindowRect() == PixelRect(); }));
    BuildCube();
    Tsrn_OglLightsMaterials();
    EXPECT_TRUE(PumpUntil([&] { return TopWindowRect().left == window.left && TopWindowRect().top == window.top; }));

    // The close box, which openbox draws on every window.
    TypeIntoTopWindow("key alt+F4");
    EXPECT_TRUE(PumpUntil([] { return !LightsDialog()->IsOpen(); }));
}

}  // namespace
}  // namespace tsrn::test
