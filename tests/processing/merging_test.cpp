/*
 * Checks what happens when records are joined within a layer or across layers: which of them stay
 * apart, and how links between faces, normals, UV flags and point colours carry over. Records are
 * added through the fixture, merged by one call, and then counted or inspected.
 */
#include "processing/face_normals.h"
#include "processing/material_setters.h"
#include "support/test_meshes.h"

namespace tsrn {
namespace {

using Merging = ProcessingTest;

TEST_F(Merging, JoinsRecordsOfAKindButNotThoseWithAPenOrOnAHiddenLayer) {
    for (const char* layer : {"Shown", "Hidden"}) {
        // Each layer gets two triangles 1e-5 apart, one with a pen of its own, and a point.
        // Joining the first two leaves three records.
        Add(layer, MakeTriangle());
        Add(layer, MakeTriangle(1e-5));
        Add(layer, MakeTriangle(5)).pen = 3;
        Add(layer, MakeMesh({{7, 7, 7}}, {}));
    }
    Layer("Hidden").output = false;
    state.MergeEntitiesOnEachLayer();
    EXPECT_EQ(Layer("Shown").records().size(), 3);
    EXPECT_EQ(model.layers.Find("Hidden")->records().size(), 4);
    EXPECT_EQ(SizesOf(*model.dxfDataList.last()), (Triple{6, 6, 2}));

    state.MergeEntitiesOnAllLayers({.useMergeTolerance = true});
    EXPECT_FALSE(model.layers.Find("Hidden")->output);
    // Under the tolerance the triangles 1e-5 apart count as one, so six faces come down to four.
    EXPECT_EQ(model.layerTotals.faces, 4);
    EXPECT_EQ(model.layerTotals.cloudPoints, 2);
}

TEST_F(Merging, LeavesOutlinesApartThatAwaitExtrusion) {
    for (const double x : {0, 5}) {
        Geometry outline = MakeTriangle(x);
        // The edges stay, so what is left is a closed outline without a surface.
        outline.faces.Clear();
        Add("Outlines", outline).entityCode = kClosedOutlineCode;
    }
    model.extrusionMode = model.viewReady = true;
    Tsrn_MergeVertices(0, nullptr);
    EXPECT_EQ(model.dxfDataList.size(), 2);
}

TEST_F(Merging, LayersKeepTheirUvsInALayerThatHadNone) {
    Add("Plain", MakeTriangle());
    Add("Mapped", MakeTriangle(5)).layer()->hasUV = true;
    // Nobody is there to answer a question.
    state.options.askBeforeMerge = false;
    Tsrn_MergeObjects(TSRN_MERGE_ALL);
    ASSERT_EQ(model.layers.size(), 1);
    EXPECT_TRUE(model.layers.first()->hasUV);
}

TEST_F(Merging, TrianglesJoinedToQuadsAreClassifiedAndGetNormals) {
    Add("Mixed", MakeTriangle(5));
    Geometry box = MakeMesh(test::BoxMesh());
    PairFaces(box, 0, 1);
    Add("Mixed", box);
    Add("Mixed", MakeTriangle(9)).normalsMode = 1;
    state.MergeEntitiesOnEachLayer();

    const tag_DXF_DATA& joined = *Layer("Mixed").firstRecord();
    // Ten single faces of the box and the two loose triangles make 12; the paired faces count as
    // one quad.
    EXPECT_EQ(std::pair(joined.triangleCount, joined.quadCount), std::pair(12, 1));
    // One triangle precedes the box, so its links, 2 and 1 before, move up by one.
    EXPECT_EQ(std::pair(joined.faces[1].partner, joined.faces[2].partner), std::pair(3, 2));
    EXPECT_EQ(joined.faces.back().quadHead, QuadHead::First);
    EXPECT_EQ(joined.faces.back().normal[0], FaceNormalF(joined, joined.faces.back()));
    EXPECT_TRUE(EdgesFollowCorners(joined));
}

TEST_F(Merging, PlainPointsJoinedToColouredOnesTakeTheLayerColour) {
    Add("Cloud", MakeMesh({{1, 0, 0}}, {})).cloudColors.Append({{0, 0, 1}, 5});
    Add("Cloud", MakeMesh({{2, 0, 0}}, {}));
    SetMaterialColor(Layer("Cloud").material, {1, 0, 0});
    state.MergeEntitiesOnEachLayer();

    const tag_CLOUD_COLORS& colors = Layer("Cloud").firstRecord()->cloudColors;
    ASSERT_EQ(colors.size(), 2);
    // The plain point comes first and has pen 1, the nearest to the layer's red; the blue point
    // keeps its pen 5.
    EXPECT_EQ(std::pair(colors[0].pen, colors[1].pen), std::pair(1, 5));
}

}  // namespace
}  // namespace tsrn
