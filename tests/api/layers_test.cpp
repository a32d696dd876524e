/*
 * Checks the calls on layers: naming, lookup, parents, pivots, and removal by deleting a layer or
 * erasing what it holds. Each test builds layers through the library's interface and then looks at
 * return values and at what remains in the model. Layers are addressed by name or by the number
 * that Tsrn_CreateLayer returns, and a number stops being valid once its layer is gone.
 */
#include "support/library_test.h"
#include "support/model_snapshot.h"

namespace tsrn::test {
namespace {

using testing::ElementsAre;
using LayerCallsTest = LibraryTest;

TEST_F(LayerCallsTest, NamesAreSanitizedWhenGivenButNotWhenLookedUp) {
    const TsrnLayer layer = Tsrn_CreateLayer("a.b c");
    // The first name was stored as "a-b_c", and names match without regard to case, so this finds
    // the same layer instead of making another.
    EXPECT_EQ(Tsrn_CreateLayer("A-B_C"), layer);
    EXPECT_EQ(Tsrn_CreateLayer(std::string(80, 'x').c_str()), 0);
    EXPECT_EQ(Tsrn_GetLayerOutputFlag("a.b c"), -1);

    const TsrnLayer other = Tsrn_CreateLayer("Other");
    // Tidied, the new name equals that of the first layer, so the change is refused. Changing only
    // the case of a layer's own name is allowed.
    EXPECT_EQ(Tsrn_ChangeLayerName("Other", "A.b c"), 0);
    EXPECT_EQ(Tsrn_ChangeLayerName("other", "OTHER"), other);
    EXPECT_THAT(Snapshot().names(), ElementsAre("a-b_c", "OTHER"));

    char name[TSRN_LAYER_NAME_SIZE] = "kept";
    EXPECT_EQ(Tsrn_GetNextLayer(other, name), 0);
    EXPECT_EQ(Tsrn_GetNextLayer(other + 1000, name), 0);
    EXPECT_EQ(Tsrn_GetNextLayer(0, nullptr), 0);
    EXPECT_STREQ(name, "kept");
}

TEST_F(LayerCallsTest, ALayerCannotMoveBeneathItself) {
    for (const char* name : {"Top", "Middle", "Low"}) AddCloud(name, {{0, 0, 0}});
    ASSERT_TRUE(Tsrn_SetLayerParent("Middle", "Top"));
    ASSERT_TRUE(Tsrn_SetLayerParent("Low", "Middle"));
    // Creating a layer that exists must not move it; the path read below still leads through
    // "Middle".
    Tsrn_CreateLayer("Low");
    // Refused as parents are the layer itself, a layer beneath it and a name that does not exist.
    for (const char* parent : {"Top", "Low", "Missing"}) EXPECT_EQ(Tsrn_SetLayerParent("Top", parent), 0);
    Tsrn_TransferDone();

    char name[TSRN_LAYER_NAME_SIZE] = "Low";
    std::vector<std::string> path;
    while (Tsrn_GetLayerParent(name, name)) path.push_back(name);
    // The top layer's parent is reported as an empty name, and asking for the parent of that ends
    // the loop.
    EXPECT_THAT(path, ElementsAre("Middle", "Top", ""));
    EXPECT_TRUE(Tsrn_SetLayerParent("Low", ""));
    EXPECT_EQ(SnapshotLayer("Low").parent, "");
}

TEST_F(LayerCallsTest, ThePivotIsSetAsAVertexIs) {
    constexpr float kRaise[] = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 5, 0, 0, 0, 1};
    Tsrn_CreateLayer("Arm");
    Tsrn_SetLayerTransform("Arm", kRaise);
    Tsrn_WriteFlag(TSRN_OPTION_AXIS_ORDER, TSRN_AXES_XZY);
    Point pivot = {1, 2, 3};
    EXPECT_EQ(Tsrn_SetLayerPivotPoint("Arm", pivot.data()), 0);
    Tsrn_WriteFlag(TSRN_OPTION_AXIS_ORDER, TSRN_AXES_XYZ);
    EXPECT_EQ(Tsrn_GetLayerPivotPoint("Arm", pivot.data()), 0);
    // The transform comes first and turns (1, 2, 3) into (1, 2, 8); the axis order then swaps y
    // and z. The other way round would give (1, 3, 7). Both pivot calls return 0 even though the
    // value is stored and read.
    EXPECT_THAT(pivot, ElementsAre(1, 8, 2));
}

TEST_F(LayerCallsTest, ErasingAndDeletingTakeEmptiedLayersAlong) {
    AddMesh("Cube", BoxMesh());
    AddPolyline("Cube", {{0, 0, 0}, {5, 5, 5}});
    const TsrnLayer points = Tsrn_CreateLayer("Points");
    BuildPoints();
    BuildLines();
    BuildBox();

    Tsrn_Erase_Clouds("Points");
    char name[TSRN_LAYER_NAME_SIZE];
    // "Points" held nothing but points, so the layer went with them and its number is unknown now.
    EXPECT_EQ(Tsrn_GetNextLayer(points, name), 0);
    Tsrn_Erase_Lines("Cube");
    // "Cube" loses its line but stays because of its mesh; the three lines left belong to another
    // layer.
    EXPECT_EQ(Snapshot().lines.size(), 3u);
    Tsrn_Erase_All_Lines();
    EXPECT_THAT(Snapshot().names(), ElementsAre("Box", "Cube"));

    EXPECT_TRUE(Tsrn_DeleteLayer("Box"));
    EXPECT_FALSE(Tsrn_DeleteLayer("Box"));
    EXPECT_DOUBLE_EQ(Snapshot().volume(), 1);
    EXPECT_TRUE(Tsrn_DeleteLayer("Cube"));
    EXPECT_EQ(Tsrn_LayerCount(), 0);
    BuildCube();
    EXPECT_DOUBLE_EQ(Snapshot().volume(), 1);
}

TEST_F(LayerCallsTest, ASeriesOfDeletionsLeavesTheModelAsEachAloneWould) {
    for (const int x : {1, 2, 3, 4, 5, 6}) AddCloud(fmt::format("At{}", x).c_str(), {{1.0 * x, 0, 0}});
    Tsrn_TransferDone();
    Tsrn_Erase_Clouds("At2");
    Tsrn_Erase_Clouds("At3");
    // Erasing its points has already removed this layer, even though the series is still running.
    EXPECT_FALSE(Tsrn_DeleteLayer("At3"));
    EXPECT_TRUE(Tsrn_DeleteLayer("At1"));
    EXPECT_TRUE(Tsrn_DeleteLayer("At6"));
    EXPECT_EQ(Tsrn_LayerCount(), 2);
    double extents[6];
    Tsrn_GetObjectMinMax(extents);
    // Only At4 and At5 remain, so the largest coordinate is 5; an extent left over from At6 would
    // give 6.
    EXPECT_EQ(std::ranges::max(extents), 5);

    Tsrn_CreateLayer("Empty");
    Tsrn_SetLayerOutputFlag("At4", 0);
    EXPECT_TRUE(Tsrn_DeleteLayer("At5"));
    // The count leaves out "Empty", which has no geometry, while At4 counts although its output is
    // switched off.
    EXPECT_EQ(Tsrn_LayerCount(), 1);
    EXPECT_EQ(Tsrn_GetLayerOutputFlag("At4"), 0);
}

}  // namespace
}  // namespace tsrn::test
