/*
 * Opens the landscape tools' windows on a small computed landscape and checks them by screen
 * pixels, return values and file sizes. The fixture builds the landscape before each test; a test
 * then hands WhileModal one function that opens a dialog and another that presses a button in it.
 * The press goes by position in the top window, so the same helper confirms in one test and
 * cancels in another.
 */
#include <cmath>

#include "core/state.h"
#include "io/mesh/landscape_output.h"
#include "support/sample_landscape.h"
#include "support/window_test.h"

namespace tsrn::test {
namespace {

class TerrainWindowsTest : public WindowTest {
protected:
    /// A coast in the west, and a hill in the north-east.
    TerrainWindowsTest() {
        // The height is about 0 at column 40, so the sea fills columns 0 to 39; at (140, 100) it
        // is 100 + 900 = 1000.
        BuildLandscape(
            200, 150,
            [](int x, int y) { return x - 40 + 900 * std::exp(-std::pow(std::hypot(x - 140, y - 100) / 25, 2)); }, 30,
            30);
    }

    // The name is captured by value because the returned function runs after this one has ended.
    static std::function<void()> PressLastButton(std::string screenshotName) {
        return [screenshotName] {
            Screenshot(screenshotName);
            const PixelRect dialog = TopWindowRect();
            Xdotool(fmt::format("mousemove {} {} click 1", dialog.right - 30, dialog.bottom - 22));
        };
    }
};

TEST_F(TerrainWindowsTest, CopiesTheMapToTheHostsWindow) {
    const WindowHandle host = MakeHostWindow({20, 30, 320, 230});
    const float red[] = {1, 0, 0};
    Tsrn_SetDemColorMap(TSRN_DEM_COLOR_LAST_LAND, red);
    ASSERT_EQ(Tsrn_CreateDemBitmap(8, 250, 180), 1);
    ASSERT_EQ(Tsrn_GetDemClip(host, 0, 0), 1);
    Screenshot("dem_clip");
    // The summit in row 100 of 150 comes out 149 - 100 = 49 pixels below the top, since north is
    // up, and takes the last land colour.
    EXPECT_EQ(ScreenPixel(20 + 140, 30 + 49), (PixelColor{255, 0, 0}));
    EXPECT_EQ(ScreenPixel(20 + 240, 30), (PixelColor{147, 175, 218}));
    EXPECT_EQ(ScreenPixel(20 + 250, 30), kHostColor);
}

TEST_F(TerrainWindowsTest, TheDialogsOpenAndCloseThroughOk) {
    WhileModal([] { EXPECT_TRUE(g_TsrnBase->BeginLandscapeOutput(DemOutputMode::BinaryElevations)); },
               PressLastButton("dem_step"));
    WhileModal([] { g_TsrnBase->RunDemIntervalDialog(); }, PressLastButton("dem_interval"));
    WhileModal([&] { Tsrn_Write(TSRN_WRITE_CONTOUR_MAP, Path("map.bmp").c_str(), 1); }, PressLastButton("dem_map"));
    // An 8-bit BMP has 14 + 40 bytes of headers and 256 * 4 of palette, 1078 in all; rows of 200
    // bytes need no padding.
    EXPECT_EQ(ReadFile("map.bmp").size(), 1078u + 200 * 150);

    // The header says 3602 columns of 2 rows.
    const std::string wide =
        std::string("*MICRODEM DEM\n56 Offset to Header\n120 Offset to DEM\n*END\x12\x0E\x02") + std::string(99, '\0');
    WhileModal([&] { EXPECT_TRUE(Tsrn_Read(TSRN_READ_MICRODEM, WriteFile("wide.dem", wide).c_str(), 1)); },
               PressLastButton("microdem"));
}

TEST_F(TerrainWindowsTest, TheImportDialogsOpenAndCanBeCancelled) {
    const std::tuple<int, const char*, const char*> files[] = {
        {TSRN_READ_DEM_BINARY, "binary.bin", "12345678"},
        {TSRN_READ_GTOPO30, "gtopo30.dem", "12345678"},
        {TSRN_READ_XYZ, "mesh.xyz", "1 2 3"},
        {TSRN_READ_XYZ_NO_MESH, "points.xyz", "1 2 3"},
        {TSRN_READ_DEM_ASCII, "ascii.txt", "1 2 3 4"},
        {TSRN_READ_ARCINFO_GRID, "arcinfo.asc", "ncols 2\nnrows 2\nxllcenter 0\nyllcenter 0\ncellsize 1\n1 2 3 4"}};
    for (const auto& file : files) {
        const std::string name = std::get<1>(file);
        WhileModal([&] { EXPECT_FALSE(Tsrn_Read(std::get<0>(file), WriteFile(name, std::get<2>(file)).c_str(), 1)); },
                   PressLastButton(name));
    }
    Tsrn_WriteFlag(TSRN_OPTION_XYZ_IMPORT_TYPE, 1);
    // Reads the mesh.xyz that the loop above left on disk.
    WhileModal([&] { EXPECT_FALSE(Tsrn_Read(TSRN_READ_XYZ, Path("mesh.xyz").c_str(), 1)); }, PressLastButton("scan"));
}

}  // namespace
}  // namespace tsrn::test
