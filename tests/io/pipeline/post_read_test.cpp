/*
 * Checks the processing that follows a read: welding, scaling, layer names, pivots, pens,
 * transparency and material overrides. The tests place raw geometry in the model, set switches
 * such as readScale in the shared state, and call Run, which applies the steps to the model in
 * place. The kind of reader matters, since some steps depend on it. Cases that loop clear the
 * object first, so that no layer of the previous pass remains.
 */
#include "support/test_meshes.h"

namespace tsrn {
namespace {

class PostReadTest : public ProcessingTest {
protected:
    void Run(ReaderKind kind) {
        // The kind is set before processing, which looks at it to choose its steps.
        state.readerKind = kind;
        state.PostReadProcess();
    }

    std::vector<std::string> LayerNames() const {
        std::vector<std::string> names;
        for (const tag_LAYER_DATA& layer : model.layers) names.push_back(layer.name());
        return names;
    }
};

TEST_F(PostReadTest, NamesSortsMeasuresAndCounts) {
    Geometry withLine = Unwelded(MakeMesh(test::BoxMesh()));
    // Joins a corner of the box to a loose point. The point stretches the bounds, and the line is
    // counted apart from the mesh.
    withLine.AddEdge(0, withLine.AddVertex({4e-10, 5, -6}));
    Add("zinc", withLine);
    Add("x", MakeTriangle(3));
    model.layers.Rename(Layer("x"), "Wall A.1");
    Layer("Empty");
    state.readScale = 2;
    Run(ReaderKind::Wavefront);

    // The empty layer is dropped, the space and the dot in the name are replaced, and the
    // remaining layers are sorted.
    EXPECT_THAT(LayerNames(), testing::ElementsAre("Wall_A-1", "zinc"));
    const GeometryCounts& counts = Layer("zinc").counts;
    // The unwelded box brings 36 vertices, three for each of its 12 triangles, and welding leaves
    // 8.
    EXPECT_EQ((Triple{counts.meshVertices, counts.meshEdges, counts.faces}), (Triple{8, 18, 12}));
    EXPECT_EQ(std::pair(counts.lineVertices, counts.lineEdges), std::pair(2, 1));
    // The extents are scaled by 2: the loose point at y 5 and z -6 gives 10 and -12. The largest
    // side is 4 - (-12) = 16, and the pivot is the middle of the layer's own bounds.
    EXPECT_EQ(model.extentsMin, (Vec3{0, 0, -12}));
    EXPECT_EQ(model.extentsMax, (Vec3{8, 10, 4}));
    EXPECT_EQ(model.largestSide, 16);
    EXPECT_EQ(Layer("zinc").pivot, (Vec3{4, 5, -4}));
    EXPECT_EQ(Layer("Wall_A-1").bounds.min, (Vec3{6, 0, 0}));
}

TEST_F(PostReadTest, DxfPensAreCheckedRecordsMergedAndFrozenLayersHidden) {
    Layer("A").material.pen = 12;
    // The pen also moves the triangle, so the four do not coincide.
    for (const int pen : {-5, 0, 300, 12}) Add("A", MakeTriangle(pen)).pen = pen;
    Add("Frozen", MakeTriangle()).layer()->hidden = true;
    Run(ReaderKind::Dxf);

    std::vector<std::pair<int, int>> pensAndFaces;
    for (const tag_DXF_DATA& record : Layer("A").records()) pensAndFaces.emplace_back(record.pen, record.faceCount());
    // The two pens out of range end as 255 and 1. Pen 12 equals that of the layer, so its record
    // joins the one with pen 0, which then has two faces.
    EXPECT_EQ(pensAndFaces, (decltype(pensAndFaces){{255, 1}, {1, 1}, {0, 2}}));
    EXPECT_FALSE(model.layers.Find("Frozen")->output);
}

TEST_F(PostReadTest, ColladaIsNotScaledAndTakesCornersFromEdges) {
    tag_DXF_DATA& record = Add("A", MakeTriangle());
    // Wipes the corners, so that they can come only from the edges of the face.
    record.faces[0].c = {};
    state.readScale = 2;
    Run(ReaderKind::Collada);
    EXPECT_THAT(CornersOf(record), testing::ElementsAre(Triple{0, 1, 2}));
    // The unscaled side is 2; applying readScale would make it 4.
    EXPECT_EQ(model.largestSide, 2);
}

TEST_F(PostReadTest, PivotsOfAReaderStay) {
    Add("A", MakeTriangle());
    Add("B", MakeTriangle(3)).layer()->pivot = {1, 2, 3};
    Run(ReaderKind::Wavefront);
    // One layer with a pivot from the reader is enough to stop the computing of pivots, so "A"
    // stays at the origin instead of getting its center.
    EXPECT_EQ(Layer("A").pivot, Vec3{});
    EXPECT_EQ(Layer("B").pivot, (Vec3{1, 2, 3}));
}

TEST_F(PostReadTest, TheOnlyLayerLosesANumberOfZeros) {
    for (const auto& [name, expected] :
         {std::pair("object_000", "object"), {"Object_", "Object"}, {"Object_010", "Object_010"}}) {
        state.ClearObject();
        Add(name, MakeTriangle());
        Run(ReaderKind::Stl);
        EXPECT_THAT(LayerNames(), testing::ElementsAre(expected));
    }
}

TEST_F(PostReadTest, TransparencyIsInvertedOnlyWhenEveryLayerHasSome) {
    using Values = std::vector<float>;
    // In these cases, values become 1 minus themselves when no layer has 0 and one has 1: {1,
    // 0.75} turns into {0, 0.25}. A lone 0.75 stays, and so does {1, 0}. The fractions are exact
    // in binary, which allows comparing with ==.
    const std::pair<Values, Values> cases[] = {
        {{1}, {0}}, {{0.75f}, {0.75f}}, {{1, 0.75f}, {0, 0.25f}}, {{1, 0}, {1, 0}}};
    for (const auto& [read, expected] : cases) {
        state.ClearObject();
        for (const float value : read)
            Add(std::to_string(model.layers.size()), MakeTriangle()).layer()->material.transparency = value;
        Run(ReaderKind::Wavefront);
        Values result;
        for (const tag_LAYER_DATA& layer : model.layers) result.push_back(layer.material.transparency);
        EXPECT_EQ(result, expected);
    }
}

TEST_F(PostReadTest, SkippingTheCleanupHoldsForOneReadAndStillDropsBadFaces) {
    Geometry soup = Unwelded(MakeMesh(test::BoxMesh()));
    // Points one corner far beyond the 36 vertices. That face has to go even when the cleanup is
    // skipped, leaving 11 faces with 33 vertices of their own.
    soup.faces[0].c[1] = 1000;
    tag_DXF_DATA& record = Add("A", soup);
    state.skipCleanup = true;
    Run(ReaderKind::Vrml);
    EXPECT_EQ(SizesOf(record), (Triple{33, 33, 11}));
    // Nothing here resets skipCleanup, so welding to 8 vertices shows that the first run cleared
    // it.
    Run(ReaderKind::Vrml);
    EXPECT_EQ(record.vertexCount(), 8);
}

TEST_F(PostReadTest, OverridesOnlyTheChosenPropertiesOfEveryMaterial) {
    for (const char* name : {"One", "Two"}) {
        Add(name, MakeTriangle());
        Layer(name).material.shininess = 0.5F;
    }
    MaterialOverrides& overrides = state.materialOverrides;
    // Shininess and reflectBlur are set but not flagged, so they must not reach the layers.
    overrides.material = {.diffuseColor = {1, 0, 0}, .shininess = 1, .studio = {.falloff = 1, .reflectBlur = 1}};
    overrides.Flag(&tag_MATERIAL::diffuseColor);
    overrides.Flag(&tag_MATERIAL::studio, &StudioSettings::falloff);
    Run(ReaderKind::Stl);
    // Stops here if layers are missing, as the loop below would otherwise check nothing.
    ASSERT_EQ(model.layers.size(), 2);
    for (const tag_LAYER_DATA& layer : model.layers) {
        EXPECT_EQ(layer.material.diffuseColor, (Rgb{1, 0, 0}));
        EXPECT_EQ(layer.material.studio, StudioSettings{.falloff = 1});
        EXPECT_EQ(layer.material.shininess, 0.5F);
    }
}

}  // namespace
}  // namespace tsrn
