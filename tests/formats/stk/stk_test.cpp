/*
 * Reads STK models, follows their references between components and checks where each mesh ends
 * up, then writes models and reads them back. Hand-written texts are put together from MeshBlock,
 * which supplies the same right triangle each time and takes the line of its one polygon, so a
 * test can pass a malformed line. Bounds are the main evidence: the triangle spans 0 to 1 in x and
 * y, so a shift or a turn can be read straight off them.
 */
#include <fmt/format.h>

#include "support/library_test.h"
#include "support/model_snapshot.h"
#include "support/sample_landscape.h"

namespace tsrn::test {
namespace {

using namespace testing;

class Stk : public LibraryTest {
protected:
    static bool Read(const std::string& path) { return Tsrn_Read(TSRN_READ_STK, path.c_str(), 1); }

    static std::string MeshBlock(std::string_view polygon) {
        return fmt::format(
            "PolygonMesh\nNumVerts 3\nData\n0 0 0\n1 0 0\n0 1 0\nNumPolys 1\nPolys\n{}\nEndPolygonMesh\n", polygon);
    }
};

TEST_F(Stk, PlacesWhatTheRootReaches) {
    ASSERT_TRUE(Read(SourcePath("fuzz/corpus/stk/craft.mdl")));
    const ModelSnapshot model = Snapshot();
    ASSERT_THAT(model.names(), ElementsAre("Panel_1", "Panel_2", "Panel_3"));
    EXPECT_TRUE(HasBounds(model.layer("Panel_1"), {10, 0, 0}, {11, 2, 0}));
    EXPECT_TRUE(HasBounds(model.layer("Panel_3"), {30, -1, 0}, {32, 0, 0}));
    const LayerSnapshot& panel = model.layer("Panel_2");
    EXPECT_EQ(panel.triangles.size(), 3);
    // facing() adds up the triangles' areas along their normals, so the three triangles face up
    // with a total area of 1.5.
    EXPECT_TRUE(Near(panel.facing(), {0, 0, 1.5}));
    EXPECT_EQ(panel.diffuse, (Color{1, 0, 0}));
    // The texture's second coordinate runs from 0 to 1 over a height of 2.
    for (const Corner& corner : panel.triangles.at(1)) EXPECT_EQ(corner.uv[1], corner.position[1] / 2);
    Point pivot{};
    Tsrn_GetLayerPivotPoint("Panel_2", pivot.data());
    EXPECT_EQ(pivot, (Point{20, 0, 0}));
    float specular = 0;
    Tsrn_GetMaterial_F1("Panel_2", TSRN_MATERIAL_SPECULAR_FRACTION, &specular);
    EXPECT_FLOAT_EQ(specular, 0.2F);
}

TEST_F(Stk, AComponentIsTurnedWithAllThatItHolds) {
    const std::string mesh = MeshBlock("3 0 1 2");
    ASSERT_TRUE(Read(WriteFile(
        "a.mdl", "Component Tip\n" + mesh + "EndComponent\nComponent Arm\nTranslate 10 0 0\n" + mesh +
                     "Refer\nComponent Tip\nTranslate 5 0 0\nEndRefer\nEndComponent\n"
                     "Component Craft\nRoot\nRefer\nComponent Arm\nRotate 0 0 180\nEndRefer\nEndComponent\n")));
    const ModelSnapshot model = Snapshot();
    // The arm's own shift puts its mesh at x 10 to 11, and the half turn where the root refers to
    // it takes that to -11 to -10.
    EXPECT_TRUE(HasBounds(model.layer("Arm"), {-11, -1, 0}, {-10, 0, 0}));
    // The tip is moved by 5 in its reference and by 10 with the arm, to x 15 to 16, before the
    // half turn reaches it.
    EXPECT_TRUE(HasBounds(model.layer("Tip"), {-16, -1, 0}, {-15, 0, 0}));
}

TEST_F(Stk, AComponentsNameMayHoldBlanks) {
    // The name ends before the # that starts a comment, and the blank between the two must not
    // count as part of it.
    ASSERT_TRUE(Read(WriteFile("a.mdl", "Component Solar Panel\n" + MeshBlock("3 0 1 2") +
                                            "EndComponent\nComponent Craft\nRoot\nRefer\nComponent Solar Panel # left\n"
                                            "Translate 5 0 0\nEndRefer\nEndComponent\n")));
    EXPECT_TRUE(HasBounds(Snapshot(), {5, 0, 0}, {6, 1, 0}));
}

TEST_F(Stk, WithoutARootEveryComponentStaysWhereItIs) {
    // The second mesh claims two billion corners but lists two, so the count cannot be trusted for
    // reserving memory. The file must still load.
    const std::string body = "Translate 5 5 5\n" + MeshBlock("3 0 1 2") + MeshBlock("2000000000 1 2");
    ASSERT_TRUE(Read(WriteFile("a.mdl", "Component Main Body\n" + body + "EndComponent\n")));
    const ModelSnapshot model = Snapshot();
    EXPECT_EQ(model.layer("Main_Body_2").parent, "Main_Body_1");
    // Bounds from 0 to 1 show that the Translate of 5 had no effect without a root.
    EXPECT_TRUE(HasBounds(model, {0, 0, 0}, {1, 1, 0}));
}

TEST_F(Stk, RefusesAMeshWithoutPolygonsAndRefersThatDoubleWithoutEnd) {
    // A negative corner count makes the whole file fail, even though the mesh before it is sound.
    EXPECT_FALSE(Read(WriteFile("a.mdl", "Component A\n" + MeshBlock("3 0 1 2") + MeshBlock("-2 3 0 1 2"))));
    std::string text = "Component C0\n" + MeshBlock("3 0 1 2") + "EndComponent\n";
    for (int level = 1; level <= 60; ++level) {
        const std::string refer = fmt::format("Refer\nComponent C{}\nEndRefer\n", level - 1);
        // Each component refers twice to the one below, so the root at level 60 would hold 2^60
        // copies of the triangle. The reader has to give up instead of expanding them.
        text += fmt::format("Component C{0}\n{1}{1}{2}\nEndComponent\n", level, refer, level == 60 ? "Root" : "");
    }
    EXPECT_FALSE(Read(WriteFile("b.mdl", text)));
}

TEST_F(Stk, KeepsShapeColoursAndTexturesThroughAFile) {
    BuildTexturedPair(WriteFile("brick.bmp", ""));
    SetDiffuse("Cube", {1, 0.5, 0});
    // Joins the triangles of each box in pairs, which is why the file is expected to have 6
    // polygons and not 12.
    Tsrn_MakeQuads();
    const ModelSnapshot before = Snapshot();
    Tsrn_Write(TSRN_WRITE_STK, Path("twice.mdl").c_str(), 2);
    EXPECT_THAT(ReadFile("twice.mdl"), HasSubstr("\r\nBoundRadius 11.0\r\n#\r\n# End of twice.mdl\r\n"));
    Tsrn_Write(TSRN_WRITE_STK, Path("box.mdl").c_str(), 1);
    // A colour is written as three digits per channel: 1 becomes 255, 0.5 becomes 127 as 127.5 is
    // cut off, and 0 becomes 000. The root of box.mdl is called box_1, as plain box would differ
    // from the layer Box in case alone.
    EXPECT_THAT(ReadFile("box.mdl"), AllOf(HasSubstr("\t\tFaceColor %255127000\r\n"), HasSubstr("\t\tNumPolys 6\r\n"),
                                           HasSubstr("\r\nComponent box_1\r\n\tRoot\r\n")));
    ASSERT_TRUE(Read(Path("box.mdl")));
    const ModelSnapshot after = Snapshot();
    EXPECT_TRUE(SameSurface(after, before, {.uvs = true}));
    EXPECT_EQ(after.layer("Box").diffuse, before.layer("Box").diffuse);
    EXPECT_THAT(after.layer("Box").texture, EndsWith("brick.bmp"));
}

TEST_F(Stk, WritesALandscape) {
    BuildSlope();
    Tsrn_Write(TSRN_WRITE_STK, Path("slope.mdl").c_str(), 1);
    ASSERT_TRUE(Read(Path("slope.mdl")));
    EXPECT_TRUE(Near(Snapshot().facing(), {-120, -300, 1200}));
}

}  // namespace
}  // namespace tsrn::test
