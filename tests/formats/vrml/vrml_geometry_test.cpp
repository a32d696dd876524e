// The geometry nodes, and the images that come inside a world.
#include "vrml_read_test.h"

namespace tsrn::test {
namespace {

using testing::ElementsAre;
using testing::SizeIs;

const std::string kTextured = R"(texture ImageTexture { url "a.png" } )";
// Points 0 to 3 are a rectangle of 4 by 2. Point 4 lies far off, so a stray use of it shows in the
// bounds, and point 5 stands off the plane. A VRML point (x, y, z) is loaded as (x, -z, y), so the
// rectangle reaches from (0, 0, 0) to (4, 0, 2) in the model.
const std::string kSquare = "coord Coordinate { point [ 0 0 0, 4 0 0, 4 2 0, 0 2 0, 9 9 9, 0 0 1 ] } ";

template <class Check>
void ForEachCorner(const Geometry& geometry, Check check) {
    // Without this, a model that came out empty would pass any check on its corners.
    ASSERT_FALSE(geometry.triangles.empty());
    for (const Triangle& triangle : geometry.triangles) std::ranges::for_each(triangle, check);
}

TEST_F(VrmlReadTest, SolidsAreClosedAndFaceOutward) {
    // The round shapes have 24 sides by default. A cone has 24 side and 24 bottom faces on 24 rim
    // points, a tip and a centre, which makes 48 faces and 26 vertices. Volumes are those of the
    // faceted bodies: a 24-gon of radius 1 has area 3.106, so the cone gets 3.11 and not pi. The
    // last spine is sqrt(9 + 16 + 144) = 13 long, and 13 * 4 = 52.
    const struct {
        const char* node;
        std::size_t faces;
        int vertices;
        double volume;
    } cases[] = {{"Box { size 4 2 6 }", 12, 8, 48},
                 {"Cone { height 3 }", 48, 26, 3.11},
                 {"Cylinder { radius 2 }", 96, 50, 24.85},
                 {"Sphere {}", 288, 146, 4.01},
                 {"Extrusion {}", 12, 8, 4},
                 {"Extrusion { crossSection [ 0 0, 0 1, 1 0, 0 0 ] spine [ 0 0 0, 0 -2 0 ] }", 8, 6, 1},
                 {"Extrusion { spine [ 0 0 0, 3 4 12 ] }", 12, 8, 52}};
    for (const auto& [node, faces, vertices, volume] : cases) {
        SCOPED_TRACE(node);
        const ModelSnapshot model = LoadGeometry(node);
        EXPECT_THAT(model.triangles, SizeIs(faces));
        EXPECT_EQ(model.layers.at(0).meshVertexCount, vertices);
        EXPECT_NEAR(model.volume(), volume, 0.03);
        // The area vectors of a closed surface add up to zero, so a missing or reversed face shows
        // here even if the volume is close.
        EXPECT_TRUE(Near(model.facing(), {0, 0, 0}));
    }
}

TEST_F(VrmlReadTest, OptionsAndPartsDecideThePrimitivesFaces) {
    Tsrn_WriteFlag(67, 2);
    Tsrn_WriteFlag(68, 4);
    Tsrn_WriteFlag(69, 5);
    // With 2 in option 67 a sphere has 8 * 2 * 2 = 32 faces, with 4 in option 68 a cone has 4 + 4,
    // and with 5 in option 69 a cylinder has 5 * 4. A cone with both parts switched off is built
    // whole. The last row leaves just the top lid of 5 faces and shows that 0 is read as FALSE.
    const std::pair<const char*, std::size_t> cases[] = {{"Sphere {}", 32},
                                                         {"Cone {}", 8},
                                                         {"Cone { side FALSE bottom FALSE }", 8},
                                                         {"Cylinder {}", 20},
                                                         {"Cylinder { side FALSE bottom 0 }", 5}};
    for (const auto& [node, faces] : cases) EXPECT_THAT(LoadGeometry(node).triangles, SizeIs(faces)) << node;
    EXPECT_FLOAT_EQ(MaterialOf("Object").smoothingAngle, 0.3f);

    // At 0 the sphere becomes a cube of edge 2 * radius, so 4 * 4 * 4 = 64.
    Tsrn_WriteFlag(67, 0);
    EXPECT_NEAR(LoadGeometry("Sphere { radius 2 }").volume(), 64, kTolerance);
    // The number still fits an int, but 8 times its square exceeds even 64 bits. The read has to
    // give up and return 0.
    Tsrn_WriteFlag(67, 2'000'000'000);
    EXPECT_EQ(Read(kVersion1 + std::string("Sphere {}")), 0);
}

TEST_F(VrmlReadTest, TexturesWrapPrimitivesFromTheBack) {
    for (const char* node : {"Cylinder { top FALSE bottom FALSE }", "Cone { bottom FALSE }", "Sphere {}"}) {
        SCOPED_TRACE(node);
        for (const Triangle& triangle : LoadGeometry(node, kTextured).triangles) {
            for (const auto& [position, uv, normal, color] : triangle) {
                // Points on the axis, such as a pole or the tip of a cone, have no angle to
                // compare.
                if (std::hypot(position[0], position[1]) < kTolerance) continue;
                // The angle is counted from the front, which is -y in the model: there atan2 gives
                // 0 and u is 0.5, and at +x it gives a quarter turn and u is 0.75. Straight
                // behind, atan2 may give either end of its range and u may be 0 or 1, so a
                // difference of a whole turn is allowed there.
                EXPECT_NEAR(std::atan2(position[0], -position[1]) / (2 * std::numbers::pi), uv[0] - 0.5,
                            std::abs(position[0]) < kTolerance && position[1] > 0 ? 1.01 : kTolerance);
                // A triangle at the seam must not run back across the whole image, for example
                // from u 0.96 to 0 where 1 is meant.
                EXPECT_LE(std::abs(uv[0] - triangle[1].uv[0]), 0.51);
            }
        }
    }
    // The centre is added before scaling and taken off after it, and a scale of 0 counts as 1. The
    // left edge of the front has u 0, which becomes (0 + 0.5) * 2 - 0.5 = 0.5, and this equals x +
    // 1.5 at x = -1. In v the centre cancels out.
    const std::string moved = kTextured + "textureTransform TextureTransform { scale 2 0 center .5 .5 }";
    for (const Triangle& triangle : LoadGeometry("Box {}", moved).triangles) {
        // Just the front of the box, whose normal is -y in the model, is compared.
        if (triangle[0].normal[1] > -0.9) continue;
        for (const Corner& c : triangle)
            EXPECT_TRUE(Near(c.uv, Uv{float(c.position[0] + 1.5), float(c.position[2] + 1) / 2}));
    }
}

TEST_F(VrmlReadTest, FaceSetRunsAreCleaned) {
    // In turn: a last run needs no -1; a repeated first corner is dropped, and runs without three
    // different corners give nothing; of two faces back to back one stays; index 77 is skipped for
    // want of such a point, and any negative number ends a run.
    const std::pair<const char*, std::size_t> cases[] = {
        {"0 1 2 3", 2}, {"0 1 2 0 -1 4 4 4 -1 -1 1 2", 1}, {"0 1 2 3 -1 3 2 1 0", 2}, {"0 1 77 2 -5", 1}};
    for (const auto& [indices, faces] : cases) {
        const ModelSnapshot model = LoadGeometry("IndexedFaceSet { " + kSquare + "coordIndex [ " + indices + " ] }");
        EXPECT_THAT(model.triangles, SizeIs(faces)) << indices;
        EXPECT_TRUE(HasBounds(model, {0, 0, 0}, {4, 0, 2}));
    }
}

TEST_F(VrmlReadTest, IndicesMayBeHexadecimal) {
    const std::string node =
        "IndexedFaceSet { coord Coordinate { point [ 0 0 0 1 0 0 1 2 0 ] } coordIndex [ 0x0 0X1 2 ] }";
    EXPECT_TRUE(HasBounds(LoadGeometry(node), {0, 0, 0}, {1, 0, 2}));
}

TEST_F(VrmlReadTest, AFaceSetWithoutTextureCoordinatesIsMappedAlongItsLongestSides) {
    ForEachCorner(
        LoadGeometry("IndexedFaceSet { " + kSquare + "coordIndex [ 0 1 2 3 -1 0 1 5 ] }", kTextured),
        [](const Corner& c) { EXPECT_TRUE(Near(c.uv, Uv{float(c.position[0] / 4), float(c.position[2] / 4)})); });
}

TEST_F(VrmlReadTest, Version1FaceSetsShareTextureCoordinatesButNotIndices) {
    const ModelSnapshot model = Load1(R"(Separator { ShapeHints { vertexOrdering CLOCKWISE }
        Coordinate3 { point [ 0 0 0, 1 0 0, 0 1 0 ] } TextureCoordinate2 { point [ 0 0, 1 0, 0 1 ] }
        Texture2Transform { translation 1 0 } DEF A IndexedFaceSet { coordIndex [ 0 1 2 ] textureCoordIndex [ 2 1 0 ] }
        DEF B IndexedFaceSet { coordIndex [ 0 1 2 ] } })");
    // Each triangle has area 0.5, and the clockwise order turns both to +y.
    EXPECT_TRUE(Near(model.facing(), {0, 1, 0}));
    // B names no textureCoordIndex, so it must take its own coordIndex and not the reversed list
    // of A. The translation adds 1 to u.
    ForEachCorner(model.layer("B"),
                  [](const Corner& c) { EXPECT_EQ(c.uv, (Uv{float(c.position[0] + 1), float(c.position[2])})); });
}

TEST_F(VrmlReadTest, NormalsKeepTheirSideAndStaySquareToTheSurface) {
    // Normals need the inverse of the scale: (1, 0, 2) becomes (1, 0, 2 / 2), or (.707, -.707, 0)
    // in the model, where scaling it like a point would give (1, 0, 4). Indices 5 and -3 name no
    // vector, and their corners get the same normal as the first one.
    const ModelSnapshot model = Load2("Transform { scale 1 1 2 children Shape { geometry IndexedFaceSet { " + kSquare +
                                      "coordIndex [ 0 1 2 ] ccw FALSE normal Normal { vector [ 0 0 1, 1 0 2 ] }"
                                      "normalIndex [ 1 5 -3 ] } } }");
    // The face is turned to +y by ccw FALSE, yet the normals below keep the side they were given.
    EXPECT_TRUE(Near(model.facing(), {0, 4, 0}));
    ForEachCorner(model, [](const Corner& c) { EXPECT_TRUE(Near(c.normal, Direction{.70711f, -.70711f, 0})); });
}

TEST_F(VrmlReadTest, FaceColorsBecomeLayersAlsoInCopies) {
    // The run 4 4 is dropped but still uses up its colour, white. If it did not, the face 0 2 3
    // would turn white instead of green.
    const std::string faces = "IndexedFaceSet { " + kSquare +
                              "coordIndex [ 0 1 2 -1 4 4 -1 0 2 3 -1 0 1 5 ] solid FALSE "
                              "color Color { color [ 1 0 0, 1 1 1, 0 1 0, 0 0 1 ] } colorPerVertex FALSE ";
    const ModelSnapshot model = Load2("DEF S Shape { geometry " + faces + "} } USE S");
    std::map<Color, double> areas;
    for (const LayerSnapshot& layer : model.layers) {
        // Three colours in two copies make six layers, so each sum joins two of them: the red
        // triangle of area 4 counts as 8, and the blue one of area 2 as 4.
        areas[layer.diffuse] += layer.area();
        EXPECT_TRUE(MaterialOf(layer.name).doubleSided);
    }
    EXPECT_THAT(model.layers, SizeIs(6));
    EXPECT_EQ(areas, (std::map<Color, double>{{{1, 0, 0}, 8}, {{0, 1, 0}, 8}, {{0, 0, 1}, 4}}));
    // Here too the dropped run takes its entry, the 0. The remaining faces all have colour 2, so
    // they stay together in one layer.
    EXPECT_EQ(LoadGeometry(faces + "colorIndex [ 2 0 2 2 ] }").layer("Object").diffuse, (Color{0, 1, 0}));
}

TEST_F(VrmlReadTest, CornerColors) {
    // Colour follows the point and not the order in the run: (0, 0) is black, (4, 0) red and (4,
    // 2) yellow, although the run begins at point 2. The 7 is limited to 1, and the emissive white
    // of the material must not be mixed in.
    const auto expectColorOfPlace = [](const Corner& c) {
        EXPECT_EQ(c.color, (ColorAlpha{float(c.position[0] / 4), float(c.position[2] / 2), 0, 1}));
    };
    ForEachCorner(LoadGeometry("IndexedFaceSet { " + kSquare +
                                   "coordIndex [ 2 0 1 ] color Color { color [ 0 0 0, 7 0 0, 1 1 0 ] } }",
                               "material Material { emissiveColor 1 1 1 }"),
                  expectColorOfPlace);
    // In version 1 the colours come from the list in the material, again by the index of the
    // point.
    ForEachCorner(
        Load1("Material { emissiveColor [ 0 0 0, 1 0 0, 1 1 0 ] } Coordinate3 { point [ 0 0 0, 4 0 0, 4 2 0 ] }"
              "IndexedFaceSet { coordIndex [ 2 0 1 ] }"),
        expectColorOfPlace);
}

TEST_F(VrmlReadTest, LinesAndPoints) {
    // The runs give the segments 0-1, 1-2 and 3-5; index 99 is left out.
    EXPECT_THAT(LoadGeometry("IndexedLineSet { " + kSquare + "coordIndex [ 0 1 2 -1 3 5 99 ] }").lines, SizeIs(3));
    EXPECT_THAT(LoadGeometry("PointSet { " + kSquare + "color Color { color 1 0 0 } }").points, SizeIs(6));
    // The set has one colour for six points. Red is pen 1.
    EXPECT_EQ(state().model().dxfDataList.first()->cloudColors[0].pen, 1);

    const ModelSnapshot model =
        Load1(R"(Coordinate3 { point [ 0 0 0, 1 2 3, 4 5 6 ] } PointSet { startIndex 1 numPoints 1 }
        Material { emissiveColor 1.5 -.2 .5 } DEF L IndexedLineSet { coordIndex [ 2 0 ] })");
    // startIndex 1 skips the first point and numPoints 1 stops before the third. Colour parts
    // outside 0 to 1 are cut off, as the next line shows.
    EXPECT_THAT(model.points, ElementsAre(Point{1, -3, 2}));
    EXPECT_EQ(model.layer("L").diffuse, (Color{1, 0, .5}));
}

TEST_F(VrmlReadTest, LinesAndPointsShowTheirEmissiveColorUnlessItIsBlack) {
    // The second row gives no emissive colour, so the diffuse one is shown. In the third, emissive
    // red wins over a diffuse colour that is given as black.
    const std::tuple<std::string, Color, int> cases[] = {{"emissiveColor 1 1 0", {1, 1, 0}, 2},
                                                         {"diffuseColor 0 0 1", {0, 0, 1}, 5},
                                                         {"diffuseColor 0 0 0 emissiveColor 1 0 0", {1, 0, 0}, 1}};
    for (const auto& [fields, color, pen] : cases) {
        const std::string material = "Material { " + fields + " } ";
        const ModelSnapshot models[] = {
            LoadGeometry("IndexedLineSet { " + kSquare + "coordIndex [ 0 1 ] }", "material " + material),
            LoadGeometry("PointSet { " + kSquare + "}", "material " + material),
            Load1(material + "Coordinate3 { point [ 0 0 0, 1 0 0 ] } IndexedLineSet { coordIndex [ 0 1 ] }"),
            Load1(material + "Coordinate3 { point [ 0 0 0, 1 0 0 ] } PointSet {}")};
        for (const ModelSnapshot& model : models) EXPECT_EQ(model.layer("Object").diffuse, color) << fields;
        // MaterialOf looks at the current model, so this pen belongs to the last of the four.
        EXPECT_EQ(MaterialOf("Object").pen, pen);
    }
}

TEST_F(VrmlReadTest, AVersion1FaceSetIsOneSidedOnlyIfItsHintsSaySo) {
    // Both an order and SOLID are needed, and a solid of unknown order stays two-sided. A second
    // ShapeHints replaces the first as a whole, so setting just creaseAngle puts order and type
    // back to their defaults. Hints inside a Separator end with it.
    const std::pair<std::string, bool> cases[] = {
        {"", false},
        {"ShapeHints { vertexOrdering COUNTERCLOCKWISE }", false},
        {"ShapeHints { shapeType SOLID }", false},
        {"ShapeHints { vertexOrdering UNKNOWN_ORDERING shapeType SOLID }", false},
        {"ShapeHints { vertexOrdering CLOCKWISE shapeType SOLID }", true},
        {"ShapeHints { vertexOrdering COUNTERCLOCKWISE shapeType SOLID }", true},
        {"ShapeHints { vertexOrdering CLOCKWISE shapeType SOLID } ShapeHints { creaseAngle 1 }", false},
        {"Separator { ShapeHints { vertexOrdering CLOCKWISE shapeType SOLID } }", false},
    };
    for (const auto& [hints, oneSided] : cases) {
        Load1("Coordinate3 { point [ 0 0 0, 1 0 0, 0 1 0 ] } " + hints +
              " Separator { DEF Face IndexedFaceSet { coordIndex [ 0 1 2 ] } DEF Solid Cube {} }");
        EXPECT_EQ(MaterialOf("Face").doubleSided, !oneSided) << hints;
        // The cube has an outside of its own and pays no heed to the hints.
        EXPECT_FALSE(MaterialOf("Solid").doubleSided);
    }
}

TEST_F(VrmlReadTest, ElevationGridsFaceUpAndKeepTheirTextureCoordinates) {
    // The rows are 2 apart, and the second is 10 higher. As its y is -2 in the model, every height
    // is x - 5 * y. The given coordinates equal the default ones, so both rounds expect the same u
    // and v.
    const std::string grid = "ElevationGrid { xDimension 3 zDimension 2 zSpacing 2 height [ 0 1 2 10 11 12 ] ";
    for (const char* given : {"", "texCoord TextureCoordinate { point [ 0 0, .5 0, 1 0, 0 1, .5 1, 1 1 ] }"}) {
        const ModelSnapshot model = LoadGeometry(grid + given + "}", kTextured);
        // The z part is the area seen from above, 2 * 2 = 4, whatever the slope.
        EXPECT_NEAR(model.facing()[2], 4, kTolerance);
        ForEachCorner(model, [](const Corner& c) {
            EXPECT_EQ(c.position[2], c.position[0] - 5 * c.position[1]);
            EXPECT_EQ(c.uv, (Uv{float(c.position[0] / 2), float(-c.position[1] / 2)}));
        });
    }
    ForEachCorner(LoadGeometry(grid + "}", kTextured + "textureTransform TextureTransform { scale 4 2 }"),
                  [](const Corner& c) { EXPECT_EQ(c.uv, (Uv{float(c.position[0] * 2), float(-c.position[1])})); });
    // A negative spacing mirrors the grid, but it must still face up.
    EXPECT_NEAR(LoadGeometry(grid + "xSpacing -1 }").facing()[2], 4, kTolerance);
    EXPECT_NEAR(LoadGeometry(grid + "ccw FALSE }").facing()[2], -4, kTolerance);
    // The grid would need 3 * 3 = 9 heights and has six.
    EXPECT_EQ(Read(kVersion2 + ("Shape { geometry " + grid + "zDimension 3 } }")), 0);
}

TEST_F(VrmlReadTest, AnOpenExtrusionFacesAsItsCrossSectionRuns) {
    // Three walls of the default box with both lids, about its centre.
    const std::string spine = "Extrusion { spine [ 0 -1 0, 0 1 0 ] crossSection ";
    const std::pair<const char*, double> cases[] = {{"[ 1 1, 1 -1, -1 -1, -1 1 ]", 1},
                                                    {"[ 1 1, 1 -1, -1 -1, -1 1 ] ccw FALSE", -1},
                                                    {"[ -1 1, -1 -1, 1 -1, 1 1 ]", -1},
                                                    {"[ -1 1, -1 -1, 1 -1, 1 1 ] ccw FALSE", 1}};
    for (const auto& [fields, outward] : cases)
        EXPECT_NEAR(LoadGeometry(spine + fields + " }").volume(), outward * 8 * 5 / 6, kTolerance) << fields;
}

TEST_F(VrmlReadTest, ATextureGoesAcrossAndAlongAnExtrusion) {
    const std::string box = "Extrusion { crossSection [ 2 1, 2 -1, -2 -1, -2 1, 2 1 ] spine [ 0 0 0, 0 2 0, 0 3 0 ] }";
    // The walls of the box, by the u that its corners have at their right and left ends.
    std::set<std::pair<float, float>> walls;
    // Each wall has a quarter of u although the walls are 4 and 2 wide, and v is 0.5 at height 2
    // of 3. The image is spread by the count of points, not by length.
    for (const Triangle& triangle : LoadGeometry(box, kTextured).triangles) {
        const bool isWall = std::abs(triangle[0].normal[2]) < 0.5;
        const auto [low, high] = std::ranges::minmax(triangle, {}, [](const Corner& c) { return c.uv[0]; });
        // Each wall has four triangles, and the set joins their equal pairs into one.
        if (isWall) walls.insert({low.uv[0], high.uv[0]});
        for (const auto& [position, uv, normal, color] : triangle) {
            // A cap is scaled by its longer side, 4, in both directions and centred on 0.5.
            const Uv onCap{float(position[0] / 4 + 0.5), float(0.5 - position[1] / 4)};
            const float v = position[2] == 0 ? 0 : position[2] == 2 ? 0.5f : 1;
            EXPECT_TRUE(Near(uv, isWall ? Uv{uv[0], v} : onCap));
        }
    }
    EXPECT_THAT(walls, ElementsAre(std::pair(0, .25f), std::pair(.25f, .5f), std::pair(.5f, .75f), std::pair(.75f, 1)));

    const std::string sheet = "Extrusion { crossSection [ 0 0, 1 0, 2 0 ] beginCap FALSE endCap FALSE }";
    ForEachCorner(LoadGeometry(sheet, kTextured + "textureTransform TextureTransform { scale 2 3 }"),
                  [](const Corner& c) { EXPECT_EQ(c.uv, (Uv{float(c.position[0]), float(c.position[2] * 3)})); });
}

TEST_F(VrmlReadTest, ExtrusionsFollowTheirSpine) {
    EXPECT_TRUE(
        HasBounds(LoadGeometry("Extrusion { spine [ 0 0 0, 0 1 0, 0 2 0 ] scale 3 1 orientation 0 1 0 1.5707963 }"),
                  {-1, -3, 0}, {1, 3, 2}));
    EXPECT_GT(LoadGeometry("Extrusion { beginCap FALSE endCap FALSE }").volume(), 0);

    const std::string elbow = "Extrusion { spine [ 0 0 0, 0 5 0, 9 5 0 ] }";
    // A bend cut at half the angle keeps the full volume, 4 * (5 + 9) = 56, and reaches the outer
    // corner at x = -1 and z = 6. Without the option the bend falls short of that.
    EXPECT_LT(LoadGeometry(elbow).volume(), 55);
    Tsrn_WriteFlag(TSRN_OPTION_VRML_MITRED_EXTRUSIONS, 1);
    const ModelSnapshot mitred = LoadGeometry(elbow);
    EXPECT_NEAR(mitred.volume(), 56, kTolerance);
    EXPECT_TRUE(HasBounds(mitred, {-1, -1, 0}, {9, 1, 6}));
}

TEST_F(VrmlReadTest, TwoBoxesThatShareTheirPointsKeepAWallEach) {
    // The wall 1 4 10 7 is listed twice, once each way round. Faces back to back are reduced to
    // one elsewhere, but here each closes its own box, so all 12 * 2 triangles must stay.
    const ModelSnapshot model = LoadGeometry(
        "IndexedFaceSet { coord Coordinate { point [ 0 0 0, 1 0 0, 2 0 0, 0 1 0, 1 1 0, 2 1 0, "
        "0 0 1, 1 0 1, 2 0 1, 0 1 1, 1 1 1, 2 1 1 ] } coordIndex [ "
        "0 3 4 1 -1 6 7 10 9 -1 0 1 7 6 -1 3 9 10 4 -1 0 6 9 3 -1 1 4 10 7 -1 "
        "1 4 5 2 -1 7 8 11 10 -1 1 2 8 7 -1 4 10 11 5 -1 1 7 10 4 -1 2 5 11 8 ] }");
    EXPECT_EQ(model.triangles.size(), 24u);
    EXPECT_NEAR(model.volume(), 2, kTolerance);
}

TEST_F(VrmlReadTest, AnExtrusionThatEndsWhereItBeganHasNoCapsInside) {
    std::string spine;
    for (int point = 0; point <= 16; ++point) {
        // The remainder makes point 16 exactly equal to point 0, with no rounding of the full
        // angle between them.
        const double angle = point % 16 * std::numbers::pi / 8;
        spine += fmt::format("{} {} 3, ", 9 * std::cos(angle), 9 * std::sin(angle));
    }
    EXPECT_GT(LoadGeometry("Extrusion { spine [ " + spine + " ] }").volume(), 200);
    // Lids at the joint would be walls inside the ring.
    EXPECT_EQ(Tsrn_Check_For_Watertight_Meshes(), TSRN_MESHES_CLOSED);
}

TEST_F(VrmlReadTest, ASpineMayRepeatItsPointsAndRunBack) {
    // Where a point repeats, the section changes its size on the spot, which makes a flat step
    // without volume. The first body is thus the full 2 * 2 * 1. The second turns back by 0.5 with
    // a section of 1 by 1 and hollows out 0.5.
    const std::pair<std::string, double> cases[] = {
        {"spine [ 0 0 0, 0 0 0, 0 1 0, 0 1 0 ] scale [ 0.5 0.5, 1 1, 1 1, 0.5 0.5 ]", 4},
        {"spine [ 0 0 0, 0 1 0, 0 1 0, 0 0.5 0 ] scale [ 1 1, 1 1, 0.5 0.5, 0.5 0.5 ]", 4 - 0.5},
    };
    for (const auto& [fields, volume] : cases)
        EXPECT_NEAR(LoadGeometry("Extrusion { " + fields + " }").volume(), volume, kTolerance) << fields;
}

TEST_F(VrmlReadTest, PixelTexturesBecomeEmbeddedImages) {
    const ModelSnapshot model = Load2(R"(
        DEF A Shape { geometry Box {} appearance Appearance { texture PixelTexture { image 1 2 3 0xFF0000 65280 } } }
        DEF B Shape { geometry Box {} appearance Appearance { texture PixelTexture { image 1 1 2 0x80FF } } })");
    EXPECT_THAT(model.layer("B").texture, testing::EndsWith("uv_image_2.png"));
    const auto pixel = [](const char* name, int row) {
        const PixelColor color =
            state().model().embeddedImages.FindEmbeddedImage(name, ".png")->bitmap.GetPixel(0, row);
        return std::array<int, 3>{color.red, color.green, color.blue};
    };
    // The file lists pixels from the bottom row up and the bitmap counts from the top, so the
    // first value, red, is row 1. The second, 65280, is 0x00FF00.
    EXPECT_THAT(pixel("uv_image_1", 1), ElementsAre(255, 0, 0));
    EXPECT_THAT(pixel("uv_image_1", 0), ElementsAre(0, 255, 0));
    // With two components, 0x80 is the grey and 0xFF the opacity.
    EXPECT_THAT(pixel("uv_image_2", 0), ElementsAre(128, 128, 128));
}

TEST_F(VrmlReadTest, BodiesThatTouchAtALargePolygonKeepItBoth) {
    // Two prisms on a pentagon, one on top of the other, share points 5 to 9.
    std::string points, faces = "4 3 2 1 0 -1 5 6 7 8 9 -1 9 8 7 6 5 -1 10 11 12 13 14 -1";
    for (const int z : {0, 1, 2}) {
        for (const char* corner : {"0 0", "2 0", "3 1", "1 3", "0 2"}) points += fmt::format("{} {} ", corner, z);
    }
    for (int corner = 0; corner < 10; ++corner) {
        // The last corner of each pentagon goes back to its first: 4 to 0 and 9 to 5.
        const int next = corner % 5 == 4 ? corner - 4 : corner + 1;
        faces += fmt::format(" {} {} {} {} -1", corner, next, next + 5, corner + 5);
    }
    const ModelSnapshot model = LoadGeometry(
        fmt::format("IndexedFaceSet {{ coord Coordinate {{ point [ {} ] }} coordIndex [ {} ] }}", points, faces));
    // Each of the four pentagons gives three triangles, and each of the ten walls two. The
    // pentagon has area 6.
    EXPECT_THAT(model.triangles, SizeIs(4 * 3 + 10 * 2));
    EXPECT_NEAR(model.volume(), 2 * 6, kTolerance);
}

TEST_F(VrmlReadTest, TextIsBuiltOnlyOnRequest) {
    const std::string text = R"(Text { string [ "H" "H" ] fontStyle FontStyle { size 2 spacing 1.5 justify "END" } })";
    EXPECT_EQ(Read(kVersion2 + ("Shape { geometry " + text + " }")), 0);

    Tsrn_WriteFlag(TSRN_OPTION_VRML_TEXT_MODE, 1);
    const ModelSnapshot flat = LoadGeometry(text);
    ASSERT_THAT(flat.layers, SizeIs(1));
    // All letters face the front, which is -y in the model.
    EXPECT_NEAR(flat.facing()[1], -flat.area(), kTolerance);
    // The second line lies size * spacing = 2 * 1.5 = 3 lower, and an H does not reach below its
    // line.
    EXPECT_NEAR(flat.bounds().low[2], -3, kTolerance);
    // END puts the right edge at 0, save for the small gap beside the letter.
    EXPECT_NEAR(flat.bounds().high[0], 0, 0.3);
    EXPECT_NEAR(flat.area(), 2 * LoadGeometry(R"(Text { string "H" fontStyle FontStyle { size 2 } })").area(),
                kTolerance);

    // Coordinates are divided by the size before the scale: u is x / 2 * 4, and v is z / 2 * 2.
    ForEachCorner(LoadGeometry(text, kTextured + "textureTransform TextureTransform { scale 4 2 }"),
                  [](const Corner& c) { EXPECT_TRUE(Near(c.uv, Uv{float(c.position[0] * 2), float(c.position[2])})); });

    // From right to left, a character keeps its bytes in their order.
    const auto setLeftward = [&](const std::string& letters) {
        return LoadGeometry("Text { string \"" + letters + "\" fontStyle FontStyle { leftToRight FALSE } }");
    };
    // Both spellings mean the same three letters, in UTF-8 and as single bytes. Reversing bytes
    // instead of characters would break the first.
    EXPECT_TRUE(SameGeometry(setLeftward("T\xC3\xBCr"), setLeftward("T\xFCr")));

    Tsrn_WriteFlag(TSRN_OPTION_VRML_TEXT_MODE, 2);
    EXPECT_GT(LoadGeometry(text).volume(), 0);
}

}  // namespace
}  // namespace tsrn::test
