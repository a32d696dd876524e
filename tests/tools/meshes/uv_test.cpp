/*
 * Checks texture coordinates made through the library calls and through the dialog. The mapping
 * tests project a layer with Projected and compare the corners it returns with values worked out
 * from their positions. The dialog tests start with Open, which builds the layers "Box" and "Cube"
 * before it shows the dialog, then work the controls by their labels and read the outcome from a
 * snapshot or from the live layer. File choices wait in the scripted user, so they have to be set
 * before the click that asks for them.
 */
#include "core/state.h"
#include "processing/vertex_normals.h"
#include "sphere_mesh.h"
#include "support/library_test.h"
#include "support/model_snapshot.h"
#include "support/scripted_user.h"
#include "support/window_test.h"

namespace tsrn::test {
namespace {

using namespace std::string_literals;

std::vector<Triangle> Projected(const char* layer, int kind) {
    EXPECT_EQ(Tsrn_Create_UV_Coordinates(layer, kind), 1);
    return SnapshotLayer(layer).triangles;
}

/// How far a face reaches in u (0) or v (1).
float Span(const Triangle& face, int axis) {
    // The list form of std::minmax returns copies, so nothing refers to the list once this line is
    // done.
    const auto [low, high] = std::minmax({face[0].uv[axis], face[1].uv[axis], face[2].uv[axis]});
    return high - low;
}

/// Of the corner of the box's front that is furthest right and up.
Uv FrontCornerUv() {
    for (const Triangle& face : SnapshotLayer("Box").triangles) {
        // The sides that meet in this corner can each give it another uv, so only faces that lie
        // wholly in y = 2 count.
        if (!std::ranges::all_of(face, [](const Corner& corner) { return corner.position[1] == 2; })) continue;
        for (const Corner& corner : face) {
            if (corner.position == Point{3, 2, 11}) return corner.uv;
        }
    }
    return {-1, -1};
}

// Gives the live layer, not a copy, so tests can change it behind the dialog's back. The layer has
// to exist.
tag_LAYER_DATA& LayerNamed(std::string_view name) {
    return *g_TsrnBase->model().layers.Find(name);
}

using UvMappingTest = LibraryTest;

TEST_F(UvMappingTest, PlanarSpansEachSideAndTakesTheTransform) {
    BuildBox();
    for (const Triangle& face : Projected("Box", TSRN_UV_PLANAR)) EXPECT_EQ(Span(face, 0) * Span(face, 1), 1);

    const float center[] = {0.5, 0}, scale[] = {0.5, 0.25}, translation[] = {0, 9};
    Tsrn_Set_UV_Transform("Box", center, 90, scale, translation);
    // Setting a transform leaves the coordinates as they are; the next projection applies it.
    EXPECT_EQ(FrontCornerUv(), (Uv{1, 1}));
    Projected("Box", TSRN_UV_PLANAR);
    EXPECT_TRUE(Near(FrontCornerUv(), Uv{-2, 0.375}));

    EXPECT_EQ(Tsrn_Create_UV_Coordinates("Box", 3), 0);
    EXPECT_EQ(Tsrn_Remove_UV_Coordinates("Box"), 1);
    EXPECT_FALSE(SnapshotLayer("Box").hasUvs);
}

TEST_F(UvMappingTest, UnclaimedCornersFollowTheirNeighbours) {
    BuildCube();
    LayerNamed("Cube").uvProjections = 0;
    for (const Triangle& face : Projected("Cube", TSRN_UV_PLANAR)) {
        for (const Corner& corner : face) {
            const auto [x, y, z] = corner.position;
            // The corner alone decides, whatever side its face is on: (1, 0, 1) has the uv (1, 1)
            // in each of its faces, and (1, 1, 1) has (0, 0).
            EXPECT_EQ(corner.uv, (y == 0 ? Uv{float(x), float(z)} : Uv{}));
        }
    }
}

TEST_F(UvMappingTest, RoundProjectionsSmearNoFaceAcrossTheSeam) {
    BuildMesh(SphereMesh(15, 22));
    for (const Triangle& face : Projected("Mesh", TSRN_UV_CYLINDRICAL)) {
        if (std::abs(face[0].position[2]) > 0.4) continue;
        // One of 22 segments is 1 / 22 = 0.045 wide. A face that ran back across the seam would
        // reach over nearly the whole width instead.
        EXPECT_LT(Span(face, 0), 0.06);
        EXPECT_NEAR(face[0].uv[1], (face[0].position[2] + 1) / 2, kTolerance);
    }
    for (const Triangle& face : Projected("Mesh", TSRN_UV_SPHERICAL)) {
        EXPECT_LT(Span(face, 0), 0.06);
        for (const Corner& corner : face) {
            const auto [x, y, z] = corner.position;
            EXPECT_NEAR(corner.uv[1], 0.5 + std::asin(z) / std::numbers::pi, 0.02);
            // Only the vertex at (1, 0, 0) gets past 0.99, as its neighbours have an x of 0.98 or
            // less. It pins down where around the sphere u begins.
            EXPECT_TRUE(x < 0.99 || std::abs(corner.uv[0] - 0.75) < 0.01);
        }
    }
    EXPECT_FALSE(SnapshotLayer("Mesh").hasNormals);
}

class UvDialogTest : public LibraryTest {
protected:
    DialogDriver Open() {
        BuildTexturedPair(WriteFile("wood.png", "image"));
        Tsrn_Create_UV_Dialog();
        return DialogDriver(*g_TsrnBase->toolWindow(ToolWindow::CreateUv));
    }

    ScriptedUser user;
};

TEST_F(UvDialogTest, BringsTypedValuesIntoRange) {
    DialogDriver dialog = Open();
    // Centers stop at 1 and scales just above 0. Rotations lose whole turns but keep their sign,
    // so 725 - 2 x 360 = 5 while -30 stays. Translations wrap by 2: 2.5 becomes 0.5 and -0.5
    // becomes 1.5.
    const char* const cases[][3] = {
        {"Center u", "1.5", "1.0"}, {"Rotation", "-30", "-30.0"},     {"Rotation", "725", "5.0"},
        {"Scale u", "0.5", "0.5"},  {"Translation u", "2.5", "0.5"},  {"Translation u", "-0.5", "1.5"},
        {"Scale v", "0", "0.0001"}, {"Translation v", "1e30", "1.0"},
    };
    for (const auto& [edit, typed, shown] : cases) {
        dialog.Enter(edit, typed);
        EXPECT_EQ(dialog.Text(edit), shown) << edit << " " << typed;
    }
    dialog.Type("Rotation", "steep");
    dialog.Click("OK");
    EXPECT_TRUE(dialog.IsOpen());
    // The single message is for the word that is no number, so the values corrected above were
    // brought into range silently.
    EXPECT_EQ(user.messages.size(), 1u);
}

TEST_F(UvDialogTest, ProjectsAgainWhileAValueIsDragged) {
    DialogDriver dialog = Open();
    dialog.Click("Planar");
    dialog.Click("0.01");
    // At 0.01 a step, a drag of 50 adds 0.5 to the corner's u, and the plain click on the other
    // control adds one step to its v.
    dialog.Drag("Scale u drag", 50);
    dialog.Click("Translation v drag");
    EXPECT_TRUE(Near(FrontCornerUv(), Uv{1.5, 1.01}));
    dialog.Type("Center u", "0.98");
    dialog.Drag("Center u drag", 5);
    EXPECT_EQ(dialog.Text("Center u"), "0.05");

    for (const char* side : {"Back", "Right", "Left", "Top", "Bottom", "Front"}) dialog.Click(side);
    EXPECT_TRUE(dialog.IsChecked("Front"));
    // The dialog is left without the layer it was working on. The next projection must not fall on
    // the other one.
    Tsrn_DeleteLayer("Box");
    dialog.Click("Spherical");
    EXPECT_FALSE(SnapshotLayer("Cube").hasUvs);
}

TEST_F(UvDialogTest, AProjectionKeepsTheNormalsAndEraseEndsIt) {
    DialogDriver dialog = Open();
    dialog.Click("Soft");
    EXPECT_EQ(dialog.Text("Normals"), "Smooth Shading");
    // Changes the normals without the dialog, so the projection below would show if it calculated
    // them again by the dialog's own setting.
    CalculateVertexNormals(*LayerNamed("Box").firstRecord(), 100);
    const auto normal = [] { return LayerNamed("Box").firstRecord()->faces[0].normal; };
    const auto rounded = normal();
    dialog.Click("Cylindrical");
    EXPECT_EQ(normal(), rounded);

    dialog.Click("Erase UV");
    dialog.Click("Rotation drag");
    EXPECT_FALSE(SnapshotLayer("Box").hasUvs);
}

TEST_F(UvDialogTest, ChangesTheImagesOfTheChosenLayer) {
    DialogDriver dialog = Open();
    dialog.Choose("Layer", "Cube");
    dialog.Click("Mask");
    user.files = {{{WriteFile("holes.png", "image")}}};
    dialog.Click("Browse...");
    EXPECT_EQ(user.fileRequests.at(0).title, "Open Mask");
    EXPECT_EQ(LayerNamed("Cube").material.mask.name, "holes");
    EXPECT_TRUE(LayerNamed("Box").material.mask.empty());
}

TEST_F(UvDialogTest, SavesAndReadsEachLayersSettings) {
    DialogDriver dialog = Open();
    dialog.Enter("Rotation", "2");
    dialog.Choose("Layer", "Cube");
    dialog.Click("Cylindrical");
    // Answers for the three file requests, in order. The first has no extension, yet the file is
    // read back as saved.tuv, so saving has to add it.
    user.files = {{{Path("saved")}}, {{Path("saved.tuv")}}, {{Path("made.tuv")}}};
    dialog.Click("Save TUV...");
    // The s suffix keeps the full length of the literals; as plain C strings they would end at
    // their first zero byte.
    const std::string header = "TSRN\0\0\0\1LUVP"s;
    EXPECT_THAT(ReadFile("saved.tuv"),
                testing::StartsWith(header + "LAYR\0\0\0\x3A\0\4Box\0TXTR\0\x1C\0\0\0\0\0\0\0\0\x40\0\0\0"s));

    // Spoils the saved settings of both layers, so that only reading the file can bring them back.
    // The 7 goes to "Cube", which is still the chosen layer.
    dialog.Enter("Scale v", "7");
    LayerNamed("Box").uvTransform = {};
    dialog.Click("Planar");
    dialog.Click("Read TUV...");
    EXPECT_EQ(dialog.Text("Scale v"), "1.0");
    EXPECT_EQ(LayerNamed("Box").uvTransform.rotation, 2);
    EXPECT_EQ(LayerNamed("Cube").uvKind, UvKind::Cylindrical);

    // This file spells the layer CUBE, and its settings still have to reach "Cube".
    WriteFile("made.tuv",
              header + "MISC\0\0\0\1x\0LAYR\0\0\1\0\0\5CUBE\0\0TYPE\0\3\0\1\0PLNR\0\4\0\0\0\x20TXTR\0\x1C\1"s);
    dialog.Click("Read TUV...");
    EXPECT_EQ(LayerNamed("Cube").uvKind, UvKind::Cylindrical);
    EXPECT_EQ(LayerNamed("Cube").uvProjections, kPlanarTop);
    EXPECT_EQ(dialog.Text("Scale v"), "1.0");
}

TEST_F(UvDialogTest, RestoresOnlyWhatItAdjusted) {
    DialogDriver dialog = Open();
    LayerNamed("Box").firstRecord()->vertices[0].position.z = -5;
    const ModelSnapshot edited = Snapshot();
    dialog.Click("Restore");
    for (int turn = 0; turn < 2; ++turn) {
        Tsrn_RotateCamera(0, 20, 0, 30);
        dialog.Click("Adjust");
    }
    EXPECT_FALSE(SameGeometry(Snapshot(), edited));
    dialog.Click("OK");
    // Two adjustments are taken back at once, but not the edit made before them. A tolerance of 0
    // demands the very same positions, where turning back by calculation could leave rounding.
    EXPECT_TRUE(SameGeometry(Snapshot(), edited, {.tolerance = 0}));
}

TEST_F(UvDialogTest, AMirrorTakesTheAdjustmentBackFirst) {
    DialogDriver dialog = Open();
    Tsrn_MirrorObjectX();
    const ModelSnapshot mirrored = Snapshot();
    Tsrn_MirrorObjectX();
    Tsrn_RotateCamera(0, 20, 0, 30);
    dialog.Click("Adjust");
    // Mirrors while the model is still turned. The result has to equal a mirror of the unturned
    // model, so neither the turn nor the unmirrored positions may come back with OK.
    Tsrn_MirrorObjectX();
    dialog.Click("OK");
    EXPECT_TRUE(SameGeometry(Snapshot(), mirrored));
}

TEST_F(UvDialogTest, NormalsTurnWithTheVerticesThereAndBack) {
    DialogDriver dialog = Open();
    // Takes the normals as the dialog turned them, has "Soft" calculate them afresh from the
    // vertices, and expects the same within 1e-3.
    const auto expectNormalsAsNew = [&] {
        const ModelSnapshot turned = Snapshot();
        dialog.Click("Soft");
        EXPECT_TRUE(Snapshot().layer("Box").hasNormals);
        EXPECT_TRUE(SameGeometry(turned, Snapshot(), {.normals = true, .tolerance = 1e-3}));
    };
    dialog.Click("Soft");
    Tsrn_RotateCamera(0, 20, 0, 30);
    dialog.Click("Adjust");
    expectNormalsAsNew();
    dialog.Click("Restore");
    expectNormalsAsNew();
}

TEST_F(UvDialogTest, AMergeOfVerticesDoesNotLoseTheWayBack) {
    DialogDriver dialog = Open();
    tag_LAYER_DATA& layer = LayerNamed("Box");
    // A second record in the same layer, moved by 20 so that none of its vertices meets one of the
    // first. The merge puts both into one record, and the restore has to find its vertices there.
    auto twin = layer.firstRecord()->geometry();
    for (tag_FVECTOR& vertex : twin.vertices) vertex.position.x += 20;
    g_TsrnBase->AddGeometryRecord(&layer).geometry() = twin;
    // Looks the record up on each call, since the merge may change which one is first.
    const auto firstVertex = [&] { return layer.firstRecord()->vertices[0].position; };
    const Vec3 before = firstVertex();
    Tsrn_RotateCamera(0, 20, 0, 30);
    dialog.Click("Adjust");
    Tsrn_MergeVertices(0, nullptr);
    dialog.Click("Restore");
    EXPECT_EQ(layer.firstRecord()->vertexCount(), 2 * twin.vertexCount());
    EXPECT_LT(VectorLength(firstVertex() - before), 1e-5);
}

using UvDialogWindow = WindowTest;

TEST_F(UvDialogWindow, FitsASmallScreen) {
    BuildTexturedPair(WriteFile("wood.png", "image"));
    Tsrn_Create_UV_Dialog();
    // Waits until the window has drawn something near its corner, so that the screenshot doesn't
    // catch it blank.
    EXPECT_TRUE(
        PumpUntil([] { return ScreenPixel(TopWindowRect().left + 2, TopWindowRect().top + 2) != PixelColor{}; }));
    Screenshot("CreateUv");
    EXPECT_LE(TopWindowRect().right, kScreen.width);
    EXPECT_LE(TopWindowRect().bottom, kScreen.height);
}

}  // namespace
}  // namespace tsrn::test
