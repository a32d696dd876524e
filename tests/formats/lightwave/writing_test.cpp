/*
 * Exercises the LightWave and modo writers by building small models, writing them and checking the
 * result two ways: by parsing the raw chunks, or by reading the file again and comparing model
 * snapshots. The fixture keeps the bytes of the last written file, and parsed chunks refer to
 * them, so a test must finish with its chunks before it writes again. Modo files get a further
 * layer of parsing that turns item chunks into records whose position in the list equals their
 * reference number. Tests that loop over formats clear or rebuild the model for each pass.
 */
#include <map>

#include "api/call.h"
#include "formats/lightwave/lightwave_engine.h"
#include "lightwave_files.h"
#include "support/sample_landscape.h"
#include "support/scripted_user.h"

namespace tsrn::test {
namespace {

using Chunks = std::vector<std::pair<std::string, Fields>>;

// The int of a link is the reference of the target item, which is also its index in the result of
// WriteItems. A negative target points to no item. The position stays empty unless the item stores
// a "pos" channel.
struct WrittenItem {
    std::string type;
    std::string name;
    std::vector<std::pair<std::string, int>> links;
    std::optional<std::array<float, 3>> position;
};

// Takes its own copy of the fields because each read consumes them. Braced initialization
// evaluates left to right, so the type is read before the name.
WrittenItem ParseItem(Fields fields, int expectedReference) {
    WrittenItem item{fields.Text(), fields.Text()};
    EXPECT_EQ(fields.Number<int>(), expectedReference);
    for (auto& [id, data] : fields.Chunks<std::uint16_t>()) {
        if (id == "LINK") item.links.push_back({data.Text(), data.Number<int>()});
        // The order of the two tests matters: Text() consumes data, so it must run for a CHNV
        // chunk alone.
        if (id != "CHNV" || data.Text() != "pos") continue;
        data.Take(4);
        // emplace() runs once and marks the position as present. Each number has a text before it,
        // which the comma operator reads and drops first.
        for (float& value : item.position.emplace()) value = (data.Text(), data.Number<float>());
    }
    return item;
}

class LightWaveWriting : public LightWaveTest {
protected:
    // Both LightWave kinds go through one reader, which tells the versions apart without help from
    // the test.
    static int ReadFormatOf(int format) { return format == TSRN_WRITE_MODO ? TSRN_READ_MODO : TSRN_READ_LIGHTWAVE; }
    static std::string FileOf(int format) { return format == TSRN_WRITE_MODO ? "scene.lxo" : "scene.lwo"; }

    /// The chunks last until the next write.
    Chunks Write(int format, double scale = 1) {
        // The result is not checked here. A write that leaves no chunk in the file shows up below,
        // where at(0) throws.
        Tsrn_Write(format, Path(FileOf(format)).c_str(), scale);
        bytes_ = ReadFile(FileOf(format));
        Fields form = Fields{bytes_}.Chunks<std::uint32_t>().at(0).second;
        // The outer chunk must span the whole file: its stored length plus 8 bytes for the id and
        // the length itself. The next 4 bytes name the form type and are skipped to reach the
        // inner chunks.
        EXPECT_EQ(form.rest.size() + 8, bytes_.size());
        form.Take(4);
        return form.Chunks<std::uint32_t>();
    }

    std::vector<WrittenItem> WriteItems(double scale = 1) {
        std::vector<WrittenItem> items;
        for (const auto& [id, data] : Write(TSRN_WRITE_MODO, scale)) {
            // The number of items collected so far is the reference that the next one must carry.
            // This is what lets tests use link targets as indices.
            if (id == "ITEM") items.push_back(ParseItem(data, static_cast<int>(items.size())));
        }
        return items;
    }

    // Needs an earlier Write of the same format. Both LightWave kinds share scene.lwo, so the
    // latest of the two is what gets read. The model is then the one from the file, while bytes_
    // stays as it was.
    ModelSnapshot ReadBack(int format) {
        EXPECT_TRUE(Tsrn_Read(ReadFormatOf(format), Path(FileOf(format)).c_str(), 1));
        return Snapshot();
    }

    ModelSnapshot RoundTrip(int format) { return Write(format), ReadBack(format); }

    // Write replaces this and ReadBack leaves it alone, so it can still be searched after a round
    // trip.
    std::string bytes_;
};

// Prints each id with the bytes left in its data, excluding the chunk header. Whatever has already
// been taken from the data no longer counts.
std::string Outline(const Chunks& chunks) {
    std::string text;
    for (const auto& [id, data] : chunks) text += id + std::to_string(data.rest.size()) + ' ';
    return text;
}

std::ptrdiff_t CountOf(const Chunks& chunks, const std::string& id) {
    return std::ranges::count(chunks, id, &Chunks::value_type::first);
}

constexpr int kAllKinds[] = {TSRN_WRITE_LIGHTWAVE1, TSRN_WRITE_LIGHTWAVE2, TSRN_WRITE_MODO};
// The kinds that can hold several layers and corner maps. LightWave1 has neither.
constexpr int kLayeredKinds[] = {TSRN_WRITE_LIGHTWAVE2, TSRN_WRITE_MODO};

TEST_F(LightWaveWriting, KeepsMeshesLinesAndPoints) {
    for (const int format : kAllKinds) {
        Tsrn_Clear();
        BuildCube(), BuildBox(), BuildLines(), BuildPoints();
        AddPolyline("Box", {{9, 9, 9}, {8, 8, 7}});
        AddCloud("Box", {{5, 5, 4}});
        SetDiffuse("Box", {1, 0, 0});
        Tsrn_TransferDone();
        ModelSnapshot before = Snapshot();
        Write(format);
        // Writing to a buffer must report exactly the size of the file just written, so this has
        // to come before the read replaces the model.
        EXPECT_EQ(Tsrn_PreBufferWrite(format), bytes_.size());
        const ModelSnapshot after = ReadBack(format);
        // This format drops open lines, so they are removed from the expectation. Meshes and
        // points must still match.
        if (format == TSRN_WRITE_LIGHTWAVE1) before.lines.clear();
        EXPECT_TRUE(SameGeometry(after, before)) << format;
        EXPECT_TRUE(Near(after.layer("Box").diffuse, {1, 0, 0}));
    }
}

// Pins the exact chunk sizes. Four points of 12 bytes make PNTS48. The two triangles agree on the
// texture coordinates of their shared corners, so they merge into one quad and no VMAD chunk is
// needed.
TEST_F(LightWaveWriting, LaysOutATexturedQuad) {
    AddMesh("Box", {{{0, 0, 0}, {0, 1, 0}, {1, 1, 0}, {1, 0, 0}},
                    {{0, 1, 2}, {0, 2, 3}},
                    {{0, 0}, {0, 1}, {1, 1}, {0, 0}, {1, 1}, {1, 0}}});
    Tsrn_SetTextureName("Box", "w.tga");
    Tsrn_TransferDone();
    Tsrn_MakeQuads();
    Chunks chunks = Write(TSRN_WRITE_LIGHTWAVE2);
    EXPECT_EQ(Outline(chunks), "TAGS4 LAYR22 PNTS48 VMAP50 POLS14 PTAG8 CLIP16 SURF290 ");
    // Skips the padded surface name (4 bytes) and the empty source name (2). With 6-byte sub-chunk
    // headers the rest adds up: 6 + 20 + 12 + 252 = 290.
    chunks.back().second.Take(6);
    EXPECT_EQ(Outline(chunks.back().second.Chunks<std::uint16_t>()), "COLR14 DIFF6 BLOK246 ");
    // A LightWave1 polygon takes 2 bytes for the corner count, 2 per corner and 2 for the surface:
    // 2 + 8 + 2 = 12 for the quad. Without quads, two triangles take 2 * (2 + 6 + 2) = 20.
    EXPECT_EQ(Outline(Write(TSRN_WRITE_LIGHTWAVE1)), "PNTS48 SRFS4 POLS12 SURF30 ");
    Tsrn_WriteFlag(TSRN_OPTION_WRITE_QUADS, 0);
    EXPECT_EQ(Outline(Write(TSRN_WRITE_LIGHTWAVE1)), "PNTS48 SRFS4 POLS20 SURF30 ");
}

TEST_F(LightWaveWriting, KeepsTheShadingOfASurface) {
    for (const int format : kAllKinds) {
        SCOPED_TRACE(format);
        Tsrn_Clear();
        BuildCube();
        Tsrn_SetMaterial_F1("Cube", TSRN_MATERIAL_SPECULAR_FRACTION, 0.5f);
        Tsrn_SetMaterial_F1("Cube", TSRN_MATERIAL_SHININESS, 0.6f);
        Tsrn_SetMaterial_F1("Cube", TSRN_MATERIAL_TRANSPARENCY, 0.25f);
        Tsrn_SetMaterial_F1("Cube", TSRN_MATERIAL_REFLECT_FRACTION, 0.75f);
        Tsrn_SetMaterial_I1("Cube", TSRN_MATERIAL_DOUBLE_SIDED, 1);
        Tsrn_SetMaterial_I1("Cube", TSRN_MATERIAL_SMOOTHING, 1);
        api::Call([](TTsrnBase& state) { state.model().layers.Find("Cube")->material.refraction = 1.5f; });
        EXPECT_EQ(RoundTrip(format).layer("Cube").transparency, 0.25f);
        api::Call([&](TTsrnBase& state) {
            const tag_MATERIAL& material = state.model().layers.Find("Cube")->material;
            EXPECT_EQ(material.specularColor.g, 0.5f);
            EXPECT_TRUE(material.doubleSided);
            // For modo the comparison ends with transparency, specular colour and two-sidedness.
            // The values below are checked for the LightWave kinds.
            if (format == TSRN_WRITE_MODO) return;
            EXPECT_EQ(material.shininess, 0.6f);
            EXPECT_EQ(material.reflectFraction, 0.75f);
            EXPECT_EQ(material.refraction, 1.5f);
            EXPECT_TRUE(material.smoothing);
        });
    }
}

// Moves the mesh of B into layer A, so that the seam of the second mesh needs point and polygon
// numbers that count on from the first. Numbers that started again at zero would put the shifted
// coordinate on the wrong mesh.
TEST_F(LightWaveWriting, NumbersTheSeamsOfALayersSecondMesh) {
    Mesh seamed = WithUvs(BoxMesh({2, 2, 2}, {3, 3, 3}));
    seamed.uvs.back()[0] += 0.5f;
    AddMesh("A", seamed);
    seamed.vertices = BoxMesh().vertices;
    AddMesh("B", seamed);
    Tsrn_TransferDone();
    // Taken before the move, since moving a mesh to another layer must not change the geometry.
    const ModelSnapshot before = Snapshot();
    api::Call([](TTsrnBase& state) {
        LayerList& layers = state.model().layers;
        layers.Find("B")->firstRecord()->SetLayer(layers.Find("A"));
    });
    EXPECT_TRUE(SameGeometry(RoundTrip(TSRN_WRITE_LIGHTWAVE2).layer("A"), before, {.uvs = true}));
}

TEST_F(LightWaveWriting, KeepsCornerValuesAcrossSeams) {
    Tsrn_WriteFlag(TSRN_OPTION_WRITE_VERTEX_COLORS, 1);
    Tsrn_WriteFlag(TSRN_OPTION_WRITE_VERTEX_NORMALS, 1);
    const std::string image = WriteFile("maps/wood.tga", "x");
    Mesh box = WithNormals(WithColors(WithUvs(BoxMesh({1, 2, 3}, {3, 6, 11}))));
    // Corners 12 to 17 are triangles 4 and 5. Changing them alone gives their points different
    // values from the neighbouring triangles, which a single value per point cannot hold. The
    // normal has unit length: 0.36 + 0.64 = 1.
    for (int corner = 12; corner < 18; ++corner) {
        box.uvs[corner][0] += 0.25f;
        box.colors[corner][3] = 0.5f;
        box.normals[corner] = {0.6f, 0.8f, 0};
    }
    for (const int format : kLayeredKinds) {
        for (const bool quads : {false, true}) {
            Tsrn_Clear();
            AddMesh("Box", box);
            Tsrn_SetTextureName("Box", image.c_str());
            Tsrn_TransferDone();
            // Zero is a value that must survive, not one to be taken for a missing setting.
            Tsrn_SetMaterial_F1("Box", TSRN_MATERIAL_DIFFUSE_FRACTION, 0);
            if (quads) Tsrn_MakeQuads();
            const ModelSnapshot before = Snapshot();
            const ModelSnapshot after = RoundTrip(format);
            const Compare all{.uvs = true, .normals = format == TSRN_WRITE_MODO, .colors = true};
            // Quads are compared as a surface, because splitting them again need not give the same
            // triangles. Normals are compared for modo alone.
            EXPECT_TRUE(quads ? SameSurface(after, before, all) : SameGeometry(after, before, all)) << format;
            EXPECT_EQ(after.layer("Box").texture, image);
            EXPECT_EQ(MaterialValue("Box", TSRN_MATERIAL_DIFFUSE_FRACTION), 0);
        }
    }
}

TEST_F(LightWaveWriting, GoesBeyondShortIndicesOrIntoAFilePerLayer) {
    AddMesh("Body", GridMesh(199, 164));
    AddMesh("Wheel", GridMesh(164, 199));
    Tsrn_TransferDone();
    const double area = Snapshot().area();
    const std::string path = WriteFile("Out/Scene.LWO", "earlier");
    Tsrn_Write(TSRN_WRITE_LIGHTWAVE1, path.c_str(), 1);
    // Without the option, the model that is too large for one file leads to no layer files.
    EXPECT_EQ(ReadFile("Out/scene-body.lwo"), "");
    Tsrn_WriteFlag(TSRN_OPTION_LW_SKIP_LIMIT_QUESTION, 1);
    Tsrn_Write(TSRN_WRITE_LIGHTWAVE1, path.c_str(), 1);
    EXPECT_NE(ReadFile("Out/scene-body.lwo"), "");
    EXPECT_NE(ReadFile("Out/scene-wheel.lwo"), "");
    // Splitting writes beside the requested path and leaves an existing file there untouched.
    EXPECT_EQ(ReadFile(path), "earlier");

    // A file that the model came from stays.
    const std::string source = Path("Out/scene-wheel.lwo");
    // Puts both layers into the very file that the split would use for Wheel, then reads it so
    // that it becomes the source of the model. The split must then pick the name with _1.
    Tsrn_Write(TSRN_WRITE_LIGHTWAVE2, source.c_str(), 1);
    ASSERT_TRUE(Tsrn_Read(TSRN_READ_LIGHTWAVE, source.c_str(), 1));
    const std::string before = ReadFile(source);
    Tsrn_Write(TSRN_WRITE_LIGHTWAVE1, path.c_str(), 1);
    // EXPECT_TRUE keeps a failure from printing both files in full, as EXPECT_EQ would.
    EXPECT_TRUE(ReadFile(source) == before);
    EXPECT_NE(ReadFile("Out/scene-wheel_1.lwo"), "");

    Tsrn_Clear();
    AddMesh("Large", GridMesh(279, 249));
    Tsrn_TransferDone();
    const double largeArea = Snapshot().area();
    EXPECT_GT(largeArea, area);
    // The second LightWave format has longer indices for high point numbers, so this mesh fits in
    // one file. A wrapped index would distort triangles and change the area.
    EXPECT_NEAR(RoundTrip(TSRN_WRITE_LIGHTWAVE2).area(), largeArea, 0.1);
}

// The first message offers the split and gets the scripted yes. Large is still too big by itself
// and causes the second message, but Cube is written all the same, even though the state counts as
// failed.
TEST_F(LightWaveWriting, AsksForAFilePerLayerAndWritesThoseThatFit) {
    std::vector<Point> points(40'000);
    // Counts x from 1 to 40,000, so no two points coincide.
    for (double x = 0; Point & point : points) point[0] = ++x;
    AddCloud("Large", points);
    AddMesh("Large", GridMesh(199, 164));
    BuildCube();

    ScriptedUser user;
    user.answers = {Answer::Yes};
    api::Call([&](TTsrnBase& state) {
        // WriteLwo is called directly here, so the format has to be set by hand.
        state.outputFormat = OutputFormat::LightWave1;
        state.engine<TRwlw>().WriteLwo(Path("a.lwo"));
        EXPECT_TRUE(state.Failed());
    });
    EXPECT_THAT(user.messages, ElementsAre("Write File: Too Many Vertices or Faces\n\nSave one layer per file?",
                                           "Write File: Too Many Vertices or Faces"));
    EXPECT_EQ(ReadFile("a-large.lwo"), "");
    EXPECT_NE(ReadFile("a-cube.lwo"), "");
}

TEST_F(LightWaveWriting, LeavesAlphaOutOfRgbMaps) {
    Tsrn_WriteFlag(TSRN_OPTION_WRITE_VERTEX_COLORS, 1);
    Tsrn_WriteFlag(TSRN_OPTION_LW_RGB_COLOR_MAPS, 1);
    Mesh box = WithColors(BoxMesh());
    // One corner differs in alpha alone. With RGB maps that must not open a seam, hence no VMAD
    // chunk, and the model must read back equal to the opaque one.
    box.colors.back()[3] = 0.5f;
    for (const int format : kLayeredKinds) {
        Tsrn_Clear();
        AddMesh("Box", WithColors(BoxMesh()));
        Tsrn_TransferDone();
        const ModelSnapshot opaque = Snapshot();
        Tsrn_Clear();
        AddMesh("Box", box);
        Tsrn_TransferDone();
        EXPECT_EQ(CountOf(Write(format), "VMAD"), 0);
        EXPECT_TRUE(SameGeometry(ReadBack(format), opaque, {.colors = true})) << format;
    }
}

TEST_F(LightWaveWriting, UsesTheAlphaOfAnImageThatTheViewHasLoaded) {
    const std::string texture = WriteFile("wood.tga", "x");
    BuildTexturedPair(texture);
    api::Call([](TTsrnBase& state) {
        state.RebuildTextureList();
        // The image file holds just "x" and cannot supply an alpha channel, so the flag is set on
        // the loaded texture instead.
        state.model().layers.Find("Box")->textureData->hasAlpha = true;
    });
    EXPECT_EQ(RoundTrip(TSRN_WRITE_MODO).layer("Box").texture, texture);
    EXPECT_THAT(bytes_, testing::HasSubstr(S0("effect") + S0("RGBA")));
}

// A cloud of 65,531 points is refused with a plain message and a size of 0, with no offer to
// split.
TEST_F(LightWaveWriting, RefusesACloudBeyondTheLimit) {
    ScriptedUser user;
    std::vector<Point> points(65'531);
    for (double x = 0; Point & point : points) point[0] = ++x;
    AddCloud("Cloud", points);
    Tsrn_TransferDone();
    EXPECT_EQ(Tsrn_PreBufferWrite(TSRN_WRITE_LIGHTWAVE1), 0);
    EXPECT_THAT(user.messages,
                ElementsAre("Write File: Point cloud has too many vertices.\n\nFile will not be written."));
}

TEST_F(LightWaveWriting, CombinesLayersUnderTheirOwnTags) {
    Tsrn_WriteFlag(TSRN_OPTION_COMBINE_LAYERS, 1);
    for (const int format : kLayeredKinds) {
        Tsrn_Clear();
        BuildTexturedPair("wood.tga"), BuildLines(), BuildPoints();
        const ModelSnapshot before = Snapshot();
        EXPECT_EQ(CountOf(Write(format), "LAYR"), 1);
        const ModelSnapshot after = ReadBack(format);
        // Tags in the single LAYR chunk keep the layers apart. On reading, their names get the
        // stem of the file, scene, as a prefix.
        ASSERT_THAT(after.names(), ElementsAre("scene-Box", "scene-Cube", "scene-Lines", "scene-Points"));
        for (const LayerSnapshot& layer : before.layers) {
            EXPECT_TRUE(SameGeometry(after.layer("scene-" + layer.name), layer, {.uvs = true})) << layer.name;
        }
    }
}

TEST_F(LightWaveWriting, WritesClosedOutlinesAsPolygons) {
    AddPolyline("Ring", {{0, 0, 0}, {0, 2, 0}, {1, 3, 0}, {2, 2, 0}, {2, 0, 0}}, true);
    BuildCube();
    api::Call(
        [](TTsrnBase& state) { state.model().layers.Find("Ring")->firstRecord()->entityCode = kClosedOutlineCode; });
    // Ring adds 5 points to the 8 of Cube: 13 * 12 = 156. It is one polygon of 2 + 10 + 2 = 14
    // bytes beside 12 triangles of 10, which gives 134.
    EXPECT_EQ(Outline(Write(TSRN_WRITE_LIGHTWAVE1)), "PNTS156 SRFS12 POLS134 SURF32 SURF32 ");
    // Reading splits the five-cornered polygon into 5 - 2 = 3 triangles.
    EXPECT_EQ(RoundTrip(TSRN_WRITE_LIGHTWAVE2).layer("Ring").triangles.size(), 3);
}

TEST_F(LightWaveWriting, WritesLandscapes) {
    for (const int format : kAllKinds) {
        BuildSlope();
        Tsrn_SetTextureName("Landscape", "map.tga");
        const ModelSnapshot model = RoundTrip(format);
        EXPECT_TRUE(Near(model.facing(), {-120, -300, 1200}));
        EXPECT_EQ(model.layer("Landscape").hasUvs, format != TSRN_WRITE_LIGHTWAVE1);
    }
    BuildSlope();
    Tsrn_Write(TSRN_WRITE_VIDEOSCAPE, Path("a.geo").c_str(), 1);
    // The line starts with the corner count 4, followed by the point numbers 4, 5, 1 and 0, which
    // count from zero.
    EXPECT_THAT(ReadFile("a.geo"), testing::HasSubstr("\n4 4 5 1 0 15\n"));
}

TEST_F(LightWaveWriting, GivesAPlainLayerTheStandardScene) {
    // Writes the file anew on each call, so it picks up changed options but also ends the life of
    // chunks from an earlier Write.
    const auto types = [&] {
        std::string text;
        for (const WrittenItem& item : WriteItems()) text += item.type + ' ';
        return text;
    };
    BuildCube();
    EXPECT_EQ(
        types(),
        "mesh camera environment translation translation rotation rotation scene advancedMaterial advancedMaterial "
        "mask defaultShader renderOutput renderOutput polyRender lightMaterial envMaterial sunLight ");
    Chunks chunks = Write(TSRN_WRITE_MODO);
    EXPECT_THAT(Outline(chunks), testing::MatchesRegex("VRSN.* TAGS6 CHNM.* LAYR80 PNTS96 .* ACTN26 ACTN[0-9]+ "));
    EXPECT_EQ(chunks[2].second.Number<int>(), 476);
    chunks.back().second.Take(16);
    // The last ACTN chunk has 16 bytes ahead of its sub-chunks and must refer to all 18 items
    // listed above.
    EXPECT_EQ(CountOf(chunks.back().second.Chunks<std::uint16_t>(), "ITEM"), 18);

    Tsrn_WriteFlag(TSRN_OPTION_LXO_CAMERA_AND_LIGHT, 0);
    EXPECT_EQ(types(),
              "mesh advancedMaterial advancedMaterial mask defaultShader renderOutput renderOutput polyRender ");
}

TEST_F(LightWaveWriting, LinksTheShaderTree) {
    const std::string texture = WriteFile("wood.tga", "x");
    const std::string mask = WriteFile("holes.tga", "x");
    AddMesh("Bare", WithUvs(BoxMesh({5, 5, 5}, {6, 6, 6})));
    BuildTexturedPair(texture);
    Tsrn_SetMaskName("Box", mask.c_str());

    const std::vector<WrittenItem> items = WriteItems();
    std::map<std::string, int> links;
    for (const WrittenItem& item : items) {
        for (const auto& [graph, target] : item.links) {
            // Counts links by the types at both ends, so the expectation does not depend on item
            // order. Negative targets are skipped, and at() throws for a reference beyond the
            // list.
            if (target >= 0) ++links[item.type + '>' + items.at(target).type];
        }
    }
    // The three layers give three masks, each with a material; the fourth material hangs directly
    // on polyRender. Three image maps share two stills, because wood.tga and holes.tga are each
    // stored once.
    EXPECT_EQ(links,
              (std::map<std::string, int>{
                  {"advancedMaterial>mask", 3},   {"advancedMaterial>polyRender", 1}, {"defaultShader>polyRender", 1},
                  {"envMaterial>environment", 1}, {"envMaterial>groupLocator", 1},    {"imageMap>mask", 3},
                  {"imageMap>txtrLocator", 3},    {"imageMap>videoStill", 2},         {"lightMaterial>sunLight", 1},
                  {"mask>polyRender", 3},         {"polyRender>camera", 1},           {"renderOutput>polyRender", 2},
                  {"rotation>camera", 1},         {"rotation>sunLight", 1},           {"rotation>txtrLocator", 2},
                  {"scale>txtrLocator", 2},       {"translation>camera", 1},          {"translation>sunLight", 1},
                  {"translation>txtrLocator", 2}, {"txtrLocator>groupLocator", 3}}));

    const ModelSnapshot model = ReadBack(TSRN_WRITE_MODO);
    EXPECT_TRUE(model.layer("Bare").hasUvs);
    EXPECT_TRUE(Near(model.layer("Cube").diffuse, {0, 0, 1}));
    EXPECT_EQ(model.layer("Box").texture, texture);
    char path[TSRN_PATH_SIZE] = "";
    Tsrn_GetMaskName("Box", path);
    EXPECT_EQ(path, mask);
}

TEST_F(LightWaveWriting, KeepsTheHierarchyAndItsPivots) {
    BuildTexturedPair("");
    Tsrn_SetLayerParent("Cube", "Box");
    Tsrn_SetLayerPivotPoint("Box", Point{1, 1, 1}.data());
    Tsrn_SetLayerPivotPoint("Cube", Point{2, 3, 4}.data());
    Tsrn_WriteFlag(TSRN_OPTION_WRITE_HIERARCHY_GROUPS, 1);
    EXPECT_THAT(WriteItems()[1].links, ElementsAre(std::pair("parent", 0)));

    Tsrn_WriteFlag(TSRN_OPTION_LXO_RELATIVE_TO_PIVOTS, 1);

    const std::vector<WrittenItem> items = WriteItems(2);
    EXPECT_THAT(items[1].links, ElementsAre(std::pair("parent", 0)));
    // Finds the item that moves Cube, which has reference 1. links[0] is looked at only for items
    // with a position.
    const auto move =
        std::ranges::find_if(items, [](const auto& item) { return item.position && item.links[0].second == 1; });
    ASSERT_NE(move, items.end());
    // The pivot is stored relative to the parent, scaled and with the axes turned: {2, 3, 4} - {1,
    // 1, 1} = {1, 2, 3}, times 2 is {2, 4, 6}, and (x, y, z) becomes (x, z, -y).
    EXPECT_TRUE(Near(*move->position, {2, 6, -4}));

    const ModelSnapshot model = ReadBack(TSRN_WRITE_MODO);
    EXPECT_EQ(model.layer("Cube").parent, "Box");
    EXPECT_TRUE(HasBounds(model.layer("Cube"), {0, 0, 0}, {2, 2, 2}));
    // After reading, the pivot is absolute again: {2, 3, 4} times the write scale of 2.
    EXPECT_TRUE(Near(Pivot("Cube"), {4, 6, 8}));
}

TEST_F(LightWaveWriting, SplitsColoredCloudsForTheWriteAlone) {
    BuildPoints();
    api::Call([](TTsrnBase& state) {
        tag_DXF_DATA& cloud = *state.model().dxfDataList.first();
        // Four entries with two distinct pens must give two surfaces, not four.
        for (const int pen : {1, 3, 3, 1}) cloud.cloudColors.Append({.pen = pen});
    });
    EXPECT_EQ(CountOf(Write(TSRN_WRITE_LIGHTWAVE1), "SURF"), 2);
    const std::vector<WrittenItem> items = WriteItems();
    for (const int mesh : {0, 1}) EXPECT_EQ(items.at(items[mesh].links.at(0).second).name, "Cloud_Color_Group");
    // The split layers exist during the write alone. This has to be checked before ReadBack, which
    // replaces the model with the split one.
    EXPECT_EQ(Tsrn_LayerCount(), 1);
    EXPECT_TRUE(Tsrn_GetLayerOutputFlag("Points"));
    EXPECT_TRUE(Near(ReadBack(TSRN_WRITE_MODO).layer("Cloud_Color_003").diffuse, {0, 1, 0}));
}

}  // namespace
}  // namespace tsrn::test
