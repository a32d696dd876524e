/*
 * Checks the text that the VRML, Inventor, X3D and XAML writers produce: small models are built
 * through the library's API, written into the test's folder and compared as whole files or as
 * fragments. Written writes one format and hands back the file's text, Flowed does the same with
 * white space evened out, and Edit changes the library's state directly. The model and the option
 * flags last from one write to the next within a test, so the order of flags, edits and writes
 * matters. In the VRML, Inventor and X3D fragments a model point (x, y, z) appears as (x, z, -y).
 */
#include <regex>

#include "api/call.h"
#include "core/state.h"
#include "processing/writing/cloud_color_layers.h"
#include "support/library_test.h"
#include "support/model_snapshot.h"
#include "support/sample_landscape.h"
#include "support/sample_models.h"
#include "support/scripted_user.h"

namespace tsrn::test {
namespace {

using testing::HasSubstr;
using testing::Not;

// XAML is left out because the fragments looked for, such as DEF names and index lists ended by
// -1, do not belong to its syntax.
constexpr int kNamedFormats[] = {TSRN_WRITE_VRML1, TSRN_WRITE_VRML2, TSRN_WRITE_INVENTOR, TSRN_WRITE_X3D};
// VRML 1 is left out because it is written without translations even when hierarchy groups are
// switched on.
constexpr int kNestingFormats[] = {TSRN_WRITE_VRML2, TSRN_WRITE_INVENTOR, TSRN_WRITE_X3D};

class SceneWriters : public LibraryTest {
protected:
    // With the folder option off, textures are referred to by their bare file name, so the
    // expected text does not depend on where the test's folder lies.
    SceneWriters() { Tsrn_WriteFlag(TSRN_OPTION_TEXTURE_WRITE_FOLDER, 0); }

    // Both VRML versions fall through to demo.wrl, so the second one written replaces the first.
    std::string Written(int format) const {
        const char* name = format == TSRN_WRITE_X3D        ? "demo.x3d"
                           : format == TSRN_WRITE_XAML     ? "demo.xaml"
                           : format == TSRN_WRITE_INVENTOR ? "demo.iv"
                                                           : "demo.wrl";
        Tsrn_Write(format, Path(name).c_str(), 1);
        return ReadFile(name);
    }

    /// With one blank for each run of white space.
    std::string Flowed(int format) const { return std::regex_replace(Written(format), std::regex("\\s+"), " "); }

    static void Edit(const std::function<void(TTsrnBase&)>& edit) { api::Call(edit); }

    static void SetMaterial(const char* layer, const Color& diffuse, float smoothingAngle) {
        Edit([&](TTsrnBase& state) {
            tag_MATERIAL& material = state.model().layers.Find(layer)->material;
            material.ambientFraction = material.shininess = 0.2f;
            material.diffuseColor = {diffuse[0], diffuse[1], diffuse[2]};
            // Ambient is a fifth of diffuse: 0.8 becomes 0.16, which XAML writes as hexadecimal
            // 29, since 0.16 * 255 rounds to 41.
            material.ambientColor = material.diffuseColor * 0.2f;
            material.smoothingAngle = smoothingAngle;
        });
    }

    // One triangle in the plane y = 0, without uvs, colors or normals. Three vertices keep the
    // index lists short enough to predict, and the tests wrap the mesh in WithUvs or WithColors
    // where they need more.
    static Mesh Post() { return {.vertices = {{0, 0, 0}, {1, 0, 0}, {0, 0, 1}}, .faces = {{0, 1, 2}}}; }

    void BuildPlateAndPost(const std::string& texture = "wood.jpg") const {
        // The uvs go with the corners of the faces, not with the vertices: two triangles need six,
        // and the shared vertices 0 and 2 repeat theirs.
        AddMesh("Plate", {.vertices = {{0, 0, 0}, {2, 0, 0}, {2, 2, 0}, {0, 2, 0}},
                          .faces = {{0, 1, 2}, {0, 2, 3}},
                          .uvs = {{0, 0}, {1, 0}, {1, 1}, {0, 0}, {1, 1}, {0, 1}}});
        AddMesh("Post", Post());
        // An empty file is enough, because these tests look at the reference to the image and not
        // at its pixels.
        Tsrn_SetTextureName("Plate", WriteFile(texture, "").c_str());
        Tsrn_TransferDone();
        SetMaterial("Plate", {0.8f, 0.8f, 0.8f}, 0.5f);
        SetMaterial("Post", {1, 0, 0}, 0);
    }

    /// Layer "Points", with two red points and two blue ones.
    static void BuildColoredCloud() {
        BuildPoints();
        Edit([](TTsrnBase& state) {
            tag_LAYER_DATA& layer = *state.model().layers.Find("Points");
            // The colors alternate, so points of one color are not neighbours and a split by color
            // has to gather them from different places.
            for (const Rgb& color : {Rgb{1, 0, 0}, Rgb{0, 0, 1}, Rgb{1, 0, 0}, Rgb{0, 0, 1}}) {
                layer.firstRecord()->cloudColors.Append(SetCloudColorPen(state, color));
            }
        });
    }
};

TEST_F(SceneWriters, WriteTheExpectedFiles) {
    BuildPlateAndPost();
    Tsrn_SetProducedByName("Modeller");
    Tsrn_WriteFlag(TSRN_OPTION_INVENTOR_HEADER, 3);
    // The stored files end their lines with \n and the writers with \r\n, so the stored text is
    // converted before the comparison.
    const auto expected = [&](const std::string& name) {
        const std::string text = ReadFile(SourcePath("tests/io/scene/expected/" + name));
        return std::regex_replace(text, std::regex("\n"), "\r\n");
    };
    EXPECT_EQ(Written(TSRN_WRITE_VRML1), expected("demo1.wrl"));
    EXPECT_EQ(Written(TSRN_WRITE_VRML2), expected("demo2.wrl"));
    EXPECT_EQ(Written(TSRN_WRITE_X3D), expected("demo.x3d"));
    EXPECT_EQ(Written(TSRN_WRITE_XAML), expected("demo.xaml"));
    // The flag stays set for later writes. It is cleared after the other four formats, so that
    // Post is missing from the Inventor file alone.
    Tsrn_SetLayerOutputFlag("Post", 0);
    EXPECT_EQ(Written(TSRN_WRITE_INVENTOR), expected("demo.iv"));
}

TEST_F(SceneWriters, ASmallModelIsNotCutOffByTheNearPlane) {
    AddMesh("Screw", BoxMesh({0, 0, 0}, {0.01, 0.02, 0.05}));
    Tsrn_TransferDone();
    // The default avatar radius in VRML, 0.25, is five times the longest side of this screw, and
    // viewers derive the near plane from it. The value written, 0.005, is half the shortest side,
    // 0.01.
    EXPECT_THAT(Flowed(TSRN_WRITE_VRML2), HasSubstr("\"ANY\" ] avatarSize [ 0.005 1.6 0.75 ] }"));
    EXPECT_THAT(Flowed(TSRN_WRITE_X3D), HasSubstr("avatarSize='0.005 1.6 0.75' />"));
    EXPECT_THAT(Flowed(TSRN_WRITE_XAML), HasSubstr("NearPlaneDistance=\"0.005\""));
}

TEST_F(SceneWriters, TheFirstViewpointFacesAModelOfNegativeScale) {
    BuildBox();
    Tsrn_Write(TSRN_WRITE_VRML2, Path("box.wrl").c_str(), -1);
    // The scale of -1 takes the model to negative coordinates, and x and y of the viewpoint follow
    // it. A rotation of 0 looks along negative z, so the viewpoint itself has to stay on the
    // positive side, here at 16.
    EXPECT_THAT(ReadFile("box.wrl"), HasSubstr("position -2.0 -7.0 16.0\r\n  orientation 0 0 1 0"));
}

TEST_F(SceneWriters, BufferGetsAsManyBytesAsAnnounced) {
    BuildPlateAndPost();
    for (const int format :
         {TSRN_WRITE_VRML1, TSRN_WRITE_VRML2, TSRN_WRITE_INVENTOR, TSRN_WRITE_X3D, TSRN_WRITE_XAML}) {
        const int size = Tsrn_PreBufferWrite(format);
        // The buffer is one byte longer than announced and filled with zeros. Too few bytes
        // written leave a zero before position size, and too many overwrite the one at size, so
        // the first zero tells both errors.
        std::string buffer(size + 1, '\0');
        Tsrn_BufferWrite(format, 1, buffer.data(), size + 1);
        EXPECT_GT(size, 0);
        EXPECT_EQ(buffer.find('\0'), static_cast<std::size_t>(size)) << format;
    }
}

TEST_F(SceneWriters, VrmlReadsBack) {
    Tsrn_WriteFlag(TSRN_OPTION_WRITE_VERTEX_NORMALS, 1);
    Tsrn_WriteFlag(TSRN_OPTION_WRITE_VERTEX_COLORS, 1);
    Tsrn_WriteFlag(TSRN_OPTION_WRITE_HIERARCHY_GROUPS, 1);
    for (const int format : {TSRN_WRITE_VRML1, TSRN_WRITE_VRML2}) {
        Tsrn_Clear();
        AddMesh("Box", WithNormals(WithColors(WithUvs(BoxMesh({1, 2, 3}, {3, 6, 11})))));
        AddMesh("Cube", WithNormals(WithColors(WithUvs(BoxMesh()))));
        Tsrn_TransferDone();
        SetDiffuse("Cube", {0, 0.5f, 1});
        Tsrn_SetLayerParent("Cube", "Box");
        // A pivot away from the origin makes VRML 2 store coordinates relative to it, so the
        // geometry matches only if reading adds the translations up again.
        Tsrn_SetLayerPivotPoint("Box", Point{7, 8, 9}.data());
        const ModelSnapshot before = Snapshot();
        Written(format);
        ASSERT_TRUE(Tsrn_Read(TSRN_READ_VRML, Path("demo.wrl").c_str(), 1));
        const bool isVrml2 = format == TSRN_WRITE_VRML2;
        // Normals and colors are compared for VRML 2 only. The tolerance allows for the rounding
        // of numbers in the text.
        EXPECT_TRUE(
            SameGeometry(Snapshot(), before, {.uvs = true, .normals = isVrml2, .colors = isVrml2, .tolerance = 1e-3}));
        EXPECT_TRUE(Near(Snapshot().layer("Cube").diffuse, {0, 0.5f, 1}));
    }
}

TEST_F(SceneWriters, FacesLinesAndPointsOfALayerAreThreeShapes) {
    AddMesh("All", Post());
    AddPolyline("All", {{0, 0, 0}, {1, 2, 3}});
    AddCloud("All", {{4, 5, 6}});
    Tsrn_TransferDone();
    for (const int format : kNamedFormats) {
        // One pattern serves all four formats: the optional quote is there for the attributes of
        // X3D. The line's end (1, 2, 3) is expected as 1.0 3.0 -2.0 and the point (4, 5, 6) as 4.0
        // 6.0 -5.0.
        EXPECT_THAT(Flowed(format),
                    testing::ContainsRegex("DEF.'?All.*DEF.'?L_All.*1.0 3.0 -2.0,.*DEF.'?P_All.*4.0 6.0 -5.0,"));
        // The index list of the line: its two points, then the -1 that ends it.
        EXPECT_THAT(Flowed(format), HasSubstr(" 0, 1, -1, "));
    }
}

TEST_F(SceneWriters, ColoredCloudIsSplitUnlessPointsGetColors) {
    BuildColoredCloud();
    for (const int format : kNamedFormats) EXPECT_THAT(Flowed(format), HasSubstr("Cloud_Color_001"));
    Tsrn_WriteFlag(TSRN_OPTION_WRITE_VERTEX_COLORS, 1);
    for (const int format : kNamedFormats) {
        const bool perPoint = format == TSRN_WRITE_VRML2 || format == TSRN_WRITE_X3D;
        // VRML 2 and X3D can list a color for each point and then keep the cloud whole, in its
        // original order. The other two go on splitting it into layers by color.
        EXPECT_THAT(Flowed(format), HasSubstr(perPoint ? "1.0 0 0, 0 0 1.0, 1.0 0 0, 0 0 1.0," : "Cloud_Color_001"));
    }
    // The layers made for the split must be gone again after each write, leaving Points alone.
    EXPECT_EQ(Tsrn_LayerCount(), 1);
}

TEST_F(SceneWriters, MeshWithoutUvsOrColorsPointsAtAnAddedEntry) {
    AddMesh("Mixed", WithColors(WithUvs(Post())));
    AddMesh("Plain", Post());
    Tsrn_TransferDone();
    SetDiffuse("Mixed", {0.25f, 0.5f, 0.75f});
    Edit([](TTsrnBase& state) {
        const LayerList& layers = state.model().layers;
        // This puts both meshes on one layer, so that they share a shape in which one has uvs and
        // colors and the other has neither.
        layers.Find("Plain")->firstRecord()->SetLayer(layers.Find("Mixed"));
    });
    Tsrn_WriteFlag(TSRN_OPTION_WRITE_VERTEX_COLORS, 1);
    const std::string text = Flowed(TSRN_WRITE_VRML2);
    EXPECT_THAT(text, HasSubstr("0.25 0.5 0.75, ] }"));
    EXPECT_THAT(text, HasSubstr(", 0 0, ] }"));
    // The mesh with colors and uvs fills entries 0 to 2 of each list. Entry 3 is added for the
    // plain mesh, with the layer's diffuse color and the uv 0 0, and all its corners point there.
    EXPECT_THAT(text, HasSubstr("colorIndex [ 3, 3, 3, -1, "));
    EXPECT_THAT(text, HasSubstr("texCoordIndex [ 3, 3, 3, -1, "));
}

TEST_F(SceneWriters, ChildIsPlacedFromItsParentEvenWhenThatIsSwitchedOff) {
    for (const char* layer : {"Parent", "Child"}) AddMesh(layer, Post());
    BuildColoredCloud();
    Tsrn_SetLayerParent("Child", "Parent");
    Tsrn_SetLayerPivotPoint("Parent", Point{10, 20, 30}.data());
    Tsrn_SetLayerPivotPoint("Child", Point{1, 2, 3}.data());
    Tsrn_SetLayerOutputFlag("Parent", 0);
    Tsrn_WriteFlag(TSRN_OPTION_WRITE_HIERARCHY_GROUPS, 1);
    for (const int format : kNestingFormats) {
        const std::string text = Flowed(format);
        // Parent's pivot (10, 20, 30) is written as 10 30 -20. Child's pivot less Parent's is (-9,
        // -18, -27), written as -9 -27 18, and Child's vertex at the origin lies at (-1, -2, -3)
        // from its own pivot, written as -1 -3 2. Excluding the closing characters ties each
        // translation to the layer named before it.
        EXPECT_THAT(text, testing::ContainsRegex(
                              "Parent[^}/]*10.0 30.0 -20.0[^/]*Child[^}/]*-9.0 -27.0 18.0.* -1.0 -3.0 2.0,"));
        // The cloud has no parent and no pivot set here, so its points keep their place in the
        // model.
        EXPECT_THAT(text, testing::ContainsRegex("Cloud_Color_001.* 1.0 3.0 -2.0,"));
    }
    EXPECT_THAT(Flowed(TSRN_WRITE_VRML1), Not(HasSubstr("translation")));
}

TEST_F(SceneWriters, AvatarStandsOnTheOriginUnderItsPelvis) {
    AddMesh("Hips", BoxMesh({1, 2, 3}, {3, 6, 11}));
    AddMesh("Chest", BoxMesh({1, 2, 11}, {3, 6, 12}));
    Tsrn_TransferDone();
    Tsrn_SetLayerParent("Chest", "Hips");
    Tsrn_SetLayerPivotPoint("Hips", Point{2, 4, 7}.data());
    Edit([](TTsrnBase& state) { state.model().layers.Find("Hips")->material.avatarTag = 1; });
    // The pivot is at height 7 and the lowest vertex at height 3, which leaves 4 above the ground.
    // The other two coordinates become 0 although the pivot is at x 2 and y 4. Hierarchy groups
    // are not switched on, so the tag alone brings about the transform.
    EXPECT_THAT(Flowed(TSRN_WRITE_VRML2), HasSubstr("DEF pelvis Transform { translation 0 4.0 0 children [ Shape {"));
    EXPECT_THAT(Flowed(TSRN_WRITE_X3D), HasSubstr("<Transform DEF='pelvis' translation='0 4.0 0'> <Shape>"));
}

TEST_F(SceneWriters, LandscapeFacesUp) {
    BuildSlope();
    // Seen from above, vertices 0, 1, 5 and 4 run counter-clockwise.
    for (const int format : kNamedFormats) {
        EXPECT_THAT(Flowed(format), HasSubstr(" 0 100.0 0, 10.0 101.0 0, 20.0 102.0 0, 30.0 103.0 0, 0 105.0 -20.0,"));
        // This is the same cycle as 0, 1, 5, 4, started at vertex 1, so the face keeps its upper
        // side.
        EXPECT_THAT(Flowed(format), HasSubstr(" 1, 5, 4, 0, -1,"));
    }
    // XAML has no faces of four corners: the quad is cut along the edge from 1 to 4, and both
    // halves turn the same way as the whole.
    EXPECT_THAT(Flowed(TSRN_WRITE_XAML), HasSubstr("TriangleIndices=\" 0,1,4 1,5,4 "));
}

TEST_F(SceneWriters, ElevationGridOfAClippedLandscapeKeepsItsStripOfTexture) {
    BuildSlope();
    Tsrn_SetTextureName("Landscape", WriteFile("map.jpg", "").c_str());
    // Rows count from 0, so rows 0 and 1 remain of the slope's three.
    Edit([](TTsrnBase& state) { state.model().landscape.clip.lastRow = 1; });
    Tsrn_WriteFlag(TSRN_OPTION_VRML_ELEVATION_GRID, 1);
    Tsrn_WriteFlag(TSRN_OPTION_X3D_ELEVATION_GRID, 1);
    for (const int format : {TSRN_WRITE_VRML2, TSRN_WRITE_X3D}) {
        const std::string text = Flowed(format);
        // An ElevationGrid runs from its origin towards positive z, which is against the model's
        // y. The far row, starting at 105, therefore has to come first.
        EXPECT_THAT(text, HasSubstr(" 105.0, 106.0, 107.0, 108.0, 100.0, 101.0, 102.0, 103.0, "));
        // The coordinates still refer to the whole landscape: row 1 of rows 0 to 2 lies at 0.5 and
        // not at 1, so the clipped part shows its own strip of the image.
        EXPECT_THAT(text, HasSubstr(" 0 0.5, 0.3333 0.5, 0.6667 0.5, 1.0 0.5, 0 0, "));
        EXPECT_THAT(text,
                    testing::ContainsRegex("xDimension.'?4'? xSpacing.'?10.0'? zDimension.'?2'? zSpacing.'?20.0"));
        // Within the grid x goes from 0 to 30 and z from 0 to 20, so the middle is at 15 and 10.
        // The height is left open.
        EXPECT_THAT(text, testing::ContainsRegex("VP5[^0-9]*position.'?15.0 [0-9.]+ 10.0")) << "above the middle";
    }
}

TEST_F(SceneWriters, XamlLandscapeHasItsTextureFromTheTop) {
    BuildSlope();
    Tsrn_SetTextureName("Landscape", WriteFile("map.jpg", "").c_str());
    // XAML counts the second coordinate downwards, so the first row, at 0 from the bottom, becomes
    // 1.0, and the next, at 0.5, stays the same.
    EXPECT_THAT(Flowed(TSRN_WRITE_XAML), HasSubstr("TextureCoordinates=\" 0,1.0 0.3333,1.0 0.6667,1.0 1.0,1.0 0,0.5 "));
}

TEST_F(SceneWriters, X3dIndexesColorsAndNormals) {
    AddMesh("Post", WithColors(Post()));
    Tsrn_TransferDone();
    Tsrn_WriteFlag(TSRN_OPTION_WRITE_VERTEX_NORMALS, 1);
    Tsrn_WriteFlag(TSRN_OPTION_WRITE_VERTEX_COLORS, 1);
    // The order of the color list is left open, hence any index from 0 to 2. The flat triangle
    // needs one normal, so its three corners share index 0.
    EXPECT_THAT(
        Flowed(TSRN_WRITE_X3D),
        testing::ContainsRegex("colorIndex=' ([0-2], ){3}-1, ' colorPerVertex='true' .* normalIndex=' 0, 0, 0, -1, "
                               "' .* > <Color color='.*<Normal vector=' 0 0 -1.0, '/>"));
}

TEST_F(SceneWriters, TextsAreEscaped) {
    BuildPlateAndPost("a&b'c\"\xE9.jpg");
    Tsrn_SetProducedByName("\"Me\" \\");
    for (const int format : {TSRN_WRITE_VRML1, TSRN_WRITE_VRML2, TSRN_WRITE_INVENTOR}) {
        EXPECT_THAT(Written(format), HasSubstr(R"("File produced by \"Me\" \\")"));
        EXPECT_THAT(Written(format), HasSubstr("\"a&b'c\\\"\xE9.jpg\""));
    }
    // Two rules apply in turn: a quote inside the url string first gets a backslash, and then the
    // attribute needs XML entities. The Latin-1 byte E9 becomes UTF-8 here, whereas the VRML and
    // Inventor files keep it as it is.
    EXPECT_THAT(Written(TSRN_WRITE_X3D), HasSubstr("url='\"a&amp;b&apos;c\\&quot;\xC3\xA9.jpg\"'"));
    EXPECT_THAT(Written(TSRN_WRITE_XAML), HasSubstr("ImageSource=\"a&amp;b&apos;c&quot;\xC3\xA9.jpg\""));
}

TEST_F(SceneWriters, XamlOptions) {
    BuildPlateAndPost();
    Edit([](TTsrnBase& state) {
        for (tag_LAYER_DATA& layer : state.model().layers) layer.material.transparency = 0.25f;
    });
    for (const int option :
         {TSRN_OPTION_XAML_BARE_VIEWPORT, TSRN_OPTION_DOUBLE_SIDED_FACES, TSRN_OPTION_WRITE_VERTEX_NORMALS}) {
        Tsrn_WriteFlag(option, 1);
    }
    Tsrn_WriteFlag(TSRN_OPTION_TEXTURE_AS_DIFFUSE, 0);
    const std::string text = Flowed(TSRN_WRITE_XAML);
    EXPECT_THAT(text, testing::StartsWith("<Viewport3D Name="));
    EXPECT_THAT(text, Not(HasSubstr("Light")));
    // A transparency of 0.25 leaves an opacity of 0.75, and 0.75 * 255 gives 191, or bf, in front
    // of Post's red. The textured Plate keeps its own color, 0.8 * 255 = 204 or cc, because the
    // texture does not stand in for diffuse.
    for (const char* part : {"Normals=\" ", "<GeometryModel3D.BackMaterial>", "Brush=\"#bfff0000\"",
                             "Opacity=\"0.75\" />", "AmbientColor=\"#292929\" Color=\"#cccccc\" >"}) {
        EXPECT_THAT(text, HasSubstr(part));
    }
}

TEST_F(SceneWriters, XamlKeepsTheMeshWithoutUvsOfATexturedLayer) {
    BuildPlateAndPost();
    Edit([](TTsrnBase& state) {
        const LayerList& layers = state.model().layers;
        layers.Find("Post")->firstRecord()->SetLayer(layers.Find("Plate"));
    });
    // Plate has 4 vertices and Post 3, so 7 coordinates are needed to keep the list in step with
    // the vertices, although Post has no uvs. The 3 triangles are two of Plate and one of Post.
    EXPECT_THAT(Flowed(TSRN_WRITE_XAML),
                testing::ContainsRegex("TextureCoordinates=\"( [^ ]+){7} \" TriangleIndices=\"( [^ ]+){3} \""));
}

TEST_F(SceneWriters, ChildOfAGroupIsPlacedFromTheLayerAboveIt) {
    for (const char* layer : {"Top", "Low"}) AddMesh(layer, Post());
    Tsrn_TransferDone();
    Tsrn_SetLayerPivotPoint("Top", Point{1, 0, 0}.data());
    Tsrn_SetLayerPivotPoint("Low", Point{10, 0, 0}.data());
    Edit([](TTsrnBase& state) {
        tag_OBJECT_DATA& model = state.model();
        LayerTree& tree = model.layerTree;
        // The existing tree is emptied first, or the layers would be in it twice.
        tree = {};
        LayerTreeNode& top = tree.AddChildLayerNode(nullptr, *model.layers.Find("Top"));
        tree.AddChildLayerNode(&tree.AddLayerTreeChildNode(&top, "Group"), *model.layers.Find("Low"));
    });
    Tsrn_WriteFlag(TSRN_OPTION_WRITE_HIERARCHY_GROUPS, 1);
    // The group has no pivot and gets a transform without translation. Low is therefore placed
    // from Top, two levels up: 10 - 1 = 9.
    EXPECT_THAT(Flowed(TSRN_WRITE_VRML2),
                HasSubstr("} Transform { children [ DEF Low Transform { translation 9.0 0 0"));
    EXPECT_THAT(Flowed(TSRN_WRITE_X3D), HasSubstr("<Transform> <Transform DEF='Low' translation='9.0 0 0'>"));
    EXPECT_THAT(Flowed(TSRN_WRITE_INVENTOR),
                HasSubstr("} Separator { DEF J_Low Separator { Translation { translation 9.0 0 0"));
}

TEST_F(SceneWriters, FormatsThatAreOnlyWrittenSaySoWhenRead) {
    ScriptedUser user;
    for (const int format : {TSRN_READ_X3D, TSRN_READ_INVENTOR}) {
        Edit([&](TTsrnBase& state) {
            // The messages reach the scripted user only when the library is not quiet.
            state.quiet = false;
            state.SelectReadFormat(format);
            EXPECT_FALSE(state.ReadFile(WriteFile(format == TSRN_READ_X3D ? "a.x3d" : "a.iv", "<text>")));
        });
    }
    EXPECT_THAT(user.messages, testing::ElementsAre("Reading X3D files: Not currently supported.",
                                                    "Reading Open Inventor files: Not currently supported."));
}

TEST_F(SceneWriters, EscapeLeavesTheEarlierFileAndNoColorLayers) {
    BuildPlateAndPost();
    BuildColoredCloud();
    Tsrn_WriteFlag(TSRN_OPTION_WRITE_HIERARCHY_GROUPS, 1);
    const std::string path = Path("out");
    for (const int format :
         {TSRN_WRITE_VRML1, TSRN_WRITE_VRML2, TSRN_WRITE_INVENTOR, TSRN_WRITE_X3D, TSRN_WRITE_XAML}) {
        Tsrn_Write(format, path.c_str(), 1);
        const std::string whole = ReadFile("out");
        ScriptedUser user;
        int aborted = 0;
        // Each round presses Escape one check later. The number falls back to 0 once Escape has
        // been pressed; if the write ends before that check, it stays set and the loop ends.
        for (int check = 1; user.escapeAtCheck == 0; ++check) {
            user.escapeAtCheck = check;
            Tsrn_Write(format, WriteFile("out", "earlier").c_str(), 1);
            aborted += ReadFile("out") != whole;
            // Escape may come too late to stop the write, so the whole file is accepted as well,
            // but nothing in between.
            EXPECT_THAT(ReadFile("out"), testing::AnyOf(whole, "earlier"));
            // Plate, Post and Points: the layers made for the cloud's colors are removed after an
            // aborted write too.
            EXPECT_EQ(Tsrn_LayerCount(), 3);
        }
        // Makes sure that some round did interrupt the write, since the checks above would also
        // hold if none had.
        EXPECT_GT(aborted, 0) << format;
    }
}

TEST_F(SceneWriters, XamlNeedsFaces) {
    BuildLines();
    Written(TSRN_WRITE_XAML);
    // A model of lines alone leaves nothing to write, and no empty file may appear.
    EXPECT_FALSE(std::filesystem::exists(Path("demo.xaml")));
}

}  // namespace
}  // namespace tsrn::test
