/*
 * Reads pictures, drawn as rows of digits or put together from bytes, and checks what the library
 * makes of them: outlines, faces or solids in a layer for each palette index, or a grid of
 * heights. A test first sets options or queues answers for the dialogs, then reads, then takes a
 * snapshot, because a further read replaces the model. The expected sizes come from counted
 * pixels, the scale and the height. Two tests start elsewhere, one from a bitmap handed to the
 * outline builder and one from the rendered view, and the last one clicks the real dialogs away.
 */
#include <zlib.h>

#include <random>

#include "core/state.h"
#include "io/images/bmp_writer.h"
#include "io/open_dialog.h"
#include "support/file_pieces.h"
#include "support/gl_picture.h"
#include "support/model_snapshot.h"
#include "support/scripted_user.h"
#include "support/window_test.h"
#include "tools/bitmaps/bitmap_to_3d.h"

namespace tsrn::test {
namespace {

using testing::ElementsAre;
using testing::UnorderedElementsAre;

/// A BMP file whose palette indices are the digits of `rows`, top row first. Index 5 is red.
std::string PictureFile(const std::vector<std::string>& rows) {
    // The first row sets the width, so there must be at least one row and the others must be just
    // as long. The transform below would write a longer row past the end of its scan line.
    TMy_Bitmap picture(static_cast<int>(rows.front().size()), static_cast<int>(rows.size()), BitmapFormat::pf8bit);
    picture.colorTable()[0] = {200, 220, 255};
    picture.colorTable()[5] = {255, 0, 0};
    for (int y = 0; const std::string& row : rows) {
        std::ranges::transform(row, picture.ScanLine(y++), [](char digit) { return digit - '0'; });
    }
    return EncodeBmp(picture);
}

// Takes the four letters of the chunk type followed by the data. The length in front counts the
// data alone, hence the 4 taken off, while the checksum covers both.
std::string PngChunk(const std::string& typeAndData) {
    const auto* bytes = reinterpret_cast<const Bytef*>(typeAndData.data());
    return BigEndian<int>({static_cast<int>(typeAndData.size()) - 4}) + typeAndData +
           BigEndian<std::uint32_t>({static_cast<std::uint32_t>(crc32(0, bytes, typeAndData.size()))});
}

// The 5s cover 6 x 4 pixels less a hole of 2 x 2, which makes 20 of the 56 pixels. One empty row
// lies above and two below, so a model turned upside down would show in its bounds.
const std::vector<std::string> kRing{"00000000", "05555550", "05500550", "05500550",
                                     "05555550", "00000000", "00000000"};

class PictureTest : public LibraryTest {
protected:
    int Read(int format, const std::vector<std::string>& rows, double scale = 1) {
        return Tsrn_Read(format, WriteFile("map.bmp", PictureFile(rows)).c_str(), scale);
    }

    // Asks for one column after another, the next being the number of heights found so far, until
    // the library reports none. Row 0 is the southern edge, which is the last string of a picture.
    static std::vector<float> HeightsOfRow(int row) {
        std::vector<float> heights;
        for (float height; Tsrn_GetDemHeight(static_cast<int>(heights.size()), row, &height);)
            heights.push_back(height);
        return heights;
    }

    ScriptedUser user_;
};

TEST_F(PictureTest, ARingBecomesAnUprightSolidWithItsHoleOpen) {
    Tsrn_WriteFlag(TSRN_OPTION_BITMAP_TO_3D_NO_DIALOG, 1);
    ASSERT_EQ(Read(TSRN_READ_BMP_TO_3D, kRing, 2), 1);
    const ModelSnapshot model = Snapshot();
    EXPECT_THAT(model.names(), ElementsAre("Object_005"));
    EXPECT_TRUE(Near(model.layers[0].diffuse, {1, 0, 0}));
    // At scale 2, columns 1 to 7 become 2 to 14, rows 2 to 6 above the bottom edge become 4 to 12,
    // and a height of 10 becomes 20.
    EXPECT_TRUE(HasBounds(model, {2, 4, 0}, {14, 12, 20}));
    // There are 20 pixels of area 2 x 2, and the solid is 20 high.
    EXPECT_NEAR(model.volume(), 20 * 4 * 20, kTolerance);
    EXPECT_EQ(Tsrn_Check_For_Watertight_Meshes(), TSRN_MESHES_CLOSED);
    EXPECT_TRUE(user_.dialogCaptions.empty());
}

TEST_F(PictureTest, TheOptionsStopAtFacesOrAtOutlines) {
    Tsrn_WriteFlag(TSRN_OPTION_BITMAP_TO_3D_EXTRUDE, 0);
    Tsrn_WriteFlag(TSRN_OPTION_BITMAP_TO_3D_DECODE_COLOR_ZERO, 1);
    ASSERT_EQ(Read(TSRN_READ_BMP_TO_3D, kRing), 1);
    ModelSnapshot model = Snapshot();
    EXPECT_NEAR(model.layer("Object_005").area(), 20, kTolerance);
    // Index 0 has a layer here because the option above asks for it: 8 x 7 pixels less the 20 of
    // the ring leave 36.
    EXPECT_NEAR(model.layer("Object_000").area(), 36, kTolerance);
    EXPECT_TRUE(model.lines.empty());

    Tsrn_WriteFlag(TSRN_OPTION_BITMAP_TO_3D_JOIN_OUTLINES, 0);
    ASSERT_EQ(Read(TSRN_READ_BMP_TO_3D, kRing), 1);
    model = Snapshot();
    // Four lines run round the ring and four round its hole. Outlines that are not joined get no
    // faces, though the flag for faces still reads as 1.
    EXPECT_EQ(model.layer("Object_005").lines.size(), 8u);
    EXPECT_TRUE(model.triangles.empty());
    EXPECT_EQ(Tsrn_ReadFlag(TSRN_OPTION_BITMAP_TO_3D_ADD_FACES), 1);
}

TEST_F(PictureTest, TheOutlinesAreSavedBesideThePicture) {
    Tsrn_WriteFlag(TSRN_OPTION_BITMAP_TO_3D_SAVE_AS_DXF, 1);
    Tsrn_WriteFlag(TSRN_OPTION_BITMAP_TO_3D_JOIN_OUTLINES, 0);
    ASSERT_EQ(Read(TSRN_READ_BMP_TO_3D, kRing, 2), 1);
    const ModelSnapshot traced = Snapshot();
    EXPECT_THAT(ReadFile("map.dxf"), testing::HasSubstr("POLYLINE"));
    // The drawing is read at scale 1 and has to match outlines traced at scale 2, so the saved
    // coordinates must already be scaled.
    ASSERT_EQ(Tsrn_Read(TSRN_READ_DXF, Path("map.dxf").c_str(), 1), 1);
    EXPECT_TRUE(SameGeometry(SnapshotLayer("Object_005"), traced));
}

TEST_F(PictureTest, ADrawingOpenedByDialogAfterAPictureIsExtrudedToo) {
    ASSERT_EQ(Read(TSRN_READ_BMP_TO_3D, kRing), 1);
    std::string drawing = "0\nSECTION\n2\nENTITIES\n";
    const auto line = [&](const char* layer, int x0, int y0, int x1, int y1) {
        drawing += fmt::format("0\nLINE\n8\n{}\n10\n{}\n20\n{}\n11\n{}\n21\n{}\n", layer, x0, y0, x1, y1);
    };
    // The three lines bound a triangle with legs of 4 and 2. The second runs against the direction
    // of the first, so joining them has to work from either end.
    line("Wedge", 0, 0, 4, 0);
    line("Wedge", 0, 2, 4, 0);
    line("Wedge", 0, 2, 0, 0);
    // This line is 3 long, and the volume expected below is the triangle's area of 4 times that 3.
    // Its layer must not appear in the model.
    line("Bevel_U", 0, 0, 0, 3);
    user_.files = {{.paths = {WriteFile("wedge.dxf", drawing + "0\nENDSEC\n0\nEOF\n")}}};
    g_TsrnBase->SetReaderKind(InputFormat::Dxf);
    ASSERT_TRUE(ReadFileWithDialog(*g_TsrnBase));
    EXPECT_THAT(Snapshot().names(), ElementsAre("Wedge"));
    EXPECT_NEAR(Snapshot().volume(), 12, kTolerance);
}

TEST_F(PictureTest, TheFacesThatTheRemainingCornersBecomeCountAgainstTheBudget) {
    ExpansionBudget budget(0);
    // Leaves 800 to spend. All the calls below share this budget and the last needs 768 of it, so
    // the builds before it must not use it up.
    ASSERT_TRUE(budget.Spend(budget.left() - 800));
    const auto fits = [&](int side, int period, bool extrude = true, bool bars = true) {
        TMy_Bitmap grille(side, side, BitmapFormat::pf8bit);
        for (int y = 0; y < side; ++y) {
            // Strips fill the first half of each period in both directions, and `bars` chooses
            // whether they or the squares between them get index 1.
            for (int x = 0; x < side; ++x)
                grille.ScanLine(y)[x] = (x % period < period / 2 || y % period < period / 2) == bars;
        }
        // Without this, a build refused earlier would still count as a failure here.
        g_TsrnBase->ResetErrors();
        BuildOutlineRecords(*g_TsrnBase, {grille, {{}, {255, 0, 0}}, {}}, {.extrude = extrude}, budget);
        return !g_TsrnBase->Failed();
    };
    EXPECT_TRUE(fits(200, 50));
    EXPECT_FALSE(fits(48, 4));
    // The grille has 258 corners and 49 enclosed holes, since the squares along the right and
    // bottom edges are open. A cap takes 258 + 2 * 49 - 2 = 354 triangles, and two caps with 2 *
    // 258 for the sides make 1224. Without extrusion the 354 fit.
    EXPECT_FALSE(fits(64, 8));  // 1224 faces
    EXPECT_TRUE(fits(64, 8, false));
    EXPECT_TRUE(fits(64, 8, true, false));  // 64 boxes, which have 768
}

TEST_F(PictureTest, AStaircaseBecomesASlope) {
    ASSERT_EQ(Read(TSRN_READ_BMP_TO_3D, {"500000", "550000", "555000", "555500", "555550", "555555"}), 1);
    // Left as steps, the outline would have 14 corners and the solid 28 vertices.
    EXPECT_LE(Snapshot().layers[0].meshVertexCount, 2 * 6);
    EXPECT_EQ(Tsrn_Check_For_Watertight_Meshes(), TSRN_MESHES_CLOSED);
}

TEST_F(PictureTest, TheColoursOfNoiseTileThePictureWithClosedSolids) {
    Tsrn_WriteFlag(TSRN_OPTION_BITMAP_TO_3D_DECODE_COLOR_ZERO, 1);
    // The fixed seed and the plain remainder below give the same pictures in every run.
    std::mt19937 random(1);
    for (int round = 0; round < 12; ++round) {
        const int side = round == 1 ? 100 : 40;
        // Within a frame, since smoothing also cuts the corners of the picture itself.
        std::vector<std::string> rows(side + 4, std::string(side + 4, '9'));
        // A digit that is repeated is drawn more often: "0001" gives about three 0s for one 1. The
        // view points at a literal, which outlasts the temporary array.
        const std::string_view shares = std::array{"01", "0001", "012", "0000000012"}[round % 4];
        for (int i = 0; i < side * side; ++i) rows[2 + i / side][2 + i % side] = shares[random() % shares.size()];
        ASSERT_EQ(Read(TSRN_READ_BMP_TO_3D, rows), 1);
        // This is the volume of the whole picture, such as 44 x 44 x 10 = 19360, so a gap or an
        // overlap between the solids would show. It needs index 0 decoded too.
        EXPECT_NEAR(Snapshot().volume(), (side + 4) * (side + 4) * 10, kTolerance) << round;
        EXPECT_GT(Tsrn_Check_For_Watertight_Meshes(), 0) << round;
    }
}

TEST_F(PictureTest, TheSolidsDialogKeepsItsStagesInOrder) {
    // The two functions answer the dialogs of the first and the second read, in that order, while
    // `Read` is still running.
    user_.dialogs = {[](DialogDriver dialog) {
                         EXPECT_EQ(dialog.Text("Width"), "8");
                         // Outlines that are no longer joined cannot be extruded, so the later
                         // stage goes off with the earlier one. Ticking extrusion again brings the
                         // faces back.
                         dialog.Click("Join Inner Outlines To Outer Outline");
                         EXPECT_FALSE(dialog.IsChecked("Extrude Outlines"));
                         dialog.Click("Extrude Outlines");
                         EXPECT_TRUE(dialog.IsChecked("Add Faces  to  Outlines"));
                         // Text that is no number has to end up as a height of 1, which gives the
                         // 20 pixels of the ring a volume of 20.
                         dialog.Type("Height of Extrusion", "tall");
                         dialog.Click("OK");
                     },
                     [](DialogDriver dialog) { dialog.Click("Cancel"); }};
    ASSERT_EQ(Read(TSRN_READ_BMP_TO_3D, kRing), 1);
    EXPECT_NEAR(Snapshot().volume(), 20, kTolerance);
    EXPECT_EQ(Read(TSRN_READ_BMP_TO_3D, kRing), 0);
}

TEST_F(PictureTest, PaletteIndicesBecomeHeightsWithNorthAtTheTop) {
    Tsrn_WriteFlag(TSRN_OPTION_CONTOUR_MAP_NO_DIALOG, 1);
    Tsrn_SetBitmapToLandscapeValues(2, 10, -100, 5);
    ASSERT_EQ(Read(TSRN_READ_BMP_TO_DEM, {"345", "012"}), 1);
    // The third value is taken off: the indices 0, 1 and 2 times 10, less -100.
    EXPECT_THAT(HeightsOfRow(0), ElementsAre(100, 110, 120));
    Tsrn_WriteFlag(TSRN_OPTION_CONTOUR_MAP_SEA_LEVEL_AT_COLOR4, 1);
    ASSERT_EQ(Read(TSRN_READ_BMP_TO_DEM, {"345", "012"}), 1);
    // Heights now count from index 4: (3 - 4) * 2 = -2 below it and (5 - 4) * 10 = 10 above it.
    // The -100 plays no part.
    EXPECT_THAT(HeightsOfRow(1), ElementsAre(-2, 0, 10));
}

TEST_F(PictureTest, EveryFormatKeepsThePaletteIndices) {
    // Two rows of the indices 2, 0, 1 and 3. The last two entries of the palette are one colour.
    const std::string colors = Bytes({9, 9, 9, 0, 255, 0, 255, 0, 0, 255, 0, 0});
    std::string packedRows(100, '\0');
    uLongf packedSize = packedRows.size();
    // A row is a filter byte of 0 and one byte with the four two-bit indices, 10 00 01 11. The
    // length is given as 4 because the data holds zero bytes.
    compress(reinterpret_cast<Bytef*>(packedRows.data()), &packedSize, reinterpret_cast<const Bytef*>("\0\x87\0\x87"),
             4);
    // Both rows are alike, so it makes no difference whether a format stores them from the top or
    // from the bottom.
    const std::pair<const char*, std::string> files[] = {
        {"map.png", "\x89PNG\r\n\x1A\n" + PngChunk("IHDR" + BigEndian<int>({4, 2}) + Bytes({2, 3, 0, 0, 0})) +
                        PngChunk("PLTE" + colors) + PngChunk("IDAT" + packedRows.substr(0, packedSize)) +
                        PngChunk("IEND")},
        {"map.gif", "GIF89a" + Bytes({4, 0, 2, 0, 0x81, 0, 0}) + colors +
                        Bytes({',', 0, 0, 0, 0, 4, 0, 2, 0, 0, 2, 5, 0x14, 0x98, 0x51, 0x60, 0x56, 0, ';'})},
        {"map.tif", Tiff({{256, {4}},
                          {257, {2}},
                          {258, {2}},
                          {262, {3}},
                          {273, {8}},
                          {279, {2}},
                          {320, {0x900, 0, 0xFF00, 0xFF00, 0x900, 0xFF00, 0, 0, 0x900, 0, 0, 0}}},
                         "\x87\x87")},
        {"map.tga", Bytes({0, 1, 1, 0,   0, 4, 0, 24,  0, 0, 0,   0, 4, 0, 2, 0, 8, 0, 9,
                           9, 9, 0, 255, 0, 0, 0, 255, 0, 0, 255, 2, 0, 1, 3, 2, 0, 1, 3})},
    };
    for (const auto& [name, bytes] : files) {
        SCOPED_TRACE(name);
        const std::string path = WriteFile(name, bytes);
        ASSERT_EQ(Tsrn_Read(TSRN_READ_BMP_TO_DEM, path.c_str(), 1), 1);
        EXPECT_THAT(HeightsOfRow(0), ElementsAre(20, 0, 10, 30));
        ASSERT_EQ(Tsrn_Read(TSRN_READ_BMP_TO_3D, path.c_str(), 1), 1);
        const ModelSnapshot model = Snapshot();
        // Indices 2 and 3 share their red and must still get a layer each, which a reader that
        // went by colour would not manage.
        EXPECT_THAT(model.names(), ElementsAre("Object_001", "Object_002", "Object_003"));
        EXPECT_TRUE(Near(model.layer("Object_001").diffuse, {0, 1, 0}));
        EXPECT_TRUE(Near(model.layer("Object_003").diffuse, {1, 0, 0}));
    }
}

TEST_F(PictureTest, TheContourDialogTakesHeightsFromAFile) {
    // The file mixes letter case, line ends and the order of attributes. Index 1 comes twice and
    // the later height of -2.5 counts, index 256 lies outside an 8-bit palette, and index 2 has no
    // height and stays at 0.
    user_.files = {{{WriteFile("heights.txt",
                               "\n  <TESSARIN_3D version=\"1.0\" type=\"Contour_Map_Heights\">\r\n"
                               "<Palette index=\"1\" height=\"7\"/>\n<Palette height=\"-2.5\" index=\"1\"/>\n"
                               "<Palette index=\"256\" height=\"9\"/>\n<Palette index=\"2\"/>\n</Tessarin_3D>")}}};
    user_.dialogs = {[](DialogDriver dialog) {
        EXPECT_FALSE(dialog.IsEnabled("Multiplier 1 (Below Sea Level)"));
        dialog.Click("Variable");
        dialog.Click("Browse...");
        EXPECT_EQ(dialog.Text("Name"), "heights.txt");
        // The comma has to pass as a separator of thousands, giving 1500.5.
        dialog.Type("XYSpacing", "1,500.5");
        dialog.Click("OK");
    }};
    ASSERT_EQ(Read(TSRN_READ_BMP_TO_DEM, {"012", "012"}), 1);
    EXPECT_THAT(HeightsOfRow(0), ElementsAre(0, -2.5, 0));
    EXPECT_EQ(g_TsrnBase->model().landscape.spacingX, 1500.5);

    const std::pair<const char*, const char*> faults[] = {
        {"", "File is empty."},
        {"<Palette index=1 height=2>", "File is NOT a Tessarin_3D file."},
        {"<Tessarin_3D type=Other version=1.0", "File is NOT type Contour_Map_Heights."},
        {"<Tessarin_3D type=Contour_Map_Heights version=1.1", "File version is wrong."}};
    // No dialog is scripted for these reads, yet they must come back to heights.txt, so the choice
    // made in the first dialog has to last.
    for (const auto& [text, message] : faults) {
        WriteFile("heights.txt", text);
        EXPECT_EQ(Read(TSRN_READ_BMP_TO_DEM, {"012", "012"}), 0);
        EXPECT_EQ(user_.messages.back(), std::string("Read Color Map Heights File: Error:  ") + message);
    }
}

TEST_F(PictureTest, TheViewIsTracedIntoOutlinesOfTheOpaqueLayers) {
    AddMesh("Near", WallMesh(-1, 0.5));
    AddMesh("Far", WallMesh(1));
    AddMesh("Glass", WallMesh(-2));
    SetDiffuse("Near", {0, 1, 0});
    Tsrn_TransferDone();
    tag_MATERIAL& glass = g_TsrnBase->model().layers.Find("Glass")->material;
    // The inner assignment sets the transparency as well as the first component of the colour.
    glass.transparencyColor = {glass.transparency = 0.5F, 0.5F, 0.5F};
    EXPECT_EQ(Tsrn_Convert_3D_To_2D(), 0) << "OpenGL is not running";
    EXPECT_TRUE(Near(SnapshotLayer("Near").diffuse, {0, 1, 0}));

    StartGlView();
    Tsrn_ViewType(1);
    Tsrn_ViewFront();
    // A scale left over from a read must not reach the traced outlines, and the limit of 1080 at
    // the end would catch it.
    g_TsrnBase->readScale = 1000;
    ASSERT_EQ(Tsrn_Convert_3D_To_2D(), 1);
    const ModelSnapshot model = Snapshot();
    EXPECT_THAT(model.names(), UnorderedElementsAre("Near", "Far"));
    EXPECT_TRUE(Near(model.layer("Near").diffuse, {0, 1, 0}));
    EXPECT_EQ(model.layer("Near").lines.size(), 4u);
    // Four lines follow the edge of the wall and four go round the part that Near hides.
    EXPECT_EQ(model.layer("Far").lines.size(), 8u);
    const auto width = [&](const char* name) {
        return model.layer(name).bounds().high[0] - model.layer(name).bounds().low[0];
    };
    EXPECT_NEAR(width("Far"), 2 * width("Near"), 3);
    EXPECT_LE(model.bounds().high[1], 1080);
}

using PictureWindowsTest = WindowTest;

TEST_F(PictureWindowsTest, TheDialogsOpenAndCanBeCancelled) {
    std::vector<std::string> rows;
    for (int y = 0; y < 250; ++y) {
        std::string& row = rows.emplace_back();
        // Draws rings 30 pixels wide around (150, 80): a distance below 30 gives index 0, one from
        // 30 up to 60 gives index 5, and so on in turn.
        for (int x = 0; x < 500; ++x) row += "05"[static_cast<int>(std::hypot(x - 150, y - 80)) / 30 % 2];
    }
    const std::string path = WriteFile("rings.bmp", PictureFile(rows));
    for (const int format : {TSRN_READ_BMP_TO_3D, TSRN_READ_BMP_TO_DEM}) {
        // The read does not return while its dialog is open, so the screenshot and the click are
        // passed along to run in the meantime.
        WhileModal([&] { EXPECT_EQ(Tsrn_Read(format, path.c_str(), 1), 0); },
                   [&] {
                       Screenshot(fmt::format("picture_{}", format));
                       const PixelRect dialog = TopWindowRect();
                       // The place of the click is measured from the lower right corner of the
                       // dialog, and the result of 0 above shows that it cancelled.
                       Xdotool(fmt::format("mousemove {} {} click 1", dialog.right - 30, dialog.bottom - 22));
                   });
    }
}

}  // namespace
}  // namespace tsrn::test
