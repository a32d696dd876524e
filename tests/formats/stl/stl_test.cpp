/*
 * Reads and writes text and binary STL and checks geometry, layer names, orientation and warnings.
 * TextFacet and BinarySolid make the samples; Read stores one as in.stl, and Write returns the
 * file it wrote, so Read(Write(format)) is a round trip. The axes change on the way: the model's
 * (x, y, z) stands in the file as (x, z, -y), and the corners of a triangle are listed in reverse.
 * With the combine option on, all layers go into one solid, where faces that cover each other back
 * to back are reduced to one.
 */
#include "core/state.h"
#include "support/library_test.h"
#include "support/model_snapshot.h"
#include "support/sample_landscape.h"
#include "support/scripted_user.h"

namespace tsrn::test {
namespace {

using testing::ElementsAre;

// A header of 80 bytes and a count of 4.
constexpr std::size_t kSolidStart = 84;
// Twelve floats, for the normal and three corners, and two bytes of attributes.
constexpr std::size_t kFacetSize = 50;

std::string TextFacet(std::string_view corners = "vertex 0 0 0\nvertex 1 0 0\nvertex 0 1 0\n") {
    return fmt::format("facet normal 0 0 0\nouter loop\n{}endloop\nendfacet\n", corners);
}

/// A solid that claims `count` facets and holds one, the same as `TextFacet`.
std::string BinarySolid(std::string header, std::uint32_t count = 1) {
    // The normal is wrong on purpose and one coordinate is not a number. The result must still
    // equal that of TextFacet, so the normal is not relied on and the NAN is read as 0.
    const float facet[12] = {9, 9, 9, 0, NAN, 0, 1, 0, 0, 0, 1, 0};
    // Pads a short header with zero bytes and cuts a long one, so the count always starts at byte
    // 80.
    header.resize(80);
    return header.append(reinterpret_cast<const char*>(&count), sizeof count)
        .append(reinterpret_cast<const char*>(facet), sizeof facet)
        .append("\xff\xff");
}

class StlTest : public LibraryTest {
protected:
    int Read(std::string_view bytes) { return Tsrn_Read(TSRN_READ_STL, WriteFile("in.stl", bytes).c_str(), 1); }

    std::string Write(int format, std::string_view name = "out.stl") {
        Tsrn_Write(format, Path(name).c_str(), 1);
        return ReadFile(name);
    }
};

TEST_F(StlTest, ReadsOneFacetOutOfWholeAndDamagedFiles) {
    // The file's third corner (0, 1, 0) becomes (0, 0, 1) and comes first, as reading swaps axes
    // and reverses the order.
    const Geometry expected{.triangles = {Triangle{{{{0, 0, 1}}, {{1, 0, 0}}, {{0, 0, 0}}}}}};
    // Among the damage are a fourth corner and no endloop, facets with a corner or a coordinate
    // too few, a count of 1000 with one facet and 30 stray bytes, and padding after the last
    // facet. None of it may add a triangle or lose the good one.
    const std::string files[] = {
        "solid a\n" + TextFacet() + "endsolid a\n",
        "\xEF\xBB\xBF solid\n" + TextFacet(),
        "SOLID\r\n\tFACET NORMAL\r\n OUTER LOOP\r\n VERTEX 0 0 0\r\n VERTEX 1e0 0 0\r\n VERTEX 0 1 0\r\nVERTEX 5 5 5",
        "solid\n" + TextFacet("vertex 7 7 7\nvertex 8 7 7\n") + TextFacet("vertex 7 7 7\nvertex 8 7\nvertex 7 8 7\n") +
            TextFacet(),
        BinarySolid("solid but binary"),
        BinarySolid("cut", 1000) + std::string(30, 'x'),
        BinarySolid("padded") + std::string(200, ' '),
    };
    for (const std::string& file : files) {
        ASSERT_TRUE(Read(file)) << file;
        EXPECT_TRUE(SameGeometry(Snapshot(), expected)) << file;
    }
}

TEST_F(StlTest, RefusesFilesWithoutAFacet) {
    // The cut file has 16 of the 50 bytes of its facet. The huge one does hold a whole facet, but
    // its count is refused, unlike the 1000 accepted above.
    const std::string files[] = {"",
                                 "solid\nendsolid\n",
                                 BinarySolid("none", 0),
                                 BinarySolid("huge", 0xFFFFFFFF),
                                 BinarySolid("cut").substr(0, 100),
                                 std::string(500, 'x')};
    for (const std::string& file : files) EXPECT_FALSE(Read(file)) << file;
}

TEST_F(StlTest, NamesLayersAfterSolids) {
    const std::string body = "\n" + TextFacet();
    // Solids without a name become Object, with a number when that is taken, and a blank inside a
    // name turns into an underscore.
    ASSERT_TRUE(Read("solid" + body + "end solid\nsolid  my part" + body + "endsolid\nsolid" + body));
    EXPECT_THAT(Snapshot().names(), ElementsAre("my_part", "Object", "Object_002"));
    // Several binary solids may follow each other in one file. Trailing blanks and signs are
    // dropped from a header, so the first and last are both gear, and the single letter x does not
    // serve as a name.
    ASSERT_TRUE(Read(BinarySolid("gear -_ ") + BinarySolid("x") + BinarySolid("gear")));
    EXPECT_THAT(Snapshot().names(), ElementsAre("gear", "gear_1", "Object"));
}

TEST_F(StlTest, WritesThisText) {
    // The second face uses one corner twice and has no area, so it is left out of the text and of
    // the binary file, which has room for one facet.
    AddMesh("Wall_", {.vertices = {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}}, .faces = {{0, 1, 2}, {0, 1, 1}}});
    Tsrn_TransferDone();
    EXPECT_EQ(Write(TSRN_WRITE_STL_ASCII),
              "solid wall\r\n  facet normal 0 -1.0 0\r\n    outer loop\r\n      vertex 0 0 -1.0\r\n"
              "      vertex 1.0 0 0\r\n      vertex 0 0 0\r\n    endloop\r\n  endfacet\r\nendsolid\r\n");
    EXPECT_EQ(Write(TSRN_WRITE_STL_BINARY).size(), kSolidStart + kFacetSize);
}

TEST_F(StlTest, BinaryCubeHasOutwardNormals) {
    BuildCube();
    const std::string file = Write(TSRN_WRITE_STL_BINARY);
    // A cube has 12 triangles: 84 + 12 * 50 = 684.
    ASSERT_EQ(file.size(), 684u);
    // The cube spans 0 to 1 in the model, and as the file's z is the model's -y, its centre has a
    // negative z here.
    const float center[] = {0.5, 0.5, -0.5};
    for (std::size_t offset = kSolidStart; offset < file.size(); offset += kFacetSize) {
        float normalAndCorner[6];
        std::memcpy(normalAndCorner, &file[offset], sizeof normalAndCorner);
        float height = 0;
        for (int axis = 0; axis < 3; ++axis)
            height += normalAndCorner[axis] * (normalAndCorner[3 + axis] - center[axis]);
        // This is the distance from the centre to the facet's plane along the stored normal. A
        // normal that points inward would give -0.5, and one not of unit length another size.
        EXPECT_EQ(height, 0.5);
    }
}

TEST_F(StlTest, NoNameMakesABinaryFileLookLikeText) {
    AddMesh("Solid_1", BoxMesh());
    Tsrn_TransferDone();
    // Readers may take a file that begins with solid for text, so the header must not start with
    // the layer's name as it is, yet the name has to come back on reading.
    EXPECT_FALSE(Write(TSRN_WRITE_STL_BINARY).starts_with("solid"));
    ASSERT_TRUE(Tsrn_Read(TSRN_READ_STL, Path("out.stl").c_str(), 1));
    EXPECT_THAT(Snapshot().names(), ElementsAre("solid_1"));
}

TEST_F(StlTest, AdmeshFindsNothingToRepair) {
    BuildBox();
    for (const int format : {TSRN_WRITE_STL_ASCII, TSRN_WRITE_STL_BINARY}) {
        Write(format);
        // Needs the admesh program on the shell's path; without it the exit status is not 0 and
        // the test stops here.
        ASSERT_EQ(std::system(fmt::format("admesh '{}' > '{}'", Path("out.stl"), Path("report")).c_str()), 0);
        for (const char* line : {"parts +: +1 +Volume +: +64.0", "Facets reversed +: +0", "Normals fixed +: +0"}) {
            EXPECT_THAT(ReadFile("report"), testing::ContainsRegex(line));
        }
    }
}

TEST_F(StlTest, LayersReadBackAsJoinedSolids) {
    for (const int format : {TSRN_WRITE_STL_ASCII, TSRN_WRITE_STL_BINARY}) {
        Tsrn_Clear();
        BuildTexturedPair("");
        const ModelSnapshot before = Snapshot();
        ASSERT_TRUE(Read(Write(format)));
        EXPECT_THAT(Snapshot().names(), ElementsAre("box", "cube"));
        EXPECT_TRUE(SameGeometry(Snapshot(), before));
        // The file repeats all 36 corners of the 12 facets, and reading has to join equal ones to
        // get back to 8.
        EXPECT_EQ(Tsrn_VertexCount("cube"), 8);
        EXPECT_EQ(Tsrn_FaceCount("cube"), 12);

        Tsrn_WriteFlag(TSRN_OPTION_COMBINE_LAYERS, 1);
        ASSERT_TRUE(Read(Write(format, "Part-A.stl")));
        EXPECT_THAT(Snapshot().names(), ElementsAre("part-a"));
        EXPECT_TRUE(SameGeometry(Snapshot(), before));
        // The next format starts with separate layers again, so the option must not stay on.
        Tsrn_WriteFlag(TSRN_OPTION_COMBINE_LAYERS, 0);
    }
}

TEST_F(StlTest, ASolidOfFrontsAndBacksFacesOutwardWhicheverLayerComesFirst) {
    Tsrn_WriteFlag(TSRN_OPTION_COMBINE_LAYERS, 1);
    const Mesh box = BoxMesh({0, 0, 0}, {2, 2, 2});
    Mesh withoutFloor = box;
    // Drops the first two triangles, which make up one side of the box. That side lies at height 0
    // and adds nothing to the volume, so both shapes are expected to give 8.
    withoutFloor.faces.erase(withoutFloor.faces.begin(), withoutFloor.faces.begin() + 2);
    for (const Mesh& house : {box, withoutFloor}) {
        for (const char* insideOut : {"Back", "Front"}) {
            Tsrn_Clear();
            for (const char* layer : {"Back", "Front"}) AddMesh(layer, house);
            Tsrn_AlignDoLayerFlip(insideOut);
            Tsrn_TransferDone();
            ASSERT_TRUE(Read(Write(TSRN_WRITE_STL_BINARY)));
            // Front and back cover each other, so one copy of each face is left. The volume then
            // tells whether the copy that was kept faces outward.
            EXPECT_EQ(Snapshot().triangles.size(), house.faces.size());
            EXPECT_NEAR(Snapshot().volume(), 8, 1e-6) << insideOut;
        }
    }
}

TEST_F(StlTest, ASolidOfFrontsAndBacksTurnsOnlyWhatIsInsideOut) {
    const auto withSides = [](Mesh mesh, int first, int last) {
        // A side is two triangles, so sides first to last - 1 are kept.
        mesh.faces = {mesh.faces.begin() + 2 * first, mesh.faces.begin() + 2 * last};
        return mesh;
    };
    const auto backOf = [](Mesh mesh) {
        // Swapping two corners reverses the direction in which a face looks.
        for (auto& face : mesh.faces) std::swap(face[0], face[2]);
        return mesh;
    };
    const Mesh house = withSides(BoxMesh({0, 0, 0}, {2, 2, 2}), 1, 6);
    const Mesh paintedHouse = withSides(BoxMesh({5, 0, 0}, {8, 3, 3}), 1, 6);
    const Mesh lawn = withSides(BoxMesh({10, 0, 0}, {20, 10, 3}), 1, 2);
    Mesh pool = BoxMesh({30, 0, -5}, {35, 5, 0});
    // Removes the top, so the pool is an open pit from -5 up to 0.
    pool.faces.erase(pool.faces.begin() + 2, pool.faces.begin() + 4);
    int layer = 0;
    // The house starts with its front and the painted house with its back. Keeping the first of
    // each pair without a check would therefore give one of them a negative volume.
    for (const Mesh& first : {house, backOf(pool), backOf(paintedHouse), backOf(lawn)}) {
        for (const Mesh& side : {first, backOf(first)}) AddMesh(fmt::format("Side{}", ++layer), side);
    }
    Tsrn_TransferDone();
    Tsrn_WriteFlag(TSRN_OPTION_COMBINE_LAYERS, 1);
    ASSERT_TRUE(Read(Write(TSRN_WRITE_STL_BINARY)));
    // What is open ends at height 0, and the lawn is the base of a pyramid with its tip there.
    EXPECT_NEAR(Snapshot().volume(), 8 + 27 + 100 - 125, 1e-4);
}

TEST_F(StlTest, EscapeWhileLayersAreCombinedEndsTheWrite) {
    BuildTexturedPair("");
    Tsrn_WriteFlag(TSRN_OPTION_COMBINE_LAYERS, 1);
    ScriptedUser user;
    // Answers the first check for Escape, which comes while the layers are still being combined,
    // so no file may have been started.
    user.escapeAtCheck = 1;
    Tsrn_Write(TSRN_WRITE_STL_ASCII, Path("out.stl").c_str(), 1);
    EXPECT_FALSE(std::filesystem::exists(Path("out.stl")));
}

TEST_F(StlTest, WarnsUntilToldNotTo) {
    BuildTexturedPair("");
    ScriptedUser user;
    user.ticksNoDisplay = true;
    Tsrn_WriteFlag(TSRN_OPTION_STL_WARN_NOT_POSITIVE, 1);
    // Writing through Tsrn_Write shows no warnings even with the option on.
    Write(TSRN_WRITE_STL_ASCII);
    EXPECT_THAT(user.messages, testing::IsEmpty());

    // The first write shows both warnings and the user ticks the box not to see them again, so the
    // second adds none and the list stays at two.
    for (int write = 0; write < 2; ++write) g_TsrnBase->WriteByType(Path("out.stl"));
    EXPECT_THAT(user.messages, ElementsAre(testing::StartsWith("Write STL File: At least one coordinate"),
                                           testing::StartsWith("Write STL File: More than one object")));
}

TEST_F(StlTest, LandscapeFacesUp) {
    BuildSlope();
    ASSERT_TRUE(Read(Write(TSRN_WRITE_STL_BINARY)));
    EXPECT_EQ(Tsrn_FaceCount("landscape"), 12);
    // The sum has the model's own axes again, with 1200 upward, so the swap of axes was undone on
    // reading.
    EXPECT_TRUE(Near(Snapshot().facing(), {-120, -300, 1200}));
}

TEST_F(StlTest, WritesNoFileWithoutFaces) {
    BuildLines();
    // Lines have no faces to store, so the write must not leave even an empty file.
    Write(TSRN_WRITE_STL_BINARY);
    EXPECT_FALSE(std::filesystem::exists(Path("out.stl")));
}

}  // namespace
}  // namespace tsrn::test
