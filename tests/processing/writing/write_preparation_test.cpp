/*
 * Checks what happens to a model just before it is written: meshes over a writer's limits are
 * divided or the write is refused, and coloured clouds stand as one layer per colour for a while.
 * Each test builds layers, finishes them with Tsrn_TransferDone, takes a snapshot, runs the step
 * and compares. The model and its options are reached directly through the library's state.
 */
#include "core/state.h"
#include "processing/writing/cloud_color_layers.h"
#include "processing/writing/layer_division.h"
#include "support/library_test.h"
#include "support/model_snapshot.h"

namespace tsrn::test {
namespace {

using testing::ElementsAre;

class WritePreparationTest : public LibraryTest {
protected:
    WritePreparationTest() { state_.quiet = true; }

    void ColorCloud(const char* layer, const std::vector<Rgb>& colors) {
        for (tag_DXF_DATA& record : state_.model().layers.Find(layer)->records()) {
            if (!record.IsCloud()) continue;
            // Colours are appended in the order of the cloud's points, so the caller gives one for
            // each point. The pens are looked up only once the colours are there.
            for (const Rgb& color : colors) record.cloudColors.Append({color});
            FindCloudDxfPens(state_, record);
        }
    }

    // Bound after the base class has been constructed, and so after its constructor has started
    // the library.
    TTsrnBase& state_ = *g_TsrnBase;
};

TEST_F(WritePreparationTest, LargeMeshIsDividedOnlyWithConsentAndLosesNothing) {
    AddMesh("Grid", WithUvs(GridMesh(12, 5)));
    AddMesh("Hidden", GridMesh(20, 20));
    Tsrn_TransferDone();
    Tsrn_MakeQuads();
    // This grid is larger than the other, yet a limit of 120 faces passes below, since a layer
    // that is not output does not count.
    Tsrn_SetLayerOutputFlag("Hidden", 0);
    const ModelSnapshot before = Snapshot();

    EXPECT_TRUE(CheckWriterLimits(state_, {{.faces = 120}}));
    EXPECT_FALSE(CheckWriterLimits(state_, {{.faces = 119}}));
    EXPECT_TRUE(state_.Failed());
    EXPECT_EQ(Tsrn_LayerCount(), 2);

    // The refusal left the state failed, which has to be cleared before the next check.
    state_.ResetErrors();
    state_.options.divideWithoutAsking = true;
    EXPECT_TRUE(CheckWriterLimits(state_, {{.faces = 45}}));
    const ModelSnapshot model = Snapshot();
    EXPECT_THAT(model.names(), ElementsAre("Grid", "Grid_01", "grid_01_01", "grid_02", "Hidden"));
    EXPECT_EQ(model.layer("grid_01_01").parent, "Grid_01");
    EXPECT_TRUE(SameGeometry(model, before, {.uvs = true}));
    EXPECT_EQ(Tsrn_GetLayerOutputFlag("Hidden"), 0);
}

TEST_F(WritePreparationTest, WeldedVertexCountDividesAndAnIndivisibleMeshStopsTheWrite) {
    AddMesh("Grid", GridMesh(6, 2));
    Tsrn_TransferDone();
    state_.options.divideWithoutAsking = true;
    // Counts three vertices for each triangle, as a format without shared vertices would: 24
    // triangles make 72, over the limit of 60, so the mesh is divided in two.
    const auto everyCorner = [](const tsrn::Geometry& mesh) { return 3 * mesh.faceCount(); };
    EXPECT_TRUE(CheckWriterLimits(state_, {.limit = {.vertices = 60}, .writtenVertexCount = everyCorner}));
    EXPECT_EQ(Tsrn_LayerCount(), 2);

    // A single triangle already needs three vertices, so no division can meet this limit. The
    // write is refused and all 24 triangles stay.
    EXPECT_FALSE(CheckWriterLimits(state_, {{.vertices = 2}}));
    EXPECT_TRUE(state_.Failed());
    EXPECT_EQ(Snapshot().triangles.size(), 24U);
}

TEST_F(WritePreparationTest, ColouredCloudsBecomeLayersForTheLengthOfAWrite) {
    AddCloud("Cloud_Colors", {{0, 0, 0}, {1, 0, 0}, {2, 0, 0}});
    AddCloud("Mixed", {{5, 0, 0}});
    AddMesh("Mixed", BoxMesh());
    Tsrn_TransferDone();
    ColorCloud("Cloud_Colors", {{1, 0, 0}, {0, 0, 1}, {1, 0, 0}});
    ColorCloud("Mixed", {{0, 0, 1}});
    const ModelSnapshot before = Snapshot();
    {
        CloudColorLayers colorLayers(state_);
        ASSERT_TRUE(colorLayers.SplitCloudsByColor());
        const ModelSnapshot split = Snapshot();
        EXPECT_THAT(split.layer("Cloud_Color_1_001").points, ElementsAre(Point{0, 0, 0}, Point{2, 0, 0}));
        // Blue points of both clouds meet in one layer: the second of the first cloud and the only
        // one of the other.
        EXPECT_THAT(split.layer("Cloud_Color_1_005").points, ElementsAre(Point{1, 0, 0}, Point{5, 0, 0}));
        EXPECT_EQ(split.layer("Cloud_Color_1_005").diffuse, (Color{0, 0, 1}));
        EXPECT_EQ(state_.model().layerTotals.cloudPoints, 4);
        // This layer held nothing but the cloud, so it is left out while its points stand
        // elsewhere. "Mixed" still has a mesh to write and stays on.
        EXPECT_EQ(Tsrn_GetLayerOutputFlag("Cloud_Colors"), 0);
        EXPECT_EQ(Tsrn_GetLayerOutputFlag("Mixed"), 1);
    }
    EXPECT_EQ(Snapshot().names(), before.names());
    EXPECT_TRUE(SameGeometry(Snapshot(), before));
    EXPECT_EQ(Tsrn_GetLayerOutputFlag("Cloud_Colors"), 1);

    state_.options.splitCloudColors = false;
    EXPECT_FALSE(CloudColorLayers(state_).SplitCloudsByColor());
}

}  // namespace
}  // namespace tsrn::test
