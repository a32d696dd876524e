/*
 * Writes models and drawings as DXF into a test folder and checks the groups of the file, or reads
 * the file back and compares the result with a snapshot taken before. Most tests go out through
 * Write, while a copy of saved entities takes ReadForCopy and then Copy, which drive the engine.
 * Both ways work on one global state. Options stay set from one write to the next within a test,
 * and a file that is read back takes the place of the model, so the order of the steps matters.
 */
#include <sys/resource.h>

#include <csignal>

#include "core/angles.h"
#include "core/state.h"
#include "dxf_test.h"
#include "formats/dxf/dxf_engine.h"
#include "formats/dxf/dxf_out_dialog.h"
#include "support/sample_landscape.h"
#include "support/scripted_user.h"

namespace tsrn::test {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;
using testing::StartsWith;

// Gives the tests a way back from the file and a second way out for copied drawings. Copy needs a
// ReadForCopy before it, and ReadBack needs a file that has already been written.
class DxfWriting : public DxfTest {
protected:
    // The file read becomes the current model, so a snapshot for comparison has to be taken before
    // this call. A Snapshot() afterwards shows what was read, no longer what was written.
    ModelSnapshot ReadBack(std::string_view name = "out.dxf") {
        EXPECT_EQ(Tsrn_Read(TSRN_READ_DXF, Path(name).c_str(), 1), 1);
        return Snapshot();
    }

    /// No call of the interface leaves a model of saved entities, so the engine is driven directly.
    void ReadForCopy(std::string_view groups) {
        const std::string file = AsFile(groups);
        state.model().dxfMode = DxfMode::DxfToDxf;
        state.engine<TRwdxf>().Read(InputFile("in.dxf", AsBytes(file)));
        // With no decimals the coordinates of a copy come out as whole numbers, so the expected
        // groups can be given as "10 1" rather than "10 1.000000".
        state.options.numbers.coordinateDecimals = 0;
    }

    // WriteByType goes by the mode that ReadForCopy has set in the model. The model survives the
    // writing, so one reading can be copied again with another release or other options.
    std::string Copy(DxfOptions::Release release) {
        state.options.dxf.release = release;
        state.WriteByType(Path("out.dxf"));
        return AsWords(ReadFile("out.dxf"));
    }

    // Refers to the same global state that the Tsrn_ calls use, so an option or a model changed
    // here is seen by the next call of the interface.
    TTsrnBase& state = *g_TsrnBase;
};

// The corners leave in reverse order, 2, 1, 0, and the last one is repeated as the fourth corner
// that a 3DFACE has. The height 1e-7 would be 0.000000 with six decimals, so that one number gets
// more of them.
TEST_F(DxfWriting, OneTriangleGivesExactlyTheseGroups) {
    AddMesh("Cube", {.vertices = {{0, 0, 0}, {0, 1, 0}, {1.5, 0, 1e-7}}, .faces = {{0, 1, 2}}});
    Tsrn_TransferDone();
    const std::string file = Write();
    EXPECT_EQ(AsWords(file),
              "0 SECTION 2 TABLES 0 TABLE 2 LTYPE 70 1 0 LTYPE 2 CONTINUOUS 70 64 3 Solid line 72 65 73 0 40 0.000000 "
              "0 ENDTAB 0 TABLE 2 LAYER 70 1 0 LAYER 2 Cube 70 0 62 7 6 CONTINUOUS 0 ENDTAB 0 ENDSEC "
              "0 SECTION 2 ENTITIES 0 3DFACE 8 Cube 10 1.500000 20 0.000000 30 0.0000001000000000 "
              "11 0.000000 21 1.000000 31 0.000000 12 0.000000 22 0.000000 32 0.000000 "
              "13 0.000000 23 0.000000 33 0.000000 0 ENDSEC 0 EOF");
    // AsWords hides line ends and padding, so these are checked in the raw file: CR LF after each
    // value, group codes three wide and whole numbers six wide.
    EXPECT_THAT(file, StartsWith("  0\r\nSECTION\r\n"));
    EXPECT_THAT(file, HasSubstr("\r\n 70\r\n    64\r\n"));

    // The first call tells the size and the second fills a buffer of that size, which must hold
    // the same bytes as the file.
    std::string buffer(Tsrn_PreBufferWrite(TSRN_WRITE_DXF), ' ');
    Tsrn_BufferWrite(TSRN_WRITE_DXF, 1, buffer.data(), static_cast<int>(buffer.size()));
    EXPECT_EQ(buffer, file);

    Tsrn_WriteFlag(TSRN_OPTION_COORDINATE_DECIMALS, 2);
    Tsrn_WriteFlag(TSRN_OPTION_DXF_LINE_END, 1);
    // Without the tables no layer entry can carry the pen, so the entity states it itself as 62 7.
    Tsrn_WriteFlag(TSRN_OPTION_DXF_SECTIONS, 0);
    EXPECT_THAT(Write(), StartsWith("  0\nSECTION\n  2\nENTITIES\n  0\n3DFACE\n  8\nCube\n 62\n     7\n 10\n1.50\n"));
    // The CR LF of the first DXF writes must not carry over into a file of another format.
    EXPECT_THAT(Write(TSRN_WRITE_WAVEFRONT, "later.obj"), Not(HasSubstr("\r")));
}

TEST_F(DxfWriting, MeshesLinesAndPointsReadBack) {
    for (const int write3dFaces : {1, 0}) {
        Tsrn_Clear();
        BuildBox();
        BuildLines();
        BuildPoints();
        // Joins the triangles in pairs, so the polyface of the box declares 8 vertices in group 71
        // and 6 faces in group 72. Left as triangles it would have 12 faces.
        state.MakeQuads();
        const ModelSnapshot written = Snapshot();
        Tsrn_WriteFlag(TSRN_OPTION_DXF_WRITE_3DFACES, write3dFaces);
        EXPECT_THAT(AsWords(Write()), HasSubstr(write3dFaces ? "0 3DFACE" : "70 64 71 8 72 6"));
        const ModelSnapshot read = ReadBack();
        EXPECT_EQ(read.names(), written.names());
        EXPECT_TRUE(SameSurface(read, written));
    }
    Tsrn_WriteFlag(TSRN_OPTION_WRITE_LINE_RECORDS, 0);
    Tsrn_WriteFlag(TSRN_OPTION_WRITE_POINT_RECORDS, 0);
    // Corners are reversed by default, which the reader undoes. With the option off, the box of
    // volume 64 reads back inside out and its volume turns negative.
    Tsrn_WriteFlag(TSRN_OPTION_REVERSE_WINDING, 0);
    Write();
    EXPECT_THAT(ReadBack().names(), ElementsAre("Box"));
    EXPECT_NEAR(Snapshot().volume(), -64, kTolerance);
}

TEST_F(DxfWriting, CombinedLayersTakeTheFileNameAndKeepTheirPens) {
    // The two entities differ in layer and pen. Combining gives them one layer name but must leave
    // the pens 1 and 3 on the entities, as a single layer entry could not tell them apart.
    Read("0 LINE 8 A 62 1 11 1 0 3DFACE 8 B 62 3 11 1 22 1");
    Tsrn_WriteFlag(TSRN_OPTION_COMBINE_LAYERS, 1);
    EXPECT_THAT(AsWords(Write(TSRN_WRITE_DXF, "my part.dxf")),
                AllOf(HasSubstr("2 LAYER 70 1 0 LAYER 2 my_part"), HasSubstr("0 LINE 8 my_part 62 1"),
                      HasSubstr("0 3DFACE 8 my_part 62 3")));
    // A name of 90 letters is cut to 79. The " 62" that follows in the expected text proves that
    // no further letter was written.
    EXPECT_THAT(AsWords(Write(TSRN_WRITE_DXF, std::string(90, 'n') + ".dxf")),
                HasSubstr("0 LINE 8 " + std::string(79, 'n') + " 62"));
}

TEST_F(DxfWriting, ColouredPointsNameTheirOwnPens) {
    Read("0 POINT 8 A 10 1");
    // The one point of the cloud gets one colour entry, and it is the pen of this entry that goes
    // into group 62 of the point.
    state.model().dxfDataList.first()->cloudColors.Append({.color = {}, .pen = 42});
    EXPECT_THAT(AsWords(Write()), HasSubstr("0 POINT 8 A 62 42 10 1.0"));
}

TEST_F(DxfWriting, ALargePolyfaceIsWrittenWholeUnlessItMayBeDivided) {
    std::string faces;
    // Each triangle lies in a plane of its own, x = face, so none share a corner. That makes 3 *
    // 11000 = 33000 vertices, more than the 32767 that a signed 16-bit number holds.
    for (int face = 0; face < 11000; ++face) faces += fmt::format("0 3DFACE 8 A 10 {0} 11 {0} 21 1 12 {0} 32 1 ", face);
    Read(faces);
    Tsrn_WriteFlag(TSRN_OPTION_DXF_WRITE_3DFACES, 0);
    EXPECT_THAT(AsWords(Write()), HasSubstr("70 64 71 33000"));
    // With leave to divide, the layer goes out as several polyfaces, the first named A_01.
    // Together they must still hold all 11000 triangles.
    Tsrn_WriteFlag(TSRN_OPTION_DIVIDE_WITHOUT_ASKING, 1);
    EXPECT_THAT(AsWords(Write()), HasSubstr("0 POLYLINE 8 A_01"));
    EXPECT_EQ(ReadBack().triangles.size(), 11000u);
}

TEST_F(DxfWriting, ATextIsWrittenAsItWasRead) {
    Tsrn_WriteFlag(TSRN_OPTION_DXF_TEXT_MODE, 1);
    Tsrn_WriteFlag(TSRN_OPTION_DXF_WRITE_TEXT, 1);
    Tsrn_WriteFlag(TSRN_OPTION_COORDINATE_DECIMALS, 1);
    Read("0 TEXT 8 A 10 3 20 4 30 5 40 2.5 50 -30 71 2 1 Hello 210 1");
    // A line break inside the text would end the value and make the 0 after it a group code. The
    // writer has to put a blank in its place.
    state.model().dxfDataList.first()->text->text += "\n0";
    const std::string file = Write();
    EXPECT_THAT(
        AsWords(file),
        HasSubstr("ENTITIES 0 TEXT 8 A 10 3.0 20 4.0 30 5.0 40 2.5 1 Hello 0 50 -30.0 71 2 210 1.0000000000000000"));
    // The words alone cannot tell a line break from a blank, as AsWords treats both alike, so the
    // blank is looked for in the raw file.
    EXPECT_THAT(file, AllOf(HasSubstr("Hello 0"), Not(HasSubstr("3DFACE"))));

    // The same text, once marked as coming from VRML, is written with a smaller height, 1.6 for
    // 2.5.
    state.model().dxfDataList.first()->text->fromVrml = true;
    EXPECT_THAT(AsWords(Write()), HasSubstr("40 1.6 1 Hello"));
}

TEST_F(DxfWriting, EachLineOfAVrmlTextIsATextOfItsOwn) {
    Tsrn_WriteFlag(TSRN_OPTION_VRML_TEXT_MODE, 1);
    Tsrn_WriteFlag(TSRN_OPTION_DXF_WRITE_TEXT, 1);
    const std::string sign = "#VRML V2.0 utf8\nShape { geometry Text { string [ \"Hello\" \"World\" ] } }";
    ASSERT_TRUE(Tsrn_Read(TSRN_READ_VRML, WriteFile("sign.wrl", sign).c_str(), 1));
    EXPECT_THAT(AsWords(Write()), AllOf(HasSubstr("1 Hello"), HasSubstr("1 World"), Not(HasSubstr("3DFACE"))));
}

TEST_F(DxfWriting, ATextIsInLatin1AndSpellsOtherCharactersByTheirNumbers) {
    Tsrn_WriteFlag(TSRN_OPTION_DXF_TEXT_MODE, 1);
    Tsrn_WriteFlag(TSRN_OPTION_DXF_WRITE_TEXT, 1);
    // UTF-8 turns into Latin-1, as C3 BC into FC, and a character outside Latin-1, such as C5 81,
    // is spelled \U+0141. A text that is Latin-1 already, or already spelled so, stays as it is
    // and is not converted twice. The last case is half of a surrogate pair, which is no character
    // by itself and keeps its spelling.
    for (const auto& [text, written] : {std::pair("T\xC3\xBCr", "T\xFCr"),
                                        {"T\xFCr", "T\xFCr"},
                                        {"\xC5\x81\xC3\xB3", "\\U+0141\xF3"},
                                        {"\\U+0141\xF3", "\\U+0141\xF3"},
                                        {"\\U+D83C", "\\U+D83C"}}) {
        Read(std::string("0 TEXT 8 A 40 1 1 ") + text);
        // The 0 ENDSEC right after the value makes sure that the text ends there.
        EXPECT_THAT(AsWords(Write()), HasSubstr(std::string("40 1.000000 1 ") + written + " 0 ENDSEC"));
    }
}

TEST_F(DxfWriting, ATextFollowsItsLettersWhileTheyKeepTheirShape) {
    Tsrn_WriteFlag(TSRN_OPTION_DXF_TEXT_MODE, 2);
    Tsrn_WriteFlag(TSRN_OPTION_DXF_WRITE_TEXT, 1);
    Tsrn_WriteFlag(TSRN_OPTION_COORDINATE_DECIMALS, 2);
    // Passes every vertex of the letters to move, in order, and stores them before writing. The
    // writer thus sees changed letters beside the text that was read, and has to find the
    // placement from them.
    const auto writeMoved = [&](auto move) {
        const int count = Tsrn_VertexCount("A");
        std::vector<float> vertices(3 * count);
        Tsrn_GetAllFloatVertices("A", count, vertices.data());
        for (int vertex = 0; vertex < count; ++vertex) move(std::span<float, 3>(&vertices[3 * vertex], 3));
        Tsrn_SetAllFloatVertices("A", count, vertices.data());
        Tsrn_TransferDone();
        return AsWords(Write());
    };
    const std::string text = "0 TEXT 8 A 10 3 20 4 30 5 40 2.5 41 0.50 1 Hello";
    Read(text);
    // A shift by 100 moves the insertion point from x = 3 to 103 and leaves the height and the
    // width factor alone.
    EXPECT_THAT(writeMoved([](auto p) { p[0] += 100; }),
                AllOf(HasSubstr("TEXT 8 A 10 103.00 20 4.00 30 5.00 40 2.50 41 0.50 1 Hello 0 ENDSEC"),
                      Not(HasSubstr("3DFACE"))));
    Tsrn_ScaleObject(Point{2, 2, 2}.data());
    // Doubling takes (103, 4, 5) to (206, 8, 10) and the height from 2.5 to 5. The quarter turn
    // then sends (x, y) to (-y, x), giving (-8, 206) and an angle of 90. The pair holds copies, so
    // p[0] is not overwritten before it is used.
    EXPECT_THAT(writeMoved([](auto p) { std::tie(p[0], p[1]) = std::pair(-p[1], p[0]); }),
                HasSubstr("TEXT 8 A 10 -8.00 20 206.00 30 10.00 40 5.00 41 0.50 1 Hello 50 90.00 0 ENDSEC"));
    const ModelSnapshot moved = Snapshot();
    EXPECT_TRUE(SameSurface(ReadBack(), moved, {.tolerance = 1e-3}));

    const double tilt = 0.01;
    // Two small shears make nearly a turn of 0.01 radians about the x axis. The text lies near y =
    // 206, so it rises by about 2, a hundred times the tolerance below. Just the surface is
    // compared, whichever way it was written.
    writeMoved([&](auto p) {
        p[2] += tilt * p[1];
        p[1] -= tilt * p[2];
    });
    const ModelSnapshot tilted = Snapshot();
    EXPECT_TRUE(SameSurface(ReadBack(), tilted, {.tolerance = 0.02}));

    // Each of these edits gives letters that no text of the same kind can have: stretched along x
    // by a scale, the same done to the vertices, slanted out of their plane, and with a single
    // vertex moved. The writer must then fall back to faces.
    for (int edit = 0; edit < 4; ++edit) {
        Read(text);
        if (edit == 0) Tsrn_ScaleObject(Point{2, 1, 1}.data());
        // The lambda keeps its own copy of first between calls, so edit 3 moves the first vertex
        // and no other.
        const std::string file = writeMoved([&, first = true](auto p) mutable {
            if (edit == 1) p[0] *= 2;
            if (edit == 2) p[2] += p[0] / 10;
            if (edit == 3 && std::exchange(first, false)) p[1] += 1;
        });
        EXPECT_THAT(file, AllOf(HasSubstr("0 3DFACE 8 A"), Not(HasSubstr("0 TEXT")))) << edit;
    }
}

TEST_F(DxfWriting, ALandscapeIsOneQuadForEachCell) {
    for (const int write3dFaces : {1, 0}) {
        BuildSlope();
        ScriptedUser user;
        // The dialog opens inside Write, so its answers have to be queued beforehand.
        user.dialogs = {[](DialogDriver dialog) {
            dialog.Click("1");
            dialog.Click("OK");
        }};
        Tsrn_WriteFlag(TSRN_OPTION_DXF_WRITE_3DFACES, write3dFaces);
        Write();
        // Six cells are written as quads and each reads back as two triangles, which makes 12.
        EXPECT_EQ(ReadBack().triangles.size(), 12u);
        EXPECT_TRUE(Near(Snapshot().facing(), {-120, -300, 1200}));
    }
}

TEST_F(DxfWriting, TheContoursOfAConeAreCircles) {
    const auto buildCone = [] {
        // The cone has its top of 103 at (20, 20) and falls by 5 for each unit, down to a floor of
        // 3 at distance 20. At a level z its radius is (103 - z) / 5.
        BuildLandscape(
            41, 41, [](int column, int row) { return std::max(3.0, 103 - 5 * std::hypot(column - 20, row - 20)); }, 1,
            1);
    };
    const auto enterInterval = [](DialogDriver dialog) {
        // Levels start at the lowest height, so steps of 21 give 3, 24, 45, 66 and 87. The next,
        // 108, lies above the top.
        dialog.Type("ContourInterval", "21");
        dialog.Click("OK");
    };
    buildCone();
    ScriptedUser user;
    user.dialogs = {enterInterval};
    const std::string whole = Write(TSRN_WRITE_DXF_CONTOURS);
    EXPECT_THAT(user.dialogCaptions, ElementsAre("Save Contour Lines"));
    EXPECT_THAT(AsWords(whole),
                StartsWith("0 SECTION 2 ENTITIES 0 POLYLINE 8 Landscape 66 1 10 0.0 20 0.0 30 3.0 0 VERTEX"));
    std::map<double, double> lengths;
    for (const auto& [from, to] : ReadBack().lines) {
        lengths[from[2]] += std::hypot(to[0] - from[0], to[1] - from[1]);
        // Level 3 is left out because there the cone meets its flat floor and the line need not be
        // a circle.
        if (from[2] > 3) {
            EXPECT_NEAR(std::hypot(from[0] - 20, from[1] - 20), (103 - from[2]) / 5, 0.1);
        }
    }
    // For level 24 the radius is 79 / 5 = 15.8 and the circumference about 99.3. The lines are
    // made of chords between grid edges, hence the wide tolerance.
    for (const double level : {24, 45, 66, 87}) EXPECT_NEAR(lengths[level], ToRadians(360) * (103 - level) / 5, 4);
    EXPECT_EQ(lengths.size(), 5u);

    // ReadBack has replaced the landscape by lines, so the cone must be built again.
    buildCone();
    user.dialogs = {[&](DialogDriver dialog) {
        enterInterval(dialog);
        // The escape is set once the dialog is filled in, so that it stops the tracing. The lines
        // found up to then must still form a complete file, with the last polyline closed by
        // SEQEND and the section ended.
        user.escapeAtCheck = 4;
    }};
    const std::string part = Write(TSRN_WRITE_DXF_CONTOURS, "part.dxf");
    EXPECT_LT(part.size(), whole.size());
    EXPECT_THAT(AsWords(part), testing::EndsWith("0 SEQEND 8 Landscape 0 ENDSEC 0 EOF"));
}

/// The vertices of each polyline in a file.
std::vector<std::vector<Point>> PolylinesOf(const std::string& file) {
    std::vector<std::vector<Point>> lines;
    const std::vector<std::string_view> words = SplitTokens(file, " \r\n");
    // The header point of a POLYLINE is skipped, as just VERTEX entries are collected. The bound
    // keeps the last word used, eight after VERTEX, inside the list.
    for (std::size_t word = 0; word + 9 < words.size(); ++word) {
        if (words[word] == "POLYLINE") lines.emplace_back();
        if (words[word] != "VERTEX") continue;
        // After VERTEX come 8, the layer, 10, x, 20, y, 30, z, so x is four words on and the
        // others follow in steps of two. This holds as long as the layer name has no blank.
        const auto axis = [&](std::size_t number) { return TextToDouble(words[word + 4 + 2 * number]); };
        lines.back().push_back({axis(0), axis(1), axis(2)});
    }
    return lines;
}

TEST_F(DxfWriting, ContourLinesHaveNoGaps) {
    const double diagonal = std::sqrt(2);
    // Each row gives the grid size, the heights, the number of lines above level 0 and their total
    // length. On the slope, levels 1 to 7 have 1, 2, 3, 4, 3, 2 and 1 diagonals, 16 in all. The
    // terraces have heights 0, 1, 1, 2, 2 and give two lines of 4. The pyramid has one ring of
    // side 2, and its top gives none. The saddle is cut twice, each time by half a diagonal.
    const std::tuple<int, std::function<double(int, int)>, std::size_t, double> surfaces[] = {
        {5, [](int column, int row) { return column + row; }, 7, 16 * diagonal},
        {5, [](int column, int) { return (column + 1) / 2; }, 2, 8},
        {5, [](int column, int row) { return 2 - std::max(std::abs(column - 2), std::abs(row - 2)); }, 1, 8},
        {2, [](int column, int row) { return column == row ? 2 : 0; }, 2, diagonal},
    };
    for (const auto& [size, height, count, length] : surfaces) {
        BuildLandscape(size, size, height, 1, 1);
        std::vector<std::vector<Point>> lines = PolylinesOf(Write(TSRN_WRITE_DXF_CONTOURS));
        // The lowest level can run along flat ground or the border, so it is not counted.
        std::erase_if(lines, [](const std::vector<Point>& line) { return line.front()[2] == 0; });
        EXPECT_EQ(lines.size(), count);
        double total = 0;
        for (const std::vector<Point>& line : lines) {
            const auto isOnBorder = [edge = size - 1](const Point& end) {
                return end[0] == 0 || end[1] == 0 || end[0] == edge || end[1] == edge;
            };
            // A contour may end at the edge of the grid or return to its start. An end anywhere
            // else is a gap.
            EXPECT_TRUE(line.front() == line.back() || (isOnBorder(line.front()) && isOnBorder(line.back())));
            for (std::size_t point = 1; point < line.size(); ++point)
                total += std::hypot(line[point][0] - line[point - 1][0], line[point][1] - line[point - 1][1]);
        }
        EXPECT_NEAR(total, length, kTolerance);
    }
}

TEST_F(DxfWriting, LevelsMayLieCloserThanFloatsCanTell) {
    // At 2^26 neighbouring floats are 8 apart, since a float has 24 significant bits. The heights
    // rise by 0, 16 and 32, so the five levels expected below are all the floats in that range.
    constexpr double kHigh = 1 << 26;
    BuildLandscape(3, 4, [](int column, int) { return kHigh + 16 * column; });
    Write(TSRN_WRITE_DXF_CONTOURS);
    std::set<double> levels;
    for (const auto& [from, to] : ReadBack().lines) levels.insert(from[2] - kHigh);
    EXPECT_THAT(levels, ElementsAre(0, 8, 16, 24, 32));
}

TEST_F(DxfWriting, AFullDiskLeavesNoContourFile) {
    BuildLandscape(200, 200, [](int column, int row) { return column + 0.3 * row; });
    rlimit usual{};
    getrlimit(RLIMIT_FSIZE, &usual);
    // Just the soft limit is lowered. The hard limit stays, as an ordinary process could not raise
    // it again.
    const rlimit small{1000, usual.rlim_max};
    // Writing past the limit raises SIGXFSZ, which would end the process. While it is ignored the
    // write fails with an error instead, as on a full disk. It has to be ignored before the limit
    // is set and restored after the limit is lifted.
    const auto handler = std::signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &small);
    Write(TSRN_WRITE_DXF_CONTOURS);
    setrlimit(RLIMIT_FSIZE, &usual);
    std::signal(SIGXFSZ, handler);
    // The file cut off at 1000 bytes must have been removed, not left behind.
    EXPECT_TRUE(std::filesystem::is_empty(folder()));
}

TEST_F(DxfWriting, TracedOutlinesAreClosed) {
    BuildLines();
    // WriteByType goes by the mode of the model, so this alone selects the outlines.
    state.model().dxfMode = DxfMode::Outlines;
    state.WriteByType(Path("out.dxf"));
    EXPECT_EQ(ReadBack().layer("Lines").lines.size(), 4u);
}

TEST_F(DxfWriting, ACopiedDrawingFollowsTheRelease) {
    using enum DxfOptions::Release;
    // The drawing mixes what the releases treat differently: header variables of several kinds, a
    // level 3D line, an MTEXT, an aligned text, a level polyline and a polyface.
    ReadForCopy(Section("HEADER",
                        "9 $VIEWCTR 10 1 20 2 9 $FLATLAND 70 0 9 $EXTMIN 10 1 20 2 30 3 9 $TILEMODE 70 1 9 $NEW 70 1 9 "
                        "$TDCREATE 40 1.5") +
                Section("ENTITIES", "0 3DLINE 8 A 30 5 11 1 31 5 0 MTEXT 8 A 1 New 0 TEXT 8 A 1 Hi 73 2 11 4 " +
                                        Polyline("", {{0, 0, 3}, {1, 0, 3}}) +
                                        "0 POLYLINE 8 A 70 64 0 VERTEX 70 192 0 VERTEX 70 128 71 1 72 -1 0 SEQEND"));
    state.options.dxf.sections = DxfOptions::Sections::WithHeader;
    // In the flat release a common height moves into group 38 and the z groups vanish, also from
    // $EXTMIN. $FLATLAND becomes 1 though 0 was read. The MTEXT, the alignment of the text and the
    // polyface are left out.
    EXPECT_THAT(Copy(R10Flatland),
                AllOf(HasSubstr("HEADER 9 $EXTMIN 10 1 20 2 9 $TDCREATE 40 1.5000000000 9 $FLATLAND 70 1 9 $VIEWCTR 10 "
                                "1 20 2 0 ENDSEC"),
                      HasSubstr("ENTITIES 0 3DLINE 8 A 38 5 10 0 20 0 11 1 21 0 0 TEXT 8 A 10 0 20 0 30 0 40 0 1 Hi "
                                "0 POLYLINE 8 A 38 3 66 1 0 VERTEX 8 A 38 3 10 0 20 0 0 VERTEX 8 A 38 3 10 1 20 0 0 "
                                "SEQEND 8 A 38 3 0 ENDSEC")));
    // The later release keeps z and writes the 3DLINE as a LINE. The alignment point gets its
    // unread y and z as 0, and a polyface face gets all four of its index groups.
    EXPECT_THAT(
        Copy(R11),
        AllOf(HasSubstr("HEADER 9 $EXTMIN 10 1 20 2 30 3 9 $TDCREATE 40 1.5000000000 9 $TILEMODE 70 1 0 ENDSEC"),
              HasSubstr("0 LINE 8 A 10 0 20 0 30 5"), HasSubstr("1 Hi 73 2 11 4 21 0 31 0"),
              HasSubstr("70 128 71 1 72 -1 73 0 74 0")));
}

TEST_F(DxfWriting, ACopiedDrawingKeepsItsSheetBesideAModel) {
    // A negative pen marks a layer that is switched off, and group 67 with 1 puts an entity on the
    // sheet. Neither may drop a point from the copy or change the order.
    ReadForCopy(Section("TABLES", "0 TABLE 2 LAYER 0 LAYER 2 Off 62 -1 0 ENDTAB") +
                Section("ENTITIES", "0 POINT 8 Off 67 1 10 9 0 POINT 8 Off 10 1"));
    EXPECT_THAT(Copy(DxfOptions::Release::R11),
                HasSubstr("ENTITIES 0 POINT 8 Off 67 1 10 9 20 0 30 0 0 POINT 8 Off 10 1 20 0 30 0 0 ENDSEC"));
}

TEST_F(DxfWriting, LevelEntitiesOfACopiedDrawingAreFlattened) {
    ReadForCopy(Section("ENTITIES",
                        "0 POINT 8 A 30 2 50 9 0 ARC 8 A 40 3 51 90 230 -1 0 SOLID 8 A 38 4 11 1 22 1 "
                        "0 SHAPE 8 A 30 5 40 2 2 S 41 3"));
    // The arc has its normal along -z, which a height alone cannot express, so it keeps its z and
    // its normal. The solid has three corners, and the fourth is filled with the third, (0, 1).
    EXPECT_THAT(Copy(DxfOptions::Release::R10Flatland),
                AllOf(HasSubstr("0 POINT 8 A 38 2 10 0 20 0 50 9 0 ARC 8 A 10 0 20 0 30 0 40 3 50 0 51 90 210 0.0"),
                      HasSubstr("0 SOLID 8 A 38 4 10 0 20 0 11 1 21 0 12 0 22 1 13 0 23 1 "
                                "0 SHAPE 8 A 38 5 10 0 20 0 40 2 2 S 41 3 0 ENDSEC")));
}

TEST_F(DxfWriting, ACopiedDrawingKeepsItsTablesBlocksAndAttributes) {
    // Several entries do not fit together: DASH declares two dashes but lists three, nothing uses
    // IDLE, block B inserts itself and one INSERT names a block that does not exist.
    ReadForCopy(
        Section("TABLES",
                "0 LTYPE 2 DASH 3 d 70 64 72 65 40 3 73 2 49 1 49 -2 49 3 0 LTYPE 2 IDLE 0 STYLE 2 Fancy 3 f.shx 41 1 "
                "40 2 42 3 50 4 71 6") +
        Section("BLOCKS", Block("B", "0 CIRCLE 8 0 6 DASH 40 2 0 INSERT 8 0 2 B")) +
        Section("ENTITIES",
                "0 INSERT 8 A 66 1 2 B 42 2 0 ATTRIB 8 A 1 v 2 TAG 7 Fancy 0 SEQEND 0 INSERT 8 A 2 Missing 0 DIMENSION "
                "8 A 2 B"));
    // Two dashes are written as declared, the block loses its reference to itself, and the INSERT
    // of Missing is dropped, so the DIMENSION follows the SEQEND directly.
    EXPECT_THAT(
        Copy(DxfOptions::Release::R10),
        AllOf(HasSubstr("2 DASH 70 64 3 d 72 65 73 2 40 3 49 1 49 -2 0 LTYPE 2 CONTINUOUS"),
              HasSubstr("2 Fancy 70 0 40 2 41 1 50 4 71 6 42 3 3 f.shx"),
              HasSubstr("0 BLOCK 8 0 2 B 70 0 10 0 20 0 30 0 0 CIRCLE 8 0 6 DASH 10 0 20 0 30 0 40 2 0 ENDBLK"),
              HasSubstr(
                  "0 INSERT 8 A 66 1 2 B 10 0 20 0 30 0 42 2 0 ATTRIB 8 A 10 0 20 0 30 0 40 0 1 v 2 TAG 70 0 7 Fancy "
                  "0 SEQEND 8 A 0 DIMENSION 8 A 2 B")));
    state.options.dxf.replaceFontNames = true;
    EXPECT_THAT(Copy(DxfOptions::Release::R10), HasSubstr("3 txt 4 0 ENDTAB"));
    // With no kinds chosen the insert of B remains, but its attributes go, and with them the group
    // 66 that announces them.
    state.options.dxf.entityKinds = 0;
    EXPECT_THAT(Copy(DxfOptions::Release::R10), HasSubstr("ENTITIES 0 INSERT 8 A 2 B 10 0 20 0 30 0 42 2 0 ENDSEC"));
}

TEST_F(DxfWriting, TheDialogSetsTheOptions) {
    ScriptedUser user;
    user.dialogs = {[](DialogDriver dialog) {
                        dialog.Type("Precision", "12");
                        dialog.Type("Primary Font", std::string(80, 'f'));
                        dialog.Type("Big Font", "big");
                        for (const char* control :
                             {"Output Entity: TEXT", "Output As Polyface", "Output Entites Section Only", "OK"})
                            dialog.Click(control);
                    },
                    [](DialogDriver dialog) {
                        // 1x is no number, and the precision falls back to 6, not to the 12
                        // entered before.
                        dialog.Type("Precision", "1x");
                        dialog.Click("OK");
                    }};
    ASSERT_TRUE(RunDxfOutDialog(state));
    const DxfOptions& options = state.options.dxf;
    EXPECT_EQ(state.options.numbers.coordinateDecimals, 12);
    // The font name of 80 letters is refused and txt stays. In binary 29 is 11101, so the bit of
    // value 2 is off.
    EXPECT_THAT(std::tie(options.styleFontName, options.styleBigFontName, options.entityKinds, options.sections),
                testing::FieldsAre("txt", "big", 29, DxfOptions::Sections::EntitiesOnly));
    EXPECT_FALSE(options.write3dFaces);
    RunDxfOutDialog(state);
    EXPECT_EQ(state.options.numbers.coordinateDecimals, 6);
}

}  // namespace
}  // namespace tsrn::test
