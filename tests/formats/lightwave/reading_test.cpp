/*
 * Tests the reading of LightWave objects of both generations, MODO scenes and VideoScape files.
 * Small builders assemble chunks and items into whole files as strings; the fixture writes these
 * to disk, reads them into the global model and compares a snapshot with expected geometry. The
 * files have y up and the model has z up, so a mesh point (x, y, z) is expected at (x, z, y). Each
 * successful Read replaces the model, so a snapshot must be taken before the next one if it is to
 * be compared later.
 */
#include <numbers>

#include "lightwave_files.h"

namespace tsrn::test {
namespace {

std::string Form(const std::string& type, const std::string& chunks) {
    return Iff("FORM", type + chunks);
}

// The layer number is 0 for each layer, so files with several layers repeat it. The pivot (1, 2,
// 3) appears in the model as (1, 3, 2).
std::string Layer(const std::string& name, const std::string& more = "") {
    return Iff("LAYR", U2({0, 0}) + F4({1, 2, 3}) + S0(name) + more);
}

/// The unit square in the file's x-z plane. Corners 0, 1, 2, 3 face up.
const std::string kSquare = Iff("PNTS", F4({0, 0, 0, 0, 0, 1, 1, 0, 1, 1, 0, 0}));
// Each polygon is a corner count followed by point numbers: 0, 1, 2 and then 0, 2, 3.
const std::string kTwoTriangles = Iff("POLS", "FACE" + U2({3, 0, 1, 2, 3, 0, 2, 3}));

std::string Surface(const std::string& name, const std::string& values) {
    return Iff("SURF", S0(name) + S0("") + values);
}

std::string ImageBlock(const std::string& channel, std::uint16_t clip) {
    return Sub("BLOK",
               Sub("IMAP", S0("\x80") + Sub("CHAN", channel)) + Sub("IMAG", U2({clip})) + Sub("VMAP", S0("uv")));
}

// The surface is called wood while its tag is Wood, so names must match regardless of case. The
// first image block is for another channel and refers to clip 1, which does not exist; the colour
// must come from clip 7.
std::string MappedSquare(const std::string& imagePath) {
    // The entries of polygon 1 are not together.
    const std::string seams = U2({0, 1}) + F4({0.5, 0.25}) + U2({1, 0}) + F4({0, 0.75}) + U2({2, 1}) + F4({0.125, 1});
    return Form("LWO2", Iff("TAGS", S0("Wood")) + Layer("Floor") + kSquare +
                            Iff("VMAP", "TXUV" + U2({2}) + S0("uv") + U2({3}) + F4({1, 0}) + U2({0}) + F4({0, 0}) +
                                            U2({1}) + F4({0, 1}) + U2({2}) + F4({1, 1})) +
                            Iff("VMAP", "RGB " + U2({3}) + S0("paint") + U2({3}) + F4({0, 1, 0})) + kTwoTriangles +
                            Iff("PTAG", "SURF" + U2({0, 0, 1, 0})) + Iff("VMAD", "TXUV" + U2({2}) + S0("uv") + seams) +
                            Iff("CLIP", I4({7}) + Sub("STIL", S0(imagePath))) +
                            Surface("wood", ImageBlock("DIFF", 1) + ImageBlock("COLR", 7) +
                                                Sub("VCOL", F4({1}) + U2({0}) + "RGB " + S0("paint"))));
}

// Each polygon ends in a surface number counted from 1. 0xFFFE is -2: surface 2, with one detail
// polygon following, which is on surface 3. The next polygon asks for surface 9 of 4, and the last
// two are single points on surface 4.
std::string Lwo1() {
    const auto surface = [](const std::string& name, const std::string& rgb) {
        return Iff("SURF", S0(name) + Sub("DIFF", U2({128})) + Sub("COLR", rgb + '\1') + Sub("GLOS", U2({64})));
    };
    return Form("LWOB", kSquare + Iff("SRFS", S0("z.a") + S0("z-a") + S0("Decal") + S0("Dots")) +
                            Iff("POLS", U2({4, 0, 1, 2, 3, 0xFFFE, 1, 3, 0, 1, 2, 3}) + U2({3, 0, 2, 3, 9}) +
                                            U2({1, 2, 4, 1, 1, 4})) +
                            surface("z.a", {'\xFF', 0, 0}) + surface("z-a", {0, '\xFF', 0}));
}

std::string Item(const std::string& type, int reference, const std::string& contents) {
    return Iff("ITEM", S0(type) + S0("") + I4({reference}) + contents);
}
std::string Link(const std::string& graph, int target) {
    return Sub("LINK", S0(graph) + I4({target, 0}));
}
std::string Text(const std::string& channel, const std::string& value) {
    return Sub("CHNS", S0(channel) + S0(value));
}
std::string Number(const std::string& channel, float value) {
    return Sub("CHNL", S0(channel) + U2({2}) + F4({value}));
}
// The components have unrelated names, so a reader that looked for x, y, z or r, g, b would miss
// some of them.
std::string Vector(const std::string& channel, float x, float y, float z) {
    return Sub("CHNV", S0(channel) + U2({2, 3}) + S0("X") + F4({x}) + S0("g") + F4({y}) + S0("Blue") + F4({z}));
}
// Makes a transform item that acts on the item owner.
std::string Core(const std::string& type, int reference, int owner, const std::string& values) {
    return Item(type, reference, Link("xfrmCore", owner) + Text("type", "core") + values);
}

/// Mesh item 3: one triangle, on (0, 0, 0), (0, 1, 0) and (1, 0, 0) of the model, whose normals point along x.
std::string Scene(const std::string& items) {
    const std::string normal = F4({1, 0, 0});
    return Form("LXOB",
                Iff("TAGS", S0("Paint")) + Iff("CHNM", I4({2}) + S0("other") + S0("diffAmt")) +
                    Layer("Fin", U2({0xFFFF}) + std::string(44, '\0') + I4({3, 0, 0})) +
                    Iff("PNTS", F4({0, 0, 0, 0, 0, 1, 1, 0, 0})) +
                    Iff("VMAP", "NORM" + U2({3}) + S0("n") + U2({0}) + normal + U2({1}) + normal + U2({2}) + normal) +
                    Iff("POLS", "FACE" + U2({3, 0, 1, 2})) + Iff("PTAG", "MATR" + U2({0, 0})) + items);
}

// Mesh 3 and its instance 4 both hang under group 5, which is turned and moved. Scale 20 has no
// value of its own but takes it from 21, which takes it from 22. The material is found from the
// tag Paint through mask 9 and the nested mask 10.
std::string GroupedScene(const std::string& visible) {
    return Scene(Item("mesh", 3, Link("meshInst", 4) + Link("parent", 5)) + Item("meshInst", 4, Link("parent", 5)) +
                 Item("groupLocator", 5, Text("visible", visible)) +
                 Core("rotation", 6, 5, Number("rot.Y", std::numbers::pi_v<float> / 2) + Text("order", "zxy")) +
                 Core("translation", 7, 5, Vector("pos", 1, 2, 3)) + Core("translation", 8, 4, Number("pos.X", 10)) +
                 Item("scale", 20, Link("source", 21) + Link("xfrmCore", 4)) + Item("scale", 21, Link("source", 22)) +
                 Item("scale", 22, Number("scl.X", 2)) +
                 Item("mask", 9, Text("ptag", "Paint") + Text("ptyp", "Material")) +
                 Item("mask", 10, Link("parent", 9) + Text("ptyp", "")) +
                 Item("advancedMaterial", 11,
                      Link("parent", 10) + Vector("diffCol", 1, 0.5, 0) + Sub("CHAN", U2({1, 34}) + F4({0.5})) +
                          Vector("specCol", 1, 0.8f, 0.6f) + Number("specAmt", 0.5)));
}

// The words are separated by blanks and by both kinds of line end. Colour 76 is 64 + 12 and counts
// as 12; the negative -5 is colour 5 with one detail polygon, which has colour 12.
const std::string kGeo = "3DG1\n4\n0 0 0\n0  0 1\r\n1 0 1\n1 2 0\n3 0 2 3 76\n\n3 0 1\n2 -5 1 3 0 1 3 12";

class LightWaveReading : public LightWaveTest {
protected:
    int Read(int format, const std::string& name, const std::string& bytes) {
        return Tsrn_Read(format, WriteFile(name, bytes).c_str(), 1);
    }
    int ReadLwo2(const std::string& chunks) { return Read(TSRN_READ_LIGHTWAVE, "a.lwo", Form("LWO2", chunks)); }
};

TEST_F(LightWaveReading, GivesALayerToEachSurface) {
    // An L shape: 2 by 2 without a 1 by 1 corner, so its area is 3 and it needs 6 - 2 = 4
    // triangles.
    const std::string concaveHexagon = F4({0, 0, 0, 0, 0, 2, 1, 0, 2, 1, 0, 1, 2, 0, 1, 2, 0, 0});
    // Tags go on counting through both TAGS chunks, so Glass is 1. In 0x8006 the high bits are
    // flags and the corner count is 6. The last polygon uses point 99 of 7 and leaves no triangle.
    // The line has tag 5, which does not exist, and still ends up in the Glass layer.
    ASSERT_TRUE(ReadLwo2(Iff("TAGS", S0("Metal")) + Iff("TAGS", S0("Glass")) + Layer("Body") +
                         Iff("PNTS", concaveHexagon + F4({1, 2, 3})) + Iff("POLS", "CURV" + U2({0})) +
                         Iff("POLS", "FACE" + U2({0x8006, 0, 1, 2, 3, 4, 5, 1, 6, 2, 0, 6, 3, 0, 1, 99})) +
                         Iff("PTAG", "SURF" + U2({1, 1, 2, 5})) +
                         Surface("Metal", Sub("COLR", F4({1.5, -1, 0.5}) + U2({0}))) +
                         Surface("Glass", Sub("TRAN", F4({0.75}) + U2({0})))));
    const ModelSnapshot model = Snapshot();
    ASSERT_THAT(model.names(), ElementsAre("Body-Glass", "Body-Metal"));
    const LayerSnapshot& metal = model.layer("Body-Metal");
    EXPECT_EQ(metal.triangles.size(), 4);
    EXPECT_TRUE(Near(metal.facing(), {0, 0, 3}));
    // The colour (1.5, -1, 0.5) is limited to the range from 0 to 1.
    EXPECT_TRUE(Near(metal.diffuse, {1, 0, 0.5}));
    const LayerSnapshot& glass = model.layer("Body-Glass");
    EXPECT_THAT(glass.points, ElementsAre(Point{1, 3, 2}));
    EXPECT_EQ(glass.lines.size(), 1);
    EXPECT_EQ(glass.transparency, 0.75);
    EXPECT_EQ(Pivot("Body-Glass"), (Point{1, 3, 2}));
}

TEST_F(LightWaveReading, AMeshMovesWithAParentOfAnyKind) {
    for (const char* type : {"locator", "camera", "spotLight"}) {
        const std::string scene = Scene(Item("mesh", 3, Link("parent", 5)) + Item(type, 5, Text("visible", "default")) +
                                        Core("translation", 7, 5, Number("pos.X", 10)));
        ASSERT_TRUE(Read(TSRN_READ_MODO, "a.lxo", scene));
        EXPECT_TRUE(HasBounds(Snapshot(), {10, 0, 0}, {11, 1, 0})) << type;
    }
}

TEST_F(LightWaveReading, BuildsUntaggedPolygonsAndNamesLayers) {
    const std::string square = kSquare + kTwoTriangles;
    ASSERT_TRUE(ReadLwo2(Layer("") + square + Layer("a b") + square + Layer("") + square + Layer("a b") + square));
    // Nameless layers are numbered from 000, a blank becomes an underscore, and a repeated name
    // gets a number. None of the polygons has a tag, and all eight triangles must still appear.
    EXPECT_THAT(Snapshot().names(), UnorderedElementsAre("Object_000", "Object_001", "a_b", "a_b_1"));
    EXPECT_EQ(Snapshot().triangles.size(), 8);
}

TEST_F(LightWaveReading, ReadsLongIndicesAndSkipsTheTailOfLongStrings) {
    // The first tag is far longer than a name can be used; if its tail were not skipped, Red would
    // not be tag 1. A point number from 0xFF00 up takes four bytes whose first is FF: 0xFF01
    // 0x1170 is 0x11170, or 70000, the first of the two points after the zeros.
    ASSERT_TRUE(ReadLwo2(Iff("TAGS", S0(std::string(1200, 'x')) + S0("Red")) + Layer("Far") +
                         Iff("PNTS", std::string(70'000 * 12, '\0') + F4({0, 0, 1, 1, 0, 0})) +
                         Iff("POLS", "PTCH" + U2({3, 0, 0xFF01, 0x1170, 0xFF01, 0x1171})) +
                         Iff("PTAG", "SURF" + U2({0, 1})) + Surface("Red", Sub("COLR", F4({1, 0, 0})))));
    EXPECT_TRUE(Near(Snapshot().facing(), {0, 0, 0.5}));
    EXPECT_TRUE(Near(Snapshot().layer("Far").diffuse, {1, 0, 0}));
}

TEST_F(LightWaveReading, AppliesVertexMapsByCorner) {
    // Where a corner has an entry in the VMAD chunk it wins over the point's own value. Point 0 is
    // (0, 0) in polygon 0 but (0.5, 0.25) in polygon 1, and point 3 has no entry and keeps (1, 0).
    ASSERT_TRUE(Read(TSRN_READ_LIGHTWAVE, "a.lwo", MappedSquare("wood")));
    const ColorAlpha green{0, 1, 0, 1};
    Geometry expected;
    expected.triangles = {{{{{0, 0, 0}, {0, 0}}, {{0, 1, 0}, {0, 0.75}}, {{1, 1, 0}, {1, 1}}}},
                          {{{{0, 0, 0}, {0.5, 0.25}}, {{1, 1, 0}, {0.125, 1}}, {{1, 0, 0}, {1, 0}, {}, green}}}};
    EXPECT_TRUE(SameGeometry(Snapshot(), expected, {.uvs = true, .colors = true}));
}

TEST_F(LightWaveReading, TagsAndCornerValuesBelongToTheLatestPolygons) {
    const auto seam = [](float u) { return Iff("VMAD", "TXUV" + U2({2}) + S0("uv") + U2({0, 0}) + F4({u, 0})); };
    const auto tag = [](std::uint16_t number) { return Iff("PTAG", "SURF" + U2({0, number})); };
    // This block is switched off, so its vertex map must not be used in place of the one in the
    // next block.
    const std::string imageOff =
        Sub("BLOK", Sub("IMAP", S0("\x80") + Sub("CHAN", "COLR") + Sub("ENAB", U2({0}))) + Sub("VMAP", S0("other")));
    // Polygon numbers start again at 0 with each POLS chunk, so the same seam and tag entry means
    // another polygon each time. The curve makes no triangle, and its 0.5 must not reach either
    // face.
    ASSERT_TRUE(ReadLwo2(Iff("TAGS", S0("A") + S0("B")) + Layer("L") + kSquare +
                         Iff("VMAP", "TXUV" + U2({2}) + S0("uv") + U2({0}) + F4({0, 0}) + U2({1}) + F4({0, 1}) +
                                         U2({2}) + F4({1, 1}) + U2({3}) + F4({1, 0})) +
                         Iff("POLS", "FACE" + U2({3, 0, 1, 2})) + tag(0) + seam(0.25) +
                         Iff("POLS", "CURV" + U2({3, 0, 1, 2})) + tag(1) + seam(0.5) +
                         Iff("POLS", "PSUB" + U2({3, 0, 2, 3})) + tag(0) + seam(0.75) +
                         Surface("A", imageOff + ImageBlock("COLR", 1))));
    Geometry expected;
    expected.triangles = {{{{{0, 0, 0}, {0.25, 0}}, {{0, 1, 0}, {0, 1}}, {{1, 1, 0}, {1, 1}}}},
                          {{{{0, 0, 0}, {0.75, 0}}, {{1, 1, 0}, {1, 1}}, {{1, 0, 0}, {1, 0}}}}};
    EXPECT_TRUE(SameGeometry(Snapshot(), expected, {.uvs = true}));
}

TEST_F(LightWaveReading, LayersOfOneNumberHaveMapsOfTheirOwn) {
    const auto layer = [](const std::string& name, float u) {
        return Layer(name) + kSquare +
               Iff("VMAP", "TXUV" + U2({2}) + S0("uv") + U2({0}) + F4({u, 0}) + U2({1}) + F4({0, 1}) + U2({2}) +
                               F4({1, 1}) + U2({3}) + F4({1, 0})) +
               kTwoTriangles + Iff("PTAG", "SURF" + U2({0, 0, 1, 0}));
    };
    // Both layers have the number 0 and a map called uv. If maps were found by layer number or
    // name alone, one layer would get the other's u.
    ASSERT_TRUE(ReadLwo2(Iff("TAGS", S0("Wood")) + layer("A", 0.25) + layer("B", 0.75) +
                         Surface("Wood", ImageBlock("COLR", 1))));
    for (const auto& [name, u] : {std::pair("A", 0.25f), std::pair("B", 0.75f)})
        EXPECT_THAT(SnapshotLayer(name).triangles[0], testing::Contains(testing::Field(&Corner::uv, Uv{u, 0})));
}

TEST_F(LightWaveReading, TreatsGapsInVertexMaps) {
    const auto colors = [](const std::string& name) { return Sub("VCOL", F4({1}) + U2({0}) + "RGB " + S0(name)); };
    // The texture map covers point 0 only, and each colour map covers one point. Coordinates are
    // dropped when a corner lacks them, but colours are kept point by point: surface A reddens
    // point 0, which polygon 1 shares, and B adds blue at point 3.
    ASSERT_TRUE(ReadLwo2(Iff("TAGS", S0("A") + S0("B")) + Layer("L") + kSquare +
                         Iff("VMAP", "TXUV" + U2({2}) + S0("uv") + U2({0}) + F4({1, 1})) +
                         Iff("VMAP", "RGB " + U2({3}) + S0("a") + U2({0}) + F4({1, 0, 0})) +
                         Iff("VMAP", "RGB " + U2({3}) + S0("b") + U2({3}) + F4({0, 0, 1})) + kTwoTriangles +
                         Iff("PTAG", "SURF" + U2({0, 0, 1, 1})) + Surface("A", colors("a") + ImageBlock("COLR", 0)) +
                         Surface("B", colors("b"))));
    EXPECT_FALSE(SnapshotLayer("L-A").hasUvs) << "a face needs them at all its corners";
    Geometry expected;
    expected.triangles = {{{{{0, 0, 0}, {}, {}, {1, 0, 0, 1}}, {{1, 1, 0}}, {{1, 0, 0}, {}, {}, {0, 0, 1, 1}}}}};
    EXPECT_TRUE(SameGeometry(SnapshotLayer("L-B"), expected, {.colors = true})) << "an earlier surface's colours stay";
}

TEST_F(LightWaveReading, AColorBrighterThanWhiteReachesVrmlInRange) {
    ASSERT_TRUE(ReadLwo2(Iff("TAGS", S0("A")) + Layer("L") + kSquare +
                         Iff("VMAP", "RGB " + U2({3}) + S0("a") + U2({0}) + F4({7.25, 0.375, 0})) + kTwoTriangles +
                         Iff("PTAG", "SURF" + U2({0, 0, 1, 0})) +
                         Surface("A", Sub("VCOL", F4({1}) + U2({0}) + "RGB " + S0("a")))));
    Tsrn_WriteFlag(TSRN_OPTION_WRITE_VERTEX_COLORS, 1);
    Tsrn_Write(TSRN_WRITE_VRML2, Path("a.wrl").c_str(), 1);
    // The red of 7.25 is cut to 1.0, while 0.375 passes unchanged.
    EXPECT_THAT(ReadFile("a.wrl"), testing::HasSubstr("1.0 0.375 0"));
}

TEST_F(LightWaveReading, FindsImagesFromTheContentFolderOrTheRoot) {
    // The object lies two folders below Job, so Images must be sought beside OBJECTS and not
    // beside the object. The last name is the full path and must work as it is.
    const std::string image = WriteFile("Job/Images/wood.tga", "x");
    for (const std::string& name : {std::string("Images/wood.tga"), std::string("/Images/wood.tga"), image}) {
        ASSERT_TRUE(Read(TSRN_READ_LIGHTWAVE, "Job/OBJECTS/Car/a.lwo", MappedSquare(name)));
        EXPECT_EQ(Snapshot().layer("Floor").texture, image) << name;
    }
    // No such file exists, and a name without an extension gets .bmp.
    ASSERT_TRUE(Read(TSRN_READ_LIGHTWAVE, "a.lwo", MappedSquare("C:Maps/oak")));
    EXPECT_THAT(Snapshot().layer("Floor").texture, testing::EndsWith("oak.bmp"));
}

TEST_F(LightWaveReading, TheFirstClipMayHaveTheNumberZero) {
    const std::string clip = Iff("CLIP", I4({0}) + Sub("STIL", S0("oak.png")));
    // Without a clip, image number 0 must give no texture instead of being taken for a clip.
    // Joining the names over all layers also shows that the surface Bare stays without one.
    const std::pair<std::string, std::string> cases[] = {{"", ""}, {clip, "oak.png"}};
    for (const auto& [clips, image] : cases) {
        ASSERT_TRUE(ReadLwo2(Iff("TAGS", S0("Bare") + S0("Wood")) + Layer("Floor") + kSquare + kTwoTriangles +
                             Iff("PTAG", "SURF" + U2({0, 0, 1, 1})) + clips + Surface("Bare", "") +
                             Surface("Wood", ImageBlock("COLR", 0))));
        std::string textures;
        for (const LayerSnapshot& layer : Snapshot().layers)
            textures += std::filesystem::path(layer.texture).filename().string();
        EXPECT_EQ(textures, image);
    }
}

TEST_F(LightWaveReading, ReadsTheFirstGeneration) {
    ASSERT_TRUE(Read(TSRN_READ_LIGHTWAVE, "a.lwo", Lwo1()));
    const ModelSnapshot model = Snapshot();
    EXPECT_TRUE(Near(model.layer("z-a").facing(), {0, 0, 0.5})) << "an unknown surface is the first";
    // 128 stands for a half of 256, so full red becomes 0.5. The surface z.a is named z-a because
    // of its dot, and the real z-a therefore gets a number.
    EXPECT_TRUE(Near(model.layer("z-a").diffuse, {0.5, 0, 0}));
    EXPECT_TRUE(Near(model.layer("z-a_001").facing(), {0, 0, 1}));
    EXPECT_TRUE(Near(model.layer("z-a_001").diffuse, {0, 0.5, 0}));
    EXPECT_EQ(MaterialValue("z-a", TSRN_MATERIAL_SHININESS), 0.4f);
    EXPECT_EQ(model.layer("Decal").triangles.size(), 1);
    EXPECT_THAT(model.layer("Dots").points, ElementsAre(Point{1, 1, 0}, Point{0, 1, 0}));

    // The patch lies on the same surface as the polygon. A sum of 0.5 + 0.5 shows that patches are
    // added to the polygons and do not replace them.
    const std::string patches =
        Iff("SRFS", S0("A")) + Iff("POLS", U2({3, 0, 1, 2, 1})) + Iff("PCHS", U2({3, 0, 2, 3, 1}));
    ASSERT_TRUE(Read(TSRN_READ_LIGHTWAVE, "a.lwo", Form("LWOB", kSquare + patches)));
    EXPECT_TRUE(Near(Snapshot().facing(), {0, 0, 1}));
}

TEST_F(LightWaveReading, GivesVideoScapeColorCodesALayerEach) {
    ASSERT_TRUE(Read(TSRN_READ_VIDEOSCAPE, "a.geo", kGeo));
    const ModelSnapshot model = Snapshot();
    ASSERT_THAT(model.names(), ElementsAre("Object_05", "Object_12"));
    EXPECT_TRUE(Near(model.layer("Object_05").facing(), {0, 0, 0.5}));
    EXPECT_TRUE(HasBounds(model.layer("Object_12"), {0, 0, 0}, {1, 1, 2}));
    EXPECT_EQ(model.layer("Object_12").triangles.size(), 2);
    EXPECT_TRUE(Near(model.layer("Object_12").diffuse, {221 / 255.f, 34 / 255.f, 34 / 255.f}));

    Tsrn_Write(TSRN_WRITE_VIDEOSCAPE, Path("b.geo").c_str(), 1);
    // Three triangles are written with corners of their own, so four points become nine.
    EXPECT_THAT(ReadFile("b.geo"), testing::StartsWith("3DG1\n9\n0.0000 0.0000 0.0000\n"));
    ASSERT_TRUE(Tsrn_Read(TSRN_READ_VIDEOSCAPE, Path("b.geo").c_str(), 1));
    EXPECT_TRUE(SameGeometry(Snapshot().layer("Object_12"), model.layer("Object_12")));
}

TEST_F(LightWaveReading, EndsAVideoScapeFileAtAnOverlongWord) {
    // After the overlong word comes a valid polygon with colour 1. The read ends at the word but
    // succeeds, so the layers before it remain and no layer for colour 1 appears.
    ASSERT_TRUE(Read(TSRN_READ_VIDEOSCAPE, "a.geo", kGeo + ' ' + std::string(40'000, '3') + " 3 0 1 2 1"));
    EXPECT_THAT(Snapshot().names(), ElementsAre("Object_05", "Object_12"));
}

TEST_F(LightWaveReading, PlacesModoMeshesAndInstances) {
    ASSERT_TRUE(Read(TSRN_READ_MODO, "a.lxo", GroupedScene("default")));
    // A quarter turn about the vertical takes x to y. The instance is twice as long in x, and 10 further along it.
    const Direction normal{0, 1, 0};
    // The group's place (1, 2, 3) is (1, -3, 2) in the model. For the instance, the corner (1, 0,
    // 0) is doubled to x = 2, moved to 12, turned to y = 12 and moved with the group to (1, 9, 2).
    // Its normal keeps its length in spite of the scale.
    Geometry expected;
    expected.triangles = {{{{{1, -3, 2}, {}, normal}, {{0, -3, 2}, {}, normal}, {{1, -2, 2}, {}, normal}}},
                          {{{{1, 7, 2}, {}, normal}, {{0, 7, 2}, {}, normal}, {{1, 9, 2}, {}, normal}}}};
    const LayerSnapshot fin = SnapshotLayer("Fin");
    EXPECT_TRUE(SameGeometry(fin, expected, {.normals = true}));
    EXPECT_EQ(fin.parent, "modo_GroupLocator_5");
    EXPECT_TRUE(Near(Pivot("Fin"), {1, -3, 2}));
    // The material's colours are multiplied by their amounts: (1, 0.5, 0) * 0.5 here, with the
    // amount given by channel number, and (1, 0.8, 0.6) * 0.5 for the specular colour.
    EXPECT_TRUE(Near(fin.diffuse, {0.5, 0.25, 0}));
    EXPECT_TRUE(Near(MaterialColor("Fin", TSRN_MATERIAL_SPECULAR_COLOR), {0.5f, 0.4f, 0.3f}));
    EXPECT_TRUE(Tsrn_GetLayerOutputFlag("Fin"));

    ASSERT_TRUE(Read(TSRN_READ_MODO, "a.lxo", GroupedScene("off")));
    // With the group off, the mesh under it is still read, but its output flag is cleared.
    EXPECT_FALSE(Tsrn_GetLayerOutputFlag("Fin"));
}

TEST_F(LightWaveReading, InheritsThroughNestedGroupsAndSurvivesCircles) {
    // Mesh 3 has itself as an ancestor through 4 and 5, scale 7 is its own source, and masks 8 and
    // 9 are each other's parent. Following these links must end, and the movement of group 5 must
    // be applied once, giving a height of 4.
    ASSERT_TRUE(Read(TSRN_READ_MODO, "a.lxo",
                     Scene(Item("mesh", 3, Link("parent", 4)) + Item("groupLocator", 4, Link("parent", 5)) +
                           Item("groupLocator", 5, Link("parent", 3)) + Core("translation", 6, 5, Number("pos.Y", 4)) +
                           Item("scale", 7, Link("source", 7) + Link("xfrmCore", 3)) +
                           Item("mask", 8, Link("parent", 9) + Text("ptyp", "")) + Item("mask", 9, Link("parent", 8)) +
                           Item("advancedMaterial", 10, Link("parent", 8)))));
    EXPECT_TRUE(HasBounds(Snapshot(), {0, 0, 4}, {1, 1, 4}));
}

TEST_F(LightWaveReading, MirrorsAboutThePivotAndKeepsTheFront) {
    const auto offset = [](int reference, const std::string& type, float x) {
        return Item("translation", reference, Link("xfrmCore", 3) + Text("type", type) + Number("pos.X", x));
    };
    // The point is scaled about the pivot 2 and then shifted by 10: x = 0 goes to 2 + 10 - (0 - 2)
    // = 14 and x = 1 to 13. Parent 99 does not exist and is ignored.
    ASSERT_TRUE(Read(TSRN_READ_MODO, "a.lxo",
                     Scene(Item("mesh", 3, Link("parent", 99)) + Core("scale", 4, 3, Number("scl.X", -1)) +
                           offset(5, "piv", 2) + offset(6, "pivc", 10))));
    const Direction normal{-1, 0, 0};
    Geometry expected;
    expected.triangles = {{{{{13, 0, 0}, {}, normal}, {{14, 1, 0}, {}, normal}, {{14, 0, 0}, {}, normal}}}};
    EXPECT_TRUE(SameGeometry(Snapshot(), expected, {.normals = true}));
    // A mirror that left the corner order alone would turn this to -0.5.
    EXPECT_TRUE(Near(Snapshot().facing(), {0, 0, 0.5}));
}

TEST_F(LightWaveReading, MakesAFaceFlatWhenACornerHasNoNormal) {
    ASSERT_TRUE(Read(
        TSRN_READ_MODO, "a.lxo",
        Form("LXOB", kSquare + Iff("VMAP", "NORM" + U2({3}) + S0("n") + U2({0}) + F4({1, 0, 0})) + kTwoTriangles)));
    const ModelSnapshot model = Snapshot();
    // Point 0 has a normal along x, but the other corners have none, so the whole face takes its
    // own normal, point 0 included.
    for (const Corner& corner : model.triangles.at(0)) EXPECT_TRUE(Near(corner.normal, {0, 0, 1}));
}

TEST_F(LightWaveReading, KeepsABentQuadWhoseNormalsAreMissing) {
    // The first quad has a normal at one corner and the second at all four. One raised point bends
    // each of them, and each must still be written as a single face.
    std::string normals = U2({0}) + F4({0, 1, 0});
    for (const std::uint16_t point : {4, 5, 6, 7}) normals += U2({point}) + F4({0.6f, 0.8f, 0});
    ASSERT_TRUE(Read(TSRN_READ_MODO, "a.lxo",
                     Form("LXOB", Iff("PNTS", F4({0, 0, 0, 0, 0, 1, 1, 0.3f, 1, 1, 0, 0}) +
                                                  F4({5, 0, 0, 5, 0, 1, 6, 0.3f, 1, 6, 0, 0})) +
                                      Iff("VMAP", "NORM" + U2({3}) + S0("n") + normals) +
                                      Iff("POLS", "FACE" + U2({4, 0, 1, 2, 3, 4, 4, 5, 6, 7})))));
    Tsrn_WriteFlag(TSRN_OPTION_WRITE_VERTEX_NORMALS, 1);
    Tsrn_Write(TSRN_WRITE_WAVEFRONT, Path("a.obj").c_str(), 1);
    // Splitting either quad into triangles would give more than two face lines.
    EXPECT_EQ(CountOf(ReadFile("a.obj"), "\nf "), 2);
}

// 3000 instances of 3000 points would make nine million points from a small file.
TEST_F(LightWaveReading, RefusesAFloodOfInstances) {
    std::string links;
    for (int i = 0; i < 3000; ++i) links += Link("meshInst", 4);
    std::string points;
    for (std::uint16_t i = 0; i < 3000; ++i) points += U2({1, i});
    const auto cloud = Iff("PNTS", std::string(3000 * 12, '\0')) + Iff("POLS", "FACE" + points);
    EXPECT_FALSE(
        Read(TSRN_READ_MODO, "a.lxo", Scene(cloud + Item("mesh", 3, links) + Item("meshInst", 4, Link("parent", 3)))));
}

TEST_F(LightWaveReading, TakesOnlyPresetsOfMeshes) {
    // The meshes are the same in both presets; the description alone decides whether the file is
    // read.
    const auto preset = [](const std::string& what) {
        return Form("LXPM", Iff("DESC", S0(what)) + kSquare + kTwoTriangles);
    };
    EXPECT_TRUE(Read(TSRN_READ_MODO, "a.lxl", preset("mesh preset")));
    EXPECT_FALSE(Read(TSRN_READ_MODO, "a.lxl", preset("material")));
}

TEST_F(LightWaveReading, RefusesBadPolygons) {
    // The bad parts are polygons without corners, a point 4 where the points end at 3, a negative
    // colour followed by no detail polygons, and a point count of two billion for one point. Some
    // files hold valid polygons too, yet no layer may be left.
    for (const std::string& bytes :
         {Form("LWO2", kSquare + kTwoTriangles + Iff("POLS", "FACE" + U2({0}))),
          Form("LWOB", kSquare + Iff("SRFS", S0("a")) + Iff("POLS", U2({3, 0, 1, 2, 1, 0, 1}))),
          Form("LWOB", kSquare + Iff("SRFS", S0("a")) + Iff("POLS", U2({3, 0, 1, 4, 1}))), kGeo + " 0 1",
          kGeo + " 3 0 1 2 -1 0", std::string("3DG1\n2000000000\n1 2 3\n")}) {
        EXPECT_FALSE(Read(TSRN_READ_LIGHTWAVE, "a.lwo", bytes));
        EXPECT_EQ(Tsrn_LayerCount(), 0);
    }
}

TEST_F(LightWaveReading, ReadsBuffersAlikeAndSurvivesEveryCut) {
    for (const auto& [format, bytes] : {std::pair(TSRN_READ_LIGHTWAVE, MappedSquare("a/b.tga")),
                                        {TSRN_READ_LIGHTWAVE, Lwo1()},
                                        {TSRN_READ_MODO, GroupedScene("default")},
                                        {TSRN_READ_VIDEOSCAPE, kGeo}}) {
        ASSERT_TRUE(Read(format, "model", bytes));
        const ModelSnapshot fromFile = Snapshot();
        // Starts at 8, the length of the FORM header. The results are ignored, because a cut file
        // may fail as long as the reader survives it. The last size is the whole file, so the
        // model that remains can be compared with the one from disk.
        for (int size = 8; size <= std::ssize(bytes); ++size) {
            std::string cut = bytes.substr(0, size);
            // The length in the header is made to fit the cut, so that the reader goes on to the
            // broken chunk inside and does not stop at a wrong total.
            if (cut.starts_with("FORM")) cut.replace(4, 4, I4({size - 8}));
            Tsrn_BufferRead(format, 1, cut.data(), size);
        }
        EXPECT_TRUE(SameGeometry(Snapshot(), fromFile, {.uvs = true}));
    }
}

}  // namespace
}  // namespace tsrn::test
