/*
 * Tests the Softimage XSI writer by looking for expected pieces in its text. A test builds squares
 * or a landscape, sets names, flags or pivots, and calls Written, which saves the current model
 * anew, so one test can compare the output before and after a flag changes.
 */
#include <regex>

#include "api/call.h"
#include "core/state.h"
#include "platform/bitmap.h"
#include "support/library_test.h"
#include "support/sample_landscape.h"
#include "support/sample_models.h"

namespace tsrn::test {
namespace {

using testing::ContainsRegex;
using testing::HasSubstr;

class Xsi : public LibraryTest {
protected:
    /// With one blank for each run of white space.
    std::string Written() const {
        Tsrn_Write(TSRN_WRITE_SOFTIMAGE, Path("my Model.xsi").c_str(), 1);
        return std::regex_replace(ReadFile("my Model.xsi"), std::regex("\\s+"), " ");
    }

    static void AddSquare(const char* layer, double z = 0) {
        // The vertices are shared by both triangles, but the UVs are given per triangle corner,
        // six in all, of which four differ.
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
        HasSubstr("SI_MaterialLibrary MATLIB-My model { 1, SI_Material MAT_Plate { 1.0;1.0;1.0;1.0;; 0; 0;0;0;; "));
    EXPECT_THAT(text, HasSubstr("wood.bmp\"; 4; 5; 3; "));
    // Positions turn from (x, y, z) to (x, z, -y), so (2, 2, 0) becomes 2, 0, -2. The six corner
    // UVs shrink to four sorted ones, and the second triangle's (0,0), (1,1), (1,0) become the
    // indices 0,3,2.
    EXPECT_THAT(text, testing::EndsWith(
                          "SI_Model MDL-Plate { SI_Transform SRT-Plate { 1.0, 1.0, 1.0, 0, 0, 0, 0, 0, 0, } "
                          "SI_Mesh MSH-Plate { SI_Shape SHP-Plate-ORG { 3, \"ORDERED\", "
                          "4, \"POSITION\", 0, 0, 0, 0, 0, -2.0, 2.0, 0, -2.0, 2.0, 0, 0, 1, \"NORMAL\", 0, 1.0, 0, "
                          "4, \"TEX_COORD_UV0\", \"Texture_Projection\", 0, 0, 0, 1.0, 1.0, 0, 1.0, 1.0, } "
                          "SI_TriangleList { 2, \"NORMAL|TEX_COORD_UV0\", \"MAT_Plate\", "
                          "0,1,2, 0,2,3, 0,0,0, 0,0,0, 0,1,3, 0,3,2, } } } "));
    // The normals are in the file although this flag is off, and writing must leave the flag as it
    // was.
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
    // One polygon with 4 corners in total is followed by its own corner count, four position
    // indices and four indices of the one normal.
    EXPECT_THAT(Written(), ContainsRegex("SI_PolygonList . 1, [^ ]* \"MAT_Plate\", 4, 4, ([0-3],){4} 0,0,0,0, "));
    Tsrn_WriteFlag(TSRN_OPTION_WRITE_QUADS, 0);
    EXPECT_THAT(Written(), HasSubstr("SI_TriangleList { 2, "));
}

TEST_F(Xsi, ModelsNestOrCombine) {
    AddSquare("Low");
    AddSquare("Top", 5);
    Tsrn_SetLayerParent("Top", "Low");
    Tsrn_SetLayerPivotPoint("Low", Point{1, 0, 0}.data());
    Tsrn_SetLayerPivotPoint("Top", Point{0, 0, 5}.data());
    Tsrn_WriteFlag(TSRN_OPTION_WRITE_HIERARCHY_GROUPS, 1);
    // Top opens before Low's model has closed, which makes it a child. Its offset is the
    // difference of the pivots, (0,0,5) - (1,0,0) = (-1,0,5), with the axes turned to -1, 5, 0.
    EXPECT_THAT(
        Written(),
        HasSubstr("0,3,2, } } SI_Model MDL-Top { SI_Transform SRT-Top { 1.0, 1.0, 1.0, 0, 0, 0, -1.0, 5.0, 0, }"));
    Tsrn_WriteFlag(TSRN_OPTION_COMBINE_LAYERS, 1);
    EXPECT_THAT(Written(),
                ContainsRegex("MDL-my_Model .* 8, \"POSITION\".* 2, [^ ]* \"MAT_Low\".* 2, [^ ]* \"MAT_Top\""));
}

TEST_F(Xsi, LandscapeHasANormalForEachCell) {
    BuildSlope();
    // Twelve grid points form six cells of four corners, hence 24 indices. The first cell,
    // 0,1,5,4, shows rows of four points, and the last uses normal 5.
    EXPECT_THAT(Written(), ContainsRegex("12, \"POSITION\".* 6, \"NORMAL\", -0.09.*SI_PolygonList . 6, \"NORMAL\", "
                                         "\"MAT_Landscape\", 24, (4, ){6}0,1,5,4, .* 5,5,5,5, "));
}

}  // namespace
}  // namespace tsrn::test
