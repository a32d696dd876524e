/*
 * Checks how a height grid is thinned, numbered and written as a mesh, and how the export dialog
 * steers that. The tests build a landscape in the shared g_TsrnBase, queue scripted answers to the
 * dialog, and then start the output through Begin or Tsrn_Write. Answers must be queued before the
 * output starts, because the dialog runs inside that call. Where nothing is queued, the results
 * are those of the interval the dialog proposes. Some tests inspect the LandscapeOutput directly,
 * while others write a mesh and read it back to compare counts, bounds and facing.
 */
#include "io/mesh/landscape_output.h"

#include "core/state.h"
#include "support/library_test.h"
#include "support/model_snapshot.h"
#include "support/sample_landscape.h"
#include "support/scripted_user.h"

namespace tsrn::test {
namespace {

using testing::ElementsAre;

class LandscapeOutputTest : public LibraryTest {
protected:
    // Gives a constant height of 5 with a spacing of 1, so 11 x 11 points span 0 to 10 on both
    // axes.
    static void BuildFlat(int columns, int rows) {
        BuildLandscape(columns, rows, [](int, int) { return 5; }, 1, 1);
    }

    void Choose(std::string interval) {
        // Captures the interval by value, because the script runs after Choose has returned and
        // its parameter is gone.
        user_.dialogs.push_back([=](DialogDriver dialog) {
            dialog.Click(interval);
            dialog.Click("OK");
        });
    }

    // The result is empty when the output is refused, for instance when the grid is over the limit
    // of the format.
    static std::optional<LandscapeOutput> Begin(OutputFormat format = OutputFormat::Wavefront,
                                                DemOutputMode mode = DemOutputMode::Interval) {
        // The format must be set first: BeginLandscapeOutput receives only the mode and takes the
        // format from the shared state.
        g_TsrnBase->outputFormat = format;
        return g_TsrnBase->BeginLandscapeOutput(mode);
    }

    ScriptedUser user_;
};

// With 10 columns and interval 4, the columns 0, 4 and 8 are kept and the last one, 9, is added.
// The 3 rows shrink to the first and the last, which leaves 4 x 2 vertices.
TEST_F(LandscapeOutputTest, KeepsTheLastColumnAndRowAtAnyInterval) {
    BuildFlat(10, 3);
    Choose("4");
    std::vector<std::array<double, 3>> vertices;
    // The numbers belong to the grid and not to the visiting order: counting starts in the
    // southern row, where v is 0, so a walk from the north yields 4 to 7 before 0 to 3. The factor
    // 1.0 makes the number a double, as braces refuse a narrowing conversion.
    Begin()->WriteLandscapeVertices(
        [&](const GridVertex& vertex) { vertices.push_back({1.0 * vertex.number, vertex.position.x, vertex.uv.v}); },
        RowOrder::NorthFirst);
    using V = std::array<double, 3>;
    EXPECT_THAT(vertices, ElementsAre(V{4, 0, 1}, V{5, 4, 1}, V{6, 8, 1}, V{7, 9, 1}, V{0, 0, 0}, V{1, 4, 0},
                                      V{2, 8, 0}, V{3, 9, 0}));
}

TEST_F(LandscapeOutputTest, AMeshFormatGetsTheChosenInterval) {
    // Interval 1 keeps 11 x 11 = 121 vertices and 10 x 10 x 2 = 200 triangles. Interval 4 keeps
    // columns and rows 0, 4, 8 and 10, so 16 vertices and 3 x 3 x 2 = 18 triangles.
    for (const auto& [interval, vertices, triangles] : {std::tuple{"1", 121, 200}, {"4", 16, 18}}) {
        BuildFlat(11, 11);
        Choose(interval);
        Tsrn_Write(TSRN_WRITE_WAVEFRONT, Path("land.obj").c_str(), 1);
        ASSERT_EQ(Tsrn_Read(TSRN_READ_WAVEFRONT, Path("land.obj").c_str(), 1), 1);
        const LayerSnapshot land = Snapshot().layers.at(0);
        EXPECT_EQ(land.meshVertexCount, vertices);
        EXPECT_EQ(std::ssize(land.triangles), triangles);
        // Both intervals must give the same extent, which fails if the last row or column gets
        // lost in the thinning.
        EXPECT_TRUE(HasBounds(land, {0, 0, 5}, {10, 10, 5}));
        EXPECT_TRUE(Near(land.facing(), {0, 0, 100}));
    }
}

TEST_F(LandscapeOutputTest, ATileComesBackFromEveryMeshFormat) {
    constexpr int kSide = 11;
    std::string tile;
    // Heights are 16-bit values with the high byte first, and they count from 0 to 120, so a low
    // byte is enough. Going one cell east adds 1 and one row south adds 11. The initializer list
    // keeps the zero byte, which a C string would end at.
    for (int cell = 0; cell < kSide * kSide; ++cell) tile += {'\0', static_cast<char>(cell)};
    const std::string tilePath = WriteFile("N10E010.hgt", tile);
    const std::tuple<int, int, const char*> formats[] = {
        {TSRN_WRITE_DXF, TSRN_READ_DXF, "a.dxf"},
        {TSRN_WRITE_IMAGINE2, TSRN_READ_IMAGINE, "a.iob"},
        {TSRN_WRITE_LIGHTWAVE1, TSRN_READ_LIGHTWAVE, "a.lwo"},
        {TSRN_WRITE_LIGHTWAVE2, TSRN_READ_LIGHTWAVE, "b.lwo"},
        {TSRN_WRITE_MODO, TSRN_READ_MODO, "a.lxo"},
        {TSRN_WRITE_VIDEOSCAPE, TSRN_READ_VIDEOSCAPE, "a.geo"},
        {TSRN_WRITE_SCULPT, TSRN_READ_SCULPT, "a.scene"},
        {TSRN_WRITE_3D_STUDIO_BINARY, TSRN_READ_3D_STUDIO, "a.3ds"},
        {TSRN_WRITE_TRUESPACE_BINARY, TSRN_READ_TRUESPACE, "a.cob"},
        {TSRN_WRITE_WAVEFRONT, TSRN_READ_WAVEFRONT, "a.obj"},
        {TSRN_WRITE_STL_BINARY, TSRN_READ_STL, "a.stl"},
        {TSRN_WRITE_VRML1, TSRN_READ_VRML, "a.wrl"},
        {TSRN_WRITE_VRML2, TSRN_READ_VRML, "b.wrl"},
        {TSRN_WRITE_REALIMATION, TSRN_READ_REALIMATION, "a.rbs"},
        {TSRN_WRITE_LIGHTSCAPE, TSRN_READ_LIGHTSCAPE, "a.lp"},
        {TSRN_WRITE_3D_METAFILE_BINARY, TSRN_READ_3D_METAFILE, "a.3dmf"},
        {TSRN_WRITE_XGL, TSRN_READ_XGL, "a.xgl"},
        {TSRN_WRITE_COLLADA, TSRN_READ_COLLADA, "a.dae"},
        {TSRN_WRITE_STK, TSRN_READ_STK, "a.mdl"},
        {TSRN_WRITE_CABLEMOD, TSRN_READ_CABLEMOD, "a.xml"},
    };
    for (const auto& [write, read, name] : formats) {
        SCOPED_TRACE(name);
        // The tile is read again for each format, because reading the mesh back replaces the
        // landscape.
        ASSERT_EQ(Tsrn_Read(TSRN_READ_SRTM, tilePath.c_str(), 1), 1);
        const Bounds bounds = Snapshot().bounds();
        Tsrn_Write(write, Path(name).c_str(), 1);
        EXPECT_EQ(Tsrn_Read(read, Path(name).c_str(), 1), 1);
        const ModelSnapshot land = Snapshot();
        // The 11 x 11 points give 10 x 10 cells of two triangles, so no thinning took place.
        EXPECT_EQ(land.triangles.size(), 200);
        EXPECT_TRUE(HasBounds(land, bounds.low, bounds.high, 0.01));
        // It rises to the east and the south, so it looks up and to the north-west.
        const Point facing = land.facing();
        EXPECT_TRUE(facing[0] < 0 && facing[1] > 0 && facing[2] > 0) << testing::PrintToString(facing);
    }
}

// Formats that describe faces by their edges rely on EdgesOfCell returning positions in the
// sequence that WriteLandscapeEdges produces. The edges are collected first and then looked up
// from each cell.
TEST_F(LandscapeOutputTest, CellsNameTheEdgesOfTheEdgeStream) {
    BuildSlope();
    const LandscapeOutput grid = Begin().value();
    for (const Diagonals diagonals : {Diagonals::With, Diagonals::Without}) {
        std::vector<std::pair<int, int>> edges;
        grid.WriteLandscapeEdges(diagonals, [&](int a, int b) { edges.emplace_back(a, b); });
        ASSERT_EQ(std::ssize(edges), grid.edgeCount(diagonals));
        int cells = 0;
        grid.WriteLandscapeFaces([&](const GridCell& cell) {
            // Edges run from west to east and from south to north, and the diagonal from
            // north-west to south-east. Swapping the two ends would break these comparisons.
            const CellEdges of = grid.EdgesOfCell(cell.column, cell.row, diagonals);
            // Cells must arrive in the order of their numbers, starting at 0. The counter also
            // feeds the total check after the walk.
            EXPECT_EQ(cell.number, cells++);
            EXPECT_EQ(edges.at(of.south), std::pair(cell.sw.number, cell.se.number));
            EXPECT_EQ(edges.at(of.north), std::pair(cell.nw.number, cell.ne.number));
            EXPECT_EQ(edges.at(of.west), std::pair(cell.sw.number, cell.nw.number));
            EXPECT_EQ(edges.at(of.east), std::pair(cell.se.number, cell.ne.number));
            // The test for Without comes first, so that the diagonal index is not looked up when
            // the stream holds no diagonals.
            EXPECT_TRUE(diagonals == Diagonals::Without ||
                        edges.at(of.diagonal) == std::pair(cell.nw.number, cell.se.number));
            EXPECT_GT(cell.Normal().z, 0.9);
        });
        EXPECT_EQ(cells, 6);
    }
}

// With 2 columns, the number of rows decides. 601 rows still get interval 1 and 602 rows get 2.
// The proposal need not be the smallest that would do: 3601 rows get 8, although 6 would already
// bring them down to 601.
TEST_F(LandscapeOutputTest, ProposesAnIntervalByTheLongerSide) {
    for (const auto& [side, step] : {std::pair{601, 1}, {602, 2}, {1201, 2}, {2402, 4}, {3601, 8}, {4805, 10}}) {
        BuildFlat(2, side);
        EXPECT_EQ(Begin()->step(), step) << side;
    }
}

TEST_F(LandscapeOutputTest, TheDialogCountsAndRefusesAPickThatIsTooLarge) {
    BuildFlat(20, 300);
    user_.dialogs = {[](DialogDriver dialog) {
        EXPECT_EQ(dialog.Text("Total Count"), "6,000");
        // The byte order choice belongs to the binary elevation output, so it stays hidden in the
        // interval mode.
        EXPECT_FALSE(dialog.IsVisible("Motorola"));
        dialog.Click("Pick -->");
        // Interval 6 on 20 columns keeps 0, 6, 12, 18 and the last one, 19, hence 5.
        dialog.Enter("PickValue", "6");
        EXPECT_EQ(dialog.Text("East2"), "5");
        // The counts after entering 7 are those of interval 10. Columns 0, 10 and 19 make 3, and
        // rows 0 to 290 plus 299 make 31. The edges are 2 x 31 + 3 x 30 + 2 x 30 = 212, and the
        // triangles 2 x 2 x 30 = 120.
        dialog.Enter("PickValue", "7");
        EXPECT_THAT(
            (std::array{dialog.Text("East2"), dialog.Text("North2"), dialog.Text("Edges"), dialog.Text("Triangles")}),
            ElementsAre("3", "31", "212", "120"));
        dialog.Type("UTM X", "1234");
        dialog.Click("OK");
    }};
    EXPECT_EQ(Begin()->step(), 10);
    // Holds only after Begin has run, since the coordinate reaches the model through the dialog.
    EXPECT_EQ(g_TsrnBase->model().landscape.utmX, 1234);
}

TEST_F(LandscapeOutputTest, TheDialogStaysWhileTheGridIsOverTheLimit) {
    // 200 x 200 gives 40,000 points, more than the 32,767 named in the message.
    BuildFlat(200, 200);
    Tsrn_WriteFlag(26, 0);
    EXPECT_FALSE(Begin(OutputFormat::Dxf));
    EXPECT_TRUE(g_TsrnBase->Failed());
    EXPECT_THAT(user_.messages, ElementsAre("Write DEM: Landscape is too large to save.\nLimit for DXF POLYFACE is\n"
                                            "Maximum Points:  32,767\nSelect a larger 'Vertex Interval'."));

    // Clears the failure recorded by the first attempt before the second one starts.
    g_TsrnBase->ResetErrors();
    user_.dialogs = {[](DialogDriver dialog) {
        // The first OK must not close the dialog, because the interval still leaves too many
        // points. Interval 2 keeps 0, 2, up to 198 and the last one, 199, which is 101 per side
        // and 10,201 in total.
        dialog.Click("OK");
        EXPECT_TRUE(dialog.IsOpen());
        dialog.Click("2");
        dialog.Click("OK");
    }};
    EXPECT_EQ(Begin(OutputFormat::Dxf)->vertexCount(), 101 * 101);
}

TEST_F(LandscapeOutputTest, TheBinaryVariantAsksForTheLayout) {
    BuildSlope();
    // Reuses the helper for a button that is no interval: Motorola stands for the high byte first.
    Choose("Motorola");
    ASSERT_TRUE(Begin(OutputFormat::DemBinary, DemOutputMode::BinaryElevations));
    EXPECT_TRUE(g_TsrnBase->binaryDemLayout.bigEndian);
}

}  // namespace
}  // namespace tsrn::test
