/*
 * Cuts polygons into triangles through PolygonIntake and checks the faces, edges and UVs that come
 * out. Outlines are drawn in two dimensions; Cut places them in a plane in space, runs the intake
 * and returns the mesh. Vertex k of that mesh is corner k of the outline, so faces can be measured
 * in the flat outline, whatever plane was used. Random shapes use fixed seeds, so a failure
 * repeats.
 */
#include "processing/triangulation/polygon_intake.h"

#include <numbers>
#include <numeric>
#include <random>

#include "core/state.h"
#include "support/library_test.h"

namespace tsrn {
namespace {

using testing::ElementsAre;
using Outline = std::vector<PlanePoint>;
using Corners = std::array<int, 3>;

template <class Radius>
Outline Ring(int count, Radius radius) {
    Outline outline;
    for (int k = 0; k < count; ++k) {
        const double angle = 2 * std::numbers::pi * k / count;
        const double length = radius(k);
        outline.push_back({length * std::cos(angle), length * std::sin(angle)});
    }
    return outline;
}

// A base one high carries teeth one wide that reach up to 9, drawn counter-clockwise. Each tooth
// adds four corners: Comb(40) has 2 + 4 * 40 = 162 and an area of 400.
Outline Comb(int teeth) {
    Outline outline{{0, 0}, {2.0 * teeth, 0}};
    for (double x = 2.0 * teeth; x > 0; x -= 2)
        outline.insert(outline.end(), {{x, 9}, {x - 1, 9}, {x - 1, 1}, {x - 2, 1}});
    return outline;
}

// Sums the cross products of neighbouring corners, which gives twice the area: positive for
// counter-clockwise, negative for clockwise, 16 for square_. It takes the list as one loop, so
// tests with separate hole loops pass their area as a number.
double Area(const Outline& outline) {
    double twice = 0;
    for (std::size_t k = 0; k < outline.size(); ++k)
        twice += CrossProduct(outline[k], outline[(k + 1) % outline.size()]);
    return twice / 2;
}

// Both axes must be unit vectors at right angles, or the outline would be distorted in space. The
// slanting pair used below fits: 0.6 * -0.48 + 0.8 * 0.36 = 0.
struct Plane {
    Vec3 right{1, 0, 0};
    Vec3 up{0, 1, 0};
};

class PolygonIntakeTest : public test::LibraryTest {
protected:
    /// Adds the outline as one polygon, each corner with its place in the plane as UV.
    static Geometry Cut(const Outline& outline, const Plane& plane = {}, tag_POLYGON polygon = {}) {
        Geometry mesh;
        std::vector<int> corners;
        std::vector<Uv> uvs;
        for (const PlanePoint point : outline) {
            corners.push_back(mesh.AddVertex(plane.right * point.x + plane.up * point.y));
            uvs.push_back({static_cast<float>(point.x), static_cast<float>(point.y)});
        }
        // A corner list from the caller wins, so a test can repeat corner numbers or use ones that
        // have no vertex.
        if (polygon.corners.empty()) polygon.corners = corners;
        polygon.uvs = uvs;
        PolygonIntake(*g_TsrnBase, mesh).AddPolygonToWorkArrays(polygon);
        return mesh;
    }

    /// Checks that the faces have this area, its sign as their winding, their own UVs, and edges in corner order.
    static void ExpectCover(const Geometry& mesh, const Outline& outline, double area) {
        double sum = 0;
        for (const tag_CONNECT& face : mesh.faces) {
            const double own = Area({outline[face.c[0]], outline[face.c[1]], outline[face.c[2]]});
            // Rejects flat faces as well as reversed ones. With no face of the wrong sign, the sum
            // cannot hide an excess behind a negative part.
            ASSERT_GT(own * area, 0);
            sum += own;
            for (int k = 0; k < 3; ++k) {
                const tag_EDGE& edge = mesh.edges[face.e[k]];
                ASSERT_EQ(std::minmax(edge.vertex0, edge.vertex1), std::minmax(face.c[k], face.c[(k + 1) % 3]));
                ASSERT_EQ(face.uv[k].u, static_cast<float>(outline[face.c[k]].x));
            }
        }
        // The tolerance is relative, so the tiny star is held to the same accuracy as the thin
        // shape.
        EXPECT_NEAR(sum / area, 1, 1e-9);
    }

    static std::vector<Corners> FacesOf(const Geometry& mesh) {
        std::vector<Corners> faces;
        for (const tag_CONNECT& face : mesh.faces) faces.push_back(face.c);
        return faces;
    }

    const Outline square_{{0, 0}, {4, 0}, {4, 4}, {0, 4}};
};

TEST_F(PolygonIntakeTest, SimpleOutlinesAreCoveredInEveryPlaneAndWinding) {
    std::mt19937 random(1);
    const std::vector<std::pair<const char*, Outline>> shapes{
        {"dart", {{0, 0}, {2, 1}, {4, 0}, {2, 4}}},
        {"L", {{0, 0}, {2, 0}, {2, 1}, {1, 1}, {1, 2}, {0, 2}}},
        {"corners on the sides", {{0, 0}, {1, 0}, {2, 0}, {3, 0}, {3, 1}, {3, 2}, {1, 2}, {0, 2}, {0, 1}}},
        {"star", Ring(10, [](int k) { return k % 2 ? 1.0 : 3.0; })},
        {"tiny star", Ring(10, [](int k) { return k % 2 ? 1e-6 : 3e-6; })},
        {"thin", {{0, 0}, {5e6, 0}, {1e7, 0}, {1e7, 1}, {5e6, 1}, {0, 1}}},
        {"comb", Comb(40)},
        {"ragged", Ring(2000, [&](int) { return 50.0 + random() % 50; })},
    };
    const Plane planes[] = {{}, {{1, 0, 0}, {0, 0, 1}}, {{0, 1, 0}, {0, 0, 1}}, {{0.6, 0.8, 0}, {-0.48, 0.36, 0.8}}};
    for (auto [name, outline] : shapes) {
        for (const Plane& plane : planes) {
            SCOPED_TRACE(testing::Message() << name << " in plane " << &plane - planes);
            for (int winding = 0; winding < 2; ++winding) {
                const Geometry mesh = Cut(outline, plane);
                EXPECT_EQ(mesh.faceCount(), std::ssize(outline) - 2);
                ExpectCover(mesh, outline, Area(outline));
                // The second reversal restores the outline for the next plane. The loop works on a
                // copy, so the list of shapes stays as it is.
                std::ranges::reverse(outline);
            }
        }
    }
}

TEST_F(PolygonIntakeTest, ConvexPolygonBecomesAFanOfAnySize) {
    const auto unit = [](int) { return 1.0; };
    // Corner 0 is in all four faces, so the three diagonals meet there. In general n corners give
    // n - 2 faces.
    EXPECT_THAT(FacesOf(Cut(Ring(6, unit))),
                ElementsAre(Corners{0, 1, 2}, Corners{3, 0, 2}, Corners{4, 0, 3}, Corners{4, 5, 0}));
    EXPECT_EQ(Cut(Ring(30'000, unit)).faceCount(), 29'998);
}

TEST_F(PolygonIntakeTest, DiagonalsAreThoseOfTryingEveryPairInOrder) {
    std::mt19937 random(3);
    for (int count = 5; count < 90; ++count) {
        std::vector<Vec3> points;
        std::vector<CornerPair> edges;
        for (const PlanePoint point : Ring(count, [&](int) { return 1.0 + random() % 9973; })) {
            edges.push_back({static_cast<int>(points.size()), static_cast<int>(points.size() + 1) % count});
            points.push_back({point.x, point.y, 0});
        }
        PlanarOutline outline;
        outline.Reset(points, edges);
        // The plain reference method: take the pairs in order and keep a diagonal if it crosses no
        // edge so far and its midpoint lies inside.
        for (int i = 0; i < count; ++i) {
            for (int j = i + 1; j < count; ++j) {
                if (outline.SegmentCrossesPolygonEdges({i, j}) || !outline.SegmentMidpointInPolygon({i, j})) continue;
                // An accepted diagonal counts as an edge for the pairs that follow, so the order
                // decides the result.
                outline.SetupPolygonEdge(edges.emplace_back(CornerPair{i, j}));
            }
        }

        Triangulator triangulator;
        triangulator.TriangulatePolygon(points);
        const auto same = [](CornerPair a, CornerPair b) { return a.from == b.from && a.to == b.to; };
        EXPECT_TRUE(std::ranges::equal(triangulator.edges(), edges, same)) << count;
    }
}

TEST_F(PolygonIntakeTest, QuadsAreLinkedAndCutAlongAnInnerDiagonal) {
    const Geometry convex = Cut(square_);
    EXPECT_THAT(FacesOf(convex), ElementsAre(Corners{0, 1, 2}, Corners{2, 3, 0}));
    EXPECT_EQ(convex.faces[0].quadHead, QuadHead::First);
    EXPECT_EQ(convex.faces[0].partner, 2);
    EXPECT_EQ(convex.faces[1].quadHead, QuadHead::Second);
    EXPECT_EQ(convex.faces[1].partner, 1);

    // Corner 1 is dented inward at y = 1 and lies on the line from corner 0 to 2 at y = 0. A cut
    // from 0 to 2 would run outside the shape or give a flat face, so it must go from 1 to 3.
    for (const double y : {1.0, 0.0}) {
        EXPECT_THAT(FacesOf(Cut({{0, 0}, {2, y}, {4, 0}, {2, 4}})), ElementsAre(Corners{3, 0, 1}, Corners{1, 2, 3}));
    }
    EXPECT_EQ(Cut({{0, 0}, {1, 0}, {2, 0}, {3, 0}}).faceCount(), 0);
}

TEST_F(PolygonIntakeTest, ShortOpenAndFaultyCornerLists) {
    // Vertices 0 to 3 exist, so 4 and -1 spoil the whole list, edges included. Four corners with
    // one repeat become a triangle; with two, they keep four edges and get no face. The
    // five-corner list with two repeats still has three distinct corners and gives a triangle.
    const struct {
        std::vector<int> corners;
        bool open;
        int edges;
        std::vector<Corners> faces;
    } cases[] = {
        {{1}, false, 0, {}},
        {{0, 1}, false, 1, {}},
        {{0, 1, 2, 3}, true, 4, {}},
        {{0, 1, 4}, false, 0, {}},
        {{0, 1, -1}, false, 0, {}},
        {{0, 0, 1, 2}, false, 3, {{0, 1, 2}}},
        {{0, 1, 2, 2}, false, 3, {{2, 0, 1}}},
        {{0, 0, 1, 1}, false, 4, {}},
        {{0, 1, 0, 2}, false, 4, {}},
        {{0, 1, 1, 2, 0}, false, 3, {{0, 1, 2}}},
        {{1, 1, 1, 1, 1}, false, 5, {}},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(testing::PrintToString(test.corners));
        const Geometry mesh = Cut(square_, {}, {.corners = test.corners, .open = test.open});
        EXPECT_EQ(mesh.edgeCount(), test.edges);
        EXPECT_EQ(FacesOf(mesh), test.faces);
    }
}

TEST_F(PolygonIntakeTest, SpikesEncloseNothing) {
    // One spike runs out to X = 6 and back, the other cuts in to (2, 2) and back. Neither changes
    // the area, so the 4 by 4 square alone counts.
    const Outline spiked{{0, 0}, {6, 0}, {4, 0}, {4, 4}, {2, 4}, {2, 2}, {2, 4}, {0, 4}};
    ExpectCover(Cut(spiked), spiked, 16);
}

TEST_F(PolygonIntakeTest, HolesStayOpenWhicheverWayTheyRun) {
    Outline hole{{1, 1}, {3, 1}, {3, 3}, {1, 3}};
    for (int winding = 0; winding < 2; ++winding) {
        Outline loops = square_;
        loops.insert(loops.end(), hole.begin(), hole.end());
        for (const DiagonalOrder order : {DiagonalOrder::ByCorner, DiagonalOrder::SteepFirst}) {
            // The loops end at corners 4 and 8. A hole adds two faces to the usual count, 8 - 2 +
            // 2 = 8, and the area is 16 - 4 = 12.
            const Geometry mesh = Cut(loops, {}, {.loopEnds = std::array{4, 8}, .diagonalOrder = order});
            EXPECT_EQ(mesh.faceCount(), 8);
            ExpectCover(mesh, loops, 12);
        }

        Outline keyhole = hole;
        // The same ring as a single outline, with a bridge between (1, 1) and (0, 0) walked both
        // ways. Its ten corners give 10 - 2 = 8 faces.
        keyhole.insert(keyhole.end(), {hole[0], square_[0], square_[1], square_[2], square_[3], square_[0]});
        const Geometry mesh = Cut(keyhole);
        EXPECT_EQ(mesh.faceCount(), 8);
        ExpectCover(mesh, keyhole, 12);
        // Reverses the hole but keeps its first corner, where the bridge starts.
        std::reverse(hole.begin() + 1, hole.end());
    }
}

TEST_F(PolygonIntakeTest, AnOutlineWithACornerOnAnotherSideIsCoveredFromAnyStart) {
    const Outline touching[] = {
        {{0, 0}, {4, 0}, {4, 4}, {0, 4}, {0, 1}, {1, 1}, {1, 3}, {3, 3}, {3, 1}, {0, 1}},
        {{0, 0}, {4, 0}, {4, 4}, {3, 4}, {2, 0}, {1, 4}, {0, 4}},
        {{0, 0}, {4, 0}, {4, 4}, {0, 4}, {0, 2}, {1, 2}, {2, 4}, {3, 2}, {2, 1}, {1, 2}, {0, 2}},
    };
    for (Outline outline : touching) {
        // Tries each start in one winding, then reverses the outline halfway and tries them again.
        for (std::size_t start = 0; start < 2 * outline.size(); ++start) {
            if (start == outline.size()) std::ranges::reverse(outline);
            std::ranges::rotate(outline, outline.begin() + 1);
            ExpectCover(Cut(outline), outline, Area(outline));

            // In a slanting plane, rounding puts the corner to either hand of the side.
            const Geometry slanting = Cut(outline, {{0.6, 0.8, 0}, {-0.48, 0.36, 0.8}});
            double covered = 0;
            for (const auto [a, b, c] : FacesOf(slanting))
                covered += std::abs(Area({outline[a], outline[b], outline[c]}));
            // An exact comparison works because the corners are small whole numbers, which makes
            // each area an exact multiple of one half.
            EXPECT_EQ(covered, std::abs(Area(outline)));
        }
    }
}

TEST_F(PolygonIntakeTest, HugeConcaveOutlinesAreNotQuadratic) {
    constexpr int kCount = 14'000;
    const Outline outer = Ring(kCount, [](int) { return 2.0; });
    const Outline inner = Ring(kCount, [](int) { return 1.0; });
    // Half of the inner ring forward and the matching half of the outer ring backward make an arch
    // of 14,000 corners. The keyhole joins both whole rings over a bridge and has 28,002.
    Outline arch(inner.begin(), inner.begin() + kCount / 2);
    arch.insert(arch.end(), outer.rbegin() + kCount / 2, outer.rend());
    Outline keyhole = outer;
    keyhole.insert(keyhole.end(), {outer[0], inner[0]});
    keyhole.insert(keyhole.end(), inner.rbegin(), inner.rend());
    for (const Outline& outline : {arch, keyhole}) {
        const Geometry mesh = Cut(outline, {{0, 1, 0}, {0, 0, 1}});
        EXPECT_EQ(mesh.faceCount(), std::ssize(outline) - 2);
        ExpectCover(mesh, outline, Area(outline));
    }
}

TEST_F(PolygonIntakeTest, SteepDiagonalsCutAStripAcross) {
    Outline strip;
    for (int x = 0; x <= 8; ++x) strip.push_back({1.0 * x, 0});
    for (int x = 8; x >= 0; --x) strip.push_back({1.0 * x, 5});
    const Geometry mesh = Cut(strip, {}, {.diagonalOrder = DiagonalOrder::SteepFirst});
    ExpectCover(mesh, strip, 40);
    // No edge may span more than one column. A fan from one corner would reach across as many as
    // eight.
    for (const tag_EDGE& edge : mesh.edges) EXPECT_LE(std::abs(strip[edge.vertex0].x - strip[edge.vertex1].x), 1);
}

TEST_F(PolygonIntakeTest, TangledOutlinesGiveOnlySoundFaces) {
    std::mt19937 random(2);
    for (int round = 0; round < 3000; ++round) {
        Outline outline(4 + random() % 20);
        for (PlanePoint& point : outline) point = {1.0 * (random() % 6), 1.0 * (random() % 6)};
        // Every hundredth round gives the second corner an X of 1e300 or NAN in turn.
        if (round % 100 == 0) outline[1].x = round % 200 ? NAN : 1e300;
        const Geometry mesh = Cut(outline);
        for (const tag_CONNECT& face : mesh.faces) {
            // Such outlines may cross themselves, so no area is expected. A face only needs edges
            // that exist and three distinct corners.
            for (int k = 0; k < 3; ++k) ASSERT_TRUE(mesh.edges.Contains(face.e[k]) && face.c[k] != face.c[(k + 1) % 3]);
        }
    }
}

}  // namespace
}  // namespace tsrn
