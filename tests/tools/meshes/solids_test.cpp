// Every tool that should keep a solid, on solids of known volume, in any order of their vertices and turned any way.
#include <map>
#include <numeric>
#include <random>

#include "core/matrix.h"
#include "core/state.h"
#include "processing/writing/layer_division.h"
#include "sphere_mesh.h"
#include "support/library_test.h"
#include "support/model_snapshot.h"
#include "support/scripted_user.h"

namespace tsrn::test {
namespace {

using SolidsTest = LibraryTest;
using Face = std::array<int, 3>;

Vec3 VectorOf(const Point& point) {
    return {point[0], point[1], point[2]};
}

/// Twice the area, along the way that the triangle faces.
Vec3 Facing(const Triangle& triangle) {
    const Vec3 first = VectorOf(triangle[0].position);
    // The side to the third corner comes first in the product, so a face looks to the side from
    // which its corners run clockwise. Corners (0, 0, 0), (0, 10, 0), (10, 10, 0) give (10, 10, 0)
    // x (0, 10, 0) = (0, 0, 100), which is up.
    return CrossProduct(VectorOf(triangle[2].position) - first, VectorOf(triangle[1].position) - first);
}

/// The mesh with each face cut into `steps` x `steps`.
Mesh Refined(const Mesh& coarse, int steps) {
    Mesh mesh;
    // Keyed by exact position, so that faces find the same vertices along a shared side. Corners
    // are weighed with whole numbers and divided once, so whole coordinates give the same bits
    // from both faces, in whatever order the corners are added.
    std::map<Point, int> numbers;
    for (const Face& face : coarse.faces) {
        const auto at = [&](int i, int j) {
            const auto corner = [&](int k, double weight) { return VectorOf(coarse.vertices[face[k]]) * weight; };
            const Vec3 place = (corner(0, steps - i - j) + corner(1, i) + corner(2, j)) / static_cast<double>(steps);
            // The size is read before the entry goes in, so a new point gets the index that
            // push_back is about to give it.
            const auto [entry, isNew] = numbers.emplace(Point{place.x, place.y, place.z}, numbers.size());
            if (isNew) mesh.vertices.push_back(entry->first);
            return entry->second;
        };
        for (int i = 0; i < steps; ++i) {
            // A cell gives a second face unless the slanted side cuts it off, so 2 steps give 3 +
            // 1 = 4 faces. Both keep the winding of the coarse face.
            for (int j = 0; i + j < steps; ++j) {
                mesh.faces.push_back({at(i, j), at(i + 1, j), at(i, j + 1)});
                if (i + j + 1 < steps) mesh.faces.push_back({at(i + 1, j), at(i + 1, j + 1), at(i, j + 1)});
            }
        }
    }
    return mesh;
}

// A box whose inner surface faces into the hollow, which takes 6 x 6 x 6 = 216 off the 1000. For
// this the cavity's faces are wound backwards, and they are moved by 8 because its vertices follow
// the 8 of the outer box.
Mesh HollowBox() {
    Mesh mesh = BoxMesh({0, 0, 0}, {10, 10, 10});
    const Mesh cavity = BoxMesh({2, 2, 2}, {8, 8, 8});
    mesh.vertices.insert(mesh.vertices.end(), cavity.vertices.begin(), cavity.vertices.end());
    for (const auto [a, b, c] : cavity.faces) mesh.faces.push_back({c + 8, b + 8, a + 8});
    return mesh;
}

Mesh ShuffledAndTurned(const Mesh& plain, std::mt19937& random) {
    const Matrix4 turn = Mat4RotateX(random() % 360) * Mat4RotateY(random() % 360) * Mat4RotateZ(random() % 360);
    std::vector<int> numbers(plain.vertices.size());
    std::iota(numbers.begin(), numbers.end(), 0);
    std::ranges::shuffle(numbers, random);
    Mesh mesh = plain;
    // numbers[old] is the new place of a vertex, both for moving positions and for renaming faces.
    // The order within a face stays, because it decides where the face looks.
    for (std::size_t old = 0; old < numbers.size(); ++old) {
        const Vec3 turned = turn * VectorOf(plain.vertices[old]);
        mesh.vertices[numbers[old]] = {turned.x, turned.y, turned.z};
    }
    for (Face& face : mesh.faces) face = {numbers[face[0]], numbers[face[1]], numbers[face[2]]};
    std::ranges::shuffle(mesh.faces, random);
    return mesh;
}

/// Each side is walked once in each direction, whatever layers its faces are on, and every face has an area.
testing::AssertionResult IsClosed(const Geometry& model) {
    // Keyed by exact positions and not by vertex numbers, so copies of a vertex in two layers
    // count as one, while even a tiny crack shows as open. A model without faces passes, so the
    // volume has to be measured as well.
    std::map<Line, int> walks;
    for (const Triangle& triangle : model.triangles) {
        if (VectorLength(Facing(triangle)) < 1e-9) return testing::AssertionFailure() << "a face has no area";
        for (int k = 0; k < 3; ++k) ++walks[{triangle[k].position, triangle[(k + 1) % 3].position}];
    }
    for (const auto& [side, count] : walks) {
        if (count != 1 || !walks.contains({side[1], side[0]})) {
            return testing::AssertionFailure() << "open or branched at " << testing::PrintToString(side);
        }
    }
    return testing::AssertionSuccess();
}

void Reduce(int vertices) {
    Tsrn_StartReducePolygons(0);
    Tsrn_SetReducePolygonsNumber("Mesh", vertices);
    Tsrn_StopReducePolygons(1);
}

void Align() {
    ScriptedUser user;
    user.answers = {Answer::Yes};
    Tsrn_AlignActivate();
    Tsrn_AlignPresetNormals();
    Tsrn_AlignActivate();
}

/// Takes the model apart into facets that miss each other by a little, and welds them.
void CrackAndWeld() {
    std::mt19937 random(1);
    // Two copies of a corner end up at most 2e-6 apart on each axis, far within the 1e-3 given to
    // the weld below.
    std::uniform_real_distribution jitter(-1e-6, 1e-6);
    Mesh facets;
    for (const Triangle& triangle : Snapshot().triangles) {
        const auto first = static_cast<int>(facets.vertices.size());
        facets.faces.push_back({first, first + 1, first + 2});
        for (const Corner& corner : triangle) {
            for (double& value : facets.vertices.emplace_back(corner.position)) value += jitter(random);
        }
    }
    Tsrn_Clear();
    BuildMesh(facets);
    Tsrn_MergeVertices(1, Point{1e-3, 1e-3, 1e-3}.data());
}

/// Gives every other face to a second layer, and merges the two.
void PartAndMerge() {
    // No two faces share a vertex here, and neighbours in the list go to different layers, so the
    // merge has to bring the matching corners together itself.
    std::array<Mesh, 2> halves;
    for (int index = 0; const Triangle& triangle : Snapshot().triangles) {
        Mesh& half = halves[index++ % 2];
        const auto first = static_cast<int>(half.vertices.size());
        half.faces.push_back({first, first + 1, first + 2});
        for (const Corner& corner : triangle) half.vertices.push_back(corner.position);
    }
    Tsrn_Clear();
    // BuildMesh ends the transfer, so the other layer has to be added before it.
    AddMesh("Other", halves[0]);
    BuildMesh(halves[1]);
    ScriptedUser user;
    user.answers = {Answer::Yes};
    Tsrn_MergeObjects(TSRN_MERGE_SAME_MATERIAL);
    EXPECT_EQ(Tsrn_LayerCount(), 1);
    EXPECT_EQ(Tsrn_Check_For_Watertight_Meshes(), TSRN_MESHES_CLOSED);
}

void PairAndPart() {
    Tsrn_MakeQuads();
    EXPECT_TRUE(IsClosed(Snapshot()));
    Tsrn_DeleteQuads();
}

void DivideForAWriter() {
    // Set first, so that the division needs no answer from a user. The sphere of 15 x 24, for
    // example, has 720 faces and needs at least 12 parts of 60.
    Tsrn_WriteFlag(TSRN_OPTION_DIVIDE_WITHOUT_ASKING, 1);
    EXPECT_TRUE(CheckWriterLimits(*g_TsrnBase, {{.faces = 60}}));
    for (const LayerSnapshot& part : Snapshot().layers) EXPECT_LE(part.triangles.size(), 60u);
}

TEST_F(SolidsTest, StayClosedAndOutwardThroughEveryTool) {
    // The flat faces of the sphere lie inside the round one, so its volume is put at 4.1 and not
    // at 4.19.
    const struct {
        const char* name;
        Mesh mesh;
        double volume;
        int corners;  ///< The fewest vertices that keep the volume; 0 where all count.
    } solids[] = {
        {"box", Refined(BoxMesh({0, 0, 0}, {10, 10, 10}), 10), 1000, 8},
        {"hollow box", Refined(HollowBox(), 4), 1000 - 216, 16},
        {"plate", Refined(BoxMesh({0, 0, 0}, {2, 190, 190}), 6), 2 * 190 * 190, 8},
        {"sphere", SphereMesh(15, 24), 4.1, 0},
    };
    // Each entry has to keep the volume, which is why the stretch multiplies to 4 x 0.5 x 0.5 = 1.
    const std::pair<const char*, void (*)()> tools[] = {
        {"align", Align},
        {"weld", CrackAndWeld},
        {"merge", PartAndMerge},
        {"quads and back", PairAndPart},
        {"divide in 3", [] { Tsrn_DivideTriangles("Mesh", TSRN_DIVIDE_IN_3); }},
        {"divide in 4", [] { Tsrn_DivideTriangles("Mesh", TSRN_DIVIDE_IN_4); }},
        {"divide in 6", [] { Tsrn_DivideTriangles("Mesh", TSRN_DIVIDE_IN_6); }},
        {"mirror in x", Tsrn_MirrorObjectX},
        {"mirror quads in z", [] { Tsrn_MakeQuads(), Tsrn_MirrorObjectZ(); }},
        {"rotate", Tsrn_RotateObjectY_90Plus},
        {"stretch", [] { Tsrn_ScaleObject(Point{4, 0.5, 0.5}.data()); }},
        {"division for a writer", DivideForAWriter},
    };
    std::mt19937 random(1);
    for (const auto& solid : solids) {
        for (const Mesh& mesh : {solid.mesh, ShuffledAndTurned(solid.mesh, random)}) {
            const auto after = [&](const std::string& name, const auto& tool) {
                Tsrn_Clear();
                BuildMesh(mesh);
                tool();
                const ModelSnapshot model = Snapshot();
                EXPECT_TRUE(IsClosed(model)) << solid.name << ", " << name;
                return model.volume();
            };
            // The table is only held to 1%, so the tools are compared with this measured volume,
            // which allows the narrower 1e-5.
            const double volume = after("as built", [] {});
            EXPECT_NEAR(volume / solid.volume, 1, 0.01) << solid.name;
            for (const auto& [name, tool] : tools) {
                EXPECT_NEAR(after(name, tool) / volume, 1, 1e-5) << solid.name << ", " << name;
            }
            // From `corners` upwards the volume must hold to 1e-9. Below that, as at level 12 for
            // the hollow box with its 16, the solid may change its volume but must stay closed and
            // above 0.
            for (const int level : {200, 100, 16, 12, 11, 10, 9, 8, 7, 6, 5, 4}) {
                const double share = after("level " + std::to_string(level), [&] { Reduce(level); }) / volume;
                const bool promised = solid.corners != 0 && level >= solid.corners;
                EXPECT_TRUE(promised ? std::abs(share - 1) < 1e-9 : share > 0) << solid.name << ", level " << level;
            }
        }
    }
}

TEST_F(SolidsTest, BodiesThatTouchKeepTheirWalls) {
    Mesh bricks;
    for (const Point& low : {Point{0, 0, 0}, Point{1, 0, 0}, Point{1, 1, 0}}) {
        const int first = static_cast<int>(bricks.vertices.size());
        const Mesh brick = BoxMesh(low, {low[0] + 1, low[1] + 1, low[2] + 1});
        bricks.vertices.insert(bricks.vertices.end(), brick.vertices.begin(), brick.vertices.end());
        for (const auto [a, b, c] : brick.faces) bricks.faces.push_back({a + first, b + first, c + first});
    }
    const std::pair<const char*, void (*)()> tools[] = {
        {"none", [] {}},
        {"align", Align},
        {"quads", Tsrn_MakeQuads},
        {"quads and back", [] { Tsrn_MakeQuads(), Tsrn_DeleteQuads(); }},
        {"divide in 4", [] { Tsrn_MakeQuads(), Tsrn_DivideTriangles("Mesh", TSRN_DIVIDE_IN_4); }},
        {"divide in 6", [] { Tsrn_MakeQuads(), Tsrn_DivideTriangles("Mesh", TSRN_DIVIDE_IN_6); }},
        {"weld", [] { Tsrn_MergeVertices(0, nullptr); }},
    };
    for (const auto& [name, tool] : tools) {
        Tsrn_Clear();
        BuildMesh(bricks);
        tool();
        // IsClosed would fail here, as touching bricks walk a side more than once. A walk towards
        // the larger end counts 1 and a walk back -1, so sides must sum to 0: the edge at x = 1, y
        // = 1 belongs to three bricks and has three walks each way.
        std::map<Line, int> surplus;
        for (const Triangle& triangle : Snapshot().triangles) {
            for (int k = 0; k < 3; ++k) {
                const Point& from = triangle[k].position;
                const Point& to = triangle[(k + 1) % 3].position;
                surplus[from < to ? Line{from, to} : Line{to, from}] += from < to ? 1 : -1;
            }
        }
        EXPECT_TRUE(std::ranges::all_of(surplus, [](const auto& side) { return side.second == 0; })) << name;
        EXPECT_NEAR(Snapshot().volume(), 3, kTolerance) << name;
        // Sides and volume would still come out right if both copies of a touching wall were
        // dropped. The area tells: 3 x 6 = 18 with the two double walls, 14 without.
        EXPECT_NEAR(Snapshot().area(), 18, kTolerance) << name;
    }
}

TEST_F(SolidsTest, AReducedSheetNeitherFoldsNorShrinks) {
    const Mesh sheet =
        Refined({.vertices = {{0, 0, 0}, {0, 10, 0}, {10, 10, 0}, {10, 0, 0}}, .faces = {{0, 1, 2}, {0, 2, 3}}}, 12);
    std::mt19937 random(2);
    for (const Mesh& mesh : {sheet, ShuffledAndTurned(sheet, random)}) {
        for (const int level : {120, 60, 48, 20, 4}) {
            Tsrn_Clear();
            BuildMesh(mesh);
            Reduce(level);
            // A face folded over its neighbours adds to the area but not to the sum of the
            // facings, and a lost corner takes from both. The length of that sum is compared
            // because the second mesh is turned out of its plane.
            EXPECT_NEAR(Snapshot().area(), 100, 1e-9) << level;
            EXPECT_NEAR(VectorLength(VectorOf(Snapshot().facing())), 100, 1e-9) << level;
        }
    }
}

TEST_F(SolidsTest, ATextureWithoutSeamsStaysInPlaceOnAReducedSheet) {
    BuildMesh(WithUvs(GridMesh(10, 10)));
    std::map<Point, decltype(Corner::uv)> before;
    for (const Triangle& triangle : Snapshot().triangles) {
        for (const Corner& corner : triangle) before[corner.position] = corner.uv;
    }
    Reduce(50);
    for (const Triangle& triangle : Snapshot().triangles) {
        // at() throws for a position that was not there before, so the reduction may drop vertices
        // but not move them.
        for (const Corner& corner : triangle) EXPECT_EQ(corner.uv, before.at(corner.position));
    }
}

TEST_F(SolidsTest, AFanWhoseFacesAllStartAtOneCornerIsDividedToo) {
    Mesh fan{.vertices = {{0, 0, 0}, {9, 0, 0}}};
    for (int i = 1; i <= 200; ++i) {
        fan.vertices.push_back({9, 1.0 * i, 0});
        // Vertex i lies at (9, i - 1), so a face has an area of 9 x 1 / 2 = 4.5 and all 200 have
        // 900. They share vertex 0, so their first corner can't tell them apart when they are
        // divided.
        fan.faces.push_back({0, i + 1, i});
    }
    BuildMesh(fan);
    DivideForAWriter();
    EXPECT_NEAR(Snapshot().area(), 900, kTolerance);
}

TEST_F(SolidsTest, NormalsStaySquareToAStretchedOrFlattenedSurface) {
    // The smallest cosine between a face and the normals at its corners. Only the facing is
    // divided by its length, so a normal shorter than 1 lowers the result too.
    const auto leastAgreement = [] {
        double least = 1;
        for (const Triangle& triangle : Snapshot().triangles) {
            const Vec3 facing = Facing(triangle);
            for (const Corner& corner : triangle) {
                const auto [x, y, z] = corner.normal;
                least = std::min(least, DotProduct(facing, Vec3{x, y, z}) / VectorLength(facing));
            }
        }
        return least;
    };
    // The sphere is fine enough for rounded normals to stay near those of its flat faces. After a
    // stretch along x they have to lean away from x; scaled like the positions, they would lean
    // towards it.
    BuildMesh(WithNormals(SphereMesh(40, 80)));
    Tsrn_ScaleObject(Point{3, 1, 1}.data());
    EXPECT_GT(leastAgreement(), 0.98);
    Tsrn_ZeroAll_Z();
    EXPECT_GT(leastAgreement(), 0.98);
}

}  // namespace
}  // namespace tsrn::test
