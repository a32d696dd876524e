/*
 * Tests Lightscape preparation files and block libraries, by reading samples and by writing a
 * model and reading it back. Read replaces the global model and Write returns the text of the file
 * it made, so a test can check the wording first and then the geometry that survives. Options set
 * with Tsrn_WriteFlag hold for the later writes of the same test.
 */
#include "support/library_test.h"
#include "support/model_snapshot.h"
#include "support/sample_landscape.h"

namespace tsrn::test {
namespace {

using namespace testing;

class Lightscape : public LibraryTest {
protected:
    static bool Read(const std::string& path) { return Tsrn_Read(TSRN_READ_LIGHTSCAPE, path.c_str(), 1); }
    static bool ReadRoom() { return Read(SourcePath("fuzz/corpus/lightscape/room.lp")); }

    std::string Write(std::string_view name = "out.lp") const {
        Tsrn_Write(TSRN_WRITE_LIGHTSCAPE, Path(name).c_str(), 1);
        return ReadFile(name);
    }
};

TEST_F(Lightscape, PlacesNestedBlocksAndGivesFurtherAttributesTheirOwnLayers) {
    ASSERT_TRUE(ReadRoom());
    const ModelSnapshot model = Snapshot();
    ASSERT_THAT(model.names(), UnorderedElementsAre("FLOOR", "WALL", "WALL_001", "WALLPAPER"));
    EXPECT_TRUE(HasBounds(model.layer("FLOOR"), {9, 0, 5}, {10, 2, 5}));
    EXPECT_TRUE(Near(model.layer("FLOOR").facing(), {0, 0, 2}));
    // The floor is 2 long in y, so a texture laid once along it gives u = y / 2 at each corner,
    // after the blocks have been placed.
    for (const Corner& corner : model.layer("FLOOR").triangles.at(1)) EXPECT_EQ(corner.uv[0], corner.position[1] / 2);
    EXPECT_TRUE(Near(model.layer("WALL").facing(), {0, 0, 0.5}));
    EXPECT_TRUE(HasBounds(model.layer("WALL_001"), {0, 0, 1}, {1, 1, 2}));
    EXPECT_FALSE(model.layer("WALL_001").hasUvs);
    EXPECT_EQ(model.layer("WALL_001").diffuse, (Color{1, 0, 0}));
    EXPECT_EQ(model.layer("WALLPAPER").transparency, 0.5);
    EXPECT_THAT(Write(),
                HasSubstr("\tAttr: WALLPAPER\r\n\t\tFlags: 0x19\r\n\t\tDiffuse: 1 0 0\r\n\t\tGlow: 1 0 0 0.25\r\n"
                          "\t\tK_dr: -1\r\n\t\tK_sr: 0.125\r\n"));
}

TEST_F(Lightscape, ABlocksMatrixMayBeTheLastOfItsInsert) {
    std::string room = ReadFile(SourcePath("fuzz/corpus/lightscape/room.lp"));
    // Each pass shortens the text, so the loop ends. What remains must give the same layers and
    // bounds as the untouched sample.
    for (std::size_t at; (at = room.find("Unused")) != room.npos;) room.erase(at, std::strlen("Unused"));
    ASSERT_TRUE(Read(WriteFile("a.lp", room)));
    const ModelSnapshot model = Snapshot();
    ASSERT_THAT(model.names(), UnorderedElementsAre("FLOOR", "WALL", "WALL_001", "WALLPAPER"));
    EXPECT_TRUE(HasBounds(model.layer("FLOOR"), {9, 0, 5}, {10, 2, 5}));
}

TEST_F(Lightscape, NumbersALayerWhoseNameIsAsLongAsCanBe) {
    // A layer name may have 79 characters. To add _001 the reader keeps 75 of them, and 75 + 4 is
    // 79 again.
    const std::string name(79, 'W');
    const std::string entity =
        "Entity:\nLayer: " + name + "\nAttr: B\nPolygon:\nPnt1: 0 0 0\nPnt2: 1 0 0\nPnt3: 0 1 0\n";
    const std::string head = "Lightscape Prep (V5)\nLightscape Attribute Table (V7)\n";
    ASSERT_TRUE(Read(WriteFile("long.lp", head + "Attr: A\nAttr: B\nTable End\n" + entity + entity)));
    EXPECT_THAT(Snapshot().names(), ElementsAre(name.substr(4) + "_001"));
    std::string other = entity;
    // The names differ only in their last character, which is lost in the shortening. Both become
    // the same 75 characters, so the second needs the number 002 to stay apart.
    other[other.find(name) + name.size() - 1] = 'X';
    ASSERT_TRUE(Read(WriteFile("two.lp", head + "Attr: A\nAttr: B\nTable End\n" + entity + other)));
    EXPECT_THAT(Snapshot().names(), ElementsAre(name.substr(4) + "_001", name.substr(4) + "_002"));
    // The entity names an attribute, but the table is empty, so there is nothing to fall back on
    // and the read fails.
    EXPECT_FALSE(Read(WriteFile("no_attributes.lp", head + "Table End\n" + entity)));
}

TEST_F(Lightscape, KeepsQuadsColoursAndTexturesThroughAFile) {
    BuildTexturedPair(WriteFile("brick.bmp", ""));
    Tsrn_MakeQuads();
    const ModelSnapshot before = Snapshot();
    EXPECT_THAT(Write(), AllOf(HasSubstr("Pnt4:"), HasSubstr("brick.bmp\r\n\t\tFlags: 0x0\r\n\t\tFilters: 0 0\r\n")));
    ASSERT_TRUE(Read(Path("out.lp")));
    const ModelSnapshot after = Snapshot();
    ASSERT_THAT(after.names(), ElementsAre("BOX", "CUBE"));
    EXPECT_TRUE(SameGeometry(after, before, {.uvs = true}));
    EXPECT_EQ(after.layer("CUBE").diffuse, before.layer("Cube").diffuse);
    EXPECT_THAT(after.layer("BOX").texture, EndsWith("brick.bmp"));
    // Writing once more shows that the quads were still quads after the read and had not been
    // split into triangles.
    EXPECT_THAT(Write(), HasSubstr("Pnt4:"));
}

TEST_F(Lightscape, WritesTheViewAndTheUnit) {
    AddMesh("Cube", BoxMesh({0, 0, 0}, {2, 2, 2}));
    Tsrn_TransferDone();
    const std::string text = Write();
    EXPECT_THAT(text, StartsWith("\r\nLightscape Prep (V5)\r\n\r\nModel File: "));
    // The cube is 2 wide, so its centre is (1, 1, 1), half its diagonal is the square root of 3,
    // 1.732, and the whole diagonal 3.4641. Several numbers are cut short, so their last digits
    // are not tested.
    for (const char* part : {"unitsTime:\tSeconds\r\n\r\n# display", "distance: 6.220", "center: 1, 1, 1\r\n",
                             "aspect zoom size: 2.020618556701031 1.732050807568877 3.4641", "window: -0.969",
                             "clip: 1.679", "Block Table:\r\n\r\nTable End\r\n\r\nEntity:"}) {
        EXPECT_THAT(text, HasSubstr(part));
    }
    Tsrn_WriteFlag(TSRN_OPTION_LIGHTSCAPE_LENGTH_UNIT, 5);
    EXPECT_THAT(Write(), HasSubstr("unitsLength:\tFeet\r\n"));
    ASSERT_TRUE(Read(Path("out.lp")));
    // The file is in feet, and the read converts to metres: 2 * 0.3048 = 0.6096.
    EXPECT_TRUE(HasBounds(Snapshot(), {0, 0, 0}, {0.6096, 0.6096, 0.6096}));
}

TEST_F(Lightscape, WritesACentredBlockLibrary) {
    BuildBox();
    Tsrn_WriteFlag(TSRN_OPTION_LIGHTSCAPE_BLOCK_LIBRARY, 1);
    EXPECT_THAT(Write("part.blk"), AllOf(StartsWith("\r\nBlock Table: "), HasSubstr("\tBlock: part\r\n")));
    ASSERT_TRUE(Read(Path("part.blk")));
    EXPECT_TRUE(HasBounds(Snapshot(), {-1, -2, -4}, {1, 2, 4}));
}

TEST_F(Lightscape, BlocksOfOneModelFitTogether) {
    AddMesh("Left", BoxMesh({0, 0, 0}, {1, 1, 1}));
    AddMesh("Right", BoxMesh({3, 0, 0}, {4, 1, 1}));
    Tsrn_TransferDone();
    Tsrn_WriteFlag(TSRN_OPTION_LIGHTSCAPE_BLOCK_LIBRARY, 1);
    Tsrn_WriteFlag(TSRN_OPTION_FILE_PER_LAYER, 1);
    // With a file for each layer, the name any.blk is not used for them; the files are called
    // after the layers, in lower case.
    Write("any.blk");
    ASSERT_TRUE(Read(Path("left.blk")));
    // Both blocks are centred on the middle of the whole model, (2, 0.5, 0.5), and not each on its
    // own. Left runs from 0 - 2 to 1 - 2 in x and Right from 3 - 2 to 4 - 2, so they keep their
    // gap.
    EXPECT_TRUE(HasBounds(Snapshot(), {-2, -0.5, -0.5}, {-1, 0.5, 0.5}));
    ASSERT_TRUE(Read(Path("right.blk")));
    EXPECT_TRUE(HasBounds(Snapshot(), {1, -0.5, -0.5}, {2, 0.5, 0.5}));
}

TEST_F(Lightscape, WritesALandscape) {
    BuildSlope();
    Write();
    ASSERT_TRUE(Read(Path("out.lp")));
    // The vector sums the triangles' areas times their normals: a plane that climbs 0.1 in x and
    // 0.25 in y over a ground area of 1200 gives just these numbers.
    EXPECT_TRUE(Near(Snapshot().facing(), {-120, -300, 1200}));
}

TEST_F(Lightscape, NamesTheOtherUnitsAndTheDefaultAttribute) {
    BuildCube();
    Tsrn_WriteFlag(TSRN_OPTION_LIGHTSCAPE_DEFAULT_ATTRIBUTES, 1);
    Tsrn_WriteFlag(TSRN_OPTION_LIGHTSCAPE_AMERICAN_LIGHT_UNITS, 1);
    Tsrn_WriteFlag(TSRN_OPTION_LIGHTSCAPE_TIME_UNIT, 2);
    EXPECT_THAT(Write(), AllOf(HasSubstr("unitsLight:\tAS\r\nunitsTime:\tHours\r\n"),
                               HasSubstr("\tLayer: CUBE\r\n\t\tFlags: 0x2300\r\n\t\tAttr: .Default Attr\r\n")));
}

}  // namespace
}  // namespace tsrn::test
