/*
 * Tests the Tecplot reader with sample files from the fuzzing corpus and with short texts written
 * on the spot. Most tests read a text and examine a snapshot of the resulting model: its layer
 * names, bounds, triangles, and the facing vector, whose length for a flat surface is its area.
 * They cover how zones state their sizes, how values are spread over lines, and which zones have
 * to be left out without failing the whole read.
 */
#include "support/library_test.h"
#include "support/model_snapshot.h"

namespace tsrn::test {
namespace {

using namespace testing;

using Tecplot = LibraryTest;

TEST_F(Tecplot, ReadsPointPackedZonesOfEachType) {
    ASSERT_TRUE(Tsrn_Read(TSRN_READ_TECPLOT, SourcePath("fuzz/corpus/tecplot/zones.dat").c_str(), 1));
    const ModelSnapshot model = Snapshot();
    ASSERT_THAT(model.names(), UnorderedElementsAre("Tri", "Quad", "Object"));
    EXPECT_TRUE(HasBounds(model.layer("Tri"), {0, 0, 1}, {2, 3, 1}));
    EXPECT_TRUE(Near(model.layer("Tri").facing(), {0, 0, 3}));
    // Green runs from 0 to 1 while x runs from 0 to 2, which ties each colour to its own corner.
    for (const Corner& corner : model.layer("Tri").triangles.at(0)) EXPECT_EQ(corner.color[1], corner.position[0] / 2);
    EXPECT_TRUE(Near(model.layer("Quad").facing(), {0, 0, 1}));
    EXPECT_THAT(model.layer("Object").points, ElementsAre(Point{1, 2, 3}, Point{-4, 5, 6}));
}

TEST_F(Tecplot, ColoursMayCountTo255) {
    ASSERT_TRUE(Tsrn_Read(TSRN_READ_TECPLOT, SourcePath("fuzz/corpus/tecplot/byte_colors.dat").c_str(), 1));
    // The expected 0.2 is 51 parts of 255.
    const ColorAlpha color = Snapshot().triangles.at(0)[0].color;
    EXPECT_TRUE(Near(Color{color[0], color[1], color[2]}, {1, 0.2f, 0}));
}

TEST_F(Tecplot, AnOrderedZoneHasPointsAlongEachAxis) {
    const char* text =
        "TITLE     = \"\"\nVARIABLES = \"X\"\n\"Y\"\n\"Z\"\nZONE T=\"Grid\"\n DATAPACKING=POINT\n"
        " I=2, J=1, K=2, ZONETYPE=Ordered\n0 0 0\n1 0 0\n0 0 5\n1 0 5\n"
        "ZONE T=\"Face\"\n I=3, J=1, ZONETYPE=FETriangle\n DATAPACKING=POINT\n0 0 0\n1 0 0\n0 1 0\n1 2 3\n";
    ASSERT_TRUE(Tsrn_Read(TSRN_READ_TECPLOT, WriteFile("a.dat", text).c_str(), 1));
    EXPECT_EQ(Snapshot().points.size(), 4u);
    EXPECT_EQ(Snapshot().triangles.size(), 1u);
}

TEST_F(Tecplot, ValuesGoOnOverLineEndsWhereTheirNumberSaysSo) {
    const std::string header =
        "TITLE = \"\"\nVARIABLES = \"X\", \"Y\", \"Z\", \"P\"\nZONE T=\"A\"\n Nodes=3, Elements=1, "
        "ZONETYPE=FETriangle\n"
        " DATAPACKING=POINT\n";
    // The first four texts hold 3 * 4 node values and 3 indices, 15 numbers, broken over lines at
    // will. The last two have 3 or 5 values in a node's line although four variables are declared,
    // so there a line must stand for one node. The fifth text has 12 numbers altogether, and a
    // reader that only counted values would take the indices for node data.
    for (const char* numbers : {"0 0 1 9\n2 0 1 9\n0 3 1 9\n1 2 3", "0 0\n1 9\n2 0\n1 9\n0 3\n1 9\n1 2 3",
                                "0 0 1\n9 2 0\n1 9 0\n3 1 9\n1 2\n3", "0 0 1 9 2 0 1 9 0 3 1 9 1 2 3",
                                "0 0 1\n2 0 1\n0 3 1\n1 2 3", "0 0 1 9 9\n2 0 1 9 9\n0 3 1 9 9\n1 2 3"}) {
        ASSERT_TRUE(Tsrn_Read(TSRN_READ_TECPLOT, WriteFile("a.dat", header + numbers).c_str(), 1));
        EXPECT_TRUE(HasBounds(Snapshot(), {0, 0, 1}, {2, 3, 1})) << numbers;
        EXPECT_TRUE(Near(Snapshot().facing(), {0, 0, 3})) << numbers;
    }
}

TEST_F(Tecplot, AZoneThatTakesPositionsOrElementsFromAnotherIsPassedOver) {
    const std::string text =
        "TITLE = \"\"\nVARIABLES = \"X\", \"Y\", \"Z\", \"P\"\nZONE T=\"A\"\n Nodes=3, Elements=1, "
        "ZONETYPE=FETriangle\n"
        " DATAPACKING=POINT\n0 0 0 9\n1 0 0 9\n0 1 0 9\n1 2 3\n"
        "ZONE T=\"B\"\n Nodes=3, Elements=1, ZONETYPE=FETriangle\n DATAPACKING=POINT\n";
    // In these texts zone B borrows its positions, its elements or both, in varied spelling, with
    // lists broken over lines and once without a source zone. Zone A must still arrive, and the
    // stray numbers must not become a layer.
    for (const char* rest :
         {" VARSHARELIST=([1-3]=1)\n CONNECTIVITYSHAREZONE=1\n700\n800\n900",
          " varsharelist = ([4]=1, [ 1, 2,\n3] = 1)\n7\n8\n9", " VARSHARELIST=\n([1-3])\n7\n8\n9\n1 2 3",
          " CONNECTIVITYSHAREZONE=1\n0 0 5 9\n1 0 5 9\n0 1 5 9"}) {
        ASSERT_TRUE(Tsrn_Read(TSRN_READ_TECPLOT, WriteFile("a.dat", text + rest).c_str(), 1));
        EXPECT_THAT(Snapshot().names(), ElementsAre("A")) << rest;
    }
    // Sharing only the fourth variable leaves B with its own positions, now three values to a
    // node, so it is read and raises the bounds to z = 5.
    const std::string resultsShared = " VARSHARELIST=([4]=1)\n0 0 5\n1 0 5\n0 1 5\n1 2 3";
    const std::string runningOn = " VARSHARELIST=([4]=1)\n0 0 5 1 0 5\n0 1 5 1 2 3";
    // Here B has no data lines whatever, and the reader has to find zone C directly after the
    // header; the two triangles are those of A and C.
    const std::string allShared =
        " VARSHARELIST=([1-4]=1), CONNECTIVITYSHAREZONE=1\nZONE T=\"C\"\n Nodes=3, Elements=1, "
        "ZONETYPE=FETriangle\n DATAPACKING=POINT\n0 0 5 9\n1 0 5 9\n0 1 5 9\n1 2 3";
    for (const std::string& rest : {resultsShared, runningOn, allShared}) {
        ASSERT_TRUE(Tsrn_Read(TSRN_READ_TECPLOT, WriteFile("a.dat", text + rest).c_str(), 1));
        EXPECT_TRUE(HasBounds(Snapshot(), {0, 0, 0}, {1, 1, 5})) << rest;
        EXPECT_EQ(Snapshot().triangles.size(), 2u) << rest;
    }
}

TEST_F(Tecplot, AFileWithoutPositionsIsRefused) {
    // Neither variable can serve as a position. Names other than X, Y and Z are no obstacle in
    // themselves, as V1 to V3 in the next test show.
    const char* text =
        "TITLE = \"\"\nVARIABLES = \"Time\" \"Force\"\nZONE T=\"A\"\n I=2, J=1, ZONETYPE=Ordered\n DATAPACKING=POINT\n"
        "1 2\n3 4\n";
    EXPECT_FALSE(Tsrn_Read(TSRN_READ_TECPLOT, WriteFile("a.dat", text).c_str(), 1));
}

TEST_F(Tecplot, AQuadrilateralWithARepeatedNodeIsATriangle) {
    const char* text =
        "TITLE     = \"\"\nVARIABLES = \"V1\"\n\"V2\"\n\"V3\"\nZONE T=\"Mixed\"\n STRANDID=0, SOLUTIONTIME=0\n"
        " Nodes=5, Elements=2, ZONETYPE=FEQuadrilateral\n DATAPACKING=POINT\n DT=(SINGLE SINGLE SINGLE )\n"
        " 0 0 0\n 1.0E+000 0 0\n 1 1 0\n 0 1 0\n 2 0 0\n 1 2 3 4\n 2 5 3 3\n";
    ASSERT_TRUE(Tsrn_Read(TSRN_READ_TECPLOT, WriteFile("a.dat", text).c_str(), 1));
    const ModelSnapshot model = Snapshot();
    EXPECT_EQ(model.triangles.size(), 3u);
    EXPECT_THAT(model.lines, IsEmpty());
    // The unit square gives two triangles with area 1, and the element 2 5 3 3 gives one with area
    // 0.5. Its repeated node must leave no line or empty triangle behind.
    EXPECT_TRUE(Near(model.facing(), {0, 0, 1.5}));
    Tsrn_Write(TSRN_WRITE_STK, Path("a.mdl").c_str(), 1);
    ASSERT_TRUE(Tsrn_Read(TSRN_READ_STK, Path("a.mdl").c_str(), 1));
    EXPECT_TRUE(SameSurface(Snapshot(), model));
}

}  // namespace
}  // namespace tsrn::test
