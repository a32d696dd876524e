#include "support/library_test.h"
#include "support/model_snapshot.h"
#include "support/sample_landscape.h"

namespace tsrn::test {
namespace {

using testing::AllOf;
using testing::HasSubstr;
using testing::Not;

class ColladaWriteTest : public LibraryTest {
protected:
    std::string Write(double scale = 1) {
        Tsrn_Write(TSRN_WRITE_COLLADA, Path("my model.dae").c_str(), scale);
        return ReadFile("my model.dae");
    }
    ModelSnapshot ReadBack() {
        EXPECT_TRUE(Tsrn_Read(TSRN_READ_COLLADA, Path("my model.dae").c_str(), 1));
        return Snapshot();
    }
};

TEST_F(ColladaWriteTest, EveryUpAxisReadsBack) {
    const std::string texture = WriteFile("R&D/wall.jpg", "image");
    Tsrn_WriteFlag(TSRN_OPTION_WRITE_VERTEX_NORMALS, 1);
    for (const int upAxis : {0, 1, 2}) {
        Tsrn_Clear();
        AddMesh("Box", WithNormals(WithUvs(BoxMesh({1, 2, 3}, {3, 6, 11}))));
        AddPolyline("Box", {{0, 0, 0}, {1, 0, 0}, {1, 2, 3}});
        BuildLines();
        Tsrn_SetTextureName("Box", texture.c_str());
        Tsrn_SetMaterial_F1("Box", TSRN_MATERIAL_TRANSPARENCY, 0.25f);
        const ModelSnapshot before = Snapshot();
        Tsrn_WriteFlag(TSRN_OPTION_COLLADA_UP_AXIS, upAxis);
        EXPECT_THAT(Write(), HasSubstr(std::string("<up_axis>") + "XYZ"[upAxis] + "_UP</up_axis>\r\n"));

        const ModelSnapshot after = ReadBack();
        EXPECT_TRUE(SameGeometry(after, before, {.uvs = true, .normals = true, .tolerance = 1e-3}));
        EXPECT_EQ(after.layer("Box").texture, texture);
        EXPECT_EQ(after.layer("Box").transparency, 0.25f);
    }
}

TEST_F(ColladaWriteTest, TheShininessOfAGlossyLayerIsAnExponent) {
    BuildBox();
    Tsrn_SetMaterial_F1("Box", TSRN_MATERIAL_SHININESS, 0.25f);
    EXPECT_THAT(Write(), Not(HasSubstr("shininess")));
    Tsrn_SetMaterial_F1("Box", TSRN_MATERIAL_SPECULAR_FRACTION, 1);
    for (const auto& [shininess, written] : {std::pair{0.25f, "32.0"}, {0.005f, "0.005"}}) {
        Tsrn_SetMaterial_F1("Box", TSRN_MATERIAL_SHININESS, shininess);
        EXPECT_THAT(Write(), HasSubstr(fmt::format("<shininess><float>{}</float></shininess>", written)));
        ReadBack();
        float read = 0;
        Tsrn_GetMaterial_F1("Box", TSRN_MATERIAL_SHININESS, &read);
        EXPECT_EQ(read, shininess);
    }
}

TEST_F(ColladaWriteTest, QuadsAreAPolylistOnRequest) {
    const std::string obj = WriteFile("in.obj", "v 0 0 0\nv 1 0 0\nv 1 1 0\nv 0 1 0\nv 2 0 0\nf 1 2 3 4\nf 2 5 3\n");
    ASSERT_TRUE(Tsrn_Read(TSRN_READ_WAVEFRONT, obj.c_str(), 1));
    const ModelSnapshot before = Snapshot();
    EXPECT_THAT(Write(), AllOf(HasSubstr("<polylist count=\"2\""), HasSubstr("<vcount>4 3</vcount>")));
    EXPECT_TRUE(SameSurface(ReadBack(), before));
    Tsrn_WriteFlag(TSRN_OPTION_WRITE_QUADS, 0);
    EXPECT_THAT(Write(), HasSubstr("<triangles count=\"3\""));
}

TEST_F(ColladaWriteTest, NodesNestAboutTheirPivots) {
    BuildTexturedPair("");
    Tsrn_SetLayerParent("Cube", "Box");
    Tsrn_SetLayerPivotPoint("Box", Point{1, 2, 3}.data());
    Tsrn_SetLayerPivotPoint("Cube", Point{5, 5, 5}.data());
    const ModelSnapshot before = Snapshot();
    Tsrn_WriteFlag(TSRN_OPTION_WRITE_HIERARCHY_GROUPS, 1);
    EXPECT_THAT(Write(2), HasSubstr("</instance_geometry>\r\n        <node id=\"S_Cube\">\r\n"
                                    "          <translate>8.0 4.0 -6.0</translate>"));
    Write();
    EXPECT_TRUE(SameGeometry(ReadBack(), before, {.uvs = true}));
}

TEST_F(ColladaWriteTest, AnAvatarStandsOnTheOriginBelowItsPelvis) {
    BuildBox();
    Tsrn_SetMaterial_I1("Box", TSRN_MATERIAL_AVATAR_TAG, 1);
    Tsrn_SetLayerPivotPoint("Box", Point{2, 4, 7}.data());
    Write();
    EXPECT_TRUE(HasBounds(ReadBack(), {-1, -2, 0}, {1, 2, 8}));
}

TEST_F(ColladaWriteTest, CombinesLayersUnlessTexturedAndPlainOnesMix) {
    Tsrn_WriteFlag(TSRN_OPTION_COMBINE_LAYERS, 1);
    BuildTexturedPair(WriteFile("wall.jpg", "image"));
    EXPECT_THAT(Write(), HasSubstr("<geometry id=\"Cube\""));

    Tsrn_Clear();
    BuildLines();
    BuildTexturedPair("");
    const ModelSnapshot before = Snapshot();
    EXPECT_THAT(Write(), AllOf(HasSubstr("<geometry id=\"my_model\""), Not(HasSubstr("<geometry id=\"Cube\""))));
    const ModelSnapshot after = ReadBack();
    EXPECT_TRUE(SameGeometry(after, before, {.uvs = true}));
    EXPECT_EQ(after.layer("my_model-Effect_Cube").diffuse, before.layer("Cube").diffuse);
    EXPECT_EQ(after.layer("my_model-Effect_Lines").lines.size(), 3u);
}

TEST_F(ColladaWriteTest, ALandscapeHasAQuadAndANormalForEachCell) {
    BuildSlope();
    Tsrn_WriteFlag(TSRN_OPTION_WRITE_VERTEX_NORMALS, 1);
    EXPECT_THAT(Write(), AllOf(HasSubstr("<vcount>4 4 4 4 4 4</vcount>"), HasSubstr("<p>1 0 5 0 4 0 0 0  2 1 6 1")));
    EXPECT_TRUE(Near(ReadBack().facing(), {-120, -300, 1200}));
}

TEST_F(ColladaWriteTest, PointsAloneMakeNoFile) {
    BuildPoints();
    Write();
    EXPECT_TRUE(std::filesystem::is_empty(folder()));
}

}  // namespace
}  // namespace tsrn::test
