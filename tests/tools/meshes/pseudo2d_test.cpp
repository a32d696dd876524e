/*
 * Gives an open surface a thickness and checks that the solid can be redone, undone or aborted
 * with the surface intact. The fixture keeps a snapshot of a grid of 4 by 3 cells, starts the tool
 * and then chooses the layer, before a test extrudes or turns the view. Redo replaces the last
 * solid instead of adding to it, and Stop leaves the result in world axes.
 */
#include "core/state.h"
#include "sphere_mesh.h"
#include "support/library_test.h"
#include "support/model_snapshot.h"
#include "support/scripted_user.h"

namespace tsrn::test {
namespace {

class Pseudo2dTest : public LibraryTest {
protected:
    Pseudo2dTest() {
        BuildMesh(GridMesh(4, 3));
        surface = Snapshot();
        EXPECT_TRUE(Tsrn_ExtrudePseudo2D_Start());
        EXPECT_TRUE(Tsrn_ExtrudePseudo2D_SetLayer("mesh"));
    }

    static Point Angles() {
        Point angles{};
        Tsrn_ExtrudePseudo2D_GetRotateAngles(&angles[0], &angles[1], &angles[2]);
        return angles;
    }

    ModelSnapshot surface;
};

TEST_F(Pseudo2dTest, ExtrudesRedoesAndUndoes) {
    const auto [low, high] = surface.bounds();
    Tsrn_ExtrudePseudo2D_Extrude(TSRN_PSEUDO2D_FOLLOW, 2, 0);
    // The second skin doubles the grid's 5 * 4 = 20 vertices; the volume is 12 cells times 2.
    EXPECT_EQ(SnapshotLayer("Mesh").meshVertexCount, 40);
    EXPECT_EQ(Tsrn_Check_For_Watertight_Meshes(), 1);
    EXPECT_NEAR(Snapshot().volume(), 24, kTolerance);

    Tsrn_ExtrudePseudo2D_Redo(TSRN_PSEUDO2D_FLAT_BOTTOM, -1, 0);
    const ModelSnapshot solid = Snapshot();
    EXPECT_TRUE(HasBounds(solid, {0, 0, low[2] - 1}, high));
    EXPECT_GT(solid.volume(), 12);
    const auto onBase = [base = low[2] - 1](const Triangle& triangle) {
        return std::ranges::all_of(triangle, [&](const Corner& c) { return c.position[2] < base + kTolerance; });
    };
    EXPECT_EQ(std::ranges::count_if(solid.triangles, onBase), 24);
    EXPECT_EQ(Tsrn_ExtrudePseudo2D_GetTypeFlag(), TSRN_PSEUDO2D_FLAT_BOTTOM);
    EXPECT_EQ(Tsrn_ExtrudePseudo2D_GetThickness(), -1);

    Tsrn_ExtrudePseudo2D_Undo();
    EXPECT_TRUE(SameGeometry(Snapshot(), surface));
}

TEST_F(Pseudo2dTest, RedoesASolidWhoseSkinsHadMerged) {
    Tsrn_ExtrudePseudo2D_Extrude(TSRN_PSEUDO2D_FOLLOW, 0, 0);
    EXPECT_TRUE(Near(Snapshot().facing(), surface.facing()));
    // A thickness of 0 had put both skins in one place, and the redo must part them again: 12 * 3
    // = 36, shifted up by 1.
    Tsrn_ExtrudePseudo2D_Redo(TSRN_PSEUDO2D_FOLLOW, -3, 1);
    Tsrn_ExtrudePseudo2D_Stop();
    EXPECT_NEAR(Snapshot().volume(), 36, kTolerance);
    EXPECT_NEAR(Snapshot().bounds().high[2], surface.bounds().high[2] + 1, kTolerance);
}

TEST_F(Pseudo2dTest, WorksInTheMarkedPlaneAndEndsInTheWorld) {
    // The angles read back within one turn, in whole degrees and with the sign changed: 725.25
    // becomes 5.25, then 5 and -5; -400 becomes -40, then 40; infinity becomes 0.
    Tsrn_ExtrudePseudo2D_SetRotateAngles(0, 725.25, -400, INFINITY);
    Tsrn_ExtrudePseudo2D_Mark();
    EXPECT_EQ(Angles(), (Point{-5, 40, 0}));
    Tsrn_ExtrudePseudo2D_Clear();
    EXPECT_TRUE(SameGeometry(Snapshot(), surface, {.tolerance = 0}));

    Tsrn_RotateCamera(0, 0, 0, 0);
    Tsrn_ExtrudePseudo2D_SetRotateAngles(0, 30, 0, 0);
    std::array<double, 6> extents{};
    Tsrn_ExtrudePseudo2D_Get_Mesh_Size(extents.data());
    EXPECT_GT(extents[5] - extents[2], 1);
    Tsrn_ExtrudePseudo2D_Extrude(TSRN_PSEUDO2D_FOLLOW, 2, 0);
    Tsrn_MirrorObjectX();
    Tsrn_ExtrudePseudo2D_Stop();
    const auto [low, high] = surface.bounds();
    // A thickness of 2 along the tilted axis adds 2 * sin(30) = 1 to y, from 3 to 4, and 2 *
    // cos(30) = sqrt(3) to z.
    EXPECT_TRUE(HasBounds(Snapshot(), low, {4, 4, high[2] + std::sqrt(3)}));
    EXPECT_GT(Snapshot().volume(), 1);
}

TEST_F(Pseudo2dTest, AnAbortAtAnyPointBringsTheSurfaceBack) {
    ScriptedUser user;
    // escapeAtCheck is back at 0 once the escape has been used. The loop ends when the extrusion
    // makes fewer checks than that number, so it completes and the surface differs.
    for (int check = 1; user.escapeAtCheck == 0; ++check) {
        user.escapeAtCheck = check;
        Tsrn_ExtrudePseudo2D_Extrude(TSRN_PSEUDO2D_FOLLOW, 2, 0);
        EXPECT_EQ(static_cast<bool>(SameGeometry(Snapshot(), surface)), user.escapeAtCheck == 0) << check;
        Tsrn_ExtrudePseudo2D_Undo();
    }
}

TEST_F(Pseudo2dTest, EachLayerKeepsItsOwnView) {
    const auto turn = [] { return g_TsrnBase->model().currentCamera().angles; };
    Tsrn_CreateLayer("Other");
    Tsrn_RotateCamera(0, 10, 0, 20);
    const Vec3 first = turn();
    ASSERT_TRUE(Tsrn_ExtrudePseudo2D_SetLayer("Other"));
    Tsrn_RotateCamera(0, 40, 0, 50);
    const Vec3 second = turn();
    Tsrn_ExtrudePseudo2D_SetLayer("Mesh");
    EXPECT_EQ(turn(), first);
    Tsrn_ExtrudePseudo2D_SetLayer("Other");
    EXPECT_EQ(turn(), second);
}

TEST_F(Pseudo2dTest, LeavesTheNextModelAlone) {
    EXPECT_FALSE(Tsrn_ExtrudePseudo2D_Start());
    Tsrn_ExtrudePseudo2D_SetRotateAngles(0, 30, 0, 0);
    Tsrn_Clear();
    BuildBox();
    EXPECT_EQ(Tsrn_ExtrudePseudo2D_GetTypeFlag(), -1);
    // Clearing the model doesn't end the tool, so the first Stop still succeeds; it must not turn
    // the new box.
    EXPECT_TRUE(Tsrn_ExtrudePseudo2D_Stop());
    EXPECT_FALSE(Tsrn_ExtrudePseudo2D_Stop());
    EXPECT_TRUE(HasBounds(Snapshot(), {1, 2, 3}, {3, 6, 11}));
}

}  // namespace
}  // namespace tsrn::test
