/*
 * Turns meshes into regular height grids and checks the result as a landscape, a grid mesh, a
 * solid, a point file and a cloud. Each test adds its meshes, ends the transfer, sets numbered
 * options and calculates the grid before it converts; the conversion takes no spacing of its own
 * and relies on that calculation. The counts and sizes that the calculation fills in are kept in
 * the fixture, where the later checks read them. Options stay set from one conversion to the next
 * within a test.
 */
#include "core/state.h"
#include "support/library_test.h"
#include "support/model_snapshot.h"

namespace tsrn::test {
namespace {

using testing::Each;
using testing::ElementsAre;

class MeshToLandscapeTest : public LibraryTest {
protected:
    /// From (1, 2, 3) to (5, 6, 3), with its tip at (3, 4, 7).
    static void BuildPyramid() {
        AddMesh("Pyramid", {.vertices = {{1, 2, 3}, {5, 2, 3}, {5, 6, 3}, {1, 6, 3}, {3, 4, 7}},
                            .faces = {{1, 0, 4}, {2, 1, 4}, {3, 2, 4}, {0, 3, 4}}});
        Tsrn_TransferDone();
    }

    int Calculate(double dx, double dy) {
        return Tsrn_Calculate_Mesh_To_Landscape(dx, dy, counts_.data(), sizes_.data());
    }

    // The options are written first because the calculation already depends on them: it reports a
    // stretched last step for some. ASSERT_EQ leaves just this helper when it fails, not the test
    // that called it.
    void Convert(std::initializer_list<std::pair<int, int>> options, double spacing = 1) {
        for (const auto& [number, value] : options) Tsrn_WriteFlag(number, value);
        ASSERT_EQ(Calculate(spacing, spacing), 1);
        Tsrn_Convert_Mesh_To_Landscape(Path("points.xyz").c_str(), 0, -2);
    }

    // Needs a preceding Calculate for the number of columns, and a conversion whose result is a
    // landscape. It uses EXPECT_EQ because ASSERT_EQ cannot be used in a function that returns a
    // value.
    std::vector<float> Heights(int row) const {
        std::vector<float> heights(counts_[0]);
        for (int column = 0; column < counts_[0]; ++column)
            EXPECT_EQ(Tsrn_GetDemHeight(column, row, &heights[column]), 1);
        return heights;
    }

    std::array<int, 5> counts_{};
    std::array<double, 4> sizes_{};
};

TEST_F(MeshToLandscapeTest, LaysTheGridOverTheMeshes) {
    AddMesh("Slab", BoxMesh({1, 2, 3}, {11.5, 7, 4}));
    AddCloud("Ignored", {{99, 99, 99}});
    Tsrn_TransferDone();
    std::array<double, 9> extents{};
    ASSERT_EQ(Tsrn_Get_Mesh_To_Landscape_Size(extents.data()), 1);
    // Minimum, maximum and extent for each axis in turn. The cloud's point at 99 must not widen
    // them.
    EXPECT_THAT(extents, ElementsAre(1, 11.5, 10.5, 2, 7, 5, 3, 4, 1));

    ASSERT_EQ(Calculate(1, 1), 1);
    // Columns, rows, points, edges and faces: 10 by 5 cells make 100 triangles, whose edges are 10
    // * 6 + 11 * 5 + 50 diagonals = 165.
    EXPECT_THAT(counts_, ElementsAre(11, 6, 66, 165, 100));
    EXPECT_THAT(sizes_, ElementsAre(10, 5, 1, 1));
    // 6 exceeds the depth of 5, though not the width, and 1e-5 would need some 5e11 points.
    // Multiplying makes NAN a double, as the list needs one type. A refusal also clears the counts
    // of the successful call above.
    for (const double spacing : {0.0, -1.0, 6.0, 1e-5, 1e-300, 1.0 * NAN}) {
        EXPECT_EQ(Calculate(spacing, spacing), 0) << spacing;
        EXPECT_THAT(counts_, Each(0));
    }

    Convert({{170, 1}, {172, 2}});
    // The last column is moved out to the edge of the mesh, so its step is 1.5 and not 1, and the
    // width is the full 10.5.
    EXPECT_THAT(sizes_, ElementsAre(10.5, 5, 1.5, 1));
    EXPECT_TRUE(HasBounds(Snapshot(), {1, 2, 4}, {11.5, 7, 4}));
    EXPECT_TRUE(Near(Snapshot().facing(), {0, 0, 52.5}));
}

TEST_F(MeshToLandscapeTest, EachPointTakesTheHighestSurface) {
    AddMesh("Roof", {.vertices = {{1, 4, 6}, {2, 4, 6}, {1, 5, 6}}, .faces = {{0, 2, 1}}});
    AddMesh("Wall", {.vertices = {{7, 2, 9}, {7, 6, 5}, {7, 6, 3}}, .faces = {{0, 1, 2}}});
    // Comes last because it ends the transfer for the roof and the wall too.
    BuildPyramid();
    Convert({{172, 1}});
    // The column at x = 6 meets no mesh and takes the lowest height, 3. The wall is vertical and
    // has no area seen from above, but its upper edge counts: 9, 8 and 7 as y grows.
    EXPECT_THAT(Heights(0), ElementsAre(3, 3, 3, 3, 3, 3, 9));
    EXPECT_THAT(Heights(1), ElementsAre(3, 5, 5, 5, 3, 3, 8));
    // The roof at 6 hides the pyramid's 3 and 5 in the first two columns; then the tip at 7 is
    // higher.
    EXPECT_THAT(Heights(2), ElementsAre(6, 6, 7, 5, 3, 3, 7));
    // After this conversion there is no mesh left to calculate from. Where the pyramid is kept, as
    // in the last test, the calculation can be repeated.
    EXPECT_EQ(Calculate(1, 1), 0);
}

TEST_F(MeshToLandscapeTest, LeavesNoPinholesBetweenSkewFaces) {
    Mesh sheet = GridMesh(30, 30);
    for (Point& p : sheet.vertices) {
        const bool inner = p[0] > 0 && p[0] < 30 && p[1] > 0 && p[1] < 30;
        // Moves the inner points to skew the faces; the border stays, and with it the extent of
        // the grid.
        if (inner) p = {p[0] + 0.3 * std::sin(p[1] * 7), p[1] + 0.1 * std::round(2 * std::cos(p[0] * 3)), 0};
        // Set after the move, so every vertex lies on one plane and the expected height is exact
        // wherever a face is hit: x = 0.25 * column and 2 * y = 0.5 * row. A missed point would
        // show up as a lower height.
        p[2] = 50 + p[0] + 2 * p[1];
    }
    AddMesh("Sheet", sheet);
    Tsrn_TransferDone();
    Convert({{172, 1}}, 0.25);
    for (int row = 0; row < counts_[1]; ++row) {
        const std::vector<float> heights = Heights(row);
        for (int column = 0; column < counts_[0]; ++column) {
            ASSERT_NEAR(heights[column], 50 + 0.25 * column + 0.5 * row, 1e-3) << column << ", " << row;
        }
    }
}

TEST_F(MeshToLandscapeTest, ASpacingThatDividesTheMeshLeavesNoCliffAtItsEnd) {
    // Three times a third of 3.9 is rounded to a little more.
    AddMesh("Slab", BoxMesh({0, 0, 0}, {3.9, 3.9, 1}));
    Tsrn_TransferDone();
    Convert({{172, 1}}, 3.9 / 3);
    // The last row and column must still find the top at 1 and not fall to the box's floor at 0.
    EXPECT_THAT(Heights(3), ElementsAre(1, 1, 1, 1));
}

TEST_F(MeshToLandscapeTest, ALandscapeIsNotStretched) {
    AddMesh("Slope",
            {.vertices = {{0, 0, 0}, {3.5, 0, 3.5}, {3.5, 2.5, 3.5}, {0, 2.5, 0}}, .faces = {{0, 2, 1}, {0, 3, 2}}});
    Tsrn_TransferDone();
    Convert({{170, 1}, {171, 1}, {172, 1}});
    // The last column stays at x = 3 with height 3. Stretched to the edge at 3.5, as in the first
    // test, it would read 3.5.
    for (const int row : {0, 2}) EXPECT_THAT(Heights(row), ElementsAre(0, 1, 2, 3));
}

TEST_F(MeshToLandscapeTest, ClosesTheGridIntoASolidThatIsNotScaledAgain) {
    BuildPyramid();
    g_TsrnBase->SetReaderKind(InputFormat::Stl);
    // Set once the pyramid has been read. The bounds below must not be ten times as large.
    g_TsrnBase->readScale = 10;
    Convert({{172, 2}, {175, 1}, {176, 1}});
    const LayerSnapshot solid = SnapshotLayer("Pyramid");
    // A spacing of 1 over 4 by 4 gives 25 points, once on top and once on the base.
    EXPECT_EQ(solid.meshVertexCount, 2 * 25);
    EXPECT_TRUE(HasBounds(solid, {1, 2, 1}, {5, 6, 7}));
    EXPECT_EQ(Tsrn_Check_For_Watertight_Meshes(), 1);
    // The base lies 2 below the lowest height of 3, which makes a block of 2 * 16. The sampled
    // pyramid adds eight inner points of 2 and the tip of 4, 20 in all.
    EXPECT_NEAR(solid.volume(), 2 * 16 + 20, kTolerance);
    ASSERT_TRUE(solid.hasUvs);
    for (const Triangle& triangle : solid.triangles) {
        for (const Corner& corner : triangle) {
            EXPECT_TRUE(Near(corner.uv, {float(corner.position[0] - 1) / 4, float(corner.position[1] - 2) / 4}));
        }
    }
}

TEST_F(MeshToLandscapeTest, DropsTheLowFacesBeforeItClosesTheSolid) {
    using enum MeshToLandscapeOptions::DropMode;
    // Over 4 by 1, a plain at height 0 and then a ramp from x = 2 up to height 2.
    const auto convert = [&](MeshToLandscapeOptions::DropMode mode, bool drop, double baseDepth) {
        Tsrn_Clear();
        AddMesh("Shore", {.vertices = {{0, 0, 0}, {0, 1, 0}, {2, 0, 0}, {2, 1, 0}, {4, 0, 2}, {4, 1, 2}},
                          .faces = {{0, 1, 2}, {1, 3, 2}, {2, 3, 4}, {3, 5, 4}}});
        Tsrn_TransferDone();
        g_TsrnBase->options.meshToLandscape = {.result = MeshToLandscapeOptions::Result::GridMesh,
                                               .dropLowFaces = drop,
                                               .makeSolid = true,
                                               .dropMode = mode};
        Calculate(1, 1);
        Tsrn_Convert_Mesh_To_Landscape(nullptr, 1.5, baseDepth);
        return Snapshot();
    };
    // Both the mode and the switch are needed to drop faces: here the mode keeps all, and in the
    // next line the switch is off.
    EXPECT_TRUE(HasBounds(convert(KeepAll, true, 0), {0, 0, 0}, {4, 1, 2}));
    EXPECT_TRUE(HasBounds(convert(DropBelow, false, 0), {0, 0, 0}, {4, 1, 2}));
    EXPECT_TRUE(HasBounds(convert(DropSeaLevel, true, 0), {2, 0, 0}, {4, 1, 2}));
    // The ramp is cut at 1.5: the point at x = 3, whose height is 1, is raised to it.
    EXPECT_TRUE(HasBounds(convert(DropBelow, true, 0), {3, 0, 1.5}, {4, 1, 2}));
    // The base is 1 below the lowest remaining height, at 0.5. Over an area of 1 the top averages
    // 1.75, which leaves 1.25.
    EXPECT_NEAR(convert(DropBelow, true, 1).volume(), 1.25, kTolerance);
    EXPECT_EQ(Tsrn_Check_For_Watertight_Meshes(), 1);
}

TEST_F(MeshToLandscapeTest, WritesThePointsAndKeepsThemAsACloud) {
    BuildPyramid();
    // The factor 10 belongs to this file; the points written next must be unscaled.
    Tsrn_Write(TSRN_WRITE_STL_ASCII, Path("scaled.stl").c_str(), 10);
    Convert({{177, 1}}, 4);
    EXPECT_EQ(ReadFile("points.xyz"), "1.0 2.0 3.0\r\n5.0 2.0 3.0\r\n1.0 6.0 3.0\r\n5.0 6.0 3.0\r\n");
    Convert({{165, 2}, {168, 1}, {169, 1}}, 4);
    // The axes are turned: (1, 2, 3) is written as x, z, -y.
    EXPECT_THAT(ReadFile("points.xyz"), testing::StartsWith("X1.0\tY3.0\tZ-2.0\r\n"));
    Convert({{162, 1}, {163, 1}}, 4);
    // Big-endian floats, 1 and the start of 3: the turned axes are still in force. The length is
    // given because the text contains zero bytes.
    EXPECT_EQ(ReadFile("points.xyz").substr(0, 6), std::string("\x3F\x80\0\0\x40\x40", 6));
    Convert({{164, 1}, {173, 1}}, 2);
    EXPECT_EQ(ReadFile("points.xyz").size(), 9 * 3 * sizeof(double));

    const ModelSnapshot model = Snapshot();
    EXPECT_EQ(model.layer("Pyramid").triangles.size(), 4u);
    // Point 4 is the middle of 3 by 3, the tip, and the cloud has it with its axes unturned.
    EXPECT_TRUE(Near(model.layer("DEM_PointCloud").points.at(4), {3, 4, 7}));
}

}  // namespace
}  // namespace tsrn::test
