/*
 * Reads small drawings written as lines of groups and compares the model with lengths, areas,
 * volumes and corners worked out by hand. Most tests go through Read, which wraps blocks and
 * entities in their sections; those that need layer tables, damaged files or a refusal build the
 * drawing themselves and call ReadDrawing. Direction is tested by sign: facing gives the way that
 * flat parts look, and a volume is positive when the faces of a body look outwards. Options set
 * with Tsrn_WriteFlag apply to the readings that follow, so their order within a test matters.
 */
#include "core/state.h"
#include "dxf_test.h"
#include "formats/dxf/dxf_engine.h"
#include "support/scripted_user.h"

namespace tsrn::test {
namespace {

using testing::ElementsAre;
using testing::UnorderedElementsAre;

class DxfReading : public DxfTest {};

// Runs from the origin to 1, 0, 0, as coordinates that are not given are zero.
constexpr std::string_view kUnitLine = "0 LINE 8 A 11 1 ";

bool HasCorner(const Geometry& geometry, const Point& point) {
    const auto isThere = [&](const Point& other) { return static_cast<bool>(Near(other, point)); };
    return std::ranges::any_of(geometry.lines, [&](const Line& line) { return std::ranges::any_of(line, isThere); }) ||
           std::ranges::any_of(geometry.triangles, [&](const Triangle& triangle) {
               return std::ranges::any_of(triangle, isThere, &Corner::position);
           });
}

TEST_F(DxfReading, ReadsEachBasicEntityWithAnyLineEnd) {
    // Several parts must leave no trace: SECTION as a mere value in CLASSES, the HATCH and the
    // SPLINE, the line hidden by 60 1, and the LINE in OBJECTS. In the polyface -2 still means
    // vertex 2, and the face with vertex 7 is dropped because there are four vertices.
    const std::string drawing =
        "999 comment " + Section("CLASSES", "0 CLASS 1 SECTION") +
        Section("ENTITIES",
                "0 3DFACE 8 Face 10 0 11 2 12 2 22 1 0 HATCH 8 Other 10 5 0 SPLINE 8 Other 10 5 "
                "0 POLYLINE 8 Polyface 70 64 71 4 72 2 0 VERTEX 70 192 0 VERTEX 10 1 70 192 0 VERTEX 10 1 20 3 70 192 "
                "0 VERTEX 20 3 70 192 0 VERTEX 70 128 71 1 72 -2 73 3 74 4 0 VERTEX 70 128 71 1 72 2 73 7 0 SEQEND "
                "0 LINE 8 Line 10 1 20 2 11 4 21 5 38 6 0 LINE 8 Line 60 1 11 9 0 POINT 8 Point 10 7 20 8 30 9 " +
                    Polyline("70 16 71 2 72 3", {{0, 0, 1}, {1, 0, 1}, {2, 0, 1}, {0, 2, 1}, {1, 2, 1}, {2, 2, 1}})) +
        Section("OBJECTS", "0 DICTIONARY 0 LINE 8 Other 11 1");
    for (const char* lineEnd : {"\n", "\r", "\r\n"}) {
        const std::string file = AsFile(drawing, lineEnd);
        ASSERT_EQ(Tsrn_BufferRead(TSRN_READ_DXF, 1, file.data(), static_cast<int>(file.size())), 1);
        const ModelSnapshot model = Snapshot();
        EXPECT_THAT(model.names(), ElementsAre("A", "Face", "Line", "Point", "Polyface"));
        EXPECT_EQ(model.layer("Face").triangles.size(), 1u);
        EXPECT_TRUE(Near(model.layer("Face").facing(), {0, 0, 1}));
        EXPECT_TRUE(Near(model.layer("Polyface").facing(), {0, 0, 3}));
        EXPECT_TRUE(Near(model.layer("A").facing(), {0, 0, 4}));
        EXPECT_TRUE(SameGeometry(model.layer("Line"), {.lines = {{{{1, 2, 6}, {4, 5, 6}}}}}));
        EXPECT_THAT(model.points, ElementsAre(Point{7, 8, 9}));
    }
}

TEST_F(DxfReading, KeepsWhatIsIntactAndNeedsEntities) {
    // Blocks alone are no drawing: nothing places them without ENTITIES.
    EXPECT_EQ(ReadDrawing(Section("HEADER", "9 $ACADVER 1 AC1009") + Section("BLOCKS", Block("B", kUnitLine))), 0);
    const ScriptedUser user;
    EXPECT_EQ(ReadDrawing(Section("ENTITIES", "0 3DSOLID 8 A")), 0);
    // Opens the in.dxf that ReadDrawing has just written. This way shows a message, while the call
    // before it stays silent.
    g_TsrnBase->ReadFile(Path("in.dxf"));
    EXPECT_THAT(user.messages, ElementsAre(testing::HasSubstr("ACIS entities that are NOT converted")));
    // The file stops without a further group 0 after the second line, so one line is kept. With no
    // group 8 its layer is UNKNOWN.
    const std::string cut = "0\nSECTION\n2\nENTITIES\n0\nLINE\n11\n1\n0\nLINE\n21\n1\n";
    ASSERT_EQ(Tsrn_Read(TSRN_READ_DXF, WriteFile("cut.dxf", cut).c_str(), 1), 1);
    EXPECT_EQ(Snapshot().layer("UNKNOWN").lines.size(), 1u);
    EXPECT_EQ(Read("0 LWPOLYLINE 90 2 10 0 20 0 10 1 20 0").layer("UNKNOWN").lines.size(), 1u);
}

TEST_F(DxfReading, ADrawingIsConvertedEvenWhenXyzWasAskedFor) {
    ASSERT_EQ(ReadDrawing(Section("ENTITIES", kUnitLine), TSRN_READ_XYZ), 1);
    EXPECT_EQ(Snapshot().lines.size(), 1u);
}

TEST_F(DxfReading, LeavesOutWhatOnlyGuidesAPolyline) {
    // Three vertices of the frame, then three of the curve, each with the flags given. The frame
    // peaks at y = 4 and the curve at y = 2, so the arch shows which of them was drawn.
    const auto curve = [](int flags, int frame, int curve) {
        return fmt::format(
            "0 POLYLINE 70 {} 0 VERTEX 70 {} 0 VERTEX 10 2 20 4 70 {} 0 VERTEX 10 4 70 {} "
            "0 VERTEX 70 {} 0 VERTEX 10 2 20 2 70 {} 0 VERTEX 10 4 70 {} 0 SEQEND ",
            flags, frame, frame, frame, curve, curve, curve);
    };
    const Geometry arch{.lines = {{{{0, 0, 0}, {2, 2, 0}}}, {{{2, 2, 0}, {4, 0, 0}}}}};
    EXPECT_TRUE(SameGeometry(Read(curve(4, 16, 8)), arch));
    EXPECT_TRUE(SameGeometry(Read(curve(12, 48, 40)), arch)) << "in space";
    EXPECT_TRUE(SameGeometry(Read("0 LWPOLYLINE 10 0 20 0 10 2 20 2 10 4 20 0"), arch)) << "no count";

    const std::string edge = "0 VERTEX 70 128 71 2 72 3 ";
    EXPECT_EQ(Read("0 POLYLINE 70 64 0 VERTEX 10 9 70 192 0 VERTEX 70 192 0 VERTEX 10 1 70 192 0 VERTEX 20 1 70 192 " +
                   edge + "0 VERTEX 70 128 71 2 72 3 73 4 0 SEQEND")
                  .triangles.size(),
              1u);
}

TEST_F(DxfReading, APolyfaceMayNameMoreThan32767Vertices) {
    // In 16 bits 40000 would turn negative and 70000 would wrap round. Vertex 70000 lies at 69999,
    // 1, so the bounds show that it was found in spite of the minus sign, which concerns only the
    // edge.
    std::string mesh = "0 POLYLINE 8 A 70 64 ";
    for (int vertex = 0; vertex < 70000; ++vertex)
        mesh += fmt::format("0 VERTEX 10 {} 20 {} 70 192 ", vertex, vertex % 2);
    EXPECT_TRUE(HasBounds(Read(mesh + "0 VERTEX 70 128 71 1 72 40000 73 -70000 0 SEQEND"), {0, 0, 0}, {69999, 1, 0}));
}

TEST_F(DxfReading, CurvesGetTheirSegments) {
    // A full circle has 32 segments of 11.25 degrees. An arc of 45.9 degrees gets four, the 20
    // degrees from 350 to 10 get four as well, and 90 degrees get eight. A normal of 0, 0, -1
    // reverses x and z, so the centre 5, 0, 1 lands at -5, 0, -1; a normal of zero length counts
    // as upright. A bulge of 1 is a half circle to the right of the line, -1 one to the left. The
    // vertex at 99 is beyond the count of two and is dropped.
    const std::tuple<std::string, std::size_t, Point> cases[] = {
        {"0 CIRCLE 8 A 10 1 20 1 40 2", 32, {1, 3, 0}},
        {"0 CIRCLE 8 A 10 5 30 1 40 2 230 -1", 32, {-7, 0, -1}},
        {"0 CIRCLE 8 A 10 5 40 2 210 0 220 0 230 0", 32, {7, 0, 0}},
        {"0 ARC 8 A 40 1 50 0 51 45.9", 4, {1, 0, 0}},
        {"0 ARC 8 A 40 1 50 350 51 10", 4, {1, 0, 0}},
        {"0 ARC 8 A 40 1 50 0 51 90", 8, {0, 1, 0}},
        {"0 ELLIPSE 8 A 11 2 40 0.5 42 6.283185307 230 -1", 32, {0, -1, 0}},
        {"0 ELLIPSE 8 A 11 1 21 1 31 1 40 1 42 3.14159265 210 1 220 -1", 16, {-0.70711, -0.70711, 1.41421}},
        {"0 LWPOLYLINE 8 A 90 2 10 0 20 0 42 1 10 10 20 0", 16, {5, -5, 0}},
        {"0 LWPOLYLINE 8 A 90 2 38 3 10 0 20 0 42 -1 10 10 20 0 10 99 20 99", 16, {5, 5, 3}},
        {"0 LWPOLYLINE 8 A 90 2 70 1 10 0 20 0 42 1 10 10 20 0 42 1", 32, {5, 5, 0}},
        {"0 LWPOLYLINE 8 A 90 3 43 0 10 0 20 0 10 10 20 0 10 10 20 10", 2, {10, 0, 0}},
        {Polyline("70 1 30 7", {{0, 0, 0}, {1, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 0, 0}}), 3, {1, 1, 7}}};
    for (const auto& [entity, lines, corner] : cases) {
        const ModelSnapshot model = Read(entity);
        EXPECT_EQ(model.lines.size(), lines) << entity;
        EXPECT_TRUE(model.triangles.empty()) << entity;
        EXPECT_TRUE(HasCorner(model, corner)) << entity;
    }
}

TEST_F(DxfReading, WidePolylinesAreMitredAndFaceUp) {
    // A width of 2 puts the borders 1 to each side, so the mitre at 10, 0 has its corners at 11,
    // -1 and 9, 1. The area is length times width, 20 × 2 = 40.
    const ModelSnapshot corner = Read(Polyline("40 2 41 2", {{0, 0, 0}, {10, 0, 0}, {10, 10, 0}}));
    EXPECT_TRUE(HasCorner(corner, {11, -1, 0}) && HasCorner(corner, {9, 1, 0}));
    EXPECT_TRUE(Near(corner.facing(), {0, 0, 40}));
    EXPECT_TRUE(
        Near(Read(Polyline("70 1 40 2 41 2", {{0, 0, 0}, {0, 9, 0}, {9, 9, 0}, {9, 0, 0}})).facing(), {0, 0, 72}));

    // The closing turn asks for a mitre of the straight joint before it.
    EXPECT_TRUE(HasBounds(Read(Polyline("70 1 40 0.01 41 0.01", {{50, 50, 0}, {70, 50, 0}, {70, 70, 0}, {60, 60, 0}})),
                          {50, 50, 0}, {70, 70, 0}, 0.1));

    // The first part has no width and stays a line; the second narrows from 2 to 0 over a length
    // of 3, an area of 3.
    const ModelSnapshot arrow = Read("0 LWPOLYLINE 8 A 90 3 10 0 20 0 10 5 20 0 40 2 41 0 10 8 20 0");
    EXPECT_NEAR(arrow.area(), 3, kTolerance);
    EXPECT_TRUE(HasCorner({.lines = arrow.lines}, {0, 0, 0}));
}

TEST_F(DxfReading, AThicknessMakesBodiesThatFaceOutwards) {
    const std::vector<Point> corner{{0, 0, 0}, {10, 0, 0}, {10, 10, 0}};
    // Faces that looked inwards would make the volume negative, so the sign is tested too, also
    // for a negative thickness. SOLID and TRACE give their last two corners crosswise: the first
    // case is a unit square 2 high. The mitred corner has 40 × 3 = 120.
    const std::pair<std::string, double> cases[] = {{"0 SOLID 8 A 39 2 11 1 22 1 13 1 23 1", 2},
                                                    {"0 TRACE 8 A 39 -2 21 1 12 1 13 1 23 1 210 1", 2},
                                                    {"0 SOLID 8 A 39 2 11 1 22 1", 1},
                                                    {Polyline("39 3 40 2 41 2", corner), 120},
                                                    {Polyline("39 -3 40 2 41 2", corner), 120},
                                                    // A wall without its lids has two thirds of the volume.
                                                    {Polyline("39 3 70 1", {{0, 0, 0}, {10, 0, 0}, {5, 10, 0}}), 100},
                                                    {Polyline("39 -3 70 1", {{0, 0, 0}, {5, 10, 0}, {10, 0, 0}}), 100}};
    for (const auto& [entity, volume] : cases) EXPECT_NEAR(Read(entity).volume(), volume, kTolerance) << entity;
    const ModelSnapshot wall = Read(Polyline("39 3 70 1 40 0 41 0", {{0, 0, 0}, {10, 0, 0}, {5, 10, 0}}));
    EXPECT_NEAR(wall.volume(), 100, kTolerance);
    EXPECT_TRUE(wall.lines.empty());
    EXPECT_EQ(Read("0 CIRCLE 8 A 40 2 39 5").triangles.size(), 64u);
    // The length of the normal counts for a line: a thickness of 1 along 0, 0, 2 reaches z = 2.
    EXPECT_TRUE(HasBounds(Read("0 LINE 8 A 11 1 39 1 230 2"), {0, 0, 0}, {1, 0, 2}));
    EXPECT_TRUE(Near(Read("0 SOLID 8 A 21 1 12 1 13 1 23 1").facing(), {0, 0, 1}));
}

TEST_F(DxfReading, AClosedThickPolylineIsARingWithoutAWallInIt) {
    // The inner border of the last one is a point.
    const std::pair<std::string, double> rings[] = {
        {Polyline("39 2 70 1 40 1 41 1", {{0, 0, 0}, {10, 0, 0}, {10, 6, 0}, {0, 6, 0}}), 32},
        {"0 LWPOLYLINE 8 A 90 2 39 2 70 1 43 1 10 1e6 20 -3e6 42 1 10 1000004 20 -3e6 42 1", 12.49},
        {"0 LWPOLYLINE 8 A 90 2 39 2 70 1 43 2 10 -1 20 0 42 -1 10 1 20 0 42 -1", 12.49},
    };
    for (const auto& [entity, area] : rings) {
        // Two bulges make a circle of 32 segments, whose area is 3.1214 r² rather than π r². With
        // radius 2 and width 1 the ring has 3.1214 × (2.5² - 1.5²) = 12.49. The factor 2 is the
        // thickness.
        EXPECT_NEAR(Read(entity).volume(), 2 * area, 0.03) << entity;
        EXPECT_EQ(Tsrn_Check_For_Watertight_Meshes(), TSRN_MESHES_CLOSED) << entity;
        EXPECT_EQ(Tsrn_2DEdgeCount("A"), 0) << entity;
    }
}

TEST_F(DxfReading, ABodyOfRowsAndColumnsFacesOutwardWhicheverWayTheyRun) {
    // Four rows around an octahedron, and around a pyramid without its base.
    for (const auto& [lowest, volume] : {std::pair{-1, 4.0 / 3}, {0, 2.0 / 3}}) {
        // A smoothed mesh has a further flag.
        for (const auto& [turn, flags] : {std::pair{1, 17}, {-1, 17}, {1, 21}}) {
            std::string mesh = fmt::format("0 POLYLINE 8 A 70 {} 71 4 72 3 ", flags);
            for (int row = 0; row < 4; ++row) {
                // The rows stand at 1, 0, then 0, 1, then -1, 0, then 0, -1; turn = -1 goes round
                // the other way. Flag 1 joins the last row to the first. The octahedron is two
                // pyramids of base 2 and height 1, together 4/3.
                const int x = (row == 0) - (row == 2);
                const int y = turn * ((row == 1) - (row == 3));
                for (const Point& p : {Point{0, 0, 1}, Point{1.0 * x, 1.0 * y, 0}, Point{0, 0, 1.0 * lowest}})
                    mesh += fmt::format("0 VERTEX 10 {} 20 {} 30 {} 70 64 ", p[0], p[1], p[2]);
            }
            EXPECT_NEAR(Read(mesh + "0 SEQEND").volume(), volume, kTolerance) << lowest << ' ' << turn << ' ' << flags;
        }
    }
}

TEST_F(DxfReading, NoSingleFaceDecidesWhichWayAnEntityLooks) {
    // The count of 5 is more than the two or three vertices that follow it below, and the entity
    // is still read.
    const std::string path = "0 LWPOLYLINE 8 A 90 5 ";
    const std::pair<std::string, double> shapes[] = {
        {path + "10 0 20 0 40 0 41 2 10 10 20 0", 10},
        {path + "10 0 20 0 40 2 41 0 10 10 20 0", 10},
        {path + "10 0 20 0 40 0 41 0 10 5 20 0 40 2 41 0 10 8 20 0", 3},
        {path + "70 1 43 2 10 -1 20 0 42 -1 10 1 20 0 42 -1", 12.49},
        {path + "70 1 43 2 10 -1 20 0 42 1 10 1 20 0 42 1", 12.49},
        {"0 SOLID 8 A 11 2 22 2 13 2 23 2", 4},
        {"0 SOLID 8 A 21 2 12 2 13 2 23 2", 4},
        {"0 SOLID 8 A 11 2 22 2 23 2", 2},
        // The first corners coincide, lie on a line, or turn against the rest.
        {"0 SOLID 8 A 22 2 13 2 23 2", 2},
        {"0 SOLID 8 A 12 2 22 2 23 2", 2},
        {"0 TRACE 8 A 11 1 12 -1 23 2", 2},
        {"0 TRACE 8 A 11 1 12 -1 23 -2", 2},
        {"0 SOLID 8 A 20 1 11 2 12 -2 23 3", 4},
        {"0 SOLID 8 A 10 2 21 1 22 3 13 -2", 4},
    };
    for (const auto& [entity, area] : shapes) {
        // The facing follows the entity's own normal, up or down, in whatever order the corners
        // run. With a thickness there is a body instead, whose volume is positive either way.
        for (const int up : {1, -1}) {
            const std::string directed = fmt::format("{} 230 {}", entity, up);
            EXPECT_TRUE(Near(Read(directed).facing(), {0, 0, up * area}, 0.01)) << directed;
            EXPECT_NEAR(Snapshot().area(), area, 0.01) << directed;
            for (const char* thickness : {" 39 3", " 39 -3"})
                EXPECT_NEAR(Read(directed + thickness).volume(), 3 * area, 0.03) << directed << thickness;
        }
    }
}

TEST_F(DxfReading, WallsLookOutward) {
    // Seen from the origin on its floor, a wall holds two thirds of its volume.
    const std::pair<std::string, double> walls[] = {
        {"0 CIRCLE 8 A 40 2", 12.49},
        {"0 ARC 8 A 40 2 50 0 51 180", 6.24},
        {"0 LWPOLYLINE 8 A 90 5 70 1 10 0 20 0 42 1 10 0 20 0 10 0 20 2 10 2 20 2 10 2 20 0", 4},
        {"0 LWPOLYLINE 8 A 90 5 70 1 10 0 20 0 42 1 10 0 20 0 10 2 20 0 10 2 20 2 10 0 20 2", 4},
        {"0 LWPOLYLINE 8 A 90 5 10 0 20 0 42 1 10 0 20 0 10 0 20 2 10 2 20 2 10 2 20 0", 4},
        {"0 LWPOLYLINE 8 A 90 5 10 0 20 0 42 1 10 0 20 0 10 2 20 0 10 2 20 2 10 0 20 2", 4},
    };
    // The factor 2 is two thirds of the thickness 3. The polylines start with an arc between two
    // equal points, which has no direction of its own and must not decide for the other sides.
    for (const auto& [entity, area] : walls) {
        for (const char* more : {" 39 3", " 39 -3", " 39 3 230 -1", " 39 -3 210 1 230 0"})
            EXPECT_NEAR(Read(entity + more).volume(), 2 * area, 0.03) << entity << more;
    }
}

TEST_F(DxfReading, MirroredTextFacesAsPlainTextDoes) {
    const std::string text = "0 TEXT 8 A 1 Lo 40 2";
    // Mode 1 gives flat letters, which facing checks, and mode 2 solid ones, which the volume
    // checks. Mirroring reverses the order of the corners, so they have to be turned back for the
    // faces to look the same way.
    for (const int mode : {1, 2}) {
        Tsrn_WriteFlag(TSRN_OPTION_DXF_TEXT_MODE, mode);
        const ModelSnapshot plain = Read(text);
        for (const char* mirror : {" 71 2", " 71 4", " 71 6", " 41 -1"}) {
            EXPECT_NEAR(Read(text + mirror).volume(), plain.volume(), kTolerance) << mirror;
            EXPECT_TRUE(Near(Snapshot().facing(), plain.facing())) << mirror;
        }
    }
}

TEST_F(DxfReading, NestedBlocksLandWhereTheirInsertsPutThem) {
    // The point 2, 1, 5 less the base 1, 1 is 1, 0, 5. Middle scales it to 2, 0, 5, turns it to 0,
    // 2, 5 and moves it to 10, 2, 5; Outer lifts it to z = 6. The last insert repeats it in two
    // columns 5 apart and three rows 7 apart, and its downward normal reverses x and z: -10, 2, -6
    // comes first. Block names match in either letter case, the first Inner wins, and an insert of
    // an unknown block is passed over.
    const std::string blocks = Block("Outer", "0 INSERT 8 0 2 middle 30 1 0 INSERT 2 Missing") +
                               Block("Middle", "0 INSERT 8 0 2 Inner 10 10 41 2 42 3 50 90") +
                               Block("Inner", "0 POINT 8 0 10 2 20 1 30 5 0 LINE 8 Own 11 1", "10 1 20 1") +
                               Block("INNER", "0 POINT 8 Second");
    const ModelSnapshot model = Read("0 INSERT 8 Placed 2 Outer 70 2 71 3 44 5 45 7 230 -1", blocks);
    EXPECT_THAT(model.names(), ElementsAre("Own", "Placed"));
    Geometry expected;
    for (const double y : {2, 9, 16}) expected.points.insert(expected.points.end(), {{-10, y, -6}, {-15, y, -6}});
    EXPECT_TRUE(SameGeometry(model.layer("Placed"), expected));
}

TEST_F(DxfReading, HostileBlocksEndQuickly) {
    // A and B insert each other, and B also itself. An insert of a block that is already being
    // drawn is skipped, so each point comes once.
    EXPECT_EQ(Read("0 INSERT 8 A 2 A",
                   Block("A", "0 POINT 0 INSERT 2 B 10 1") + Block("B", "0 POINT 0 INSERT 2 A 10 1 0 INSERT 2 B"))
                  .points.size(),
              2u);
    // 65535 × 65535 is more than four thousand million copies, and the mesh below claims as many
    // vertices. Both are refused instead of being built.
    const std::string bomb = Block("A", kUnitLine) + Block("B", "0 INSERT 2 A 70 65535 71 65535");
    EXPECT_EQ(ReadDrawing(Section("BLOCKS", bomb) + Section("ENTITIES", "0 INSERT 8 A 2 B")), 0);
    EXPECT_EQ(ReadDrawing(Section("ENTITIES", Polyline("70 16 71 65535 72 65535", {{1, 1, 1}}))), 0);

    // Blocks nested 20000 deep are still drawn, so the depth must not exhaust the stack.
    std::string deep = Block("B20000", kUnitLine);
    for (int level = 0; level < 20000; ++level)
        deep += Block(fmt::format("B{}", level), fmt::format("0 INSERT 2 B{}", level + 1));
    EXPECT_EQ(Read("0 INSERT 8 A 2 B0", deep).lines.size(), 1u);
}

TEST_F(DxfReading, SectionsMayRepeat) {
    std::string drawing = Section("BLOCKS", Block("B0", "0 POINT 8 A"));
    constexpr int kRepeats = 10000;
    for (int number = 1; number <= kRepeats; ++number) {
        // Each block shifts the one before it by 1, so the insert of B5 puts its point at x = 5.
        // To do so it has to find the blocks of earlier sections.
        drawing += Section("BLOCKS", Block(fmt::format("B{}", number), fmt::format("0 INSERT 2 B{} 10 1", number - 1)));
        drawing += Section("ENTITIES", fmt::format("0 INSERT 2 B{}", number));
    }
    ASSERT_EQ(ReadDrawing(drawing), 1);
    EXPECT_TRUE(HasBounds(Snapshot(), {1, 0, 0}, {kRepeats, 0, 0}));
}

TEST_F(DxfReading, LayersKeepTheirStateAndAreSplitByPen) {
    // Layer names match in either letter case, and the dot becomes a dash. Flag 70 1 freezes a
    // layer, a negative 62 switches it off but still gives its pen, and 62 256 takes the pen of
    // the layer.
    const std::string drawing =
        Section("TABLES",
                "0 TABLE 2 LAYER 0 LAYER 2 Frozen 70 1 62 5 0 LAYER 2 FROZEN 70 1 62 5 0 LAYER 2 O.ff 62 -3 0 ENDTAB") +
        Section("ENTITIES",
                "0 POINT 8 frozen 62 256 0 POINT 8 O.ff 0 POINT 8 One 62 4 0 POINT 8 WALL 62 1 0 POINT 8 WALL 62 3");
    ASSERT_EQ(ReadDrawing(drawing), 1);
    EXPECT_EQ(Tsrn_GetLayerOutputFlag("Frozen") + Tsrn_GetLayerOutputFlag("O-ff"), 0);

    Tsrn_WriteFlag(TSRN_OPTION_DXF_KEEP_HIDDEN_LAYERS, 1);
    ASSERT_EQ(ReadDrawing(drawing), 1);
    EXPECT_EQ(Tsrn_GetLayerOutputFlag("Frozen"), 1);
    const ModelSnapshot model = Snapshot();
    // WALL holds two pens and is split; One holds a single pen and keeps its name.
    EXPECT_THAT(model.names(), UnorderedElementsAre("Frozen", "O-ff", "One", "WALL_001", "WALL_003"));
    EXPECT_THAT((std::array{model.layer("Frozen").pen, model.layer("O-ff").pen, model.layer("One").pen}),
                ElementsAre(5, 3, 4));
    EXPECT_TRUE(Near(model.layer("WALL_003").diffuse, {0, 1, 0}));

    Tsrn_WriteFlag(TSRN_OPTION_DXF_SPLIT_LAYERS_BY_PEN, 0);
    ASSERT_EQ(ReadDrawing(drawing), 1);
    EXPECT_EQ(Snapshot().layer("WALL").points.size(), 2u);
}

TEST_F(DxfReading, TheSheetCountsOnlyWhereTheModelShowsNothing) {
    const std::string layers = Section("TABLES", "0 TABLE 2 LAYER 0 LAYER 2 Off 62 -1 0 ENDTAB");
    const std::string blocks =
        Section("BLOCKS", Block("Title", "0 LINE 8 0 67 1 11 180") + Block("Empty", "0 TEXT 1 H"));
    // 67 1 puts an entity on the sheet, which lies near the origin and far from the house, so the
    // bounds below would show a part of it that was read by mistake.
    const std::string sheet =
        "0 VIEWPORT 8 Sheet 67 1 0 LINE 8 Sheet 67 1 11 841 21 594 " + Polyline("67 1", {{0, 0, 0}, {9, 0, 0}}) +
        "0 INSERT 8 Sheet 67 1 66 1 2 Title 0 ATTRIB 8 Sheet 40 1 1 H 0 SEQEND 67 1 0 TEXT 8 Sheet 67 1 40 1 1 H ";
    const auto read = [&](const std::string& entities) {
        EXPECT_EQ(ReadDrawing(layers + blocks + Section("ENTITIES", entities)), 1) << entities;
        return Snapshot();
    };
    const std::string text = "0 TEXT 8 Note 40 1 1 H ";
    const std::string house = "0 LINE 8 House 10 482025 20 5456188 11 482035 21 5456196 ";
    for (const int textMode : {0, 1}) {
        Tsrn_WriteFlag(TSRN_OPTION_DXF_TEXT_MODE, textMode);
        for (const std::string& entities : {sheet + house, house + sheet}) {
            EXPECT_THAT(read(entities).names(), ElementsAre("House")) << textMode;
            EXPECT_TRUE(HasBounds(Snapshot(), {482025, 5456188, 0}, {482035, 5456196, 0}));
        }
        // Nothing of these can be seen: no entity at all, a hidden line, a hidden insert, and a
        // kind that is not read. So the sheet is read instead.
        for (const char* unseen : {"", "0 LINE 8 House 60 1 11 1", "0 INSERT 8 House 2 Empty 60 1", "0 SPLINE 8 House"})
            EXPECT_THAT(read(sheet + unseen).names(), ElementsAre("A", "Sheet")) << textMode << unseen;
        // A text is something to show only where texts are drawn, so mode 0 falls back to the
        // sheet.
        EXPECT_EQ(read(text + sheet).names().front(), textMode ? "Note" : "A");
        // A line on a layer that is off does not keep the sheet out, but it is read along with it.
        EXPECT_THAT(read("0 LINE 8 Off 11 1 " + sheet).names(), ElementsAre("A", "Off", "Sheet")) << textMode;
    }
}

TEST_F(DxfReading, AFrozenLayerHidesAllThatItInserts) {
    const std::string drawing =
        Section("TABLES", "0 TABLE 2 LAYER 0 LAYER 2 Frozen 70 1 0 LAYER 2 Off 62 -1 0 ENDTAB") +
        Section("BLOCKS", Block("B", "0 POINT 8 0 0 POINT 8 Own 10 1") + Block("Outer", "0 INSERT 8 Own 2 B")) +
        Section("ENTITIES", "0 INSERT 8 Frozen 2 Outer 0 INSERT 8 Off 2 B 20 1");
    ASSERT_EQ(ReadDrawing(drawing), 1);
    // Both points of B, reached through Outer and an insert on Own, end on Frozen. A layer that is
    // off is milder: the point at 1, 1 on Own, which was inserted on Off, stays on Own.
    EXPECT_EQ(Snapshot().layer("Frozen").points.size(), 2u);
    EXPECT_THAT(Snapshot().layer("Own").points, ElementsAre(Point{1, 1, 0}));

    Tsrn_WriteFlag(TSRN_OPTION_DXF_KEEP_HIDDEN_LAYERS, 1);
    ASSERT_EQ(ReadDrawing(drawing), 1);
    EXPECT_EQ(Snapshot().layer("Own").points.size(), 3u);
}

TEST_F(DxfReading, AnInsertOnLayerZeroOfABlockIsNotFrozenWithThatLayer) {
    // Layer 0 in a block stands for the layer of the insert, here Wall, so the frozen state of
    // layer 0 itself does not apply.
    ASSERT_EQ(ReadDrawing(
                  Section("TABLES", "0 TABLE 2 LAYER 0 LAYER 2 0 70 1 0 ENDTAB") +
                  Section("BLOCKS", Block("B", "0 POINT 8 0 0 POINT 8 Own 10 1") + Block("Outer", "0 INSERT 8 0 2 B")) +
                  Section("ENTITIES", "0 INSERT 8 Wall 2 Outer")),
              1);
    EXPECT_EQ(Snapshot().layer("Wall").points.size(), 1u);
    EXPECT_EQ(Snapshot().layer("Own").points.size(), 1u);
}

TEST_F(DxfReading, ABlockTakesTheColourOfItsInsertWhereItSaysSo) {
    // A colour of 0 takes that of the insert; 256 or none takes that of the layer. In the first
    // chair 0 passes through both inserts to 62 1 and gives A_001, while in the second it meets 62
    // 5 and gives A_005. The two points by layer in each chair stay on A.
    const std::string chair =
        Block("Chair", "0 POINT 8 0 62 0 0 POINT 8 0 10 1 0 POINT 8 0 10 2 62 256 0 POINT 8 0 10 3 62 3");
    const std::string row = Block("Row", "0 INSERT 8 0 2 Chair 62 0 0 INSERT 8 0 2 Chair 62 5 20 1");
    const ModelSnapshot model = Read("0 INSERT 8 A 2 Row 62 1 0 INSERT 8 B 2 Row", chair + row);
    EXPECT_THAT(model.layer("A_001").points, ElementsAre(Point{0, 0, 0}));
    EXPECT_THAT(model.layer("A_005").points, ElementsAre(Point{0, 1, 0}));
    EXPECT_EQ(model.layer("A").points.size(), 4u);
    // This insert has no colour, so the point with 0 in the first chair is by layer as well: 1 + 4
    // = 5.
    EXPECT_EQ(model.layer("B").points.size(), 5u);

    const std::string layers = "0 TABLE 2 LAYER 0 LAYER 2 Red 62 1 0 LAYER 2 Green 62 3 0 ENDTAB";
    const std::string sign = Block("Sign", "0 POINT 8 Green 62 0 0 POINT 8 Green 10 1");
    ASSERT_EQ(
        ReadDrawing(Section("TABLES", layers) + Section("BLOCKS", sign) + Section("ENTITIES", "0 INSERT 8 Red 2 Sign")),
        1);
    // The point lies on Green but asks for the colour of its insert, which is by layer on Red,
    // hence pen 1.
    EXPECT_THAT(Snapshot().layer("Green_001").points, ElementsAre(Point{0, 0, 0}));

    // What an insert on the floating layer draws by layer has the colour of the layer that it comes to.
    const std::string nested = Block("Outer", "0 INSERT 8 0 2 Middle 20 1 0 INSERT 8 0 2 Middle 62 5") +
                               Block("Middle", "0 INSERT 8 0 2 Sign 0 INSERT 8 0 2 Sign 10 5 62 0") + sign;
    ASSERT_EQ(ReadDrawing(Section("TABLES", layers) + Section("BLOCKS", nested) +
                          Section("ENTITIES", "0 INSERT 8 Red 2 Outer 62 6")),
              1);
    EXPECT_THAT(Snapshot().layer("Green_001").points,
                UnorderedElementsAre(Point{0, 0, 0}, Point{0, 1, 0}, Point{5, 1, 0}));
    // The second Middle has 62 5, which reaches the Sign that asks for the colour of its insert,
    // the one at x = 5.
    EXPECT_THAT(Snapshot().layer("Green_005").points, ElementsAre(Point{5, 0, 0}));
}

TEST_F(DxfReading, TextsAndDimensionsFollowTheTextOption) {
    const std::string text = "0 TEXT 8 A 10 10 20 20 40 2 50 90 1 HH ";
    const std::string picture = Block("*D1", "0 LINE 8 0 11 1 0 POINT 8 0");
    EXPECT_EQ(ReadDrawing(Section("BLOCKS", picture) + Section("ENTITIES", text + "0 DIMENSION 8 A 2 *D1")), 0);

    Tsrn_WriteFlag(TSRN_OPTION_DXF_TEXT_MODE, 1);
    for (const char* kind : {"TEXT", "ATTDEF", "ATTRIB", "MTEXT"})
        EXPECT_EQ(ReadDrawing(Section("ENTITIES", fmt::format("0 {} 8 A 60 1 1 H", kind))), 0) << kind;
    EXPECT_THAT(Read("0 DIMENSION 8 A 2 *D1 12 5", picture).points, ElementsAre(Point{5, 0, 0}));
    // A text 2 high that is turned by 90 degrees runs upwards from 10, 20, and its letters reach
    // back to x = 8.
    const Bounds flat = Read(text).bounds();
    EXPECT_TRUE(Near(flat.low, {8, 20, 0}, 0.3)) << "capitals are as high as the text";
    EXPECT_TRUE(Near(flat.high, {10, 24.4, 0}, 0.5));
    EXPECT_NEAR(flat.high[0] - flat.low[0], 2, 0.01);
    EXPECT_EQ(flat.low[2], flat.high[2]);
    // The same quarter turn in other ways: 1.57 in radians, -270 in degrees, or a direction along
    // y. A direction of length zero gives way to the angle, and the code \A1; is not drawn as
    // letters.
    for (const char* turned : {"50 1.5707963267948966 1 \\A1;HH", "50 -270 1 HH", "21 3 1 HH", "21 1 50 1.57 1 HH",
                               "11 0 21 0 31 0 50 -270 1 HH"})
        EXPECT_TRUE(HasBounds(Read(fmt::format("0 MTEXT 8 A 10 10 20 20 40 2 {}", turned)), flat.low, flat.high))
            << turned;
    EXPECT_TRUE(HasBounds(Read("0 MTEXT 8 A 10 10 20 20 40 2 1 HH 11 1 220 -1 230 0"), {flat.low[1] - 10, 20, 0},
                          {flat.high[1] - 10, 20, 2}))
        << "on a wall";
    // Groups after 101 belong to the embedded object and must not replace the text's own place and
    // height.
    EXPECT_TRUE(HasBounds(Read(text + "101 Embedded 10 1 20 0 40 99"), flat.low, flat.high));
    // 71 2 runs the text backwards, here downwards from 20, and 41 0.5 halves its length.
    EXPECT_NEAR(Read(text + "71 2 41 0.5").bounds().low[1], 20 - (flat.high[1] - 20) / 2, kTolerance);

    const std::string label = Block("B", "0 ATTDEF 40 1 1 H 0 ATTDEF 70 2 40 1 10 50 1 H");
    EXPECT_TRUE(
        HasBounds(Read("0 INSERT 2 B 66 1 0 ATTRIB 70 1 40 1 10 -50 1 H 0 ATTRIB 40 1 10 50 1 H 0 SEQEND", label),
                  {50, 0, 0}, {51, 1, 0}, 0.3))
        << "definitions and hidden attributes are not drawn";

    Tsrn_WriteFlag(TSRN_OPTION_DXF_TEXT_MODE, 2);
    EXPECT_GT(Read(text).volume(), 0);
}

TEST_F(DxfReading, LettersMayBeInUtf8OrSpelledByTheirNumbers) {
    Tsrn_WriteFlag(TSRN_OPTION_DXF_TEXT_MODE, 1);
    for (const char* kind : {"TEXT", "MTEXT"}) {
        const std::string text = fmt::format("0 {} 8 A 40 1 1 ", kind);
        // The same letter as two bytes of UTF-8 or by its number must look like the single byte
        // FC. In these literals r ends the escape, as it is no hexadecimal digit.
        for (const char* door : {"T\xC3\xBCr", "T\\U+00FCr"})
            EXPECT_TRUE(SameGeometry(Read(text + door), Read(text + "T\xFCr"))) << kind << door;
        // The widths of L, and of L with a stroke, are alike.
        EXPECT_NEAR(Read(text + "\xC5\x81H").bounds().high[0], Read(text + "LH").bounds().high[0], 0.05) << kind;
    }
}

TEST_F(DxfReading, APointCloudHoldsOnlyPointsOnOneLayer) {
    // In order: a line among the points, a second layer, and no points at all.
    for (const char* entities : {"0 POINT 8 A 0 LINE 8 A 11 1", "0 POINT 8 A 0 POINT 8 B", "0 SPLINE 8 A"})
        EXPECT_EQ(ReadDrawing(Section("ENTITIES", entities), TSRN_READ_DXF_POINT_CLOUD), 0) << entities;
}

TEST_F(DxfReading, InExtrusionModeClosedOutlinesAreKeptApartAndMarked) {
    tag_OBJECT_DATA& model = g_TsrnBase->model();
    model.extrusionMode = true;
    const ScriptedUser user;
    const std::string file = AsFile(Section("ENTITIES", Polyline("70 1 230 -1", {{0, 0, 0}, {1, 0, 0}, {1, 1, 0}}) +
                                                            "0 3DFACE 8 A 11 1 22 1 0 LINE 8 A 10 5 11 6"));
    // The engine is called directly, since the test looks at the list that it fills and not at a
    // finished model.
    g_TsrnBase->engine<TRwdxf>().Read(InputFile("in.dxf", AsBytes(file)));
    ASSERT_EQ(model.dxfDataList.size(), 2);
    // The outline is last in the list though it comes first in the drawing; the 3DFACE is in
    // neither of the two entries. The points stay in the outline's own axes: x is 1, not -1, and
    // the downward normal is kept with them.
    const tag_DXF_DATA& outline = *model.dxfDataList.last();
    EXPECT_EQ(outline.entityCode, kClosedOutlineCode);
    EXPECT_EQ(outline.vertices[1].position.x, 1);
    EXPECT_EQ(outline.extrusion, (Vec3{0, 0, -1}));
}

TEST_F(DxfReading, AnAbortLeavesTheOptionsAsTheyWere) {
    CleanupOptions& options = g_TsrnBase->options.cleanup;
    // Both start as false, so one that the reading switched on and did not put back after the
    // abort would show.
    options.mergeVertices = options.removeDuplicateFaces = false;
    ScriptedUser user;
    user.escapeAtCheck = 2;
    EXPECT_EQ(ReadDrawing(Section("ENTITIES", Polyline("", {{0, 0, 0}, {1, 0, 0}}))), 0);
    EXPECT_FALSE(options.mergeVertices || options.removeDuplicateFaces);
}

}  // namespace
}  // namespace tsrn::test
