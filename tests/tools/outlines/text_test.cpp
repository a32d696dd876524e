/*
 * Checks the text tool with fonts assembled word by word, whose areas can be worked out by hand,
 * and with ordinary typefaces for what real letters add. The helpers turn numbers into glyphs,
 * character maps and names, and join these into one font file, which a test writes to its folder
 * and selects by face name. The test then builds text and compares bounds, areas or volumes; at a
 * depth of 1 in font units, volume equals area. Options stay as they were last written, so the
 * steps within a test build on one another.
 */
#include <numeric>

#include "core/state.h"
#include "support/file_pieces.h"
#include "support/library_test.h"
#include "support/model_snapshot.h"
#include "support/scripted_user.h"
#include "tools/text/ttf_engine.h"

namespace tsrn::test {
namespace {

using testing::ElementsAre;

// Negative and unsigned numbers may share a list: -1 and 0xFFFF give the same two bytes.
std::string Words(const std::vector<int>& words) {
    return Packed<std::uint16_t>(ByteOrder::big, words);
}

/// Each point is x, y, and 1 when it lies on the curve. The box is that of x = 0.
std::string SimpleGlyph(const std::vector<std::vector<std::array<int, 3>>>& contours) {
    std::string ends, flags, xs, ys;
    // The last point is kept from one contour to the next, because coordinates are stored as steps
    // through the whole glyph. For x = 0, 0, 800, 800 the steps are 0, 0, 800, 0.
    for (int lastX = 0, lastY = 0; const auto& contour : contours) {
        for (const auto& [x, y, onCurve] : contour) {
            // The flag holds nothing but the on-curve bit, so every step takes a full word, even a
            // step of 0.
            flags += static_cast<char>(onCurve);
            xs += Words({x - std::exchange(lastX, x)});
            ys += Words({y - std::exchange(lastY, y)});
        }
        // A contour ends at the number of its last point, counted through the glyph: 3 and 7 for
        // two contours of four points.
        ends += Words({static_cast<int>(flags.size()) - 1});
    }
    // The box does not follow the points. Its y from -400 to 1600 is what the line box option is
    // measured by in the first test. The single 0 after the ends says that there are no
    // instructions.
    return Words({static_cast<int>(contours.size()), 0, -400, 800, 1600}) + ends + Words({0}) + flags + xs + ys;
}

/// A Windows character map that gives glyphs 1 to 4 the codes from `first` on.
std::string SegmentMap(int first) {
    // The delta of 1 - first turns a code into a glyph number: for 'A', 65 - 64 = 1, and 'D' gives
    // 4. The second segment, at 0xFFFF, closes the table.
    return Words({0, 1, 3, 1, 0, 12, 4, 32, 0, 4, 0, 0, 0, first + 3, 0xFFFF, 0, first, 0xFFFF, 1 - first, 1, 0, 0});
}

/// The family is "Blocks" on the Macintosh, and this on Windows.
std::string FamilyNames(const std::string& onWindows) {
    std::string wide;
    for (const char letter : onWindows) wide += Words({letter});
    // The strings start at 30, after a header of 6 bytes and two records of 12. The Windows name
    // lies 6 bytes further on, behind "Blocks", and its length counts bytes, two for a letter.
    return Words({0, 2, 30, 1, 0, 0, 1, 6, 0, 3, 1, 0x409, 1, static_cast<int>(wide.size()), 6}) + "Blocks" + wide;
}

/// Its glyphs all advance by 1000 and have the codes of the character map, from glyph 1 on.
std::string FontOf(const std::vector<std::string>& glyphs, const std::string& characterMap = SegmentMap('A'),
                   const std::string& names = Words({0, 1, 18, 1, 0, 0, 1, 6, 0}) + "Blocks") {
    // The two zeros leave glyph 0 without an outline. Offsets are stored halved, so a glyph of odd
    // length has to be padded below.
    std::string glyf, loca = Words({0, 0});
    for (const std::string& glyph : glyphs) {
        glyf += glyph + std::string(glyph.size() % 2, '\0');
        loca += Words({static_cast<int>(glyf.size()) / 2});
    }

    const int glyphCount = static_cast<int>(glyphs.size()) + 1;
    // The glyphs must stay the last table: FailuresLeaveNoModel cuts and alters the end of the
    // file and expects to hit the last glyph there. The zeros in "head" select the halved offsets
    // of "loca", and the 1 in "hhea" announces a single advance, which all glyphs share.
    const std::pair<const char*, std::string> tables[] = {{"cmap", characterMap},
                                                          {"head", std::string(54, '\0')},
                                                          {"hhea", std::string(34, '\0') + Words({1})},
                                                          {"hmtx", Words({1000}) + std::string(2 * glyphCount, '\0')},
                                                          {"loca", loca},
                                                          {"maxp", Words({1, 0, glyphCount})},
                                                          {"name", names},
                                                          {"glyf", glyf}};
    std::string directory = Words({1, 0, 8, 0, 0, 0}), data;
    for (const auto& [tag, table] : tables) {
        // 140 is the header of 12 bytes and 8 entries of 16, so another table would change it. The
        // upper words of offset and length are fixed at 0, which limits a font to less than 65536
        // bytes.
        directory += tag + Words({0, 0, 0, 140 + static_cast<int>(data.size()), 0, static_cast<int>(table.size())});
        data += table;
    }
    return directory + data;
}

/// A frame of side 800 around a hole of 400, a round shape, a bar from y = -200 to 200, and the frame with that bar
/// mirrored above it.
std::string BlocksFont(const std::string& characterMap = SegmentMap('A')) {
    // The last glyph puts glyph 1 at (-1, -2), and glyph 3 at (300, 1000) scaled by -1 across and
    // 0.5 upwards. That bar then covers x from 200 to 300 and y from 900 to 1100, half its former
    // area.
    return FontOf({SimpleGlyph({{{0, 0, 1}, {0, 800, 1}, {800, 800, 1}, {800, 0, 1}},
                                {{200, 200, 1}, {600, 200, 1}, {600, 600, 1}, {200, 600, 1}}}),
                   SimpleGlyph({{{0, 90, 1},
                                 {0, 180, 0},
                                 {90, 180, 1},
                                 {180, 180, 0},
                                 {180, 90, 1},
                                 {180, 0, 0},
                                 {90, 0, 1},
                                 {0, 0, 0}}}),
                   SimpleGlyph({{{0, -200, 1}, {0, 200, 1}, {100, 200, 1}, {100, -200, 1}}}),
                   Words({-1, 0, 0, 800, 1100, 0x22, 1, 0xFFFE, 0x43, 3, 300, 1000, -0x4000, 0x2000})},
                  characterMap);
}

class TextTest : public LibraryTest {
protected:
    // A further call overwrites the same file, and the next text has to come from the new font.
    void UseBlocks(const std::string& file = BlocksFont()) {
        WriteFile("blocks.TTF", file);
        Tsrn_TTF_SetFontPath(folder().c_str());
        // The name differs from the family "Blocks" in its case and its leading @, and still has
        // to find it.
        Tsrn_TTF_SetFaceName("@blocks");
        Tsrn_WriteFlag(TSRN_OPTION_TEXT_KEEP_FONT_UNITS, 1);
        Tsrn_TTF_SetDepth(1);
    }

    static ModelSnapshot Built(const char* text) {
        // A function that returns a value cannot use ASSERT, so after a failure the test goes on
        // with whatever model there is.
        EXPECT_EQ(Tsrn_TTF_To3D(text), 1) << text;
        return Snapshot();
    }

    /// Twice the number of solids less twice that of their tunnels.
    static int EulerNumber(const LayerSnapshot& layer) {
        // In a closed mesh a triangle has three edges and shares each with one other, so vertices
        // - edges + faces comes to vertices - faces / 2. A box gives 8 - 12 / 2 = 2. This needs
        // corners that share their vertices.
        return layer.meshVertexCount - static_cast<int>(layer.triangles.size()) / 2;
    }

    static constexpr double kFrameArea = 800 * 800 - 400 * 400;
    static constexpr double kBarArea = 100 * 400;
};

TEST_F(TextTest, AHandMadeFontGivesItsKnownShapes) {
    UseBlocks();
    ModelSnapshot model = Built("A?C");
    // No glyph belongs to '?', and it takes up no room either: the bar of C starts at 1000, right
    // after the advance of A, and ends at 1100.
    EXPECT_TRUE(HasBounds(model, {0, -200, 0}, {1100, 800, 1}));
    EXPECT_NEAR(model.volume(), kFrameArea + kBarArea, kTolerance);

    model = Built("D");
    EXPECT_TRUE(HasBounds(model, {-1, -2, 0}, {799, 1100, 1}));
    EXPECT_NEAR(model.volume(), kFrameArea + kBarArea / 2, kTolerance);

    Tsrn_WriteFlag(TSRN_OPTION_TEXT_KEEP_FONT_UNITS, 0);
    // The text is 1000 units high, from -200 to 800, and is brought to a height of 1, so its width
    // of 1100 becomes 1.1.
    EXPECT_TRUE(HasBounds(Built("AC"), {0, -0.2, 0}, {1.1, 0.8, 1}));
    Tsrn_WriteFlag(TSRN_OPTION_TEXT_FONT_LINE_BOX, 1);
    // Now the 2000 units of the glyph's box are brought to 1 instead, and the letter's 800 become
    // 0.4.
    EXPECT_TRUE(HasBounds(Built("A"), {0, 0, 0}, {0.4, 0.4, 1}));
}

TEST_F(TextTest, TheOptionsStopAtFacesOrAtOutlines) {
    UseBlocks();
    Tsrn_WriteFlag(TSRN_OPTION_TEXT_EXTRUDE, 0);
    // The facing adds up areas with their direction, so a triangle turned over would take its area
    // away from the sum.
    EXPECT_TRUE(Near(Built("D").facing(), {0, 0, kFrameArea + kBarArea / 2}));
    EXPECT_TRUE(Snapshot().lines.empty());
    Tsrn_WriteFlag(TSRN_OPTION_TEXT_REVERSE_OUTLINES, 1);
    EXPECT_TRUE(Near(Built("C").facing(), {0, 0, -kBarArea}));
    Tsrn_WriteFlag(TSRN_OPTION_TEXT_PAIR_HOLES, 0);
    // Eight lines belong to the frame with its hole and four to the bar.
    EXPECT_EQ(Built("D").lines.size(), 12u);
    EXPECT_EQ(Built("A").lines.size(), 8u);
    Tsrn_WriteFlag(TSRN_OPTION_TEXT_SIMPLIFY_OUTLINES, 0);
    // The round shape has four curves of three lines each. Once all points count as lying on the
    // curve, its eight points are joined by eight lines.
    EXPECT_EQ(Built("B").lines.size(), 12u);
    Tsrn_WriteFlag(TSRN_OPTION_TEXT_ALL_POINTS_ON_CURVE, 1);
    EXPECT_EQ(Built("B").lines.size(), 8u);
}

TEST_F(TextTest, OnlyASymbolFontHasItsCodesShifted) {
    UseBlocks(BlocksFont(SegmentMap(0xF041)));
    // The code of 'C' is 0x43, and it has to be found at 0xF043.
    EXPECT_NEAR(Built("C").volume(), kBarArea, kTolerance);
    UseBlocks(BlocksFont(SegmentMap(0x141)));
    // The map holds 0x143, which ends in 0x43 as well, but these codes are not those of a symbol
    // font. The character is reached by its full code alone.
    EXPECT_EQ(Tsrn_TTF_To3D("C"), 0);
    const std::uint16_t wide[] = {0x143, 0};
    EXPECT_EQ(Tsrn_TTF_Unicode_To_3D(wide), 1);
}

TEST_F(TextTest, AFamilyThatIsDividedOnWindowsGivesItsRegularWeight) {
    constexpr int kRegularWidth = 100;
    UseBlocks();
    for (const auto& [file, family, width] : {std::tuple{"black.ttf", "Blocks Black", 300},
                                              {"regular.ttf", "Blocks", kRegularWidth},
                                              {"semibold.ttf", "Blocks SemiBold", 200}}) {
        const std::string bar = SimpleGlyph({{{0, 0, 1}, {0, 800, 1}, {width, 800, 1}, {width, 0, 1}}});
        WriteFile(file, FontOf({bar, bar, bar, bar}, SegmentMap('A'), FamilyNames(family)));
    }
    // The volume tells which file served: 80000 for the regular one, 160000 for the semibold,
    // 240000 for the black, and 480000 for the frame in blocks.TTF.
    EXPECT_NEAR(Built("A").volume(), kRegularWidth * 800, kTolerance);
    // There is no italic one.
    Tsrn_WriteFlag(TSRN_OPTION_TEXT_ITALIC, 1);
    EXPECT_NEAR(Built("A").volume(), kRegularWidth * 800, kTolerance);
}

TEST_F(TextTest, AMacintoshByteMapServesWithoutAWindowsOne) {
    std::string glyphs(256, '\0');
    glyphs['x'] = 3;
    // The byte map is 262 long, a header of 6 and one entry for each of 256 codes. All but 'x'
    // lead to the empty glyph 0, so the A adds nothing.
    UseBlocks(BlocksFont(Words({0, 1, 1, 0, 0, 12, 0, 262, 0}) + glyphs));
    EXPECT_NEAR(Built("Ax").volume(), kBarArea, kTolerance);
}

TEST_F(TextTest, APlateHasTheLettersCutOutAndTheirCountersLeftIn) {
    UseBlocks();
    Tsrn_TTF_SetBorder(50);
    Tsrn_WriteFlag(TSRN_OPTION_TEXT_SEPARATE_OUTLINES, 1);
    ModelSnapshot model = Built("AC");
    EXPECT_THAT(model.names(), ElementsAre("Text", "Text1"));
    // The letters are 1100 wide and 1000 high, and the border adds 50 on each side. The plate
    // starts at x = 0, which moves the letters 50 to the right.
    EXPECT_TRUE(HasBounds(model.layer("Text"), {0, -250, 0}, {1200, 850, 1}));
    EXPECT_NEAR(model.layer("Text").volume(), 1200 * 1100 - kFrameArea - kBarArea, kTolerance);
    EXPECT_NEAR(model.layer("Text1").volume(), kFrameArea + kBarArea, kTolerance);
    EXPECT_EQ(Tsrn_Check_For_Watertight_Meshes(), TSRN_MESHES_CLOSED);

    Tsrn_WriteFlag(TSRN_OPTION_TEXT_LAYER_PER_CHARACTER, 1);
    model = Built("AC");
    // Each character now has its own plate. The first is 800 + 2 * 50 = 900 wide and the second
    // begins where it ends, not at the advance of 1000. The bar lies 50 further in.
    EXPECT_TRUE(HasBounds(model.layer("Text1"), {900, -250, 0}, {1100, 850, 1}));
    EXPECT_TRUE(HasBounds(model.layer("Text3"), {950, -200, 0}, {1050, 200, 1}));
}

TEST_F(TextTest, AGlyphIsWhatItsOutlinesWindAround) {
    struct Case {
        const char* what;
        std::vector<std::vector<std::array<int, 3>>> contours;
        double area;
    };
    // A contour inside another leaves it filled when both run the same way and cuts a hole when
    // they run opposite ways. In the first case the edge from (800, 0) to (-200, 200) meets x = 0
    // at y = 160: it cuts a triangle of 800 by 160 off the block and adds one of 200 by 160
    // outside it.
    const Case cases[] = {
        {"crosses itself near a corner",
         {{{0, 0, 1}, {0, 800, 1}, {800, 800, 1}, {800, 0, 1}, {-200, 200, 1}}},
         800 * 800 - 800 * 160 / 2 + 200 * 160 / 2},
        {"a bow tie", {{{0, 0, 1}, {400, 800, 1}, {0, 800, 1}, {400, 0, 1}}}, 400 * 800 / 2},
        {"two bars that cross",
         {{{0, 300, 1}, {0, 400, 1}, {800, 400, 1}, {800, 300, 1}},
          {{300, 0, 1}, {300, 800, 1}, {400, 800, 1}, {400, 0, 1}}},
         2 * 800 * 100 - 100 * 100},
        {"a bar within a block",
         {{{0, 0, 1}, {0, 800, 1}, {800, 800, 1}, {800, 0, 1}},
          {{300, 300, 1}, {300, 400, 1}, {500, 400, 1}, {500, 300, 1}}},
         800 * 800},
        {"a frame that runs the other way",
         {{{0, 0, 1}, {800, 0, 1}, {800, 800, 1}, {0, 800, 1}},
          {{200, 200, 1}, {200, 600, 1}, {600, 600, 1}, {600, 200, 1}}},
         kFrameArea},
        {"a hole as wide as its block",
         {{{0, 0, 1}, {0, 800, 1}, {800, 800, 1}, {800, 0, 1}},
          {{0, 300, 1}, {800, 300, 1}, {800, 500, 1}, {0, 500, 1}}},
         800 * 600},
        {"a hole along one side",
         {{{0, 0, 1}, {0, 800, 1}, {800, 800, 1}, {800, 0, 1}},
          {{0, 300, 1}, {400, 300, 1}, {400, 500, 1}, {0, 500, 1}}},
         800 * 800 - 400 * 200},
        {"a hole in a corner and one along the same side",
         {{{0, 0, 1}, {0, 800, 1}, {800, 800, 1}, {800, 0, 1}},
          {{0, 0, 1}, {200, 0, 1}, {200, 400, 1}, {0, 400, 1}},
          {{400, 0, 1}, {500, 0, 1}, {500, 300, 1}, {400, 300, 1}}},
         800 * 800 - 200 * 400 - 100 * 300},
        {"a contour without area beside a bar",
         {{{0, 0, 1}, {0, 800, 1}, {100, 800, 1}, {100, 0, 1}}, {{300, 0, 1}, {300, 400, 1}, {300, 800, 1}}},
         800 * 100},
    };
    for (const auto& [what, contours, area] : cases) {
        SCOPED_TRACE(what);
        const std::string bar = SimpleGlyph({{{0, -200, 1}, {0, 200, 1}, {100, 200, 1}, {100, -200, 1}}});
        // The shape under test becomes A and the other letters are plain bars, so B also shows
        // that the shape does not disturb its neighbour.
        UseBlocks(FontOf({SimpleGlyph(contours), bar, bar, bar}));
        EXPECT_NEAR(Built("AB").volume(), area + kBarArea, 0.01);
        EXPECT_GT(Tsrn_Check_For_Watertight_Meshes(), 0);

        Tsrn_TTF_SetBorder(50);
        Tsrn_WriteFlag(TSRN_OPTION_TEXT_BORDER_PLATE, 1);
        const ModelSnapshot model = Built("A");
        const auto [low, high] = model.bounds();
        // What is left of the plate is its full rectangle less the glyph, counters included as
        // solid pieces.
        EXPECT_NEAR(model.volume(), (high[0] - low[0]) * (high[1] - low[1]) - area, 0.01);
        EXPECT_GT(Tsrn_Check_For_Watertight_Meshes(), 0);
        // The border width stays at 50 for the next case, so this flag alone has to take the plate
        // away again.
        Tsrn_WriteFlag(TSRN_OPTION_TEXT_BORDER_PLATE, 0);
    }
}

TEST_F(TextTest, CompositesMayHoldComposites) {
    // B is a bar of 100 x 400 with another of half its size at the end. C is B at half the size, moved; D is C, a
    // turned B, and itself, which adds nothing.
    const std::string bar = SimpleGlyph({{{0, -200, 1}, {0, 200, 1}, {100, 200, 1}, {100, -200, 1}}});
    UseBlocks(FontOf({bar, Words({-1, 0, 0, 0, 0, 0x23, 1, 0, 0, 0x0B, 1, 0, 400, 0x2000}),
                      Words({-1, 0, 0, 0, 0, 0x0B, 2, 300, 0, 0x2000}),
                      Words({-1, 0, 0, 0, 0, 0x23, 3, 200, 0, 0x23, 4, 0, 0, 0x83, 2, 0, 0, 0, 0x4000, -0x4000, 0})}));
    // B has the area of 1.25 bars, and half the size leaves a quarter of it. Its y from -200 to
    // 500 becomes -100 to 250.
    EXPECT_NEAR(Built("C").volume(), kBarArea * 1.25 / 4, kTolerance);
    EXPECT_TRUE(HasBounds(Snapshot(), {300, -100, 0}, {350, 250, 1}));
    // C and a whole B make 1.25 / 4 + 1.25 = 1.25 * 1.25 bars. The turned B spans x from -500 to
    // 200 and C starts at 500, so nothing overlaps.
    EXPECT_NEAR(Built("D").volume(), kBarArea * 1.25 * 1.25, kTolerance);
    EXPECT_TRUE(HasBounds(Snapshot(), {-500, -100, 0}, {550, 250, 1}));
}

TEST_F(TextTest, FailuresLeaveNoModel) {
    BuildCube();
    // Empty or null text is refused before the model is touched, so the layer of the cube remains.
    // Spaces get further: the model is emptied, and then there is nothing to build.
    EXPECT_EQ(Tsrn_TTF_To3D(""), 0);
    EXPECT_EQ(Tsrn_TTF_Unicode_To_3D(nullptr), 0);
    EXPECT_EQ(Snapshot().layers.size(), 1u);
    EXPECT_EQ(Tsrn_TTF_To3D("  "), 0);
    EXPECT_TRUE(Snapshot().layers.empty());
    Tsrn_TTF_SetFaceName("No Such Face");
    EXPECT_EQ(Tsrn_TTF_To3D("A"), 0);

    std::string font = BlocksFont();
    // With its last byte gone the glyph table runs past the end of the file, and this refuses the
    // font even for A, whose own data is whole.
    UseBlocks(font.substr(0, font.size() - 1));
    EXPECT_EQ(Tsrn_TTF_To3D("A"), 0);
    // The last component takes six words, so the low byte of its flags is the eleventh from the
    // end. The bit 0x20 announces a further component where the data stops, which spoils D but not
    // a text without it.
    const std::size_t flagsOfLastComponent = font.size() - 11;
    font[flagsOfLastComponent] |= 0x20;
    UseBlocks(font);
    EXPECT_EQ(Tsrn_TTF_To3D("AD"), 0);
    EXPECT_EQ(Tsrn_TTF_To3D("A"), 1);
}

TEST_F(TextTest, TheDefaultFaceGivesSolidsWithOpenCounters) {
    // The last read has no say in the text.
    ASSERT_EQ(Tsrn_Read(TSRN_READ_WAVEFRONT, SourcePath("examples/house.obj").c_str(), 3), 1);
    Tsrn_TTF_SetHeight(2);
    Tsrn_TTF_SetDepth(0.5);
    ModelSnapshot model = Built("OB8");
    const auto [low, high] = model.bounds();
    EXPECT_TRUE(Near(Point{low[0], high[1] - low[1], high[2] - low[2]}, {0, 2, 0.5}));
    // O has one tunnel, B and 8 have two each: three solids with five tunnels give 6 - 10 = -4.
    EXPECT_EQ(EulerNumber(model.layer("Text")), 2 * 3 - 2 * 5);
    EXPECT_EQ(Tsrn_Check_For_Watertight_Meshes(), TSRN_MESHES_CLOSED);

    Tsrn_WriteFlag(TSRN_OPTION_TEXT_ITALIC, 1);
    EXPECT_NE(Built("OB8").bounds().high[0], high[0]);
    Tsrn_WriteFlag(TSRN_OPTION_TEXT_ITALIC, 0);

    Tsrn_WriteFlag(TSRN_OPTION_TEXT_BOLD, 1);
    Tsrn_WriteFlag(TSRN_OPTION_TEXT_LAYER_PER_CHARACTER, 1);
    const ModelSnapshot bold = Built("OB8");
    EXPECT_GT(bold.volume(), 1.2 * model.volume());
    EXPECT_THAT(bold.names(), ElementsAre("Text0", "Text1", "Text2"));
    EXPECT_EQ(bold.layer("Text2").pen, 3);

    const std::uint16_t withDiaeresis[] = {u'\u00D6', 0};
    ASSERT_EQ(Tsrn_TTF_Unicode_To_3D(withDiaeresis), 1);
    // The letter and its two dots are three solids with one tunnel. A single character goes to the
    // layer "Text", although the option for a layer per character is still on.
    EXPECT_EQ(EulerNumber(SnapshotLayer("Text")), 2 * 3 - 2);
}

TEST_F(TextTest, EveryPrintableLetterIsWatertight) {
    Tsrn_WriteFlag(TSRN_OPTION_TEXT_LAYER_PER_CHARACTER, 1);
    // This makes 94 characters, from '!' to '~'. The space is left out, since each layer has to
    // have a volume.
    std::string letters('~' - ' ', '\0');
    std::iota(letters.begin(), letters.end(), '!');
    for (const char* face : {"Liberation Serif", "Liberation Sans", "Liberation Mono"}) {
        Tsrn_TTF_SetFaceName(face);
        const ModelSnapshot model = Built(letters.c_str());
        for (const LayerSnapshot& letter : model.layers) EXPECT_GT(letter.volume(), 0) << letter.name;
        EXPECT_EQ(Tsrn_Check_For_Watertight_Meshes(), TSRN_MESHES_CLOSED) << face;
    }
}

TEST_F(TextTest, ABevelWiderThanTheHairlinesTurnsNoCapTriangleOver) {
    Tsrn_TTF_SetFaceName("Liberation Serif");
    const std::pair<const char*, double> cases[] = {{"g", 0.0008}, {"d", 0.02}, {"6", 0.02}, {"H", 0.04},
                                                    {"@", 0.04},   {"g", 0.1},  {"&", -0.06}};
    for (const auto& [letter, offset] : cases) {
        SCOPED_TRACE(letter);
        ASSERT_EQ(Tsrn_TTF_To3D(letter), 1);
        ASSERT_EQ(Tsrn_Extrude_Mouse(), 1);
        Tsrn_Edit_Set_Bevel(TSRN_BEVEL_UPPER, 1, offset, 0.02);
        Tsrn_Edit_Extrude_Now();
        Geometry cap = Snapshot();
        // `top` is worked out once, before any triangle goes. A triangle with a corner below it
        // belongs to the sides, the bevel or the bottom, so the upper cap remains.
        std::erase_if(cap.triangles, [top = cap.bounds().high[2]](const Triangle& triangle) {
            return std::ranges::any_of(triangle, [&](const Corner& corner) { return corner.position[2] < top; });
        });
        EXPECT_GT(cap.area(), 0) << offset;
        // A triangle turned over adds to the area but takes away from the facing: 3 up and 1 down
        // give 4 and 2. An empty cap would pass with 0 for both, hence the check before this one.
        EXPECT_NEAR(cap.facing()[2], cap.area(), 1e-12) << offset;
        EXPECT_EQ(Tsrn_Check_For_Watertight_Meshes(), TSRN_MESHES_CLOSED) << offset;
    }
}

TEST_F(TextTest, TheLetterCacheScalesByTheTallestLetterAndLeavesTheModelAlone) {
    UseBlocks();
    BuildCube();
    const LetterTable letters = g_TsrnBase->engine<TRttf>().LoadTtfLetters({.faceName = "Blocks", .extruded = true});
    EXPECT_THAT(Snapshot().names(), ElementsAre("Cube"));
    // D is the tallest letter and reaches 1100. The unit is 1.1 times that, so an advance of 1000
    // becomes about 0.826.
    EXPECT_DOUBLE_EQ(letters['A'].advance, 1000 / (1.1 * 1100));
    // The frame has 8 corners, which take 8 triangles for each cap and 16 for the sides, 32 in
    // all. The bar is a box of 12.
    EXPECT_EQ(letters['D'].geometry.faceCount(), 32 + 12);
    EXPECT_TRUE(letters['E'].geometry.vertices.empty());

    ScriptedUser user;
    user.answers = {Answer::Yes, Answer::No};
    EXPECT_EQ(g_TsrnBase->engine<TRttf>().LoadTtfLetters({.faceName = "No Such Face"})['A'].advance, 0);
    // One message belongs to each answer: after Yes the question comes a second time, and No ends
    // it with an empty table.
    EXPECT_EQ(user.messages.size(), 2u);
}

}  // namespace
}  // namespace tsrn::test
