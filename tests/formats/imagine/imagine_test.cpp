/*
 * Builds Imagine files from chunks in memory, reads them and checks the layers, or writes models
 * and inspects the chunks and their nesting. Shape, Object and File are put inside one another to
 * make a complete file, and Outline shows how the objects of a written file are nested. Read
 * replaces the current model, which the following Write then sends out.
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

// Coordinates are whole numbers with 16 bits after the binary point, so this is 1.0 and the
// smallest step is 1 / 65536.
constexpr int kOne = 0x10000;

/// The tetrahedron on the origin and (1, 0, 0), (0, 2, 0), (0, 0, 3): its volume is 1. One index is out of range.
std::string Shape() {
    // A face names three edges and an edge two points. Edge 5 joins point 2 to 70000, though the
    // points end at 3. Its faces (2, 5, 3) and (4, 5, 1) can still be found, since their other two
    // edges name all three corners: 2-0 with 0-3, and 3-1 with 2-1.
    return Iff("PNTS", BigEndian<short>({4}) + BigEndian<int>({0, 0, 0, kOne, 0, 0, 0, 2 * kOne, 0, 0, 0, 3 * kOne})) +
           Iff("EDG2", BigEndian<int>({6, 0, 1, 2, 1, 2, 0, 0, 3, 3, 1, 2, 70000})) +
           Iff("FACE", BigEndian<short>({4, 0, 1, 2, 3, 4, 0, 2, 5, 3, 4, 5, 1}));
}

std::string Object(const std::string& chunks, const std::string& children = "") {
    // An object stays open until its TOBJ, so whatever stands between DESC and TOBJ is its child.
    return Iff("DESC", chunks) + children + Iff("TOBJ");
}

std::string File(const std::string& objects) {
    // INFO contains the letters DESC, which must be passed over as data and not taken for the
    // start of an object.
    return Iff("FORM", "TDDD" + Iff("INFO", "DESC...") + Iff("OBJ ", objects));
}

/// The names of the objects, with ")" where one ends.
std::string Outline(const std::string& file) {
    std::string outline;
    for (std::size_t at = 0; at + 8 <= file.size(); ++at) {
        // The name begins after the tag and the length, four bytes each, and ends at its first
        // zero byte, so padding is not shown.
        if (file.compare(at, 4, "NAME") == 0) outline += file.c_str() + at + 8 + std::string(" ");
        if (file.compare(at, 4, "TOBJ") == 0) outline += ')';
    }
    return outline;
}

class Imagine : public LibraryTest {
protected:
    int Read(const std::string& bytes) { return Tsrn_Read(TSRN_READ_IMAGINE, WriteFile("in.iob", bytes).c_str(), 1); }
    std::string Write(int format = TSRN_WRITE_IMAGINE1) {
        // Without this a write that produces nothing would return the file of the write before.
        std::filesystem::remove(Path("out.iob"));
        Tsrn_Write(format, Path("out.iob").c_str(), 1);
        return ReadFile("out.iob");
    }
};

TEST_F(Imagine, FaceColoursBecomeLayers) {
    // Faces 1 and 3 are blue, face 0 is red and face 2 green. The colour of two faces keeps the
    // name Body, and the others become layers with a number.
    const std::string colors = BigEndian<short>({4}) + Bytes({255, 0, 0, 0, 0, 255, 0, 255, 0, 0, 0, 255});
    ASSERT_TRUE(Read(File(Object(Iff("NAME", "Body") + Shape() + Iff("CLST", colors)))));
    const ModelSnapshot model = Snapshot();
    ASSERT_THAT(model.names(), ElementsAre("Body", "Body_1", "Body_2"));
    EXPECT_NEAR(model.volume(), 1, kTolerance);
    EXPECT_EQ(model.layer("Body").triangles.size(), 2u);
    EXPECT_TRUE(Near(model.layer("Body_2").diffuse, {1, 0, 0}));
}

TEST_F(Imagine, ABodyFacesOutwardHoweverItsFacesAreListed) {
    const std::string shape = Shape();
    const std::string beforeFaces = shape.substr(0, shape.find("FACE"));
    // The first list turns all four faces of Shape round, the second just two of them. Volume is
    // signed, so 1 is reached only if all faces end up pointing outward.
    const std::string inward = BigEndian<short>({4, 2, 1, 0, 0, 4, 3, 3, 5, 2, 1, 5, 4});
    const std::string anyhow = BigEndian<short>({4, 0, 1, 2, 0, 4, 3, 2, 5, 3, 1, 5, 4});
    for (const std::string& faces : {inward, anyhow}) {
        ASSERT_TRUE(Read(File(Object(beforeFaces + Iff("FACE", faces)))));
        EXPECT_NEAR(Snapshot().volume(), 1, kTolerance);
    }
}

TEST_F(Imagine, AnOpenSheetFacesAsMostOfItDid) {
    // Three triangles in a row, each of area 0.5. An open sheet has no outside, so the majority
    // decides.
    const std::string strip =
        Iff("PNTS",
            BigEndian<short>({5}) + BigEndian<int>({0, 0, 0, 0, kOne, 0, kOne, 0, 0, kOne, kOne, 0, 2 * kOne, 0, 0})) +
        Iff("EDGE", BigEndian<short>({7, 0, 1, 1, 2, 2, 0, 1, 3, 3, 2, 3, 4, 4, 2}));
    ASSERT_TRUE(Read(File(Object(strip + Iff("FACE", BigEndian<short>({3, 0, 1, 2, 3, 4, 1, 4, 5, 6}))))));
    const Point facing = Snapshot().facing();
    // Here the last triangle is listed the other way round. It has to follow the other two, or the
    // total would be 0.5 instead of 1.5.
    ASSERT_TRUE(Read(File(Object(strip + Iff("FACE", BigEndian<short>({3, 0, 1, 2, 3, 4, 1, 5, 4, 6}))))));
    EXPECT_TRUE(Near(Snapshot().facing(), facing));
    EXPECT_NEAR(std::abs(facing[2]), 1.5, kTolerance);
}

TEST_F(Imagine, AChildWithoutANameHasItsOwnMaterial) {
    // The first byte of COLR is skipped and red, green and blue follow, so the child is green and
    // its parent red.
    const std::string child = Object(Iff("COLR", Bytes({0, 0, 255, 0})) + Shape());
    ASSERT_TRUE(Read(File(Object(Iff("NAME", "Top") + Iff("COLR", Bytes({0, 255, 0, 0})) + Shape(), child))));
    EXPECT_TRUE(Near(SnapshotLayer("Top").diffuse, {1, 0, 0}));
    EXPECT_TRUE(Near(SnapshotLayer("Object").diffuse, {0, 1, 0}));
}

TEST_F(Imagine, KeepsTheObjectsBeforeACutAndRefusesFalseCounts) {
    const std::string objects = Object(Iff("NAME", "A") + Shape()) + Object(Iff("NAME", "B") + Shape());
    // Here the cut is made after the file is put together, so the outer lengths promise more than
    // there is and the file is refused.
    EXPECT_FALSE(Read(File(objects).substr(0, objects.size())));
    // Here the outer lengths fit the shortened content. The last 20 bytes are the TOBJ of B, 8
    // bytes, and 12 of its faces, so B is incomplete and A remains.
    ASSERT_TRUE(Read(File(objects.substr(0, objects.size() - 20))));
    EXPECT_THAT(Snapshot().names(), ElementsAre("A"));
    // The count claims over two thousand million points where one follows, and must be refused.
    EXPECT_FALSE(Read(File(Object(Iff("PNT2", BigEndian<int>({0x7FFFFFFF, 1, 2, 3}))))));
    EXPECT_FALSE(Read(File("")));
}

TEST_F(Imagine, SurfacePropertiesAreWrittenBack) {
    const std::string newer = Iff("PRP1", Bytes({1, 2, 3, 4, 255, 1, 0, 1}));
    ASSERT_TRUE(Read(File(Object(Shape() + newer))));
    // The bytes must return unchanged and, for the older chunks below, also in the same order side
    // by side.
    EXPECT_THAT(Write(), HasSubstr(newer));

    const std::string older =
        Iff("MTTR", Bytes({4, 50})) + Iff("SPEC", Bytes({255, 17})) + Iff("PRP0", Bytes({9, 8, 0, 0, 1, 1}));
    ASSERT_TRUE(Read(File(Object(Iff("NAME", "A") + Shape() + older))));
    EXPECT_THAT(Write(TSRN_WRITE_TURBO_SILVER), HasSubstr(older));
}

TEST_F(Imagine, AnAxisReadLastBecomesTheParent) {
    // Hub has a position but no points. The 5 is 5 / 65536, which would be lost if the position
    // were rounded on its way.
    const std::string position = Iff("POSI", BigEndian<int>({kOne, -kOne, 5}));
    ASSERT_TRUE(Read(File(Object(Iff("NAME", "A") + Shape()) + Object(Iff("NAME", "Hub") + position))));
    EXPECT_EQ(Tsrn_ReadFlag(TSRN_OPTION_IMAGINE_USE_SAVED_PARENT_AXIS), 1);
    Tsrn_WriteFlag(TSRN_OPTION_IMAGINE_WRITE_PARENT, 1);
    // Hub was read last but is written first, with A inside it.
    EXPECT_EQ(Outline(Write()), "Hub A ))");
    EXPECT_THAT(Write(), HasSubstr(position));
}

TEST_F(Imagine, AllVariantsComeBack) {
    for (const int format : {TSRN_WRITE_IMAGINE1, TSRN_WRITE_IMAGINE2, TSRN_WRITE_TURBO_SILVER}) {
        Tsrn_Clear();
        BuildTexturedPair("");
        BuildLines();
        BuildPoints();
        const ModelSnapshot before = Snapshot();
        ASSERT_TRUE(Read(Write(format)));
        EXPECT_THAT(Snapshot().names(), ElementsAre("BOX", "CUBE", "LINES", "POINTS"));
        // One step of the fixed-point numbers is all that a coordinate may lose.
        EXPECT_TRUE(SameGeometry(Snapshot(), before, {.tolerance = 1.0 / kOne}));
        EXPECT_TRUE(Near(SnapshotLayer("CUBE").diffuse, before.layer("Cube").diffuse));

        BuildSlope();
        ASSERT_TRUE(Read(Write(format)));
        EXPECT_TRUE(Near(Snapshot().facing(), {-120, -300, 1200}));
    }
}

TEST_F(Imagine, NestsObjectsInTheParentOrTheFirst) {
    BuildTexturedPair("");
    // Without a parent the first object takes the others as children. With one, they lie side by
    // side inside it.
    EXPECT_EQ(Outline(Write()), "BOX CUBE ))");
    Tsrn_WriteFlag(TSRN_OPTION_IMAGINE_WRITE_PARENT, 1);
    EXPECT_EQ(Outline(Write()), "Parent BOX )CUBE ))");
}

TEST_F(Imagine, ALargeLayerNeedsTheWideVariantOrDividing) {
    AddMesh("Grid", GridMesh(100, 100));
    Tsrn_TransferDone();
    // The grid has 20000 triangles. Too large for the default variant, it leaves no file at all
    // rather than a part of it.
    EXPECT_TRUE(Write().empty());
    ASSERT_TRUE(Read(Write(TSRN_WRITE_IMAGINE2)));
    EXPECT_EQ(Snapshot().triangles.size(), 20000u);
    Tsrn_WriteFlag(TSRN_OPTION_DIVIDE_WITHOUT_ASKING, 1);
    ASSERT_TRUE(Read(Write()));
    EXPECT_EQ(Snapshot().triangles.size(), 20000u);
}

TEST_F(Imagine, ADrawingGoesByPenAndKeepsItsLayers) {
    AddMesh("Grid", GridMesh(100, 100));
    BuildCube();
    Tsrn_Write(TSRN_WRITE_DXF, Path("a.dxf").c_str(), 1);
    ASSERT_TRUE(Tsrn_Read(TSRN_READ_DXF, Path("a.dxf").c_str(), 1));
    const ModelSnapshot before = Snapshot();
    Tsrn_WriteFlag(TSRN_OPTION_IMAGINE_WRITE_BY_PEN, 1);
    // Both layers have pen 7, so they are gathered in one object.
    EXPECT_EQ(Outline(Write(TSRN_WRITE_IMAGINE2)), "OBJECT_007 )");
    Tsrn_WriteFlag(TSRN_OPTION_DIVIDE_WITHOUT_ASKING, 1);
    EXPECT_THAT(Outline(Write()), HasSubstr("OBJECT_007_01"));
    // The grouping by pen holds for the file alone, and the layers of the model must be as before.
    EXPECT_EQ(Snapshot().names(), before.names());
    EXPECT_EQ(Snapshot().triangles.size(), before.triangles.size());
}

TEST_F(Imagine, KeepsWhatIsWholeWhenAListIsReplacedByAShorterOne) {
    const std::string colors = BigEndian<short>({4}) + Bytes({1, 0, 0, 2, 0, 0, 3, 0, 0, 4, 0, 0});
    // Comes after the faces and the colours and takes point 3 away. Of the four faces just the one
    // on points 0, 1 and 2 is left.
    const std::string fewer = Iff("PNTS", BigEndian<short>({3}) + BigEndian<int>({0, 0, 0, kOne, 0, 0, 0, kOne, 0}));
    ASSERT_TRUE(Read(File(Object(Iff("NAME", "A") + Shape() + Iff("CLST", colors) + fewer))));
    EXPECT_EQ(Snapshot().triangles.size(), 1u);
}

TEST_F(Imagine, ALayerThatIsTooLargeAsAWholeIsWrittenInParts) {
    constexpr int kPointLimit = 15000;
    std::vector<Point> points;
    for (int i = 0; i < kPointLimit; ++i) points.push_back({double(i), 1, 2});
    // The box and the cloud share layer A. The cloud alone has 15000 points, so the corners of the
    // box push the whole over the limit.
    AddMesh("A", BoxMesh());
    AddCloud("A", points);
    BuildCube();
    Tsrn_WriteFlag(TSRN_OPTION_IMAGINE_WRITE_PARENT, 1);
    Tsrn_WriteFlag(TSRN_OPTION_SPLIT_CLOUD_COLORS, 0);
    const ModelSnapshot before = Snapshot();
    const std::string file = Write();
    // The part that does not fit becomes A.1, a child of A, and reading must bring back the
    // geometry of one layer.
    EXPECT_EQ(Outline(file), "Parent A A.1 ))CUBE ))");
    ASSERT_TRUE(Read(file));
    EXPECT_TRUE(SameGeometry(Snapshot(), before));
}

}  // namespace
}  // namespace tsrn::test
