/*
 * Gives GL tests a running 120 by 120 view, with helpers that add coloured walls and write small
 * pictures to disk. Tests derive from the fixture, add layers and compare pixels or picks with the
 * shared colours.
 */
#pragma once

#include "core/state.h"
#include "support/gl_picture.h"
#include "support/library_test.h"

namespace tsrn::test {

inline constexpr PixelColor kRed{255, 0, 0}, kGreen{0, 255, 0}, kBlue{0, 0, 255}, kYellow{255, 255, 0},
    kWhite{255, 255, 255}, kBlack{0, 0, 0};

class GlViewTest : public LibraryTest {
protected:
    GlViewTest() {
        Tsrn_Size(120, 120);
        StartGlView();
    }

    static TTsrnBase& state() { return *g_TsrnBase; }

    static void AddWall(const std::string& layer, const Color& color, double y = 0, double halfSide = 1) {
        AddMesh(layer, WallMesh(y, halfSide));
        SetDiffuse(layer, color);
    }

    /// Saves a picture of equal rectangles, given row by row from the top, and returns its path.
    std::string WriteImage(const std::string& name, const std::vector<std::vector<PixelColor>>& rows) const {
        // The width comes from the first row, so there must be one, and no later row may be
        // shorter.
        TMy_Bitmap image(static_cast<int>(rows[0].size()), static_cast<int>(rows.size()));
        for (int y = 0; y < image.Height(); ++y) {
            for (int x = 0; x < image.Width(); ++x) image.SetPixel(x, y, rows[y][x]);
        }
        EXPECT_TRUE(state().SaveImageByExtension(Path(name), image));
        return Path(name);
    }
};

}  // namespace tsrn::test
