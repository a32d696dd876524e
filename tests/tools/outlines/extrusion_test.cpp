/*
 * Extrudes outlines into solids and walls, and judges them by volume, area, bounds and whether
 * they are closed. Tests of the library calls give layers their points with SetOutline and then
 * extrude them all with Tsrn_Transfer_2D_Outline_Done. Bevelled can follow, as it extrudes the
 * outlines kept from that step again with other upper steps. Other tests put chains straight into
 * the model's record list with AddLine, and have to call the extruder's preparing steps themselves
 * before they ask for a shape. The fixture's references lead into the one global state, so a
 * changed setting holds for later extrusions in the same test.
 */
#include "core/geometry_measures.h"
#include "core/scope_guard.h"
#include "core/state.h"
#include "support/library_test.h"
#include "support/model_snapshot.h"
#include "support/scripted_user.h"
#include "tools/extrusion/extrude.h"
#include "tools/outlines/outline_chain.h"
#include "tools/outlines/outline_fill.h"
#include "tools/outlines/outline_nesting.h"

namespace tsrn::test {
namespace {

using testing::ElementsAre;
using testing::UnorderedElementsAre;

// An L with an area of 4 x 1 + 1 x 2 = 6, on which the expected volumes rest.
const std::vector<Point> kEll{{0, 0, 0}, {4, 0, 0}, {4, 1, 0}, {1, 1, 0}, {1, 3, 0}, {0, 3, 0}};
const std::vector<Point> kSquare{{0, 0, 0}, {10, 0, 0}, {10, 10, 0}, {0, 10, 0}};

OutlineLoop Square(double x, double y, double side) {
    return {{x, y, 0}, {x + side, y, 0}, {x + side, y + side, 0}, {x, y + side, 0}};
}

class ExtrusionTest : public LibraryTest {
protected:
    static void SetOutline(const char* layer, const std::vector<Point>& points, bool closed = true) {
        Tsrn_CreateLayer(layer);
        // The points lie one after another in the vector, so the first one's data serves as one
        // run of x, y, z values.
        ASSERT_EQ(Tsrn_Set_2D_Outline(layer, static_cast<int>(points.size()), points.front().data(), closed), 1);
    }

    /// Extrudes the kept outlines again with other upper steps.
    ModelSnapshot Bevelled(std::vector<BevelStep> upper) {
        // This is the default set, so a layer with a bevel set of its own is not affected.
        set_.upper = std::move(upper);
        extruder_.ExtrudeOutlines();
        return Snapshot();
    }

    tag_DXF_DATA& AddLine(const char* layerName, const OutlineLoop& points, ChainEnds ends = ChainEnds::Open) {
        tag_LAYER_DATA& layer = state_.AddLayer(layerName, LayerReuse::ReuseExisting);
        layer.hasData = layer.output = true;
        tag_DXF_DATA& record = records_.PushBack();
        record.SetLayer(&layer);
        record.geometry() = MakeClosedOutline(points);
        // The chain is built over the record's points, so they have to be in place first. Callers
        // keep the returned record while they add more.
        BuildChain(record, ends);
        return record;
    }

    TTsrnBase& state_ = *g_TsrnBase;
    TExtrude& extruder_ = state_.engine<TExtrude>();
    tag_BEVEL_SET& set_ = state_.model().defaultBevelSet;
    RecordList& records_ = state_.model().dxfDataList;
};

TEST_F(ExtrusionTest, AClosedOutlineBecomesAnOutwardSolidWhicheverWayItRuns) {
    for (const bool reversed : {false, true}) {
        // The first corner's z of 2 sets the level for the whole outline, though the others are at
        // 0. From there a height of 5 reaches 7, -5 goes down to -3, and 0 is taken as 1.
        for (const auto& [height, low, high] : {std::tuple{5.0, 2.0, 7.0}, {-5, -3, 2}, {0, 2, 3}}) {
            std::vector<Point> points = kEll;
            if (reversed) std::ranges::reverse(points);
            points.front()[2] = 2;
            Tsrn_Clear();
            SetOutline("Ell", points);
            ASSERT_EQ(Tsrn_Transfer_2D_Outline_Done(height), 1);

            const ModelSnapshot model = Snapshot();
            EXPECT_THAT(model.names(), ElementsAre("Ell"));
            EXPECT_TRUE(HasBounds(model, {0, 0, low}, {4, 3, high}));
            EXPECT_NEAR(model.volume(), 6 * (high - low), kTolerance);
            EXPECT_EQ(Tsrn_Check_For_Watertight_Meshes(), TSRN_MESHES_CLOSED);
        }
    }
}

TEST_F(ExtrusionTest, ALargeOutlineGivesAClosedSolidEvenWhereItCrossesItself) {
    constexpr int kTeeth = 2000;
    for (const bool crossing : {false, true}) {
        std::vector<Point> comb{{0, 0, 0}, {0, 2 * kTeeth, 0}};
        // A tooth takes 2 in y, one half 9 wide and the other 1 wide. That is an area of 10 per
        // tooth, or 20000 in all.
        for (double y = 2 * kTeeth; y > 0; y -= 2)
            comb.insert(comb.end(), {{9, y, 0}, {9, y - 1, 0}, {1, y - 1, 0}, {1, y - 2, 0}});
        // Moves the lower tip of one tooth from y = 3799 to 3797.5, below the top of the next
        // tooth at 3798, so that the outline crosses itself there.
        if (crossing) comb[4 * 100 + 3][1] -= 1.5;
        Tsrn_Clear();
        SetOutline("Comb", comb);
        ASSERT_EQ(Tsrn_Transfer_2D_Outline_Done(1), 1);
        EXPECT_NEAR(Snapshot().volume(), 10 * kTeeth, crossing ? 20 : kTolerance);
        EXPECT_GT(Tsrn_Check_For_Watertight_Meshes(), 0);
    }
}

TEST_F(ExtrusionTest, AnOpenOutlineBecomesAWallAndMeshesGo) {
    BuildCube();
    SetOutline("Wall", {{0, 0, 0}, {2, 0, 0}, {2, 3, 0}}, false);
    ASSERT_EQ(Tsrn_Transfer_2D_Outline_Done(2), 1);
    const ModelSnapshot model = Snapshot();
    EXPECT_THAT(model.names(), ElementsAre("Wall"));
    // Two sides of two triangles each, seen from one side only: (2 + 3) x 2 = 10.
    EXPECT_EQ(model.triangles.size(), 4u);
    EXPECT_NEAR(model.area(), 10, kTolerance);

    // A positive offset goes to the left of the line's direction. The corner (2, 0) moves to (1,
    // 1), within the old bounds, and with -1 to (3, -1), outside them.
    EXPECT_TRUE(HasBounds(Bevelled({{.offset = 1, .height = 2}}), {0, 0, 0}, {2, 3, 2}));
    EXPECT_TRUE(HasBounds(Bevelled({{.offset = -1, .height = 2}}), {0, -1, 0}, {3, 3, 2}));
}

TEST_F(ExtrusionTest, JoinedAndDisorderedLinesAreSolidsAndWallsAllTheSame) {
    SetOutline("A", kSquare);
    SetOutline("A", {{10, 0, 0}, {14, 0, 0}, {14, 10, 0}, {10, 10, 0}});
    SetOutline("A", {{20, 0, 0}, {24, 0, 0}, {24, 4, 0}, {20, 4, 0}});
    Tsrn_MergeVertices(0, nullptr);
    // A triangle with a tail, whose edges run in no order.
    constexpr double kPoints[] = {0, 20, 0, 4, 20, 0, 4, 23, 0, -5, 20, 0};
    constexpr int kEdges[] = {2, 1, 3, 0, 0, 2, 0, 1};
    Tsrn_CreateLayer("B");
    Tsrn_2DAllocVertexs("B", 4);
    Tsrn_2DSetAllVertices("B", 4, kPoints);
    Tsrn_2DAllocEdges("B", 4);
    Tsrn_2DSetAllEdges("B", 4, kEdges);
    ASSERT_EQ(Tsrn_Transfer_2D_Outline_Done(2), 1);
    // The first two outlines share the side at x = 10, and after the merge of their vertices each
    // must still become a solid.
    EXPECT_NEAR(SnapshotLayer("A").volume(), 2 * (100 + 40 + 16), 1e-9);
    // Two caps of 6, walls of height 2 along the sides 3, 4 and 5, and the tail of length 5 as an
    // open wall with no cap.
    EXPECT_NEAR(SnapshotLayer("B").area(), 2 * 6 + 2 * (3 + 4 + 5) + 2 * 5, 1e-9);
}

TEST_F(ExtrusionTest, ClosedLinesOfAnyFormatThatShareASideBecomeASolidEach) {
    const std::tuple<int, const char*, const char*> files[] = {
        {TSRN_READ_VRML, "in.wrl",
         "#VRML V2.0 utf8\nShape { geometry IndexedLineSet { coordIndex [ 0 1 4 5 0 -1 1 2 3 4 1 ] coord Coordinate { "
         "point [ 0 0 0 1 0 0 3 0 0 3 0 1 1 0 1 0 0 1 ] } } }"},
        {TSRN_READ_3D_METAFILE, "in.3dmf",
         "3DMetafile ( 1 6 Normal toc> )\nContainer ( PolyLine ( 5  0 0 0  1 0 0  1 0 1  0 0 1  0 0 0 ) )\n"
         "Container ( PolyLine ( 5  1 0 0  3 0 0  3 0 1  1 0 1  1 0 0 ) )"}};
    for (const auto& [format, name, text] : files) {
        ASSERT_EQ(Tsrn_Read(format, WriteFile(name, text).c_str(), 1), 1) << name;
        ASSERT_EQ(Tsrn_Transfer_2D_Outline_Done(2), 1);
        // Both files draw a 1 x 1 and a 2 x 1 rectangle that share the side at x = 1, so the area
        // is 3.
        EXPECT_NEAR(Snapshot().volume(), 2 * 3, kTolerance) << name;
        EXPECT_EQ(Tsrn_Check_For_Watertight_Meshes(), TSRN_MESHES_CLOSED) << name;
    }
}

TEST_F(ExtrusionTest, TheSolidsOfALayerAreOneMeshButStayApartWhereTheyTouch) {
    SetOutline("Pair", kSquare);
    // Runs the other way round than the square and shares its side at x = 0.
    SetOutline("Pair", {{0, 0, 0}, {-1, 0, 0}, {-1, 10, 0}, {0, 10, 0}});
    ASSERT_EQ(Tsrn_Transfer_2D_Outline_Done(1), 1);
    EXPECT_NEAR(Snapshot().volume(), 110, kTolerance);
    EXPECT_EQ(Tsrn_Check_For_Watertight_Meshes(), TSRN_MESHES_CLOSED);
}

TEST_F(ExtrusionTest, WithoutAnOutlineTheModelIsEmptied) {
    BuildCube();
    EXPECT_EQ(Tsrn_Transfer_2D_Outline_Done(1), 0);
    EXPECT_TRUE(Snapshot().layers.empty());
}

TEST_F(ExtrusionTest, BothHalvesOfAProfileShapeTheSolidAndItsPartsCanGoOnLayers) {
    SetOutline("Block", kSquare);
    SetOutline("bevel_l", {{0, 0, 0}, {0, -1, 0}, {1, -2, 0}}, false);
    ASSERT_EQ(Tsrn_Transfer_2D_Outline_Done(2), 1);
    // The profile goes straight down by 1 and then in by 1 over another 1. With the height of 2
    // above, that makes 3 x 100 of straight block, and below it a frustum from 10 x 10 to 8 x 8.
    constexpr double kFrustum = (100 + 80 + 64) / 3.0;
    EXPECT_NEAR(Snapshot().volume(), 300 + kFrustum, kTolerance);

    set_.divide = true;
    const ModelSnapshot model = Bevelled({{.height = 2}, {.offset = 1, .height = 1}});
    EXPECT_NEAR(model.volume(), 300 + 2 * kFrustum, kTolerance);
    EXPECT_THAT(model.names(),
                UnorderedElementsAre("Block", "Block-up1", "Block-up2", "Block-low1", "Block-low2", "Block-bottom"));
    EXPECT_TRUE(HasBounds(model.layer("Block"), {1, 1, 3}, {9, 9, 3}));
    EXPECT_TRUE(HasBounds(model.layer("Block-low1"), {0, 0, -1}, {10, 10, 0}));
    EXPECT_TRUE(HasBounds(model.layer("Block-bottom"), {1, 1, -2}, {9, 9, -2}));
}

TEST_F(ExtrusionTest, ALayersOwnSetHoldsAndNoStepsGiveOneFlatCap) {
    SetOutline("Tall", kEll);
    SetOutline("Flat", kEll);
    ASSERT_EQ(Tsrn_Transfer_2D_Outline_Done(2), 1);
    // Refers to the layer's own pointer, so the changes below reach that layer while Bevelled
    // changes the default set.
    auto& own = state_.model().layers.Find("Flat")->bevelSet = extruder_.NewBevelSet();
    own->upperOn = own->topCap = false;
    const ModelSnapshot model = Bevelled({{.height = 3}});
    EXPECT_NEAR(model.layer("Tall").volume(), 18, kTolerance);
    EXPECT_TRUE(Near(model.layer("Flat").facing(), {0, 0, 6}));

    own->bottomCap = false;
    // With the last cap off as well, only the outline is left, one line for each of its sides.
    EXPECT_EQ(Bevelled({{.height = 3}}).layer("Flat").lines.size(), kEll.size());
}

TEST_F(ExtrusionTest, ASideThatTheOffsetSwallowsCollapsesToACorner) {
    SetOutline("Chamfered", {{0, 0.5, 0}, {0.5, 0, 0}, {10, 0, 0}, {10, 10, 0}, {0, 10, 0}});
    ASSERT_EQ(Tsrn_Transfer_2D_Outline_Done(1), 1);
    // Moved in by 2, the short side would lie on x + y = 3.33, but its neighbours already meet at
    // (2, 2), where the sum is 4. No length is left for it.
    Bevelled({{.offset = 2, .height = 1}});
    EXPECT_EQ(Tsrn_Check_For_Watertight_Meshes(), TSRN_MESHES_CLOSED);
    set_.divide = true;
    const LayerSnapshot top = Bevelled(set_.upper).layer("Chamfered");
    EXPECT_TRUE(HasBounds(top, {2, 2, 1}, {8, 8, 1}));
    EXPECT_NEAR(top.area(), 36, kTolerance);
}

// The 20 x 20 square gets the holes of 10 and 2, the 6 x 6 square gets its own, and the hole at x
// = 30 lies in none and is left over. Each hole adds its 4 corners and 2 for the bridge there and
// back: 4 + 6 + 6 = 16.
TEST_F(ExtrusionTest, HolesJoinTheInnermostOutlineAndABevelLeavesNoGrooveAlongTheBridge) {
    std::vector<NestedOutline> outlines{{Square(9, 9, 2), true},  {Square(0, 0, 20), false}, {Square(7, 7, 6), false},
                                        {Square(5, 5, 10), true}, {Square(1, 1, 2), true},   {Square(30, 0, 1), true}};
    PairOutlinesAndHoles(outlines, HoleStart::Leftmost);
    ASSERT_EQ(outlines.size(), 3u);
    EXPECT_EQ(outlines[0].corners.size(), 16u);
    EXPECT_EQ(SignedArea(outlines[0].corners), 400 - 100 - 4);
    EXPECT_THAT(outlines[1].corners, ElementsAre(Vec3{9, 9}, Vec3{9, 11}, Vec3{11, 11}, Vec3{11, 9}, Vec3{9, 9},
                                                 Vec3{7, 7}, Vec3{13, 7}, Vec3{13, 13}, Vec3{7, 13}, Vec3{7, 7}));
    EXPECT_TRUE(outlines[2].hole);

    tag_DXF_DATA& frame = AddLine("Frame", outlines[1].corners, ChainEnds::Closed);
    ASSERT_TRUE(FillOutline(state_, frame));
    EXPECT_FALSE(FillOutline(state_, frame));
    extruder_.AddHeightProfile(1);
    extruder_.PrepareExtrusion();
    const ModelSnapshot model = Bevelled({{.offset = 0.5, .height = 3}});
    // Over a height of 3 the outer square shrinks from 6 to 5 while the hole grows from 2 to 3.
    // Each bracket is a frustum, with height / 3 = 1 left out.
    EXPECT_NEAR(model.volume(), (36 + 30 + 25) - (4 + 6 + 9), kTolerance);
    // Eight walls of 2 triangles and two caps of 8, since each cap has 10 corners with the bridge.
    // Walls along the bridge would add to this.
    EXPECT_EQ(model.triangles.size(), 32u);
    EXPECT_EQ(Tsrn_Check_For_Watertight_Meshes(), TSRN_MESHES_CLOSED);
}

TEST_F(ExtrusionTest, AnUnfilledOutlineGetsNoWallAlongASideThatItWalksTwice) {
    // The path runs from (2, 2) out to (5, 5) and back. The code is set by hand, because the
    // outline is not filled and has to count as closed all the same.
    AddLine("Spur", {{0, 0}, {2, 0}, {2, 2}, {5, 5}, {2, 2}, {0, 2}}, ChainEnds::Closed).entityCode =
        kClosedOutlineCode;
    extruder_.AddHeightProfile(1);
    extruder_.PrepareExtrusion();
    EXPECT_TRUE(HasBounds(Bevelled({{.height = 1}}), {0, 0, 0}, {2, 2, 1}));
}

TEST_F(ExtrusionTest, LooseLinesOfADrawingJoinInOneSweep) {
    const Vec3 a{0, 0}, b{1, 0}, c{1, 1}, d{0, 1};
    tag_DXF_DATA& open = AddLine("Square", {a, b});
    // The single sweep passes c-d while the chain is still a-b and touches neither end. It then
    // adds b-c and d-a but doesn't return to c-d, so the chain stays open as d, a, b, c.
    for (const OutlineLoop& side : {OutlineLoop{c, d}, {b, c}, {d, a}}) AddLine("Square", side);
    tag_DXF_DATA& triangle = AddLine("Triangle", {a, b});
    // Ends 9e-10 apart still join, and lines join whichever way they run.
    AddLine("Triangle", {c, a + Vec3{9e-10, 0}});
    AddLine("Triangle", {c, b});
    // A rise of only 1e-11 is enough for a line to be deleted as not lying in z = 0.
    AddLine("Sloping", {a, {1, 0, 1e-11}});
    AddLine("Ring", {a, b, c}, ChainEnds::Closed);

    ScriptedUser user;
    extruder_.PrepareExtrusionData();
    EXPECT_EQ(records_.size(), 3);
    EXPECT_THAT(PositionsOf(open), ElementsAre(d, a, b, c));
    EXPECT_EQ(open.entityCode, 0);
    EXPECT_TRUE(IsClosedChain(triangle));
    EXPECT_EQ(triangle.entityCode, kClosedOutlineCode);
    EXPECT_THAT(user.messages, ElementsAre("Extrusion Setup: 2D data not in Z equals 0.0 plane was deleted.\n"
                                           "2D data not suitable for extruding was deleted."));
}

TEST_F(ExtrusionTest, ADrawingIsExtrudedAlongItsOwnProfileOrElseATwentiethOfItsSize) {
    const auto finish = [&] {
        state_.model().extrusionMode = true;
        // Holds until the lambda returns, so both steps below run as they would after reading a
        // drawing.
        const ScopedValue asDrawing(state_.readerKind, ReaderKind::Dxf);
        extruder_.PrepareExtrusionData();
        state_.PostReadProcess();
        return Snapshot();
    };
    AddLine("Block", Square(0, 0, 2), ChainEnds::Closed).entityCode = kClosedOutlineCode;
    AddLine("Bevel_U", {{5, 5}, {5, 8}});
    // The profile line starts at y = 5 and ends at 8, so only its length of 3 counts: 2 x 2 x 3 =
    // 12.
    EXPECT_NEAR(finish().layer("Block").volume(), 12, kTolerance);

    Tsrn_Clear();
    AddLine("Wall", {{0, 0}, {1, 40}});
    // No profile here, so the height is 40 / 20 = 2.
    EXPECT_TRUE(HasBounds(finish(), {0, 0, 0}, {1, 40, 2}));
}

}  // namespace
}  // namespace tsrn::test
