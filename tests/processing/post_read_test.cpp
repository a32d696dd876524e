/*
 * Checks what is done to a model after reading: merging records within and across layers, and the
 * pass run by PostReadProcess. Tests add small meshes to named layers, set options on the shared
 * state, run one step and read layers, records and counts back. Options such as readScale must be
 * set before Run, and the format passed to it matters, since Collada, for one, ignores that scale.
 */
#include "processing/face_normals.h"
#include "processing/material_setters.h"
#include "test_meshes.h"

namespace tsrn {
namespace {

using Merging = ProcessingTest;

// One wide in X and Y and two high in Z. The offset decides whether two triangles coincide, nearly
// coincide or stay apart.
Geometry Triangle(double x = 0) {
    return MakeMesh({{x, 0, 0}, {x, 1, 0}, {x + 1, 0, 2}}, {{0, 1, 2}});
}

class PostReadTest : public ProcessingTest {
protected:
    void Run(ReaderKind kind) {
        state.readerKind = kind;
        state.PostReadProcess();
    }

    std::vector<std::string> LayerNames() const {
        std::vector<std::string> names;
        for (const tag_LAYER_DATA& layer : model.layers) names.push_back(layer.name());
        return names;
    }
};

TEST_F(Merging, JoinsRecordsOfAKindButNotThoseWithAPenOrOnAHiddenLayer) {
    for (const char* layer : {"Shown", "Hidden"}) {
        Add(layer, Triangle());
        Add(layer, Triangle(1e-5));
        Add(layer, Triangle(5)).pen = 3;
        Add(layer, MakeMesh({{7, 7, 7}}, {}));
    }
    Layer("Hidden").output = false;
    state.MergeEntitiesOnEachLayer();
    EXPECT_EQ(Layer("Shown").records().size(), 3);
    EXPECT_EQ(model.layers.Find("Hidden")->records().size(), 4);
    EXPECT_EQ(SizesOf(*model.dxfDataList.last()), (Triple{6, 6, 2}));

    // The layers hold six triangles between them. The tolerance lets the pairs 1e-5 apart
    // collapse, which leaves four; the hidden layer is counted too.
    state.MergeEntitiesOnAllLayers({.useMergeTolerance = true});
    EXPECT_FALSE(model.layers.Find("Hidden")->output);
    EXPECT_EQ(model.layerTotals.faces, 4);
    EXPECT_EQ(model.layerTotals.cloudPoints, 2);
}

TEST_F(Merging, LeavesOutlinesApartThatAwaitExtrusion) {
    for (const double x : {0, 5}) {
        Geometry outline = Triangle(x);
        outline.faces.Clear();
        Add("Outlines", outline).entityCode = kClosedOutlineCode;
    }
    model.extrusionMode = model.viewReady = true;
    Tsrn_MergeVertices(0, nullptr);
    EXPECT_EQ(model.dxfDataList.size(), 2);
}

TEST_F(Merging, LayersKeepTheirUvsInALayerThatHadNone) {
    Add("Plain", Triangle());
    Add("Mapped", Triangle(5)).layer()->hasUV = true;
    state.options.askBeforeMerge = false;
    Tsrn_MergeObjects(TSRN_MERGE_ALL);
    ASSERT_EQ(model.layers.size(), 1);
    EXPECT_TRUE(model.layers.first()->hasUV);
}

TEST_F(Merging, TrianglesJoinedToQuadsAreClassifiedAndGetNormals) {
    Add("Mixed", Triangle(5));
    Geometry box = MakeMesh(test::BoxMesh());
    PairFaces(box, 0, 1);
    Add("Mixed", box);
    Add("Mixed", Triangle(9)).normalsMode = 1;
    state.MergeEntitiesOnEachLayer();

    const tag_DXF_DATA& joined = *Layer("Mixed").firstRecord();
    EXPECT_EQ(std::pair(joined.triangleCount, joined.quadCount), std::pair(12, 1));
    // Partners are face numbers counted from 1. The box's pair was 2 and 1 and moves up by one,
    // because one triangle precedes the box whichever end the joining starts from.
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
    // The plain point was added second but stands first in the joined record. It takes pen 1 from
    // the layer's red, while the other keeps 5.
    EXPECT_EQ(std::pair(colors[0].pen, colors[1].pen), std::pair(1, 5));
}

// The empty layer is dropped, the space and dot in a name become underscore and hyphen, and the
// layers are sorted. Measures are taken after scaling by 2: the line's end at Z -6 gives -12, and
// 4 - (-12) makes the largest side 16. The pivot is the middle of the layer's bounds.
TEST_F(PostReadTest, NamesSortsMeasuresAndCounts) {
    Geometry withLine = Unwelded(MakeMesh(test::BoxMesh()));
    withLine.AddEdge(0, withLine.AddVertex({4e-10, 5, -6}));
    Add("zinc", withLine);
    Add("x", Triangle(3));
    model.layers.Rename(Layer("x"), "Wall A.1");
    Layer("Empty");
    state.readScale = 2;
    Run(ReaderKind::Wavefront);

    EXPECT_THAT(LayerNames(), testing::ElementsAre("Wall_A-1", "zinc"));
    const GeometryCounts& counts = Layer("zinc").counts;
    EXPECT_EQ((Triple{counts.meshVertices, counts.meshEdges, counts.faces}), (Triple{8, 18, 12}));
    EXPECT_EQ(std::pair(counts.lineVertices, counts.lineEdges), std::pair(2, 1));
    EXPECT_EQ(model.extentsMin, (Vec3{0, 0, -12}));
    EXPECT_EQ(model.extentsMax, (Vec3{8, 10, 4}));
    EXPECT_EQ(model.largestSide, 16);
    EXPECT_EQ(Layer("zinc").pivot, (Vec3{4, 5, -4}));
    EXPECT_EQ(Layer("Wall_A-1").bounds.min, (Vec3{6, 0, 0}));
}

TEST_F(PostReadTest, DxfPensAreCheckedRecordsMergedAndFrozenLayersHidden) {
    Layer("A").material.pen = 12;
    // Pen 12 equals the layer's own and joins pen 0 in one record of two faces. The out-of-range
    // pens -5 and 300 yield the records with pens 255 and 1.
    for (const int pen : {-5, 0, 300, 12}) Add("A", Triangle(pen)).pen = pen;
    Add("Frozen", Triangle()).layer()->hidden = true;
    Run(ReaderKind::Dxf);

    std::vector<std::pair<int, int>> pensAndFaces;
    for (const tag_DXF_DATA& record : Layer("A").records()) pensAndFaces.emplace_back(record.pen, record.faceCount());
    EXPECT_EQ(pensAndFaces, (decltype(pensAndFaces){{255, 1}, {1, 1}, {0, 2}}));
    EXPECT_FALSE(model.layers.Find("Frozen")->output);
}

TEST_F(PostReadTest, ColladaIsNotScaledAndTakesCornersFromEdges) {
    tag_DXF_DATA& record = Add("A", Triangle());
    // The face keeps its edges, from which its corners must be rebuilt. The height of 2 must
    // survive the readScale set next.
    record.faces[0].c = {};
    state.readScale = 2;
    Run(ReaderKind::Collada);
    EXPECT_THAT(CornersOf(record), testing::ElementsAre(Triple{0, 1, 2}));
    EXPECT_EQ(model.largestSide, 2);
}

// The underscore goes when only zeros or nothing follow it; 010 holds another digit, so that name
// stays.
TEST_F(PostReadTest, TheOnlyLayerLosesANumberOfZeros) {
    for (const auto& [name, expected] :
         {std::pair("object_000", "object"), {"Object_", "Object"}, {"Object_010", "Object_010"}}) {
        state.ClearObject();
        Add(name, Triangle());
        Run(ReaderKind::Stl);
        EXPECT_THAT(LayerNames(), testing::ElementsAre(expected));
    }
}

// A layer at 0 prevents the inversion, but having no zero is not enough: 0.75 alone stays as it
// is. Beside a layer at 1, both are inverted and 0.75 becomes 0.25.
TEST_F(PostReadTest, TransparencyIsInvertedOnlyWhenEveryLayerHasSome) {
    using Values = std::vector<float>;
    const std::pair<Values, Values> cases[] = {
        {{1}, {0}}, {{0.75f}, {0.75f}}, {{1, 0.75f}, {0, 0.25f}}, {{1, 0}, {1, 0}}};
    for (const auto& [read, expected] : cases) {
        state.ClearObject();
        for (const float value : read)
            Add(std::to_string(model.layers.size()), Triangle()).layer()->material.transparency = value;
        Run(ReaderKind::Wavefront);
        Values result;
        for (const tag_LAYER_DATA& layer : model.layers) result.push_back(layer.material.transparency);
        EXPECT_EQ(result, expected);
    }
}

TEST_F(PostReadTest, SkippingTheCleanupHoldsForOneReadAndStillDropsBadFaces) {
    Geometry soup = Unwelded(MakeMesh(test::BoxMesh()));
    soup.faces[0].c[1] = 1000;
    tag_DXF_DATA& record = Add("A", soup);
    state.skipCleanup = true;
    Run(ReaderKind::Vrml);
    // The bad face takes its three vertices and edges along, from 36 to 33, and nothing is welded.
    // The second run finds the flag cleared and welds down to the box's 8 corners.
    EXPECT_EQ(SizesOf(record), (Triple{33, 33, 11}));
    Run(ReaderKind::Vrml);
    EXPECT_EQ(record.vertexCount(), 8);
}

TEST_F(PostReadTest, OverridesOnlyTheChosenPropertiesOfEveryMaterial) {
    for (const char* name : {"One", "Two"}) {
        Add(name, Triangle());
        Layer(name).material.shininess = 0.5F;
    }
    // The set names the properties to apply. Shininess has a value too but is not in the set, so
    // the layers keep 0.5.
    state.materialOverrides = {{MaterialProperty::Color, MaterialProperty::DoubleSided},
                               {.baseColor = {1, 0, 0}, .shininess = 1, .doubleSided = true}};
    Run(ReaderKind::Stl);
    ASSERT_EQ(model.layers.size(), 2);
    for (const tag_LAYER_DATA& layer : model.layers) {
        EXPECT_EQ(layer.material.diffuseColor, (Rgb{1, 0, 0}));
        EXPECT_TRUE(layer.material.doubleSided);
        EXPECT_EQ(layer.material.shininess, 0.5F);
    }
}

}  // namespace
}  // namespace tsrn
