/*
 * Paints landscapes in the software view and checks pixels at places found by projecting model
 * points with the view's current matrices. Tests turn a single height band magenta, so the colour
 * at a point tells which band its height fell into. The last test stands apart from the library's
 * state and checks how frame pixels map to grid columns and rows.
 */
#include <cmath>

#include "core/state.h"
#include "io/images/bmp_reader.h"
#include "support/library_test.h"
#include "support/sample_landscape.h"
#include "view_soft/dem_view.h"

namespace tsrn::test {
namespace {

constexpr PixelColor kSea{60, 168, 248};
constexpr PixelColor kSky{147, 175, 218};
constexpr PixelColor kMagenta{255, 0, 255};

class LandscapePaintTest : public LibraryTest {
protected:
    LandscapePaintTest() { Tsrn_Size(400, 300); }

    /// A sea of 400 x 400, with a flat-topped hill of height 100 in its north-east.
    static void BuildIsland() {
        // Distances are counted in cells of 10 units. The height is capped at 100 up to 3 cells
        // from 300, 300 (160 - 20 * 3) and reaches the sea at 8 cells (160 - 20 * 8).
        BuildLandscape(
            41, 41, [](int x, int y) { return std::clamp(160 - 20 * std::hypot(x - 30, y - 30), 0.0, 100.0); }, 10, 10);
    }

    static PixelColor ColorAt(const Vec3& position) {
        const tag_PROJECTED_POINT point = g_TsrnBase->BuildViewMatrices().ProjectPoint(position);
        return g_TsrnBase->GetSoftViewBitmap().GetPixel(point.sx, point.sy);
    }

    static void Recolor(int index) {
        const float magenta[] = {1, 0, 1};
        Tsrn_SetDemColorMap(index, magenta);
    }
};

TEST_F(LandscapePaintTest, ShowsTheHillWhereItStands) {
    BuildIsland();
    Recolor(TSRN_DEM_COLOR_LAST_LAND);
    const tag_PROJECTED_POINT top = g_TsrnBase->BuildViewMatrices().ProjectPoint({300, 300, 100});
    EXPECT_GT(top.sx, 200);
    EXPECT_LT(top.sy, 150);

    Tsrn_Write(TSRN_WRITE_BMP, Path("view.bmp").c_str(), 1);
    const TMy_Bitmap saved = ReadBmpBitmap(AsBytes(ReadFile("view.bmp"))).value();
    EXPECT_EQ(saved.GetPixel(top.sx, top.sy), kMagenta);
    EXPECT_EQ(saved.GetPixel(2, 2), kSky);
    EXPECT_EQ(ColorAt({105, 105, 0}), kSea);
}

TEST_F(LandscapePaintTest, TheHillHidesTheSeaBehindItFromEverySide) {
    BuildIsland();
    Recolor(TSRN_DEM_COLOR_LAST_LAND);
    for (const double turn : {0, 90, 180, 270}) {
        g_TsrnBase->model().currentCamera().angles.z = turn;
        g_TsrnBase->UpdateView();
        EXPECT_EQ(ColorAt({300, 300, 100}), kMagenta) << turn;
    }
}

TEST_F(LandscapePaintTest, BandsCanSpanTheHighestMountains) {
    // With the flag off, the hill's 100 units reach no further than the third land band. With it
    // on, the bands fit the model and the same hilltop gets another colour.
    Tsrn_WriteFlag(TSRN_OPTION_VIEW_DEM_SCALE_TO_MODEL, 0);
    BuildIsland();
    Recolor(TSRN_DEM_COLOR_FIRST_LAND + 2);
    EXPECT_EQ(ColorAt({300, 300, 100}), kMagenta);

    // The landscape that is shown follows the option.
    Tsrn_WriteFlag(TSRN_OPTION_VIEW_DEM_SCALE_TO_MODEL, 1);
    EXPECT_NE(ColorAt({300, 300, 100}), kMagenta);
    Tsrn_WriteFlag(TSRN_OPTION_VIEW_DEM_SCALE_TO_MODEL, 0);
    EXPECT_EQ(ColorAt({300, 300, 100}), kMagenta);
}

TEST_F(LandscapePaintTest, LinesLeaveTheCellsOpen) {
    Tsrn_WriteFlag(TSRN_OPTION_VIEW_LANDSCAPE_AS_LINES, 1);
    BuildLandscape(3, 3, [](int, int) { return 0; }, 10, 10);
    // The nodes are 10 units apart, so 10, 10 is a crossing of lines and 5, 5 the middle of a
    // cell, where the background must show through.
    EXPECT_EQ(ColorAt({10, 10, 0}), kSea);
    EXPECT_EQ(ColorAt({5, 5, 0}), kSky);
}

TEST_F(LandscapePaintTest, TheUsersTiltOutlastsWhatDoesNotTurnTheCamera) {
    BuildIsland();
    const Vec3& angles = g_TsrnBase->model().currentCamera().angles;
    EXPECT_EQ(angles, (Vec3{25, 0, 0}));
    // The angle is absolute: 65 replaces the initial 25 instead of adding up to 90.
    Tsrn_RotateCamera(0, 65, 0, 0);
    for (const int openGl : {0, 1}) {
        Tsrn_WriteFlag(TSRN_OPTION_VIEW_OPENGL, openGl);
        Tsrn_Size(200 + openGl, 100);
        Tsrn_Show();
        Tsrn_Hide();
        Tsrn_WriteFlag(TSRN_OPTION_VIEW_PINNED_CENTER, !openGl);
        EXPECT_EQ(angles, (Vec3{65, 0, 0})) << openGl;
    }
}

TEST(DemViewTest, PixelsCountFromInsideTheFrame) {
    constexpr GridWindow kClip{.firstColumn = 5, .lastColumn = 104, .firstRow = 0, .lastRow = 49};
    DemView view{{10, 20}, {111, 71}};
    // The frame itself takes one pixel, so x 11 is the first column, 5. Results are not clamped to
    // the clip: x 0 lies 11 pixels further left and gives -6.
    EXPECT_EQ(DemViewXToColumn(view, kClip, 11), 5);
    EXPECT_EQ(DemViewXToColumn(view, kClip, 0), -6);
    view.rowOffset = 50;
    // Rows count upwards while y counts downwards: the lowest inner pixel, 70, is row 0 and the
    // highest, 21, is row 49.
    EXPECT_EQ(DemViewYToRow(view, kClip, 70), 0);
    EXPECT_EQ(DemViewYToRow(view, kClip, 21), 49);
    view.columnOffset = view.secondRowOffset = 3;
    EXPECT_EQ(DemViewXToColumn(view, kClip, 110), 107);
    EXPECT_EQ(DemViewYToRow(view, kClip, 21), 46);
}

}  // namespace
}  // namespace tsrn::test
