/*
 * Checks the text of written POV-Ray scenes and the pictures that the renderer makes from them.
 * The tests build a model through the library's calls, then the fixture writes it to scene.pov and
 * hands back the text or one rendered pixel. The picture tests need a povray program on the path.
 */
#include <cstdlib>

#include "studio_b_test.h"

namespace tsrn::test {
namespace {

class PovRay : public StudioB {
protected:
    std::string Scene() const { return Written(TSRN_WRITE_POVRAY, "scene.pov"); }

    /// The colour bytes at the middle of the scene's picture.
    std::array<int, 3> RenderMiddle() const {
        Scene();
        // The command runs in the test folder, so image names relative to the scene can be found
        // there.
        const std::string command = "cd '" + folder().string() + "' && povray scene.pov +W9 +H9 +FP -D +WT1 2>log";
        EXPECT_EQ(std::system(command.c_str()), 0) << ReadFile("log");
        const std::string picture = ReadFile("scene.ppm");
        // The pixels end the file, so counting back from the end needs no parsing of the header.
        // Of 81 pixels the middle one has 40 after it, which puts it 41 pixels from the end.
        const auto byte = [&](int i) { return static_cast<unsigned char>(picture.at(picture.size() - 3 * 41 + i)); };
        return {byte(0), byte(1), byte(2)};
    }
};

TEST_F(PovRay, SceneSetupFollowsTheExtents) {
    AddMesh("Cube", BoxMesh({-1, -1, -1}, {1, 1, 1}));
    Tsrn_TransferDone();
    const std::string scene = Scene();
    EXPECT_THAT(scene, HasSubstr("camera {\r\n  location <1.0, 0.5, -4.0>\r\n  look_at <0, 0, 0>\r\n}\r\n\r\n"
                                 "light_source { <0, 4.0, -10.0> color rgb<1, 1, 1> }\r\n\r\n"
                                 "light_source {\r\n  <0, 0, -8.0>\r\n"));

    Tsrn_WriteFlag(TSRN_OPTION_POV_SCENE_SETUP, 0);
    Tsrn_WriteFlag(TSRN_OPTION_NO_INDENT, 1);
    EXPECT_THAT(Scene(),
                HasSubstr("#version 3.5;\r\n\r\n// Layer: Cube\r\n//\r\nmesh2 {\r\n  vertex_vectors {\r\n    8\r\n"));
}

TEST_F(PovRay, LightsStandInFrontOfAModelFarFromTheOrigin) {
    // The cube is as large as the one at the origin, so the lights keep their offsets from its
    // centre: 100 + 4 = 104 and 100 - 10 = 90.
    AddMesh("Cube", BoxMesh({99, 99, 99}, {101, 101, 101}));
    Tsrn_TransferDone();
    EXPECT_THAT(Scene(), HasSubstr("light_source { <100.0, 104.0, 90.0> color rgb<1, 1, 1> }\r\n\r\n"
                                   "light_source {\r\n  <100.0, 100.0, 92.0>\r\n"));
}

TEST_F(PovRay, CountsMatchTheirLists) {
    BuildTexturedPair("maps/wo\"od.JPG");
    Tsrn_MakeQuads();
    Tsrn_WriteFlag(TSRN_OPTION_WRITE_VERTEX_NORMALS, 1);
    const std::string scene = Scene();
    EXPECT_THAT(scene, HasSubstr("pigment { uv_mapping image_map { jpeg \"wo_od\" } }"));
    EXPECT_THAT(scene, HasSubstr("pigment { color rgb<0, 0, 1.0> }"));

    int lists = 0;
    // The search meets list names that end in s, such as vertex_vectors. From there stoi skips the
    // line end and reads the stated count.
    for (auto at = scene.find("s {\r\n"); at != scene.npos; at = scene.find("s {\r\n", at + 1), ++lists) {
        const std::string list = scene.substr(at + 3, scene.find('}', at) - at - 3);
        EXPECT_EQ(CountOf(list, ">,"), std::stoi(list));
    }
    EXPECT_EQ(lists, 6 + 4);
}

TEST_F(PovRay, AmbientColorsDoNotBurnOut) {
    BuildBox();
    SetDiffuse("Box", {0.5, 0.5, 0.5});
    Tsrn_SetMaterial_F3("Box", TSRN_MATERIAL_AMBIENT_COLOR, Color{1, 1, 1}.data());
    EXPECT_THAT(RenderMiddle(), testing::Each(testing::Lt(180)));
}

TEST_F(PovRay, TheRendererShowsMeshesAndLandscapes) {
    using testing::Gt;
    AddMesh("Box", WithNormals(WithUvs(BoxMesh())));
    Tsrn_TransferDone();
    Tsrn_WriteFlag(TSRN_OPTION_WRITE_VERTEX_NORMALS, 1);
    Tsrn_SetTextureName("Box", WriteFile("green.ppm", "P3\n1 1\n255\n0 255 0\n\n").c_str());
    EXPECT_THAT(RenderMiddle(), ElementsAre(0, Gt(50), 0));

    BuildSlope();
    SetDiffuse("Landscape", {1, 0, 0});
    EXPECT_THAT(RenderMiddle(), ElementsAre(Gt(10), 0, 0));
    // The layer's colour is still red, so a green pixel shows that the texture replaces the
    // colour; red multiplied by green would be black.
    Tsrn_SetTextureName("Landscape", Path("green.ppm").c_str());
    EXPECT_THAT(RenderMiddle(), ElementsAre(0, Gt(10), 0));
}

}  // namespace
}  // namespace tsrn::test
