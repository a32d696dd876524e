/*
 * Checks the POV-Ray export in two ways: by searching the text of the written scene, and by
 * running the povray program on it and judging the pixels. For a picture, the library's current
 * model is written to scene.pov, rendered to scene.ppm in the same folder and read back as
 * colours. The picture tests therefore need a povray executable on the path.
 */
#include <fmt/format.h>

#include <cstdlib>

#include "support/format_test.h"

namespace tsrn::test {
namespace {

class PovRay : public FormatTest {
protected:
    std::string Scene() const { return Written(TSRN_WRITE_POVRAY, "scene.pov"); }

    /// The colours of the scene's picture, row by row from the top.
    std::vector<std::array<int, 3>> Render(int width, int height) const {
        Scene();
        // The cd makes the picture and the log land beside the scene. +FP asks for PPM, whose
        // pixels are plain bytes, and -D keeps a preview window from opening.
        const std::string command =
            fmt::format("cd '{}' && povray scene.pov +W{} +H{} +FP -D +WT1 2>log", folder().string(), width, height);
        EXPECT_EQ(std::system(command.c_str()), 0) << ReadFile("log");
        const std::string file = ReadFile("scene.ppm");
        std::vector<std::array<int, 3>> picture(width * height);
        // Counting back from the end skips the PPM header, whose length varies with the numbers in
        // it. A 9 by 9 picture takes the last 243 bytes.
        auto byte = file.end() - 3 * width * height;
        for (auto& pixel : picture) {
            for (int& value : pixel) value = static_cast<unsigned char>(*byte++);
        }
        return picture;
    }

    // Index 40 is row 4, column 4 of the 9 by 9 pixels: 4 * 9 + 4.
    std::array<int, 3> RenderMiddle() const { return Render(9, 9)[40]; }
};

TEST_F(PovRay, SceneSetupFollowsTheExtents) {
    AddMesh("Cube", BoxMesh({-1, -1, -1}, {1, 1, 1}));
    Tsrn_TransferDone();
    const std::string scene = Scene();
    EXPECT_THAT(scene, HasSubstr("camera {\r\n  location <1.0, 0.5, -4.0>\r\n"
                                 "  right x*image_width/image_height\r\n  look_at <0, 0, 0>\r\n}\r\n\r\n"
                                 "light_source { <0, 4.0, -10.0> color rgb<1, 1, 1> }\r\n\r\n"
                                 "light_source {\r\n  <0, 0, -8.0>\r\n"));

    Tsrn_WriteFlag(TSRN_OPTION_POV_SCENE_SETUP, 0);
    Tsrn_WriteFlag(TSRN_OPTION_NO_INDENT, 1);
    EXPECT_THAT(Scene(),
                HasSubstr("#version 3.5;\r\n\r\n// Layer: Cube\r\n//\r\nmesh2 {\r\n  vertex_vectors {\r\n    8\r\n"));
}

TEST_F(PovRay, LightsStandInFrontOfAModelFarFromTheOrigin) {
    AddMesh("Cube", BoxMesh({99, 99, 99}, {101, 101, 101}));
    Tsrn_TransferDone();
    // The offsets from the cube's middle are those of the cube at the origin: 4 up, and -10 and -8
    // in depth.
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
    for (auto at = scene.find("s {\r\n"); at != scene.npos; at = scene.find("s {\r\n", at + 1), ++lists) {
        // The list begins right after the brace, so std::stoi skips the line break and reads the
        // count that leads it.
        const std::string list = scene.substr(at + 3, scene.find('}', at) - at - 3);
        EXPECT_EQ(CountOf(list, ">,"), std::stoi(list));
    }
    // Without this, a search that finds no list would check nothing and still pass.
    EXPECT_EQ(lists, 6 + 4);
}

TEST_F(PovRay, ABallIsRoundInWideAndSquarePictures) {
    ASSERT_TRUE(Read(TSRN_READ_VRML, "ball.wrl", "#VRML V2.0 utf8\nShape { geometry Sphere {} }"));
    for (const auto& [width, height] : {std::pair(100, 40), std::pair(40, 40)}) {
        const auto picture = Render(width, height);
        int across = 0, down = 0;
        // The corner pixel serves as the background, so this counts the ball's pixels along the
        // middle row, and the next loop those along the middle column.
        for (int x = 0; x < width; ++x) across += picture[height / 2 * width + x] != picture[0];
        for (int y = 0; y < height; ++y) down += picture[y * width + width / 2] != picture[0];
        EXPECT_GT(down, 10);
        EXPECT_NEAR(across, down, 1);
    }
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
    Tsrn_SetTextureName("Landscape", Path("green.ppm").c_str());
    // The green texture replaces the red diffuse colour set above, so red falls to 0.
    EXPECT_THAT(RenderMiddle(), ElementsAre(0, Gt(10), 0));
}

}  // namespace
}  // namespace tsrn::test
