/*
 * Builds small binary scenes by hand, reads them through the library and checks the layers, volume
 * and limits that come of it. Read stores its bytes as in.scene, while Write saves the current
 * model as out.scene and returns what that file then holds, so Read(Write()) is a round trip. The
 * model and out.scene outlive each call within a test, and the size limit test relies on both.
 */
#include "support/file_pieces.h"
#include "support/library_test.h"
#include "support/model_snapshot.h"
#include "support/sample_landscape.h"
#include "support/sample_models.h"

namespace tsrn::test {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

std::string Face(int a, int b, int c, int red, int surface) {
    // Sixteen bytes: three big-endian corner indices, a colour with red alone, and the surface
    // byte last.
    return BigEndian<int>({a, b, c}) + Bytes({red, 0, 0, surface});
}

/// The tetrahedron on the origin and (1, 0, 0), (0, 2, 0), (0, 0, 3): its volume is 1.
std::string Tetrahedron(int lastEdgeEnd = 3, int lastCorner = 2) {
    // LAMP has an odd length of three bytes, so a reader must get the chunk boundary right to find
    // the vertices after it.
    return Iff("FORM", "SC3D" + Iff("LAMP", "odd") + Iff("VERT", BigEndian<int>({0, 0, 0, 1, 0, 0, 0, 2, 0, 0, 0, 3})) +
                           Iff("EDGE", BigEndian<int>({0, 1, 2, 1, 2, 0, 0, 3, 3, 1, 2, lastEdgeEnd})) +
                           Iff("FACE", Face(0, 1, 2, 255, 0x85) + Face(0, 3, 1, 255, 0x05) + Face(0, 2, 3, 51, 0) +
                                           Face(1, 3, lastCorner, 51, 0)));
}

class Sculpt : public LibraryTest {
protected:
    int Read(const std::string& bytes) { return Tsrn_Read(TSRN_READ_SCULPT, WriteFile("in.scene", bytes).c_str(), 1); }
    std::string Write() {
        Tsrn_Write(TSRN_WRITE_SCULPT, Path("out.scene").c_str(), 1);
        return ReadFile("out.scene");
    }
};

TEST_F(Sculpt, SpreadsFacesOverLayersByColourAndSurface) {
    ASSERT_TRUE(Read(Tetrahedron()));
    const ModelSnapshot model = Snapshot();
    ASSERT_THAT(model.names(), ElementsAre("Object", "Object_1", "Object_2"));
    EXPECT_NEAR(model.volume(), 1, kTolerance);
    // Red 51 gives 51 / 255 = 0.2 and puts two faces in one layer. The two faces with red 255
    // differ in their surface byte, 0x85 against 0x05, and so get a layer each.
    EXPECT_EQ(model.layer("Object").triangles.size(), 2u);
    EXPECT_TRUE(Near(model.layer("Object").diffuse, {0.2f, 0, 0}));
    EXPECT_TRUE(Write().ends_with(Bytes({255, 0, 0, 0x85})));
}

TEST_F(Sculpt, ABodyFacesOutwardHoweverItsCornersAreListed) {
    std::string file = Tetrahedron();
    // Swaps one whole 16 byte record for the same face with its corners reversed, so the file
    // keeps its length and one face of four is inside out.
    file.replace(file.find(Face(0, 1, 2, 255, 0x85)), 16, Face(2, 1, 0, 255, 0x85));
    ASSERT_TRUE(Read(file));
    EXPECT_NEAR(Snapshot().volume(), 1, kTolerance);
}

TEST_F(Sculpt, RefusesBadIndicesAndCutLists) {
    // Corners run from 0 to 3, so an edge ending at 4 and a corner of -1 are out of range. The cut
    // after 150 bytes falls inside the face list.
    for (const std::string& file : {Tetrahedron(4), Tetrahedron(3, -1), Tetrahedron().substr(0, 150)})
        EXPECT_FALSE(Read(file));
}

TEST_F(Sculpt, TruncatesCoordinates) {
    AddMesh("One", {.vertices = {{1.9, -1.9, 0.5}, {5, 0, 0}, {0, 5, 0}}, .faces = {{0, 1, 2}}});
    Tsrn_TransferDone();
    const std::string file = Write();
    // The form header takes 12 bytes, three vertices 44, three edges 32 and one face 24.
    EXPECT_EQ(file.size(), 112u);
    EXPECT_THAT(file, HasSubstr(BigEndian<int>({1, -1, 0})));
}

TEST_F(Sculpt, LayersAndLinesShareOneIndexSpace) {
    BuildTexturedPair("");
    BuildLines();
    const ModelSnapshot before = Snapshot();
    ASSERT_TRUE(Read(Write()));
    EXPECT_EQ(Snapshot().triangles.size(), 24u);
    EXPECT_NEAR(Snapshot().volume(), before.volume(), kTolerance);

    Tsrn_Clear();
    BuildLines();
    const ModelSnapshot lines = Snapshot();
    ASSERT_TRUE(Read(Write()));
    EXPECT_TRUE(SameGeometry(Snapshot(), lines));
}

TEST_F(Sculpt, WritesALandscape) {
    BuildSlope();
    ASSERT_TRUE(Read(Write()));
    EXPECT_TRUE(Near(Snapshot().facing(), {-120, -300, 1200}));
}

TEST_F(Sculpt, TheLimitIsThatOfTheWholeFile) {
    AddMesh("A", GridMesh(140, 140));
    Tsrn_TransferDone();
    const std::string first = Write();
    ASSERT_FALSE(first.empty());
    AddMesh("B", GridMesh(140, 140));
    Tsrn_TransferDone();
    // Write returns whatever out.scene holds, so equality means the second write left the first
    // file in place: one grid fits, two together do not.
    EXPECT_TRUE(Write() == first);
}

}  // namespace
}  // namespace tsrn::test
