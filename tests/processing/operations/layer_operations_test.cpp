/*
 * Runs the library's commands for dividing a layer by the colours or layer pointers of its faces
 * and for merging layers, and looks at the model they leave. A test adds meshes, ends the transfer
 * with Tsrn_TransferDone, gives the command and then compares snapshots, layer names, or face and
 * vertex counts. Merging needs a yes from the user unless a flag is cleared, so the merge tests
 * clear it first. The later tests weld layers whose seams are slightly apart, next to details
 * smaller than the tolerance that have to survive; there the counts tell a closed seam from a
 * collapsed shape.
 */
#include "support/library_test.h"
#include "support/model_snapshot.h"

namespace tsrn::test {
namespace {

using testing::ElementsAre;

// Number of the flag for Tsrn_WriteFlag. Unless 0 is written to it, a merge that gets no answer
// leaves the layers as they are.
constexpr int kAskBeforeMerge = 93;

class LayerOperationsTest : public LibraryTest {
protected:
    /// Cubes side by side on the layers A, B, C, ...
    static void BuildCubes(const std::vector<Color>& colors) {
        // Each cube is 1 wide and the step is 2, so neighbours stay 1 apart and share no corners.
        // The name moves on only in the second call, so that mesh and colour go to the same layer.
        double x = 0;
        char name = 'A';
        for (const Color& color : colors) {
            AddMesh({name}, BoxMesh({x, 0, 0}, {x + 1, 1, 1}));
            SetDiffuse({name++}, color);
            x += 2;
        }
        Tsrn_TransferDone();
    }

    static void ColorFacesDarkerAndDarker(const std::string& layer) {
        // Suits a box of 12 triangles: face 0 gets red 11/11 = 1 and face 11 gets 0. All twelve
        // colours differ, so a division has to give every face a layer of its own.
        for (int face = 0; face < 12; ++face) {
            const Color color{static_cast<float>(11 - face) / 11, 0, 0};
            Tsrn_SetFaceColor(face, layer.c_str(), color.data());
        }
    }
};

TEST_F(LayerOperationsTest, EachFaceColourGetsALayerAndOthersKeepTheirColours) {
    AddMesh("L", WithUvs(BoxMesh()));
    AddMesh("Lid", BoxMesh({2, 2, 2}, {3, 3, 3}));
    SetDiffuse("Lid", {0, 0, 1});
    Tsrn_TransferDone();
    ColorFacesDarkerAndDarker("L");
    const ModelSnapshot before = Snapshot();

    Tsrn_DivideFaceColors("L");

    const ModelSnapshot model = Snapshot();
    // Twelve colours make twelve layers, and Lid is the thirteenth. The original name stays with
    // the colour of the last face, black; the numbers then run back towards face 0, whose full red
    // ends up in L_11.
    ASSERT_EQ(model.layers.size(), 13U);
    EXPECT_TRUE(SameGeometry(model, before, {.uvs = true}));
    EXPECT_EQ(model.layer("L").diffuse, (Color{0, 0, 0}));
    EXPECT_EQ(model.layer("L_01").triangles.size(), 1U);
    EXPECT_EQ(model.layer("L_11").diffuse, (Color{1, 0, 0}));
    EXPECT_EQ(model.layer("L_11").pen, 1);
    EXPECT_EQ(Tsrn_GetLayerOutputFlag("L_11"), 1);
    EXPECT_EQ(model.layer("Lid").diffuse, (Color{0, 0, 1}));
}

TEST_F(LayerOperationsTest, LongNameIsCutForTheColourNumber) {
    // The suffix "_11" takes three characters, so 76 of the 79 are kept and the new name is again
    // 79 long.
    const std::string name(79, 'w');
    AddMesh(name, BoxMesh());
    Tsrn_TransferDone();
    ColorFacesDarkerAndDarker(name);
    Tsrn_DivideFaceColors(name.c_str());
    EXPECT_EQ(Tsrn_FaceCount((name.substr(0, 76) + "_11").c_str()), 1);
}

TEST_F(LayerOperationsTest, FacesMoveToTheLayersNamedForThem) {
    BuildCube();
    const TsrnLayer side = Tsrn_CreateLayer("Side");
    // One entry for each of the faces 0, 1 and 2. A zero names no layer, so face 2 stays in the
    // cube.
    const TsrnLayer targets[] = {side, side, 0};
    EXPECT_EQ(Tsrn_SetAllFaceLayerPointers("Cube", 3, targets), 1);
    // The negative number is accepted and has to reach a face other than 0 and 1, or Side would
    // not end with three faces. A handle that belongs to no layer is accepted as well, but its
    // face stays where it is. Face 12 is one past the last and is refused.
    EXPECT_EQ(Tsrn_SetFaceLayerPointer(-5, "Cube", side), 1);
    EXPECT_EQ(Tsrn_SetFaceLayerPointer(11, "Cube", 987654), 1);
    EXPECT_EQ(Tsrn_SetFaceLayerPointer(12, "Cube", side), 0);

    Tsrn_DivideFaceLayerPointers("Cube");
    EXPECT_EQ(Tsrn_FaceCount("Side"), 3);
    EXPECT_EQ(Tsrn_FaceCount("Cube"), 9);
    EXPECT_EQ(Tsrn_GetLayerOutputFlag("Side"), 1);
}

TEST_F(LayerOperationsTest, LayerJoinsTheFirstEarlierOneOfItsMaterial) {
    // C is within the tolerance of B, but B has gone into A, of which C is not.
    BuildCubes({{0.5F, 0, 0}, {0.5000007F, 0, 0}, {0.5000014F, 0, 0}, {0, 0.5F, 0}, {0.5F, 0, 0}});
    Tsrn_MergeObjects(TSRN_MERGE_SAME_MATERIAL);
    EXPECT_EQ(Tsrn_LayerCount(), 5) << "nobody has said yes";

    Tsrn_WriteFlag(kAskBeforeMerge, 0);
    Tsrn_MergeObjects(TSRN_MERGE_SAME_MATERIAL);
    // B differs from A by 0.0000007 and joins it, while C differs from A by 0.0000014, which is
    // too much. E has exactly the colour of A, so A ends with three cubes of 12 faces, 36 in all.
    EXPECT_THAT(Snapshot().names(), ElementsAre("A", "C", "D"));
    EXPECT_EQ(Tsrn_FaceCount("A"), 36);
}

TEST_F(LayerOperationsTest, SelectedLayersMergeThenAll) {
    BuildCubes({{1, 0, 0}, {0, 1, 0}, {0, 0, 1}});
    const ModelSnapshot before = Snapshot();
    Tsrn_WriteFlag(kAskBeforeMerge, 0);
    // A layer whose output flag is off does not count as selected, so only B and C are joined,
    // under the name of the earlier one.
    Tsrn_SetLayerOutputFlag("A", 0);
    Tsrn_MergeObjects(TSRN_MERGE_SELECTED);
    EXPECT_THAT(Snapshot().names(), ElementsAre("A", "B"));

    Tsrn_SetLayerOutputFlag("A", 1);
    Tsrn_MergeObjects(TSRN_MERGE_ALL);
    EXPECT_THAT(Snapshot().names(), ElementsAre("A"));
    EXPECT_TRUE(SameGeometry(Snapshot(), before));
}

TEST_F(LayerOperationsTest, MergeGivesFlatNormalsToMeshesThatHadNone) {
    AddMesh("A", BoxMesh({0, 0, 0}, {1, 1, 1}));
    AddMesh("B", WithNormals(BoxMesh({2, 0, 0}, {3, 1, 1})));
    AddMesh("C", BoxMesh({4, 0, 0}, {5, 1, 1}));
    Tsrn_TransferDone();
    Tsrn_WriteFlag(kAskBeforeMerge, 0);
    Tsrn_MergeObjects(TSRN_MERGE_ALL);

    const ModelSnapshot model = Snapshot();
    ASSERT_EQ(model.triangles.size(), 36U);
    for (const Triangle& triangle : model.triangles) {
        // The boxes reach from 0 to 1 in z, so the second factor is 0.5 above and -0.5 below. The
        // product is negative only where a normal points inwards; on upright faces it is zero,
        // hence the tolerance.
        for (const Corner& corner : triangle) ASSERT_GT(corner.normal[2] * (corner.position[2] - 0.5), -kTolerance);
        // A normal of length zero would pass the sign test above, so the length is tested too.
        EXPECT_NEAR(std::hypot(triangle[0].normal[0], triangle[0].normal[1], triangle[0].normal[2]), 1, 1e-5);
    }
}

TEST_F(LayerOperationsTest, CornerColorsSurviveAMergeAndAMoveToAnotherLayer) {
    AddMesh("A", BoxMesh({0, 0, 0}, {1, 1, 1}));
    SetDiffuse("A", {0.25, 0.5, 0.75});
    Mesh painted = BoxMesh({2, 0, 0}, {3, 1, 1});
    // One colour for each corner of each face, 3 * 12 = 36, not one for each vertex.
    painted.colors.assign(3 * painted.faces.size(), {1, 0, 0, 1});
    AddMesh("B", painted);
    Tsrn_TransferDone();
    Tsrn_WriteFlag(kAskBeforeMerge, 0);
    Tsrn_MergeObjects(TSRN_MERGE_ALL);

    ASSERT_EQ(Tsrn_TransferFrom_Start(TSRN_TRANSFER_UVS), TSRN_TRANSFER_UVS);
    EXPECT_EQ(Tsrn_VertColorPresent("A"), 1);
    std::array<ColorAlpha, 2> colors{};
    ASSERT_EQ(Tsrn_GetVertColor_Array("A", 2, colors[0].data()), 1);
    // The faces of A had no corner colours, so the merge gives them the diffuse colour of their
    // layer with alpha 1. Which of the two colours comes first is left open.
    EXPECT_THAT(colors, testing::UnorderedElementsAre(ColorAlpha{1, 0, 0, 1}, ColorAlpha{0.25, 0.5, 0.75, 1}));

    Tsrn_SetFaceLayerPointer(0, "A", Tsrn_CreateLayer("Moved"));
    Tsrn_DivideFaceLayerPointers("A");
    EXPECT_EQ(Tsrn_VertColorPresent("Moved"), 1);
}

TEST_F(LayerOperationsTest, FacesMovedToALayerJoinTheMeshThatItHas) {
    AddMesh("Painted", WithColors(BoxMesh()));
    AddMesh("Plain", BoxMesh({2, 0, 0}, {3, 1, 1}));
    SetDiffuse("Plain", {0.25, 0.5, 0.75});
    Tsrn_TransferDone();
    // The name is in use, so this gives the layer that is already there, and the division adds the
    // face to its 12 faces instead of making a second layer.
    Tsrn_SetFaceLayerPointer(0, "Painted", Tsrn_CreateLayer("Plain"));
    Tsrn_DivideFaceLayerPointers("Painted");

    EXPECT_EQ(Tsrn_FaceCount("Painted"), 11);
    ASSERT_EQ(Tsrn_FaceCount("Plain"), 13);
    std::array<ColorAlpha, 39> colors{};
    ASSERT_EQ(Tsrn_GetVertColor_AllFaces("Plain", 13, colors[0].data()), 1);
    // The 13 faces have 39 corners. The 36 of the original box take the diffuse colour of Plain,
    // and the three of the face that moved in keep their own.
    EXPECT_EQ(std::ranges::count(colors, ColorAlpha{0.25, 0.5, 0.75, 1}), 36);
}

TEST_F(LayerOperationsTest, AfterADivisionALayerClaimsOnlyWhatItsFacesCarry) {
    BuildCubes({{1, 1, 1}});
    // Red, green, blue and alpha for three corners. The same numbers serve as UVs below, where
    // only their presence matters.
    const std::array<float, 12> opaque{1, 0, 0, 1, 0, 1, 0, 1, 0, 0, 1, 1};
    Tsrn_SetVertColor_Face(11, "A", opaque.data());
    Tsrn_SetUV_Face(10, "A", opaque.data());
    // Face 11 becomes the darkest and stays in A, and face 10 goes to A_01. So the corner colours
    // must be claimed by A alone and the UVs by A_01 alone, although A had both before.
    ColorFacesDarkerAndDarker("A");
    Tsrn_DivideFaceColors("A");
    EXPECT_EQ(Tsrn_VertColorPresent("A"), 1);
    EXPECT_EQ(Tsrn_VertColorPresent("A_01"), 0);
    EXPECT_EQ(Tsrn_UVPresent("A"), 0);
    EXPECT_EQ(Tsrn_UVPresent("A_01"), 1);
    EXPECT_EQ(Tsrn_TransferFrom_Start(TSRN_TRANSFER_UVS), TSRN_TRANSFER_UVS);
}

TEST_F(LayerOperationsTest, ADivisionByColorSkipsNamesInUse) {
    AddMesh("A", BoxMesh());
    AddMesh("a_1", BoxMesh());
    Tsrn_TransferDone();
    Tsrn_SetFaceColor(0, "A", Color{1, 0, 0}.data());
    Tsrn_DivideFaceColors("A");
    // Names are compared without regard to case, so a_1 blocks A_1 and the number goes on to 2. A
    // single new layer needs only one digit, whereas twelve colours gave _01 to _11.
    EXPECT_THAT(Snapshot().names(), ElementsAre("A", "a_1", "A_2"));
    EXPECT_EQ(Tsrn_FaceCount("A_2"), 1);
}

TEST_F(LayerOperationsTest, AMergeIntoAHiddenLayerMakesOneMesh) {
    // Written once, ahead of Tsrn_Clear, because clearing the model leaves the flag as it is.
    Tsrn_WriteFlag(kAskBeforeMerge, 0);
    for (const int mode : {TSRN_MERGE_ALL, TSRN_MERGE_SAME_MATERIAL}) {
        Tsrn_Clear();
        BuildCubes({{1, 0, 0}, {1, 0, 0}});
        Tsrn_SetLayerOutputFlag("A", 0);
        Tsrn_MergeObjects(mode);
        // Both cubes must end up in A, 2 * 12 faces, although A itself is switched off.
        EXPECT_EQ(Tsrn_FaceCount("A"), 24) << mode;
    }
}

TEST_F(LayerOperationsTest, DividedTrianglesNoLongerClaimCornerColors) {
    AddMesh("A", WithColors(BoxMesh()));
    Tsrn_TransferDone();
    Tsrn_DivideTriangles("A", TSRN_DIVIDE_IN_4);
    EXPECT_EQ(Tsrn_VertColorPresent("A"), 0);
    EXPECT_EQ(Tsrn_TransferFrom_Start(TSRN_TRANSFER_UVS), TSRN_TRANSFER_UVS);
}

TEST_F(LayerOperationsTest, MaterialCommandsReachEveryLayer) {
    BuildTexturedPair("");
    Tsrn_SetMaterial_F1("Box", TSRN_MATERIAL_TRANSPARENCY, 0.25);
    Tsrn_Invert_All_Layer_Transparencies();
    // Inverting takes the value from 1: 0.25 becomes 0.75, and the opaque cube becomes fully
    // transparent. These numbers are exact in binary, so they can be compared without a tolerance.
    EXPECT_EQ(SnapshotLayer("Box").transparency, 0.75);
    EXPECT_EQ(SnapshotLayer("Cube").transparency, 1);
    Tsrn_Make_All_Layers_Opaque();
    EXPECT_EQ(SnapshotLayer("Box").transparency, 0);
    Tsrn_Set_White_For_UV_Layers();
    EXPECT_EQ(SnapshotLayer("Box").diffuse, (Color{1, 1, 1}));
    EXPECT_EQ(SnapshotLayer("Cube").diffuse, (Color{0, 0, 1}));
}

TEST_F(LayerOperationsTest, MergedLayersCloseTheirSeamsAndKeepFineDetail) {
    constexpr double kTiny = 5e-5;
    Tsrn_WriteFlag(kAskBeforeMerge, 0);
    const Mesh box = BoxMesh({0, 0, 0}, {0.1, 0.1, 0.1});
    const Mesh front{box.vertices, {box.faces.begin(), box.faces.begin() + 6}};
    Mesh back{box.vertices, {box.faces.begin() + 6, box.faces.end()}};
    // Moves one half of the box by a millionth, so that the corners along the seam are no longer
    // equal and have to be welded.
    for (Point& vertex : back.vertices) vertex[0] += 1e-6;
    Mesh open = BoxMesh({0.3, 0, 0}, {0.3 + kTiny, kTiny, kTiny});
    open.faces.pop_back();
    for (const bool weldedInMillimetres : {false, true}) {
        // The tolerance given here also counts for later merges and outlives Tsrn_Clear. At 0.1 it
        // is as large as the box and 2000 times the size of the tiny ones, which must not shrink
        // to a point. The call comes before Tsrn_Clear, while the model of the last round is still
        // loaded.
        if (weldedInMillimetres) Tsrn_MergeVertices(1, Point{0.1, 0.1, 0.1}.data());
        for (const bool withOpen : {false, true}) {
            Tsrn_Clear();
            AddMesh("Front", front);
            AddMesh("Back", back);
            AddMesh("Closed", BoxMesh({0.2, 0, 0}, {0.2 + kTiny, kTiny, kTiny}));
            if (withOpen) AddMesh("Open", open);
            Tsrn_TransferDone();
            Tsrn_MergeObjects(TSRN_MERGE_ALL);
            const ModelSnapshot model = Snapshot();
            ASSERT_EQ(model.layers.size(), 1U);
            EXPECT_EQ(model.triangles.size(), withOpen ? 35U : 24U);
            // The two halves share 8 corners once the seam is closed, and each tiny box keeps its
            // own 8. The open one adds 11 faces, as one was taken away: 24 + 11 = 35.
            EXPECT_EQ(Tsrn_VertexCount(model.names()[0].c_str()), withOpen ? 24 : 16);
        }
    }
}

TEST_F(LayerOperationsTest, MergedLayersKeepThinPlatesAndNarrowGaps) {
    Tsrn_WriteFlag(kAskBeforeMerge, 0);
    AddMesh("Earlier", BoxMesh());
    Tsrn_TransferDone();
    Tsrn_MergeVertices(1, Point{0.1, 0.1, 0.1}.data());
    Tsrn_Clear();
    constexpr double kThin = 0.0005;
    int layer = 0;
    // The plates fill the heights 0 to 0.0005 and 0.001 to 0.0015, so the gap between them is as
    // narrow as they are thick. Both are 200 times smaller than the tolerance of 0.1.
    for (const double base : {0.0, 2 * kThin}) {
        const Mesh plate = BoxMesh({0, 0, base}, {0.8, 0.6, base + kThin});
        Mesh sides{plate.vertices, {}};
        Mesh skins = sides;
        for (Point& vertex : skins.vertices) vertex[0] += 1e-6;
        for (const auto& face : plate.faces) {
            // A triangle with all corners at one height belongs to the top or bottom skin. The
            // heights are copies of the same two numbers, so an exact comparison is enough.
            const auto height = [&](int corner) { return plate.vertices[face[corner]][2]; };
            (height(0) == height(1) && height(1) == height(2) ? skins : sides).faces.push_back(face);
        }
        AddMesh("L" + std::to_string(layer++), sides);
        AddMesh("L" + std::to_string(layer++), skins);
    }
    Tsrn_TransferDone();
    Tsrn_MergeObjects(TSRN_MERGE_ALL);
    EXPECT_EQ(Snapshot().triangles.size(), 24U);
    EXPECT_EQ(Tsrn_VertexCount("L0"), 16);
    EXPECT_EQ(Tsrn_Check_For_Watertight_Meshes(), TSRN_MESHES_CLOSED);
}

TEST_F(LayerOperationsTest, MergedLayersCloseEveryGapWithinTheTolerance) {
    struct Gap {
        Point size;
        Point offset;
        double tolerance;
    };
    // The offsets stay below the tolerance taken as a distance too: 10 along x and 10 along z make
    // about 14.1, less than 20. The first two plates are so thin that 0.1 would also cover their
    // thickness.
    constexpr Gap kGaps[] = {{{1, 1, 0.0003}, {0.00002, 0, 0}, 0.0001},
                             {{1, 1, 0.0003}, {0.00002, 0.00002, 0.00002}, 0.1},
                             {{2, 3, 4}, {0, 0, 0.01}, 0.02},
                             {{2000, 3000, 4000}, {-10, 0, 10}, 20}};
    Tsrn_WriteFlag(kAskBeforeMerge, 0);
    for (const auto& [size, offset, tolerance] : kGaps) {
        for (const bool withNeedles : {false, true}) {
            SCOPED_TRACE(testing::Message() << size[2] << (withNeedles ? " with needles" : ""));
            // Only there to give Tsrn_MergeVertices a model on which to set the tolerance; it is
            // cleared before the real meshes arrive.
            AddMesh("Earlier", BoxMesh());
            Tsrn_TransferDone();
            Tsrn_MergeVertices(1, Point{tolerance, tolerance, tolerance}.data());
            Tsrn_Clear();

            const Mesh box = BoxMesh({0, 0, 0}, size);
            const Mesh sides{box.vertices, {box.faces.begin() + 4, box.faces.end()}};
            Mesh skins{box.vertices, {box.faces.begin(), box.faces.begin() + 4}};
            if (withNeedles) {
                // A point close to a corner divides a face into three, two of them very thin.
                const auto [a, b, c] = skins.faces[0];
                // This becomes vertex 8, after the eight corners of the box. It is added before
                // the skins are shifted, so that it moves with them.
                skins.vertices.push_back({1e-6 * size[0], 1e-6 * size[1], 0});
                skins.faces[0] = {a, b, 8};
                skins.faces.push_back({b, c, 8});
                skins.faces.push_back({c, a, 8});
            }
            for (Point& vertex : skins.vertices) {
                for (int axis = 0; axis < 3; ++axis) vertex[axis] += offset[axis];
            }
            AddMesh("Sides", sides);
            AddMesh("Skins", skins);
            Tsrn_TransferDone();
            Tsrn_MergeObjects(TSRN_MERGE_ALL);
            EXPECT_EQ(Tsrn_FaceCount("Sides"), withNeedles ? 14 : 12);
            // The added point must stay a vertex of its own, even in the largest box, where it is
            // about 0.003 from its corner and the tolerance is 20. One face replaced by three
            // turns 12 faces into 14.
            EXPECT_EQ(Tsrn_VertexCount("Sides"), withNeedles ? 9 : 8);
            EXPECT_EQ(Tsrn_Check_For_Watertight_Meshes(), TSRN_MESHES_CLOSED);
            Tsrn_Clear();
        }
    }
}

TEST_F(LayerOperationsTest, MergedLayersKeepOpenTubesAndBothTheirSkins) {
    constexpr double kWall = 0.00005;
    Tsrn_WriteFlag(kAskBeforeMerge, 0);
    const auto tube = [](const Point& low, const Point& high) {
        const Mesh box = BoxMesh(low, high);
        // Leaves out the first four triangles, the two ends, so that a tube has 8 faces and is
        // open along z.
        return Mesh{box.vertices, {box.faces.begin() + 4, box.faces.end()}};
    };
    for (const double tolerance : {0.0001, 0.1}) {
        for (const auto& [x, y, z] : {Point{0.002, 0.002, 3}, {0.002, 3, 3}, {3, 3, 0.002}, {0.002, 0.002, 0.002}}) {
            SCOPED_TRACE(testing::Message() << x << " x " << y << " x " << z << " within " << tolerance);
            AddMesh("Earlier", BoxMesh());
            Tsrn_TransferDone();
            Tsrn_MergeVertices(1, Point{tolerance, tolerance, tolerance}.data());
            Tsrn_Clear();
            AddMesh("Case", tube({0, 0, 0}, {x, y, z}));
            // The lining stands 0.00005 inside the case, which is within both tolerances. Joining
            // all corners that close would leave 8 vertices instead of 16.
            AddMesh("Lining", tube({kWall, kWall, 0}, {x - kWall, y - kWall, z}));
            Tsrn_TransferDone();
            Tsrn_MergeObjects(TSRN_MERGE_ALL);
            EXPECT_EQ(Tsrn_FaceCount("Case"), 16);
            EXPECT_EQ(Tsrn_VertexCount("Case"), 16);
            Tsrn_Clear();
        }
    }
}

TEST_F(LayerOperationsTest, MergedLayersKeepTheWallsOfAShallowTray) {
    Tsrn_WriteFlag(kAskBeforeMerge, 0);
    AddMesh("Earlier", BoxMesh());
    Tsrn_TransferDone();
    Tsrn_MergeVertices(1, Point{0.1, 0.1, 0.1}.data());
    Tsrn_Clear();
    const Mesh box = BoxMesh({0, 0, 0}, {1, 1, 0.01});
    // Side 1 is left out, which makes the open tray. The others are shifted by up to 0.0005, while
    // the walls are 0.01 high and the tolerance is 0.1: the seams must close without the rim
    // falling onto the floor.
    for (const int side : {0, 2, 3, 4, 5}) {
        Mesh panel{box.vertices, {box.faces[2 * side], box.faces[2 * side + 1]}};
        for (Point& vertex : panel.vertices) vertex[side % 3] += 0.0001 * side;
        AddMesh("Side" + std::to_string(side), panel);
    }
    Tsrn_TransferDone();
    Tsrn_MergeObjects(TSRN_MERGE_ALL);
    EXPECT_EQ(Tsrn_FaceCount("Side0"), 10);
    EXPECT_EQ(Tsrn_VertexCount("Side0"), 8);
}

TEST_F(LayerOperationsTest, MergedLayersJoinAWallToANarrowerSeam) {
    Tsrn_WriteFlag(kAskBeforeMerge, 0);
    const Mesh box = BoxMesh();
    Mesh lower{box.vertices, {}};
    Mesh upper = lower;
    for (Point& vertex : upper.vertices) vertex[0] += 1e-6;
    for (const auto& face : box.faces) {
        const bool isTop = std::ranges::all_of(face, [&](int corner) { return box.vertices[corner][2] == 1; });
        (isTop ? upper : lower).faces.push_back(face);
    }
    AddMesh("Lower", lower);
    AddMesh("Upper", upper);
    // The wall stands 0.00005 above the edge of the box, 50 times the width of the seam between
    // Lower and Upper. Its two lower corners must still join that edge, so only its tip adds a
    // vertex to the eight of the box.
    AddMesh("Wall", {{{0, 0, 1.00005}, {0, 1, 1.00005}, {0, 0, 2}}, {{0, 1, 2}}});
    Tsrn_TransferDone();
    Tsrn_MergeObjects(TSRN_MERGE_ALL);
    EXPECT_EQ(Tsrn_VertexCount("Lower"), 9);
}

TEST_F(LayerOperationsTest, MergingNeedlesWhoseTipsNearlyMeetIsNotQuadratic) {
    constexpr int kCount = 6000;
    Tsrn_WriteFlag(kAskBeforeMerge, 0);
    AddMesh("Earlier", BoxMesh());
    Tsrn_TransferDone();
    Tsrn_MergeVertices(1, Point{10, 10, 10}.data());
    Tsrn_Clear();
    // Their tips lie close around two places, and only the greatest reach takes these together.
    Mesh needles;
    for (int i = 0; i <= kCount; ++i) {
        // The tips alternate between x = 0 and x = 5 and climb by only 6.6e-5 over the whole run.
        // The two places are 5 apart, within the tolerance of 10.
        needles.vertices.push_back({i % 2 * 5.0, 0, 1.1e-8 * i});
        needles.vertices.push_back({1000, 0.001 * i, i == 0 ? 1.0 : 0.0});
        // Needle i ends in the far points i and i + 1, so the loop makes one more pair of points
        // than needles. The far points are 0.001 apart and must not be joined, or needles would
        // vanish from the count.
        if (i < kCount) needles.faces.push_back({2 * i, 2 * i + 1, 2 * i + 3});
    }
    AddMesh("Needles", needles);
    Tsrn_TransferDone();
    Tsrn_MergeObjects(TSRN_MERGE_ALL);
    EXPECT_EQ(Tsrn_FaceCount("Needles"), kCount);
}

TEST_F(LayerOperationsTest, MergeVerticesClosesAGapWithinItsTolerance) {
    Mesh mesh;
    // Vertices 2 and 3, and 1 and 4, are 0.001 apart. The first argument decides whether the
    // tolerance of 0.01 is used: with 0 all six vertices stay, with 1 the two pairs become one
    // vertex each.
    mesh.vertices = {{0, 0, 0}, {0, 1, 0}, {1, 0, 0}, {1.001, 0, 0}, {0.001, 1, 0}, {1, 1, 0}};
    mesh.faces = {{0, 1, 2}, {3, 4, 5}};
    AddMesh("Mesh", mesh);
    Tsrn_TransferDone();
    const Point tolerance{0.01, 0.01, 0.01};
    Tsrn_MergeVertices(0, tolerance.data());
    EXPECT_EQ(Tsrn_VertexCount("Mesh"), 6);
    Tsrn_MergeVertices(1, tolerance.data());
    EXPECT_EQ(Tsrn_VertexCount("Mesh"), 4);
}

}  // namespace
}  // namespace tsrn::test
