/*
 * Checks that compaction drops cleared faces along with the edges and vertices that no other face
 * uses, and renumbers the rest.
 */
#include "processing/mesh_compaction.h"

#include <gtest/gtest.h>

namespace tsrn {
namespace {

TEST(CompactMeshRecord, DropsClearedFacesWithWhatOnlyTheyUse) {
    Geometry mesh;
    for (int i = 0; i < 5; ++i) mesh.AddVertex({1.0 * i, 1.0 * i * i, 0});
    mesh.AddTriangle(0, 2, 3);
    mesh.AddTriangle(2, 4, 3);
    mesh.faces[0].quadHead = QuadHead::First;
    mesh.faces[0].partner = 2;
    mesh.faces[1].quadHead = QuadHead::Second;
    mesh.faces[1].partner = 1;

    CompactMeshRecord(mesh);
    EXPECT_EQ(mesh.vertexCount(), 5) << "without a cleared face even an unused vertex stays";

    // A face without edges counts as cleared. Vertices 2, 3 and 4 remain as 0, 1 and 2, so corners
    // {2, 4, 3} become {0, 2, 1}.
    mesh.faces[0].e = {};
    CompactMeshRecord(mesh);
    ASSERT_EQ(mesh.faceCount(), 1);
    EXPECT_EQ(mesh.edgeCount(), 3);
    EXPECT_EQ(mesh.vertexCount(), 3);
    EXPECT_EQ(mesh.faces[0].c, (std::array{0, 2, 1}));
    EXPECT_EQ(mesh.faces[0].partner, 0);
    EXPECT_EQ(mesh.edges[mesh.faces[0].e[1]].vertex0, 2);
    EXPECT_EQ(mesh.vertices[2].position.x, 4);
}

}  // namespace
}  // namespace tsrn
