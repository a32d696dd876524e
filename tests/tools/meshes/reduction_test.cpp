/*
 * Reduces meshes to a given number of vertices and checks that shape, rim, colours and textures
 * survive. A reduction is a session: it starts from the full mesh, Tsrn_SetReducePolygonsNumber
 * sets a level that shows at once and can be raised or lowered again, and stopping applies the
 * level with 1 or discards it with 0. ReduceTo runs the three calls in a row, while the last tests
 * act between them.
 */
#include <set>

#include "sphere_mesh.h"
#include "support/gl_picture.h"
#include "support/library_test.h"
#include "support/model_snapshot.h"

namespace tsrn::test {
namespace {

using ReductionTest = LibraryTest;
using Counts = std::array<unsigned, 4>;

// Gives the vertices and faces before reducing, then the same two at the current level; the zeros
// remain when no session is open.
Counts ReductionCounts() {
    Counts counts{};
    Tsrn_GetReducePolygonsData("Mesh", &counts[0], &counts[1], &counts[2], &counts[3]);
    return counts;
}

LayerSnapshot ReduceTo(int vertices) {
    Tsrn_StartReducePolygons(1);
    Tsrn_SetReducePolygonsNumber("Mesh", vertices);
    Tsrn_StopReducePolygons(1);
    return SnapshotLayer("Mesh");
}

TEST_F(ReductionTest, KeepsASphereRoundOnItsOwnVertices) {
    const Mesh sphere = SphereMesh(100, 100);
    BuildMesh(sphere);
    const LayerSnapshot reduced = ReduceTo(500);

    EXPECT_THAT(reduced.meshVertexCount, testing::AllOf(testing::Ge(490), testing::Le(500)));
    EXPECT_NEAR(reduced.volume(), 4 * std::numbers::pi / 3, 0.15);
    // An exact lookup works because reducing keeps some of the old vertices and places no new
    // ones.
    const std::set<Point> original(sphere.vertices.begin(), sphere.vertices.end());
    for (const Triangle& triangle : reduced.triangles) {
        for (const Corner& corner : triangle) ASSERT_TRUE(original.contains(corner.position));
    }
}

TEST_F(ReductionTest, PolesWithThousandsOfFacesLeaveAClosedSolid) {
    BuildMesh(SphereMesh(2, 5000));
    const double volume = Snapshot().volume();
    EXPECT_NEAR(ReduceTo(100).volume() / volume, 1, 0.02);
    EXPECT_EQ(Tsrn_Check_For_Watertight_Meshes(), TSRN_MESHES_CLOSED);
}

TEST_F(ReductionTest, AWideSheetKeepsItsRimAndGetsNoSpikes) {
    Mesh sheet = WithColors(GridMesh(20, 20));
    for (Point& point : sheet.vertices) point = {point[0] * 500, point[1] * 500, point[2] * 500};
    BuildMesh(sheet);
    const double area = Snapshot().area();

    const LayerSnapshot reduced = ReduceTo(150);
    // The sum of the faces' area vectors depends only on the rim, which spans 20 * 500 = 10000
    // each way, so 1e8 shows that the rim is whole.
    EXPECT_NEAR(reduced.facing()[2], 1e8, 1);
    EXPECT_NEAR(reduced.area() / area, 1, 0.1);
    EXPECT_TRUE(reduced.hasColors);
    EXPECT_LT(ReduceTo(40).area(), 1.2 * area);
}

TEST_F(ReductionTest, EachSideOfABoxKeepsItsTexture) {
    AddMesh("Mesh", BoxMesh());
    Tsrn_TransferDone();
    Tsrn_Create_UV_Coordinates("Mesh", TSRN_UV_PLANAR);
    const LayerSnapshot box = SnapshotLayer("Mesh");
    // Three divisions make 12 * 4 * 4 * 4 = 768 triangles, which must come back to the box's own
    // 12.
    for (int i = 0; i < 3; ++i) Tsrn_DivideTriangles("Mesh", TSRN_DIVIDE_IN_4);
    const LayerSnapshot reduced = ReduceTo(8);
    EXPECT_EQ(reduced.triangles.size(), 12u);
    EXPECT_TRUE(SameSurface(reduced, box, {.uvs = true}));
}

TEST_F(ReductionTest, AMapStaysInPlaceOnAGlobe) {
    BuildMesh(SphereMesh(39, 60));
    Tsrn_Create_UV_Coordinates("Mesh", TSRN_UV_SPHERICAL);
    const auto misplaced = [](const LayerSnapshot& globe) {
        int count = 0;
        for (const Triangle& triangle : globe.triangles) {
            for (const auto& [position, uv, normal, color] : triangle) {
                // The texture's position and the vertex's longitude, both in turns, may differ by
                // whole turns, as at the seam. At the poles longitude has no meaning, so they are
                // left out.
                const double turns = uv[0] - std::atan2(-position[0], position[1]) / (2 * std::numbers::pi);
                count += std::abs(position[2]) < 0.999 && std::abs(turns - std::round(turns)) > 0.01;
            }
        }
        return count;
    };
    ASSERT_EQ(misplaced(SnapshotLayer("Mesh")), 0);
    const LayerSnapshot reduced = ReduceTo(230);
    // A few vertices leave the seam.
    EXPECT_LT(misplaced(reduced), 0.1 * reduced.triangles.size());
}

TEST_F(ReductionTest, PreviewsEachLevelAndCanDiscardIt) {
    BuildMesh(SphereMesh(10, 12));
    StartGlView();
    const int background = CountPixels(GlPicture(), kGlBackground);
    Tsrn_StartReducePolygons(0);
    EXPECT_EQ(ReductionCounts(), (Counts{122, 240, 122, 240}));

    Tsrn_SetReducePolygonsNumber("Mesh", 12);
    // A closed triangle mesh shaped like a sphere has 2 * 12 - 4 = 20 faces on 12 vertices.
    EXPECT_EQ(ReductionCounts(), (Counts{122, 240, 12, 20}));
    EXPECT_GT(CountPixels(GlPicture(), kGlBackground), background);
    // Levels are held between 3 and the full 122, while 0 leaves nothing of the mesh in the
    // picture.
    Tsrn_SetReducePolygonsNumber("Mesh", -5);
    EXPECT_EQ(ReductionCounts()[2], 3u);
    Tsrn_SetReducePolygonsNumber("Mesh", 999);
    EXPECT_EQ(ReductionCounts()[2], 122u);
    Tsrn_SetReducePolygonsNumber("Mesh", 0);
    EXPECT_EQ(CountPixels(GlPicture(), kGlBackground), 120 * 120);

    Tsrn_StopReducePolygons(0);
    EXPECT_EQ(ReductionCounts(), Counts{});
    EXPECT_EQ(CountPixels(GlPicture(), kGlBackground), background);
    EXPECT_EQ(ReduceTo(2).triangles.size(), 240u);
}

TEST_F(ReductionTest, OutlivesChangesToTheModel) {
    AddMesh("Other", BoxMesh());
    BuildMesh(SphereMesh(4, 6));
    Tsrn_StartReducePolygons(0);
    Tsrn_SetReducePolygonsNumber("Mesh", 8);
    Tsrn_SetReducePolygonsNumber("Other", 4);
    Tsrn_DeleteLayer("Other");
    // Dividing the layer in mid-session drops its pending level: the 48 faces become 144 and are
    // not reduced.
    Tsrn_DivideTriangles("Mesh", TSRN_DIVIDE_IN_3);
    Tsrn_StopReducePolygons(1);
    EXPECT_EQ(Snapshot().triangles.size(), 3 * 48u);

    Tsrn_StartReducePolygons(0);
    Tsrn_Clear();
    BuildMesh(SphereMesh(4, 6));
    EXPECT_EQ(ReduceTo(8).meshVertexCount, 8);
}

}  // namespace
}  // namespace tsrn::test
