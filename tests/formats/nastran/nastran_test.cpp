/*
 * Runs small Nastran decks through the library's reader, some taken from the fuzz corpus and some
 * written by the test, and judges the mesh by its bounds and by its facing, which is the sum of
 * its triangles' area vectors and changes when an element is lost or turned over.
 */
#include "support/library_test.h"
#include "support/model_snapshot.h"

namespace tsrn::test {
namespace {

using namespace testing;

using Nastran = LibraryTest;

TEST_F(Nastran, ColumnsAndCommasGiveTheSameMesh) {
    for (const std::string name : {"columns.bdf", "commas.bdf"}) {
        ASSERT_TRUE(Tsrn_Read(TSRN_READ_NASTRAN, SourcePath("fuzz/corpus/nastran/" + name).c_str(), 1)) << name;
        const ModelSnapshot model = Snapshot();
        EXPECT_EQ(model.triangles.size(), 2u);
        EXPECT_TRUE(HasBounds(model, {0, 0, 0.0015}, {2, 3, 0.0015}, 1e-9));
        EXPECT_TRUE(Near(model.facing(), {0, 0, 6}));
    }
}

TEST_F(Nastran, ReadsEveryFormOfExponent) {
    // Grid 1 is -0.15, 700, 0.2 and grid 2 is 10, -2.5, -0.1: the exponent's letter may be D or E,
    // or give way to a bare sign. Grid 3 has no coordinates and sits at the origin.
    const char* cards = "GRID,1,,-1.5D-1,7.+2,2.E-1\nGRID,2,,1.d1,-2.5,-1.-1\nGRID,3\nCTRIA3,1,,1,2,3\n";
    ASSERT_TRUE(Tsrn_Read(TSRN_READ_NASTRAN, WriteFile("a.bdf", cards).c_str(), 1));
    EXPECT_TRUE(HasBounds(Snapshot(), {-0.15, -2.5, -0.1}, {10, 700, 0.2}));
}

TEST_F(Nastran, TabsEndFieldsAndARepeatedGridMakesATriangle) {
    for (const std::string name : {"tabs.bdf", "repeated_grid.bdf"}) {
        ASSERT_TRUE(Tsrn_Read(TSRN_READ_NASTRAN, SourcePath("fuzz/corpus/nastran/" + name).c_str(), 1)) << name;
        const ModelSnapshot model = Snapshot();
        EXPECT_TRUE(HasBounds(model, {0, 0, 5}, {1, 1, 5}));
        EXPECT_TRUE(Near(model.facing(), {0, 0, 0.5}));
        EXPECT_TRUE(model.lines.empty());
    }
}

TEST_F(Nastran, ATabAfterAFullColumnSkipsOneOnlyWhereThatMakesSense) {
    // In grid 2 the tab after 4.000000 passes over an empty y, so 5. becomes z. Grid 1 has full
    // columns as well, yet stays 1, 2, 3.
    const std::string deck =
        "GRID\t1\t\t1.000000\t2.000000\t3.000000\n"
        "GRID\t2\t\t4.000000\t5.\n"
        "GRID\t12345678\t\t-1.23456789\t1.\t4.\n"
        "CTRIA3\t1\t1\t12345678\t1\t2\n";
    ASSERT_TRUE(Tsrn_Read(TSRN_READ_NASTRAN, WriteFile("a.bdf", deck).c_str(), 1));
    EXPECT_TRUE(HasBounds(Snapshot(), {-1.23456789, 0, 3}, {4, 2, 5}));
}

TEST_F(Nastran, GridsAloneAreNoModel) {
    EXPECT_FALSE(Tsrn_Read(TSRN_READ_NASTRAN, WriteFile("a.bdf", "GRID,1,,1.,2.,3.\n").c_str(), 1));
}

}  // namespace
}  // namespace tsrn::test
