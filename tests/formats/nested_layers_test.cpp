/*
 * Writes a model whose hierarchy tree lacks one of its layers, and checks that this layer is
 * neither dropped nor moved. Build makes the model afresh before each write, since reading a file
 * back replaces it. Three formats are compared as geometry and one as text.
 */
#include "core/state.h"
#include "support/library_test.h"
#include "support/model_snapshot.h"

namespace tsrn::test {
namespace {

class NestedLayers : public LibraryTest {
protected:
    /// "Cube" lies below "Box", and the tree lacks "Stray".
    static void Build() {
        Tsrn_Clear();
        AddMesh("Stray", BoxMesh({7, 7, 7}, {8, 9, 10}));
        BuildTexturedPair("");
        Tsrn_SetLayerParent("Cube", "Box");
        // With pivots away from the origin, one that is applied once too often or not at all
        // shifts the geometry.
        for (const char* layer : {"Box", "Stray"}) Tsrn_SetLayerPivotPoint(layer, Point{1, 2, 3}.data());
        tag_OBJECT_DATA& model = g_TsrnBase->model();
        // Only the tree's node goes; the layer stays in the model and still has to be written.
        model.layerTree.RemoveLayerNode(*model.layers.Find("Stray"), true);
        Tsrn_WriteFlag(TSRN_OPTION_WRITE_HIERARCHY_GROUPS, 1);
    }
};

TEST_F(NestedLayers, ALayerThatTheTreeLacksIsWrittenInItsPlace) {
    const std::tuple<int, int, const char*> formats[] = {{TSRN_WRITE_COLLADA, TSRN_READ_COLLADA, "a.dae"},
                                                         {TSRN_WRITE_CABLEMOD, TSRN_READ_CABLEMOD, "a.xml"},
                                                         {TSRN_WRITE_XGL, TSRN_READ_XGL, "a.xgl"}};
    for (const auto& [write, read, file] : formats) {
        Build();
        const ModelSnapshot before = Snapshot();
        Tsrn_Write(write, Path(file).c_str(), 1);
        ASSERT_TRUE(Tsrn_Read(read, Path(file).c_str(), 1)) << file;
        EXPECT_TRUE(SameGeometry(Snapshot(), before)) << file;
    }
    Build();
    Tsrn_Write(TSRN_WRITE_VIEWPOINT, Path("a.mtx").c_str(), 1);
    // The name joins the file's stem and the layer's name.
    EXPECT_THAT(ReadFile("a.mtx"), testing::HasSubstr("\n\t<MTSInstance Name=\"a-Stray\" >"));
}

}  // namespace
}  // namespace tsrn::test
