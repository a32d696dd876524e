// The structure of a world: transforms, names, materials, DEF and USE, PROTO, Inline, and what goes wrong with them.
#include "support/file_pieces.h"
#include "support/scripted_user.h"
#include "vrml_read_test.h"

namespace tsrn::test {
namespace {

using testing::ElementsAre;
using testing::EndsWith;
using testing::IsEmpty;
using testing::SizeIs;

// Reads small VRML worlds, written as strings or taken from the corpus, and checks the model that
// comes out: layer names, bounds, colours, textures, cameras, lights and messages. Load1 and Load2
// are given a body without a header line, while worlds stored with WriteFile start with kVersion1
// or kVersion2. A snapshot keeps its values after the next load, whereas state().model() shows the
// latest read, so the order of loads and checks matters there. Expected numbers are in model axes,
// with z up: a point x y z of the world lies at x, -z, y.
std::string Seed(const std::string& name) {
    return SourcePath("fuzz/corpus/vrml/" + name + ".wrl");
}

TEST_F(VrmlReadTest, BothVersionsOfASceneGiveTheSameModel) {
    const ModelSnapshot one = LoadFile(Seed("scene_v1"));
    const ModelSnapshot two = LoadFile(Seed("scene_v2"));
    EXPECT_TRUE(SameGeometry(one, two, {.uvs = true}));
    for (const ModelSnapshot& model : {one, two}) {
        ASSERT_THAT(model.names(), ElementsAre("Post", "Roof"));
        const LayerSnapshot& roof = model.layer("Roof");
        EXPECT_TRUE(HasBounds(roof, {6, 0, 0}, {10, 0, 4}));
        // The facing vector is as long as the area, 12, so no part of the roof is turned the other
        // way. The bounds span 4 by 4, which would be 16 if the outline filled them.
        EXPECT_TRUE(Near(roof.facing(), {0, -12, 0}));
        EXPECT_NEAR(roof.area(), 12, kTolerance);
        EXPECT_EQ(roof.diffuse, (Color{1, 0, 0}));
        EXPECT_THAT(roof.texture, EndsWith("tiles.png"));
        for (const Triangle& triangle : roof.triangles) {
            for (const auto& [position, uv, normal, color] : triangle) {
                // The image lies turned on the roof: u grows with height and v grows towards lower
                // x. The corner 10, 0, 4 gets uv 1, 0 and the corner 6, 0, 0 gets 0, 1.
                EXPECT_TRUE(Near(uv, Uv{float(position[2] / 4), float((10 - position[0]) / 4)}));
            }
        }
        EXPECT_TRUE(HasBounds(model.layer("Post"), {9.5, -7.5, 5}, {10.5, -6.5, 7}));
        EXPECT_THAT(model.layer("Post").triangles, SizeIs(72));
        EXPECT_EQ(model.layer("Post").texture, "");
    }
    // The pivot is the middle of the bounds above: 9.5 and 10.5 give 10, -7.5 and -6.5 give -7, 5
    // and 7 give 6. It is read from the state, which by now holds scene_v2, the last one loaded.
    EXPECT_EQ(state().model().layers.Find("Post")->pivot, (Vec3{10, -7, 6}));
}

TEST_F(VrmlReadTest, WorldsRewrittenByAnotherProgramLoadAlike) {
    for (const char* name : {"scene_v1", "scene_v2", "everything_v2"}) {
        // Debian 13 has it under its second name.
        const std::string command =
            fmt::format("(tovrmlx3d '{0}' >'{1}' || castle-model-converter '{0}' '{1}') 2>/dev/null", Seed(name),
                        Path("again.wrl"));
        // One of the two converters must be installed. If both fail, the test stops here, since
        // again.wrl would then not hold the rewritten world.
        ASSERT_EQ(std::system(command.c_str()), 0);
        const ModelSnapshot original = LoadFile(Seed(name));
        const ModelSnapshot rewritten = LoadFile(Path("again.wrl"));
        EXPECT_TRUE(SameGeometry(rewritten, original, {.uvs = true, .normals = true})) << name;
        EXPECT_EQ(rewritten.names(), original.names());
    }
}

// The header is found after blank lines or a byte order mark and in any mix of upper and lower
// case, may have text after it, and may end in a lone CR. The last case has the same body as the
// first two, so its version number alone is what gets it refused.
TEST_F(VrmlReadTest, HeaderLines) {
    const std::string box = "\nShape { geometry Box {} }";
    EXPECT_EQ(Read("\r\n\n#vrml v2.0 UTF8 and more" + box), 1);
    EXPECT_EQ(Read("\xEF\xBB\xBF#VRML V2.0 utf8" + box), 1);
    EXPECT_EQ(Read("#VRML V1.0 ascii\rCube {}"), 1);
    EXPECT_EQ(Read("#VRML V3.0 utf8" + box), 0);
}

TEST_F(VrmlReadTest, LayersAreNamedAfterTheNearestDef) {
    // The inner DEF wins over the one on the Separator, a second shape under one name gets "-1",
    // and a shape without a name becomes "Object". The #, ( and ) in a#(1) each turn into an
    // underscore, so the # does not start a comment there. Names come sorted without regard to
    // case, not in file order.
    EXPECT_THAT(Load1("DEF Wheel Separator { Cube {} Cube {} DEF a#(1) Cube {} } Cube {}").names(),
                ElementsAre("a__1_", "Object", "Wheel", "Wheel-1"));
    // With a DEF on the transform, on the shape and on the geometry, the layer takes the
    // transform's.
    EXPECT_THAT(Load2("DEF Body Transform { children DEF S Shape { geometry DEF G Box {} } }").names(),
                ElementsAre("Body"));
    // Names of humanoid parts are translated to avatar names, so back becomes Torso, and the layer
    // gets the matching avatar tag as well.
    EXPECT_THAT(Load2("DEF pelvis Shape { geometry Box {} } DEF back Shape { geometry Box {} }").names(),
                ElementsAre("Pelvis", "Torso"));
    EXPECT_EQ(MaterialOf("Pelvis").avatarTag, 1);
}

TEST_F(VrmlReadTest, Version1StateEndsWithItsSeparator) {
    const ModelSnapshot model = Load1(R"(Translation { translation 1 0 0 } Scale { scaleFactor 2 2 2 } Separator {
        Texture2 { filename "outer.png" image 0 0 0 } Material {} Material {}
        Separator { Texture2 { filename "inner.png" } Translation { translation 0 5 0 } DEF A Cube {} }
        DEF B Cube {} } DEF C Cube {})");
    // The scale of 2 comes after the shift by 1, so x runs from 1 - 2 to 1 + 2. The inner shift of
    // 5 is scaled too and puts the middle of A at height 10. B follows the closed inner Separator
    // and is back at height 0.
    EXPECT_TRUE(HasBounds(model.layer("A"), {-1, -2, 8}, {3, 2, 12}));
    EXPECT_TRUE(HasBounds(model.layer("B"), {-1, -2, -2}, {3, 2, 2}));
    EXPECT_THAT(model.layer("A").texture, EndsWith("inner.png"));
    // B gets outer.png back once the inner Separator has closed. Neither the empty image field nor
    // the two Material nodes after it may switch that texture off.
    EXPECT_THAT(model.layer("B").texture, EndsWith("outer.png"));
    EXPECT_EQ(model.layer("C").texture, "");
}

TEST_F(VrmlReadTest, Version1MaterialAndListsEndWithTheirSeparator) {
    const ModelSnapshot model = Load1(R"(Separator { Coordinate3 { point [ 0 0 0, 1 0 0, 0 1 0 ] } }
        Material { diffuseColor 0 0 1 }
        Separator { Material { diffuseColor 1 0 0 } Coordinate3 { point [ 0 0 0, 5 0 0, 0 5 0 ] }
            TextureCoordinate2 { point [ 1 1, 1 1, 1 1 ] } DEF Inner IndexedFaceSet { coordIndex [ 0 1 2 ] } }
        DEF Outer IndexedFaceSet { coordIndex [ 0 1 2 ] })");
    EXPECT_EQ(model.layer("Inner").diffuse, (Color{1, 0, 0}));
    EXPECT_EQ(model.layer("Outer").diffuse, (Color{0, 0, 1}));
    // Outer takes its points from the first Separator, which holds nothing but that list and has
    // closed long before. The list set beside Inner ends with its Separator, or the bounds would
    // reach 5 instead of 1.
    EXPECT_TRUE(HasBounds(model.layer("Outer"), {0, 0, 0}, {1, 0, 1}));
    // The texture coordinates were set beside Inner, so they must not give Outer a textured face.
    EXPECT_FALSE(state().model().layers.Find("Outer")->firstRecord()->HasTexturedFace());
}

// Mirroring reverses the winding of the triangles, and an inside-out solid has a negative volume,
// so the sign shows whether the reader turned them back.
TEST_F(VrmlReadTest, AMirroredSolidFacesOutward) {
    EXPECT_NEAR(Load2("Transform { scale -1 1 1 children Shape { geometry Box {} } }").volume(), 8, kTolerance);
    // Version 1 scales add up along the file: the second cube is scaled by -1 -2 1, where two
    // mirrorings cancel, and has volume 16. With the first cube's 8 that makes 24; left inside
    // out, the first would bring the sum down to 8.
    EXPECT_NEAR(Load1("Scale { scaleFactor -1 1 1 } Cube {} Scale { scaleFactor 1 -2 1 } Cube {}").volume(), 24,
                kTolerance);
}

TEST_F(VrmlReadTest, AShapeInheritsNothingFromTheOneBefore) {
    const ModelSnapshot model = Load2(R"(
        DEF A Shape { geometry Box {} appearance DEF Glass Appearance {
            material Material { transparency .5 emissiveColor 1 0 0 } texture MovieTexture { url "a.mpg" stopTime 1 } } }
        DEF B Shape { geometry Box {} }
        DEF C Shape { geometry Box {} appearance USE Glass })");
    // A has just put a transparent, glowing material and a movie texture in force. B has no
    // appearance at all and must fall back to plain white, while C gets the whole of A's material
    // through USE.
    EXPECT_EQ(model.layer("B").diffuse, (Color{1, 1, 1}));
    EXPECT_EQ(model.layer("B").transparency, 0);
    EXPECT_EQ(MaterialOf("B").secondColor, Rgb{});
    EXPECT_THAT(model.layer("A").texture, EndsWith("a.mpg"));
    EXPECT_EQ(MaterialOf("C"), MaterialOf("A"));
}

TEST_F(VrmlReadTest, UsePlacesCopies) {
    const ModelSnapshot model = Load2(R"(
        DEF Wheel Shape { appearance Appearance { material Material { diffuseColor 1 0 0 } } geometry DEF G Box {} }
        DEF Other Shape { appearance Appearance { texture ImageTexture { url "a.png" } } geometry Box { size 1 1 1 } }
        Transform { translation 5 0 0 children USE wheel }
        Transform { children [ USE Wheel ] translation 0 5 0 }
        USE Other
        Shape { geometry USE G appearance Appearance { material Material { diffuseColor 0 1 0 } } })");
    // Two shapes are defined and four more come from USE: wheel, Wheel, Other, and G with an
    // appearance of its own.
    ASSERT_THAT(model.layers, SizeIs(6));
    // USE wheel finds DEF Wheel although the case differs, and the copy goes by the spelling of
    // the USE.
    EXPECT_TRUE(HasBounds(model.layer("wheel"), {4, -1, -1}, {6, 1, 1}));
    // This transform gives its translation after its children, and it must move them all the same:
    // the shift of 5 up puts the box between 4 and 6.
    EXPECT_TRUE(HasBounds(model.layer("wheel_1"), {-1, -1, 4}, {1, 1, 6}));
    EXPECT_EQ(model.layer("wheel").diffuse, (Color{1, 0, 0}));
    // Other was read after Wheel and has a texture, which must not stick to a later copy of Wheel.
    EXPECT_EQ(model.layer("wheel").texture, "");
    EXPECT_TRUE(HasBounds(model.layer("Other"), {-.5, -.5, -.5}, {.5, .5, .5}));
    EXPECT_EQ(model.layer("G_1").diffuse, (Color{0, 1, 0}));
}

// The first cube of Pair has no material set before it inside the group, so it takes what is in
// force around it: the default grey at the DEF, blue at the USE. The second follows the red
// material within Pair and is red both times.
TEST_F(VrmlReadTest, Version1CopiesKeepOnlyTheMaterialsSetInsideThem) {
    const ModelSnapshot model = Load1(R"(DEF Pair Separator { Cube {} Material { diffuseColor 1 0 0 } Cube {} }
        Material { diffuseColor 0 0 1 } USE Pair)");
    std::vector<Color> colors;
    for (const LayerSnapshot& layer : model.layers) colors.push_back(layer.diffuse);
    EXPECT_THAT(colors,
                testing::UnorderedElementsAre(Color{.8f, .8f, .8f}, Color{1, 0, 0}, Color{0, 0, 1}, Color{1, 0, 0}));
}

// With a whichChoice of 0 the first Switch keeps both A and B. The second has none and drops its
// children; the whichChoice of the Switch nested in it must not count for it. Of the LOD the first
// level, E, stays. D and G are hidden where they are defined, yet appear once USE places them,
// whereas using Off again still shows nothing.
TEST_F(VrmlReadTest, SwitchAndLodDropGeometry) {
    const auto shape = [](const std::string& name) { return "DEF " + name + " Shape { geometry Box {} } "; };
    const auto group = [&](const std::string& name) { return "Group { children " + shape(name) + "} "; };
    EXPECT_THAT(Load2("Switch { choice [ " + shape("A") + shape("B") +
                      "] whichChoice 0 }"
                      "DEF Off Group { children Switch { choice [ Switch { whichChoice 0 } " +
                      shape("C") + shape("D") +
                      "] } }"
                      "LOD { level [ " +
                      group("E") + group("F") + shape("G") + "] } USE D USE G USE Off")
                    .names(),
                ElementsAre("A", "B", "D", "E", "G"));
}

// The colour passes through two levels, from Part into the Paint inside it. The second Part gives
// no colour and must get the default green, not the red of the instance before, and a Paint used
// outside Part keeps its own blue. The PROTO declared inside the body of Part is not taken for the
// body itself.
TEST_F(VrmlReadTest, ProtoInstancesGetTheirOwnValues) {
    const ModelSnapshot model = Load2(R"(
        PROTO Paint [ field SFColor color 0 0 1 ] { Appearance { material Material { diffuseColor IS color } } }
        PROTO Part [ field SFColor color 0 1 0 field SFNode form NULL field MFNode load [] field SFVec3f at 0 0 0 ] {
            PROTO Unused [] { Group {} }
            Transform { translation IS at children [
                Shape { geometry IS form appearance Paint { color IS color } } Group { children IS load } ] }
        }
        Part { color 1 0 0 form DEF A Box {} }
        Part { at 0 5 0 form DEF B Box {} load [ DEF C Shape { geometry Box {} appearance Paint {} } ] })");
    ASSERT_THAT(model.names(), ElementsAre("A", "B", "C"));
    EXPECT_EQ(model.layer("A").diffuse, (Color{1, 0, 0}));
    EXPECT_EQ(model.layer("B").diffuse, (Color{0, 1, 0}));
    EXPECT_EQ(model.layer("C").diffuse, (Color{0, 0, 1}));
    // C is handed in through load, which sits inside the Transform, so the instance's shift of 5
    // applies to it.
    EXPECT_TRUE(HasBounds(model.layer("C"), {-1, -1, 4}, {1, 1, 6}));
}

// No IS inside P refers to load, so expanding the body alone would lose the shape handed in.
TEST_F(VrmlReadTest, NodesThatAProtoDoesNotConnectAreKept) {
    EXPECT_THAT(
        Load2("PROTO P [ field MFNode load [] ] { Group {} } P { load DEF A Shape { geometry Box {} } }").names(),
        ElementsAre("A"));
}

// Hip at 5 puts the low side of Bone at 4, and Knee, 9 further up, puts it at 13. Going through
// parts or sites as well would repeat these heights, and a multiset shows repeats. The second
// Humanoid adds one box at the origin, with its low side at -1, although both its skin and its
// Site hold Bone.
TEST_F(VrmlReadTest, NodesThatAHumanoidOnlyListsAreNotRepeated) {
    const ModelSnapshot model = Load2(R"(
        PROTO Joint [ field SFVec3f at 0 0 0 field MFNode children [] ] {
            Transform { translation IS at children IS children } }
        PROTO Humanoid [ field MFNode body [] field MFNode joints [] field SFNode skin NULL field MFNode sites [] ] {
            Group { children IS body } Script { field MFNode joints IS joints } }
        PROTO Robot [ field MFNode body [] field MFNode parts [] ] { Humanoid { body IS body joints IS parts } }
        Robot { body DEF Hip Joint { at 0 5 0 children [
                    DEF Bone Shape { geometry Box {} } DEF Knee Joint { at 0 9 0 children USE Bone } ] }
                parts [ USE Hip, USE Knee ] }
        Humanoid { skin USE Bone sites [ USE Knee DEF Site Group { children USE Bone } USE Hip ] })");
    std::multiset<double> heights;
    for (const LayerSnapshot& layer : model.layers) heights.insert(layer.bounds().low[2]);
    EXPECT_THAT(heights, ElementsAre(-1, 4, 13));
}

// Nothing in Segment connects coord, but the node given there still has to be read for its name,
// because the face set among the children gets its points through USE P.
TEST_F(VrmlReadTest, ASegmentMayHoldThePointsOfItsShapes) {
    const ModelSnapshot model = Load2(R"(
        PROTO Segment [ field SFNode coord NULL field MFNode children [] ] { Group { children IS children } }
        Segment { coord DEF P Coordinate { point [ 0 0 0, 1 0 0, 0 2 0 ] }
                  children Shape { geometry IndexedFaceSet { coord USE P coordIndex [ 0 1 2 ] } } })");
    EXPECT_TRUE(HasBounds(model, {0, 0, 0}, {1, 0, 2}));
}

TEST_F(VrmlReadTest, UseSharesListsAndLines) {
    // The normals lean to .6 0 .8 while the triangle itself faces 0 0 1, so a copy that lost its
    // normal list would not compare equal to A.
    const ModelSnapshot model = Load2(R"(
        DEF A Shape { geometry IndexedFaceSet { coord DEF P Coordinate { point [ 0 0 0, 1 0 0, 0 1 0 ] }
            normal DEF N Normal { vector [ .6 0 .8, .6 0 .8, .6 0 .8 ] } coordIndex [ 0 1 2 ]
            texCoord DEF T TextureCoordinate { point [ 0 0, 1 0, 0 1 ] } } }
        DEF B Shape { geometry IndexedFaceSet { coord USE P normal USE N texCoord USE T coordIndex [ 0 1 2 ] } }
        Shape { geometry DEF L IndexedLineSet { coord USE P coordIndex [ 0 1 ] } } Shape { geometry USE L })");
    EXPECT_TRUE(SameGeometry(model.layer("B"), model.layer("A"), {.uvs = true, .normals = true}));
    EXPECT_THAT(model.lines, SizeIs(2));
}

TEST_F(VrmlReadTest, InlineFilesAreFoundBesideTheWorld) {
    WriteFile("old.wrl", kVersion1 + std::string("Translation { translation 0 1 0 } DEF Old Cube {}"));
    // The url names a folder on another machine and differs in case, yet old.wrl beside the world
    // is found. A url that leads nowhere is passed over without failing the read.
    const std::string world = R"(Transform { translation 5 0 0 children [ Inline { url "c:\\parts\\OLD.wrl" }
        Inline { url "absent.wrl" } Inline { url "world.wrl" } ] } DEF New Shape { geometry Box {} })";
    const ModelSnapshot model = Load2(world);
    ASSERT_THAT(model.names(), ElementsAre("New", "Old"));
    // The shift of 5 from the world and the shift of 1 from the version 1 file both apply, so the
    // cube is centred at 5, 0, 1.
    EXPECT_TRUE(HasBounds(model.layer("Old"), {4, -1, 0}, {6, 1, 2}));

    Tsrn_WriteFlag(TSRN_OPTION_VRML_READ_INLINES, 0);
    EXPECT_THAT(Load2(world).names(), ElementsAre("New"));
}

TEST_F(VrmlReadTest, UrlsCountFromTheWorldThatHoldsThem) {
    const auto shape = [](const std::string& name, const std::string& url) {
        return fmt::format(R"(DEF {} Shape {{ geometry Box {{}} appearance Appearance {{
            texture ImageTexture {{ url {} }} }} }} )",
                           name, url);
    };
    // Empty files will do, as finding them is what counts. The same name in three folders shows
    // which folder a url was counted from.
    for (const char* image : {"skin.png", "arm/skin.png", "arm/hand/skin.png", "only.png"}) WriteFile(image, "");
    // A decoy: the world further down asks for ../../leg/leg.wrl, and taking the bare file name
    // first would load Stray instead of Leg.
    WriteFile("leg.wrl", kVersion2 + shape("Stray", "\"skin.png\""));
    WriteFile("arm/arm.wrl", kVersion2 + std::string(R"(PROTO Part [ field MFString file "" ] { Inline { url IS file } }
        Part { file [ "gone.wrl" "Hand\\my%20hand.wrl" ] } )") +
                                 shape("Arm", "\"skin.png\"") + shape("Sleeve", "\"only.png\""));
    WriteFile("arm/hand/my hand.wrl", kVersion1 + std::string(R"(Texture2 { filename "../skin.png" } DEF Palm Cube {}
        Texture2 { filename "skin.png" } DEF Thumb Cube {} WWWInline { name "../../leg/leg.wrl" })"));
    WriteFile("leg/leg.wrl", kVersion2 + shape("Leg", "[ \"gone.png\" \"../arm/skin.png\" ]"));
    const ModelSnapshot model = Load2(fmt::format(R"(Inline {{ url "file://{}" }})", Path("arm/arm.wrl")));
    std::map<std::string, std::string> textures;
    for (const LayerSnapshot& layer : model.layers) textures[layer.name] = layer.texture;
    // Palm and Thumb count from arm/hand, where their own world lies, not from the world that
    // includes it. only.png is not beside arm.wrl but one folder above, and is found there. The
    // url handed through the PROTO also needs its backslash, its %20 and its upper case H
    // resolved.
    EXPECT_EQ(textures, (std::map<std::string, std::string>{{"Arm", Path("arm/skin.png")},
                                                            {"Sleeve", Path("only.png")},
                                                            {"Palm", Path("arm/skin.png")},
                                                            {"Thumb", Path("arm/hand/skin.png")},
                                                            {"Leg", Path("arm/skin.png")}}));
}

TEST_F(VrmlReadTest, OfAListOfUrlsTheFirstThatIsThereCounts) {
    WriteFile("maps/b.png", "");
    WriteFile("the part.wrl", kVersion2 + std::string("DEF Part Shape { geometry Box {} }"));
    const ModelSnapshot model = Load2(R"(Inline { url [ "http://example.org/gone.wrl" "the%20part.wrl" ] }
        Shape { geometry Box {} appearance Appearance { texture ImageTexture { url [ "a.png", "maps/b.png" ] } } })");
    EXPECT_THAT(model.names(), ElementsAre("Object", "Part"));
    EXPECT_THAT(model.layer("Object").texture, EndsWith("/maps/b.png"));
}

// The line break and the blanks in the description shrink to one blank. Of the two Backgrounds the
// first counts, so b.png does not appear. The direction 0 -3 0 comes out with length 1.
TEST_F(VrmlReadTest, ViewpointsLightsAndBackground) {
    const std::string world = R"(Shape { geometry Box {} } Background { topUrl "a.png" } Background { leftUrl "b.png" }
        Transform { translation 1 0 0 children [ Viewpoint { description "two
            lines" } PointLight { location 0 2 0 } ] }
        PointLight { location 1 2.5 0 intensity .5 } DirectionalLight { direction 0 -3 0 })";
    Load2(world);
    const tag_OBJECT_DATA& model = state().model();
    ASSERT_THAT(model.sceneCameras, SizeIs(1));
    EXPECT_EQ(model.sceneCameras[0].name, "two lines");
    EXPECT_EQ(model.sceneCameras[0].position, (Vec3{1, -10, 0}));
    EXPECT_EQ(model.sceneCameras[0].viewDirection, (Vec3f{0, 1, 0}));
    EXPECT_FLOAT_EQ(model.sceneCameras[0].fieldOfView, 0.785398f);
    EXPECT_THAT(model.backgroundImages, ElementsAre("", "", "", "", "a.png", ""));
    ASSERT_THAT(model.sceneLights, SizeIs(3));
    EXPECT_EQ(model.sceneLights[0].position, (Vec3{1, 0, 2}));
    EXPECT_EQ(model.sceneLights[2].direction, (Vec3f{0, 0, -1}));

    // The point lights stand at heights 2 and 2.5, half a unit apart and so within the merge
    // distance of 1, which leaves one of them and the directional light.
    Tsrn_SetVrmlLightMergeDistance(1);
    Tsrn_WriteFlag(TSRN_OPTION_VRML_REORIENT_LIGHTS, 1);
    Load2(world);
    ASSERT_THAT(model.sceneLights, SizeIs(2));
    EXPECT_EQ(model.sceneLights[1].name, "Light #1");
    // With this option the light keeps the direction as the world writes it, 0 -1 0, without the
    // turn to z up. The reference taken above shows the second load without being fetched again.
    EXPECT_EQ(model.sceneLights[1].direction, (Vec3f{0, -1, 0}));
}

// Unknown nodes, routes with or without blanks round the dot, and even a ROUTE cut off at the end
// of the text must not end the read. The second TouchSensor adds no message, and the shape inside
// the Billboard goes with it.
TEST_F(VrmlReadTest, WhatIsNotSupportedIsSkippedAndNamedOnce) {
    const std::string path = WriteFile("a.wrl", kVersion2 + std::string(R"(
        Group { children [ DEF A Shape { geometry Box {} } Vendor { a [ { } ] } DEF T TouchSensor {} TouchSensor {}
            Billboard { children Shape { geometry Box {} } } WorldInfo {} ROUTE T . isOver TO S.go ] }
        EXTERNPROTO Late [ field SFNode n ] "late.wrl" DEF B Shape { geometry Box {} } ROUTE T.a TO)"));
    ScriptedUser user;
    Tsrn_WriteFlag(TSRN_OPTION_VRML_REPORT_UNSUPPORTED, 1);
    EXPECT_THAT(LoadFile(path).names(), ElementsAre("A", "B"));
    EXPECT_THAT(user.messages, IsEmpty());

    // The load above stayed silent in spite of the option, so messages need both the option and a
    // state that is not quiet.
    state().quiet = false;
    state().ReadFile(path);
    EXPECT_THAT(user.messages,
                ElementsAre(": TouchSensor Node is NOT supported.", ": Billboard Node is NOT supported."));
}

TEST_F(VrmlReadTest, Version1SkipsWhatExportersHaveAdded) {
    // The brace in quotes is text. Counted as a closing brace, it would end its node early and
    // leave one too many at the end.
    EXPECT_THAT(Load1(R"(Separator { Complexity { value 1 } AimTarget_maker_com { fields [ SFString aimer ] aimer "}" }
        DEF A Cube {} })")
                    .names(),
                ElementsAre("A"));
}

TEST_F(VrmlReadTest, EscapeLeavesAllOrNothing) {
    const std::size_t whole = LoadFile(Seed("everything_v2")).triangles.size();
    ScriptedUser user;
    int aborted = 0;
    // Each round escapes one check later than the last. The loop relies on escapeAtCheck being
    // back at 0 once the escape has happened; when it is still set after a read, the read ran out
    // of checks and every point of escape has been tried.
    for (int check = 1; user.escapeAtCheck == 0; ++check) {
        user.escapeAtCheck = check;
        const int loaded = Tsrn_Read(TSRN_READ_VRML, Seed("everything_v2").c_str(), 1);
        aborted += !loaded;
        // The product is 0 for an aborted read and the full count for a finished one, so a part of
        // the model never passes.
        EXPECT_EQ(Snapshot().triangles.size(), loaded * whole) << check;
    }
    EXPECT_GT(aborted, 0);
}

TEST_F(VrmlReadTest, ErrorsEndTheReadAndNameTheLine) {
    std::string useBomb = "DEF a Group {}";
    std::string shapeBomb = "DEF a Shape { geometry Sphere {} }";
    std::string protoBomb = "PROTO p0 [] { Group {} }";
    // Each round makes a out of two copies of the former a, so 59 rounds ask for 2 to the power of
    // 59 copies from a few kilobytes of text. useBomb holds no shape at all, so a limit on shapes
    // alone would not stop it.
    for (int i = 1; i < 60; ++i) {
        for (std::string* bomb : {&useBomb, &shapeBomb})
            *bomb += "DEF b Group { children [ USE a USE a ] } DEF a Group { children USE b }";
        protoBomb += fmt::format("PROTO p{0} [] {{ p{1} {{}} p{1} {{}} }}", i, i - 1);
    }
    const std::string outOfMemory = "VRML Error: Line: 3\nOut of memory";
    const std::pair<std::string, std::string> cases[] = {
        {"}", "VRML Error: Line: 3\nunexpected }"},
        {"Group {\r\n{", "VRML Error: Line: 4\nunexpected {"},
        {"Group { children [ [", "VRML Error: Line: 3\nunexpected ["},
        {"Group { children [ ] ] }", "VRML Error: Line: 3\nunexpected ]"},
        {"Shape { geometry Box { seize 1 1 1 } }", "VRML: Line: 3\nUnknown Field: seize"},
        {Repeated("Group { children ", 100'000), outOfMemory},
        {"PROTO p [] { p {} } p {}", outOfMemory},
        {useBomb, outOfMemory},
        {shapeBomb, outOfMemory},
        {protoBomb + "p59 {}", outOfMemory},
    };
    for (const auto& [text, message] : cases) {
        ScriptedUser user;
        state().quiet = false;
        EXPECT_FALSE(state().ReadFile(WriteFile("bad.wrl", kVersion2 + ("Box {}\n" + text))));
        EXPECT_THAT(user.messages, ElementsAre(message));
    }
    EXPECT_EQ(Read(kVersion1 + std::string("Cube {} }")), 0);
    EXPECT_THAT(Snapshot().layers, IsEmpty());
    // A group that uses itself while it is still being read is no error: the USE adds nothing and
    // one box of 12 triangles remains.
    EXPECT_THAT(Load2("DEF A Group { children [ USE A Shape { geometry Box {} } ] }").triangles, SizeIs(12));
}

TEST_F(VrmlReadTest, ACutFileKeepsTheShapesThatAreComplete) {
    const std::string text = ReadFile(Seed("scene_v2"));
    // The first cut falls within the roof, before any shape is complete, and the read fails. The
    // second falls within the post, after the roof, which is kept. Both rely on these words
    // standing in the seed, in this order.
    EXPECT_EQ(Read(text.substr(0, text.find("convex"))), 0);
    ASSERT_EQ(Read(text.substr(0, text.find("radius"))), 1);
    EXPECT_THAT(Snapshot().names(), ElementsAre("Roof"));
}

}  // namespace
}  // namespace tsrn::test
