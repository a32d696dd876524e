/*
 * Checks the commands that work on the triangles of a mesh: the search for holes and edges with
 * too many faces, pairing triangles into quads, dividing them, and turning them to face one way.
 * Most tests build a single layer named Mesh, run a command and read the result from a snapshot,
 * from the return value or from the totals that the model keeps. Some reach past the C functions
 * into g_TsrnBase, for the face records or to have a question asked. Questions are answered by a
 * ScriptedUser, which has to exist before the command that asks.
 */
#include <iterator>
#include <numbers>
#include <sstream>

#include "core/state.h"
#include "support/library_test.h"
#include "support/model_snapshot.h"
#include "support/scripted_user.h"

namespace tsrn::test {
namespace {

using testing::ElementsAre;

class MeshOperationsTest : public LibraryTest {
protected:
    // Clears the model first, so that a test can build one case after another under the same layer
    // name.
    static void Build(const Mesh& mesh) {
        g_TsrnBase->ClearObject();
        AddMesh("Mesh", mesh);
        Tsrn_TransferDone();
    }

    // The triangles share the edge from a to c, and b and d lie on either side of it. One runs
    // along that edge from c to a and the other from a to c, so both face the same way.
    static Mesh TwoTriangles(const Point& a, const Point& b, const Point& c, const Point& d) {
        Mesh mesh;
        mesh.vertices = {a, b, c, d};
        mesh.faces = {{1, 2, 0}, {0, 2, 3}};
        return mesh;
    }

    // Refers to the totals inside the model, so each call sees what the last command left.
    static const GeometryCounts& Counts() { return g_TsrnBase->model().layerTotals; }
};

TEST_F(MeshOperationsTest, WatertightCheckFindsHolesAndFins) {
    EXPECT_EQ(Tsrn_Check_For_Watertight_Meshes(), TSRN_MESHES_UNCHECKED);
    Mesh mesh = BoxMesh();
    Build(mesh);
    EXPECT_EQ(Tsrn_Check_For_Water_Tight_Meshes(), TSRN_MESHES_CLOSED);
    // With its only layer switched off there is nothing to check, which gives the same answer as
    // an empty model.
    Tsrn_SetLayerOutputFlag("Mesh", 0);
    EXPECT_EQ(Tsrn_Check_For_Watertight_Meshes(), TSRN_MESHES_UNCHECKED);

    mesh.vertices.push_back({5, 6, 7});
    // Vertex 8 is the point just added. The fin hangs on an edge that already has two faces, which
    // makes three there, and its two other edges have one face each: branched and open at once.
    mesh.faces.push_back({mesh.faces[0][0], mesh.faces[0][1], 8});
    Build(mesh);
    EXPECT_EQ(Tsrn_Check_For_Watertight_Meshes(), TSRN_MESHES_OPEN_AND_BRANCHED);
    Tsrn_Make_Edges_For_Shared_Edges_Layer();
    EXPECT_EQ(SnapshotLayer("Edges_Shared_With_3_Or_More").lines.size(), 1U);
}

TEST_F(MeshOperationsTest, RimOfAHoleComesAndGoesAsRedLines) {
    Mesh mesh = BoxMesh();
    mesh.faces.pop_back();
    Build(mesh);
    EXPECT_EQ(Tsrn_Check_For_Watertight_Meshes(), TSRN_MESHES_OPEN);
    // No edge has more than two faces here, so this adds no layer, as the list of names shows.
    Tsrn_Make_Edges_For_Shared_Edges_Layer();
    Tsrn_Make_Edges_For_Holes_Layer();
    EXPECT_THAT(Snapshot().names(), ElementsAre("Edges_For_Holes", "Mesh"));
    const LayerSnapshot rim = SnapshotLayer("Edges_For_Holes");
    // Taking away one triangle leaves its three edges with a single face each. The lines share
    // their ends, so three points are enough.
    EXPECT_EQ(rim.lines.size(), 3U);
    EXPECT_EQ(Tsrn_2DVertexCount("Edges_For_Holes"), 3);
    EXPECT_EQ(rim.diffuse, (Color{1, 0, 0}));
    EXPECT_EQ(rim.pen, 1);

    Tsrn_Remove_Layers_Watertight_Check();
    EXPECT_THAT(Snapshot().names(), ElementsAre("Mesh"));
}

TEST_F(MeshOperationsTest, QuadsOfACubeComeAndGo) {
    Build(WithUvs(BoxMesh()));
    const ModelSnapshot before = Snapshot();
    // The second run meets faces that are already paired and must leave them so.
    for (int run = 0; run < 2; ++run) {
        Tsrn_MakeQuads();
        EXPECT_EQ(Counts().quads, 6);
        EXPECT_EQ(Counts().triangles, 0);
    }
    EXPECT_TRUE(SameGeometry(Snapshot(), before, {.uvs = true}));
    const tag_DXF_DATA& cube = *g_TsrnBase->model().dxfDataList.first();
    for (const tag_CONNECT& face : cube.faces) {
        // Partners are numbered from 1. The corners of a pair are arranged so that the diagonal
        // joins corners 2 and 0 in both triangles, in opposite directions, and is edge 2 of both.
        // The loop visits either half, so this is tested both ways.
        const tag_CONNECT& other = cube.faces[face.partner - 1];
        EXPECT_EQ(face.c[0], other.c[2]);
        EXPECT_EQ(face.e[2], other.e[2]);
    }
    Tsrn_DeleteQuads();
    EXPECT_EQ(Counts().quads, 0);
}

TEST_F(MeshOperationsTest, BothWallsBetweenTwoBodiesBecomeQuads) {
    Mesh bricks = BoxMesh();
    // Taken before the insertion, as it is the amount by which the corner numbers of the second
    // box move up.
    const int first = static_cast<int>(bricks.vertices.size());
    const Mesh second = BoxMesh({1, 0, 0}, {2, 1, 1});
    bricks.vertices.insert(bricks.vertices.end(), second.vertices.begin(), second.vertices.end());
    for (const auto [a, b, c] : second.faces) bricks.faces.push_back({a + first, b + first, c + first});
    Build(bricks);
    Tsrn_MakeQuads();
    // Each box has faces of its own where they touch at x = 1, so four triangles lie there in the
    // same place. They must pair up within their own box: 2 * 6 = 12 quads.
    EXPECT_EQ(Counts().quads, 12);
    EXPECT_EQ(Counts().triangles, 0);
}

TEST_F(MeshOperationsTest, CubeReadAsTrianglesIsWrittenAsQuads) {
    const auto writtenCornerCounts = [&] {
        Tsrn_Write(TSRN_WRITE_WAVEFRONT, Path("cube.obj").c_str(), 1);
        std::vector<int> counts;
        std::istringstream file(ReadFile("cube.obj"));
        for (std::string line; std::getline(file, line);) {
            std::istringstream words(line);
            const std::vector<std::string> all{std::istream_iterator<std::string>(words), {}};
            // In a Wavefront file a face is a line that starts with "f" and has one word for each
            // corner, so the words less one give the corner count.
            if (!all.empty() && all.front() == "f") counts.push_back(static_cast<int>(all.size()) - 1);
        }
        return counts;
    };
    BuildCube();
    // STL holds nothing but separate triangles, so the cube that is read back has no quads until
    // they are made.
    Tsrn_Write(TSRN_WRITE_STL_BINARY, Path("cube.stl").c_str(), 1);
    ASSERT_TRUE(Tsrn_Read(TSRN_READ_STL, Path("cube.stl").c_str(), 1));
    Tsrn_MakeQuads();
    EXPECT_EQ(writtenCornerCounts(), std::vector(6, 4));
    Tsrn_DeleteQuads();
    EXPECT_EQ(writtenCornerCounts(), std::vector(12, 3));
}

TEST_F(MeshOperationsTest, QuadQuestionCanBeRefusedAndSwitchedOff) {
    Build(BoxMesh());
    ScriptedUser user;
    user.answers = {Answer::No};
    user.ticksNoDisplay = true;
    g_TsrnBase->MakeQuads(Ask::Yes);
    EXPECT_EQ(Counts().quads, 0);
    // The box was ticked along with the first answer, so this call asks nothing and goes ahead,
    // although that answer was no. The single message confirms it.
    g_TsrnBase->MakeQuads(Ask::Yes);
    EXPECT_EQ(Counts().quads, 6);
    EXPECT_THAT(user.messages, ElementsAre("Triangles to Quads: Combine triangles into quads on all layers?"));
}

TEST_F(MeshOperationsTest, OnlyFlatConvexPairsWithinTheAnglesBecomeQuads) {
    const auto folded = [](double degrees) {
        const double radians = degrees * std::numbers::pi / 180;
        // At 0 degrees the fourth point lies level with the others, and it rises as the angle
        // grows. A fold of 4 degrees still counts as flat, one of 10 does not.
        return TwoTriangles({0, -1, 0}, {1, 0, 0}, {0, 1, 0}, {-std::cos(radians), 0, std::sin(radians)});
    };
    // Its widest corners, at the ends of the shared edge, measure 2 * atan(sqrt(3)) = 120 degrees.
    // A limit of exactly 120 accepts them and 115 does not.
    const Mesh rhombus = TwoTriangles({0, -1, 0}, {std::sqrt(3), 0, 0}, {0, 1, 0}, {-std::sqrt(3), 0, 0});
    const struct {
        const char* name;
        Mesh mesh;
        double edgeAngle;
        int quads;
    } cases[] = {
        {"slight fold", folded(4), 130, 1},
        {"fold", folded(10), 130, 0},
        {"rhombus", rhombus, 120, 1},
        {"rhombus too wide", rhombus, 115, 0},
        {"dart", TwoTriangles({0, 0, 0}, {1, -0.2, 0}, {0, 1, 0}, {-1, -0.2, 0}), 180, 0},
    };
    for (const auto& test : cases) {
        Build(test.mesh);
        Tsrn_SetTriQuadEdgeAngle(test.edgeAngle);
        Tsrn_MakeQuads();
        EXPECT_EQ(Counts().quads, test.quads) << test.name;
        EXPECT_EQ(Counts().triangles, 2 - 2 * test.quads) << test.name;
    }
}

TEST_F(MeshOperationsTest, DividedCubeStaysClosedWithItsUvs) {
    Mesh mesh = BoxMesh();
    for (const auto& face : mesh.faces) {
        for (const int vertex : face) {
            // U is the x and V the z of the corner. That is linear across a face, so the same must
            // hold at each new point if its UVs are interpolated correctly.
            mesh.uvs.push_back(
                {static_cast<float>(mesh.vertices[vertex][0]), static_cast<float>(mesh.vertices[vertex][2])});
        }
    }
    // Modes outside the range act like the nearest one: -1 like 0, and 5 like 2.
    for (const auto [mode, factor] : {std::array{-1, 3}, {0, 3}, {1, 4}, {2, 6}, {5, 6}}) {
        SCOPED_TRACE(mode);
        Build(mesh);
        Tsrn_DivideTriangles("Mesh", mode);
        EXPECT_EQ(Tsrn_FaceCount("Mesh"), 12 * factor);
        // The cube stays closed only if neighbouring triangles divide their common edge at the
        // same point.
        EXPECT_EQ(Tsrn_Check_For_Watertight_Meshes(), TSRN_MESHES_CLOSED);
        const ModelSnapshot model = Snapshot();
        EXPECT_NEAR(model.volume(), 1, kTolerance);
        for (const Triangle& triangle : model.triangles) {
            for (const Corner& corner : triangle) {
                ASSERT_NEAR(corner.uv[0], corner.position[0], kTolerance);
                ASSERT_NEAR(corner.uv[1], corner.position[2], kTolerance);
            }
        }
    }
}

TEST_F(MeshOperationsTest, FlippingAndAligning) {
    Mesh scrambled = BoxMesh();
    // Swapping two corners reverses the direction in which a face looks.
    for (const int face : {1, 4, 5, 10}) std::swap(scrambled.faces[face][0], scrambled.faces[face][1]);
    Build(scrambled);

    // The first call begins aligning and the second ends it. In between the check gives no result,
    // and the preset, which asks a question, has its place there.
    Tsrn_AlignActivate();
    EXPECT_EQ(Tsrn_Check_For_Watertight_Meshes(), TSRN_MESHES_UNCHECKED);
    ScriptedUser user;
    user.answers = {Answer::Yes};
    Tsrn_AlignPresetNormals();
    Tsrn_AlignActivate();
    EXPECT_EQ(Tsrn_Check_For_Watertight_Meshes(), TSRN_MESHES_CLOSED);

    const double volume = Snapshot().volume();
    // Aligning makes the faces agree with one another, but they may all look inwards, which gives
    // a negative volume.
    EXPECT_NEAR(std::abs(volume), 1, kTolerance);
    EXPECT_EQ(Tsrn_AlignDoLayerFlip("Mesh"), Tsrn_CreateLayer("Mesh"));
    EXPECT_NEAR(Snapshot().volume(), -volume, kTolerance);
    EXPECT_EQ(Tsrn_AlignDoLayerFlip("Other"), 0);
}

TEST_F(MeshOperationsTest, AlignedTerrainsAndPlansLookUp) {
    Mesh terrain, plan;
    terrain.vertices = {{0, 0, 0}, {4, 0, 0}, {4, 4, 1}, {0, 4, 0}, {2, 2, 1}};
    terrain.faces = {{0, 4, 1}, {1, 4, 2}, {2, 4, 3}, {3, 4, 0}};
    plan.vertices = {{0, 0, 2}, {4, 0, 2}, {0, 4, 2}, {1, 1, 2}, {2, 1, 2}, {1, 2, 2}, {4, 4, 2}};
    // The third triangle touches neither of the others and starts out looking down, so it cannot
    // simply follow its neighbours.
    plan.faces = {{0, 1, 2}, {1, 6, 2}, {3, 5, 4}};
    for (const Mesh& mesh : {terrain, plan}) {
        // Each bit of the number turns one face, so all combinations are tried: 16 for the terrain
        // and 8 for the plan.
        for (int turned = 0; turned < 1 << mesh.faces.size(); ++turned) {
            Mesh scrambled = mesh;
            for (std::size_t face = 0; face < mesh.faces.size(); ++face) {
                if (turned >> face & 1) std::swap(scrambled.faces[face][0], scrambled.faces[face][1]);
            }
            Build(scrambled);
            Tsrn_AlignActivate();
            ScriptedUser user;
            user.answers = {Answer::Yes};
            Tsrn_AlignPresetNormals();
            Tsrn_AlignActivate();
            for (const Triangle& triangle : Snapshot().triangles)
                EXPECT_GT((Geometry{.triangles = {triangle}}.facing()[2]), 0) << turned;
        }
    }
}

}  // namespace
}  // namespace tsrn::test
