/*
 * Reads a sample file with a triangle zone, a quad zone and a point zone, and checks that each
 * becomes a layer with its own geometry.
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
    // The bounds are 2 by 3, so the triangle has an area of 2 * 3 / 2 = 3.
    EXPECT_TRUE(Near(model.layer("Tri").facing(), {0, 0, 3}));
    // Here x lies between 0 and 2, so half of it is a colour from 0 to 1.
    for (const Corner& corner : model.layer("Tri").triangles.at(0)) EXPECT_EQ(corner.color[1], corner.position[0] / 2);
    EXPECT_TRUE(Near(model.layer("Quad").facing(), {0, 0, 1}));
    EXPECT_THAT(model.layer("Object").points, ElementsAre(Point{1, 2, 3}, Point{-4, 5, 6}));
}

}  // namespace
}  // namespace tsrn::test
