/*
 * Feeds the reader one concave polygon, a star of 10 and then of 2000 corners, and compares the
 * triangles it becomes with figures worked out beforehand. The text goes to a file, the library
 * reads it, and a snapshot of the model is measured.
 */
#include <fmt/format.h>

#include <numbers>

#include "support/library_test.h"
#include "support/model_snapshot.h"

namespace tsrn::test {
namespace {

using ReadPolygonsTest = LibraryTest;

TEST_F(ReadPolygonsTest, StarKeepsItsAreaWindingAndUvsThroughARead) {
    for (const int corners : {10, 2000}) {
        // In the file's XZ plane, seen anticlockwise from its +Y, which is the model's +Z.
        std::string text;
        std::string face = "f";
        for (int k = 0; k < corners; ++k) {
            const double angle = 2 * std::numbers::pi * k / corners;
            const double radius = k % 2 ? 0.5 : 1;
            const double x = radius * std::cos(angle);
            const double y = radius * std::sin(angle);
            text += fmt::format("v {} 0 {}\nvt {} {}\n", x, -y, (x + 1) / 2, (y + 1) / 2);
            face += fmt::format(" {0}/{0}", k + 1);
        }
        ASSERT_TRUE(Tsrn_Read(TSRN_READ_WAVEFRONT, WriteFile("star.obj", text + face).c_str(), 1));

        const ModelSnapshot model = Snapshot();
        // The centre and two neighbouring corners, at radii 1 and 0.5, span sin(2 pi / corners) /
        // 4, and the star has `corners` such pieces: about 1.469 for 10.
        const double area = corners * std::sin(2 * std::numbers::pi / corners) / 4;
        EXPECT_EQ(std::ssize(model.triangles), corners - 2);
        EXPECT_NEAR(model.area(), area, kTolerance);
        // One reversed triangle would make this sum shorter than the area.
        EXPECT_TRUE(Near(model.facing(), {0, 0, area}));
        for (const Triangle& triangle : model.triangles) {
            for (const Corner& corner : triangle) ASSERT_NEAR(corner.uv[0], (corner.position[0] + 1) / 2, kTolerance);
        }
    }
}

}  // namespace
}  // namespace tsrn::test
