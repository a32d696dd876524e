/*
 * Feeds OBJ and MTL texts to the library and checks the layers that come out, then checks the
 * texts that the writer makes of such layers. Read stores its text as in.obj in the test's folder,
 * where libraries and images written beforehand lie beside it. Write leaves out.obj and out.mtl in
 * the same place, so its text can go straight back to Read. The file has y up and the model z, so
 * x, y, z becomes x, -z, y, and the corners of a face are stored in reverse order.
 */
#include "support/library_test.h"
#include "support/model_snapshot.h"
#include "support/sample_landscape.h"

namespace tsrn::test {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

const std::string kCorners = "v 0 0 0\nv 1 0 0\nv 0 1 0\n";

class WavefrontTest : public LibraryTest {
protected:
    int Read(std::string_view text) { return Tsrn_Read(TSRN_READ_WAVEFRONT, WriteFile("in.obj", text).c_str(), 1); }

    /// The text of the written file, with plain line ends.
    std::string Write() {
        // The result is not looked at here: a failed write shows as empty text.
        Tsrn_Write(TSRN_WRITE_WAVEFRONT, Path("out.obj").c_str(), 1);
        return Text("out.obj");
    }

    std::string Text(std::string_view name) {
        std::string text = ReadFile(name);
        // Equal counts stand for a carriage return at each line end. Once those are dropped, the
        // expected texts can use plain newlines.
        EXPECT_EQ(std::ranges::count(text, '\r'), std::ranges::count(text, '\n'));
        std::erase(text, '\r');
        return text;
    }
};

TEST_F(WavefrontTest, ReadsYUpAndAnticlockwise) {
    ASSERT_TRUE(
        Read("v 0 0 0\nv 1 0 0\nv 0 1 0\nv 9 9 9\nvt 0.25\nvt 1 0\nvt 0 1 7\nvn 0 0.6 0.8\nf 1/1/1 2/2 3/3/1\n"));
    // The given 0, 0.6, 0.8 becomes 0, -0.8, 0.6. Corner 2 names no normal and is expected to get
    // the same one as its neighbours. A missing v counts as 0, and a third texture coordinate is
    // ignored.
    const Direction normal{0, -0.8f, 0.6f};
    const Triangle stored{{{{0, 0, 1}, {0, 1}, normal}, {{1, 0, 0}, {1, 0}, normal}, {{0, 0, 0}, {0.25, 0}, normal}}};
    const LayerSnapshot layer = Snapshot().layer("Object");
    EXPECT_TRUE(SameGeometry(layer, {.triangles = {stored}}, {.uvs = true, .normals = true}));
    // The vertex 9 9 9 belongs to no face and must not reach the mesh.
    EXPECT_EQ(layer.meshVertexCount, 3);
}

TEST_F(WavefrontTest, ReadsEverySpellingOfOneTriangle) {
    ASSERT_TRUE(Read(kCorners + "f 1 2 3"));
    const ModelSnapshot expected = Snapshot();
    // Negative numbers count back from the vertices read so far, so a later v must not shift them.
    // Numbers out of range go to the nearest end: 0 2 99 means 1 2 3. A face ahead of all
    // vertices, or with a single corner, gives no triangle, and texture vertex 7 need not exist. A
    // backslash joins two lines except within a remark, where it would swallow the face below.
    const std::string files[] = {
        kCorners + "f -3 -2 -1\nv 5 5 5\n",
        kCorners + "f 1 \\\n 2\\\n3\n",
        kCorners + "\tFO\t1//  2/7 3///x # c:\\4\nf 1\nf\n",
        kCorners + "f 0 2 99\n",
        kCorners + "f -99999999999 2 99999999999\n",
        "f 1 2 3\r" + kCorners + "f 1 2 \\",
        "\xEF\xBB\xBFv 0\r\nV 1 0 \\\n0 1\nv 0 1 0 # \\\nf 1 2 3\no a\ng b\ns 1\nl 1 2\np 1\n",
    };
    for (const std::string& file : files) {
        ASSERT_TRUE(Read(file)) << file;
        // Only triangles are compared, since a face such as f 1 2 gives a line that the plain
        // triangle lacks.
        EXPECT_TRUE(SameGeometry({.triangles = Snapshot().triangles}, expected)) << file;
    }
}

TEST_F(WavefrontTest, RefusesFilesWithoutGeometry) {
    // Capitals alone do not make a file, though V is accepted after a first small v. Faces need
    // vertices, and faces whose corners all coincide leave neither a triangle nor a line.
    for (const char* file :
         {"", "V 0 0 0\nV 1 0 0\nV 0 1 0\nF 1 2 3\n", "usemtl a\nf 1 2 3\n", "v 1 2 3\nf 1 1 1\nf 1 1\n"}) {
        EXPECT_FALSE(Read(file)) << file;
    }
    EXPECT_TRUE(Read(kCorners + "f 1 2 3"));
}

TEST_F(WavefrontTest, MakesALayerOfEachMaterial) {
    // The first definition of a name wins, so red stays red despite late.mtl. A Kd ahead of the
    // first newmtl, or below a nameless one, changes no material.
    WriteFile("Two Words.mtl", "Kd 0 0 1\nnewmtl red\n Kd 1 0 0\n Ns 128\n d 0.25\nnewmtl\nKd 0 1 0\n");
    WriteFile("b.mtl", "newmtl _2nd\nkd 0.5\nd 2\nnewmtl unused\n");
    WriteFile("late.mtl", "newmtl plain\nKd 0 0 1\nnewmtl red\nKd 0 1 0\n");
    // A missing library is passed over, and the one with a drive and folder is found by its bare
    // name beside the OBJ file, whatever its case.
    ASSERT_TRUE(
        Read("mtllib none.mtl\nmtllib \"two words.mtl\" c:\\x\\b.MTL\nmtllib late.mtl\n" + kCorners +
             "v 0 0 1\nusemtl red # first\nf 1 2 3\nusemtl _2nd\nf 1 2 4\nusemtl\nf 1 3 4\nusemtl RED\nf 2 3 4\n"
             "usemtl plain\nf 1 2\nf 3 3 4 4\nusemtl idle\n"));
    const ModelSnapshot model = Snapshot();
    // The nameless usemtl leaves _2nd in force, which gives that layer its second triangle. The
    // materials unused and idle have no faces and get no layer.
    EXPECT_THAT(model.names(), ElementsAre("2nd", "plain", "red"));
    EXPECT_EQ(model.layer("red").triangles.size(), 2u);
    EXPECT_EQ(model.layer("red").diffuse, (Color{1, 0, 0}));
    // Transparency is 1 - d, so d 0.25 gives 0.75. The d 2 of the other material is cut to 1 and
    // gives 0.
    EXPECT_EQ(model.layer("red").transparency, 0.75);
    EXPECT_EQ(model.layer("red").pen, 1);
    EXPECT_EQ(model.layer("2nd").triangles.size(), 2u);
    EXPECT_EQ(model.layer("2nd").diffuse, (Color{0.5, 0.5, 0.5}));
    EXPECT_EQ(model.layer("2nd").transparency, 0);
    // Both f 1 2 and f 3 3 4 4 count as lines, as their corners make only two distinct points.
    EXPECT_EQ(model.layer("plain").lines.size(), 2u);
    EXPECT_EQ(model.layer("plain").diffuse, (Color{0, 0, 1}));
    float shininess = 0;
    Tsrn_GetMaterial_F1("red", TSRN_MATERIAL_SHININESS, &shininess);
    EXPECT_EQ(shininess, 1);
}

TEST_F(WavefrontTest, NumberSignsAndInchesBelongToNamesThatExist) {
    // A number sign starts a remark unless the name with it is defined: Material #25 is, but of
    // Oak #2 only Oak is. Material #27 is defined nowhere and still keeps its number. In layer
    // names the blank and the sign each become an underscore.
    WriteFile("24\" part #1.mtl", "newmtl Material #25\nKd 1 0 0\nnewmtl Material #26\nKd 0 0 1\nnewmtl Oak\n");
    ASSERT_TRUE(Read("mtllib 24\" part #1.mtl\n" + kCorners +
                     "usemtl Material #25\nf 1 2 3\nusemtl Material #26\nf 1 2 3\nusemtl Material #27\nf 1 2 3\n"
                     "usemtl Oak #2\nf 1 2 3\n"));
    const ModelSnapshot model = Snapshot();
    ASSERT_THAT(model.names(), ElementsAre("Material__25", "Material__26", "Material__27", "Oak"));
    EXPECT_EQ(model.layer("Material__26").diffuse, (Color{0, 0, 1}));
}

TEST_F(WavefrontTest, BlanksBeforeAMaterialCountOnlyWhereTheyTellTwoApart) {
    // In the last case two names differ only by a blank in front, and usemtl must pick the second,
    // whose Kd is 1 0 0. In the others the one definition answers to either spelling.
    const std::pair<std::string, std::string> cases[] = {{"newmtl red", "usemtl  red"},
                                                         {"newmtl  red", "usemtl red"},
                                                         {"newmtl\t\tred ", "usemtl   red # remark"},
                                                         {"newmtl red\nKd 0 0 1\nnewmtl  red", "usemtl  red"}};
    for (const auto& [definition, use] : cases) {
        WriteFile("a.mtl", definition + "\nKd 1 0 0\n");
        ASSERT_TRUE(Read("mtllib a.mtl\n" + kCorners + use + "\nf 1 2 3\n"));
        EXPECT_EQ(Snapshot().layers.at(0).diffuse, (Color{1, 0, 0})) << definition;
    }
}

TEST_F(WavefrontTest, RemarksAndBlanksLeaveAMaterialAsItIs) {
    // The map keeps #1.png as part of its name and loses only the remark at the end.
    WriteFile("a.mtl", "newmtl grey # remark\nKd 0.5 # remark\nmap_Kd Map #1.png # remark\n");
    ASSERT_TRUE(
        Read("mtllib a.mtl\n" + kCorners + "vt 0 0\nusemtl  grey\nf 1/1 2/1 3/1\nusemtl grey\nf 3/1 2/1 1/1\n"));
    ASSERT_THAT(Snapshot().names(), ElementsAre("grey"));
    EXPECT_EQ(Snapshot().layer("grey").diffuse, (Color{0.5, 0.5, 0.5}));
    EXPECT_THAT(Snapshot().layer("grey").texture, testing::EndsWith("Map #1.png"));
}

TEST_F(WavefrontTest, NumberedMaterialsStayApartWithoutTheirLibrary) {
    // With no library to ask, a sign before a digit stays in the name, and one before a letter
    // begins a remark.
    ASSERT_TRUE(Read(kCorners + "usemtl Material #1\nf 1 2 3\nusemtl Material #2\nf 3 2 1\nusemtl a #b\nf 1 2 3\n"));
    EXPECT_THAT(Snapshot().names(), ElementsAre("a", "Material__1", "Material__2"));
}

TEST_F(WavefrontTest, ATextureIsFoundBehindTheOptionsOfItsMap) {
    // Options are skipped together with their values, a name may contain blanks or commas, and
    // -s.png is a file and no option. None of these images exists, so the expected path is simply
    // the name put beside the library.
    const std::pair<std::string, std::string> cases[] = {{"-s 2 2 1 -o 0.5 wood.png", "wood.png"},
                                                         {"-clamp on -mm 0 1 -bm 1 Old wood.png", "Old wood.png"},
                                                         {"-t 0 0 0 2.png", "2.png"},
                                                         {"-s.png", "-s.png"},
                                                         {"oak,red.png", "oak,red.png"},
                                                         {"wood.png, 1", "wood.png"}};
    for (const auto& [map, file] : cases) {
        WriteFile("a.mtl", "newmtl m\nmap_Kd " + map);
        ASSERT_TRUE(Read("mtllib a.mtl\n" + kCorners + "vt 0 0\nusemtl m\nf 1/1 2/1 3/1\n"));
        EXPECT_EQ(Snapshot().layer("m").texture, Path(file)) << map;
    }
}

TEST_F(WavefrontTest, ALibraryThatIsNotBesideTheFileIsFoundByItsPath) {
    const std::string library = "newmtl m\nKd 1 0 0\nmap_Kd maps\\wood.png\n";
    WriteFile("lib/a.mtl", library);
    WriteFile("lib/maps/Wood.png", "");
    const auto read = [&](const std::string& name) {
        const std::string text = "mtllib " + name + "\n" + kCorners + "vt 0 0\nusemtl m\nf 1/1 2/1 3/1\n";
        return Tsrn_Read(TSRN_READ_WAVEFRONT, WriteFile("house/in.obj", text).c_str(), 1);
    };
    // The image's path counts from the library's folder and not from the OBJ file's, and it comes
    // back in the spelling that the disk has.
    for (const std::string& name : {std::string("../lib/a.mtl"), std::string("..\\LIB\\A.mtl"), Path("lib/a.mtl")}) {
        ASSERT_TRUE(read(name));
        EXPECT_EQ(Snapshot().layer("m").diffuse, (Color{1, 0, 0})) << name;
        EXPECT_EQ(Snapshot().layer("m").texture, Path("lib/maps/Wood.png")) << name;
    }
    // The writer would name its library a.mtl, which here is the one just read, so it has to
    // choose another name and leave that text alone.
    Tsrn_Write(TSRN_WRITE_WAVEFRONT, Path("lib/a.obj").c_str(), 1);
    EXPECT_EQ(ReadFile("lib/a.mtl"), library);
    EXPECT_THAT(ReadFile("lib/a.obj"), HasSubstr("mtllib a.obj.mtl"));

    // When the image's folder is gone, its bare name is looked for beside the library, even with
    // another extension. The second file really has %20 in its name.
    for (const auto& [image, name] :
         {std::pair<std::string, std::string>{"wood.jpg", "C:\\gone\\wood.bmp"}, {"a%20b.jpg", "file:a%20b.jpg"}}) {
        WriteFile("lib/a.mtl", "newmtl m\nmap_Kd " + name + "\n");
        WriteFile("lib/" + image, "");
        ASSERT_TRUE(read("../lib/a.mtl"));
        EXPECT_EQ(Snapshot().layer("m").texture, Path("lib/" + image));
    }

    // A library of the same name beside the OBJ file goes before the one at the given path.
    WriteFile("house/a.mtl", "newmtl m\nKd 0 0 1\n");
    ASSERT_TRUE(read("../lib/a.mtl"));
    EXPECT_EQ(Snapshot().layer("m").diffuse, (Color{0, 0, 1}));
}

TEST_F(WavefrontTest, AMaterialWithoutAColourIsBlackUnlessThatHidesATexture) {
    for (const auto& [statement, level] : {std::pair{"Ka 1 0 0", 0.0f}, {"map_Kd a.png", 1.0f}}) {
        WriteFile("a.mtl", std::string("newmtl m\n") + statement);
        ASSERT_TRUE(Read("mtllib a.mtl\n" + kCorners + "vt 0 0\nusemtl m\nf 1/1 2/1 3/1\n"));
        EXPECT_EQ(Snapshot().layer("m").diffuse, (Color{level, level, level})) << statement;
    }
}

TEST_F(WavefrontTest, CutsAConcavePolygon) {
    ASSERT_TRUE(Read("v 0 0 0\nv 2 0 0\nv 2 1 0\nv 1 1 0\nv 1 2 0\nv 0 2 0\nf 1 2 3 4 5 6\n"));
    // The outline covers 2 + 1 = 3. Area counts every triangle as positive while facing lets
    // opposite ones cancel, so 3 in both rules out triangles that overlap or are turned over.
    EXPECT_NEAR(Snapshot().area(), 3, kTolerance);
    EXPECT_TRUE(Near(Snapshot().facing(), {0, -3, 0}));
}

TEST_F(WavefrontTest, AddingAFileLeavesTheFirstAsItWas) {
    std::string first = WriteFile("a.obj", kCorners + "f 1 2 3\n");
    std::string second = WriteFile("b.obj", kCorners + "f 1 2 3\n");
    char* names[] = {first.data(), second.data()};
    ASSERT_TRUE(Tsrn_Multi_Read(TSRN_READ_WAVEFRONT, 2, 260, names, 1));
    // Each file adds 0, -0.5, 0. If the second read turned the first triangle round again, the sum
    // would be 0.
    EXPECT_TRUE(Near(Snapshot().facing(), {0, -1, 0}));
}

TEST_F(WavefrontTest, WritesThisText) {
    WriteFile("m.mtl", "newmtl 3rd-floor\nKd 1 0.5 0\nNs 128\nd 0.75\nmap_Kd \"wall.png\", 1\n");
    WriteFile("wall.png", "");
    ASSERT_TRUE(
        Read("mtllib m.mtl\nusemtl 3rd-floor\nv 0 0 0\nv 0 0 -1\nv 0 2 -1\nv 0 2 0\nv 1 0 0\n"
             "vt 0 0\nvt 1 0\nvt 1 1\nvt 0 1\nf 1/1 2/2 3/3 4/4\nf 1 5\n"));
    Tsrn_SetProducedByName("Test");
    Tsrn_WriteFlag(TSRN_OPTION_OBJ_WRITE_GROUPS, 1);
    Tsrn_WriteFlag(TSRN_OPTION_WRITE_VERTEX_NORMALS, 1);
    // The name gets an underscore before its digit and another in place of its hyphen. Texture
    // vertices are listed in sorted order, so the 1 0 of the second corner is number 3. The line
    // has vertices 5 and 6 to itself, each doubled in a face of four corners that the reader takes
    // for a line again.
    EXPECT_EQ(Write(), R"(# File produced by Test

mtllib out.mtl

g _3rd_floor

v 0 0 0
v 0 0 -1.0
v 0 2.0 -1.0
v 0 2.0 0
v 0 0 0
v 1.0 0 0
# 6 vertices

vt 0 0
vt 0 1.0
vt 1.0 0
vt 1.0 1.0
# 4 texture vertices

vn 1.0 0 0
# 1 vertex normals

s off

usemtl _3rd_floor

f 1/1/1 2/3/1 3/4/1 4/2/1
# 1 faces

f 5 5 6 6
)");
    EXPECT_EQ(Text("out.mtl"),
              "# File produced by Test\n\nnewmtl _3rd_floor\n  Ns 128.0\n  d 0.75\n  illum 2\n"
              "  Kd 1.0 0.5 0\n  Ka 0 0 0\n  Ks 0 0 0\n  map_Kd " +
                  Path("wall.png") + "\n");

    for (const int option : {TSRN_OPTION_WRITE_QUADS, TSRN_OPTION_WRITE_TEXTURES, TSRN_OPTION_WRITE_LINE_RECORDS}) {
        Tsrn_WriteFlag(option, 0);
    }
    // Without quads the face is cut from corner 1 to corner 3, and without textures the middle
    // field of each corner is empty.
    EXPECT_THAT(Write(), testing::EndsWith("\n\nf 1//1 2//1 3//1\nf 3//1 4//1 1//1\n# 2 faces\n"));
    EXPECT_THAT(Text("out.mtl"), Not(HasSubstr("map_Kd")));
}

TEST_F(WavefrontTest, SeveralLayersReadBackAsTheyWere) {
    AddMesh("a", WithNormals(WithUvs(BoxMesh({1, 2, 3}, {3, 6, 11}))));
    AddPolyline("a", {{0, 0, 0}, {1, 0, 0}, {1, 2, 3}});
    AddMesh("b", WithNormals(BoxMesh()));
    AddMesh("c", WithNormals(WithUvs(GridMesh(3, 2))));
    Tsrn_TransferDone();
    const ModelSnapshot before = Snapshot();
    Tsrn_WriteFlag(TSRN_OPTION_WRITE_VERTEX_NORMALS, 1);
    // Read puts in.obj beside out.mtl, so the materials are found again. Numbers in an OBJ file
    // run on through all layers, and b, which has no texture coordinates, must not upset the
    // counting for c.
    ASSERT_TRUE(Read(Write()));
    for (const LayerSnapshot& layer : before.layers) {
        EXPECT_TRUE(
            SameGeometry(Snapshot().layer(layer.name), layer, {.uvs = true, .normals = true, .tolerance = 2e-4}));
    }
}

TEST_F(WavefrontTest, LandscapeIsATexturedQuadToACell) {
    BuildSlope();
    Tsrn_SetTextureName("Landscape", WriteFile("land.png", "").c_str());
    const std::string text = Write();
    // A row holds four points, so the first cell joins 1 and 2 to 5 and 6. Each point's texture
    // vertex has the same number as the point.
    EXPECT_THAT(text,
                HasSubstr("vt 1.0 1.0\n# 12 texture vertices\n\ns off\n\nusemtl Landscape\n\nf 2/2 6/6 5/5 1/1\n"));
    ASSERT_TRUE(Read(text));
    // The ground area is 1200, so the slope rises by 120 / 1200 = 0.1 along x and by 300 / 1200 =
    // 0.25 along y.
    EXPECT_TRUE(Near(Snapshot().facing(), {-120, -300, 1200}));
    EXPECT_EQ(Snapshot().layer("Landscape").texture, Path("land.png"));
}

TEST_F(WavefrontTest, FailsWhenTheLibraryCannotBeMade) {
    BuildCube();
    // A folder of that name keeps the library from being created, and then no OBJ text may be left
    // either.
    std::filesystem::create_directory(Path("out.mtl"));
    EXPECT_EQ(Write(), "");
}

}  // namespace
}  // namespace tsrn::test
