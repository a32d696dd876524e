// Each named entry of the colour map colours what its name says.
#include <functional>

#include "core/state.h"
#include "support/gl_picture.h"
#include "support/library_test.h"
#include "support/sample_landscape.h"
#include "support/view_user.h"

namespace tsrn::test {
namespace {

// Has to equal the colour that Begin gives the entry, here in bytes and there in shares of 1.
constexpr PixelColor kMarked{255, 0, 255};
// These places depend on the walls that Begin builds: A spans -1 to 1 in x and z at y = 0, B spans
// 1.5 to 2.5 in x, and kBeside lies above both.
constexpr Point kCorner{1, 0, 1};
constexpr Point kOtherCorner{-1, 0, -1};
constexpr Point kOnEdge{1, 0, 0};
constexpr Point kOnFace{0.5, 0, 0.1};
constexpr Point kOnOtherLayer{2, 0, 0.2};
constexpr Point kBeside{0, 0, 1.3};

class NamedColors : public LibraryTest {
protected:
    struct Case {
        TsrnColorEntry entry;
        // Runs after Begin, which restarts the library and would wipe out settings made earlier.
        std::function<void()> prepare;
        std::optional<Point> place = {};  ///< Where the colour must be; else anywhere.
    };

    /// Two walls side by side, with `entry` the only one in the marking colour.
    static void Begin(TsrnColorEntry entry, bool openGl) {
        // A restart for every entry keeps the colours, modes and tools of one case out of the
        // next.
        Tsrn_Stop();
        Tsrn_Start();
        Tsrn_Size(240, 240);
        if (openGl) StartGlView();
        AddMesh("A", WallMesh(0));
        Mesh other = WallMesh(0, 0.5);
        for (Point& vertex : other.vertices) vertex[0] += 2;
        AddMesh("B", other);
        Tsrn_TransferDone();
        // A failure here leaves only this helper; the test that called it goes on.
        ASSERT_TRUE(Tsrn_SetColorMap(entry, Color{1, 0, 1}.data()));
    }

    // Looks at the pixel and its eight neighbours, because a thin edge or a small vertex mark can
    // land one pixel beside the projected place.
    static bool IsMarkedAround(const TMy_Bitmap& picture, PixelPoint pixel) {
        for (const int down : {-1, 0, 1}) {
            for (const int right : {-1, 0, 1}) {
                if (picture.GetPixel(pixel.x + right, pixel.y + down) == kMarked) return true;
            }
        }
        return false;
    }
};

// Returns a function instead of setting the mode at once, since the table of cases is built before
// the first Begin.
auto InMode(int mode) {
    return [mode] { Tsrn_WriteFlag(TSRN_OPTION_VIEW_RENDER_MODE, mode); };
}

auto OnStage(bool checkered) {
    return [checkered] {
        Tsrn_WriteFlag(TSRN_OPTION_STAGE_SHOW, 1);
        Tsrn_WriteFlag(TSRN_OPTION_STAGE_CHECKERED, checkered);
        Tsrn_ViewTop();
    };
}

// The tilt keeps all three axes from being seen end on, so that each one leaves pixels to count.
void ShowAxes() {
    Tsrn_WriteFlag(TSRN_OPTION_VIEW_SHOW_VIEW_AXES, 1);
    Tsrn_RotateCamera(0, 30, 0, 30);
}

void ShowLandscape() {
    Tsrn_Clear();
    BuildLandscape(3, 3, [](int, int) { return 0; }, 10, 10);
}

void AlignFromBehind() {
    Tsrn_AlignActivate();
    Tsrn_ViewBack();
}

// The edit mode must be on before the click, or the click would not pick a vertex.
void PickCorner() {
    Tsrn_Start_Edit_Vertices();
    Click(PixelOf(kCorner));
}

// The corner picked first has a colour entry of its own, so the case for selected vertices looks
// at the opposite corner.
void PickAll() {
    PickCorner();
    Tsrn_Edit_Pick_All_Vertices();
}

void ChooseLayerToExtrude() {
    Tsrn_ExtrudePseudo2D_Start();
    Tsrn_ExtrudePseudo2D_SetLayer("A");
    Tsrn_WriteFlag(TSRN_OPTION_VIEW_RENDER_MODE, 4);
}

TEST_F(NamedColors, ShowInTheOpenGlView) {
    const Case cases[] = {
        {TSRN_COLOR_BACKGROUND, InMode(8), kBeside},
        {TSRN_COLOR_BACKGROUND, ShowLandscape},
        {TSRN_COLOR_WIRES, InMode(2), kOnEdge},
        {TSRN_COLOR_FILL_BEHIND_WIRES, InMode(3), kOnFace},
        {TSRN_COLOR_FILL_BEHIND_LAYER_WIRES, InMode(5), kOnFace},
        {TSRN_COLOR_SHADED_EDGES, InMode(6), kOnEdge},
        {TSRN_COLOR_STAGE_LINES, OnStage(false)},
        {TSRN_COLOR_STAGE_SQUARES_1, OnStage(true)},
        {TSRN_COLOR_STAGE_SQUARES_2, OnStage(true)},
        {TSRN_COLOR_AXIS_X, ShowAxes},
        {TSRN_COLOR_AXIS_Y, ShowAxes},
        {TSRN_COLOR_AXIS_Z, ShowAxes},
        {TSRN_COLOR_ALIGN_FRONT_FACES, Tsrn_AlignActivate, kOnFace},
        {TSRN_COLOR_ALIGN_BACK_FACES, AlignFromBehind, kOnFace},
        {TSRN_COLOR_ALIGN_OTHER_LAYERS, Tsrn_AlignActivate, kOnOtherLayer},
        {TSRN_COLOR_ALIGN_EDGES, Tsrn_AlignActivate, kOnEdge},
        {TSRN_COLOR_EDIT_EDGES, Tsrn_Start_Edit_Vertices, kOnEdge},
        {TSRN_COLOR_EDIT_VERTICES, Tsrn_Start_Edit_Vertices, kCorner},
        {TSRN_COLOR_EDIT_FACES, Tsrn_Start_Edit_Vertices, kOnFace},
        {TSRN_COLOR_EDIT_OTHER_LAYERS, Tsrn_Start_Edit_Vertices, Point{2.5, 0, 0}},
        {TSRN_COLOR_EDIT_PICKED_VERTEX, PickCorner, kCorner},
        {TSRN_COLOR_EDIT_SELECTED_VERTICES, PickAll, kOtherCorner},
        {TSRN_COLOR_EDIT_SELECTED_EDGES, PickCorner, kOnEdge},
        {TSRN_COLOR_PSEUDO2D_CHOSEN_LAYER, ChooseLayerToExtrude, kOnEdge},
        {TSRN_COLOR_PSEUDO2D_OTHER_LAYERS, ChooseLayerToExtrude},
    };
    for (const Case& each : cases) {
        Begin(each.entry, true);
        each.prepare();
        const TMy_Bitmap picture = GlPicture(240, 240);
        // The place is projected only now, because prepare may have turned the camera. The picture
        // has the size given to Tsrn_Size in Begin, so its pixels and those of PixelOf agree.
        EXPECT_TRUE(each.place ? IsMarkedAround(picture, PixelOf(*each.place)) : CountPixels(picture, kMarked) > 0)
            << each.entry;
    }
}

TEST_F(NamedColors, LieBehindTheSoftwarePaints) {
    const Case cases[] = {{TSRN_COLOR_PAINT_SOLID_BACKGROUND, Tsrn_PaintSolid, kBeside},
                          {TSRN_COLOR_PAINT_SHADED_BACKGROUND, Tsrn_PaintShaded, kBeside}};
    // Every case in this table names a place, which the unchecked dereference below relies on.
    for (const Case& each : cases) {
        Begin(each.entry, false);
        each.prepare();
        EXPECT_TRUE(IsMarkedAround(g_TsrnBase->GetSoftViewBitmap(), PixelOf(*each.place))) << each.entry;
    }
}

}  // namespace
}  // namespace tsrn::test
