/*
 * Checks the reading and writing of 3D Metafiles in their text form and in binary of either byte
 * order. Inputs are put together in memory, as text by one helper and as bytes by Binary, then
 * saved to the test's folder and read by the library, and a snapshot of the model is compared with
 * the expected geometry and materials. The writing tests either look for exact pieces in the
 * output or read it back and compare it with the model from before. The files have Y up while the
 * model has Z up, so a stored (x, y, z) is expected as (x, -z, y).
 */
#include "support/library_test.h"
#include "support/model_snapshot.h"
#include "support/sample_landscape.h"
#include "support/sample_models.h"

namespace tsrn::test {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

// The text form comes first and the binary one second. The texture test picks them by index and
// relies on this order.
constexpr int kForms[] = {TSRN_WRITE_3D_METAFILE_ASCII, TSRN_WRITE_3D_METAFILE_BINARY};

std::string Text(const std::string& objects) {
    return "\n3DMetafile ( 1 6 Normal toc> )\n" + objects;
}

/// Makes the bytes of a binary file.
struct Binary {
    bool bigEndian;

    // Takes the lowest bytes of the value as they lie in memory, which assumes a little-endian
    // host, and reverses them for a big-endian file. Number(254, 2) gives FE 00 or 00 FE. The size
    // must not exceed 4.
    std::string Number(std::uint32_t value, int size = 4) const {
        std::string bytes(reinterpret_cast<const char*>(&value), size);
        return bigEndian ? std::string(bytes.rbegin(), bytes.rend()) : bytes;
    }
    std::string Floats(std::initializer_list<float> values) const {
        std::string bytes;
        for (const float value : values) bytes += Number(std::bit_cast<std::uint32_t>(value));
        return bytes;
    }
    // An object is a code of four letters, the size of its data and the data. The size leaves out
    // the 8 bytes before the data. In a little-endian file the code is reversed too, so cntr is
    // stored as rtnc.
    std::string Object(const std::string& code, const std::string& data = "") const {
        return (bigEndian ? code : std::string(code.rbegin(), code.rend())) + Number(data.size()) + data;
    }
    // The leading code appears as 3DMF or FMD3, from which a reader can tell the byte order.
    std::string File(const std::string& objects) const { return Object("3DMF", std::string(16, '\0')) + objects; }
};

class Metafile : public LibraryTest {
protected:
    // Several tests name textures that do not exist, and a question about them would disturb the
    // test.
    Metafile() { Tsrn_WriteFlag(TSRN_OPTION_TEXTURE_ASK_FOR_MISSING, 0); }

    int Read(const std::string& bytes) {
        return Tsrn_Read(TSRN_READ_3D_METAFILE, WriteFile("in.3dmf", bytes).c_str(), 1);
    }

    std::string Write(int format) {
        Tsrn_Write(format, Path("out.3dmf").c_str(), 1);
        return ReadFile("out.3dmf");
    }

    // The corners (1, 2, 3), (1, 2, 5) and (3, 2, 3) of the file become (1, -3, 2), (1, -5, 2) and
    // (3, -3, 2). The legs are 2 long, so the area is 2, and it faces up.
    void ExpectTheRedTriangle() {
        const ModelSnapshot model = Snapshot();
        ASSERT_THAT(model.names(), ElementsAre("Object"));
        EXPECT_TRUE(HasBounds(model, {1, -5, 2}, {3, -3, 2}));
        EXPECT_TRUE(Near(model.facing(), {0, 0, 2}));
        EXPECT_TRUE(Near(model.layers[0].diffuse, {1, 0, 0}));
    }
};

TEST_F(Metafile, ReadsOneTriMeshAlikeInEveryForm) {
    // Puts the awkward parts of the syntax into one file: a hash sign and brackets within a
    // string, a remark ended by a lone carriage return, a label, commas between numbers and
    // numbers without a leading zero. The red of 1.7 has to be cut to 1.
    ASSERT_TRUE(
        Read(Text("CString ( \"a # (remark)\" ) label: Container(TriMesh(1 0 1 0 3 0 # counts\r"
                  "0 1 2  0 1 0 0  1, 2, 3  1 2 5  3 2 3  0 0 0 0 0 0 False)"
                  "Container(AttributeSet() DiffuseColor(1.7 0 0) TransparencyColor(.25 .25 .25)))")));
    ExpectTheRedTriangle();
    // The file tells how much light passes as .25 per channel, yet the model ends up with 1 - 0.25
    // = 0.75.
    EXPECT_FLOAT_EQ(Snapshot().layers[0].transparency, 0.75f);

    // The width of an index depends on the number of points and changes at the limits tried here:
    // 254 points take one byte, 255 take two and 65535 take four. One byte is given up although
    // the highest index of 255 points, 254, would still fit.
    for (const auto& [points, indexSize] : {std::pair{254, 1}, {255, 2}, {65535, 4}}) {
        for (const Binary b : {Binary{true}, Binary{false}}) {
            std::string mesh;
            for (const int count : {1, 0, 0, 0, points, 0}) mesh += b.Number(count);
            // The triangle uses the first, second and last point. The last has the highest index,
            // which would come out wrong if the width were misjudged.
            for (const int corner : {0, 1, points - 1}) mesh += b.Number(corner, indexSize);
            mesh += b.Floats({1, 2, 3});
            // Fills the places from 1 to points - 2 with the second corner. With the first point
            // before and the last after them, the count comes out right.
            for (int i = 2; i < points; ++i) mesh += b.Floats({1, 2, 5});
            // The 28 zero bytes are the six floats and the four-byte flag that close the mesh, as
            // in the text above.
            mesh += b.Floats({3, 2, 3}) + std::string(28, '\0');
            const std::string red = b.Object("cntr", b.Object("attr") + b.Object("kdif", b.Floats({1, 0, 0})));
            ASSERT_TRUE(Read(b.File(b.Object("cntr", b.Object("tmsh", mesh) + red))));
            ExpectTheRedTriangle();
            // Four bytes more than the counts call for must make the reader refuse the file.
            EXPECT_FALSE(Read(b.File(b.Object("cntr", b.Object("tmsh", mesh + "more")))));
        }
    }
}

TEST_F(Metafile, BuildsPrimitivesClosedAndFacingOut) {
    // Round shapes are expected with 32 sides. Such a polygon of radius 1 has an area of 16 *
    // sin(11.25 degrees) = 3.12, so the cone holds 3.12 / 3 = 1.04 and the cylinder of height 2
    // holds 6.24. A volume above zero also shows that the faces look outwards.
    const struct {
        const char* object;
        std::size_t faces;
        double volume;
    } cases[] = {{"Box ( 2 0 0 )", 12, 2},
                 {"Cone ( ) Caps ( Bottom )", 64, 1.04},
                 {"Cylinder ( 0 2 0  0 0 1  1 0 0  5 5 5 ) Caps ( Top | Bottom )", 128, 6.24},
                 {"Ellipsoid ( )", 800, 4.13}};
    for (const auto& [object, faces, volume] : cases) {
        ASSERT_TRUE(Read(Text(fmt::format("Container ( {} )", object))));
        EXPECT_EQ(Snapshot().triangles.size(), faces) << object;
        EXPECT_NEAR(Snapshot().volume(), volume, 0.02) << object;
        // Euler's formula for a closed surface of triangles without a hole: a box of 12 faces has
        // 12 / 2 + 2 = 8 vertices. It fails if faces keep separate copies of a shared corner.
        EXPECT_EQ(Tsrn_VertexCount("Object"), faces / 2 + 2) << object;
    }
    ASSERT_TRUE(Read(Text("Container ( Disk ( ) ) Container ( Ellipse ( ) ) Container ( Point ( 1 2 3 ) )")));
    EXPECT_TRUE(Near(Snapshot().facing(), {0, -3.12, 0}, 0.01));
    EXPECT_EQ(Snapshot().lines.size(), 32u);
    EXPECT_THAT(Snapshot().points, ElementsAre(Point{1, -3, 2}));
}

TEST_F(Metafile, ReadsEveryShapeAlikeInBothForms) {
    const Binary b{false};
    // The text shapes stop after 12 numbers, while the binary form spells out the four values that
    // follow. The text reader has to supply them for both to agree.
    const std::string solid = b.Floats({0, 2, 0, 0, 0, 1, 1, 0, 0, 5, 5, 5, 0, 1, 0, 1});
    const std::string flat = b.Floats({3, 0, 0, 0, 0, 2, 1, 1, 1, 0, 1});
    const std::string corners = b.Floats({0, 0, 0, 0, 0, 2, 2, 0, 2});
    std::string faces;
    // One face and one contour: a count of 3 with its corners, then -3 for a contour that is
    // passed over. The mesh must therefore equal the plain triangle.
    for (const int number : {1, 1, 3, 0, 1, 2, -3, 2, 1, 0}) faces += b.Number(number);
    const std::pair<std::string, std::string> shapes[] = {
        {"Cylinder ( 0 2 0 0 0 1 1 0 0 5 5 5 ) Caps ( Top )", b.Object("cyln", solid) + b.Object("caps", b.Number(1))},
        {"Cone ( 0 2 0 0 0 1 1 0 0 5 5 5 ) Caps ( Bottom )", b.Object("cone", solid) + b.Object("caps", b.Number(3))},
        {"Disk ( 3 0 0 0 0 2 1 1 1 )", b.Object("disk", flat + b.Floats({0, 1}))},
        {"Ellipse ( 3 0 0 0 0 2 1 1 1 )", b.Object("elps", flat)},
        {"Point ( 1 2 3 )", b.Object("pnt ", b.Floats({1, 2, 3}))},
        {"PolyLine ( 3  0 0 0 0 0 2 2 0 2 )", b.Object("plyl", b.Number(3) + corners)},
        {"Triangle ( 0 0 0 0 0 2 2 0 2 )", b.Object("mesh", b.Number(3) + corners + faces)}};
    for (const auto& [text, binary] : shapes) {
        ASSERT_TRUE(Read(Text("Container ( " + text + " )"))) << text;
        const ModelSnapshot expected = Snapshot();
        ASSERT_TRUE(Read(b.File(b.Object("cntr", binary)))) << text;
        EXPECT_TRUE(SameGeometry(Snapshot(), expected)) << text;
    }
}

TEST_F(Metafile, TakesTheColourOfAFaceCapAndTellsHighlightsApart) {
    // Closes just the inner container, as each use below adds the brackets that its place
    // requires.
    const std::string green = "Container ( AttributeSet ( ) DiffuseColor ( 0 1 0 ) ";
    ASSERT_TRUE(Read(Text("Container ( Cone ( ) Container ( FaceCapAttributeSet ( ) " + green + ") ) )" +
                          "Container ( Box ( ) " + green + ") )" + "Container ( Disk ( ) " + green +
                          "HighlightState ( TRUE ) ) )")));
    const ModelSnapshot model = Snapshot();
    ASSERT_THAT(model.names(), ElementsAre("Object_0", "Object_1"));
    // The cone without caps has 32 faces and the box 12. Both are green and share a layer,
    // although the cone has its color from the set for its cap alone. The disk is green as well,
    // but its highlight keeps it apart.
    EXPECT_EQ(model.layers[0].triangles.size(), 32u + 12u);
    EXPECT_TRUE(Near(model.layers[0].diffuse, {0, 1, 0}));
}

TEST_F(Metafile, PassesOverHolesAndLooseGeometry) {
    ASSERT_TRUE(
        Read(Text("Triangle ( 9 9 9  8 9 9  9 8 9 ) "
                  "Container ( Mesh ( 4  0 0 0  0 0 2  2 0 2  2 0 0  2 1  4 0 1 2 3  -3 0 1 2  3 0 1 7 ) )")));
    // The whole 2 by 2 square counts, with an area of 4. The triangle outside a container, the
    // contour and the face that names point 7 of 4 add nothing.
    EXPECT_TRUE(Near(Snapshot().facing(), {0, 0, 4}));
}

TEST_F(Metafile, MakesUpNoPoints) {
    const Binary b{true};
    const std::string box = b.Object("cntr", b.Object("box ", b.Floats({1, 0, 0, 0, 1, 0, 0, 0, 1, 5, 5, 5})));
    for (const std::string& file :
         {b.File(box + b.Object("cntr", b.Object("line", b.Floats({1, 2, 3})))),
          Text("Container ( Box ( 1 0 0  0 1 0  0 0 1  5 5 5 ) ) Container ( Line ( ) ) Container ( Mesh ( ) )")}) {
        ASSERT_TRUE(Read(file));
        // The box alone sets the bounds. A line with one end, an empty line and an empty mesh must
        // not add a vertex at the origin or elsewhere.
        EXPECT_TRUE(HasBounds(Snapshot(), {5, -6, 5}, {6, -5, 6}));
    }
    // One byte short of the size that the container states.
    EXPECT_FALSE(Read(b.File(box.substr(0, box.size() - 1))));
    EXPECT_FALSE(Read(Text("Container ( Triangle ( 1 0 0  0 1 0")));
}

TEST_F(Metafile, RefusesBrokenText) {
    std::string deep;
    // A reader that called itself for each level without a limit would run out of stack here.
    for (int i = 0; i < 100'000; ++i) deep += "Container(";
    for (const std::string objects :
         {")", "Stranger ( )", "Container ( PolyLine ( 1  0 0 0 ) )", deep.c_str(),
          "Container ( Mesh ( 2000000000  0 0 0 ) )", "Container ( Mesh ( 3  0 0 0  1 0 0  0 1 0  0 0  3 0 1 2 ) )"}) {
        // A sound box comes first each time, so the test shows that a later fault refuses the
        // whole file. The message is cut to 60 characters because of the deep one.
        EXPECT_FALSE(Read(Text("Container ( Box ( ) )" + objects))) << objects.substr(0, 60);
    }
}

TEST_F(Metafile, EveryMeshModeKeepsTwoColouredLayers) {
    for (const int form : kForms) {
        for (int mode = 0; mode < 4; ++mode) {
            SCOPED_TRACE(fmt::format("form {}, mode {}", form, mode));
            Tsrn_Clear();
            BuildTexturedPair(Path("missing.png"));
            Tsrn_SetMaterial_F1("Cube", TSRN_MATERIAL_TRANSPARENCY, 0.25f);
            Tsrn_MakeQuads();
            const ModelSnapshot before = Snapshot();
            Tsrn_WriteFlag(TSRN_OPTION_METAFILE_MESH_OUTPUT_MODE, mode);
            ASSERT_TRUE(Read(Write(form)));
            const ModelSnapshot after = Snapshot();
            // The names of the layers do not come back, so the layers are matched by their order.
            ASSERT_THAT(after.names(), ElementsAre("Object_0", "Object_1"));
            EXPECT_TRUE(SameSurface(after.layers[0], before.layer("Box")));
            EXPECT_TRUE(SameSurface(after.layers[1], before.layer("Cube")));
            EXPECT_TRUE(Near(after.layers[1].diffuse, {0, 0, 1}));
            EXPECT_EQ(after.layers[1].pen, 5);
            EXPECT_FLOAT_EQ(after.layers[1].transparency, 0.25f);
        }
    }
}

TEST_F(Metafile, KeepsLinesAndLandscapes) {
    for (const int form : kForms) {
        Tsrn_Clear();
        BuildLines();
        const ModelSnapshot lines = Snapshot();
        ASSERT_TRUE(Read(Write(form)));
        EXPECT_TRUE(SameGeometry(Snapshot(), lines));

        BuildSlope();
        ASSERT_TRUE(Read(Write(form)));
        // The slope covers 30 by 40, which gives 1200 upwards. Rises of 0.1 along X and 0.25 along
        // Y give -120 and -300.
        EXPECT_TRUE(Near(Snapshot().facing(), {-120, -300, 1200}));
    }
}

TEST_F(Metafile, EmbedsATexturesPixelsAtTheChosenDepth) {
    // A TGA of three pixels: red, green, blue.
    const std::string header("\0\0\2\0\0\0\0\0\0\0\0\0\3\0\1\0\x18\0", 18);
    // TGA keeps blue first, so 00 00 FF is red. The lengths are passed because the literals
    // contain zero bytes, at which a string would end.
    BuildTexturedPair(WriteFile("three.tga", header + std::string("\0\0\xFF\0\xFF\0\xFF\0\0", 9)));
    EXPECT_THAT(Write(kForms[0]),
                HasSubstr("      3 1 8 16 RGB16 BigEndian BigEndian\r\n      0x7c0003e0001f0000\r\n"));
    // With this option a pixel takes three bytes, and the row of 9 is filled up to 12. In the
    // 16-bit form above, 6 bytes were filled up to 8.
    Tsrn_WriteFlag(TSRN_OPTION_METAFILE_PIXMAP_DEPTH, 1);
    EXPECT_THAT(Write(kForms[1]), HasSubstr(std::string("\xFF\0\0\0\xFF\0\0\0\xFF\0\0\0cntr", 16)));

    std::filesystem::remove(Path("three.tga"));
    // Without its file, the texture is replaced by a pattern of 8 by 8 pixels at 32 bits, although
    // the option still asks for another depth.
    const std::string file = Write(kForms[0]);
    EXPECT_THAT(file, HasSubstr("8 8 32 32 RGB32 BigEndian BigEndian\r\n      0x00ff00000000ff00"));
    EXPECT_THAT(file, testing::EndsWith("1 # nEntries\r\n  1 textureshader1>\r\n  TextureShader\r\n)\r\n"));
}

TEST_F(Metafile, WritesNormalsAndTextureCoordinatesInEveryMode) {
    AddMesh("Sheet", {.vertices = {{0, 0, 0}, {0, 1, 0}, {1, 0, 0}},
                      .faces = {{0, 1, 2}},
                      .uvs = {{0, 0}, {0.25, 0.75}, {1, 0}},
                      .normals = std::vector<Direction>(3, {0, -1, 0})});
    Tsrn_SetTextureName("Sheet", "missing.png");
    Tsrn_TransferDone();
    Tsrn_WriteFlag(TSRN_OPTION_WRITE_VERTEX_NORMALS, 1);
    const Binary b{true};
    const auto expectValues = [&](int mode, const std::string& uv, const std::string& normal) {
        Tsrn_WriteFlag(TSRN_OPTION_METAFILE_MESH_OUTPUT_MODE, mode);
        EXPECT_THAT(Write(TSRN_WRITE_3D_METAFILE_BINARY), testing::AllOf(HasSubstr(uv), HasSubstr(normal))) << mode;
    };
    const std::string uv = b.Floats({0.25, 0.75});
    // The normal (0, -1, 0) of the model turns into (0, 0, 1) in the file.
    const std::string normal = b.Floats({0, 0, 1});
    for (const int mode : {0, 1, 2}) expectValues(mode, b.Object("sruv", uv), b.Object("nrml", normal));
    // Mode 3 stores bare floats in arrays, whereas the other modes wrap each value in an object of
    // its own.
    expectValues(3, uv, b.Number(2) + b.Number(1) + b.Number(0) + normal + normal + normal);
}

TEST_F(Metafile, LeavesOutWhatIsSwitchedOff) {
    BuildCube();
    for (const int option : {TSRN_OPTION_METAFILE_WRITE_BACKFACING_STYLE, TSRN_OPTION_METAFILE_WRITE_GROUPS,
                             TSRN_OPTION_METAFILE_WRITE_TABLE_OF_CONTENTS}) {
        Tsrn_WriteFlag(option, 0);
    }
    // A mode outside 0 to 3 must still give a usable file, here one with a Mesh object.
    Tsrn_WriteFlag(TSRN_OPTION_METAFILE_MESH_OUTPUT_MODE, 9);
    const std::string file = Write(TSRN_WRITE_3D_METAFILE_ASCII);
    EXPECT_THAT(file, HasSubstr("tableofcontents0> )\r\n  Cube:\r\n  Container (\r\n    Mesh (\r\n"));
    EXPECT_THAT(file, testing::EndsWith("    )\r\n  )\r\n"));
}

}  // namespace
}  // namespace tsrn::test
