// Every text reader, and its recognition, takes the same file however it is spaced.
#include <regex>

#include "support/library_test.h"
#include "support/model_snapshot.h"
#include "support/scripted_user.h"

namespace tsrn::test {
namespace {

/// The changes that a format does not allow.
enum Fixed : unsigned { kNothing = 0, kGaps = 1, kIndent = 2, kBlankLines = 4, kFirstLine = 8 };

// One corpus file with what may be done to its white space. The rows of kSamples fill these fields
// by position, so their order counts.
struct Sample {
    int format;
    std::string_view file;     ///< In fuzz/corpus.
    std::string_view comment;  ///< A whole line; empty where the format has none.
    // Flags joined with |; a change whose needs share a bit with it is left out for this sample.
    unsigned fixed = kNothing;
};

// The remark holds a number, so a reader that does not skip the line may take it for data.
constexpr std::string_view kHash = "# 1 remark";
constexpr std::string_view kXmlComment = "<!-- 1 remark -->";

// DXF goes by pairs of lines, a code and its value, so an extra empty line would shift every pair
// after it. The Nastran file in columns goes by position within the line, so neither gaps nor
// indents may change there, while the one with commas takes every change.
constexpr Sample kSamples[] = {
    {TSRN_READ_WAVEFRONT, "obj/house.obj", kHash},
    {TSRN_READ_STL, "stl/ascii.stl", ""},
    {TSRN_READ_DXF, "dxf/entities.dxf", "", kIndent | kBlankLines},
    {TSRN_READ_DXF, "dxf/blocks.dxf", "", kIndent | kBlankLines},
    {TSRN_READ_DXF_POINT_CLOUD, "dxf_cloud/scan.dxf", "", kIndent | kBlankLines},
    {TSRN_READ_VIDEOSCAPE, "videoscape/details.geo", ""},
    {TSRN_READ_3D_STUDIO, "3ds/two_materials.asc", ""},
    {TSRN_READ_3D_METAFILE, "3dmf/primitives.3dmf", kHash},
    {TSRN_READ_3D_METAFILE, "3dmf/textured_mesh_text.3dmf", kHash},
    {TSRN_READ_TRUESPACE, "truespace/group.coa", "", kFirstLine},
    {TSRN_READ_TRUESPACE, "truespace/skipped_chunk.coa", "", kFirstLine},
    {TSRN_READ_MAYA_RTG, "rtg/scene.rtg", ""},
    {TSRN_READ_RENDERWARE, "rwx/clumps.rwx", kHash},
    {TSRN_READ_RENDERWARE, "rwx/avatar.rwx", kHash},
    {TSRN_READ_VRML, "vrml/scene_v1.wrl", kHash},
    {TSRN_READ_VRML, "vrml/written_v2.wrl", kHash},
    {TSRN_READ_COLLADA, "collada/textured.dae", kXmlComment},
    {TSRN_READ_COLLADA, "collada/every_polygon_size.dae", kXmlComment},
    {TSRN_READ_CABLEMOD, "cablemod/surfaces.xml", kXmlComment},
    {TSRN_READ_XGL, "xgl/scene.xgl", kXmlComment},
    {TSRN_READ_NASTRAN, "nastran/columns.bdf", "$ 1, remark", kGaps | kIndent},
    {TSRN_READ_NASTRAN, "nastran/commas.bdf", "$ 1, remark"},
    {TSRN_READ_TECPLOT, "tecplot/zones.dat", kHash},
    {TSRN_READ_LIGHTSCAPE, "lightscape/room.lp", ""},
    {TSRN_READ_STK, "stk/craft.mdl", kHash},
    {TSRN_READ_XYZ, "xyz/mesh.xyz", kHash},
    {TSRN_READ_XYZ, "xyz/scan.xyz", kHash},
    {TSRN_READ_XYZ_NO_MESH, "xyz_points/points.xyz", kHash},
    {TSRN_READ_GEOGRATIS, "csv/degrees.csv", kHash},
    {TSRN_READ_MAXNC, "maxnc/serpentine.txt", "(1 remark)", kBlankLines},
    {TSRN_READ_SHOPBOT, "shopbot/raster.sbp", "' 1 remark"},
    {TSRN_READ_DEM_ASCII, "dem_ascii/rows.txt", ""},
    {TSRN_READ_ARCINFO_GRID, "arcinfo/voids.asc", ""},
};

struct Change {
    std::string_view name;
    const char* pattern;
    const char* replacement;
    // The flags that forbid this change; with kNothing it is made to every sample.
    unsigned needs = kNothing;
};

// The patterns look for "\n" alone as the line end, which holds because PlainText has already
// turned the others into it.
constexpr Change kChanges[] = {
    {"tabs", " ", "\t", kGaps},
    {"several blanks", " ", "   ", kGaps},
    {"blanks round commas", ",", " ,\t", kGaps},
    {"leading blanks", "\n", "\n  ", kIndent},
    {"leading tabs", "\n", "\n\t", kIndent},
    {"trailing blanks", "\n", " \t \n"},
    {"empty lines", "\n", "\n\n", kBlankLines},
    {"blank lines", "\n", "\n \t\n", kBlankLines},
    {"blank lines first", "^", "\n \n  ", kFirstLine},
    {"blank lines last", "$", "\n \n\n"},
    {"CR LF", "\n", "\r\n"},
    {"CR", "\n", "\r"},
    {"no last line end", "\\s+$", ""},
};

// In the replacement $& is the whole match and $1 the first group. The Nastran remark "$ 1,
// remark" survives because a blank follows its dollar sign.
std::string Replaced(const std::string& text, const char* pattern, const std::string& replacement) {
    return std::regex_replace(text, std::regex(pattern), replacement);
}

/// The size and heights of a landscape.
std::vector<float> LoadedGrid() {
    int columns = 0, rows = 0;
    Tsrn_GetDemSize(&columns, &rows);
    // The column count comes first, so that 2 by 6 and 3 by 4 cells with the same heights do not
    // compare equal. If both sizes stay 0, the result is a single 0.
    std::vector<float> grid(1, static_cast<float>(columns));
    for (int cell = 0; cell < columns * rows; ++cell) {
        // Cell 7 of a grid with 3 columns is column 1, row 2. The call writes straight into the
        // new element, whose address holds until the vector grows again.
        Tsrn_GetDemHeight(cell % columns, cell / columns, &grid.emplace_back());
    }
    return grid;
}

class WhiteSpace : public LibraryTest {
protected:
    // Loads both texts and compares the models. A failed ASSERT leaves just this helper, so the
    // loops that call it go on to the next change.
    void ExpectSameModel(const Sample& sample, const std::string& plain, const std::string& changed) {
        // Both texts are written under the sample's own file name, so the extension is the same
        // for the two reads and the second text replaces the first.
        const std::string name = std::filesystem::path(sample.file).filename();
        ASSERT_TRUE(Tsrn_Read(sample.format, WriteFile(name, plain).c_str(), 1));
        const ModelSnapshot expected = Snapshot();
        // Model and grid must be taken before the second read, which replaces what the library
        // holds.
        const std::vector<float> expectedGrid = LoadedGrid();
        ASSERT_TRUE(Tsrn_Read(sample.format, WriteFile(name, changed).c_str(), 1));
        const ModelSnapshot model = Snapshot();
        EXPECT_EQ(LoadedGrid(), expectedGrid);
        EXPECT_TRUE(SameGeometry(model, expected, {.uvs = true, .normals = true, .colors = true}));
        // The loop below uses one index for both lists, so unequal counts have to stop here.
        ASSERT_EQ(model.layers.size(), expected.layers.size());
        for (std::size_t i = 0; i < model.layers.size(); ++i) {
            EXPECT_EQ(model.layers[i].diffuse, expected.layers[i].diffuse);
            EXPECT_EQ(model.layers[i].texture, expected.layers[i].texture);
        }
    }

    std::string PlainText(std::string_view file) const {
        return Replaced(ReadFile(SourcePath("fuzz/corpus/" + std::string(file))), "\r\n?", "\n");
    }

    ScriptedUser user;  ///< Is told of the missing textures.
};

TEST_F(WhiteSpace, ChangesNothingInAnyTextFormat) {
    for (const Sample& sample : kSamples) {
        SCOPED_TRACE(sample.file);
        const std::string plain = PlainText(sample.file);
        for (const Change& change : kChanges) {
            SCOPED_TRACE(change.name);
            // DXF has kIndent | kBlankLines, which is 6: leading blanks need 2 and are skipped,
            // tabs need 1 and are tried.
            if (change.needs & sample.fixed) continue;
            ExpectSameModel(sample, plain, Replaced(plain, change.pattern, change.replacement));
        }
        if (sample.comment.empty()) continue;
        SCOPED_TRACE("comment lines");
        // A remark follows every line, the last included, but none comes before the first.
        ExpectSameModel(sample, plain, Replaced(plain, "\n", "\n" + std::string(sample.comment) + "\n"));
    }
}

TEST_F(WhiteSpace, NorDoesWhatOnlySomeFormatsAllow) {
    // Changes that suit a single format, as file, pattern and replacement. The DXF row puts a 999
    // comment before each pair of lines, and its text ENDSEC must not end a section.
    const std::tuple<int, const char*, const char*, const char*> cases[] = {
        {TSRN_READ_DXF, "dxf/blocks.dxf", ".*\n.*\n", "999\nENDSEC\n$&"},
        {TSRN_READ_NASTRAN, "nastran/repeated_grid.bdf", ",", "\t"},
        {TSRN_READ_NASTRAN, "nastran/repeated_grid.bdf", "^", "\xEF\xBB\xBF"},
        {TSRN_READ_SHOPBOT, "shopbot/raster.sbp", "^", "\xEF\xBB\xBF"},
        {TSRN_READ_TECPLOT, "tecplot/zones.dat", " *= *", "="},
        {TSRN_READ_TECPLOT, "tecplot/zones.dat", " *= *", " = "},
        {TSRN_READ_WAVEFRONT, "obj/house.obj", "\n", " # 1 remark\n"},
        {TSRN_READ_RENDERWARE, "rwx/clumps.rwx", "\n", " # 1 remark\n"},
        {TSRN_READ_STK, "stk/textured.mdl", "\n", " # 1 remark\n"},
        {TSRN_READ_XYZ, "xyz/scan.xyz", "\n", " # 1 remark\n"},
        {TSRN_READ_COLLADA, "collada/textured.dae", "=\"", " = \""},
        {TSRN_READ_COLLADA, "collada/textured.dae", ">([^<]+)<", ">\n\t$1\n<"},
        {TSRN_READ_XGL, "xgl/scene.xgl", ">([^<]+)<", ">\n\t$1\n<"},
        {TSRN_READ_XGL, "xgl/scene.xgl", "ff0000FF", "ff0000FF\n "},
    };
    for (const auto& [format, file, pattern, replacement] : cases) {
        SCOPED_TRACE(std::string(file) + ": " + replacement);
        // The comment stays empty and fixed at its default, as the helper looks at format and file
        // alone.
        ExpectSameModel({format, file, ""}, PlainText(file), Replaced(PlainText(file), pattern, replacement));
    }
}

TEST_F(WhiteSpace, TextInUtf16IsRefused) {
    for (const Sample& sample : kSamples) {
        // Each text starts with the byte order mark of its kind, followed by every character with
        // a zero byte after or before it.
        std::string littleEndian = "\xFF\xFE", bigEndian = "\xFE\xFF";
        for (const char c : PlainText(sample.file)) {
            // The braces add exactly two characters; added as a C string, the text would stop at
            // the zero.
            littleEndian += {c, '\0'};
            bigEndian += {'\0', c};
        }
        const std::string name = std::filesystem::path(sample.file).filename();
        for (const std::string& text : {littleEndian, bigEndian})
            EXPECT_FALSE(Tsrn_Read(sample.format, WriteFile(name, text).c_str(), 1)) << sample.file;
    }
}

}  // namespace
}  // namespace tsrn::test
