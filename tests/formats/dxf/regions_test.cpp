/*
 * Builds small DXF drawings as strings of group codes and checks when outlines in blocks such as
 * *U1 become filled surfaces and when they stay lines. The free helpers write outlines, Fill wraps
 * them in one inserted block, and tests that need several blocks call Read themselves. Most
 * expectations are areas, triangle counts or bounds worked out by hand, with a full circle counted
 * as 32 flat strips.
 */
#include "core/angles.h"
#include "core/state.h"
#include "dxf_test.h"

namespace tsrn::test {
namespace {

class DxfRegions : public DxfTest {
protected:
    // The asterisk in the name matters, because the same square in a block called Named gives no
    // triangles.
    ModelSnapshot Fill(std::string_view outlines) { return Read("0 INSERT 8 A 2 *U1", Block("*U1", outlines)); }
};

// The value x is used for both axes, so Square(2, 3) runs from (2, 2) to (5, 5), counterclockwise.
std::string Square(double x, double side, double z = 0) {
    return Polyline("70 1", {{x, x, z}, {x + side, x, z}, {x + side, x + side, z}, {x, x + side, z}});
}

/// A ring of LINEs.
std::string Lines(const std::vector<Point>& corners, double scale = 1, const Point& origin = {}) {
    std::string groups;
    const auto add = [&](int code, const Point& corner) {
        // Adding 10 per axis turns code 10 into 10, 20, 30 and code 11 into 11, 21, 31, the start
        // and end of a LINE.
        for (int axis = 0; axis < 3; ++axis)
            groups += fmt::format("{} {:.9f} ", code + 10 * axis, origin[axis] + scale * corner[axis]);
    };
    for (std::size_t corner = 0; corner < corners.size(); ++corner) {
        groups += "0 LINE 8 A ";
        add(10, corners[corner]);
        // The modulo leads the last line back to the first corner, which closes the ring.
        add(11, corners[(corner + 1) % corners.size()]);
    }
    return groups;
}

constexpr double kRadius = 10;
/// The side of a circle's 32 segments, and the angle that it spans.
constexpr double kStep = 11.25;
const double kSide = 2 * kRadius * std::sin(ToRadians(kStep / 2));

/// A window in the wall of a cylinder about Z, four segments wide.
std::string Window(double degrees, double low, double high) {
    std::vector<Point> points;
    for (int corner = 0; corner < 10; ++corner) {
        // Corners 0 to 4 go forward along the low edge and 5 to 9 come back along the high one, so
        // the loop does not cross itself.
        const double angle = ToRadians(degrees + kStep * (corner < 5 ? corner : 9 - corner));
        points.push_back({kRadius * std::cos(angle), kRadius * std::sin(angle), corner < 5 ? low : high});
    }
    return Polyline("70 9", points);
}

TEST_F(DxfRegions, FlatOutlinesAreFilledAroundTheirHoles) {
    // A copy taken before the reads, to show at the end that filling leaves the shared tolerance
    // as it was.
    const Vec3 tolerance = g_TsrnBase->mergeTolerance;
    EXPECT_NEAR(Fill(Square(0, 10) + Square(2, 3)).area(), 91, kTolerance);
    // Right triangle with legs 4 and 3, whose corners miss each other by 0.05 and 0.0005. The gaps
    // must be closed.
    EXPECT_NEAR(Fill("0 LINE 8 A 11 4 0 LINE 8 A 11 4.05 20 3 0 LINE 8 A 21 3.0005").area(), 6, 0.1);
    // The extra line nearly repeats the first side and must not stop the fill.
    EXPECT_NEAR(Fill(Lines({{0, 0, 0}, {3, 0, 0}, {3, 2, 0}}) + "0 LINE 8 A 11 3.0005").area(), 3, kTolerance);
    EXPECT_EQ(Fill(Lines({{0, 0, 9}, {5, -2.5, 0}, {3.3, -4.6, 0}})).triangles.size(), 1u);
    // The last point repeats the first, which closes the polyline without a flag. The point (1, 0,
    // 0) lies on a straight side and adds no triangle.
    EXPECT_EQ(Fill(Polyline("", {{0, 0, 0}, {1, 0, 0}, {2, 0, 0}, {2, 2, 0}, {0, 0, 0}})).triangles.size(), 1u);
    EXPECT_EQ(g_TsrnBase->mergeTolerance, tolerance);
}

TEST_F(DxfRegions, OtherBlocksKeepTheirOutlines) {
    EXPECT_TRUE(Read("0 INSERT 8 A 2 Named", Block("Named", Square(0, 10))).triangles.empty());
    // In turn: a stray point, a loose line inside the square, an arc with open ends, and three
    // stacked squares where a tube has two rims.
    for (const std::string& outlines :
         {Square(0, 10) + "0 POINT 8 A", Square(0, 10) + "0 LINE 8 A 10 3 20 3 11 4 21 4",
          std::string("0 ARC 8 A 40 5 51 90"), Square(0, 9) + Square(0, 9, 5) + Square(0, 9, 10)}) {
        const ModelSnapshot model = Fill(outlines);
        EXPECT_TRUE(model.triangles.empty() && !model.lines.empty()) << outlines;
    }
}

TEST_F(DxfRegions, LinesThatAreNotFilledStayAsDrawn) {
    // Three sides of a strip 0.05 wide. The open end is also 0.05, a gap that was closed in the
    // larger triangle above but here is a whole side.
    const std::string open = "0 LINE 8 A 11 .9 0 LINE 8 A 10 .9 11 .9 21 .05 0 LINE 8 A 10 .9 20 .05 21 .05 ";
    // Returns to its start and then runs on to (-4, 0, 0), so it is not a plain loop.
    const std::string pastItsStart = Polyline("", {{0, 0, 0}, {3, 0, 0}, {3, 3, 0}, {0, 0, 0}, {-4, 0, 0}});
    for (const std::string& lines : {open, Polyline("", {{0, 0, 0}, {5, 0.01, 0}, {10, 0, 0}}), pastItsStart})
        EXPECT_TRUE(SameGeometry(Fill(lines), Read("0 INSERT 8 A 2 Door", Block("Door", lines)))) << lines;
}

TEST_F(DxfRegions, DrawingsInMetresKeepTheirDetail) {
    std::vector<Point> circle;
    for (int corner = 0; corner < 32; ++corner)
        circle.push_back({0.05 * std::cos(ToRadians(kStep * corner)), 0.05 * std::sin(ToRadians(kStep * corner)), 0});
    // The areas are 1.2 * 0.06, a unit square less a corner of 0.05 * 0.05 / 2, and one less a
    // notch of 0.08 * 0.8 / 2.
    const std::pair<std::vector<Point>, double> outlines[] = {
        {{{0, 0, 0}, {1.2, 0, 0}, {1.2, 0.06, 0}, {0, 0.06, 0}}, 0.072},
        {{{0, 0, 0}, {1, 0, 0}, {1, 0.95, 0}, {0.95, 1, 0}, {0, 1, 0}}, 0.99875},
        {{{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0.54, 1, 0}, {0.5, 0.2, 0}, {0.46, 1, 0}, {0, 1, 0}}, 0.968},
        {circle, 16 * 0.0025 * std::sin(ToRadians(kStep))},
    };
    for (const double scale : {1.0, 1000.0, 0.01}) {
        // The far origin makes coordinates huge beside the detail, so precision lost there would
        // show in the area.
        for (const Point& origin : {Point{}, Point{500000, 4000000, 100}}) {
            for (const auto& [corners, area] : outlines)
                EXPECT_NEAR(Fill(Lines(corners, scale, origin)).area() / (scale * scale), area, 1e-5) << scale;
            const std::string frame =
                Lines({{0, 0, 0}, {1.2, 0, 0}, {1.2, 1, 0}, {0, 1, 0}}, scale, origin) +
                Lines({{.06, .06, 0}, {1.14, .06, 0}, {1.14, .94, 0}, {.06, .94, 0}}, scale, origin);
            // Outer 1.2 * 1 less inner 1.08 * 0.88 leaves 0.2496.
            EXPECT_NEAR(Fill(frame).area() / (scale * scale), 0.2496, 1e-5) << scale;
        }
    }
    EXPECT_NEAR(Fill("0 ARC 8 A 40 .05 51 180 0 ARC 8 A 40 .05 50 180 51 360").area(), outlines[3].second, 1e-5);
    EXPECT_NEAR(Fill(Square(0, 0.0009)).area(), 8.1e-7, 1e-12);
    EXPECT_NEAR(Fill("0 CIRCLE 8 A 40 .01 0 CIRCLE 8 A 30 .005 40 .01").area(), 32 * kSide * 5e-6, 1e-8);
    // A polygon of 36 corners with one hole splits into 36 triangles. Losing the tiny hole would
    // leave 2.
    EXPECT_NEAR(Fill(Square(0, 1) + "0 CIRCLE 8 A 10 .5 20 .5 40 .0008").triangles.size(), 36, 2);
}

TEST_F(DxfRegions, SmallSolidsKeepTheirDetail) {
    for (const double radius : {0.0008, 0.0015, 1.0}) {
        const std::string cylinder = fmt::format("0 CIRCLE 8 A 40 {} 39 {} ", radius, 3 * radius);
        const std::string blocks = Block("*U1", cylinder) + Block("*X2", Square(0, 1));
        // 32 walls, each 2 * sin(5.625 degrees) * radius wide and 3 * radius high. The far larger
        // unit square, subtracted below, must not coarsen them.
        const double area = 96 * 2 * std::sin(ToRadians(kStep / 2)) * radius * radius;
        EXPECT_NEAR(Read("0 INSERT 8 A 2 *U1 0 INSERT 8 A 2 *X2 10 9", blocks).area() - 1, area, 1e-5 * area) << radius;
    }
}

TEST_F(DxfRegions, TwoRimsBecomeATube) {
    // The second circle's extrusion points down, so its elevation of -5 lies at a height of +5.
    EXPECT_NEAR(Fill("0 CIRCLE 8 A 40 10 0 CIRCLE 8 A 30 -5 40 10 230 -1").area(), 32 * kSide * 5, 0.01);
    EXPECT_NEAR(Fill(Square(0, 4) + Polyline("70 1", {{0, 0, 5}, {0, 4, 5}, {4, 4, 5}, {4, 0, 5}})).area(), 80,
                kTolerance);
    // One triangle stands on each rim edge: 32 for the circle and 4 for the square.
    EXPECT_EQ(Fill("0 CIRCLE 8 A 40 10 " + Square(-2, 4, 9)).triangles.size(), 36u);
}

TEST_F(DxfRegions, APatchOfACylinderMayLieAcrossTheSeam) {
    const double x = kRadius / std::sqrt(2.0);
    const std::string patch = fmt::format(
        "0 ARC 8 A 40 10 50 315 51 45 0 ARC 8 A 30 6 40 10 50 315 51 45 "
        "0 LINE 8 A 10 {0} 20 {0} 11 {0} 21 {0} 31 6 0 LINE 8 A 10 {0} 20 -{0} 11 {0} 21 -{0} 31 6 ",
        x);
    // From 315 to 45 degrees is a quarter turn, or 8 of the 32 segments, across angle zero.
    EXPECT_NEAR(Fill(patch).area(), 8 * kSide * 6, 0.01);
    EXPECT_NEAR(Fill(patch + Window(-22.5, 2, 4)).area(), 8 * kSide * 6 - 4 * kSide * 2, 0.01);

    // Without arcs the axis comes from circles through the polylines.
    const auto rim = [&](double z) {
        std::vector<Point> points;
        for (int corner = -4; corner <= 4; ++corner)
            points.push_back(
                {kRadius * std::cos(ToRadians(kStep * corner)), z, kRadius * std::sin(ToRadians(kStep * corner))});
        // Each rim brings one upright, at +x for the lower and -x for the upper, so the two calls
        // together close the patch.
        return Polyline("70 8", points) + Polyline("70 8", {{x, 0, z == 0 ? x : -x}, {x, 6, z == 0 ? x : -x}});
    };
    EXPECT_NEAR(Fill(rim(0) + rim(6)).area(), 8 * kSide * 6, 0.01);
}

TEST_F(DxfRegions, APipeIsFilledAroundItsHoles) {
    const std::string rims = "0 CIRCLE 8 A 40 10 0 CIRCLE 8 A 30 50 40 10 ";
    for (const double degrees : {90.0, -22.5})
        EXPECT_NEAR(Fill(rims + Window(degrees, 10, 12)).area(), (32 * 50 - 4 * 2) * kSide, 3) << degrees;

    std::string allRound;
    // Each window starts 33.75 degrees further on and 4 higher. Neighbours overlap by one segment
    // in angle but stay 2 apart in height, and the last ends at 45, below the rim at 50.
    for (int hole = 0; hole < 11; ++hole) allRound += Window(-22.5 + 3 * kStep * hole, 3 + 4 * hole, 5 + 4 * hole);
    EXPECT_NEAR(Fill(rims + allRound).area(), (32 * 50 - 11 * 4 * 2) * kSide, 5);
}

TEST_F(DxfRegions, ThePairOfBentRimsIsFoundAmongTheLoops) {
    const auto rim = [](double height) {
        std::vector<Point> points;
        for (int corner = 0; corner < 32; ++corner) {
            const double angle = ToRadians(kStep * corner);
            points.push_back({kRadius * std::cos(angle), kRadius * std::sin(angle), height + std::cos(2 * angle)});
        }
        return Polyline("70 9", points);
    };
    // The window comes first, so taking the first two loops as rims would fail. Both rims bend
    // alike, which keeps the wall 50 high at each angle.
    EXPECT_NEAR(Fill(Window(90, 10, 12) + rim(0) + rim(50)).area(), (32 * 50 - 4 * 2) * kSide, 30);
}

TEST_F(DxfRegions, TheFacesOfOneSolidAreJoined) {
    const std::string blocks = Block("*U1", Square(0, 1)) +
                               Block("*U2", Polyline("70 1", {{1.0005, 0, 0}, {1.0005, 1, 0}, {2, 1, 0}, {2, 0, 0}}));
    const ModelSnapshot model = Read("0 INSERT 8 A 2 *U1 0 INSERT 8 A 2 *U2 0 POINT 8 B", blocks);
    EXPECT_EQ(model.layer("A").meshVertexCount, 6);
    EXPECT_TRUE(Near(model.facing(), {0, 0, 2}));
    EXPECT_EQ(model.points.size(), 1u);
}

TEST_F(DxfRegions, AJoinedSolidFacesOutward) {
    const Point corners[] = {{0, 0, 0}, {3, 0, 0}, {0, 4, 0}, {0, 0, 5}};
    std::string blocks;
    std::string inserts;
    for (int side = 0; side < 4; ++side) {
        const std::string name = fmt::format("*U{}", side);
        // Taking the corners in cyclic order makes the faces alternate between inward and outward,
        // so they must be turned to agree before the volume comes to 3 * 4 * 5 / 6 = 10.
        blocks += Block(name, Polyline("70 9", {corners[side], corners[(side + 1) % 4], corners[(side + 2) % 4]}));
        inserts += "0 INSERT 8 A 2 " + name + " ";
    }
    EXPECT_NEAR(Read(inserts, blocks).volume(), 10, kTolerance);
}

TEST_F(DxfRegions, ASharedOutlineTakesTheVerticesOfItsFirstUse) {
    const std::string blocks =
        Block("*U1", Polyline("", {{0, 0, 0}, {4, 0, 0}, {4, 4, 0}})) +
        Block("*U2", Polyline("", {{4.0009, 4, 0}, {4.0009, 0, 0}, {0.0009, 0, 0}}) + "0 LINE 8 A 11 4 21 4");
    // Only *U2 is inserted, yet the bounds must be those of *U1: the corner at 4.0009 has to move
    // to 4.
    EXPECT_TRUE(HasBounds(Read("0 INSERT 8 A 2 *U2", blocks), {0, 0, 0}, {4, 4, 0}, 1e-6));
}

TEST_F(DxfRegions, OutlinesThatLookAlikeAreNotAllCompared) {
    std::string blocks;
    // These outlines share two points and the same average corner, (0, 1, 0), so such measures
    // cannot tell them apart. Comparing each pair would take about 200 million steps.
    for (double reach = 1; reach <= 20000; ++reach)
        blocks +=
            Block(fmt::format("*U{}", reach), Polyline("", {{0, 0, 0}, {reach, 1, 0}, {-reach, 1, 0}, {0, 2, 0}}));
    EXPECT_TRUE(HasBounds(Read("0 INSERT 8 A 2 *U999", blocks), {-999, 0, 0}, {999, 2, 0}));
}

}  // namespace
}  // namespace tsrn::test
