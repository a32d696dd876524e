/*
 * Calls the sphere builder of the VRML engine directly and checks its mesh by open edges, enclosed
 * volume and counts.
 */
#include "formats/vrml/vrml_engine.h"
#include "support/test_meshes.h"
#include "terrain/from_mesh/solid_from_surface.h"
#include "vrml_read_test.h"

namespace tsrn::test {
namespace {

TEST_F(VrmlReadTest, ThePointSphereIsClosedAndFacesOutward) {
    const auto build = [](float radius, int level) {
        tag_DXF_DATA& record = state().AddGeometryRecord(nullptr);
        EXPECT_EQ(state().engine<TRwvrml>().BuildPointSphere(record, radius, level), radius > 0);
        EXPECT_TRUE(FindBoundaryEdges(record).empty());
        return record.geometry();
    };
    const tsrn::Geometry finest = build(0.5F, 25);
    // Level 25 is cut to 20.
    EXPECT_EQ(finest.faceCount(), 8 * 20 * 20);
    EXPECT_NEAR(EnclosedVolume(finest, {}), std::numbers::pi / 6, 0.005);
    EXPECT_NEAR(finest.vertices[0].position.z, 0.5, kTolerance);
    // Level -1 gives a cube of edge 2 * 2, hence 4 * 4 * 4 = 64.
    EXPECT_NEAR(EnclosedVolume(build(2, -1), {}), 64, kTolerance);
    EXPECT_EQ(build(0, 3).vertexCount(), 0);
}

}  // namespace
}  // namespace tsrn::test
