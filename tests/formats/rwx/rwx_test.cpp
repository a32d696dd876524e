/*
 * Tests RenderWare scripts by reading short ones and comparing a snapshot of the resulting model,
 * and by writing the model and checking the text or reading it back. Each read replaces the model
 * that the library holds, so a test can go through many scripts in a loop. The script's y points
 * up: its point (x, y, z) becomes (x, -z, y) in the model, and writing turns it back, so expected
 * bounds look turned against the numbers in the scripts.
 */
#include <fmt/format.h>

#include "support/library_test.h"
#include "support/model_snapshot.h"
#include "support/sample_landscape.h"

namespace tsrn::test {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

constexpr std::string_view kTriangle = "Vertex 0 0 0\nVertex 1 0 0\nVertex 0 1 0\nTriangle 1 2 3\n";

class Rwx : public LibraryTest {
protected:
    /// "@" stands for a triangle with its vertices.
    int Read(std::string script) const {
        // The loop ends because the replacement holds no "@" itself.
        for (std::size_t at; (at = script.find('@')) != std::string::npos;) script.replace(at, 1, kTriangle);
        return Tsrn_Read(TSRN_READ_RENDERWARE, WriteFile("in.rwx", script).c_str(), 1);
    }

    std::string Written(double scale = 1) const {
        Tsrn_Write(TSRN_WRITE_RENDERWARE, Path("out.rwx").c_str(), scale);
        return ReadFile("out.rwx");
    }
};

TEST_F(Rwx, NestedClumpsArePlacedNamedAndRelated) {
    // A later command acts on the points before an earlier one. The arm's vertex (1, 0, 0) is
    // turned to (0, 1, 0), moved to (1, 3, 3) and scaled to (2, 6, 6), which is (2, -6, 6) in the
    // model. The new colour after the inner clump puts the last triangle in a layer of its own,
    // Body_1.
    ASSERT_TRUE(
        Read("Scale 2 2 2\nClumpBegin #Layer: Body\nTexture wood\n@"
             "Translate 1 2 3\nRotate 0 0 1 90\nclumpbegin #Layer: Arm\n@ClumpEnd\n"
             "Color 1 0 0\nTriangle 3 1 2\nClumpEnd\n"));
    const ModelSnapshot model = Snapshot();
    EXPECT_THAT(model.names(), ElementsAre("Arm", "Body", "Body_1"));
    EXPECT_TRUE(HasBounds(model.layer("Arm"), {0, -6, 4}, {2, -6, 6}));
    EXPECT_TRUE(Near(model.layer("Body").facing(), {0, -2, 0}));
    EXPECT_EQ(model.layer("Arm").parent, "Body");
    EXPECT_EQ(model.layer("Body_1").parent, "Body");
    EXPECT_THAT(model.layer("Body").texture, testing::EndsWith("wood.jpg"));
}

TEST_F(Rwx, ATextureIsBlackOnlyWhereTheScriptSaysSo) {
    // A texture without a colour counts as white, and Texture NULL brings back black. A black that
    // the script states stays, whether it comes before the texture or after it.
    const std::pair<std::string, float> cases[] = {{"Texture wood", 1},
                                                   {"Texture wood\nTexture NULL", 0},
                                                   {"Color 0 0 0\nTexture wood", 0},
                                                   {"Texture wood\nDiffuse 0", 0}};
    for (const auto& [commands, level] : cases) {
        ASSERT_TRUE(Read("ClumpBegin\n" + commands + "\n@ClumpEnd\n"));
        EXPECT_EQ(Snapshot().layers.at(0).diffuse, (Color{level, level, level})) << commands;
        ASSERT_TRUE(Read(Written()));
        EXPECT_EQ(Snapshot().layers.at(0).diffuse, (Color{level, level, level})) << commands << ", written";
    }
}

TEST_F(Rwx, BlocksRestoreWhatWasCurrent) {
    // Blocks left open at the end are accepted and surplus ends ignored. Faces that name a missing
    // vertex and a matrix with too few numbers are dropped, as is geometry after ModelEnd or
    // outside a clump. In the sixth case the matrix moves by (5, 6, 7), so the triangle's reach of
    // (1, 1, 0) becomes (6, 7, 7), or (6, -7, 7) in the model.
    const struct {
        const char* script;
        std::size_t triangles;
        Point high;
    } kCases[] = {
        {"ClumpBegin\n@TransformBegin\nClumpBegin\nClumpEnd\nTransformEnd\nVertex 5 0 5\nTriangle 2 4 3", 2, {5, 0, 1}},
        {"ClumpBegin\n@Block 4 4 4", 13, {2, 2, 2}},
        {"ModelBegin\nTransformBegin\nTranslate 10 0 0\nClumpBegin\n@", 1, {11, 0, 1}},
        {"ModelBegin\nProtoBegin p\nScale 9 9 9\nProtoEnd\nClumpBegin\n@", 1, {1, 0, 1}},
        {"ClumpBegin\nTriangle 1 2 3\nQuad 1 2 3 4\n@Triangle 1 2 9\nPolygon 2000000000 1 2\nModelEnd\nBlock 9 9 9",
         1,
         {1, 0, 1}},
        {"ClumpBegin\nTransform 1 0 0 0 0 1 0 0 0 0 1 0 5 6 7 1\nTransform 1 2 3\n@", 1, {6, -7, 7}},
        {"ClumpBegin\n@ClumpEnd\nClumpEnd\nTransformEnd\nMaterialEnd\n@Block 9 9 9", 1, {1, 0, 1}},
    };
    for (const auto& [script, triangles, high] : kCases) {
        SCOPED_TRACE(script);
        ASSERT_TRUE(Read(script));
        EXPECT_EQ(Snapshot().triangles.size(), triangles);
        EXPECT_TRUE(Near(Snapshot().bounds().high, high));
    }
}

TEST_F(Rwx, TwoNumbersAfterAVertexAreTextureCoordinatesButACommentIsNot) {
    // Vertices 1 and 2 both carry the tail under test, and the expected v is 1 minus the script's:
    // .25 is read as .75.
    const auto uvsWith = [&](std::string_view rest) {
        EXPECT_TRUE(Read(fmt::format(
            "ClumpBegin\nTexture a\nVertex 0 0 0 {0}\nVertex 1 0 0 {0}\nVertex 0 1 0 UV 1 1\nTriangle 1 2 3", rest)));
        return Snapshot().triangles.at(0)[1].uv;
    };
    for (const char* rest : {"UV .5 .25 Normal 0 0 1", ".5 .25", ".5 .25 #7"})
        EXPECT_EQ(uvsWith(rest), (Uv{.5f, .75f})) << rest;
    // A comment sign hides the number behind it, and three bare numbers are not taken as
    // coordinates, so both leave the default.
    for (const char* rest : {"# .25", ".5 .25 1"}) EXPECT_EQ(uvsWith(rest), Uv{}) << rest;
}

TEST_F(Rwx, MaterialsAndJointsFollowTheirBlocks) {
    // MaterialEnd comes before the triangle, so neither the removed Double nor the opacity of .5
    // may reach layer A. The joint's half turn sends (1, 0, 0) to (-1, 0, 0) for B alone, and
    // Identity cancels the move by 9 for C.
    ASSERT_TRUE(
        Read("ClumpBegin #Layer: A\nSurface .1 .2 .3\nLightSampling Vertex\nGeometrySampling Wireframe\n"
             "TextureModes Filter Lit # Foreshorten\nRemoveTextureMode Lit\nTexture wood mask holes.bmp\n"
             "MaterialModes Double\nMaterialBegin\nRemoveMaterialMode Double\nOpacity .5\nMaterialEnd\n@"
             "JointTransformBegin\nRotateJoint 0 0 1 180\nClumpBegin #Layer: B\n@ClumpEnd\nJointTransformEnd\n"
             "Translate 9 9 9\nIdentity\nClumpBegin #Layer: C\n@"));
    EXPECT_TRUE(HasBounds(Snapshot().layer("B"), {-1, 0, -1}, {0, 0, 0}));
    EXPECT_TRUE(HasBounds(Snapshot().layer("C"), {0, 0, 0}, {1, 0, 1}));
    EXPECT_THAT(Written(), HasSubstr("ClumpBegin #Layer: A\r\n      Surface 0.1 0.2 0.3\r\n      Color 1.0 1.0 1.0\r\n"
                                     "      LightSampling Vertex\r\n"
                                     "      GeometrySampling Wireframe\r\n      AddMaterialMode Double\r\n"
                                     "      Texture wood mask holes\r\n      TextureModes Filter\r\n"));
}

TEST_F(Rwx, SolidsFaceOutwardUnlessARadiusIsNegative) {
    // With a last number n above 0, a sphere has 8 * n * n faces and a hemisphere half of that: 32
    // and 16 for n = 2. With 0, the sphere of radius 2 has 12 faces and reaches only 1. A cylinder
    // has two triangles per side, but one where an end is a point, as in a cone. A negative
    // height, unlike a negative radius, keeps the faces outward.
    const struct {
        const char* command;
        std::size_t faces;
        bool outward;
        Point high;
    } kCases[] = {
        {"Block 2 4 6", 12, true, {1, 3, 2}},     {"Cylinder 3 1 2 8", 16, true, {2, 2, 3}},
        {"Sphere 1 2", 32, true, {1, 1, 1}},      {"Sphere -1 2", 32, false, {1, 1, 1}},
        {"Sphere 2 0", 12, true, {1, 1, 1}},      {"Cone -2 1 4", 4, true, {1, 1, 0}},
        {"Cylinder 2 1 0 4", 4, true, {1, 1, 2}}, {"Disc 2 1 4", 4, true, {1, 1, 2}},
        {"Hemisphere 2 2", 16, true, {2, 2, 2}},  {"Hemisphere -2 1", 4, false, {2, 2, 0}},
    };
    for (const auto& [command, faces, outward, high] : kCases) {
        SCOPED_TRACE(command);
        ASSERT_TRUE(Read(fmt::format("ClumpBegin\n{}", command)));
        const ModelSnapshot model = Snapshot();
        EXPECT_EQ(model.triangles.size(), faces);
        EXPECT_EQ(model.volume() > 0, outward);
        // Spheres and blocks are closed; the other solids have no caps and leave open edges.
        const bool isWhole = std::string_view(command).starts_with('S') || std::string_view(command).starts_with('B');
        EXPECT_EQ(Tsrn_Check_For_Watertight_Meshes() == TSRN_MESHES_CLOSED, isWhole);
        EXPECT_TRUE(Near(model.bounds().high, high));
    }
}

TEST_F(Rwx, ARotationKeepsTheSizeWhateverTheLengthOfItsAxis) {
    // 120 degrees about a diagonal and 90 about z map the cube onto itself, so the bounds change
    // only if the length of the axis leaks into the scale. An axis of length 0 gives no turn.
    for (const char* turn : {"1 1 1 120", "0 0 5 90", "0.1 0.1 0.1 -120", "0 0 0 60"}) {
        ASSERT_TRUE(Read(fmt::format("ClumpBegin\nRotate {}\nBlock 2 2 2\n", turn)));
        EXPECT_TRUE(HasBounds(Snapshot(), {-1, -1, -1}, {1, 1, 1})) << turn;
    }
}

TEST_F(Rwx, InstancesArePlacedCopiesWithDistinctNames) {
    // The moves add up, so the copies start at x = 10, 20 and 30, and the last ends at 31.
    // Prototype names match whatever their case.
    ASSERT_TRUE(
        Read("ModelBegin\nProtoBegin Leg\n@ProtoEnd\nClumpBegin\nTranslate 10 0 0\nProtoInstance leg\n"
             "Translate 10 0 0\nProtoInstance Leg\nTranslate 10 0 0\nProtoInstanceGeometry Leg\nClumpEnd"));
    const ModelSnapshot model = Snapshot();
    EXPECT_THAT(model.names(), ElementsAre("Leg", "Leg_1", "Leg_2"));
    EXPECT_TRUE(HasBounds(model, {10, 0, 0}, {31, 0, 1}));
}

TEST_F(Rwx, InstanceKeepsClumpsThatFollowASecondMaterial) {
    ASSERT_TRUE(
        Read("ModelBegin\nProtoBegin P\n@Color 1 0 0\nBlock 1 1 1\nClumpBegin\n@ClumpEnd\nProtoEnd\n"
             "ClumpBegin\nProtoInstance P"));
    // One triangle, the 12 of the block and one from the inner clump.
    EXPECT_EQ(Snapshot().triangles.size(), 14u);
}

TEST_F(Rwx, WhatCannotBeBuiltIsRefused) {
    std::string doubling = "ModelBegin\nProtoBegin p0\nSphere 1 20\nProtoEnd\n";
    // Each prototype holds the one before it twice, so p39 would stand for 2^39 spheres.
    for (int level = 1; level < 40; ++level) {
        doubling +=
            fmt::format("ProtoBegin p{0}\nProtoInstance p{1}\nProtoInstance p{1}\nProtoEnd\n", level, level - 1);
    }
    EXPECT_FALSE(Read(doubling + "ClumpBegin\nProtoInstance p39"));
    // This is the lowest int, whose sign cannot be changed without overflow.
    EXPECT_FALSE(Read("ClumpBegin\nSphere 1 -2147483648"));
    EXPECT_FALSE(Read("ModelBegin\nProtoBegin p\nProtoInstance p\nProtoEnd\nClumpBegin\nProtoInstance p"));
    EXPECT_FALSE(Read("@"));
}

TEST_F(Rwx, TagsPrelightAndSidesSurviveAReadAndAWrite) {
    // The two triangles have the same corners in opposite order and the same tag, so they are
    // written as a two-sided surface, with AddMaterialMode Double.
    ASSERT_TRUE(
        Read("ClumpBegin #Layer: A\n#! Collision off\nVertex 0 0 0 #! prelight 1 .5 0\nVertex 1 0 0\nVertex 1 1 0\n"
             "Vertex 0 1 0\nVertex 0 0 1\nQuad 1 2 3 4 Tag 3\nTriangle 2 3 5 Tag 12\nTriangle 5 3 2 Tag 12\n"));
    const std::string text = Written();
    for (const char* part :
         {"ClumpBegin #Layer: A\r\n      #! Collision off\r\n", "ClumpBegin #Layer: A_2\r\n", "Quad ", " Tag 3\r\n",
          " Tag 12\r\n", " #! prelight 1.0 0.5 0 #1\r\n", "AddMaterialMode Double"}) {
        EXPECT_THAT(text, HasSubstr(part));
    }
}

TEST_F(Rwx, AvatarKeepsItsJoints) {
    ASSERT_TRUE(Read("ClumpBegin\nTag 1\n@Translate 0 5 0\nClumpBegin\nTag 2\n@ClumpEnd\nClumpEnd"));
    // The second pass looks at the written file read back, so names, parent and pivot must survive
    // both ways. The clumps have no names, so Pelvis and Torso follow from tags 1 and 2.
    for (int pass = 0; pass < 2; ++pass) {
        const ModelSnapshot model = Snapshot();
        ASSERT_THAT(model.names(), ElementsAre("Pelvis", "Torso"));
        EXPECT_EQ(model.layer("Torso").parent, "Pelvis");
        EXPECT_TRUE(HasBounds(model, {0, 0, 0}, {1, 0, 6}));
        Point pivot;
        Tsrn_GetLayerPivotPoint("Torso", pivot.data());
        EXPECT_TRUE(Near(pivot, {0, 0, 5}));
        ASSERT_TRUE(Read(Written()));
    }
}

TEST_F(Rwx, WritesOnlyWhatDiffersFromTheMaterialInForce) {
    // The vertex (0, 2, 3) is written as 0 3.0 -2.0, the reverse of the change of axes made in
    // reading.
    AddMesh("Post", {.vertices = {{0, 0, 0}, {1, 0, 0}, {0, 2, 3}}, .faces = {{0, 1, 2}}});
    Tsrn_TransferDone();
    EXPECT_EQ(
        Written(),
        "ModelBegin\r\n  ClumpBegin #Layer: Post\r\n    Diffuse 1.0\r\n    Color 1.0 1.0 1.0\r\n#texbegin Post\r\n"
        "    Vertex 0 0 0 #1\r\n    Vertex 1.0 0 0 #2\r\n    Vertex 0 3.0 -2.0 #3\r\n#texend Post\r\n"
        "    Triangle 3 2 1\r\n  ClumpEnd\r\nModelEnd\r\n");
    Tsrn_WriteFlag(TSRN_OPTION_RWX_MODEL_MATERIAL, 1);
    Tsrn_WriteFlag(TSRN_OPTION_RWX_OMIT_MODEL_BEGIN, 1);
    // The material now stands ahead of the clump, which has nothing left to state that differs.
    EXPECT_THAT(Written(),
                testing::StartsWith("Color 1.0 1.0 1.0\r\nDiffuse 1.0\r\nClumpBegin #Layer: Post\r\n#texbegin"));
    Tsrn_WriteFlag(TSRN_OPTION_RWX_SCRIPT_HEADER, 1);
    EXPECT_THAT(Written(), testing::StartsWith("# RenderWare(TM) Script File\r\n\r\nColor"));
}

TEST_F(Rwx, TexturedModelReadsBack) {
    BuildTexturedPair(WriteFile("wood.jpg", ""));
    const ModelSnapshot before = Snapshot();
    ASSERT_TRUE(Read(Written()));
    const ModelSnapshot after = Snapshot();
    ASSERT_EQ(after.names(), before.names());
    EXPECT_TRUE(SameGeometry(after, before, {.uvs = true}));
    EXPECT_TRUE(Near(after.layer("Cube").diffuse, before.layer("Cube").diffuse));
    EXPECT_EQ(after.layer("Box").texture, before.layer("Box").texture);
}

TEST_F(Rwx, EachImageIsFoundAgainByItsNameOfAnyExtension) {
    // The files exist together from the start, so WALL.PNG and WALL.JPG, or roof.png and ROOF.bmp,
    // compete for one base name. In roof.v2.png the first dot does not begin the extension.
    const std::string images[] = {WriteFile("oak.jpeg", ""),   WriteFile("ash.tiff", ""), WriteFile("WALL.PNG", ""),
                                  WriteFile("WALL.JPG", ""),   WriteFile("roof.png", ""), WriteFile("ROOF.bmp", ""),
                                  WriteFile("roof.v2.png", "")};
    for (const std::string& image : images) {
        Tsrn_Clear();
        BuildTexturedPair(image);
        Tsrn_SetMaskName("Box", image.c_str());
        ASSERT_TRUE(Read(Written()));
        EXPECT_EQ(Snapshot().layer("Box").texture, image);
        char mask[TSRN_PATH_SIZE];
        Tsrn_GetMaskName("Box", mask);
        EXPECT_EQ(mask, image);
    }
}

TEST_F(Rwx, OpacityReadsBack) {
    ASSERT_TRUE(Read("ClumpBegin #Layer: Glass\nOpacity .25\n@"));
    ASSERT_TRUE(Read(Written()));
    EXPECT_EQ(Snapshot().layer("Glass").transparency, 0.75f);
}

TEST_F(Rwx, EveryStructureKeepsThePositions) {
    // Structure 3 is tried with and without prototypes, and it is the one for which the parent is
    // checked as well.
    const std::pair<int, int> kStructures[] = {{0, 1}, {1, 1}, {2, 1}, {3, 1}, {3, 0}};
    for (const auto& [structure, prototypes] : kStructures) {
        SCOPED_TRACE(structure);
        Tsrn_Clear();
        BuildTexturedPair("");
        Tsrn_SetLayerParent("Cube", "Box");
        Tsrn_WriteFlag(TSRN_OPTION_RWX_STRUCTURE, structure);
        Tsrn_WriteFlag(TSRN_OPTION_RWX_HIERARCHY_PROTOTYPES, prototypes);
        ASSERT_TRUE(Read(Written(2)));
        const ModelSnapshot model = Snapshot();
        EXPECT_TRUE(HasBounds(model, {0, 0, 0}, {6, 12, 22}));
        // Writing at scale 2 multiplies the volume of 65 by 2 * 2 * 2.
        EXPECT_NEAR(model.volume(), 8 * 65, kTolerance);
        if (structure == 3) {
            EXPECT_EQ(model.layer("Cube").parent, "Box");
        }
    }
}

TEST_F(Rwx, CombinedClumpSwitchesMaterial) {
    BuildTexturedPair("");
    Tsrn_WriteFlag(TSRN_OPTION_COMBINE_LAYERS, 1);
    const std::string text = Written();
    // The first and the last match coincide, so the file has no second clump.
    EXPECT_EQ(text.find("ClumpBegin"), text.rfind("ClumpBegin"));
    ASSERT_TRUE(Read(text));
    EXPECT_EQ(Tsrn_LayerCount(), 2);
    EXPECT_NEAR(Snapshot().volume(), 65, kTolerance);
}

TEST_F(Rwx, LandscapeStandsOnItsMiddle) {
    BuildSlope();
    ASSERT_TRUE(Read(Written()));
    EXPECT_TRUE(HasBounds(Snapshot(), {-15, -20, 0}, {15, 20, 13}));
    // The z part is the ground area, 30 * 40 = 1200. The others give slopes of 120 / 1200 = 0.1
    // and 300 / 1200 = 0.25, which over 30 and 40 units rise 3 + 10 = 13, the height expected
    // above.
    EXPECT_TRUE(Near(Snapshot().facing(), {-120, -300, 1200}));
}

}  // namespace
}  // namespace tsrn::test
