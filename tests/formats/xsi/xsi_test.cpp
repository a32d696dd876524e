/*
 * Checks the text of the XSI writer. The library refuses to read this format back, so Parse
 * rebuilds triangles from the text and SameGeometry compares them with the model, while other
 * tests look for literal passages. Parse keeps the shape it read last, and the triangle and
 * polygon lists that follow index its arrays, so a shape has to come before its lists. Written
 * folds white space first, which lets the expected passages run across line ends.
 */
#include <regex>
#include <sstream>

#include "api/call.h"
#include "core/state.h"
#include "platform/bitmap.h"
#include "support/library_test.h"
#include "support/model_snapshot.h"
#include "support/sample_landscape.h"
#include "support/sample_models.h"

namespace tsrn::test {
namespace {

using testing::ContainsRegex;
using testing::HasSubstr;

// A missing or malformed word records a failure and yields an empty value. The stream then stays
// failed, so later calls report failures too.
template <class T = std::string>
T Take(std::istream& words) {
    T word{};
    EXPECT_TRUE(words >> word);
    return word;
}

/// One array of a shape.
struct Component {
    std::string name;
    std::vector<std::vector<double>> entries;
};

std::vector<Component> TakeShape(std::istream& words) {
    std::vector<Component> shape(Take<int>(words));
    EXPECT_EQ(Take(words), "\"ORDERED\"");
    for (auto& [name, entries] : shape) {
        // The count stands before the name, as in 4, "POSITION", so the entries are sized before
        // their width is known.
        entries.resize(Take<int>(words));
        name = Take(words);
        const int width = name == "\"COLOR\"" ? 4 : name == "\"TEX_COORD_UV0\"" ? 2 : 3;
        // Texture coordinates carry one more word, the name of their projection, ahead of the
        // numbers.
        if (width == 2) Take(words);
        for (std::vector<double>& entry : entries) {
            for (int i = 0; i < width; ++i) entry.push_back(Take<double>(words));
        }
    }
    return shape;
}

void SetComponent(Corner& corner, const std::string& name, const std::vector<double>& v) {
    // Undoes the writer's change of axes: the corner 0,2,0 is written as 0,0,-2 and comes back as
    // 0,2,0.
    if (name == "\"POSITION\"") corner.position = {v[0], -v[2], v[1]};
    if (name == "\"NORMAL\"") corner.normal = {float(v[0]), float(-v[2]), float(v[1])};
    if (name == "\"COLOR\"") corner.color = {float(v[0]), float(v[1]), float(v[2]), float(v[3])};
    if (name == "\"TEX_COORD_UV0\"") corner.uv = {float(v[0]), float(v[1])};
}

/// Takes a list that indexes the arrays of a shape. Its polygons run anticlockwise.
void TakeFaceList(std::istream& words, bool polygons, const std::vector<Component>& shape, Geometry& geometry) {
    std::vector<int> sizes(Take<int>(words), 3);
    // The list names its arrays except for the positions: "NORMAL|TEX_COORD_UV0" has one bar, and
    // 1 + 2 gives the three arrays of the shape.
    EXPECT_EQ(std::ranges::count(Take(words), '|') + 2, std::ssize(shape));
    EXPECT_THAT(Take(words), testing::StartsWith("\"MAT_"));
    // A polygon list goes on with its total of corners and then the size of each polygon, so the
    // total must be taken first. Triangles need neither.
    std::vector<Corner> corners(polygons ? Take<int>(words) : 3 * sizes.size());
    if (polygons) std::ranges::generate(sizes, [&] { return Take<int>(words); });
    for (const auto& [name, entries] : shape) {
        // Indices are grouped by array, not by corner: those of all positions come first, then
        // those of the next array. An index beyond its array makes at() throw, which fails the
        // test.
        for (Corner& corner : corners) SetComponent(corner, name, entries.at(Take<unsigned>(words)));
    }
    auto first = corners.begin();
    for (const int size : sizes) {
        // Cuts a polygon into a fan and turns it round to the model's clockwise order: corners 0
        // to 3 give 2,1,0 and 3,2,0.
        for (int k = 2; k < size; ++k) geometry.triangles.push_back({first[k], first[k - 1], first[0]});
        first += size;
    }
    EXPECT_EQ(first, corners.end());
}

/// What a file holds, in the model's axes. Its counts and indices are checked on the way.
Geometry Parse(std::string text) {
    std::ranges::replace(text, ',', ' ');
    std::istringstream words(text);
    std::vector<Component> shape;
    Geometry geometry;
    for (std::string word; words >> word;) {
        if (word != "SI_Shape" && word != "SI_TriangleList" && word != "SI_PolygonList") continue;
        // Skips the name of a shape as well, up to and including the brace.
        words.ignore(std::ssize(text), '{');
        if (word == "SI_Shape") {
            shape = TakeShape(words);
        } else {
            TakeFaceList(words, word == "SI_PolygonList", shape, geometry);
        }
        // A count that is too small or too large leaves something other than the closing brace
        // here.
        EXPECT_EQ(Take(words), "}");
    }
    return geometry;
}

class Xsi : public LibraryTest {
protected:
    /// With one blank for each run of white space.
    std::string Written() const {
        Tsrn_Write(TSRN_WRITE_SOFTIMAGE, Path("my Model.xsi").c_str(), 1);
        return std::regex_replace(ReadFile("my Model.xsi"), std::regex("\\s+"), " ");
    }

    static void AddSquare(const char* layer, double z = 0) {
        // Clockwise seen from above, so the square faces up. The texture coordinates go by face
        // corner, hence six for four vertices.
        AddMesh(layer, {.vertices = {{0, 0, z}, {0, 2, z}, {2, 2, z}, {2, 0, z}},
                        .faces = {{0, 1, 2}, {0, 2, 3}},
                        .uvs = {{0, 0}, {0, 1}, {1, 1}, {0, 0}, {1, 1}, {1, 0}}});
        Tsrn_TransferDone();
    }
};

TEST_F(Xsi, WritesATexturedMesh) {
    AddSquare("Plate");
    api::Call([&](TTsrnBase& state) { state.SaveImageByExtension(Path("wo\"od.bmp"), TMy_Bitmap(5, 3)); });
    Tsrn_SetTextureName("Plate", Path("wo\"od.bmp").c_str());
    const std::string text = Written();
    EXPECT_THAT(text, testing::StartsWith("xsi 0350txt 0032 SI_FileInfo { \"\", \"Unknown\", "));
    EXPECT_THAT(
        text,
        HasSubstr("SI_MaterialLibrary MATLIB-My_model { 1, SI_Material MAT_Plate { 1.0;1.0;1.0;1.0;; 0; 0;0;0;; "));
    EXPECT_THAT(text, HasSubstr("wood.bmp\"; 4; 5; 3; "));
    // The faces 0,1,2 and 0,2,3 appear reversed. One normal serves all six corners, and the six
    // texture coordinates shrink to four different ones in sorted order, so 1,1 has index 3.
    EXPECT_THAT(text, testing::EndsWith(
                          "SI_Model MDL-Plate { SI_Transform SRT-Plate { 1.0, 1.0, 1.0, 0, 0, 0, 0, 0, 0, } "
                          "SI_Mesh MSH-Plate { SI_Shape SHP-Plate-ORG { 3, \"ORDERED\", "
                          "4, \"POSITION\", 0, 0, 0, 0, 0, -2.0, 2.0, 0, -2.0, 2.0, 0, 0, 1, \"NORMAL\", 0, 1.0, 0, "
                          "4, \"TEX_COORD_UV0\", \"Texture_Projection\", 0, 0, 0, 1.0, 1.0, 0, 1.0, 1.0, } "
                          "SI_TriangleList { 2, \"NORMAL|TEX_COORD_UV0\", \"MAT_Plate\", "
                          "2,1,0, 3,2,0, 0,0,0, 0,0,0, 3,1,0, 2,3,0, } } } "));
    // Normals are written although their option is off, and writing does not switch it on.
    EXPECT_EQ(Tsrn_ReadFlag(TSRN_OPTION_WRITE_VERTEX_NORMALS), 0);
    EXPECT_FALSE(Tsrn_Read(TSRN_READ_SOFTIMAGE, Path("my Model.xsi").c_str(), 1));
}

TEST_F(Xsi, MissingTextureHasNoSize) {
    AddSquare("Plate");
    Tsrn_SetTextureName("Plate", WriteFile("broken.png", "no image").c_str());
    EXPECT_THAT(Written(), HasSubstr("broken.png\"; 4; 0; 0; "));
}

TEST_F(Xsi, QuadsGiveAPolygonList) {
    AddSquare("Plate");
    Tsrn_MakeQuads();
    // One polygon, four corners in total, four in that polygon, then its position indices and four
    // times the single normal.
    EXPECT_THAT(Written(), ContainsRegex("SI_PolygonList . 1, [^ ]* \"MAT_Plate\", 4, 4, ([0-3],){4} 0,0,0,0, "));
    Tsrn_WriteFlag(TSRN_OPTION_WRITE_QUADS, 0);
    EXPECT_THAT(Written(), HasSubstr("SI_TriangleList { 2, "));
}

TEST_F(Xsi, SolidsFaceOutwardAndCornersKeepTheirValues) {
    AddMesh("Box", WithColors(WithNormals(WithUvs(BoxMesh({1, 2, 3}, {3, 6, 11})))));
    Tsrn_TransferDone();
    Tsrn_MakeQuads();
    Tsrn_WriteFlag(TSRN_OPTION_WRITE_VERTEX_COLORS, 1);
    for (const int quads : {0, 1}) {
        Tsrn_WriteFlag(TSRN_OPTION_WRITE_QUADS, quads);
        EXPECT_TRUE(SameGeometry(Parse(Written()), Snapshot(), {.uvs = true, .normals = true, .colors = true}));
    }
}

TEST_F(Xsi, ModelsNestOrCombine) {
    AddSquare("Low");
    AddSquare("Top", 5);
    Tsrn_SetLayerParent("Top", "Low");
    Tsrn_SetLayerPivotPoint("Low", Point{1, 0, 0}.data());
    Tsrn_SetLayerPivotPoint("Top", Point{0, 0, 5}.data());
    Tsrn_WriteFlag(TSRN_OPTION_WRITE_HIERARCHY_GROUPS, 1);
    // Two braces close the list and the mesh but not Low's model, so Top lies inside it. Its
    // offset from Low's pivot is -1,0,5, written as -1,5,0.
    EXPECT_THAT(
        Written(),
        HasSubstr("2,3,0, } } SI_Model MDL-Top { SI_Transform SRT-Top { 1.0, 1.0, 1.0, 0, 0, 0, -1.0, 5.0, 0, }"));
    Tsrn_WriteFlag(TSRN_OPTION_COMBINE_LAYERS, 1);
    // One model takes the file's name and holds the vertices of both squares, 4 + 4, with a list
    // of two triangles for each material.
    EXPECT_THAT(Written(),
                ContainsRegex("MDL-my_Model .* 8, \"POSITION\".* 2, [^ ]* \"MAT_Low\".* 2, [^ ]* \"MAT_Top\""));
}

TEST_F(Xsi, CountsAndIndicesHoldWhereOnlySomeMeshesHaveUvsAndColors) {
    AddMesh("Mixed", WithColors(WithUvs(BoxMesh())));
    AddMesh("Plain", BoxMesh({5, 5, 5}, {6, 7, 8}));
    AddSquare("Plate", 20);
    Tsrn_MakeQuads();
    const ModelSnapshot model = Snapshot();
    api::Call([](TTsrnBase& state) {
        const LayerList& layers = state.model().layers;
        // Puts a record without texture coordinates or colors into the layer of one that has both.
        // The snapshot above was taken earlier, as the move changes no corner.
        layers.Find("Plain")->firstRecord()->SetLayer(layers.Find("Mixed"));
    });
    Tsrn_WriteFlag(TSRN_OPTION_WRITE_VERTEX_COLORS, 1);
    Tsrn_WriteFlag(TSRN_OPTION_XSI_LIGHTS, 1);
    for (const int combined : {0, 1}) {
        for (const int quads : {0, 1}) {
            Tsrn_WriteFlag(TSRN_OPTION_COMBINE_LAYERS, combined);
            Tsrn_WriteFlag(TSRN_OPTION_WRITE_QUADS, quads);
            const std::string text = Written();
            EXPECT_TRUE(SameGeometry(Parse(text), model, {.uvs = true}));
            EXPECT_THAT(text, HasSubstr("\"NORMAL|COLOR|TEX_COORD_UV0\""));
            EXPECT_THAT(text, HasSubstr("SI_Light light3 { 3, 1.0, 1.0, 1.0, 1.0, -1.0, -1.0, 135.0, -45.0, 0, }"));
        }
    }
}

TEST_F(Xsi, LandscapeHasANormalForEachCell) {
    const Geometry folds = BuildFolds();
    EXPECT_TRUE(SameGeometry(Parse(Written()), folds));
    BuildSlope();
    // Twelve points in rows of four make six cells, each with its own normal, so the last cell
    // uses index 5 four times. The first normal starts with -120 / 1243, about -0.097.
    EXPECT_THAT(Written(), ContainsRegex("12, \"POSITION\".* 6, \"NORMAL\", -0.09.*SI_PolygonList . 6, \"NORMAL\", "
                                         "\"MAT_Landscape\", 24, (4, ){6}1,5,4,0, .* 5,5,5,5, "));
    Tsrn_SetTextureName("Landscape", WriteFile("map.jpg", "").c_str());
    EXPECT_EQ(Parse(Written()).triangles.size(), 12);
    // Four points in a row divide the image into thirds.
    EXPECT_THAT(Written(), HasSubstr("12, \"TEX_COORD_UV0\", \"Texture_Projection\", 0, 0, 0.3333, 0, "));
}

}  // namespace
}  // namespace tsrn::test
