/*
 * Tests the library's calls for geometry by filling layers with meshes, lines and points and
 * reading them back through snapshots or single getters. Tsrn_TransferDone finishes what was
 * added, and several tests then change the finished model and finish it again. The axis order
 * applies to calls made after it is set, for writing and reading alike, so the place of each
 * Tsrn_WriteFlag matters. The indexed arrays exist only between Tsrn_TransferFrom_Start and
 * Tsrn_TransferFrom_Stop.
 */
#include <climits>

#include "support/library_test.h"
#include "support/model_snapshot.h"

namespace tsrn::test {
namespace {

using testing::Each;
using testing::ElementsAre;
using GeometryTest = LibraryTest;

TEST_F(GeometryTest, SampleModelsFaceOutwards) {
    BuildTexturedPair("");
    const ModelSnapshot model = Snapshot();
    EXPECT_THAT(model.names(), ElementsAre("Box", "Cube"));
    EXPECT_DOUBLE_EQ(model.layer("Box").volume(), 64);
    EXPECT_DOUBLE_EQ(model.layer("Cube").area(), 6);
    EXPECT_TRUE(HasBounds(model, {0, 0, 0}, {3, 6, 11}));
    for (const Triangle& triangle : model.layer("Cube").triangles) {
        const auto& [position, uv, normal, color] = triangle[0];
        // Every corner of the unit cube is 0.5 away from the centre along each axis, so an outward
        // unit normal gives 0.5 and an inward one would give -0.5.
        EXPECT_EQ(normal[0] * (position[0] - 0.5) + normal[1] * (position[1] - 0.5) + normal[2] * (position[2] - 0.5),
                  0.5);
    }

    Geometry flipped = model;
    EXPECT_TRUE(SameSurface(flipped, model, {.uvs = true}));
    // Swapping two corners turns one triangle over. Both comparison helpers must notice this, or
    // the tests that rely on them would miss wrong facing.
    std::swap(flipped.triangles[0][1], flipped.triangles[0][2]);
    EXPECT_FALSE(SameGeometry(flipped, model));
    EXPECT_FALSE(SameSurface(flipped, model));
}

TEST_F(GeometryTest, AllKindsSurviveTheTransferUnderAxisOrderAndTransform) {
    Tsrn_WriteFlag(TSRN_OPTION_AXIS_ORDER, TSRN_AXES_XZ_MINUS_Y);
    // Each row gives one coordinate: x becomes 2x + 10, y becomes y + 20 and z becomes z + 30. The
    // polyline's end (1, 2, 3) thus lands on (12, 22, 33), which is what "Same" is given directly.
    constexpr float kStretchAndMove[] = {2, 0, 0, 10, 0, 1, 0, 20, 0, 0, 1, 30, 0, 0, 0, 1};
    Tsrn_CreateLayer("All");
    ASSERT_TRUE(Tsrn_SetLayerTransform("All", kStretchAndMove));
    AddMesh("All", WithColors(WithUvs(BoxMesh())));
    AddPolyline("All", {{0, 0, 0}, {1, 2, 3}});
    AddCloud("All", {{-1, -2, -3}});
    AddMesh("Same", WithColors(WithUvs(BoxMesh({10, 20, 30}, {12, 21, 31}))));
    AddPolyline("Same", {{10, 20, 30}, {12, 22, 33}});
    AddCloud("Same", {{8, 18, 27}});
    // Taken before the transfer is finished, so the comparison also shows that finishing leaves
    // the geometry as it was.
    const LayerSnapshot expected = SnapshotLayer("Same");
    Tsrn_TransferDone();

    const LayerSnapshot all = SnapshotLayer("All");
    EXPECT_TRUE(SameGeometry(all, expected, {.uvs = true, .normals = true, .colors = true}));
    EXPECT_TRUE(all.hasUvs && all.hasColors && !all.hasNormals);
    EXPECT_TRUE(HasBounds(all, {8, 18, 27}, {12, 22, 33}));
    std::array<double, 6> inModelOrder{};
    Tsrn_GetObjectMinMax(inModelOrder.data());
    // The extents come as a minimum and maximum per axis in the model's own order, where y is the
    // caller's negated z and z is the caller's y. The caller's z range of 27 to 33 therefore
    // appears as -33 to -27.
    EXPECT_THAT(inModelOrder, ElementsAre(8, 12, -33, -27, 18, 22));
}

TEST_F(GeometryTest, TransferWeldsDropsEmptyLayersAndSortsTheRest) {
    // Two of the six vertices repeat others, which leaves four after welding. The third face uses
    // vertex 0 twice and is dropped, which leaves two.
    AddMesh("Soup", {.vertices = {{0, 0, 0}, {0, 1, 0}, {1, 0, 0}, {1, 0, 0}, {0, 1, 0}, {1, 1, 0}},
                     .faces = {{0, 1, 2}, {3, 4, 5}, {0, 0, 1}}});
    Tsrn_CreateLayer("Empty");
    AddCloud("cloud", {{1, 2, 3}});
    Tsrn_TransferDone();
    // Sorting ignores case, since by character code "Soup" would come first. Lookup ignores it as
    // well, as "soup" below shows.
    EXPECT_THAT(Snapshot().names(), ElementsAre("cloud", "Soup"));
    EXPECT_EQ(Tsrn_VertexCount("soup"), 4);
    EXPECT_EQ(Tsrn_FaceCount("soup"), 2);
    // Seen from above, both faces run clockwise, so clockwise corners mark the front.
    EXPECT_TRUE(Near(Snapshot().facing(), {0, 0, 1}));
}

TEST_F(GeometryTest, AFinishedMeshCanBeChangedAndGrown) {
    BuildCube();
    int corners[3];
    // Face -11 is read as face 11, the last of twelve. Its corners are kept while the mesh is cut
    // to eleven faces, then put back to close the cube again.
    ASSERT_TRUE(Tsrn_GetFace(-11, "Cube", corners));
    ASSERT_TRUE(Tsrn_AllocFaces("Cube", 11));
    Tsrn_TransferDone();
    ASSERT_TRUE(Tsrn_AllocFaces("Cube", 12));
    ASSERT_TRUE(Tsrn_SetFace(11, "Cube", corners));
    Tsrn_TransferDone();
    EXPECT_DOUBLE_EQ(Snapshot().volume(), 1);

    // The faces now share their edges, which setting one must not disturb.
    ASSERT_TRUE(Tsrn_GetFace(1, "Cube", corners));
    ASSERT_TRUE(Tsrn_SetFace(1, "Cube", corners));
    Tsrn_TransferDone();
    EXPECT_EQ(Tsrn_FaceCount("Cube"), 12);
    EXPECT_DOUBLE_EQ(Snapshot().volume(), 1);
}

TEST_F(GeometryTest, BadArgumentsGiveZeroAndChangeNothing) {
    BuildCube();
    const ModelSnapshot before = Snapshot();
    double xyz[3] = {9, 9, 9};
    float floats[12] = {};
    int corners[3] = {};
    // The cube has vertices 0 to 7 and faces 0 to 11, so 8 and 12 are the first numbers out of
    // range. INT_MIN is tried because its absolute value does not fit an int. INT_MAX / 3 + 1
    // faces would need 2147483649 corners, two more than an int can count. The calls for points
    // and edges fail because the layer holds only a mesh.
    const std::vector results = {Tsrn_SetVertex(8, "Cube", xyz),
                                 Tsrn_SetVertex(-8, "Cube", xyz),
                                 Tsrn_SetVertex(INT_MIN, "Cube", xyz),
                                 Tsrn_SetVertex(0, "Other", xyz),
                                 Tsrn_SetVertex(0, nullptr, xyz),
                                 Tsrn_SetVertex(0, "Cube", nullptr),
                                 Tsrn_SetAllVertices("Cube", 0, xyz),
                                 Tsrn_SetAllVertices("Cube", -1, xyz),
                                 Tsrn_GetVertex(0, "Cube", nullptr),
                                 Tsrn_CloudSetVertex(0, "Cube", xyz),
                                 Tsrn_2DSetEdge(0, "Cube", corners),
                                 Tsrn_2DAllocEdges("Cube", 1),
                                 Tsrn_SetFace(12, "Cube", corners),
                                 Tsrn_SetAllFaces("Cube", 1, nullptr),
                                 Tsrn_AllocVertexs("Cube", 3),
                                 Tsrn_CloudAllocVertexs("Cube", 0),
                                 Tsrn_AllocFaces("Cube", 0),
                                 Tsrn_AllocFaces("Cube", INT_MAX / 3 + 1),
                                 Tsrn_SetUV_Face(12, "Cube", floats),
                                 Tsrn_GetUV_Face(0, "Cube", floats),
                                 Tsrn_SetUV_AllFaces("Cube", 1, nullptr),
                                 Tsrn_SetVertNorm_Face(0, "", floats, 0),
                                 Tsrn_SetVertColor_AllFaces("Cube", 0, floats),
                                 Tsrn_UVPresent("Cube"),
                                 Tsrn_VertNormPresent("Cube"),
                                 Tsrn_VertColorPresent("Cube")};
    EXPECT_THAT(results, Each(0));
    EXPECT_TRUE(SameGeometry(Snapshot(), before));
}

TEST_F(GeometryTest, ValuesAreMadeSafeOnTheWayInAndOut) {
    AddMesh("Mesh", {.vertices = {{1e300, 1e-40, NAN}, {0, 1, 0}, {1, 0, 0}}, .faces = {{-1, 1, 99}}});
    AddPolyline("Mesh", {{0, 0, 0}, {1, 0, 0}});
    std::array<int, 3> corners{-1, 2};
    Tsrn_2DSetEdge(0, "Mesh", corners.data());
    Tsrn_2DGetEdge(0, "Mesh", corners.data());
    // The polyline has vertices 0 and 1 only, and both -1 and 2 are replaced by 0. The third
    // element was 0 from the start.
    EXPECT_THAT(corners, Each(0));
    // The count may exceed the number of faces: just the one existing face is written, which is
    // all that the array has room for. Its corners -1 and 99 have become 0.
    Tsrn_GetAllFaces("Mesh", INT_MAX, corners.data());
    EXPECT_THAT(corners, ElementsAre(0, 1, 0));

    Color floats;
    Tsrn_GetFloatVertex(0, "Mesh", floats.data());
    // Values too large or too small for the float range used here are pulled to its limits, and
    // NaN becomes 0.
    EXPECT_THAT(floats, ElementsAre(3e38f, 3e-37f, 0));
    Tsrn_SetFaceColor(0, "Mesh", Color{-0.5, 0.5, 7}.data());
    Tsrn_GetFaceColor(0, "Mesh", floats.data());
    // Colour components are limited to the range from 0 to 1.
    EXPECT_THAT(floats, ElementsAre(0, 0.5, 1));
    SetDiffuse("Mesh", {0, 1, 0});
    Tsrn_MarkObjectFaceColor();
    Tsrn_GetAllFaceColors("Mesh", 5, floats.data());
    // Marking has replaced the face's own colour by the layer's diffuse colour.
    EXPECT_THAT(floats, ElementsAre(0, 1, 0));
}

TEST_F(GeometryTest, NormalsAreSetComputedAndErased) {
    BuildCube();
    // Reads the three normals of face 0 and returns that of its first corner; a nonzero flip asks
    // for the reversed direction.
    const auto firstNormal = [](int flip) {
        float normals[9] = {};
        Tsrn_GetVertNorm_Face(0, "Cube", normals, flip);
        return Direction{normals[0], normals[1], normals[2]};
    };
    EXPECT_TRUE(Near(firstNormal(1), {0, 0, 1}));
    Tsrn_CalculateVertNorm("Cube", -100);
    // The cube's sides meet at right angles, which this angle smooths over. The corner at the
    // origin averages three outward normals, so each component is -1 / sqrt(3), or -0.57735.
    EXPECT_TRUE(Near(firstNormal(0), {-0.57735f, -0.57735f, -0.57735f}));
    Tsrn_VertNormAllErase();
    EXPECT_FALSE(Tsrn_VertNormPresent("Cube"));

    Tsrn_WriteFlag(TSRN_OPTION_AXIS_ORDER, TSRN_AXES_XZ_MINUS_Y);
    constexpr float kLong[9] = {0.00005f, 0, -2};
    ASSERT_TRUE(Tsrn_SetVertNorm_Face(0, "Cube", kLong, 1));
    // The normal is reversed and brought to length 1, and its tiny x component becomes exactly 0.
    // In plain XYZ order the same normal reads (0, -1, 0), because the model's y is the caller's
    // negated z.
    EXPECT_THAT(firstNormal(0), ElementsAre(0, 0, 1));
    Tsrn_WriteFlag(TSRN_OPTION_AXIS_ORDER, TSRN_AXES_XYZ);
    EXPECT_THAT(firstNormal(0), ElementsAre(0, -1, 0));

    constexpr float kStretch[16] = {2, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};
    constexpr float kSlanting[9] = {1, 1, 0};
    Tsrn_SetLayerTransform("Cube", kStretch);
    ASSERT_TRUE(Tsrn_SetVertNorm_Face(0, "Cube", kSlanting, 0));
    // Normals follow the inverse of the stretch: (1, 1, 0) becomes (0.5, 1, 0) and is then scaled
    // to length 1. Applying the matrix itself would give the direction (2, 1, 0), which no longer
    // stands upright on the surface.
    EXPECT_TRUE(Near(firstNormal(0), {0.447214f, 0.894427f, 0}));
}

TEST_F(GeometryTest, IndexedArraysRebuildEveryCorner) {
    Tsrn_WriteFlag(TSRN_OPTION_AXIS_ORDER, TSRN_AXES_XZ_MINUS_Y);
    AddMesh("Cube", WithColors(WithUvs(BoxMesh())));
    Tsrn_TransferDone();
    ASSERT_EQ(Tsrn_TransferFrom_Start(TSRN_TRANSFER_POSITIONS_WITH_UVS), 2);
    // The cube's 36 face corners share 6 normals, one per side, and 8 colours and 8 pairs of
    // position and texture coordinates, one per cube corner.
    ASSERT_EQ(Tsrn_VertNorm_Array_Count("Cube"), 6);
    ASSERT_EQ(Tsrn_VertColor_Array_Count("Cube"), 8);
    ASSERT_EQ(Tsrn_XYZ_UV_Array_Count("Cube"), 8);

    Direction normals[6];
    ColorAlpha colors[8];
    int entryOf[36], normalOf[36], colorOf[36];
    // The calls treat a wrong count differently: this one accepts 99 and fills the 6 entries there
    // are, while the one for colours refuses 9 when there are 8, yet takes -8 as 8.
    ASSERT_TRUE(Tsrn_GetVertNorm_Array("Cube", 99, normals[0].data(), 0));
    EXPECT_FALSE(Tsrn_GetVertColor_Array("Cube", 9, colors[0].data()));
    ASSERT_TRUE(Tsrn_GetVertColor_Array("Cube", -8, colors[0].data()));
    ASSERT_TRUE(Tsrn_GetXYZ_UV_Array_AllFaces("Cube", 99, entryOf));
    ASSERT_TRUE(Tsrn_GetVertNorm_Array_AllFaces("Cube", 12, normalOf));
    ASSERT_TRUE(Tsrn_GetVertColor_Array_AllFaces("Cube", 12, colorOf));
    Geometry rebuilt{.triangles = std::vector<Triangle>(12)};
    for (int i = 0; i < 36; ++i) {
        // Index i belongs to corner i % 3 of face i / 3, so 10 is corner 1 of face 3.
        Corner& corner = rebuilt.triangles[i / 3][i % 3];
        corner = {.normal = normals[normalOf[i]], .color = colors[colorOf[i]]};
        ASSERT_TRUE(Tsrn_GetXYZ_UV_Array(entryOf[i], "Cube", corner.position.data(), corner.uv.data()));
    }
    EXPECT_TRUE(SameGeometry(rebuilt, Snapshot(), {.uvs = true, .normals = true, .colors = true}));

    Tsrn_TransferFrom_Stop();
    EXPECT_EQ(Tsrn_UV_Array_Count("Cube"), 0);
    EXPECT_FALSE(Tsrn_GetUV_Array_Face(0, "Cube", entryOf));
}

TEST_F(GeometryTest, IndexedArraysDependOnTheModeAndOnWhatALayerHas) {
    EXPECT_EQ(Tsrn_TransferFrom_Start(TSRN_TRANSFER_UVS), 0);
    Mesh box = WithUvs(BoxMesh());
    // Leaves just two different texture coordinates, (0, 0) and (1, 0), so the array must merge
    // equal ones to reach the count of 2.
    for (Uv& uv : box.uvs) uv = {uv[0] > 0.4f ? 1.0f : 0.0f, 0};
    AddMesh("Box", box);
    BuildCube();

    ASSERT_EQ(Tsrn_TransferFrom_Start(TSRN_TRANSFER_UVS), 1);
    EXPECT_EQ(Tsrn_UV_Array_Count("Box"), 2);
    EXPECT_EQ(Tsrn_UV_Array_Count("Cube"), 0);
    EXPECT_EQ(Tsrn_XYZ_UV_Array_Count("Cube"), 8);
    Color xyz;
    Uv uv = {9, 9};
    ASSERT_TRUE(Tsrn_GetFloatXYZ_UV_Array(7, "Cube", xyz.data(), uv.data()));
    EXPECT_THAT(xyz, Each(1));
    // A layer without texture coordinates still has its positions in the combined array, and the
    // 9s are overwritten with zeros.
    EXPECT_THAT(uv, Each(0));

    Tsrn_WriteFlag(TSRN_OPTION_WRITE_TEXTURES, 0);
    // With textures switched off nothing qualifies for this mode, and then even the cube's normals
    // have no array.
    EXPECT_EQ(Tsrn_TransferFrom_Start(TSRN_TRANSFER_UVS), 0);
    EXPECT_EQ(Tsrn_VertNorm_Array_Count("Cube"), 0);
}

}  // namespace
}  // namespace tsrn::test
