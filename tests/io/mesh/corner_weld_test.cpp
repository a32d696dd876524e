/*
 * Checks how the corners of a mesh are merged into a list of distinct texture coordinates, and how
 * coordinates are flipped vertically. Square builds a small mesh with chosen coordinates, and the
 * weld returns the entries together with one entry index for each corner. The rules in kOnUvs are
 * the common start, which single tests copy and change.
 */
#include "io/mesh/corner_weld.h"

#include "io/textures/tex_coords.h"

namespace tsrn {
namespace {

using testing::ElementsAre;

constexpr UvWeldRules kOnUvs{.positionTolerance = 1e-6, .uvTolerance = 1e-4};

/// The unit square as the quad (0, 1, 2), (2, 3, 0), with the given coordinates at its vertices.
Geometry Square(const std::array<Uv, 4>& uvs) {
    Geometry mesh;
    for (const Vec3& corner : {Vec3{0, 0, 0}, Vec3{0, 1, 0}, Vec3{1, 1, 0}, Vec3{1, 0, 0}}) mesh.AddVertex(corner);
    for (const int first : {0, 2}) {
        // The second triangle wraps around to vertex 0, so vertices 0 and 2 each appear in both
        // halves.
        tag_CONNECT& face = mesh.AddTriangle(first, first + 1, (first + 2) % 4);
        face.hasUV = true;
        face.uv = {uvs[face.c[0]], uvs[face.c[1]], uvs[face.c[2]]};
        face.quadHead = first == 0 ? QuadHead::First : QuadHead::Second;
        // Partners are numbered from 1: face 0 names 2 and face 1 names 1.
        face.partner = first == 0 ? 2 : 1;
    }
    mesh.quadCount = 1;
    return mesh;
}

TEST(CornerWeld, NumbersEntriesInAscendingOrder) {
    const Geometry mesh = Square({{{1, 1}, {0, 1}, {0, 0}, {1, 0}}});
    // Entries are sorted by u and then v: (0, 0), (0, 1), (1, 0), (1, 1). Vertex 0 at (1, 1)
    // therefore gets 3. A quad lists its four corners once instead of six.
    EXPECT_THAT(WeldVerticesUv(mesh, QuadMode::Triangles, kOnUvs).corners, ElementsAre(3, 1, 0, 0, 2, 3));
    EXPECT_THAT(WeldVerticesUv(mesh, QuadMode::Quads, kOnUvs).corners, ElementsAre(3, 1, 0, 2));
}

TEST(CornerWeld, MergesWithinToleranceUnlessPositionsCount) {
    // The second u is 0.00009 from the first and merges at a tolerance of 0.0001. The third is
    // 0.00012 from the second and stays apart.
    const Geometry mesh = Square({{{0.5f, 0}, {0.50009f, 0}, {0.50021f, 0}, {0.5f, 0}}});
    EXPECT_THAT(WeldVerticesUv(mesh, QuadMode::Quads, kOnUvs).corners, ElementsAre(0, 0, 1, 0));

    UvWeldRules onPositions = kOnUvs;
    // The four vertices lie at different places, so nothing merges although their coordinates are
    // close.
    onPositions.key = UvKey::PositionAndUv;
    EXPECT_EQ(WeldVerticesUv(mesh, QuadMode::Triangles, onPositions).size(), 4);
}

TEST(CornerWeld, FlipsVAndLiftsNegativeU) {
    const Geometry mesh = Square({{{0.25f, 0.125f}, {-0.25f, 0.75f}, {0.25f, 0.125f}, {0.25f, 0.125f}}});
    UvWeldRules rules = kOnUvs;
    rules.origin = UvOrigin::Top;
    const auto weld = WeldVerticesUv(mesh, QuadMode::Triangles, rules);
    ASSERT_EQ(weld.size(), 2);
    // The negative u of -0.25 raises the whole mesh by 1, not just that corner: -0.25 becomes 0.75
    // and 0.25 becomes 1.25. With the origin at the top v becomes 1 - v.
    EXPECT_EQ(weld.entries[0].uv, (Uv{0.75f, 0.25f}));
    EXPECT_EQ(weld.entries[1].uv, (Uv{1.25f, 0.875f}));
    EXPECT_EQ(WeldVerticesNormalUv(mesh, false, true, UvOrigin::Top).entries[0].uv, (Uv{1.25f, 0.875f}));
}

TEST(CornerWeld, KeepsEveryCornerNearItsValueAmongChainsAndNans) {
    Geometry mesh;
    for (int i = 0; i < 300; ++i) {
        const int vertex = mesh.AddVertex({});
        tag_CONNECT& face = mesh.AddTriangle(vertex, vertex, vertex);
        face.hasUV = true;
        // Neighboring values are 0.00006 apart, within the tolerance, so merging from one to the
        // next would drift across the whole range of 49 steps. The corner with NaN has no place in
        // any order and must not spoil that of the others.
        face.uv = {{{i * 7 % 50 * 6e-5f, i % 11 * 6e-5f}, {NAN, 0}, {i % 13 * 6e-5f, 0}}};
    }
    const auto weld = WeldVerticesUv(mesh, QuadMode::Triangles, kOnUvs);
    for (int i = 0; i < mesh.faceCount(); ++i) {
        EXPECT_NEAR(weld.entries[weld.corners[3 * i]].uv.u, mesh.faces[i].uv[0].u, kOnUvs.uvTolerance);
        EXPECT_NEAR(weld.entries[weld.corners[3 * i]].uv.v, mesh.faces[i].uv[0].v, kOnUvs.uvTolerance);
    }
}

TEST(TexCoords, FlipAboutTheTopTile) {
    Geometry mesh = Square({{{0, 0.25f}, {0, 1.75f}, {0, 0}, {0, 0}}});
    FlipTexCoordV(mesh);
    // The highest v, 1.75, lies in the second tile, so v becomes 2 - v and not 1 - v.
    EXPECT_THAT(mesh.faces[0].uv, ElementsAre(Uv{0, 1.75f}, Uv{0, 0.25f}, Uv{0, 2}));
    // A tiny excess over a whole number does not open another tile.
    EXPECT_EQ(TopOfTextureTiles(3.00005), 3);
}

}  // namespace
}  // namespace tsrn
