/*
 * Writes scenes and models as Kerkythea XML and searches the text for matrices, names and list
 * lengths. Scenes with cameras and lights are read from VRML first, which has y up, while the file
 * has z up: (x, y, z) becomes (x, -z, y). A matrix is written by rows, its columns being right,
 * down, view direction and place.
 */
#include "support/file_pieces.h"
#include "support/library_test.h"
#include "support/sample_landscape.h"
#include "support/sample_models.h"

namespace tsrn::test {
namespace {

using namespace testing;

class Kerkythea : public LibraryTest {
protected:
    std::string Write() {
        // The name has two hyphens, which an XML comment may not contain, and an ampersand, which
        // has to be escaped. Every call uses the same file.
        Tsrn_Write(TSRN_WRITE_KERKYTHEA, Path("a--b&c.xml").c_str(), 1);
        return ReadFile("a--b&c.xml");
    }
};

TEST_F(Kerkythea, WritesTheCamerasAndLightsOfAVrmlScene) {
    const std::string scene = WriteFile("scene.wrl", R"(#VRML V2.0 utf8
        Viewpoint { position 10 2 0 orientation 0 1 0 1.5707963 description "East" }
        PointLight { location 1 2 3 intensity 0.5 }
        DirectionalLight { direction 0 -1 0 }
        SpotLight { direction 1 0 0 cutOffAngle 0.5235988 }
        Shape { geometry Box {} })");
    ASSERT_TRUE(Tsrn_Read(TSRN_READ_VRML, scene.c_str(), 1));
    std::string file = Write();
    EXPECT_THAT(file, HasSubstr("\"./Cameras/East\""));
    // The place (10, 2, 0) becomes (10, 0, 2), the last number of each row. A quarter turn about
    // the upright axis makes the camera look along -x, which is the third column.
    EXPECT_THAT(file, HasSubstr("Value=\"0 0 -1.0 10.0 1.0 0 0 0 0 -1.0 0 2.0\""));
    EXPECT_THAT(file, AllOf(HasSubstr("\"./Lights/Sun\""), HasSubstr("\"./Lights/Light #1\"")));
    // The point light at (1, 2, 3) lands at (1, -3, 2).
    EXPECT_THAT(file, HasSubstr("Value=\"1.0 0 0 1.0 0 -1.0 0 -3.0 0 0 -1.0 2.0\""));
    EXPECT_THAT(file, HasSubstr("Value=\"0 0 1.0 0 0 1.0 0 0 -1.0 0 0 0\""));
    EXPECT_EQ(CountOf(file, "<Object "), CountOf(file, "</Object>"));

    Tsrn_WriteFlag(TSRN_OPTION_KERKYTHEA_POINTS_AS_SPOTS, 1);
    // The intensity of 0.5 times 3 gives the multiplier of 1.5 expected below.
    Tsrn_Kerkythea_SetMultiplier(1, 3);
    file = Write();
    EXPECT_THAT(file, HasSubstr("Value=\"-1.0 0 0 1.0 0 1.0 0 -3.0 0 0 -1.0 2.0\""));
    EXPECT_THAT(file, HasSubstr("\"Fall Off\" Type=\"Real\" Value=\"120.0\""));
    EXPECT_THAT(file, HasSubstr("\"Multiplier\" Type=\"Real\" Value=\"1.5\""));
}

TEST_F(Kerkythea, ListsAreAsLongAsTheySay) {
    BuildTexturedPair(WriteFile("wood.png", "image"));
    Tsrn_WriteFlag(TSRN_OPTION_WRITE_VERTEX_NORMALS, 1);
    std::string file = Write();
    EXPECT_THAT(file,
                AllOf(HasSubstr("a- -b&amp;c.xml\" -->"), HasSubstr("./Scenes/a--b&amp;c"), HasSubstr("wood.png")));
    // Two meshes with a list of points and one of normals each make four lists of 24. Just one
    // mesh has a texture, hence 24 texture points.
    EXPECT_EQ(CountOf(file, "Point3D List\" Value=\"24\""), 4);
    EXPECT_EQ(CountOf(file, "<P xyz="), 4 * 24);
    EXPECT_EQ(CountOf(file, "<P xy="), 24);
    EXPECT_EQ(CountOf(file, "<F ijk="), 24);

    BuildSlope();
    file = Write();
    // The landscape shares its 12 grid points between cells and writes no normals, although the
    // option is still on.
    EXPECT_EQ(CountOf(file, "<P xyz="), 12);
    EXPECT_THAT(file, HasSubstr("<F ijk=\"0 1 4\"/>"));

    // Lines give this format nothing to write, so the file of the landscape must stay as it was.
    Tsrn_Clear();
    BuildLines();
    EXPECT_EQ(Write(), file);
}

TEST_F(Kerkythea, OptionsShapeTheLights) {
    // A third of a turn about (1, 1, 1) carries x to y, y to z and z to x.
    const std::string scene = WriteFile("scene.wrl", R"(#VRML V2.0 utf8
        Viewpoint { position 0 0 0 orientation 1 1 1 2.0943951 }
        DirectionalLight { direction 0 -1 0 }
        SpotLight { cutOffAngle 0.5235988 }
        Transform { translation 5 0 0 children Shape { geometry Box {} } })");
    ASSERT_TRUE(Tsrn_Read(TSRN_READ_VRML, scene.c_str(), 1));
    // The camera's right is the model's z, and it looks along -x.
    EXPECT_THAT(Write(), HasSubstr("Value=\"0 0 -1.0 0 0 1.0 0 0 1.0 0 0 0\""));
    // A directional light has no place, so it gets one 4 above the centre of the box, at (5, 0,
    // 4).
    EXPECT_THAT(Write(), HasSubstr(" 0 0 -1.0 4.0\""));

    Tsrn_WriteFlag(TSRN_OPTION_KERKYTHEA_DIRECTIONAL_AS, 2);
    Tsrn_WriteFlag(TSRN_OPTION_KERKYTHEA_USE_HOT_FRACTION, 1);
    // The cut-off of 0.5235988 is 30 degrees, so the cone is 60 wide and a quarter of it gives a
    // hot spot of 15.
    Tsrn_Kerkythea_SetSpotHotFraction(0.25f);
    EXPECT_THAT(Write(), AllOf(Not(HasSubstr("Lights/Sun")), HasSubstr("Value=\"-1.0 0 0 5.0 0 1.0 0 0 0 0 -1.0 4.0\""),
                               HasSubstr("\"Fall Off\" Type=\"Real\" Value=\"140.0\""),
                               HasSubstr("\"Hot Spot\" Type=\"Real\" Value=\"15.0")));
}

TEST_F(Kerkythea, AGlowingLayerEmitsAndAPngCutsOut) {
    // The ending is in capitals and must count as PNG all the same, once the option is on.
    BuildTexturedPair(WriteFile("leaf.PNG", "image"));
    Tsrn_SetMaterial_F3("Cube", TSRN_MATERIAL_EMISSIVE_COLOR, Color{1, 0.5, 0}.data());
    EXPECT_THAT(Write(), Not(HasSubstr("Alpha Mapping")));
    Tsrn_WriteFlag(TSRN_OPTION_KERKYTHEA_PNG_ALPHA, 1);
    const std::string file = Write();
    EXPECT_EQ(CountOf(file, "\"Alpha Channel\" Type=\"Boolean\" Value=\"1\""), 1);
    EXPECT_EQ(CountOf(file, "Type=\"Emittance\""), 1);
    EXPECT_THAT(file, HasSubstr("Value=\"1.0 0.5 0\""));
}

TEST_F(Kerkythea, ALandscapesTextureStartsAtItsTop) {
    BuildSlope();
    Tsrn_SetTextureName("Landscape", WriteFile("ground.png", "image").c_str());
    const std::string file = Write();
    EXPECT_EQ(CountOf(file, "<P xy="), 12);
    // The first grid point gets v = 1, the upper edge of the picture.
    EXPECT_THAT(file, ContainsRegex("Point2D List\" Value=\"12\">\\s*<P xy=\"0 1.0\"/>"));
}

}  // namespace
}  // namespace tsrn::test
