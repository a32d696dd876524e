/*
 * Sends models through the library's XGL and ZGL writer and reader by way of its C interface. Two
 * tests read corpus files, one reads text put together in place, and the other five build a model,
 * write it and read it back. Write returns the text of out.xgl and leaves the file behind, so a
 * test can check the wording first and then hand the same file to Read. A snapshot to compare with
 * has to be taken before that read replaces the model.
 */
#include "io/compression.h"
#include "io/images/bmp_writer.h"
#include "platform/bitmap.h"
#include "support/library_test.h"
#include "support/model_snapshot.h"
#include "support/sample_landscape.h"

namespace tsrn::test {
namespace {

using namespace testing;

class Xgl : public LibraryTest {
protected:
    // One format constant serves both kinds of file: tests pass .xgl and .zgl paths alike.
    static bool Read(const std::string& path) { return Tsrn_Read(TSRN_READ_XGL, path.c_str(), 1); }

    std::string Write() const {
        Tsrn_Write(TSRN_WRITE_XGL, Path("out.xgl").c_str(), 1);
        return ReadFile("out.xgl");
    }

    /// The textured pair, whose image is red above blue, with lines and points.
    void BuildScene() const {
        TMy_Bitmap image(1, 2);
        image.SetPixel(0, 0, {255, 0, 0});
        image.SetPixel(0, 1, {0, 0, 255});
        // The image has to be on disk before the scene is written, because its pixels go into the
        // XGL text.
        WriteFile("image.bmp", EncodeBmp(image));
        BuildTexturedPair(Path("image.bmp"));
        BuildLines();
        BuildPoints();
    }
};

TEST_F(Xgl, PlacesMeshesByTheirObjects) {
    for (const char* file : {"fuzz/corpus/xgl/scene.xgl", "fuzz/corpus/zgl/scene.zgl"}) {
        ASSERT_TRUE(Read(SourcePath(file)));
        const ModelSnapshot model = Snapshot();
        ASSERT_THAT(model.names(), UnorderedElementsAre("Plain", "Moved", "Two", "Two_1"));
        EXPECT_TRUE(HasBounds(model.layer("Moved"), {1, -2, 0}, {3, -2, 2}));
        EXPECT_TRUE(Near(model.layer("Plain").facing(), {0, -0.5, 0}));
        for (const Corner& corner : model.layer("Plain").triangles.at(0)) {
            EXPECT_TRUE(Near(corner.uv, {float(corner.position[0]), float(corner.position[2])}));
            // The triangle faces straight along -y, so a tilted normal can come from the file but
            // not from the geometry.
            EXPECT_TRUE(Near(corner.normal, {0, -0.8F, 0.6F}));
        }
        EXPECT_THAT(model.layer("Plain").texture, EndsWith("uv_image_1.png"));
        EXPECT_EQ(model.layer("Two").diffuse, (Color{1, 0, 0}));
        EXPECT_EQ(model.layer("Two").lines.size(), 1);
        EXPECT_THAT(model.layer("Two").points, ElementsAre(Point{1, 0, 0}));
        EXPECT_EQ(model.layer("Two_1").transparency, 0.25);
        // Two pixels of four bytes each: opaque red, then green with an alpha of 0x80.
        EXPECT_THAT(Write(),
                    HasSubstr("\r\n    <TEXTURERGBA WIDTH=\"2\" HEIGHT=\"1\">ff0000ff00ff0080</TEXTURERGBA>\r\n"));
    }
}

TEST_F(Xgl, CornersMayShareTextureCoordinates) {
    ASSERT_TRUE(Read(SourcePath("fuzz/corpus/xgl/shared_uvs.xgl")));
    const ModelSnapshot model = Snapshot();
    for (const Corner& corner : model.triangles.at(0)) {
        EXPECT_TRUE(Near(corner.uv, {float(corner.position[0]), float(corner.position[2])}));
    }
}

TEST_F(Xgl, CutsLongNamesAndSurvivesElementsThatNeverEnd) {
    std::string text = "<OBJECT><NAME>" + std::string(100, 'n') + "</NAME>";
    for (int i = 0; i < 30000; ++i) text += "<MAT><DATA>";
    // None of the 60000 elements opened above is closed. The file's 1,2,3 becomes 1,-3,2, since
    // its y points up: x, y, z turns into x, -z, y.
    ASSERT_TRUE(Read(WriteFile("a.xgl", text + "<MESH><P>1,2,3</P><PT><PV1><PREF>-1</PREF></PV1></PT>")));
    EXPECT_THAT(Snapshot().layer(std::string(79, 'n')).points, ElementsAre(Point{1, -3, 2}));
}

TEST_F(Xgl, CarriesTheModelAndItsImageInEveryLayout) {
    for (const int option :
         {TSRN_OPTION_XGL_SINGLE_LINE, TSRN_OPTION_WRITE_HIERARCHY_GROUPS, TSRN_OPTION_COMBINE_LAYERS}) {
        SCOPED_TRACE(option);
        Tsrn_Clear();
        BuildScene();
        Tsrn_SetLayerParent("Cube", "Box");
        Tsrn_SetLayerPivotPoint("Box", Point{1, 2, 3}.data());
        const ModelSnapshot before = Snapshot();
        Tsrn_WriteFlag(option, 1);
        const std::string text = Write();
        // Cube's offset from its parent's pivot is -1,-2,-3 in the model, which is -1,-3,2 in the
        // file's axes. It is written for hierarchy groups alone.
        EXPECT_EQ(text.find("<POSITION>-1.0,-3.0,2.0</POSITION>") != text.npos,
                  option == TSRN_OPTION_WRITE_HIERARCHY_GROUPS);
        EXPECT_EQ(text.find('\n') == text.npos, option == TSRN_OPTION_XGL_SINGLE_LINE);
        Tsrn_WriteFlag(option, 0);
        // With the image gone, the pixels in the last check must have come out of the XGL file.
        std::filesystem::remove(Path("image.bmp"));

        ASSERT_TRUE(Read(Path("out.xgl")));
        const ModelSnapshot after = Snapshot();
        EXPECT_TRUE(SameGeometry(after, before, {.uvs = true}));
        // Combined layers lose their names and are called after the file, so Cube's material is
        // found under out_1.
        EXPECT_EQ(after.layer(option == TSRN_OPTION_COMBINE_LAYERS ? "out_1" : "Cube").diffuse,
                  before.layer("Cube").diffuse);
        EXPECT_THAT(Write(), HasSubstr(">ff00000000ff</TEXTURERGB>"));
    }
}

TEST_F(Xgl, AnAvatarIsWrittenAboutTheGroundBelowItsPelvis) {
    BuildTexturedPair("");
    Tsrn_SetLayerParent("Cube", "Box");
    Tsrn_SetLayerPivotPoint("Box", Point{1, 2, 3}.data());
    Tsrn_SetMaterial_I1("Box", TSRN_MATERIAL_AVATAR_TAG, 1);
    Tsrn_WriteFlag(TSRN_OPTION_WRITE_AVATAR, 1);
    Write();
    ASSERT_TRUE(Read(Path("out.xgl")));
    // The pivot's x and y are taken off, but not its height of 3: both layers move by -1,-2,0.
    EXPECT_TRUE(HasBounds(SnapshotLayer("Box"), {0, 0, 3}, {2, 4, 11}));
    EXPECT_TRUE(HasBounds(SnapshotLayer("Cube"), {-1, -2, 0}, {0, -1, 1}));
}

TEST_F(Xgl, NamesNoTextureThatIsNotInTheFile) {
    BuildScene();
    AddMesh("Lost", WithUvs(BoxMesh()));
    Tsrn_TransferDone();
    Tsrn_SetTextureName("Lost", Path("lost.bmp").c_str());
    EXPECT_THAT(Write(), Not(HasSubstr("<TEXTUREREF>-1")));
    ASSERT_TRUE(Read(Path("out.xgl")));
    EXPECT_EQ(Snapshot().layer("Lost").texture, "");
}

TEST_F(Xgl, ZglIsTheSameDocumentCompressed) {
    AddMesh("Grid", WithNormals(GridMesh(20, 20)));
    Tsrn_TransferDone();
    Tsrn_WriteFlag(TSRN_OPTION_WRITE_VERTEX_NORMALS, 1);
    const ModelSnapshot before = Snapshot();
    const std::string plain = Write();
    ASSERT_GT(plain.size(), 1 << 16);
    Tsrn_Write(TSRN_WRITE_ZGL, Path("out.ZGL").c_str(), 1);
    // The limit leaves room for one byte too many, so a longer document shows up as a difference.
    // Comparing inside EXPECT_TRUE keeps both long texts out of a failure message.
    EXPECT_TRUE(InflateFile(AsBytes(ReadFile("out.ZGL")), plain.size() + 1).text() == plain);
    ASSERT_TRUE(Read(Path("out.ZGL")));
    EXPECT_TRUE(SameGeometry(Snapshot(), before, {.normals = true, .tolerance = 1e-3}));
}

TEST_F(Xgl, WritesALandscape) {
    BuildSlope();
    Write();
    ASSERT_TRUE(Read(Path("out.xgl")));
    // The sum of area times normal: a plan area of 1200 that rises by 0.1 along x and 0.25 along
    // y.
    EXPECT_TRUE(Near(Snapshot().facing(), {-120, -300, 1200}));
}

}  // namespace
}  // namespace tsrn::test
