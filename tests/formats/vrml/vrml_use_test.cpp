// USE, and how far what a node puts in force reaches.
#include "vrml_read_test.h"

namespace tsrn::test {
namespace {

using testing::ElementsAre;
using testing::EndsWith;
using testing::SizeIs;

// Checks that a node placed again by USE gives the same model as the node written out a second
// time, and how far version 1 materials, textures, transforms and lists reach past the group that
// sets them. The two large tests fill a node into a text twice, once as DEF and USE and once in
// full, load both and hand the two snapshots to ExpectAlike. The others load one small world and
// compare it with fixed numbers. These three strings end in a blank so that they can be joined to
// what follows.
const std::string kPoints = "{ point [ 0 0 0, 1 0 0, 1 1 0, 0 1 0 ] } ";
// Two triangles that share corner 0 and cover the unit square of kPoints. There is no coordinate
// field, so it works where version 1 points are already in force.
const std::string kFaces = "IndexedFaceSet { coordIndex [ 0 1 2 -1 0 2 3 ] } ";
const std::string kBox = "Shape { geometry Box {} } ";

/// All that shows of a model but its names.
void ExpectAlike(const ModelSnapshot& model, const ModelSnapshot& expected) {
    // A multiset, because layers may come in another order but must occur equally often. Names are
    // left out since a copy gets one of its own.
    const auto looks = [](const ModelSnapshot& of) {
        std::multiset<std::tuple<Color, std::string, std::size_t>> all;
        for (const LayerSnapshot& layer : of.layers) all.insert({layer.diffuse, layer.texture, layer.triangles.size()});
        return all;
    };
    EXPECT_TRUE(SameGeometry(model, expected, {.uvs = true, .normals = true}));
    EXPECT_EQ(looks(model), looks(expected));
}

/// A node, and a text that holds it twice.
struct Repeat {
    // Plain VRML with single braces; it is passed as an argument, so formatting leaves its braces
    // alone.
    std::string node;
    // A format string: braces that belong to VRML are doubled, and {} stands at the two places for
    // the node.
    std::string text;

    // With Box {} and the text child this gives "DEF N Box {} Transform { translation 5 0 0
    // children USE N }". The definition has to fill the first place, as USE needs a name that is
    // already known.
    std::string Used() const { return fmt::format(fmt::runtime(text), "DEF N " + node, "USE N"); }
    std::string SpeltOut() const { return fmt::format(fmt::runtime(text), node, node); }
};

TEST_F(VrmlReadTest, Version2UseIsAsGoodAsTheNodeItself) {
    // The included world has a DEF N of its own, on its cone alone. If that name got out, USE N
    // would bring back the cone without the box.
    WriteFile("part.wrl", kVersion2 + ("DEF N Shape { geometry Cone {} } " + kBox));
    const std::string protos = R"(PROTO Solid [] { DEF N Shape { geometry Cone {} } } PROTO Form [] { Cone {} }
        PROTO Paint [] { Material { diffuseColor 1 0 0 } } PROTO Map [] { ImageTexture { url "a.png" } } )";
    const std::string child = "{} Transform {{ translation 5 0 0 children {} }}";
    // The second place adds a texture and a texture transform that the first lacks, so a copy must
    // be mapped for its new place and not as it was first built.
    const std::string geometry = R"(Shape {{ geometry {} }} Transform {{ translation 5 0 0 children Shape {{
        geometry {} appearance Appearance {{ texture ImageTexture {{ url "a.png" }}
                                            textureTransform TextureTransform {{ scale 2 3 }} }} }} }})";
    // The reverse: the texture is at the first place and must not come along to the second.
    const std::string plainAgain = R"(Shape {{ geometry {} appearance Appearance {{ texture Map {{}} }} }}
        Transform {{ translation 5 0 0 children Shape {{ geometry {} }} }})";
    // Builds two shapes that differ in geometry and share one appearance field; more is repeated
    // in both, such as the texture that a texture transform needs.
    const auto appearance = [](const std::string& field, const std::string& more = "") {
        const std::string look = " appearance Appearance {{ " + field + " {} " + more + " }} }}";
        return "Shape {{ geometry Box {{}}" + look + " Shape {{ geometry Cone {{}}" + look;
    };
    // Each row pairs a node with a text whose places can hold it. A Switch without whichChoice
    // shows nothing, so its row adds a Solid to leave something to compare.
    const Repeat cases[] = {
        {"Solid {}", child},
        {"Inline { url \"part.wrl\" }", child},
        {"Anchor { children " + kBox + "}", child},
        {"Collision { proxy Shape { geometry Cone {} } children " + kBox + "}", child},
        {"Switch { whichChoice 0 choice " + kBox + "}", child},
        {"Switch { choice " + kBox + "}", child + " Solid {{}}"},
        {"LOD { level [ " + kBox + "Solid {} ] }", child},
        {"Form {}", geometry},
        {"Box {}", geometry},
        {"Box {}", plainAgain},
        {"Extrusion {}", geometry},
        {"ElevationGrid { xDimension 2 zDimension 2 height [ 0 1 2 3 ] }", geometry},
        {"PointSet { coord Coordinate " + kPoints + "}", geometry},
        {"IndexedFaceSet { coordIndex [ 0 1 2 ] coord Coordinate " + kPoints + "}", geometry},
        {"ImageTexture { url \"w.png\" }", appearance("texture")},
        {"MovieTexture { url \"w.mpg\" }", appearance("texture")},
        {"Map {}", appearance("texture")},
        {"Paint {}", appearance("material")},
        {"TextureTransform { scale 2 3 }", appearance("textureTransform", "texture Map {{}}")},
    };
    for (const Repeat& one : cases) {
        SCOPED_TRACE(one.Used());
        ExpectAlike(Load2(protos + one.Used()), Load2(protos + one.SpeltOut()));
    }
}

TEST_F(VrmlReadTest, Version1UseIsAsGoodAsTheNodeItself) {
    WriteFile("part.wrl", kVersion1 + std::string("Cone {}"));
    const std::string state = "Coordinate3 " + kPoints + "Texture2 { filename t.png } ";
    // The node stands in two Separators, so the name N must outlive the first one although the
    // state set there does not. The face set after the second place shows what the node leaves in
    // force: material, texture, points or transform.
    const std::string text = "Separator {{ {} }} Separator {{ Translation {{ translation 5 0 0 }} {} " +
                             std::string("IndexedFaceSet {{ coordIndex [ 0 1 2 ] }} }}");
    const std::string nodes[] = {
        "Group { Material { diffuseColor 1 0 0 } }",
        "Group { Group { Texture2 { filename a.png } Scale { scaleFactor 1 2 3 } } Cube {} }",
        "Group { Coordinate3 { point [ 0 0 0, 3 0 0, 0 3 0 ] } ShapeHints { vertexOrdering CLOCKWISE } }",
        "Group { Separator { Material { diffuseColor 1 0 0 } Cube {} } Cone {} }",
        "TransformSeparator { Material { diffuseColor 1 0 0 } Scale { scaleFactor 1 2 3 } Cube {} }",
        "WWWAnchor { Material { diffuseColor 1 0 0 } Cube {} }",
        "WWWInline { name part.wrl }",
        "Switch { whichChild 0 Cube {} }",
        "LOD { Cube {} Cone {} }",
        "Texture2 { filename a.png }",
        "Texture2 {}",
        "Texture2Transform { scaleFactor 2 3 }",
        "Rotation { rotation 0 0 1 1 }",
        "ShapeHints { vertexOrdering CLOCKWISE }",
        "IndexedLineSet { coordIndex [ 0 1 ] }",
        "PointSet {}",
    };
    for (const std::string& node : nodes) {
        SCOPED_TRACE(node);
        const Repeat one{node, text};
        ExpectAlike(Load1(state + one.Used()), Load1(state + one.SpeltOut()));
    }
}

TEST_F(VrmlReadTest, AnImageInsideTheFileIsSharedByUse) {
    const ModelSnapshot model = Load2(R"(
        Shape { geometry Box {} appearance Appearance { texture DEF T PixelTexture { image 1 1 1 0xFF } } }
        DEF B Shape { geometry Box {} appearance Appearance { texture USE T } })");
    // The pixels are kept as an image file, and the shape with USE refers to the first one.
    EXPECT_THAT(model.layer("B").texture, EndsWith("uv_image_1.png"));
}

TEST_F(VrmlReadTest, NamesThatDifferInCaseStayApart) {
    // Both nodes are hidden by the Switch, so the 12 triangles are those of the box placed by USE
    // a. An exact match goes before one that differs in case.
    const ModelSnapshot model = Load2("Switch { choice [ DEF a " + kBox + "DEF A Shape { geometry Cone {} } ] } USE a");
    EXPECT_THAT(model.triangles, SizeIs(12));
}

TEST_F(VrmlReadTest, WhatVersion1GroupsLetOut) {
    // Each row says whether the material, and then the transform, still holds after the group. The
    // cube reaches from 4 if the shift of 5 got out and from -1 if it did not.
    const std::tuple<const char*, bool, bool> cases[] = {
        {"Group", true, true},       {"TransformSeparator", true, false},
        {"Separator", false, false}, {"WWWAnchor", false, false},
        {"Switch", false, false},
    };
    for (const auto& [group, material, transform] : cases) {
        const LayerSnapshot cube =
            Load1(group + std::string(" { Material { diffuseColor 1 0 0 } Translation { translation 5 0 0 } } Cube {}"))
                .layers.at(0);
        EXPECT_EQ(cube.diffuse == (Color{1, 0, 0}), material) << group;
        EXPECT_EQ(cube.bounds().low[0], transform ? 4 : -1) << group;
    }
}

TEST_F(VrmlReadTest, AVersion1SwitchLetsOutWhatItsChosenChildSets) {
    const auto cubeAfter = [&](int choice) {
        return Load1("Switch { whichChild " + std::to_string(choice) + R"( Info {}
            DEF Red Group { Material { diffuseColor 1 0 0 } Translation { translation 5 0 0 } }
            Material { diffuseColor 0 0 1 } } Cube {})")
            .layers.at(0);
    };
    // Children count from 0 and Info is one of them, so 1 is the red group and 2 the blue
    // material. With -3 every child is in force in turn: the shift remains and blue, coming last,
    // replaces red.
    const std::tuple<int, Color, double> cases[] = {{1, {1, 0, 0}, 4}, {2, {0, 0, 1}, -1}, {-3, {0, 0, 1}, 4}};
    for (const auto& [choice, color, left] : cases) {
        const LayerSnapshot cube = cubeAfter(choice);
        EXPECT_EQ(cube.diffuse, color) << choice;
        EXPECT_EQ(cube.bounds().low[0], left) << choice;
    }
}

TEST_F(VrmlReadTest, TheHiddenLevelsOfAVersion1LodLetNothingOut) {
    // The first level is shown and its red reaches After. The blue of the hidden level must not,
    // although Far can still be placed by USE and then shows in blue.
    const ModelSnapshot model = Load1(R"(LOD { range 9 Group { Material { diffuseColor 1 0 0 } Cube {} }
        DEF Far Group { Material { diffuseColor 0 0 1 } Cube {} } } DEF After Cube {} USE Far)");
    ASSERT_THAT(model.layers, SizeIs(3));
    EXPECT_EQ(model.layer("After").diffuse, (Color{1, 0, 0}));
    EXPECT_EQ(model.layer("Far").diffuse, (Color{0, 0, 1}));
}

TEST_F(VrmlReadTest, AVersion1SeparatorInheritsTextureCoordinates) {
    const std::string state = "Coordinate3 " + kPoints + R"(Texture2 { filename a.png }
        TextureCoordinate2 { point [ 0 0, .5 0, .5 .25, 0 .25 ] } Texture2Transform { scaleFactor 1 2 } )";
    for (const Triangle& triangle : Load1(state + "Separator { " + kFaces + "}").triangles) {
        for (const Corner& c : triangle)
            EXPECT_TRUE(Near(c.uv, Uv{float(c.position[0] / 2), float(c.position[2] / 2)}));
    }
}

TEST_F(VrmlReadTest, AVersion1TextureLastsUntilTheNext) {
    // Both a Texture2 without fields and one with an empty file name end the texture before them.
    for (const std::string end : {"Texture2 {}", "Texture2 { filename \"\" }"}) {
        const ModelSnapshot model =
            Load1("Texture2 { filename maps/plank.png } DEF A Cube {} " + end + "DEF B Cube {}");
        EXPECT_THAT(model.layer("A").texture, EndsWith("plank.png"));
        EXPECT_EQ(model.layer("B").texture, "");
    }
}

TEST_F(VrmlReadTest, Version1NormalBindings) {
    const auto normalsAtOrigin = [&](const std::string& binding) {
        std::set<Direction> normals;
        const ModelSnapshot model =
            Load1("Coordinate3 " + kPoints + "NormalBinding { value " + binding +
                  " } Normal { vector [ 1 0 0, 0 0 1, 0 0 1, 0 1 0, 0 0 1, 0 0 1 ] } " + kFaces);
        for (const Triangle& triangle : model.triangles) {
            for (const Corner& c : triangle) {
                if (c.position == Point{}) normals.insert(c.normal);
            }
        }
        return normals;
    };
    // By point number, both corners at the origin take normal 0.
    EXPECT_THAT(normalsAtOrigin("PER_VERTEX_INDEXED"), ElementsAre(Direction{1, 0, 0}));
    // By corner, the second triangle starts with the fourth normal, 0 1 0, which points along z in
    // the model.
    EXPECT_THAT(normalsAtOrigin("PER_VERTEX"), ElementsAre(Direction{0, 0, 1}, Direction{1, 0, 0}));
    // For these bindings the list is not used, and the corners get the normal of the face itself:
    // 0 0 1 in the file, 0 -1 0 in the model.
    for (const char* binding : {"PER_FACE", "PER_FACE_INDEXED", "PER_PART", "OVERALL"})
        EXPECT_THAT(normalsAtOrigin(binding), ElementsAre(Direction{0, -1, 0})) << binding;
}

TEST_F(VrmlReadTest, ACollisionProxyShowsOnlyWhereItIsUsed) {
    const ModelSnapshot model = Load2("Collision { proxy DEF P Shape { geometry Box { size 9 9 9 } } children DEF A " +
                                      kBox + "} Transform { translation 20 0 0 children USE P }");
    ASSERT_THAT(model.names(), ElementsAre("A", "P"));
    // Centred at 20 with a side of 9, the box reaches 4.5 to either side. The proxy is not shown
    // within the Collision, or P would appear a second time.
    EXPECT_TRUE(HasBounds(model.layer("P"), {15.5, -4.5, -4.5}, {24.5, 4.5, 4.5}));
}

}  // namespace
}  // namespace tsrn::test
