/*
 * Checks how corner normals are averaged, how faces are turned to look the right way, and how a
 * face is picked or highlighted. The averages are compared with a slow calculation done by
 * definition. The orientation tests start from a mesh whose right winding is known, turn some
 * faces, align it and compare corners or signed volume, which is positive for a body that faces
 * outward and negative for a cavity. Random choices use a fixed seed, so a failure can be
 * repeated.
 */
#include <bit>
#include <random>

#include "core/geometry_measures.h"
#include "core/vector_maths.h"
#include "processing/face_normals.h"
#include "processing/face_orientation.h"
#include "processing/face_picking.h"
#include "processing/geometry_append.h"
#include "processing/primitives/record_placement.h"
#include "processing/vertex_normals.h"
#include "support/test_meshes.h"

namespace tsrn {
namespace {

using Normals = ProcessingTest;

/// The hub's normal in one face of a fan, by comparing that face with every other.
Vec3 HubNormalByDefinition(const Geometry& fan, int index, double smoothingAngle) {
    const Vec3 own = ToVec3(FaceNormalF(fan, fan.faces[index]));
    Vec3 sum;
    for (const tag_CONNECT& face : fan.faces) {
        const Vec3 normal = ToVec3(FaceNormalF(fan, face));
        const Vec3& hub = fan.CornerPosition(face, 0);
        // The limit itself is excluded: faces that meet at exactly the smoothing angle do not
        // blend.
        if (AngleBetweenVectors(own, normal) >= smoothingAngle) continue;
        // Weighting by the angle at the hub keeps a blade's influence the same however finely its
        // neighbours are cut.
        sum += normal * AngleBetweenVectors(fan.CornerPosition(face, 1) - hub, fan.CornerPosition(face, 2) - hub);
    }
    return NormalizeXYZ(sum);
}

TEST_F(Normals, ACubeStaysFlatUpToARightAngleAndLosesSuchNormals) {
    tag_DXF_DATA& cube = Add("Cube", MakeMesh(test::BoxMesh({-1, -1, -1}, {1, 1, 1})));
    for (const double angle : {0.0, 25.0, 90.0}) {
        CalculateLayerVertexNormals(Layer("Cube"), angle);
        EXPECT_EQ(cube.normalsMode, 1);
        // The sides of a cube meet at 90 degrees, and the limit is exclusive, so even at 90 each
        // corner keeps its face's normal. Such normals say nothing new, and the clean-up drops
        // them.
        for (const tag_CONNECT& face : cube.faces) EXPECT_THAT(face.normal, testing::Each(FaceNormalF(cube, face)));
        CleanUpVertexNormals(model.dxfDataList);
        EXPECT_EQ(cube.normalsMode, 0);
    }

    CalculateLayerVertexNormals(Layer("Cube"), 90.001);
    CleanUpVertexNormals(model.dxfDataList);
    for (const tag_CONNECT& face : cube.faces) {
        // The cube is centred on the origin, so the mean of the three sides at a corner points
        // along the corner's own position.
        EXPECT_LT(VectorLength(ToVec3(face.normal[1]) - NormalizeVector(cube.CornerPosition(face, 1))), 1e-6);
    }
    EXPECT_TRUE(Layer("Cube").material.smoothing);
    EXPECT_TRUE(EraseLayerVertexNormals(Layer("Cube")));
    // The result tells whether there was anything to erase, so a second call answers false.
    EXPECT_FALSE(EraseLayerVertexNormals(Layer("Cube")));
    EXPECT_FALSE(Layer("Cube").material.smoothing);
}

TEST_F(Normals, ARaggedFanIsAveragedAsByComparingEveryPair) {
    tag_DXF_DATA& fan = Add("Fan", MakeFan(300, 0.5));
    std::mt19937 random(1);
    for (tag_FVECTOR& vertex : fan.vertices) vertex.position.z += static_cast<double>(random() % 100) / 5000;
    // Two vertices in one place leave a blade without area, which must not spoil the sum at the
    // hub.
    fan.vertices[7].position = fan.vertices[8].position;
    // No two directions are more than 180 degrees apart, so 200 blends all blades.
    for (const double angle : {5.0, 25.0, 200.0}) {
        CalculateVertexNormals(fan, angle);
        for (int face = 0; face < fan.faceCount(); ++face) {
            ASSERT_LT(VectorLength(ToVec3(fan.faces[face].normal[0]) - HubNormalByDefinition(fan, face, angle)), 1e-6);
        }
    }
}

TEST_F(Normals, TheTipOfAFineConeIsNotQuadratic) {
    tag_DXF_DATA& cone = Add("Cone", MakeFan(30'000, 1));
    CalculateVertexNormals(cone, 25);
    // Checking one blade already means a pass over all 30,000, so the others are not checked.
    EXPECT_LT(VectorLength(ToVec3(cone.faces[99].normal[0]) - HubNormalByDefinition(cone, 99, 25)), 1e-6);
}

TEST(Orientation, FlippingTurnsBothHalvesOfAQuadWithTheirCornerData) {
    Geometry mesh = MakeMesh({{0, 0, 0}, {0, 1, 0}, {1, 1, 0}, {1, 0, 0}}, {{0, 1, 2}, {2, 3, 0}});
    PairFaces(mesh, 0, 1);
    SetFaceNormals(mesh);
    // The mark is on face 1 while the call below names face 0, so it also shows that the partner
    // turns.
    mesh.faces[1].uv[0] = {1, 2};
    const Geometry before = mesh;
    FlipFace(mesh, mesh.faces[0], EdgeDirections::FollowCorners);

    // Turning swaps the first and last corner. Whatever belongs to a corner has to move along, so
    // the UV of slot 0 is found in slot 2.
    const auto [a, b, c] = before.faces[1].c;
    EXPECT_EQ(mesh.faces[1].c, (Triple{c, b, a}));
    EXPECT_EQ(mesh.faces[1].uv[2], (Uv{1, 2}));
    EXPECT_EQ(mesh.faces[1].normal[0], -before.faces[1].normal[0]);
    EXPECT_EQ(mesh.edges[mesh.faces[1].e[0]].vertex0, c);
    EXPECT_TRUE(EdgesFollowCorners(mesh));
}

TEST(Orientation, AScrambledCubeEndsFacingOutwardAndTurnsAsOnePatch) {
    const Geometry outward = MakeMesh(test::BoxMesh());
    Geometry inward = outward;
    FlipRecordFaces(inward);
    for (const unsigned scramble : {0x000u, 0xFFFu, 0x5A3u, 0x0C9u}) {
        Geometry cube = outward;
        PairFaces(cube, 10, 11);
        // Bit f of the mask turns face f. The loop stops at 10 because turning that face also
        // turns its partner, 11.
        for (int face = 0; face <= 10; ++face) {
            if (scramble >> face & 1) FlipFace(cube, cube.faces[face]);
        }
        AlignSurfaceNormals(cube);
        EXPECT_EQ(CornersOf(cube), CornersOf(outward));
        // From face 3 the turn spreads over the whole closed surface, so the result equals the
        // cube turned as a whole.
        FlipPatch(cube, 3);
        EXPECT_EQ(CornersOf(cube), CornersOf(inward));
    }
}

TEST(Orientation, CavitiesFaceInwardAndBodiesOutward) {
    struct Cube {
        double low;
        double high;
        bool inward;
    };
    // A cube inside another counts as a cavity if it faced the opposite way from the one around
    // it, and otherwise as a body of its own. The first case gives 64 - 8 and the third 64 + 8.
    // Cubes that lie apart or merely overlap both end outward.
    const std::pair<std::vector<Cube>, double> cases[] = {
        {{{0, 4, false}, {1, 3, true}}, 64 - 8},
        {{{1, 3, false}, {0, 4, true}}, 64 - 8},
        {{{0, 4, false}, {1, 3, false}}, 64 + 8},
        {{{0, 4, true}, {1, 3, true}}, 64 + 8},
        {{{0, 4, false}, {5, 7, true}}, 64 + 8},
        {{{0, 4, false}, {3, 5, true}}, 64 + 8},
        {{{0, 6, false}, {1, 5, true}, {2, 4, false}, {2.5, 3.5, true}}, 216 - 64 + 8 - 1},
        {{{0, 6, false}, {1, 5, true}, {2, 4, true}}, 216 - 64 + 8},
    };
    for (const auto& [cubes, volume] : cases) {
        Geometry mesh;
        for (const auto& [low, high, inward] : cubes) {
            Geometry cube = MakeMesh(test::BoxMesh({low, low, low}, {high, high, high}));
            if (inward) FlipRecordFaces(cube);
            // One face of every cube is wrong, so each surface must first be made to agree with
            // itself.
            FlipFace(cube, cube.faces[3]);
            AppendGeometry(mesh, cube);
        }
        AlignSurfaceNormals(mesh);
        EXPECT_NEAR(EnclosedVolume(mesh, {}), volume, 1e-9);
    }
}

TEST(Orientation, ACavityMayBeAMeshOfItsOwnButFurnitureIsNone) {
    for (const bool isRoom : {false, true}) {
        Geometry outer = MakeMesh(test::BoxMesh({-1, -1, -1}, {2, 2, 2}));
        Geometry inner = MakeMesh(test::BoxMesh());
        // Either the room faces inward with something outward in it, or the outer box faces
        // outward around an inward one. Both pairs face opposite ways, yet only the second is a
        // body with a cavity.
        FlipRecordFaces(isRoom ? outer : inner);
        AlignSurfaceNormals(std::array{&inner, &outer});
        EXPECT_NEAR(EnclosedVolume(outer, {}), 27, 1e-9);
        // The inner box keeps its volume of 1 as furniture and counts as -1 when it is a cavity.
        EXPECT_NEAR(EnclosedVolume(inner, {}), isRoom ? 1 : -1, 1e-9);
    }
}

TEST_F(Normals, BodiesThatTouchEndOutward) {
    // The first heap shares a wall. In the second the cubes meet along edges, where four faces
    // come together. The third is a column given out of order, with one more cube at its middle.
    const std::vector<Vec3> heaps[] = {
        {{0, 0, 0}, {1, 0, 0}},
        {{0, 0, 0}, {1, 1, 0}, {1, 0, 1}, {0, 1, 1}, {2, 0, 0}, {2, 1, 1}},
        {{0, 0, 0}, {0, 0, 4}, {0, 0, 1}, {0, 0, 3}, {0, 0, 2}, {0, 1, 2}},
    };
    for (const std::vector<Vec3>& heap : heaps) {
        Geometry outward;
        for (const auto [x, y, z] : heap)
            AppendGeometry(outward, MakeMesh(test::BoxMesh({x, y, z}, {x + 1, y + 1, z + 1})));
        state.RemoveDuplicates(outward, "Heap");
        for (const bool insideOut : {false, true}) {
            Geometry mesh = outward;
            if (insideOut) FlipRecordFaces(mesh);
            AlignSurfaceNormals(mesh);
            EXPECT_EQ(CornersOf(mesh), CornersOf(outward)) << heap.size() << " cubes";
        }
    }
}

TEST_F(Normals, BodiesThatTouchStayOutwardWhenSplitIntoMaterials) {
    std::mt19937 random(1);
    for (int attempt = 0; attempt < 20; ++attempt) {
        std::array<Geometry, 3> materials;
        for (const auto [x, y, z] : {Vec3{0, 0, 0}, {1, 1, 0}, {1, 0, 1}, {0, 1, 1}, {0, -1, 0}}) {
            const test::Mesh cube = test::BoxMesh({x, y, z}, {x + 1, y + 1, z + 1});
            for (const auto& face : cube.faces)
                AppendGeometry(materials[random() % materials.size()], MakeMesh(test::Mesh{cube.vertices, {face}}));
        }
        for (Geometry& mesh : materials) state.RemoveDuplicates(mesh, "Heap");
        std::array<Geometry, 3> aligned = materials;
        AlignSurfaceNormals(std::array{&aligned[0], &aligned[1], &aligned[2]});
        // The faces looked outward from the start, so aligning may not turn a single one.
        for (std::size_t mesh = 0; mesh < aligned.size(); ++mesh)
            ASSERT_EQ(CornersOf(aligned[mesh]), CornersOf(materials[mesh])) << attempt;
    }
}

TEST(Orientation, WholeBodiesAreMendedThoughTheyTouch) {
    for (int first = 0; first < 12; ++first) {
        std::array cubes{MakeMesh(test::BoxMesh()), MakeMesh(test::BoxMesh({1, 0, 0}, {2, 1, 1}))};
        for (Geometry& cube : cubes) {
            // With `first` at 0 half of the faces are turned, and with 11 just one.
            for (int face = first; face < 12; face += 2) FlipTriangle(cube.faces[face]);
        }
        AlignSurfaceNormals(std::array{&cubes[0], &cubes[1]});
        // A closed body has the same volume from any point, but a wrong face would spoil the sum
        // from this one outside.
        for (const Geometry& cube : cubes) EXPECT_NEAR(EnclosedVolume(cube, {-1, -2, -3}), 1, 1e-9) << first;
    }
}

TEST(Orientation, TheTwoSidesOfASheetStayBackToBack) {
    const Geometry front = MakeMesh({{0, 0, 0}, {1, 0, 0}, {0, 0, 1}}, {{0, 1, 2}});
    const Geometry back = MakeMesh({{0, 0, 0}, {1, 0, 0}, {0, 0, 1}}, {{2, 1, 0}});
    std::array aligned{front, back};
    AlignSurfaceNormals(std::array{&aligned[0], &aligned[1]});
    // Both meshes hold the same triangle with opposite winding. Making them agree would lose one
    // side of the sheet.
    EXPECT_EQ(CornersOf(aligned[0]), CornersOf(front));
    EXPECT_EQ(CornersOf(aligned[1]), CornersOf(back));
}

/// An upright wall of eight triangles, of which each mesh gets those that its bits name.
std::vector<Geometry> WallIn(const std::vector<unsigned>& meshes, unsigned turned = 0) {
    const test::Mesh level = test::GridMesh(4, 1);
    std::vector<Geometry> parts;
    for (const unsigned chosen : meshes) {
        test::Mesh part;
        // The grid's y becomes the height z, which puts the wall in the plane y = 0.
        for (const auto& [x, y, z] : level.vertices) part.vertices.push_back({x, 0, y});
        for (int face = 0; face < 8; ++face) {
            const auto [a, b, c] = level.faces[face];
            // Bit f of `chosen` puts face f into the part, and bit f of `turned` reverses it. The
            // mask 0x0F takes faces 0 to 3, and its complement the other four.
            if (chosen >> face & 1) part.faces.push_back(turned >> face & 1 ? Triple{c, b, a} : Triple{a, b, c});
        }
        parts.push_back(MakeMesh(part));
    }
    return parts;
}

/// How much of their area looks along y, and how much against it: 1 or -1 when all faces agree.
double ShareAlongY(const std::vector<Geometry>& meshes) {
    SurfaceSums sums;
    for (const Geometry& mesh : meshes) sums.Add(mesh);
    // Turned faces cancel others out: with two of eight equal faces turned, the share is (6 - 2) /
    // 8 = 0.5 in size.
    return sums.facing().y / sums.area();
}

void AlignAll(std::vector<Geometry>& meshes) {
    std::vector<Geometry*> pointers;
    for (Geometry& mesh : meshes) pointers.push_back(&mesh);
    AlignSurfaceNormals(pointers, OpenPatches::AsMost);
}

TEST(Orientation, AnOpenSurfaceOfSeveralMeshesEndsAsMostOfItWas) {
    const double before = ShareAlongY(WallIn({0xFF}));
    // Each mask divides the wall differently between two meshes, from two blocks to every other
    // triangle, and the result must not depend on it.
    for (const unsigned split : {0x0Fu, 0x33u, 0x55u, 0x9Au}) {
        for (unsigned turned = 0; turned <= 0xFF; ++turned) {
            std::vector<Geometry> wall = WallIn({split, ~split}, turned);
            AlignAll(wall);
            const double after = ShareAlongY(wall);
            EXPECT_NEAR(std::abs(after), 1, 1e-9) << split << ' ' << turned;
            // Four turned faces out of eight are a tie, for which either direction will do.
            if (std::popcount(turned) != 4) {
                EXPECT_EQ(after * before > 0, std::popcount(turned) < 4) << turned;
            }
        }
    }
}

TEST(Orientation, CopiesOfAWallStayAsTheyAre) {
    for (const unsigned copied : {0xFFu, 0x0Fu, 0x3Cu, 0x07u}) {
        for (const bool isBack : {false, true}) {
            // The second mesh repeats some or all of the wall's faces in the same places. Turned
            // copies count against the wall: four of them against eight faces give a share of 4 /
            // 12, which must remain.
            std::vector<Geometry> walls = WallIn({0xFF, copied});
            if (isBack) FlipRecordFaces(walls[1]);
            const double before = ShareAlongY(walls);
            AlignAll(walls);
            EXPECT_NEAR(ShareAlongY(walls), before, 1e-9) << copied << isBack;
        }
    }
}

TEST(Orientation, ACopyThatIsCutAlongTheOtherDiagonalStaysAsItIs) {
    // The last corner is 0.05 out of the plane, so the two cuts give slightly different surfaces
    // that share just their four outer sides.
    const std::vector<Vec3> twisted{{0, 0, 0}, {1, 0, 0}, {1, 0, 1}, {0, 0.05, 1}};
    const std::vector<Triple> cuts[] = {{{0, 1, 2}, {0, 2, 3}}, {{0, 1, 3}, {1, 2, 3}}};
    std::vector<Geometry> meshes{MakeMesh(twisted, cuts[0]), MakeMesh(twisted, cuts[1])};
    for (Geometry& mesh : meshes) BuildEdgesFromFaces(mesh);
    AlignAll(meshes);
    for (const int mesh : {0, 1}) EXPECT_EQ(CornersOf(meshes[mesh]), cuts[mesh]);
}

TEST(Orientation, WallsThatCrossStayAsTheyAre) {
    const std::vector<Vec3> points{{0, 0, 0}, {2, 0, 0},  {4, 0, 0},  {0, 0, 3}, {2, 0, 3},
                                   {4, 0, 3}, {2, -3, 0}, {2, -3, 3}, {2, 3, 0}, {2, 3, 3}};
    // Four squares meet along the line from point 1 to point 4. There is no saying which of them
    // continues which, so the winding must stay, however the eight triangles are divided between
    // two meshes.
    const Triple walls[] = {{0, 1, 4}, {0, 4, 3}, {1, 2, 5}, {1, 5, 4}, {6, 1, 4}, {6, 4, 7}, {1, 8, 9}, {1, 9, 4}};
    for (unsigned split = 0; split <= 0xFF; ++split) {
        std::array<std::vector<Triple>, 2> faces;
        for (int face = 0; face < 8; ++face) faces[split >> face & 1].push_back(walls[face]);
        std::vector<Geometry> meshes{MakeMesh(points, faces[0]), MakeMesh(points, faces[1])};
        for (Geometry& mesh : meshes) BuildEdgesFromFaces(mesh);
        AlignAll(meshes);
        for (const int mesh : {0, 1}) EXPECT_EQ(CornersOf(meshes[mesh]), faces[mesh]) << split;
    }
}

TEST(Orientation, AFinDoesNotOpenABodyOfSeveralMeshes) {
    const test::Mesh cube = test::BoxMesh();
    const auto partOf = [&](int first, int last) {
        return MakeMesh(test::Mesh{cube.vertices, {cube.faces.begin() + first, cube.faces.begin() + last}});
    };
    Geometry lid = partOf(0, 1);
    Geometry rest = partOf(1, 12);
    Geometry fin = MakeMesh({{0, 0, 0}, {0, 0, 0}, {-5, -6, -7}}, {{0, 1, 2}});
    // The fin stands on the first edge of the lid, which therefore has three faces instead of two.
    for (const int end : {0, 1}) fin.vertices[end].position = lid.CornerPosition(lid.faces[0], end);
    BuildEdgesFromFaces(fin);
    // Eleven of the cube's faces now look inward and the lid alone outward, so the greater part is
    // wrong.
    FlipRecordFaces(rest);
    AlignSurfaceNormals(std::array{&fin, &lid, &rest});
    const Vec3 center{0.5, 0.5, 0.5};
    // Neither part is closed, but measured from one common point their shares add up to the whole
    // cube, provided that both look outward.
    EXPECT_NEAR(EnclosedVolume(lid, center) + EnclosedVolume(rest, center), 1, 1e-9);
}

TEST(Orientation, AGapTurnsNothingOver) {
    // The cube comes as one mesh, three or six, and loses one triangle after another.
    for (const std::size_t facesPerMesh : {12, 4, 2}) {
        for (std::size_t missing = 0; missing < 12; ++missing) {
            std::vector<Geometry> meshes;
            for (std::size_t first = 0; first < 12; first += facesPerMesh) {
                test::Mesh part = test::BoxMesh();
                part.faces = {part.faces.begin() + first, part.faces.begin() + first + facesPerMesh};
                // Integer division finds the mesh that holds the missing face: with four to a
                // mesh, face 7 is in the second, at place 7 - 4 = 3.
                if (missing / facesPerMesh == first / facesPerMesh)
                    part.faces.erase(part.faces.begin() + missing - first);
                meshes.push_back(MakeMesh(part));
            }
            std::vector<Geometry> aligned = meshes;
            AlignAll(aligned);
            for (std::size_t mesh = 0; mesh < meshes.size(); ++mesh)
                EXPECT_EQ(CornersOf(aligned[mesh]), CornersOf(meshes[mesh])) << missing;
        }
    }
}

TEST(Orientation, ABodyWithAGapFacesOutwardIfItsFacesRanAnyhow) {
    test::Mesh part = test::BoxMesh();
    part.faces.pop_back();
    const Geometry outward = MakeMesh(part);
    // The masks come in pairs that complement each other over the eleven faces, so for one of each
    // pair six faces look inward. The body must still end outward, so a mere majority cannot
    // decide here.
    for (const unsigned scramble : {0x155u, 0x6AAu, 0x0F3u, 0x70Cu}) {
        Geometry body = outward;
        for (int face = 0; face < body.faceCount(); ++face) {
            if (scramble >> face & 1) FlipFace(body, body.faces[face]);
        }
        AlignSurfaceNormals(body, OpenPatches::AsMost);
        EXPECT_EQ(CornersOf(body), CornersOf(outward)) << scramble;
    }
}

TEST(Orientation, ATurnedFaceKeepsNormalsThatWereRight) {
    Geometry cube = MakeMesh(test::BoxMesh());
    // The normals are set while the winding is right. Once the reversed faces are turned back,
    // both must agree again.
    SetFaceNormals(cube);
    ReverseWinding(cube);
    AlignSurfaceNormals(cube);
    for (const tag_CONNECT& face : cube.faces) EXPECT_EQ(face.normal[0], FaceNormalF(cube, face));
}

TEST(Orientation, AnEdgeOfThreeFacesPassesNothingOn) {
    Geometry fins =
        MakeMesh({{0, 0, 0}, {0, 0, 1}, {1, 0, 0}, {0, 1, 0}, {-1, 0, 0}}, {{0, 1, 2}, {0, 1, 3}, {0, 1, 4}});
    BuildEdgesFromFaces(fins);
    FlipPatch(fins, 0);
    // Three faces share the edge 0-1, so it is not clear which neighbour goes on from face 0, and
    // that face turns alone.
    EXPECT_THAT(CornersOf(fins), testing::ElementsAre(Triple{2, 1, 0}, Triple{0, 1, 3}, Triple{0, 1, 4}));
}

TEST_F(Normals, PickingTakesTheNearestFaceInFrontOfTheEye) {
    // The triangle at -1 is behind the eye and must not win, and the one at 2 is neither first nor
    // last, so the order of the records cannot decide.
    for (const double depth : {4.0, 2.0, -1.0, 3.0}) {
        Add("Walls", MakeMesh({{-0.5, depth, -0.5}, {0.5, depth, -0.5}, {0, depth, 0.5}}, {{0, 1, 2}}));
    }
    // A viewport of 201 pixels has its middle at pixel 100.
    const Projection projection{.viewport = {201, 201}};
    const auto picked = PickLayerFace(Layer("Walls"), projection, 100, 100);
    ASSERT_TRUE(picked);
    EXPECT_EQ(picked->record->vertices[0].position.y, 2);

    // The tip of the nearest triangle still counts as a hit; 5 pixels beside it nothing is found.
    const tag_PROJECTED_POINT apex = projection.ProjectVertex({0, 2, 0.5});
    EXPECT_TRUE(PickLayerFace(Layer("Walls"), projection, apex.sx, apex.sy));
    EXPECT_FALSE(PickLayerFace(Layer("Walls"), projection, apex.sx + 5, apex.sy));
}

TEST(Highlight, ARegionStopsAtFacesOfTheOtherPair) {
    Geometry fan = MakeFan(6, 0);
    BuildEdgesFromFaces(fan);
    fan.faces[0].alignState = 2;
    fan.faces[2].alignState = 1;
    fan.faces[4].alignState = 2;
    ToggleFaceHighlight(fan, 4);
    HighlightFaceRegion(fan, 1);
    std::vector<int> states;
    for (const tag_CONNECT& face : fan.faces) states.push_back(face.alignState);
    // The states 0 and 1 form one pair, 2 and 3 the other, and toggling swaps within a pair, so
    // face 4 goes from 2 to 3. The region runs from face 1 through 2 and 3 and stops at 0 and 4.
    // Face 5 lies between those two and stays at 0.
    EXPECT_THAT(states, testing::ElementsAre(2, 1, 1, 1, 3, 0));
}

}  // namespace
}  // namespace tsrn
