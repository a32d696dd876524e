// What writers make of names and textures, for formats whose own programs cannot be asked.
#include <regex>
#include <set>

#include "support/library_test.h"
#include "support/model_snapshot.h"
#include "support/sample_landscape.h"
#include "support/sample_models.h"
#include "support/scripted_user.h"

namespace tsrn::test {
namespace {

using testing::Each;
using testing::HasSubstr;
using testing::MatchesRegex;
using testing::Not;

// Gives layers, files and images names that a format forbids or uses itself, and looks at what the
// writers turn them into. BuildBoxes() makes one textured-ready box per name, Write() returns the
// text of the main file, and FindAll() picks the names out of it with a pattern. Where the library
// can read the format, some tests read the file back and check that the geometry or the image's
// name survived.
class WrittenNames : public LibraryTest {
protected:
    void BuildBoxes(const std::vector<std::string>& names) {
        double x = 0;
        for (const std::string& name : names) {
            // The boxes lie at x = 2 to 3, 4 to 5 and so on. They never touch and each has a
            // volume of 1, so the total volume counts them.
            x += 2;
            AddMesh(name, WithUvs(BoxMesh({x, 0, 0}, {x + 1, 1, 1})));
            SetDiffuse(name, {0.8F, 0.4F, 0.2F});
        }
        Tsrn_TransferDone();
    }

    // The default name starts with a digit and has a dollar sign and a hyphen, for writers that
    // name something after the file. Side files are written but not returned.
    std::string Write(int format, std::string_view name = "3d$-.out") {
        Tsrn_Write(format, Path(name).c_str(), 1);
        return ReadFile(name);
    }

    /// What the pattern's group matches, each time.
    static std::vector<std::string> FindAll(const std::string& text, const char* pattern) {
        const std::regex expression(pattern);
        // The 1 asks for the first group instead of the whole match, so each pattern needs one
        // capturing group. The empty braces are the end iterator.
        return {std::sregex_token_iterator(text.begin(), text.end(), expression, 1), {}};
    }

    const ScriptedUser user;
};

TEST_F(WrittenNames, MayaNodesAreIdentifiersAndDistinct) {
    // The first two become equal once a dollar sign turns into an underscore. A_Shape and
    // A_Material clash with nodes made for the layer A, and the last four with names that Maya
    // uses itself.
    BuildBoxes({"PLAN$0$WALLS", "PLAN_0_WALLS", "3-d", "A", "A_Shape", "A_Material", "defaultLayer", "time1", "persp",
                "lambert1"});
    Tsrn_SetTextureName("PLAN$0$WALLS", SourcePath("examples/bricks.png").c_str());
    // Groups add nodes of their own, so both layouts have to keep the names apart.
    for (const int nested : {0, 1}) {
        Tsrn_WriteFlag(TSRN_OPTION_WRITE_HIERARCHY_GROUPS, nested);
        // The pattern also takes the nodes that the file selects without creating them, so a layer
        // that got the name of one would count as a duplicate.
        const auto nodes = FindAll(Write(TSRN_WRITE_MAYA_ASCII), R"re((?:createNode \w+ -n "|select -ne :)([^";]*))re");
        EXPECT_THAT(nodes, Each(MatchesRegex("[A-Za-z_][A-Za-z0-9_]*")));
        // The set drops repeated names, so equal sizes mean that all are distinct.
        EXPECT_EQ(std::set(nodes.begin(), nodes.end()).size(), nodes.size());
        // The layer A takes A and A_Shape for itself, so the layer called A_Shape has to move on
        // to A_Shape_1.
        EXPECT_THAT(nodes, testing::IsSupersetOf({"A", "A_Shape", "A_Shape_1", "persp_1", "lambert1_1"}));
    }
}

TEST_F(WrittenNames, DirectXTextHasIdentifiersThatAreNoKeywords) {
    BuildBoxes({"PLAN$0", "PLAN_0", "-1", "template", "FLOAT"});
    const std::string text = Write(TSRN_WRITE_DIRECTX_ASCII);
    EXPECT_THAT(FindAll(text, R"((?:Frame|Mesh|Material) (\S+) \{)"), Each(MatchesRegex("[A-Za-z_][A-Za-z0-9_-]*")));
    // PLAN$0 and PLAN_0 both come to PLAN_0 and get a 0 and a 1 appended. A hyphen may not come
    // first, so -1 gets an underscore in front, and the keywords get one behind.
    EXPECT_THAT(FindAll(text, R"(Mesh (\S+) \{)"),
                testing::UnorderedElementsAre("PLAN_00", "PLAN_01", "_-1", "template_", "FLOAT_"));
}

TEST_F(WrittenNames, MetafileLabelsAreDistinct) {
    BuildBoxes({"textureshader1", "tableofcontents0", "textureshader"});
    Tsrn_SetTextureName("textureshader", SourcePath("examples/bricks.png").c_str());
    // The writer makes the labels textureshader1 and tableofcontents0 itself, so the layers of
    // those names give way with an underscore. The plain textureshader clashes with nothing and
    // stays.
    EXPECT_THAT(FindAll(Write(TSRN_WRITE_3D_METAFILE_ASCII), R"((t[a-z]{12,}\w*):)"),
                testing::UnorderedElementsAre("textureshader1_", "tableofcontents0_", "textureshader", "textureshader1",
                                              "tableofcontents0"));
}

TEST_F(WrittenNames, AFilesNameOpensNoSoftimageBlock) {
    BuildBoxes({"Box"});
    // The space, the brace, the quote and the semicolon each become an underscore, so a {"b; turns
    // into a___b_ and no stray brace opens a block.
    EXPECT_THAT(Write(TSRN_WRITE_SOFTIMAGE, "a {\"b;.xsi"), HasSubstr("MATLIB-A___b_ {"));
}

TEST_F(WrittenNames, ColladaImagePathsAreUrisAndReadBack) {
    Tsrn_WriteFlag(TSRN_OPTION_TEXTURE_WRITE_FOLDER, 0);
    // A name that is already a valid URI, such as x%5B.png, stays as it is. In 100%.png no hex
    // digits follow the percent sign, so it becomes %25. The space in a b%20.png must be escaped,
    // and then its percent sign is too, which gives %2520.
    constexpr std::pair<const char*, const char*> kUris[] = {
        {"w[1].png", "w%5B1%5D.png"},       {"100%.png", "100%25.png"},       {"#1#.png", "%231%23.png"},
        {"a b.png", "a%20b.png"},           {"a b%20.png", "a%20b%2520.png"}, {"x%5B.png", "x%5B.png"},
        {"Textures/a%20c.png", "a%20c.png"}};
    for (const auto& [name, uri] : kUris) {
        Tsrn_Clear();
        BuildBoxes({"Box"});
        Tsrn_SetTextureName("Box", WriteFile(name, ReadFile(SourcePath("examples/bricks.png"))).c_str());
        EXPECT_THAT(FindAll(Write(TSRN_WRITE_COLLADA, "box.dae"), "<init_from>([^<]*)"), testing::Contains(uri));
        ASSERT_TRUE(Tsrn_Read(TSRN_READ_COLLADA, Path("box.dae").c_str(), 1));
        // The layer must end up with the name of the file on disk, not with the escaped one. This
        // holds for Textures/a%20c.png too, although its URI leaves the folder out.
        EXPECT_THAT(Snapshot().layers.at(0).texture, testing::EndsWith(name));
    }
}

TEST_F(WrittenNames, ALandscapeHasItsCellSizeAndNoEmptyMesh) {
    // The cell size has seven digits, so a writer that kept six would print 1234.57.
    BuildLandscape(3, 2, [](int, int) { return 1; }, 1234.567, 1234.567);
    EXPECT_THAT(Write(TSRN_WRITE_ARCINFO_GRID), HasSubstr("cellsize 1234.567\r"));
    // A single row of heights encloses no cell, so there are no faces, and the scene must come
    // without a mesh instead of with an empty one.
    ASSERT_TRUE(
        Tsrn_Read(TSRN_READ_ARCINFO_GRID,
                  WriteFile("row.asc", "ncols 3\nnrows 1\nxllcorner 0\nyllcorner 0\ncellsize 1\n1 2 3\n").c_str(), 1));
    EXPECT_THAT(Write(TSRN_WRITE_POVRAY, "row.pov"), testing::AllOf(HasSubstr("#version"), Not(HasSubstr("mesh2"))));
}

TEST_F(WrittenNames, KeywordsAsNamesCostNoGeometry) {
    // Some of these begin or end a block in one of the formats below. Others start with characters
    // that an identifier may not have.
    const std::vector<std::string> names = {"0",        "$A",       "-1",       "EOF",       "SECTION",      "endsolid",
                                            "facet",    "usemtl",   "DEF",      "USE",       "NULL",         "_NIL",
                                            "End",      "Table",    "Root",     "Component", "EndComponent", "Refer",
                                            "ProtoEnd", "ClumpEnd", "ModelEnd", "Container", "Vertex",       "Object"};
    // The files are all called Root, like one of the layers, so a format that names its top object
    // after the file has to tell the two apart.
    constexpr std::tuple<int, int, const char*> kFormats[] = {
        {TSRN_WRITE_DXF, TSRN_READ_DXF, "Root.dxf"},
        {TSRN_WRITE_3D_STUDIO_ASCII, TSRN_READ_3D_STUDIO, "Root.asc"},
        {TSRN_WRITE_TRUESPACE_ASCII, TSRN_READ_TRUESPACE, "Root.coa"},
        {TSRN_WRITE_WAVEFRONT, TSRN_READ_WAVEFRONT, "Root.obj"},
        {TSRN_WRITE_STL_ASCII, TSRN_READ_STL, "Root.stl"},
        {TSRN_WRITE_VRML1, TSRN_READ_VRML, "Root.wrl"},
        {TSRN_WRITE_VRML2, TSRN_READ_VRML, "Root.wrl"},
        {TSRN_WRITE_REALIMATION, TSRN_READ_REALIMATION, "Root.rbs"},
        {TSRN_WRITE_LIGHTSCAPE, TSRN_READ_LIGHTSCAPE, "Root.lp"},
        {TSRN_WRITE_RENDERWARE, TSRN_READ_RENDERWARE, "Root.rwx"},
        {TSRN_WRITE_3D_METAFILE_ASCII, TSRN_READ_3D_METAFILE, "Root.3dmf"},
        {TSRN_WRITE_XGL, TSRN_READ_XGL, "Root.xgl"},
        {TSRN_WRITE_STK, TSRN_READ_STK, "Root.mdl"},
        {TSRN_WRITE_CABLEMOD, TSRN_READ_CABLEMOD, "Root.xml"},
    };
    for (const auto& [write, read, file] : kFormats) {
        Tsrn_Clear();
        BuildBoxes(names);
        Write(write, file);
        EXPECT_TRUE(Tsrn_Read(read, Path(file).c_str(), 1)) << file;
        // Each box has a volume of 1, so the 24 names must give 24. A name taken for a keyword
        // would end a block early or hide a box, and the sum would differ.
        EXPECT_NEAR(Snapshot().volume(), static_cast<double>(names.size()), kTolerance) << file;
    }
}

TEST_F(WrittenNames, TextureCoordinatesAloneMakeNoTexture) {
    using namespace std::string_literals;
    // Text that a file has only when an image is used. The s suffix keeps the zero byte in the
    // second mark, which as a plain literal would end there and be empty. The boxes have a red of
    // 0.8, so a diffuse color that starts with 1 does not come from them.
    const std::pair<int, std::string> kTextureMarks[] = {
        {TSRN_WRITE_MAYA_ASCII, "createNode file"},
        {TSRN_WRITE_3D_STUDIO_BINARY, "\x00\xA2"s},
        {TSRN_WRITE_INVENTOR, "diffuseColor 1"},
        {TSRN_WRITE_TRUESPACE_ASCII, "texture:"},
        {TSRN_WRITE_VRML1, "Texture2 "},
        {TSRN_WRITE_VRML2, "ImageTexture"},
        {TSRN_WRITE_X3D, "ImageTexture"},
        {TSRN_WRITE_POVRAY, "image_map"},
        {TSRN_WRITE_VIEWPOINT, "MTSTextureMap"},
        {TSRN_WRITE_DIRECTX_ASCII, "TextureFilename"},
        {TSRN_WRITE_SOFTIMAGE, "SI_Texture2D"},
        {TSRN_WRITE_XGL, "TEXTUREREF"},
        {TSRN_WRITE_COLLADA, "<image"},
        {TSRN_WRITE_STK, "EndTexture"},
        {TSRN_WRITE_KERKYTHEA, "Bitmap Texture"},
        {TSRN_WRITE_XAML, "ImageBrush"},
    };
    BuildBoxes({"Box"});
    for (const auto& [format, mark] : kTextureMarks) EXPECT_THAT(Write(format), Not(HasSubstr(mark))) << format;
    Tsrn_SetTextureName("Box", SourcePath("examples/bricks.png").c_str());
    // The same marks must now appear, which shows that the loop above looked for the right text.
    for (const auto& [format, mark] : kTextureMarks) EXPECT_THAT(Write(format), HasSubstr(mark)) << format;
}

}  // namespace
}  // namespace tsrn::test
