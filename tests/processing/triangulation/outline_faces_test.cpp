/*
 * Feeds outlines, given as corner numbers into a shared point list, to BuildFacesFromOutlines and
 * reads the resulting records back as short strings. Loops are gathered by layer and role, and a
 * corner beyond the list makes the whole build fail.
 */
#include "processing/triangulation/outline_faces.h"

#include <fmt/format.h>

#include "core/state.h"
#include "support/library_test.h"

namespace tsrn {
namespace {

class OutlineFacesTest : public test::LibraryTest {
protected:
    // Points 3 and 4 coincide, so a loop through both has one distinct corner fewer.
    OutlineFacesTest() {
        for (const Vec3& point : {Vec3{9, 9, 9}, {0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {1, 1, 0}, {0, 1, 0}}) {
            points_.Append({.position = point});
        }
    }

    void AddLoop(const char* layerName, const std::vector<int>& corners, LoopRole role = LoopRole::Surface) {
        tag_LAYER_DATA& layer = state_.AddLayer(layerName, LayerReuse::ReuseExisting);
        layer.hasData = true;
        loops_.Add(corners, 0, role).layer = &layer;
    }

    /// Each record as "layer entity-code vertices/edges/faces".
    std::vector<std::string> Records() const {
        std::vector<std::string> records;
        for (const tag_DXF_DATA& record : state_.model().dxfDataList) {
            records.push_back(fmt::format("{} {} {}/{}/{}", record.layer()->name(), record.entityCode,
                                          record.vertexCount(), record.edgeCount(), record.faceCount()));
        }
        return records;
    }

    TTsrnBase& state_ = *g_TsrnBase;
    tag_FVECTORS points_;
    OutlineLoops loops_;
};

TEST_F(OutlineFacesTest, EachLayerGetsARecordOfItsLoopsAndOneOfItsDetails) {
    AddLoop("A", {1, 2, 3, 4, 5});
    AddLoop("B", {1, 2, 5}, LoopRole::Detail);
    AddLoop("A", {0, 1});
    AddLoop("B", {1, 2, 3});
    AddLoop("B", {3, 2, 1});
    AddLoop("A", {0, 1, 2}, LoopRole::Detail);
    AddLoop("Lines", {2, 3, 4});
    BuildFacesFromOutlines(state_, points_, loops_);
    // A's five corners become four, cut by one diagonal: 5 edges, 2 faces. B's reversed repeat
    // adds no second face, and its detail loop gets its own record with code 9018. Loops with
    // fewer than three distinct corners, not counting number 0, leave no record.
    EXPECT_THAT(Records(), testing::ElementsAre("B 9018 3/3/1", "B 0 3/3/1", "A 0 4/5/2"));
}

TEST_F(OutlineFacesTest, CornerWithoutAPointBuildsNothing) {
    AddLoop("A", {1, 2, 3});
    // Number 6 is one past the last point. The sound loop before it is not built either.
    AddLoop("A", {1, 2, 6});
    BuildFacesFromOutlines(state_, points_, loops_);
    EXPECT_TRUE(state_.Failed());
    EXPECT_THAT(Records(), testing::IsEmpty());
}

}  // namespace
}  // namespace tsrn
