/*
 * Checks the parts from which drawings are put together: grids joined up from numbered vertices,
 * the axes that belong to an extrusion direction, outlines relieved of needless points, and the
 * store that joins the pieces of an entity. Expected values are counts and coordinates that can be
 * worked out by hand.
 */
#include <gmock/gmock.h>

#include "core/matrix.h"
#include "processing/drawing/mesh_grid.h"
#include "processing/drawing/object_axes.h"
#include "processing/drawing/outline_thinning.h"
#include "processing/drawing/record_store.h"

namespace tsrn::test {
namespace {

using testing::ElementsAre;

Geometry ChainOf(std::initializer_list<Vec3> points, ChainEnds ends) {
    Geometry outline;
    for (const Vec3& point : points) outline.AddVertex(point);
    BuildChain(outline, ends);
    return outline;
}

Geometry Grid(GridTopology grid, GridClosure closure) {
    Geometry mesh;
    // The vertices need only exist: BuildMeshGrid is given their number, and these tests look at
    // edges and faces rather than positions.
    mesh.vertices.Resize(grid.vertexCount());
    BuildMeshGrid(mesh, grid, closure);
    return mesh;
}

TEST(MeshGrid, ClosuresAddTheirEdgesAndFaces) {
    // An open 4 by 3 grid has 6 cells, so 12 faces, and 9 + 8 sides plus 6 diagonals make 23
    // edges. Closed both ways it has 12 cells with 3 edges each. The capped tube is a closed
    // surface of 20 vertices: 3 * 20 - 6 = 54 edges and 2 * 20 - 4 = 36 faces. A closure without a
    // name counts as open.
    const std::tuple<GridTopology, GridClosure, int, int> cases[] = {
        {{4, 3}, GridClosure::Open, 23, 12},    {{4, 3}, GridClosure::Rows, 30, 18},
        {{4, 3}, GridClosure::Columns, 28, 16}, {{4, 3}, GridClosure::Both, 36, 24},
        {{4, 3}, GridClosure{20}, 23, 12},      {{5, 4}, GridClosure::CappedTube, 54, 36},
        {{4, 1}, GridClosure::Open, 3, 0},      {{0, 3}, GridClosure::Both, 0, 0}};
    for (const auto& [grid, closure, edges, faces] : cases) {
        const Geometry mesh = Grid(grid, closure);
        EXPECT_EQ(mesh.edgeCount(), edges);
        EXPECT_EQ(mesh.faceCount(), faces);
    }
    // Face 12 is the first that the closure adds. It shares edge 20 with the open grid and brings
    // the new edges 23 and 24.
    EXPECT_THAT(Grid({4, 3}, GridClosure::Rows).faces[12].e, ElementsAre(20, 23, 24));
}

TEST(MeshGrid, ATorusRunsAlongEveryEdgeOnceEachWay) {
    std::set<std::pair<int, int>> steps;
    for (const tag_CONNECT& face : Grid({4, 3}, GridClosure::Both).faces) {
        // Inserting fails if two faces run along an edge in the same direction. With the loop
        // below, this proves the surface closed and wound one way.
        for (int k = 0; k < 3; ++k) EXPECT_TRUE(steps.emplace(face.c[k], face.c[(k + 1) % 3]).second);
    }
    for (const auto& [from, to] : steps) EXPECT_TRUE(steps.contains({to, from}));
}

TEST(ObjectAxes, FollowTheArbitraryAxisRule) {
    // The length of the direction does not matter, and a zero direction counts as z. For (1, 0, 0)
    // the axes are y, z and x, which takes (1, 2, 3) to (3, 1, 2).
    const std::pair<Vec3, Vec3> cases[] = {
        {{0, 0, 2}, {1, 2, 3}}, {{0, 0, 0}, {1, 2, 3}}, {{0, 0, -1}, {-1, 2, -3}}, {{1, 0, 0}, {3, 1, 2}}};
    for (const auto& [extrusion, expected] : cases) EXPECT_EQ(ArbitraryAxes(extrusion) * (Vec3{1, 2, 3}), expected);
}

TEST(OutlineThinning, DropsStraightCornersButNoEnd) {
    // (1, 0, 0) and (0, 1, 0) lie on straight sides; the second is the last point, so the side
    // that closes the outline has to be looked at too.
    Geometry square = ChainOf({{0, 0, 0}, {1, 0, 0}, {2, 0, 0}, {2, 2, 0}, {0, 2, 0}, {0, 1, 0}}, ChainEnds::Closed);
    Geometry twin = square;
    SimplifyOutline(square, &twin);
    EXPECT_EQ(square.vertexCount(), 4);
    EXPECT_EQ(square.edgeCount(), 4);
    EXPECT_EQ(twin.vertexCount(), 4);

    Geometry line = ChainOf({{0, 0, 0}, {1, 0, 0}, {2, 0, 0}, {3, 0, 0}, {4, 0, 0}}, ChainEnds::Open);
    Geometry shuffled = line;
    SimplifyOutline(line);
    EXPECT_EQ(line.edgeCount(), 1);
    EXPECT_EQ(line.vertices[1].position.x, 4);

    // Edge 1 now leads to vertex 3 while edge 2 still starts at 2. Such a broken chain is left as
    // it is.
    shuffled.edges[1].vertex1 = 3;
    SimplifyOutline(shuffled);
    EXPECT_EQ(shuffled.vertexCount(), 5);
}

TEST(RecordStore, KeepsTheFirstPieceFirstAndTheOthersNewestFirst) {
    RecordList records;
    RecordStore store(records, RecordStore::Order::OldestFirst);
    for (const Geometry& piece :
         {ChainOf({{0, 0, 0}, {1, 0, 0}}, ChainEnds::Open), ChainOf({{2, 0, 0}, {3, 0, 0}, {4, 0, 0}}, ChainEnds::Open),
          ChainOf({{5, 0, 0}, {6, 0, 0}}, ChainEnds::Open)}) {
        tag_DXF_DATA work;
        work.geometry() = piece;
        store.StoreEntityRecord(work, {.kind = PieceKind::Lines});
    }
    store.MergeDxfMeshes();
    const Geometry& merged = *records.first();
    std::vector<double> ends;
    for (const tag_EDGE& edge : merged.edges) {
        for (const int vertex : {edge.vertex0, edge.vertex1}) ends.push_back(merged.vertices[vertex].position.x);
    }
    // The first piece runs from 0 to 1, then comes the third from 5 to 6, and the second with its
    // two edges is last.
    EXPECT_THAT(ends, ElementsAre(0, 1, 5, 6, 2, 3, 3, 4));
}

}  // namespace
}  // namespace tsrn::test
