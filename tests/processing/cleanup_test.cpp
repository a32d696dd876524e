/*
 * Checks the steps that clean a mesh: welding vertices, sorting, dropping repeated or broken
 * faces, numbering edges and splitting a record by layer. Most tests build a small mesh with known
 * faults, run one step and compare sizes (vertices, edges, faces) or corner lists. Edge and vertex
 * numbers count from 0, but a face's `partner` counts from 1, with 0 for a face that has none.
 * PairFaces, in contrast, takes indices from 0.
 */
#include "core/merge_sort.h"
#include "processing/layer_extraction.h"
#include "processing/vertex_weld.h"
#include "support/test_meshes.h"

namespace tsrn {
namespace {

using testing::ElementsAre;
using Cleanup = ProcessingTest;

const std::vector<Vec3> kSquare{{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}};

std::vector<int> NumbersAfterWeld(const std::vector<Vec3>& positions, const Vec3& tolerance, std::size_t faceCount) {
    Geometry points;
    // Each position gets an edge that starts at its vertex. Welding renumbers the ends of edges,
    // so vertex0 of edge i tells afterwards where position i went.
    for (const Vec3& position : positions) points.AddEdge(points.AddVertex(position), 0);
    points.faces.Resize(static_cast<int>(faceCount));
    WeldVertices(points, tolerance);
    std::vector<int> numbers;
    for (const tag_EDGE& edge : points.edges) numbers.push_back(edge.vertex0);
    return numbers;
}

/// The number that each vertex has after welding, whether or not there are faces enough for them to be a surface.
std::vector<int> Welded(const std::vector<Vec3>& positions, const Vec3& tolerance = {1e-8, 1e-8, 1e-8}) {
    const std::vector<int> numbers = NumbersAfterWeld(positions, tolerance, 0);
    // A closed triangle mesh has about two faces to a vertex, so the second run looks like a
    // surface and the first like loose points. Both must number alike.
    EXPECT_EQ(NumbersAfterWeld(positions, tolerance, 2 * positions.size()), numbers);
    return numbers;
}

TEST(Weld, MeasuresEachAxisAgainstTheRepresentative) {
    // The limit holds for each axis and includes its end: (0, 1e-8, -1e-8) joins although its
    // distance is about 1.4e-8, while 2e-8 along z is too far. Negative zero equals zero.
    EXPECT_THAT(Welded({{0, 0, 0}, {5e-9, 0, 0}, {0, 1e-8, -1e-8}, {-0.0, 0, 0}, {0, 0, 2e-8}}),
                ElementsAre(0, 0, 0, 0, 1));
    // Joining does not run on in a chain: 1.2 is within 1 of 0.6, but 0.6 has already gone to 0,
    // and 1.2 is too far from that. The last 0.6 is near both and takes the earlier one.
    EXPECT_THAT(Welded({{0, 0, 0}, {0.6, 0, 0}, {1.2, 0, 0}, {0.6, 0, 0}}, {1, 1, 1}), ElementsAre(0, 0, 1, 0));
    EXPECT_THAT(Welded({{0, 0, 0}, {0, 0.5, 0}, {0.5, 0, 0}}, {1, 0.1, 1}), ElementsAre(0, 1, 0));
}

TEST(Weld, FindsTwinsWhateverLiesBetweenThemAndWhereverTheyLie) {
    const Vec3 tolerance{0.001, 0.001, 0.001};
    // In x the third point is 0.000995 from the second, which is within the tolerance, but in z
    // they are 5 apart.
    EXPECT_THAT(Welded({{0, 0, -5}, {0.00001, 0, -5}, {0.001005, 0, 0}}, tolerance), ElementsAre(0, 0, 1));
    // Moves the trio by half a tolerance at a time from -0.02 to 0.0195, across zero, so that a
    // search by cells would meet twins on both sides of a cell's border.
    for (int step = -40; step < 40; ++step) {
        const Vec3 point = Vec3{1, 1, -1} * (0.0005 * step);
        EXPECT_THAT(Welded({point, point + Vec3{0.0009, -0.0009, 0.0009}, point + Vec3{0, 0.0011, 0}}, tolerance),
                    ElementsAre(0, 0, 1));
    }
    // 1e308 less -1e308 overflows to infinity, which must count as far apart.
    EXPECT_THAT(Welded({{1e308, 0, 0}, {-1e308, 0, 0}, {1e308, 1e-9, 0}}), ElementsAre(0, 1, 0));
    // An infinite tolerance switches the x axis off: the first two join across 7e9, and the third
    // stays apart for its y.
    EXPECT_THAT(Welded({{1, 2, 3}, {-7e9, 2, 3}, {1, 4, 3}}, {INFINITY, 1, 1}), ElementsAre(0, 0, 1));
}

TEST(Weld, FindsTwinsInACrowd) {
    constexpr int kSide = 12;
    std::vector<Vec3> points;
    std::vector<int> expected;
    // Neighbours are 1.01 apart, just beyond the tolerance of 1. The second pass lies 0.005 lower,
    // so a point is within reach of its own original but still 1.005 from the one before. Hence
    // the 1728 numbers are expected twice.
    for (const double shift : {0.0, -0.005}) {
        for (int i = 0; i < kSide * kSide * kSide; ++i) {
            const int row = i / kSide;
            const int floor = row / kSide;
            points.push_back({1.01 * (i % kSide) + shift, 1.01 * (row % kSide) + shift, 1.01 * floor + shift});
            expected.push_back(i);
        }
    }
    EXPECT_EQ(Welded(points, {1, 1, 1}), expected);
}

TEST(Weld, LeavesNumbersThatAreNotFiniteAlone) {
    // Even two equal infinite points stay two, numbered 2 and 3, and the NaN point between the
    // finite twins does not keep those from joining.
    EXPECT_THAT(Welded({{1, 1, 1}, {NAN, 1, 1}, {1, 1, 1 + 1e-9}, {INFINITY, 0, 0}, {INFINITY, 0, 0}}),
                ElementsAre(0, 1, 0, 2, 3));
}

TEST(MergeSort, IsStableAndSurvivesNonsense) {
    std::vector<int> numbers(1000);
    std::iota(numbers.begin(), numbers.end(), 0);
    std::vector<int> sorted = numbers, expected = numbers;
    // A thousand numbers share seven remainders, so ties abound and a sort that is not stable
    // would show.
    const auto byRemainder = [](int a, int b) { return a % 7 < b % 7; };
    MergeSort(sorted, byRemainder);
    std::ranges::stable_sort(expected, byRemainder);
    EXPECT_EQ(sorted, expected);

    // This says "less" in both directions for many pairs, so it is no ordering at all. The sort
    // must still end and keep every number once.
    MergeSort(sorted, [](int a, int b) { return (a ^ b) % 3 != 0; });
    EXPECT_TRUE(std::ranges::is_permutation(sorted, numbers));
}

TEST_F(Cleanup, WeldsAClosedMeshUnlessTheOptionsForbid) {
    const Geometry soup = Unwelded(MakeMesh(test::BoxMesh()));
    tag_DXF_DATA& record = Add("Box", soup);
    state.options.cleanup.mergeVertices = false;
    state.CleanGeometryRecord(record);
    // Unwelded gives each corner a vertex of its own: 12 faces make 36 vertices and 36 edges.
    EXPECT_EQ(SizesOf(record), (Triple{36, 36, 12}));

    state.options.cleanup = {.skip = true};
    state.CleanGeometryRecord(record);
    EXPECT_EQ(SizesOf(record), (Triple{36, 36, 12}));

    state.options.cleanup = {};
    state.CleanGeometryRecord(record);
    // A box has 8 vertices, and 12 edges plus one diagonal on each of its 6 sides make 18.
    EXPECT_EQ(SizesOf(record), (Triple{8, 18, 12}));
    EXPECT_TRUE(EdgesFollowCorners(record));
    for (int face = 0; face < 12; ++face) {
        for (int corner = 0; corner < 3; ++corner) {
            EXPECT_EQ(record.CornerPosition(record.faces[face], corner), soup.CornerPosition(soup.faces[face], corner));
        }
    }
}

TEST_F(Cleanup, DropsRepeatedCollapsedAndBadFacesWithTheirColours) {
    // Vertex 0 is unused and vertex 5 welds to vertex 2. Face 0 names a vertex that does not
    // exist, 2 repeats face 1 from another corner, 3 repeats it backwards once welded, and 4 and 6
    // collapse. Faces 1 and 5 remain, with numbers one lower as vertex 0 goes.
    Geometry mesh = MakeMesh({{9, 9, 9}, {0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}, {1, 0, 1e-9}},
                             {{1, 2, 99}, {1, 2, 3}, {2, 3, 1}, {3, 5, 1}, {1, 2, 5}, {1, 3, 4}, {1, 1, 2}, {1, 2, 4}});
    // The corners of this face are good, but one of its edges is not.
    mesh.faces[7].e[1] = -5;
    // The red value is the face's number, so the colours left at the end tell which faces
    // survived.
    for (std::uint8_t face = 0; face < 8; ++face) mesh.faceRGB.push_back({face, 0, 0});
    tag_DXF_DATA& record = Add("Faults", mesh);
    state.CleanGeometryRecord(record, {.discardLineEdges = true});

    EXPECT_THAT(CornersOf(record), ElementsAre(Triple{0, 1, 2}, Triple{0, 2, 3}));
    EXPECT_EQ(SizesOf(record), (Triple{4, 5, 2}));
    EXPECT_TRUE(EdgesFollowCorners(record));
    EXPECT_THAT(record.faceRGB, ElementsAre(Rgb8{1, 0, 0}, Rgb8{5, 0, 0}));
}

TEST_F(Cleanup, DropsARepeatedQuadWhicheverWayItIsCut) {
    // One square cut along 0-2 and again along 1-3. No triangle occurs twice, so the repeat shows
    // only when the paired halves are compared as quads.
    Geometry quads = MakeMesh(kSquare, {{0, 1, 2}, {2, 3, 0}, {1, 2, 3}, {3, 0, 1}});
    PairFaces(quads, 0, 1);
    PairFaces(quads, 2, 3);
    state.options.cleanup.removeDuplicateFaces = false;
    state.RemoveDuplicates(quads);
    EXPECT_EQ(quads.faceCount(), 4);

    state.options.cleanup.removeDuplicateFaces = true;
    state.RemoveDuplicates(quads);
    EXPECT_THAT(CornersOf(quads), ElementsAre(Triple{0, 1, 2}, Triple{2, 3, 0}));
    EXPECT_EQ(quads.quadCount, 1);
    EXPECT_EQ(quads.edgeCount(), 5) << "the twin's diagonal goes with it";
}

/// Adds sides of a unit cube at `low`, by the two corners that each is cut between.
struct Brick {
    // Bit 0 of a corner's number is its x, bit 1 its y and bit 2 its z. The sides are low and high
    // z, low and high y, then low and high x, wound alike, so walls where two bricks meet run
    // opposite ways.
    static constexpr std::array<std::array<int, 4>, 6> kSides{
        {{0, 1, 3, 2}, {4, 6, 7, 5}, {0, 4, 5, 1}, {2, 3, 7, 6}, {0, 2, 6, 4}, {1, 5, 7, 3}}};

    Geometry mesh;

    void Add(const Vec3& low, std::span<const std::array<int, 4>> sides, int cut = 0) {
        const int first = mesh.vertexCount();
        // Every call brings eight new vertices. Bricks that touch share places but not numbers, so
        // repeats have to be found by position.
        for (int i = 0; i < 8; ++i) mesh.AddVertex(low + Vec3(i & 1, i >> 1 & 1, i >> 2));
        for (const auto& side : sides) {
            // Starting one corner later swaps the diagonal but keeps the winding: side {0, 1, 3,
            // 2} is cut between 0 and 3 for cut 0, and between 1 and 2 for cut 1.
            const auto corner = [&](int k) { return first + side[(k + cut) % 4]; };
            mesh.AddTriangle(corner(0), corner(1), corner(2));
            mesh.AddTriangle(corner(2), corner(3), corner(0));
            PairFaces(mesh, mesh.faceCount() - 2, mesh.faceCount() - 1);
        }
    }
};

TEST_F(Cleanup, BodiesThatTouchKeepAWallEachAndARepeatedFaceGoes) {
    const auto& sides = Brick::kSides;
    const std::span<const std::array<int, 4>> all = sides;
    for (const int cut : {0, 1}) {
        const auto facesLeft = [&](std::initializer_list<std::pair<Vec3, std::span<const std::array<int, 4>>>> parts) {
            Brick bricks;
            int number = 0;
            // With cut 1 every second part has the other diagonal, so walls that coincide need not
            // consist of the same triangles.
            for (const auto& [low, walls] : parts) bricks.Add(low, walls, number++ % 2 * cut);
            BuildEdgesFromFaces(bricks.mesh);
            state.RemoveDuplicates(bricks.mesh);
            return bricks.mesh.faceCount();
        };
        SCOPED_TRACE(cut);
        EXPECT_EQ(facesLeft({{{0, 0, 0}, all}, {{1, 0, 0}, all}}), 24) << "two bricks";
        EXPECT_EQ(facesLeft({{{0, 0, 0}, all}, {{1, 0, 0}, all}, {{0, 0, 0}, all.subspan(2, 1)}}), 24)
            << "two bricks with a repeated side";
        EXPECT_EQ(facesLeft({{{0, 0, 0}, all}, {{1, 0, 0}, all}, {{1, 1, 0}, all}, {{0, 1, 0}, all}}), 48)
            << "four bricks around an edge";
        EXPECT_EQ(facesLeft({{{0, 0, 0}, all}, {{0, 0, 0}, all}}), 12) << "a brick that is there twice";
        EXPECT_EQ(facesLeft({{{0, 0, 0}, all}, {{1, 1, 0}, all}, {{0, 0, 0}, all}}), 24) << "one that touches another";
        EXPECT_EQ(facesLeft({{{0, 0, 0}, all}, {{1, 0, 0}, all.subspan(4, 1)}}), 12) << "a side drawn from both sides";
        EXPECT_EQ(facesLeft({{{0, 0, 0}, all.subspan(5)}, {{1, 0, 0}, all.subspan(4, 1)}}), 2) << "a sheet";
        // Only the first square is cut alike on both sides.
        const auto front = all.subspan(4, 1), back = all.subspan(5);
        // The fronts cover three squares and the backs the first two again: of ten faces, six must
        // be left.
        EXPECT_EQ(
            facesLeft(
                {{{1, 0, 0}, front}, {{1, 1, 0}, front}, {{0, 0, 0}, back}, {{1, 2, 0}, front}, {{0, 1, 0}, back}}),
            6)
            << "a larger sheet";
    }
}

TEST_F(Cleanup, HalfAQuadBecomesATriangleAndOtherLinksFollow) {
    std::vector<Vec3> positions = kSquare;
    positions.insert(positions.end(), {{2, 0, 0}, {2, 1, 0}});
    Geometry mesh = MakeMesh(positions, {{0, 1, 2}, {0, 1, 2}, {2, 3, 0}, {1, 4, 5}, {5, 2, 1}});
    PairFaces(mesh, 1, 2);
    PairFaces(mesh, 3, 4);
    state.RemoveDuplicates(mesh);

    ASSERT_EQ(mesh.faceCount(), 4);
    EXPECT_EQ(mesh.faces[1].quadHead, QuadHead::First);
    // Face 1 goes, so the old faces 2, 3 and 4 become 1, 2 and 3. The first has lost its other
    // half, and the other two still point at each other, as 4 and 3 counted from 1.
    EXPECT_EQ((Triple{mesh.faces[1].partner, mesh.faces[2].partner, mesh.faces[3].partner}), (Triple{0, 4, 3}));
    EXPECT_EQ(std::pair(mesh.triangleCount, mesh.quadCount), std::pair(2, 1));
}

TEST_F(Cleanup, FindsRepeatsAtTheHubOfALargeFan) {
    // All blades meet in one vertex. Comparing each pair of the 60,000 faces there would take some
    // 1.8 billion steps.
    constexpr int kBlades = 30'000;
    Geometry fan = MakeFan(kBlades, 0);
    for (const auto [a, b, c] : CornersOf(fan)) fan.AddTriangle(c, b, a);
    state.RemoveDuplicates(fan);
    EXPECT_EQ(SizesOf(fan), (Triple{kBlades + 1, 2 * kBlades, kBlades}));
    EXPECT_TRUE(EdgesFollowCorners(fan));
}

TEST(MeshEdges, AreNumberedByFirstUseWithTheLowEndFirst) {
    Geometry mesh = MakeMesh(kSquare, {{0, 1, 2}, {2, 1, 3}, {3, 3, 2}});
    BuildEdgesFromFaces(mesh);
    std::vector<std::pair<int, int>> edges;
    for (const tag_EDGE& edge : mesh.edges) edges.emplace_back(edge.vertex0, edge.vertex1);
    EXPECT_EQ(edges, (decltype(edges){{0, 1}, {1, 2}, {0, 2}, {1, 3}, {2, 3}}));
    EXPECT_EQ(mesh.faces[1].e, (Triple{1, 3, 4}));
    // Corners 3 and 3 make no edge: none is listed for them and the slot holds 0.
    EXPECT_EQ(mesh.faces[2].e, (Triple{0, 4, 4}));

    // Edge k has to join corners k and k + 1, so the shuffled numbers go back to 1, 3, 4.
    mesh.faces[1].e = {4, 1, 3};
    OrderFaceEdges(mesh, mesh.faces[1]);
    EXPECT_EQ(mesh.faces[1].e, (Triple{1, 3, 4}));
}

TEST(MeshEdges, GiveTheCorners) {
    // The end that both edges share becomes the middle corner, whichever way each edge runs.
    // Without a shared end the second edge just gives its first end, and the same edge twice gives
    // no face.
    const std::pair<std::array<int, 4>, Triple> cases[] = {
        {{3, 4, 4, 7}, {3, 4, 7}}, {{4, 3, 4, 7}, {3, 4, 7}}, {{4, 3, 7, 4}, {3, 4, 7}},
        {{3, 4, 7, 4}, {3, 4, 7}}, {{3, 4, 5, 6}, {3, 4, 5}}, {{3, 4, 4, 3}, {0, 0, 0}},
    };
    for (const auto& [ends, corners] : cases) {
        Geometry mesh;
        tag_CONNECT face{.e = {mesh.AddEdge(ends[0], ends[1]), mesh.AddEdge(ends[2], ends[3]), 0}};
        SetFaceCornersFromEdges(mesh, face);
        EXPECT_EQ(face.c, corners) << testing::PrintToString(ends);
    }
}

TEST_F(Cleanup, SplitsARecordByTheLayersOfItsFaces) {
    Geometry mesh = MakeMesh(test::BoxMesh());
    PairFaces(mesh, 0, 1);
    PairFaces(mesh, 2, 3);
    mesh.faces[1].faceLayer = &Layer("C");
    mesh.faces[2].faceLayer = mesh.faces[3].faceLayer = &Layer("B");
    mesh.faces[4].faceLayer = &Layer("A");
    tag_DXF_DATA& record = Add("A", mesh);
    state.SplitRecordByFaceLayer(record);

    std::vector<std::pair<std::string, Triple>> records;
    for (const tag_DXF_DATA& each : model.dxfDataList) {
        records.emplace_back(each.layer()->name(), SizesOf(each));
        EXPECT_TRUE(EdgesFollowCorners(each));
    }
    // The box has 18 edges. Faces 2 and 3 take their diagonal along to B, which leaves 17, whereas
    // the diagonal between 0 and 1 stays because face 0 still uses it.
    EXPECT_EQ(records, (decltype(records){{"B", {4, 5, 2}}, {"C", {3, 3, 1}}, {"A", {8, 17, 9}}}));
    EXPECT_EQ(Layer("B").firstRecord()->quadCount, 1);
    // This was the second half of a quad. Its other half stayed in A, so both are now single
    // triangles.
    EXPECT_EQ(Layer("C").firstRecord()->faces[0].quadHead, QuadHead::First);
    EXPECT_EQ(record.faces[0].partner, 0);
}

}  // namespace
}  // namespace tsrn
