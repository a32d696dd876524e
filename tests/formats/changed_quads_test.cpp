// A host can change the triangles of a quad one by one. A file then says what the triangles do.
#include "support/file_pieces.h"
#include "support/library_test.h"
#include "support/model_snapshot.h"
#include "support/scripted_user.h"

namespace tsrn::test {
namespace {

constexpr const char* kCube = "Cube";
constexpr int kFaces = 12;
constexpr std::string_view kNormals = "normals";

using Corners = std::array<std::array<int, 3>, kFaces>;

/// Gives each of the cube's triangles values of its own.
template <class Set>
void SetPerTriangle(Set set, int width) {
    // width is the number of floats per corner: 2 for UVs, 3 for normals, 4 for colours. Squares
    // modulo 11 keep the values between 0 and 0.9 and vary them from corner to corner; i = 4 gives
    // 16 % 11 = 5, so 0.5.
    std::vector<float> values(3 * width * kFaces);
    for (std::size_t i = 0; i < values.size(); ++i) values[i] = static_cast<float>(i * i % 11) / 10;
    set(kCube, kFaces, values.data());
}

void SetOwnUvs() {
    SetPerTriangle(Tsrn_SetUV_AllFaces, 2);
}

void ShowWholeTextureOnEachSide() {
    constexpr Uv kLow{0, 0}, kRight{1, 0}, kHigh{1, 1}, kLeft{0, 1};
    for (int face = 0; face < kFaces; ++face) {
        // Both halves of a side give the diagonal the same ends, kLow and kHigh, so the side can
        // stay one quad. This counts on faces 2k and 2k + 1 forming one side.
        const std::array uvs = face % 2 == 0 ? std::array{kLow, kRight, kHigh} : std::array{kHigh, kLeft, kLow};
        Tsrn_SetUV_Face(face, kCube, uvs.front().data());
    }
}

struct Change {
    std::string_view name;
    void (*apply)();
    // Zero, the default, means unsure: the count is then not compared, and the comparison with
    // plain triangles skips the change.
    int polygons = 0;  ///< How many an OBJ file then has, where that is sure.
};

// clang-format off
constexpr Change kChanges[] = {
    {"none", [] {}, 6},
    {"one triangle less", [] {
        Corners corners;
        Tsrn_GetAllFaces(kCube, kFaces, corners.front().data());
        Tsrn_AllocFaces(kCube, kFaces - 1);
        // Starting at corners[1] drops triangle 0. The 11 that remain are expected as 11 polygons,
        // so no pair outlives this.
        Tsrn_SetAllFaces(kCube, kFaces - 1, corners[1].data());
        Tsrn_TransferDone();
    }, 11},
    {"all triangles turned over", [] {
        Corners corners;
        Tsrn_GetAllFaces(kCube, kFaces, corners.front().data());
        // Swapping two corners reverses the winding. Both halves of a side turn alike, yet 12
        // single triangles are expected.
        for (auto& triangle : corners) std::swap(triangle[0], triangle[1]);
        Tsrn_SetAllFaces(kCube, kFaces, corners.front().data());
        Tsrn_TransferDone();
    }, 12},
    {"one triangle turned over", [] {
        std::array<int, 3> corners;
        Tsrn_GetFace(5, kCube, corners.data());
        // Face 5 now runs against its partner, so their quad falls apart: 5 quads and 2 triangles
        // make 7.
        std::swap(corners[0], corners[2]);
        Tsrn_SetFace(5, kCube, corners.data());
    }, 7},
    {"one triangle more", [] {
        constexpr int kCorners[] = {0, 1, 6};
        // Makes room for the new last index, 12, before SetFace fills it. The 6 quads stay, and
        // the extra triangle makes 7.
        Tsrn_AllocFaces(kCube, kFaces + 1);
        Tsrn_SetFace(kFaces, kCube, kCorners);
    }, 7},
    {"texture coordinates", SetOwnUvs, 12},
    {"a texture on each side", ShowWholeTextureOnEachSide, 6},
    {"a divided texture", [] { ShowWholeTextureOnEachSide(), Tsrn_DivideTriangles(kCube, TSRN_DIVIDE_IN_3); }},
    {"a spherical texture", [] { Tsrn_Create_UV_Coordinates(kCube, TSRN_UV_SPHERICAL); }},
    {"corner colours", [] { SetPerTriangle(Tsrn_SetVertColor_AllFaces, 4); }, 6},
    {kNormals, [] {
        // This setter takes one argument more than those for UVs and colours, so the lambda
        // forwards the three values and adds it.
        SetPerTriangle([](auto... values) { Tsrn_SetVertNorm_AllFaces(values..., 0); }, 3);
    }, 12},
};
// clang-format on

class ChangedQuads : public LibraryTest {
protected:
    ChangedQuads() {
        for (const int option : {TSRN_OPTION_WRITE_VERTEX_NORMALS, TSRN_OPTION_WRITE_VERTEX_COLORS})
            Tsrn_WriteFlag(option, 1);
        constexpr int kPolygonsAndTriangles = 2;
        Tsrn_WriteFlag(TSRN_OPTION_METAFILE_MESH_OUTPUT_MODE, kPolygonsAndTriangles);
    }

    // Pairs the triangles first and changes them afterwards, so that the change meets quads that
    // already exist. Clearing first lets the loops call this again, whatever model the last read
    // left.
    static void BuildChangedCube(const Change& change) {
        Tsrn_Clear();
        BuildCube();
        Tsrn_SetTextureName(kCube, "t.png");
        Tsrn_MakeQuads();
        change.apply();
    }

    std::string Written(int format, const std::string& name) {
        Tsrn_Write(format, Path(name).c_str(), 1);
        return ReadFile(name);
    }

private:
    ScriptedUser user_;  ///< Is told that there is no texture.
};

TEST_F(ChangedQuads, AreReadBackAsTheirTriangles) {
    const struct {
        int write;
        int read;
        const char* file;
        Compare compare;
    } formats[] = {
        {TSRN_WRITE_WAVEFRONT, TSRN_READ_WAVEFRONT, "a.obj", {.uvs = true, .normals = true}},
        {TSRN_WRITE_COLLADA, TSRN_READ_COLLADA, "a.dae", {.uvs = true, .normals = true}},
        {TSRN_WRITE_LIGHTWAVE1, TSRN_READ_LIGHTWAVE, "a1.lwo", {}},
        {TSRN_WRITE_LIGHTWAVE2, TSRN_READ_LIGHTWAVE, "a2.lwo", {.uvs = true, .colors = true}},
        {TSRN_WRITE_MODO, TSRN_READ_MODO, "a.lxo", {.uvs = true, .normals = true, .colors = true}},
        {TSRN_WRITE_VIDEOSCAPE, TSRN_READ_VIDEOSCAPE, "a.geo", {}},
        {TSRN_WRITE_RENDERWARE, TSRN_READ_RENDERWARE, "a.rwx", {.uvs = true}},
        {TSRN_WRITE_STK, TSRN_READ_STK, "a.mdl", {.uvs = true}},
        {TSRN_WRITE_LIGHTSCAPE, TSRN_READ_LIGHTSCAPE, "a.lp", {}},
        {TSRN_WRITE_3D_METAFILE_ASCII, TSRN_READ_3D_METAFILE, "a.3dmf", {}},
        {TSRN_WRITE_DXF, TSRN_READ_DXF, "a.dxf", {}},
    };
    for (const Change& change : kChanges) {
        for (const auto& [write, read, file, compare] : formats) {
            SCOPED_TRACE(fmt::format("{}, {}", change.name, file));
            BuildChangedCube(change);
            // Taken before the read replaces the model. For the same reason the cube is built anew
            // for every format.
            const ModelSnapshot changed = Snapshot();
            Written(write, file);
            ASSERT_TRUE(Tsrn_Read(read, Path(file).c_str(), 1));
            EXPECT_TRUE(SameGeometry(Snapshot(), changed, compare));
        }
    }
}

/// Where no pair agrees, a mesh is written as when quads are switched off. So this needs no reader.
TEST_F(ChangedQuads, OfWhichNoneIsLeftAreTriangles) {
    const struct {
        int format;
        const char* file;
        const char* mesh;  ///< Begins the mesh, after a head that has the time in it.
    } formats[] = {{TSRN_WRITE_DIRECTX_ASCII, "a.x", "Mesh "},
                   {TSRN_WRITE_SOFTIMAGE, "a.xsi", "SI_Mesh "},
                   {TSRN_WRITE_MAYA_ASCII, "a.ma", "createNode mesh "}};
    for (const Change& change : kChanges) {
        // Keeps the changes that leave no quad: 12 polygons from 12 triangles, or 11 from the 11
        // left after one is removed.
        if (change.polygons < kFaces - 1) continue;
        for (const auto& [format, file, mesh] : formats) {
            // Maya has one normal for each vertex, whatever its polygons are.
            if (format == TSRN_WRITE_MAYA_ASCII && change.name == kNormals) continue;
            SCOPED_TRACE(fmt::format("{}, {}", change.name, file));
            BuildChangedCube(change);
            std::string texts[2];
            for (const int quads : {0, 1}) {
                Tsrn_WriteFlag(TSRN_OPTION_WRITE_QUADS, quads);
                const std::string text = Written(format, file);
                // Both texts come from the same model, so they may differ only through the quads
                // flag. If the mark is missing, substr throws and the test fails.
                texts[quads] = text.substr(text.find(mesh));
            }
            EXPECT_EQ(texts[1], texts[0]);
        }
    }
}

TEST_F(ChangedQuads, ArePairedWithoutChangingTheirTriangles) {
    BuildCube();
    // Unlike in BuildChangedCube, the corner values are there before the pairing, which must leave
    // them alone. The second round divides triangles that the first has already paired.
    SetOwnUvs();
    SetPerTriangle(Tsrn_SetVertColor_AllFaces, 4);
    for (const bool divided : {false, true}) {
        if (divided) Tsrn_DivideTriangles(kCube, TSRN_DIVIDE_IN_3);
        const ModelSnapshot triangles = Snapshot();
        Tsrn_MakeQuads();
        EXPECT_TRUE(SameGeometry(Snapshot(), triangles, {.uvs = true, .colors = true}));
    }
}

TEST_F(ChangedQuads, ArePartedOnlyByWhatTheFormatSays) {
    for (const Change& change : kChanges) {
        SCOPED_TRACE(change.name);
        BuildChangedCube(change);
        // A face in an OBJ file is a line that starts with f, so the line break is part of the
        // search text.
        const int polygons = CountOf(Written(TSRN_WRITE_WAVEFRONT, "a.obj"), "\nf ");
        if (change.polygons != 0) {
            EXPECT_EQ(polygons, change.polygons);
        }
    }
}

/// The normals that are worked out in their place differ along the diagonal of a bent quad.
TEST_F(ChangedQuads, AreNotPartedWhereAFileLeavesOutNormals) {
    // The third vertex of each quad is raised by 0.3, which bends it. The first quad names a zero
    // normal, which gives no direction, and the second a real one shared by its four corners. Both
    // must still come out as one face line.
    const std::string path = WriteFile("n.obj",
                                       "v 0 0 0\nv 1 0 0\nv 1 0.3 1\nv 0 0 1\nv 5 0 0\nv 6 0 0\nv 6 0.3 1\nv 5 0 1\n"
                                       "vn 0 0 0\nvn 0.6 0.8 0\nf 1//1 2//1 3//1 4//1\nf 5//2 6//2 7//2 8//2\n");
    ASSERT_TRUE(Tsrn_Read(TSRN_READ_WAVEFRONT, path.c_str(), 1));
    EXPECT_EQ(CountOf(Written(TSRN_WRITE_WAVEFRONT, "a.obj"), "\nf "), 2);
}

}  // namespace
}  // namespace tsrn::test
