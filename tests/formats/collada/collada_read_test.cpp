/*
 * Builds COLLADA texts from small pieces, has the library read them and checks the model that
 * results. The fixture's Read stores a text under one fixed name and loads it; the tests then take
 * a Snapshot or ask the library for single values. The library holds one model, which a successful
 * read replaces, and option flags, which a test sets before the reads they are meant for. Many
 * expected numbers rest on the generated vertices 0 (0,0,0), 1 (1,0,0), 2 (1,2,0), 3 (0,2,0) and 4
 * (1,2,3), whose texture coordinates are (x, y/4).
 */
#include <pthread.h>

#include "support/dae_text.h"
#include "support/library_test.h"
#include "support/model_snapshot.h"

namespace tsrn::test {
namespace {

using testing::ElementsAre;
using testing::EndsWith;
using testing::UnorderedElementsAre;

// Places the geometry with the id g, which Geometries gives when it gets no attributes of its own.
const std::string kInstance = R"(<instance_geometry url="#g"/>)";

class ColladaReadTest : public LibraryTest {
protected:
    // Passes on the library's verdict, so tests can also expect a refusal. The file is overwritten
    // on every call, which lets a test read many documents in a loop.
    bool Read(const std::string& text) { return Tsrn_Read(TSRN_READ_COLLADA, WriteFile("in.dae", text).c_str(), 1); }
};

TEST_F(ColladaReadTest, InstancesStandAtTheirWorldPlacesInMetres) {
    // The node instances itself. The reader has to break that circle and still place the geometry
    // once, at twice its size.
    const std::string library = Element(
        "library_nodes", R"(<node id="part"><scale>2 2 2</scale><instance_node url="#part"/>)" + kInstance + "</node>");
    // The first translate has commas between its numbers, the commented instance must not count,
    // and #PART must find the id part despite its case. A fourth name in the model would show that
    // the comment was read.
    const std::string nodes = "<node><translate>100,0,0</translate>" + kInstance +
                              "<!-- <a> <instance_geometry url=\"#g\"/> --><node><rotate>0 0 1 90</rotate>" +
                              kInstance +
                              "</node></node><node><matrix>1 0 0 0\n0 1 0 0\n0 0 1 10\n0 0 0 1</matrix>"
                              "<instance_node url=\"#PART\"/></node>";
    ASSERT_TRUE(Read(Document(Geometries(Triangles(1, "0 1 2")) + library + Scene(nodes),
                              R"(<unit meter="0.0254" name="inch"/><up_axis>Y_UP</up_axis>)")));
    const ModelSnapshot model = Snapshot();
    EXPECT_THAT(model.names(), ElementsAre("g", "g_1", "g_2"));
    // Y_UP turns (x, y, z) into (x, -z, y), and the inch scales by 0.0254. The triangle moved by
    // 100 spans x 100 to 101 and y 0 to 2, hence x 2.54 to 2.5654 and z 0 to 0.0508.
    EXPECT_TRUE(HasBounds(model.layer("g"), {2.54, 0, 0}, {2.5654, 0, 0.0508}));
    // The quarter turn makes (x, y) into (-y, x) before the outer move, so x runs from 98 to 100
    // and the height from 0 to 1, in inches.
    EXPECT_TRUE(HasBounds(model.layer("g_1"), {2.4892, 0, 0}, {2.54, 0, 0.0254}));
    EXPECT_TRUE(HasBounds(model.layer("g_2"), {0, -0.254, 0}, {0.0508, -0.254, 0.1016}));
    // A triangle that faces +z in the file must face -y once the axes are turned.
    EXPECT_LT(model.layer("g").facing()[1], 0);
}

TEST_F(ColladaReadTest, ANodeCanBeInstancedWhereverItStands) {
    const std::string part = "<node id='part'>" + kInstance + "</node>";
    const std::string use = "<node><translate>10 0 0</translate><instance_node url='#part'/></node>";
    // The scale stands on the parent of the instanced node and must not come along. If it did, the
    // instance at x = 10 would reach 19 instead of 11.
    const std::string library = Element("library_nodes", "<node><scale>9 9 9</scale>" + part + "</node>");
    // The node stands before its use, after it inside another node, and in the library. In the
    // last case the scene adds a plain instance, so that the same bounds fit all three.
    for (const std::string& nodes : {Scene(part + use), Scene(use + "<node>" + part + "</node>"),
                                     library + Scene(use + "<node>" + kInstance + "</node>")}) {
        ASSERT_TRUE(Read(Document(Geometries(Triangles(1, "0 1 2")) + nodes)));
        EXPECT_TRUE(HasBounds(Snapshot(), {0, 0, 0}, {11, 2, 0})) << nodes;
    }
}

TEST_F(ColladaReadTest, ShininessAboveOneIsAnExponent) {
    // Values up to and including 1 are taken as they are. Above that, 32 becomes 0.25, which fits
    // a division by 128, and 500 stops at 1.
    for (const auto& [given, expected] : {std::pair{"0.5", 0.5f}, {"1", 1}, {"32", 0.25f}, {"500", 1}}) {
        const std::string shader = Element("phong", Element("shininess", Element("float", given)));
        ASSERT_TRUE(Read(Document(Material("m", shader) + Geometries(Triangles(1, "0 1 2", "m")))));
        float shininess = 0;
        Tsrn_GetMaterial_F1("g", TSRN_MATERIAL_SHININESS, &shininess);
        EXPECT_EQ(shininess, expected) << given;
    }
}

TEST_F(ColladaReadTest, NormalsAndTextureCoordinatesMayBelongToTheVertices) {
    const std::string mesh =
        Source("p", 3, 3, "0 0 0 1 0 0 1 2 0") + Source("n", 3, 3, "0 0 1 0 0 1 0.6 0 0.8") +
        Source("uv", 3, 2, "0 0 1 0 1 .5") +
        "<vertices id='v'><input semantic='POSITION' source='#p'/>"
        "<input semantic='NORMAL' source='#n'/><input semantic='TEXCOORD' source='#uv'/></vertices>";
    const auto read = [&](const std::string& group) {
        // EXPECT, because an ASSERT returns without a value and cannot stand in a lambda that
        // returns a corner. If no triangle was read, at() throws.
        EXPECT_TRUE(Read(
            Document(Element("library_geometries", Element("geometry", Element("mesh", mesh + group), "id='g'")))));
        return Snapshot().triangles.at(0)[0];
    };
    // With no inputs of its own, the group takes normals and coordinates by vertex index. The
    // snapshot's first corner is vertex 2 here, hence its values (1, 0.5) and (0.6, 0, 0.8).
    const Corner shared = read(Triangles(1, "0 1 2"));
    EXPECT_EQ(shared.uv, (Uv{1, 0.5f}));
    EXPECT_TRUE(Near(shared.normal, {0.6f, 0, 0.8f}));
    // Now each corner names normal 0 itself, and that wins over the normal of its vertex. The
    // texture coordinates still come from the vertices, so the two are settled separately.
    const Corner own = read(Triangles(1, "0 0 1 0 2 0", "", kVertexInput + kNormalInput));
    EXPECT_EQ(own.uv, (Uv{1, 0.5f}));
    EXPECT_TRUE(Near(own.normal, {0, 0, 1}));
}

TEST_F(ColladaReadTest, AnAccessorSaysWhereItsValuesLie) {
    struct Accessor {
        std::string attributes, parameters, first, second, third;
    };
    const std::string x = "<param name='X'/>", y = "<param name='y'/>", z = "<param name='Z'/>", none = "<param/>";
    const std::string w = "<param name='W'/>";
    const std::string s = "<param name='S'/>", t = "<param name='T'/>", v = "<param name='V'/>";
    const auto source = [](const std::string& id, const Accessor& accessor) {
        return fmt::format(
            "<source id='{}'><float_array>{} {} {}</float_array><technique_common><accessor count='3' {}>{}"
            "</accessor></technique_common></source>",
            id, accessor.first, accessor.second, accessor.third, accessor.attributes, accessor.parameters);
    };
    // All rows describe the same three points. An offset skips leading values, unnamed parameters
    // skip theirs when others have names, and W is ignored wherever it stands. Names decide over
    // order: in Z Y X, the values 0 2 1 mean x = 1, y = 2. Without any names, or with one float3,
    // the values count in order, and a missing Z is 0.
    const Accessor positions[] = {
        {"stride='3' offset='3'", x + y + z, "7 7 7 0 0 0", "1 0 0", "1 2 0"},
        {"stride='2'", x + y, "0 0", "1 0", "1 2"},
        {"stride='2'", "", "0 0", "1 0", "1 2"},
        {"stride='4'", none + x + y + z, "9 0 0 0", "9 1 0 0", "9 1 2 0"},
        {"stride='4'", x + y + z + w, "0 0 0 1", "1 0 0 1", "1 2 0 1"},
        {"stride='4'", w + x + y + z, "1 0 0 0", "1 1 0 0", "1 1 2 0"},
        {"stride='3'", z + y + x, "0 0 0", "0 0 1", "0 2 1"},
        {"stride='3'", none + none + none, "0 0 0", "1 0 0", "1 2 0"},
        {"stride='3'", "<param name='P3' type='float3'/>", "0 0 0", "1 0 0", "1 2 0"},
    };
    // The 9s are fillers that must not show up in a coordinate. In the last row V comes before U,
    // so 9 .5 1 means (1, 0.5).
    const Accessor uvs[] = {
        {"stride='2'", s + t, "0 0", "1 0", "1 .5"},
        {"stride='3'", s + t + "<param name='P'/>", "0 0 9", "1 0 9", "1 .5 9"},
        {"stride='3'", none + v + "<param name='U'/>", "9 0 0", "9 0 1", "9 .5 1"},
    };
    for (const Accessor& position : positions) {
        for (const Accessor& uv : uvs) {
            const std::string mesh = source("p", position) + source("uv", uv) +
                                     "<vertices id='v'><input semantic='POSITION' source='#p'/></vertices>" +
                                     Triangles(1, "0 1 2", "", kVertexInput + kUvInput);
            ASSERT_TRUE(Read(Document(Element("library_geometries", Element("geometry", Element("mesh", mesh))))));
            ASSERT_TRUE(HasBounds(Snapshot(), {0, 0, 0}, {1, 2, 0})) << position.parameters << position.attributes;
            const Triangle triangle = Snapshot().triangles.at(0);
            for (const Corner& c : triangle) {
                // Ties the coordinates to the position instead of to a corner number, so the order
                // of corners in the snapshot does not matter: (1, 2) must have (1, 0.5).
                EXPECT_EQ(c.uv, (Uv{float(c.position[0]), float(c.position[1] / 4)})) << uv.parameters;
            }
        }
    }
}

TEST_F(ColladaReadTest, ATextureIsFoundWhereverItsParametersStand) {
    const std::string image = "<image id='i'><init_from>w.png</init_from></image>";
    // The name is followed in steps: the texture names sampler sa, its source is surface su, and
    // that starts from image i, whose file is w.png.
    const std::string params =
        "<newparam sid='su'><surface type='2D'><init_from>i</init_from></surface></newparam>"
        "<newparam sid='sa'><sampler2D><source>su</source></sampler2D></newparam>";
    const auto material = [](const std::string& inEffect, const std::string& inProfile, const std::string& inTechnique,
                             const std::string& texture) {
        const std::string shader = "<phong><diffuse><texture texture='" + texture + "'/></diffuse></phong>";
        // The CG profile has a sampler with the same sid but another source. Taking parameters
        // from the wrong profile would lose w.png.
        return "<library_materials><material id='m'><instance_effect url='#e'/></material></library_materials>"
               "<library_effects><effect id='e'><profile_CG><newparam "
               "sid='sa'><sampler2D><source>x</source></sampler2D>"
               "</newparam></profile_CG>" +
               inEffect + Element("profile_COMMON", inProfile + Element("technique", inTechnique + shader)) +
               "</effect></library_effects>";
    };
    // The image and parameters stand in the effect, the profile and the technique in turn. The
    // last document has no parameters at all, and its texture names the image directly.
    for (const std::string& look :
         {material(image + params, "", "", "sa"), material("", image + params, "", "sa"),
          material("", "", image + params, "sa"), Element("library_images", image) + material("", "", "", "i")}) {
        ASSERT_TRUE(Read(Document(look + Geometries(Triangles(1, "0 1 2", "m", kVertexInput + kUvInput)))));
        EXPECT_THAT(Snapshot().layer("g").texture, EndsWith("w.png")) << look;
    }
}

TEST_F(ColladaReadTest, AnEscapeMayBePartOfAnImagesName) {
    // The file on disk really has the characters %20 in its name. Undoing the escape in the first
    // address would look for a blank instead, so the name as written must be tried too; %2520
    // becomes %20 when undone once.
    const std::string image = WriteFile("far/maps/a%20b.png", "");
    for (const std::string& uri :
         {std::string("far/maps/a%20b.png"), std::string("far/maps/a%2520b.png"), "file://" + image,
          "file://localhost" + image, "file://" + Path("far/maps/a%2520b.png")}) {
        ASSERT_TRUE(Read(
            Document(TexturedMaterial("m", uri) + Geometries(Triangles(1, "0 1 2", "m", kVertexInput + kUvInput)))));
        EXPECT_EQ(Snapshot().layer("g").texture, image) << uri;
    }
}

TEST_F(ColladaReadTest, ATextureTakesTheCoordinatesThatItIsBoundTo) {
    // Both inputs carry texture coordinates, but set 0 uses the second index of each corner and
    // set 1 shares the first with the vertices. A reader that mixes up the offsets gets other
    // values.
    const std::string inputs = kVertexInput +
                               "<input semantic='TEXCOORD' source='#n' offset='1' set='0'/>"
                               "<input semantic='TEXCOORD' source='#uv' offset='0' set='1'/>";
    std::string look = TexturedMaterial("m", "w.png");
    // Inserts the attribute in front of the existing one. If the helper's text changes and the
    // search fails, replace throws, so the test cannot pass by chance.
    look.replace(look.find("texture=\"sa\""), 0, "texcoord='MAP' ");
    // Set 1 gives vertex 2 its own (1, 0.5). Set 7 matches no input, and the result is then that
    // of set 0, the first one listed.
    for (const auto& [set, uv] : {std::pair{"1", Uv{1, 0.5f}}, {"0", {1, 0}}, {"7", {1, 0}}}) {
        const std::string bind = fmt::format(
            "<node><instance_geometry url='#g'><bind_material><technique_common><instance_material symbol='m' "
            "target='#m'><bind_vertex_input semantic='MAP' input_semantic='TEXCOORD' input_set='{}'/>"
            "</instance_material></technique_common></bind_material></instance_geometry></node>",
            set);
        ASSERT_TRUE(Read(Document(look + Geometries(Triangles(1, "0 0 1 0 2 0", "m", inputs)) + Scene(bind))));
        EXPECT_EQ(Snapshot().triangles.at(0)[0].uv, uv) << set;
    }
}

TEST_F(ColladaReadTest, WhatAProgramAddsForItselfMovesNothing) {
    // The move stands inside the node but belongs to the extra. If it were applied, the bounds
    // would start at 5.
    const std::string extra = "<extra><technique profile='X'><translate>5 5 5</translate></technique></extra>";
    ASSERT_TRUE(Read(Document(Geometries(Triangles(1, "0 1 2")) + Scene("<node>" + extra + kInstance + "</node>"))));
    EXPECT_TRUE(HasBounds(Snapshot(), {0, 0, 0}, {1, 2, 0}));
}

TEST_F(ColladaReadTest, UpAxisAndPrimitivesOfEverySize) {
    // The polylist holds a quad and a polygon of one corner, which becomes a point. Its indices
    // are spread over two p elements, so reading has to go on from one to the next.
    const std::string groups =
        Element("polylist", kVertexInput + kUvInput + "<vcount>4 1</vcount><p>0 1 2 3</p><p>4</p>", "count='2'") +
        Element("lines", kVertexInput + "<p>1 4</p>", "count='1'") +
        Element("tristrips", kVertexInput + "<p>0 1 4</p>");
    // Vertex 4, (1, 2, 3), shows the axes. An empty element counts as Y up, and case does not
    // matter. Z_UP has to stay last, because the checks after the loop look at the model it
    // leaves, whose axes are not turned.
    const std::pair<std::string, Point> cases[] = {{"x_up", {2, 3, 1}}, {"", {1, -3, 2}}, {"Z_UP", {1, 2, 3}}};
    for (const auto& [axis, point] : cases) {
        ASSERT_TRUE(Read(Document(Geometries(groups, ""), Element("up_axis", axis))));
        EXPECT_THAT(Snapshot().points, ElementsAre(point));
    }
    const LayerSnapshot layer = Snapshot().layer("Object");
    EXPECT_THAT(layer.lines, ElementsAre(Line{{{1, 0, 0}, {1, 2, 3}}}));
    // This is the quad alone, with its area of 2. The triangle 0 1 4 of the strip would add (0,
    // -1.5, 1), so it must not be in the layer.
    EXPECT_TRUE(Near(layer.facing(), {0, 0, 2}));
    for (const Triangle& triangle : layer.triangles) {
        for (const Corner& c : triangle) EXPECT_EQ(c.uv, (Uv{float(c.position[0]), float(c.position[1] / 4)}));
    }
}

TEST_F(ColladaReadTest, APolygonOfTwoCornersIsALine) {
    ASSERT_TRUE(
        Read(Document(Geometries(Element("polylist", kVertexInput + "<vcount>2</vcount><p>0 4</p>", "count=1")))));
    EXPECT_THAT(Snapshot().lines, ElementsAre(Line{{{0, 0, 0}, {1, 2, 3}}}));
}

TEST_F(ColladaReadTest, EachBoundEffectAndTheUnboundGroupsMakeALayer) {
    const std::string materials =
        Material("red",
                 "<lambert><diffuse><color>0 1 0</color></diffuse></lambert>"
                 "<phong><ambient></ambient><diffuse><color>1 0 0 1</color></diffuse></phong>") +
        Material("blue", "<blinn><diffuse><color>0 0 1 1</color></diffuse></blinn>",
                 R"(<extra><technique profile="GOOGLEEARTH"><double_sided>1</double_sided></technique></extra>)");
    const std::string groups = Triangles(1, "0 1 4") + Triangles(1, "0 1 2", "a") + Triangles(1, "0 2 3", "b b");
    // The symbols in the geometry are bound to materials with other ids, one through a symbol with
    // a blank in it. Layers are named after the effect, not the symbol.
    const std::string node = R"(<node><instance_geometry url="#g"><bind_material><technique_common>
        <instance_material symbol="a" target="#red"/><instance_material symbol="b b" target="#blue"/>
        </technique_common></bind_material></instance_geometry></node>)";
    ASSERT_TRUE(Read(Document(materials + Geometries(groups, "name=\"box\"\nid=\"g\"") + Scene(node))));
    const ModelSnapshot model = Snapshot();
    // The group without a material gets a number in place of an effect's name.
    EXPECT_THAT(model.names(), UnorderedElementsAre("box-red", "box-blue", "box-2"));
    EXPECT_EQ(model.layer("box-red").diffuse, (Color{1, 0, 0}));
    EXPECT_EQ(model.layer("box-blue").diffuse, (Color{0, 0, 1}));
    int doubleSided = 0;
    Tsrn_GetMaterial_I1("box-blue", TSRN_MATERIAL_DOUBLE_SIDED, &doubleSided);
    EXPECT_EQ(doubleSided, 1);
}

TEST_F(ColladaReadTest, Transparency) {
    const std::string half = "<transparency><float>0.5</float></transparency>";
    // Opacity is the alpha times the transparency value, and the library stores the rest up to 1:
    // 0.8 * 0.5 = 0.4 gives 0.6. With RGB_ZERO the colour itself says how much shines through, so
    // 0.5 * 0.5 = 0.25 is stored directly. An empty transparency must not borrow the 0.5 of the
    // reflectivity after it.
    const std::pair<std::string, float> cases[] = {
        {"<transparency><float>0.75</float></transparency>", 0.25f},
        {"<transparent><color>1 1 1 0.8</color></transparent>", 0.2f},
        {"<transparent><color>1 1 1 0.8</color></transparent>" + half, 0.6f},
        {"<transparent opaque='RGB_ZERO'><color>.5 .5 .5 1</color></transparent>" + half, 0.25f},
        {"<transparency></transparency><reflectivity><float>0.5</float></reflectivity>", 0},
    };
    for (const auto& [slots, transparency] : cases) {
        ASSERT_TRUE(Read(Document(Material("m", Element("constant", slots)) + Geometries(Triangles(1, "0 1 2", "m")))));
        EXPECT_NEAR(Snapshot().layer("g").transparency, transparency, kTolerance) << slots;
    }
}

TEST_F(ColladaReadTest, NormalsStayUprightUnderAnUnequalScale) {
    // Normals need the inverse scale. One with equal x and z becomes (1/4, 0, 1/3), which has the
    // length 5/12 and so ends as (0.6, 0, 0.8). The plain scale would give (0.8, 0, 0.6). The
    // normal input is listed before the vertex input, so offsets and not the order must decide.
    ASSERT_TRUE(Read(Document(Geometries(Triangles(1, "0 0 1 0 2 0", "", kNormalInput + kVertexInput)) +
                              Scene("<node><scale>4 1 3</scale>" + kInstance + "</node>"))));
    EXPECT_TRUE(Near(Snapshot().triangles.at(0)[0].normal, {0.6f, 0, 0.8f}));
}

TEST_F(ColladaReadTest, AMirroredInstanceKeepsItsFrontAndItsMapping) {
    const std::string quad = Element(
        "polylist", kVertexInput + kUvInput + kNormalInput + "<vcount>4</vcount><p>0 0 1 0 2 0 3 0</p>", "count=1");
    ASSERT_TRUE(Read(Document(Geometries(quad) + Scene("<node><scale>-1 1 1</scale>" + kInstance + "</node>"))));
    const LayerSnapshot layer = Snapshot().layer("g");
    // The mirror reverses the winding, so the reader has to turn the corners round to keep the
    // front at +z. The values of each corner must move with it, which the loop below checks.
    EXPECT_TRUE(Near(layer.facing(), {0, 0, 2}));
    for (const Triangle& triangle : layer.triangles) {
        for (const Corner& c : triangle) {
            // x was negated by the mirror, so -x gives back the x that the coordinate was made
            // from.
            EXPECT_EQ(c.uv, (Uv{float(-c.position[0]), float(c.position[1] / 4)}));
            EXPECT_TRUE(Near(c.normal, {-0.7071f, 0, 0.7071f}));
        }
    }
}

TEST_F(ColladaReadTest, TheNormalsTellHowAMirroredGroupIsWritten) {
    for (const bool afterTheMirror : {false, true}) {
        // The first order faces +z in the file and has to be turned after the mirror. The second
        // faces -z there, and the mirror alone brings it to +z. The normal, which has a positive
        // z, tells the two apart, so both end with the same front.
        const std::string corners = afterTheMirror ? "0 0 2 0 1 0" : "0 0 1 0 2 0";
        const std::string mirror = "<node><scale>1 -1 1</scale>";
        // The mirror stands on the outer node and the instance in the inner one, so the decision
        // must use the whole chain of transforms.
        ASSERT_TRUE(
            Read(Document(Geometries(Triangles(1, corners, "", kVertexInput + kNormalInput)) +
                          Scene(mirror + "<node><translate>0 0 5</translate>" + kInstance + "</node></node>"))));
        EXPECT_TRUE(Near(Snapshot().layer("g").facing(), {0, 0, 1})) << afterTheMirror;
        EXPECT_TRUE(Near(Snapshot().triangles.at(0)[0].normal, {0.7071f, 0, 0.7071f})) << afterTheMirror;
    }
}

TEST_F(ColladaReadTest, TrianglesAndPolygonsOfOneEffectAreOneMesh) {
    const std::string polygons = Element("polylist", kVertexInput + "<vcount>4</vcount><p>0 1 2 3</p>", "count=1");
    ASSERT_TRUE(Read(Document(Geometries(Triangles(1, "1 0 4") + polygons))));
    // One triangle and a quad of two make 3 faces in a single layer.
    EXPECT_EQ(Tsrn_FaceCount("g"), 3);
}

TEST_F(ColladaReadTest, PlainFacesOnTexturedOnesGoWithTheCleanUpOption) {
    // Declared outside the loop because the last document is read once more with the option
    // switched off.
    std::string text;
    // Exporters write the texture coordinates of plain faces too, and not always those of textured ones.
    for (const auto& [ofTextured, ofPlain] :
         {std::pair{kUvInput, std::string()}, {kUvInput, kUvInput}, {"", kUvInput}}) {
        // The image name has line breaks and blanks around it and an escaped ampersand inside.
        // Both must be resolved before the texture can match.
        text = Document(TexturedMaterial("t", "\n  R&amp;D/brick.jpg\n") +
                        Geometries(Triangles(2, "0 1 2 0 2 3", "t", kVertexInput + ofTextured) +
                                   Triangles(2, "1 0 2 0 1 4", "", kVertexInput + ofPlain)));
        ASSERT_TRUE(Read(text));
        EXPECT_THAT(Snapshot().layer("g-t").texture, EndsWith("R&D/brick.jpg"));
        EXPECT_EQ(Tsrn_FaceCount("g-t"), 2);
        EXPECT_EQ(Tsrn_FaceCount("g-1"), 1);
        // Of the two plain triangles, 1 0 2 lies on the textured 0 1 2 and goes. The height of 3
        // proves that 0 1 4 is the one that stays.
        EXPECT_EQ(Snapshot().layer("g-1").bounds().high[2], 3);
        EXPECT_TRUE(Snapshot().lines.empty());
    }

    Tsrn_WriteFlag(TSRN_OPTION_CLEANUP_REMOVE_DUPLICATE_FACES, 0);
    ASSERT_TRUE(Read(text));
    EXPECT_EQ(Tsrn_FaceCount("g-1"), 2);
}

TEST_F(ColladaReadTest, OnlyTheBacksOfTexturedFacesGo) {
    const auto plain = [](int count, const std::string& corners) { return Triangles(count, corners); };
    const auto textured = [](int count, const std::string& corners) {
        return Triangles(count, corners, "t", kVertexInput + kUvInput);
    };
    const auto quad = [](const std::string& corners, const std::string& attributes = "") {
        return Element("polylist", kVertexInput + "<vcount>4</vcount>" + Element("p", corners), "count=1" + attributes);
    };
    const std::string front = "0 1 2 ", back = "2 1 0 ", otherFront = "0 2 3 ", otherBack = "3 2 0 ";
    // Each row gives the groups, then the textured and the plain triangles that remain. A plain
    // face goes when a textured one on the same corners came before it; a plain face that comes
    // first stays. In the fourth row one of the plain front and back goes as well, so 3 become 2.
    const std::tuple<std::string, int, int> cases[] = {
        {textured(1, front) + plain(1, back), 1, 0},
        {plain(1, front) + textured(1, back), 1, 1},
        {plain(1, front) + textured(2, otherFront + back) + plain(1, otherBack), 2, 1},
        {plain(3, front + back + otherFront) + textured(1, otherBack), 1, 2},
        {plain(1, front) + textured(1, otherFront) + plain(1, otherBack), 1, 1},
        {quad("0 1 2 3", " material=t") + quad("3 2 1 0"), 2, 0},
        {quad("0 1 2 3", " material=t") + quad("0 3 2 1"), 2, 0},
        {quad("0 1 2 3") + quad("3 2 1 0", " material=t"), 2, 2},
    };
    for (const auto& [groups, texturedCount, plainCount] : cases) {
        ASSERT_TRUE(Read(Document(TexturedMaterial("t", "brick.jpg") + Geometries(groups))));
        int count = 0;
        for (const LayerSnapshot& layer : Snapshot().layers) {
            const int expected = layer.texture.empty() ? plainCount : texturedCount;
            EXPECT_EQ(std::ssize(layer.triangles), expected) << groups;
            count += expected;
        }
        // A layer that is missing is not visited by the loop. The sum catches that: it falls short
        // if a layer that should have faces is not there.
        EXPECT_EQ(count, texturedCount + plainCount) << groups;
    }
}

TEST_F(ColladaReadTest, APlainInstanceKeepsTheWallThatATexturedOneTouches) {
    const auto node = [](const std::string& material) {
        return Element("node",
                       "<instance_geometry url='#g'><bind_material><technique_common><instance_material "
                       "symbol='s' target='#" +
                           material + "'/></technique_common></bind_material></instance_geometry>");
    };
    // Both nodes place the same triangle at the same spot, once textured and once plain. The
    // clean-up must not reach from one instance to the other, so g_1, the second, keeps its face.
    ASSERT_TRUE(
        Read(Document(TexturedMaterial("t", "brick.jpg") + Material("p", "<lambert/>") +
                      Geometries(Triangles(1, "0 1 2", "s", kVertexInput + kUvInput)) + Scene(node("t") + node("p")))));
    EXPECT_EQ(Tsrn_FaceCount("g_1"), 1);
}

/// As SketchUp writes them: each wall is there twice, with its front first.
TEST_F(ColladaReadTest, ASolidOfFrontsAndBacksFacesOutwardOnceItsLayersAreJoined) {
    // The base has an area of 2 and the top a height of 3, so the volume is 2 * 3 / 3 = 2. Faces
    // that look inward count negatively: a solid made of the backs would give -2.
    constexpr double kVolume = 2;
    const std::string pyramid = "0 3 2 0 2 1 0 1 4 1 2 4 2 3 4 3 0 4";
    // Reversing the characters works because each index is one digit. It turns every triangle
    // over, as 3 0 4 at the end becomes 4 0 3 at the start.
    const std::string insideOut(pyramid.rbegin(), pyramid.rend());
    constexpr std::tuple<const char*, int, int> kFormats[] = {
        {"out.stl", TSRN_WRITE_STL_ASCII, TSRN_READ_STL},
        {"out.stl", TSRN_WRITE_STL_BINARY, TSRN_READ_STL},
        {"out.dae", TSRN_WRITE_COLLADA, TSRN_READ_COLLADA},
        {"out.lwo", TSRN_WRITE_LIGHTWAVE2, TSRN_READ_LIGHTWAVE},
        {"out.rwx", TSRN_WRITE_RENDERWARE, TSRN_READ_RENDERWARE},
        {"out.cob", TSRN_WRITE_TRUESPACE_BINARY, TSRN_READ_TRUESPACE},
        {"out.xgl", TSRN_WRITE_XGL, TSRN_READ_XGL}};
    Tsrn_WriteFlag(TSRN_OPTION_ASK_BEFORE_MERGE, 0);
    Tsrn_WriteFlag(TSRN_OPTION_COMBINE_LAYERS, 1);
    // The layers of the backs are the first by name.
    for (const auto& [front, back] : {std::pair("ID7", "ID12"), {"", "0"}}) {
        const std::string house = Document(Material("ID7", "<lambert/>") + Material(back, "<lambert/>") +
                                           Geometries(Triangles(6, pyramid, front) + Triangles(6, insideOut, back)));
        for (const int mode : {TSRN_MERGE_SELECTED, TSRN_MERGE_ALL, TSRN_MERGE_SAME_MATERIAL}) {
            // Read again for every mode, because merging changes the model.
            ASSERT_TRUE(Read(house));
            Tsrn_MergeObjects(mode);
            EXPECT_NEAR(Snapshot().volume(), kVolume, kTolerance) << front << " in mode " << mode;
        }
        for (const auto& [file, writeFormat, readFormat] : kFormats) {
            ASSERT_TRUE(Read(house));
            Tsrn_Write(writeFormat, Path(file).c_str(), 1);
            ASSERT_TRUE(Tsrn_Read(readFormat, Path(file).c_str(), 1)) << file;
            EXPECT_NEAR(Snapshot().volume(), kVolume, kTolerance) << front << " in " << file;
        }
    }
}

TEST_F(ColladaReadTest, CornersKeepTheirOwnVerticesWithoutMerging) {
    Tsrn_WriteFlag(TSRN_OPTION_CLEANUP_MERGE_VERTICES, 0);
    ASSERT_TRUE(Read(Document(Geometries(Triangles(2, "0 1 2 0 2 3")))));
    // The two triangles share an edge and have 4 different vertices, but with merging off each
    // corner keeps its own: 2 * 3 = 6.
    EXPECT_EQ(Snapshot().layer("g").meshVertexCount, 6);
}

TEST_F(ColladaReadTest, OnlyVersion14IsRead) {
    const std::string body = Geometries(Triangles(1, "0 1 2")) + "</COLLADA>";
    // Has no XML declaration and a line break after the tag's name, and must be accepted all the
    // same.
    EXPECT_TRUE(Read("<COLLADA\nversion=\"1.4.0\">" + body));
    EXPECT_FALSE(Read("<?xml version=\"1.0\"?><COLLADA version=\"1.5.0\">" + body));
}

TEST_F(ColladaReadTest, DeeplyNestedNodesFitTheStackOfAHostsThread) {
    std::string nodes = kInstance;
    // Deep nesting costs stack if nodes are read by recursion. A test thread with a large stack
    // would hide that, hence the small one below.
    for (int depth = 0; depth < 880; ++depth) nodes = "<node>" + nodes + "</node>";
    std::string path = WriteFile("in.dae", Document(Geometries(Triangles(1, "0 1 2")) + Scene(nodes)));
    // The plus turns the lambda into the plain function pointer that pthread_create takes. The
    // thread returns its argument for success and null for failure, since a void pointer is all it
    // can hand back.
    const auto read = +[](void* file) -> void* {
        return Tsrn_Read(TSRN_READ_COLLADA, static_cast<const char*>(file), 1) ? file : nullptr;
    };
    constexpr std::size_t kStackOfAJavaThread = 1 << 20;
    pthread_attr_t attributes;
    pthread_attr_init(&attributes);
    pthread_attr_setstacksize(&attributes, kStackOfAJavaThread);
    pthread_t thread{};
    void* result = nullptr;
    ASSERT_EQ(pthread_create(&thread, &attributes, read, path.data()), 0);
    // The thread reads the characters of path, so it has to end before path goes out of scope.
    // Joining also fills in result.
    pthread_join(thread, &result);
    pthread_attr_destroy(&attributes);
    EXPECT_TRUE(result);
}

TEST_F(ColladaReadTest, HostileDocumentsFailCleanly) {
    const std::string triangle = Geometries(Triangles(1, "0 1 2"));
    // Builds nodes that each instance the next one, copies times. With two copies the number of
    // instances doubles at every step, so 60 nodes stand for about 2 to the power of 60.
    const auto chain = [&](int length, int copies) {
        std::string nodes;
        for (int i = 0; i < length; ++i) {
            nodes += fmt::format("<node id='n{}'>", i);
            for (int copy = 0; copy < copies; ++copy) nodes += fmt::format("<instance_node url='#n{}'/>", i + 1);
            nodes += "</node>";
        }
        return Document(triangle + Element("library_nodes", nodes) + Scene("<node><instance_node url='#n0'/></node>"));
    };
    std::string nested;
    for (int i = 0; i < 50'000; ++i) nested += "<node>";
    const std::string whole = Document(Geometries(Triangles(1, "0 0 1 0 2 0", "", kVertexInput + kNormalInput)));

    // The first chain must be refused without being expanded, the second without a recursion
    // 50,000 levels deep.
    EXPECT_FALSE(Read(chain(60, 2)));
    EXPECT_FALSE(Read(chain(50'000, 1)));
    // The nodes are opened but not closed, so the nesting itself has to be limited.
    EXPECT_FALSE(Read(Document(triangle + Scene(nested))));
    // The count promises two billion triangles but three indices follow. Memory must not be set
    // aside on the strength of the count.
    EXPECT_FALSE(Read(Document(Geometries(Triangles(2'000'000'000, "0 1 2")))));
    // Cuts the text inside the list of indices, just before the last one, so every closing tag
    // after it is missing.
    EXPECT_FALSE(Read(whole.substr(0, whole.find("0</p>"))));
    // Indices outside the vertices do not make the read fail. The bounds show that the corners
    // left in the model lie within the real geometry.
    ASSERT_TRUE(Read(Document(Geometries(Triangles(2, "-7 1 2 2000000000 2 3")))));
    EXPECT_TRUE(HasBounds(Snapshot(), {0, 0, 0}, {1, 2, 0}));
}

}  // namespace
}  // namespace tsrn::test
